/*
 * Describes the settings dialogs of the indicators as plain data: each entry joins a kind of the
 * model to a title, a section of stored values and two lists of rows. A caller goes from a chart
 * type number through settingsDialogOf to one description, and rowsOf then flattens its lists into
 * the order of the form. Rows built once are shared between several entries, so a variation is
 * made by spreading a copy and never by changing a row. The compiler accepts a field name of any
 * kind in a row, so it does not notice a row whose field the entry's own kind lacks.
 */
import { DRAW_TYPE_MENU, FRACTAL_TYPE_MENU, METHOD_MENU } from "#/chart/dialogs/form/menus";
import type { FormDescription } from "#/chart/dialogs/form/rows";
import { type FieldName, type IndicatorKind, indicatorKinds as kinds } from "#/chart/indicators/kinds";
import { webLanguageTag } from "#/core/strings";
import {
  APPLY_TO,
  choice,
  color,
  decimal,
  digits,
  type FieldRow,
  integer,
  LIGHT_METHOD,
  line,
  METHOD,
  OFFSET,
  PERIOD,
  style,
  width,
} from "./rows";

/** All that tells one indicator's dialog from another's. */
export interface SettingsDescription extends FormDescription {
  /**
   * The link to the model: settingsDialogOf compares this kind's type number, so two entries with
   * the same kind would leave the second one out of reach.
   */
  readonly kind: IndicatorKind;
  /**
   * May be empty, as for Volumes. The order is that of the form and need not follow the model:
   * Stochastic shows base, quick, slow, while its model lists quick, slow, base. Rows go by the
   * model's field names, not by stored keys or members of the parameter text.
   */
  readonly data: readonly FieldRow[];
  /**
   * These rows follow the data rows in rowsOf. A fixed set of colour, style and width comes from
   * line(); anything else, such as the draw type of MACD, is put in by hand.
   */
  readonly view: readonly FieldRow[];
  /** Names the section of its last-used values; blanks belong to it. */
  readonly section: string;
  /** They are stored as one JSON text. */
  readonly json?: boolean;
  /** Fields that are not among them. */
  readonly forgotten?: readonly FieldName[];
  /** What a new indicator is offered in place of the model's defaults. */
  readonly offers?: Readonly<Partial<Record<FieldName, number>>>;
}

/**
 * The number of decimals is read from the model's field, so the row and the display name cannot
 * drift apart: the field has 3, which gives "2.000" in the name. decimal() takes no such number,
 * hence the spread.
 */
const FLUCTUATION: FieldRow = {
  ...decimal("fluct", "IDS_FLUCTUATION"),
  decimals: kinds.BollingerBands.data.fluct.decimals,
};

/** The Farsi labels begin with the Latin abbreviation. */
const withMALast = (row: FieldRow): FieldRow => ({
  ...row,
  // The first "MA" is cut out and put at the end, so "MA x" becomes " x MA"; a text without it
  // still gets the ending. The language is asked for on each call rather than once at load, so the
  // shared row follows the language in force when the label is made.
  adjustLabel: (text) => (webLanguageTag() === "fa" ? `${text.replace("MA", "")} MA` : text),
});

/**
 * MACD passes this row through withMALast, which copies it, so OsMA goes on using the row without
 * the label adjustment.
 */
const MAIN_METHOD = choice("maTypeMain", "IDS_MAIN_METHOD_MA", METHOD_MENU);
/**
 * MACD and OsMA both spread these rows at the head of their data, so a row added here appears in
 * both dialogs and needs a field in both models.
 */
const QUICK_AND_SLOW = [
  OFFSET,
  digits("periodQuick", "IDS_QUICK_PERIOD"),
  digits("periodSlow", "IDS_SLOW_PERIOD"),
];
/**
 * One of the two fields that withSignal names in checkedFirst; the other is the offset from
 * QUICK_AND_SLOW. MACD follows it with the method of the signal line, OsMA ends its data with it.
 */
