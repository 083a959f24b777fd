import { COLOR_INDEX } from "#/chart/colors";
import { TObjType_type } from "#/chart/enums";
import type { ChartCommands } from "#/chart/view/commands";

/** The view's commands for objects. */
export type ObjectCommand = Exclude<
  Extract<keyof ChartCommands, `add${string}`>,
  "addIndicator" | "addCrossHair" | "addMeasure"
>;

export interface ObjectKind {
  readonly type: TObjType_type;
  readonly label: string;
  readonly command: ObjectCommand;
  /** Holds the look of the next object of the kind. */
  readonly slot: COLOR_INDEX;
  /** Holds its second colour, of label or fill, where it has one. */
  readonly textSlot?: COLOR_INDEX;
  /** What "data" of the parameter text has behind the anchors, the id and the pane's tag, in this order. */
  readonly members: readonly ("type" | "ray" | "showValue" | "levels")[];
  /** A line that can be a ray: it is named and styled as the first kind without the ray flag, as the second with it. */
  readonly variants?: readonly [line: TObjType_type, ray: TObjType_type];
}

const trendline = {
  members: ["type", "ray"],
  variants: [TObjType_type.eTrendline, TObjType_type.eTrendlineRay],
} as const;

const channel = {
  members: ["ray", "showValue", "levels", "type"],
  variants: [TObjType_type.eChannel, TObjType_type.eChannelRay],
} as const;

export const objectKinds = {
  TrendlineObject: {
    type: TObjType_type.eTrendline,
    label: "IDS_CHART_GOBJECT_TRENDLINE",
    command: "addTrendLine",
    slot: COLOR_INDEX.CI_TRENDLINE,
    ...trendline,
  },
  TrendlineRayObject: {
    type: TObjType_type.eTrendlineRay,
    label: "IDS_CHART_GOBJECT_TRENDLINE_RAY",
    command: "addTrendLineRay",
    slot: COLOR_INDEX.CI_TRENDLINE_RAY,
    ...trendline,
  },
  HorzlineObject: {
    type: TObjType_type.eHorizontalLevel,
    label: "IDS_CHART_GOBJECT_HORIZONTAL",
    command: "addHorzline",
    slot: COLOR_INDEX.CI_HORZLINE,
    textSlot: COLOR_INDEX.CI_HORZLINE_TEXT,
    members: ["type"],
  },
  ChannelObject: {
    type: TObjType_type.eChannel,
    label: "IDS_CHART_GOBJECT_CHANNEL",
    command: "addChannel",
    slot: COLOR_INDEX.CI_CHANNEL,
    ...channel,
  },
  ChannelRayObject: {
    type: TObjType_type.eChannelRay,
    label: "IDS_CHART_GOBJECT_CHANNEL_RAY",
    command: "addChannelRay",
    slot: COLOR_INDEX.CI_CHANNEL_RAY,
    ...channel,
  },
  FibonacciExtObject: {
    type: TObjType_type.eFibonacciExt,
    label: "IDS_CHART_GOBJECT_FIBONACCI_EXT",
    command: "addFibonacciExt",
    slot: COLOR_INDEX.CI_FIBONACCIEXT,
    members: ["type", "showValue", "levels"],
  },
  FibonacciObject: {
    type: TObjType_type.eFibonacci,
    label: "IDS_CHART_GOBJECT_FIBONACCI",
    command: "addFibonacci",
    slot: COLOR_INDEX.CI_FIBONACCI,
    members: ["type", "ray", "showValue", "levels"],
  },
  VertlineObject: {
    type: TObjType_type.eVerticalLevel,
    label: "IDS_CHART_GOBJECT_VERTICAL",
    command: "addVerticalLine",
    slot: COLOR_INDEX.CI_VERTLINE,
    textSlot: COLOR_INDEX.CI_VERTLINE_TEXT,
    members: ["type"],
  },
  RectangleObject: {
    type: TObjType_type.eRectangle,
    label: "IDS_CHART_GOBJECT_RECTANGLE",
    command: "addRectangle",
    slot: COLOR_INDEX.CI_RECTANGLE,
    textSlot: COLOR_INDEX.CI_RECTANGLE_FILL,
    members: ["type"],
  },
  TriangleObject: {
    type: TObjType_type.eTriangle,
    label: "IDS_CHART_GOBJECT_TRIANGLE",
    command: "addTriangle",
    slot: COLOR_INDEX.CI_TRIANGLE,
    textSlot: COLOR_INDEX.CI_TRIANGLE_FILL,
    members: ["type"],
  },
  OvalObject: {
    type: TObjType_type.eEllipse,
    label: "IDS_CHART_GOBJECT_OVAL",
    command: "addOval",
    slot: COLOR_INDEX.CI_ELLIPSE,
    textSlot: COLOR_INDEX.CI_ELLIPSE_FILL,
    members: ["type"],
  },
} as const satisfies Record<string, ObjectKind>;

/** None for the two tools and for any other number. */
export const objectKindOf = (type: number): ObjectKind | undefined =>
  Object.values<ObjectKind>(objectKinds).find((kind) => kind.type === type);
