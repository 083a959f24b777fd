/*
 * Defines the indicators that have a model: the chart type number of each, its display name, and
 * its fields with defaults and scheme colours. IChart builds its values, the parameter text and
 * the stored section from these records, and the settings dialogs refer to the same kinds and
 * field names. The name types at the end are derived from the table, so a new field becomes known
 * to the compiler by being entered there. Some records are shared between kinds; a model copies
 * the initial values out of them and leaves the records alone.
 */
import { ColorId } from "#/chart/colors";
import { PS_DASH, TChartCalcType, TChartType, TDrawType, TMAType } from "#/chart/enums";
import { color, type Fields, int, real, style, width } from "./fields";

/**
 * A field's name serves three purposes unless told otherwise: it is the name in the model, the key
 * in the settings and the member in the parameter text. Renaming a field therefore also moves its
 * stored value, unless `key` keeps the old place, as colorUp of Fractals is stored under colorBuy.
 * The names must differ across view, data and unsent, which the model merges into one record. The
 * keys chart_type, id and tag are taken by the model itself, and a field stored under one of them
 * would overwrite it.
 */
export interface IndicatorKind {
  /**
   * Has to be unique, since indicatorKindOf returns the first match. It is also stored as
   * chart_type, so with another number an indicator saved earlier would come back as a different
   * kind or not at all.
   */
  readonly type: TChartType;
  /** The display name's format, then what fills it: the values of fields, or a fixed number. */
  readonly name: readonly [format: string, ...values: (string | number)[]];
  /** The fields of the parameter text's two records, in their order. */
  readonly view: Fields;
  /**
   * May be empty, as for Volumes; the data record of the text then holds just the id and tag that
   * the model puts in front. The order written here is the order in the text, which the tests
   * compare.
   */
  readonly data: Fields;
  /** Stored, but never sent to the view. */
  readonly unsent?: Fields;
}

/**
 * Defaults for calcType. The closing price is usual here; CCI and the record shared by Alligator
 * and Gator start from the typical price.
 */
const { eClose, eTypical } = TChartCalcType;
/**
 * Defaults for the averaging methods. The exponential one is used for the main line of MACD and
 * OsMA, the smoothed one for Alligator and Gator, and the simple one elsewhere.
 */
const { eMASimple, eMAExponential, eSmoothed } = TMAType;

// What the colours are in most schemes.
const {
  color_chart_ind_1: GREEN,
  color_chart_ind_2: RED,
  color_chart_ind_3: BLUE,
  color_chart_ind_4: CYAN,
  color_chart_ind_5: YELLOW,
  color_chart_ind_6: NEUTRAL,
  color_chart_ind_7: MAROON,
  color_chart_ind_8: PINK,
  color_chart_ind_9: TAN,
  color_chart_ind_10: DARK_GREEN,
  color_chart_ind_11: PURPLE,
  color_chart_ind_12: SILVER,
} = ColorId;

/**
 * The names color, style and width are those that the dialog's line() produces for a bare star, so
 * the two have to change together. The line starts solid and 1 wide; a kind that needs something
 * else writes its fields out, as ADX does for its width of 2.
 */
const line = (id: ColorId) => ({ color: color(id), style: style(), width: width() });
/**
 * With an id, as in MACD and RVI, the colour comes from the scheme and returns to it on a reset.
 * Without one, as in OsMA, it starts as an empty text and a reset passes it by. OsMA stores these
 * three fields but does not send them to the view.
 */
const signalLine = (id?: ColorId) => ({ colorSignal: color(id), styleSignal: style(), widthSignal: width() });
/**
 * The whole view of AO and AC, and the first part of that of Volumes. Gator writes the same two
 * colours out, because in its text each colour is followed by its width.
 */
const upAndDown = { colorUp: color(GREEN), colorDn: color(RED) };

/**
 * Shared by Alligator and Gator, so a changed default reaches both, and both names show the
 * periods as (13, 8, 5). The three lines pair a period with an offset: 13 with 8 for BA, 8 with 5
 * for RA, 5 with 3 for GA. The offsets stand first because the parameter text keeps this order.
 */
const jawsTeethLips = {
  offsetBA: int(8),
  offsetRA: int(5),
  offsetGA: int(3),
  periodBA: int(13),
  periodRA: int(8),
  periodGA: int(5),
  calcType: int(eTypical),
  maType: int(eSmoothed),
};