const SIGNAL_PERIOD = digits("periodSignal", "IDS_SIGNAL_PERIOD");
/**
 * Written out because the draw type stands between colour and style, whereas line() returns its
 * three rows with nothing between them.
 */
const MAIN_LINE = [
  color("colorMain", "IDS_MAIN_COLOR"),
  choice("drawType", "IDS_DRAW_TYPE", DRAW_TYPE_MENU),
  style("styleMain", "IDS_MAIN_STYLE"),
  width("widthMain", "IDS_MAIN_WIDTH"),
];
/**
 * A new MACD or OsMA is offered a signal period of 9, although the model's own default is 14: the
 * form starts with 12, 26, 9 where a bare model has 12, 26, 14. The signal period is named ahead
 * of the offset here, the reverse of their order among the rows. It is spread last in both
 * entries, so it would win over the same keys written above it.
 */
const withSignal = { checkedFirst: ["periodSignal", "offset"], offers: { periodSignal: 9 } };

/**
 * One row for each of the eight fields in the model's jawsTeethLips. Gator and Alligator hold this
 * very array, not copies, so changing it in place for one would change the other.
 */
const JAWS_TEETH_LIPS = [
  digits("periodBA", "IDS_JAWS_PERIOD"),
  integer("offsetBA", "IDS_JAWS_OFFSET"),
  digits("periodRA", "IDS_TEETH_PERIOD"),
  integer("offsetRA", "IDS_TEETH_OFFSET"),
  digits("periodGA", "IDS_LIPS_PERIOD"),
  integer("offsetGA", "IDS_LIPS_OFFSET"),
  METHOD,
  APPLY_TO,
];

/**
 * Serves the bars as well as the AC and AO dialogs. Fractals has the same two field names but
 * builds its own rows, since its labels speak of buying and selling.
 */
const UP = color("colorUp", "IDS_COLOR_UP");
const DOWN = color("colorDn", "IDS_COLOR_DOWN");
/**
 * Each colour is followed directly by its width. Volumes and GO use the list as their whole view,
 * so both models must have all four fields.
 */
const BARS = [UP, width("widthUp", "IDS_WIDTH_UP"), DOWN, width("widthDn", "IDS_WIDTH_DOWN")];

