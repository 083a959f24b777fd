/*
 * Describes the dialogs of graphic objects as data: a title, the rows of two chapters and, for a
 * channel, how one price follows from the others. Small helpers and shared rows are combined into
 * the descriptions, and `objectDialogs` finds one by the object's type; some types share one. The
 * field names are a contract with the form of an object: `time` or `rate` with a number means that
 * point, and a view field is read and written on the object under the same name.
 */
import { TObjType_type } from "#/chart/enums";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { CHANNEL_MODE_MENU, ChannelMode, derivedAnchor, deriveRate } from "./channel";
import { STYLE_MENU, WIDTH_MENU } from "./form/menus";
import type { FormDescription, Row, TypedRow, Values } from "./form/rows";

/** "Data" has the fields `time0`, `rate0`, `time1`… of the anchors; "View" has fields of the object itself. */
export interface ObjectDialog extends FormDescription {
  /** The fields that are the dialog's own, as they start. */
  readonly own?: Values;
  /**
   * Gives the values that follow from the present ones; the object is passed along because the
   * values are mere texts and choices, without its price format.
   */
  readonly derive?: (values: Values, gobject: IGraphObject) => Values;
  /** By anchor, the anchor whose time it takes. */
  readonly timeOf?: readonly number[];
  /** Prices without blanks between their thousands. */
  readonly ungrouped?: boolean;
}

/**
 * Anchors count from 0, so `time1` is the time of the object's second point.
 */
const time = (anchor: number, label: string): Row => ({ kind: "time", field: `time${anchor}`, label });
/**
 * The field must be `rate` and the anchor's number, since the values are filled and written back
 * under names built the same way.
 */
const rate = (anchor: number, label: string): TypedRow => ({ kind: "price", field: `rate${anchor}`, label });
const point = (anchor: number, timeLabel: string, rateLabel: string) => [
  time(anchor, timeLabel),
  rate(anchor, rateLabel),
];

/**
 * These rows are shared, so a change here reaches each dialog that lists them; a dialog that needs
 * another label spreads the row into a new object.
 */
const color: Row = { kind: "color", field: "color", label: "IDS_COLOR" };
const textColor: Row = { kind: "color", field: "text_color", label: "IDS_TEXT_COLOR" };
const style: Row = { kind: "choice", field: "style", label: "IDS_STYLE", menu: STYLE_MENU };
const width: Row = { kind: "choice", field: "width", label: "IDS_WIDTH", menu: WIDTH_MENU };
const ray: Row = { kind: "switch", field: "endless", label: "IDS_RAY" };
const showValue: Row = { kind: "switch", field: "show_value", label: "IDS_SHOW_VALUE" };
/**
 * `satisfies` checks the literal against `Row` but keeps its own narrower type, for the channel to
 * spread it with another `grouped`.
 */
const levels = { kind: "levels", field: "levels", label: "IDS_LEVELS", grouped: true } satisfies Row;

const twoTimes = [time(0, "IDS_START_TIME"), time(1, "IDS_END_TIME")];
const twoRates = [rate(0, "IDS_START_RATE"), rate(1, "IDS_END_RATE")];

/**
 * New labels over the same fields: the row labelled as the figure's colour still reads and writes
 * `text_color`.
 */
const figure: Row[] = [
  { ...color, label: "IDS_BORDER_COLOR" },
  { ...style, label: "IDS_BORDER_STYLE" },
  { ...width, label: "IDS_BORDER_WIDTH" },
  { ...textColor, label: "IDS_FIGURE_COLOR" },
];

const TrendlineObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_TRENDLINE_PROPERTY",
  data: [...twoTimes, ...twoRates],
  view: [color, style, width, ray],
};

const HorzlineObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_HORIZONTAL",
  data: [rate(0, "IDS_START_RATE")],
  view: [color, textColor, style, width],
};

const VertlineObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_VERTICAL_PROPERTY",
  data: [time(0, "IDS_START_TIME")],
  view: [color, textColor, style, width],
};

const RectangleObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_RECTANGLE_PROPERTY",
  data: [...point(0, "IDS_UL_TIME", "IDS_UL_RATE"), ...point(1, "IDS_LR_TIME", "IDS_LR_RATE")],
  view: figure,
};

const TriangleObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_TRIANGLE_PROPERTY",
  data: [
    ...point(0, "IDS_TIME1", "IDS_RATE1"),
    ...point(1, "IDS_TIME2", "IDS_RATE2"),
    ...point(2, "IDS_TIME3", "IDS_RATE3"),
  ],
  view: figure,
};

const OvalObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_OVAL_PROPERTY",
  data: [
    ...point(0, "IDS_CENTER_TIME", "IDS_CENTER_RATE"),
    ...point(1, "IDS_AXIS_TIME1", "IDS_AXIS_RATE1"),
    ...point(2, "IDS_AXIS_TIME2", "IDS_AXIS_RATE2"),
  ],
  view: figure,
};

const FibonacciObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_FIBONACCI_PROPERTY",
  data: [...twoTimes, ...twoRates],
  view: [color, style, width, ray, showValue, levels],
};

/**
 * Beside the base rate, the plain labels of the start and end rates would be unclear in a message,
 * so a refusal calls them by their range names.
 */
const FibonacciExtObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_FIBONACCI_EXT_PROPERTY",
  data: [
    time(0, "IDS_RANGE_START_TIME"),
    time(1, "IDS_RANGE_END_TIME"),
    time(2, "IDS_BASE_TIME"),
    { ...rate(0, "IDS_START_RATE"), refusedAs: "IDS_RANGE_START_RATE" },
    { ...rate(1, "IDS_END_RATE"), refusedAs: "IDS_RANGE_END_RATE" },
    rate(2, "IDS_BASE_RATE"),
  ],
  view: [color, style, width, showValue, levels],
};

/**
 * Four prices share two times: by `timeOf`, anchors 0 and 3 take `time0`, and 1 and 2 take
 * `time1`. The lines stay parallel because one price follows from the other three: with 1.2, 1.105
 * and 1.09 at anchors 0 to 2, anchor 3 gets 1.09 + (1.2 - 1.105) = 1.185. `mode` says which price
 * that is; it belongs to the dialog and is not written to the object.
 */
const ChannelObjectView: ObjectDialog = {
  title: "IDS_CHART_GOBJECT_CHANNEL_PROPERTY",
  data: [
    ...twoTimes,
    { kind: "choice", field: "mode", label: "IDS_CHANNEL_MODE", menu: CHANNEL_MODE_MENU },
    ...["IDS_START_RATE1", "IDS_END_RATE1", "IDS_START_RATE2", "IDS_END_RATE2"].map((label, anchor) => ({
      ...rate(anchor, label),
      // Asked anew with the current values, so a change of mode moves the disabled field to
      // another anchor.
      enabled: (values: Values) => anchor !== derivedAnchor(values),
    })),
  ],
  view: [color, style, width, ray, { ...levels, grouped: false }],
  own: { mode: ChannelMode.eFirstStartFirstEndSecondStart },
  derive: deriveRate,
  timeOf: [0, 1, 1, 0],
  ungrouped: true,
};

/** The crosshair and the measurer have none. */
export const objectDialogs: Partial<Record<TObjType_type, ObjectDialog>> = {
  [TObjType_type.eTrendline]: TrendlineObjectView,
  [TObjType_type.eTrendlineRay]: TrendlineObjectView,
  [TObjType_type.eHorizontalLevel]: HorzlineObjectView,
  [TObjType_type.eVerticalLevel]: VertlineObjectView,
  [TObjType_type.eRectangle]: RectangleObjectView,
  [TObjType_type.eTriangle]: TriangleObjectView,
  [TObjType_type.eEllipse]: OvalObjectView,
  [TObjType_type.eFibonacci]: FibonacciObjectView,
  [TObjType_type.eFibonacciExt]: FibonacciExtObjectView,
  [TObjType_type.eChannel]: ChannelObjectView,
  [TObjType_type.eChannelRay]: ChannelObjectView,
};