// biome-ignore format: a table
export const indicatorKinds = {
  MovingAverage: {
    type: TChartType.eMovingAverage,
    name: ["IDS_MOVING_AVERAGE_FORMAT", "period"],
    view: line(NEUTRAL),
    data: { period: int(14), offset: int(0), maType: int(eMASimple, "method"), calcType: int(eClose, "applyTo") },
  },
  MACD: {
    type: TChartType.eMACD,
    name: ["IDS_MACD_FORMAT", "periodQuick", "periodSlow", "periodSignal"],
    view: {
      colorMain: color(SILVER), styleMain: style(), widthMain: width(),
      ...signalLine(RED), drawType: int(TDrawType.eHistogram),
    },
    data: {
      offset: int(0), calcType: int(eClose), maTypeMain: int(eMAExponential), periodQuick: int(12),
      periodSlow: int(26), maTypeSignal: int(eMASimple), periodSignal: int(14),
    },
  },
  BollingerBands: {
    type: TChartType.eBollinger,
    name: ["IDS_BOLLINGER_FORMAT", "period", "fluct"],
    view: line(MAROON),
    data: {
      period: int(20), offset: int(0), fluct: { ...real(2, 3), member: "fluctuation" },
      maType: int(eMASimple), calcType: int(eClose),
    },
  },
  Envelopes: {
    type: TChartType.eEnvelopes,
    name: ["IDS_ENVELOPES_FORMAT", "period", "deviation"],
    view: { colorMA: color(GREEN), colorUpper: color(GREEN), colorLower: color(GREEN), style: style(), width: width() },
    data: { period: int(21), offset: int(0), deviation: real(0.3), maType: int(eMASimple), calcType: int(eClose) },
  },
  Momentum: {
    type: TChartType.eMomentum,
    name: ["IDS_MOMENTUM_FORMAT", "period"],
    view: line(RED),
    data: { offset: int(0), period: int(14), calcType: int(eClose) },
  },
  CCI: {
    type: TChartType.eCCI,
    name: ["IDS_CCI_FORMAT", "period"],
    view: line(RED),
    data: { offset: int(0), period: int(14), calcType: int(eTypical), maType: int(eMASimple) },
  },
  RSI: {
    type: TChartType.eRSI,
    name: ["IDS_RSI_FORMAT", "period"],
    view: line(RED),
    data: { offset: int(0), period: int(14), calcType: int(eClose) },
  },
  Stochastic: {
    type: TChartType.eStochastic,
    name: ["IDS_STOCHASTIC_FORMAT", "periodBase", "periodQuick", "periodSlow"],
    view: {
      styleQuick: style(), styleSlow: int(PS_DASH),
      colorQuick: color(SILVER), colorSlow: color(RED),
      widthQuick: width(), widthSlow: width(),
    },
    data: { offset: int(0), maType: int(eMASimple), periodQuick: int(5), periodSlow: int(3), periodBase: int(3) },
  },
  Parabolic: {
    type: TChartType.eParabolic,
    name: ["IDS_PARABOLIC_FORMAT", "acbeg", "acmax", "acstep"],
    view: { color: color(RED) },
    data: { acbeg: real(0.02, 2), acmax: real(2, 2), acstep: real(0.02, 2) },
  },
  ADX: {
    type: TChartType.eADX,
    name: ["IDS_ADX_FORMAT", "period"],
    view: {
      adxColor: color(PURPLE, "colorADX"), adxStyle: style("styleADX"), adxWidth: int(2, "widthADX"),
      diplusColor: color(DARK_GREEN, "colorDIp"), diplusStyle: style("styleDIp"), diplusWidth: width("widthDIp"),
      diminusColor: color(RED, "colorDIm"), diminusStyle: style("styleDIm"), diminusWidth: width("widthDIm"),
    },
    data: { period: int(21), offset: int(0), maType: int(eMASimple) },
  },
  Ichimoku: {
    type: TChartType.eIchimoku,
    name: ["IDS_ICHIMOKU_FORMAT", "periodTS", "periodKS", "periodSSB"],
    view: {
      colorTS: color(RED), colorKS: color(BLUE), colorCS: color(GREEN), colorHUK: color(PINK), colorHDK: color(TAN),
      styleTS: style(), styleKS: style(), styleCS: style(), styleHUK: int(PS_DASH), styleHDK: int(PS_DASH),
      widthTS: width(), widthKS: width(), widthCS: width(), widthHUK: width(), widthHDK: width(),
    },
    data: { periodTS: int(9), periodKS: int(26), periodSSB: int(52) },
  },
  AO: {
    type: TChartType.eAwesome,
    name: ["IDS_AWESOME_FORMAT"],
    view: upAndDown,
    data: { offset: int(0), maType: int(eMASimple) },
  },
  AC: {
    type: TChartType.eAccelerator,
    name: ["IDS_ACCELERATOR_FORMAT"],
    view: upAndDown,
    data: { offset: int(0), maType: int(eMASimple) },
  },
  Fractals: {
    type: TChartType.eFractals,
    name: ["IDS_FRACTALS_FORMAT", "type"],
    view: {
      colorUp: { ...color(GREEN, "colorBuy"), key: "colorBuy" },
      colorDn: { ...color(RED, "colorSell"), key: "colorSell" },
    },
    data: { type: int(5) },
  },
  Alligator: {
    type: TChartType.eAlligator,
    name: ["IDS_ALLIGATOR_FORMAT", "periodBA", "periodRA", "periodGA"],
    view: {
      colorBA: color(BLUE), widthBA: width(), styleBA: style(),
      colorRA: color(RED), widthRA: width(), styleRA: style(),
      colorGA: color(GREEN), widthGA: width(), styleGA: style(),
    },
    data: jawsTeethLips,
  },
  GO: {
    type: TChartType.eGator,
    name: ["IDS_GATOR_FORMAT", "periodBA", "periodRA", "periodGA"],
    view: { colorUp: color(GREEN), widthUp: width(), colorDn: color(RED), widthDn: width() },
    data: jawsTeethLips,
  },
  BWMFI: {
    type: TChartType.eBW_MFI,
    name: ["IDS_BW_MFI_FORMAT"],
    view: {
      colorUpVolUp: color(GREEN), colorDnVolDn: color(RED), colorUpVolDn: color(CYAN), colorDnVolUp: color(YELLOW),
      widthUpVolUp: width(), widthDnVolDn: width(), widthUpVolDn: width(), widthDnVolUp: width(),
    },
    data: {},
  },
  ATR: {
    type: TChartType.eATR,
    name: ["IDS_ATR_FORMAT", "period"],
    view: line(NEUTRAL),
    data: { offset: int(0), period: int(14) },
  },
  DeMarker: {
    type: TChartType.eDeMarker,
    name: ["IDS_DEM_FORMAT", "period"],
    view: line(NEUTRAL),
    data: { offset: int(0), period: int(14) },
  },
  RVI: {
    type: TChartType.eRVI,
    name: ["IDS_RVI_FORMAT", "period"],
    view: { ...line(GREEN), ...signalLine(RED) },
    data: { period: int(10) },
  },
  PercentRange: {
    type: TChartType.ePercentRange,
    name: ["IDS_PERCENT_RANGE_FORMAT", "period"],
    view: line(NEUTRAL),
    data: { period: int(14) },
  },
  OsMA: {
    type: TChartType.eOsMA,
    name: ["IDS_OSMA_FORMAT", "periodQuick", "periodSlow", "periodSignal"],
    view: { colorMain: color(SILVER), drawType: int(TDrawType.eHistogram), styleMain: style(), widthMain: width() },
    data: {
      offset: int(0), periodQuick: int(12), periodSlow: int(26), maTypeMain: int(eMAExponential),
      calcType: int(eClose), periodSignal: int(14),
    },
    unsent: { maTypeSignal: int(eMASimple), ...signalLine() },
  },
  AD: {
    type: TChartType.eAccumulation,
    name: ["IDS_ACCUMULATION_FORMAT", 14],
    view: { adColor: color(NEUTRAL, "colorAD"), adStyle: style("styleAD"), adWidth: width("widthAD") },
    data: { offset: int(0) },
  },
  MFI: {
    type: TChartType.eMFI,
    name: ["IDS_MFI_FORMAT", "period"],
    view: { mfiColor: color(NEUTRAL, "colorMFI"), mfiStyle: style("styleMFI"), mfiWidth: width("widthMFI") },
    data: { period: int(14) },
  },
  FRC: {
    type: TChartType.eFRC,
    name: ["IDS_FRC_FORMAT", "period"],
    view: line(NEUTRAL),
    data: { period: int(14), calcType: int(eClose), maType: int(eMASimple) },
  },
  OBV: {
    type: TChartType.eOBV,
    name: ["IDS_OBV_FORMAT", 14],
    view: { obvColor: color(NEUTRAL, "colorOBV"), obvStyle: style("styleOBV"), obvWidth: width("widthOBV") },
    data: { calcType: int(eClose) },
  },
  Volumes: {
    type: TChartType.eVolumes,
    name: ["IDS_VOLUMES_FORMAT"],
    view: { ...upAndDown, widthUp: width(), widthDn: width() },
    data: {},
  },
} as const satisfies Record<string, IndicatorKind>;

/**
 * The union of the entries with their exact field names. The table is checked by `satisfies` for
 * this reason: an annotation as Record<string, IndicatorKind> would widen the names to string, and
 * a misspelt field would then compile. FieldName goes through the union one kind at a time, since
 * keyof on the whole union would leave just the names common to all. It does not look at `unsent`;
 * the names there are accepted because MACD has the same ones in its view and data.
 */
type Row = (typeof indicatorKinds)[keyof typeof indicatorKinds];

/** The fields of that kind, or of any. */
export type FieldName<Kind extends IndicatorKind = Row> = Kind extends unknown
  ? Extract<keyof Kind["view"] | keyof Kind["data"], string>
  : never;

/**
 * Decides by the name alone, not by the field's definition: colorMain and adxColor hold strings,
 * while periodQuick and styleMain hold numbers. A new colour field must therefore begin with
 * "color" or end in "Color", with that capital; otherwise get and set would treat its text as a
 * number.
 */
export type FieldValue<Name> = Name extends `color${string}` | `${string}Color` ? string : number;

/** None for the price series and for the kinds that only have a number. */
export const indicatorKindOf = (type: number): IndicatorKind | undefined =>
  Object.values<IndicatorKind>(indicatorKinds).find((kind) => kind.type === type);