// biome-ignore format: a table
const settingsDialogs = {
  MovingAverageView: {
    kind: kinds.MovingAverage, title: "IDS_INDICATORS_MA", section: "Moving_Average",
    data: [PERIOD, OFFSET, METHOD, APPLY_TO],
    view: line(),
  },
  MACDView: {
    kind: kinds.MACD, title: "IDS_INDICATORS_MACD", section: "Moving_Average_Convergence_Divergence",
    data: [
      ...QUICK_AND_SLOW, withMALast(MAIN_METHOD), APPLY_TO,
      SIGNAL_PERIOD, withMALast(choice("maTypeSignal", "IDS_SIGNAL_METHOD_MA", METHOD_MENU)),
    ],
    view: [...MAIN_LINE, ...line("*Signal", "IDS_SIGNAL_*")],
    ...withSignal,
  },
  OsMAView: {
    kind: kinds.OsMA, title: "IDS_INDICATORS_OSMA", section: "Moving_Average_of_Oscillator",
    data: [...QUICK_AND_SLOW, MAIN_METHOD, APPLY_TO, SIGNAL_PERIOD],
    view: MAIN_LINE,
    ...withSignal,
  },
  BollingerBandsView: {
    kind: kinds.BollingerBands, title: "IDS_INDICATORS_BOLLINGER", section: "Bollinger_Bands", json: true,
    data: [PERIOD, OFFSET, FLUCTUATION, METHOD, APPLY_TO],
    view: line(),
  },
  EnvelopesView: {
    kind: kinds.Envelopes, title: "IDS_INDICATORS_ENVELOPE", section: "Envelopes_View", json: true,
    data: [PERIOD, OFFSET, decimal("deviation", "IDS_DEVIATION_FIELD"), LIGHT_METHOD, APPLY_TO],
    view: [
      color("colorUpper", "IDS_COLOR_UPPER"), color("colorMA", "IDS_COLOR_MA"), color("colorLower", "IDS_COLOR_LOWER"),
      style("style", "IDS_STYLE"), width("width"),
    ],
  },
  ParabolicView: {
    kind: kinds.Parabolic, title: "IDS_INDICATORS_PARABOLIC", section: "Parabolic_View",
    data: [decimal("acbeg", "IDS_ACBEG"), decimal("acmax", "IDS_ACMAX"), decimal("acstep", "IDS_ACSTEP")],
    view: [color("color", "IDS_COLOR")],
    tapClosesKeyboard: true,
  },
  StochasticView: {
    kind: kinds.Stochastic, title: "IDS_INDICATORS_STOCHASTIC", section: "Stochastic",
    data: [
      OFFSET, digits("periodBase", "IDS_PERIOD_BASE"), digits("periodQuick", "IDS_PERIOD_QUICK"),
      digits("periodSlow", "IDS_PERIOD_SLOW"), METHOD,
    ],
    view: [...line("*Quick", "IDS_*_QUICK"), ...line("*Slow", "IDS_*_SLOW")],
  },
  IchimokuView: {
    kind: kinds.Ichimoku, title: "IDS_INDICATORS_ICHIMOKU", section: "Ichimoku_View",
    data: [digits("periodTS", "IDS_PERIOD_TS"), digits("periodKS", "IDS_PERIOD_KS"), digits("periodSSB", "IDS_PERIOD_SSB")],
    view: [
      ...line("*TS", "IDS_*_TS"), ...line("*KS", "IDS_*_KS"), ...line("*CS", "IDS_*_CS"),
      ...line("*HUK", "IDS_*_UK"), ...line("*HDK", "IDS_*_DK"),
    ],
  },
  ADXView: {
    kind: kinds.ADX, title: "IDS_INDICATORS_ADX", section: "ADX_Average_Directional_Index ",
    data: [PERIOD, OFFSET, LIGHT_METHOD],
    view: [...line("diplus*", "IDS_*_DIplus"), ...line("diminus*", "IDS_*_DIminus"), ...line("adx*", "IDS_*_ADX")],
  },
  RSIView: {
    kind: kinds.RSI, title: "IDS_INDICATORS_RSI", section: "RSI",
    data: [PERIOD, OFFSET, APPLY_TO],
    view: line(),
  },
  MomentumView: {
    kind: kinds.Momentum, title: "IDS_INDICATORS_MOMENTUM", section: "Momentum",
    data: [PERIOD, OFFSET, APPLY_TO],
    view: line(),
  },
  CCIView: {
    kind: kinds.CCI, title: "IDS_INDICATORS_CCI", section: "CCI",
    data: [PERIOD, OFFSET, LIGHT_METHOD, APPLY_TO],
    view: line(),
  },
  FRCView: {
    kind: kinds.FRC, title: "IDS_INDICATORS_FRC", section: "FRC",
    data: [PERIOD, METHOD, APPLY_TO],
    view: line(),
  },
  OBVView: {
    kind: kinds.OBV, title: "IDS_INDICATORS_OBV", section: "On_Balance_Volume",
    data: [APPLY_TO],
    view: line("obv*"),
  },
  RVIView: {
    kind: kinds.RVI, title: "IDS_INDICATORS_RVI", section: "RVI",
    data: [PERIOD],
    view: [...line(), ...line("*Signal", "IDS_*_SIGNAL")],
  },
  DeMarkerView: {
    kind: kinds.DeMarker, title: "IDS_INDICATORS_DEM", section: "DeMarker",
    data: [PERIOD, OFFSET],
    view: line(),
  },
  ATRView: {
    kind: kinds.ATR, title: "IDS_INDICATORS_ATR", section: "Average_True_Range ",
    data: [PERIOD, OFFSET],
    view: line(),
    tapClosesKeyboard: true,
  },
  MFIView: {
    kind: kinds.MFI, title: "IDS_INDICATORS_MFI", section: "Money_Flow_Index",
    data: [PERIOD],
    view: line("mfi*"),
    tapClosesKeyboard: true,
  },
  PercentRangeView: {
    kind: kinds.PercentRange, title: "IDS_INDICATORS_PERCENT_RANGE", section: "Williams Percent Range",
    data: [PERIOD],
    view: line(),
  },
  ADView: {
    kind: kinds.AD, title: "IDS_INDICATORS_ACCUMULATION", section: "Accumulation_Distribution",
    data: [OFFSET],
    view: line("ad*"),
  },
  VolumesView: {
    kind: kinds.Volumes, title: "IDS_INDICATORS_VOLUME", section: "Volumes",
    data: [],
    view: BARS,
  },
  ACView: {
    kind: kinds.AC, title: "IDS_INDICATORS_ACCELERATOR", section: "Accelerator_Decelerator_Oscillator ",
    data: [OFFSET, LIGHT_METHOD],
    view: [UP, DOWN],
    tapClosesKeyboard: true,
  },
  AOView: {
    kind: kinds.AO, title: "IDS_INDICATORS_AWESOME", section: "Awesome_Oscillator",
    data: [OFFSET, LIGHT_METHOD],
    view: [UP, DOWN],
  },
  FractalsView: {
    kind: kinds.Fractals, title: "IDS_INDICATORS_FRACTALS", section: "Fractals_View",
    data: [choice("type", "IDS_TYPE", FRACTAL_TYPE_MENU)],
    view: [color("colorUp", "IDS_COLOR_BUY"), color("colorDn", "IDS_COLOR_SELL")],
  },
  BWMFIView: {
    kind: kinds.BWMFI, title: "IDS_INDICATORS_BW_MFI", section: "Market_Facilitation_Index", json: true,
    data: [],
    view: [
      color("colorUpVolUp", "IDS_MFI_UP_VOL_UP"), width("widthUpVolUp"),
      color("colorDnVolDn", "IDS_MFI_DN_VOL_DN"), width("widthDnVolDn"),
      color("colorUpVolDn", "IDS_MFI_UP_VOL_DN"), width("widthUpVolDn"),
      color("colorDnVolUp", "IDS_MFI_DN_VOL_UP"), width("widthDnVolUp"),
    ],
  },
  GOView: {
    kind: kinds.GO, title: "IDS_INDICATORS_GATOR", section: "Gator_Oscillator",
    data: JAWS_TEETH_LIPS,
    view: BARS,
  },
  AlligatorView: {
    kind: kinds.Alligator, title: "IDS_INDICATORS_ALLIGATOR", section: "Alligator",
    data: JAWS_TEETH_LIPS,
    view: [...line("*BA", "IDS_JAWS_*"), ...line("*RA", "IDS_TEETH_*"), ...line("*GA", "IDS_LIPS_*")],
    forgotten: ["styleBA", "styleRA", "styleGA"],
  },
} satisfies Record<string, SettingsDescription>;

/**
 * Finds the description by the number of its kind; the keys of the table play no part. Unlike
 * indicatorKindOf, which answers undefined, this throws, so a caller whose number may have no
 * model has to find that out first.
 */
export function settingsDialogOf(type: number): SettingsDescription {
  // The type argument widens the entries from their literal types to the interface, so that the
  // result offers the optional members which only some entries write.
  const found = Object.values<SettingsDescription>(settingsDialogs).find(({ kind }) => kind.type === type);
  // A kind added to indicatorKinds without an entry in the table above ends up here as soon as its
  // dialog is asked for.
  if (!found) throw new Error(`No indicator has the kind ${type}`);
  return found;
}

/**
 * The array is new on each call and may be reordered or extended, but the rows in it are the
 * shared ones. For Volumes, whose data is empty, it holds just the four rows of BARS.
 */
export const rowsOf = ({ data, view }: SettingsDescription): FieldRow[] => [...data, ...view];
