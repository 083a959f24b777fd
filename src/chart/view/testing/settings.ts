import { ColorId, colorValue, get_default_color } from "#/chart/colors";
import { TChartType, TObjType_type } from "#/chart/enums";

type Look = readonly [name: string, id: number, width?: number, style?: number];

/** Each indicator as the app makes it: display name, lines and parameters. */
const indicators: Readonly<Record<number, readonly [string, readonly Look[], object]>> = {
  [TChartType.eMovingAverage]: [
    "Moving Average (14)",
    [["", 6]],
    { period: 14, offset: 0, method: 1, applyTo: 0 },
  ],
  [TChartType.eMACD]: [
    "MACD (12, 26, 9)",
    [
      ["Main", 12],
      ["Signal", 2],
    ],
    {
      offset: 0,
      calcType: 0,
      maTypeMain: 2,
      periodQuick: 12,
      periodSlow: 26,
      maTypeSignal: 1,
      periodSignal: 9,
    },
  ],
  [TChartType.eBollinger]: [
    "Bollinger Bands (20, 2.000)",
    [["", 7]],
    { period: 20, offset: 0, fluctuation: 2, maType: 1, calcType: 0 },
  ],
  [TChartType.eEnvelopes]: [
    "Envelopes (21, 0.3)",
    [
      ["MA", 1],
      ["Upper", 1],
      ["Lower", 1],
    ],
    { period: 21, offset: 0, deviation: 0.3, maType: 1, calcType: 0 },
  ],
  [TChartType.eMomentum]: ["Momentum (14)", [["", 2]], { offset: 0, period: 14, calcType: 0 }],
  [TChartType.eCCI]: ["CCI (14)", [["", 2]], { offset: 0, period: 14, calcType: 5, maType: 1 }],
  [TChartType.eRSI]: ["RSI (14)", [["", 2]], { offset: 0, period: 14, calcType: 0 }],
  [TChartType.eStochastic]: [
    "Stochastic (3, 5, 3)",
    [
      ["Quick", 12],
      ["Slow", 2, 1, 1],
    ],
    { offset: 0, maType: 1, periodQuick: 5, periodSlow: 3, periodBase: 3 },
  ],
  [TChartType.eParabolic]: [
    "Parabolic (0.02, 2.00, 0.02)",
    [["", 2]],
    { acbeg: 0.02, acmax: 2, acstep: 0.02 },
  ],
  [TChartType.eADX]: [
    "ADX (21)",
    [
      ["ADX", 11, 2],
      ["DIp", 10],
      ["DIm", 2],
    ],
    { period: 21, offset: 0, maType: 1 },
  ],
  [TChartType.eIchimoku]: [
    "Ichimoku (9, 26, 52)",
    [
      ["TS", 2],
      ["KS", 3],
      ["CS", 1],
      ["HUK", 8, 1, 1],
      ["HDK", 9, 1, 1],
    ],
    { periodTS: 9, periodKS: 26, periodSSB: 52 },
  ],
  [TChartType.eAwesome]: [
    "Awesome Oscillator (AO)",
    [
      ["Up", 1],
      ["Dn", 2],
    ],
    { offset: 0, maType: 1 },
  ],
  [TChartType.eAccelerator]: [
    "Accelerator/Decelerator Oscillator (AC)",
    [
      ["Up", 1],
      ["Dn", 2],
    ],
    { offset: 0, maType: 1 },
  ],
  [TChartType.eFractals]: [
    "Fractals (5)",
    [
      ["Buy", 1],
      ["Sell", 2],
    ],
    { type: 5 },
  ],
  [TChartType.eAlligator]: [
    "Alligator (13, 8, 5)",
    [
      ["BA", 3],
      ["RA", 2],
      ["GA", 1],
    ],
    { offsetBA: 8, offsetRA: 5, offsetGA: 3, periodBA: 13, periodRA: 8, periodGA: 5, calcType: 5, maType: 4 },
  ],
  [TChartType.eGator]: [
    "Gator Oscillator (GO)(13, 8, 5)",
    [
      ["Up", 1],
      ["Dn", 2],
    ],
    { offsetBA: 8, offsetRA: 5, offsetGA: 3, periodBA: 13, periodRA: 8, periodGA: 5, calcType: 5, maType: 4 },
  ],
  [TChartType.eBW_MFI]: [
    "Market Facilitation Index (BW MFI)",
    [
      ["UpVolUp", 1],
      ["DnVolDn", 2],
      ["UpVolDn", 4],
      ["DnVolUp", 5],
    ],
    {},
  ],
  [TChartType.eATR]: ["Average True Range (ATR)(14)", [["", 6]], { offset: 0, period: 14 }],
  [TChartType.eDeMarker]: ["DeMarker (DeM)(14)", [["", 6]], { offset: 0, period: 14 }],
  [TChartType.eRVI]: [
    "Relative Vigor Index (RVI)(10)",
    [
      ["", 1],
      ["Signal", 2],
    ],
    { period: 10 },
  ],
  [TChartType.ePercentRange]: ["Williams' Percent Range (%R) (14)", [["", 6]], { period: 14 }],
  [TChartType.eOsMA]: [
    "Moving Average of Oscillator (OsMA) (12, 26, 14)",
    [["Main", 12]],
    { offset: 0, periodQuick: 12, periodSlow: 26, maTypeMain: 2, calcType: 0, periodSignal: 14 },
  ],
  [TChartType.eAccumulation]: ["Accumulation/Distribution (A/D) (14)", [["AD", 6]], { offset: 0 }],
  [TChartType.eMFI]: ["Money Flow Index (MFI)(14)", [["MFI", 6]], { period: 14 }],
  [TChartType.eFRC]: ["Force Index (FRC)(14)", [["", 6]], { period: 14, calcType: 0, maType: 1 }],
  [TChartType.eOBV]: ["On Balance Volume (OBV)(14)", [["OBV", 6]], { calcType: 0 }],
  [TChartType.eVolumes]: [
    "Volumes",
    [
      ["Up", 1],
      ["Dn", 2],
    ],
    {},
  ],
};

export const indicatorTypes = Object.keys(indicators).map(Number);
export const indicatorName = (type: number) => indicators[type][0];

/** An indicator's parameter text. */
export function indicatorText(type: number, scheme: number, id: number, change: object = {}): string {
  const [chartName, lines, data] = indicators[type];
  const view: Record<string, unknown> = {};
  for (const [name, color, width = 1, style = 0] of lines) {
    view[`color${name}`] = colorValue(get_default_color(scheme, ColorId.color_chart_ind_1 + color - 1));
    view[`style${name}`] = style;
    view[`width${name}`] = width;
  }
  if (type === TChartType.eMACD || type === TChartType.eOsMA) view.drawType = 2;
  return JSON.stringify({ view: { ...view, chartName }, data: { id, tag: `tag-${id}`, ...data, ...change } });
}

const FIBONACCI = "0.000:1;0.236:1;0.382:1;0.500:1;0.618:1;0.764:1;1.000:1;1.382:1;1.618:0;2.618:0;4.236:0";

/** Each object: its command, colours of line and second colour, and what else it carries. */
export const objects = {
  [TObjType_type.eTrendline]: { command: "addTrendLine", colors: [2, 2], extra: { ray: false } },
  [TObjType_type.eTrendlineRay]: { command: "addTrendLineRay", colors: [2, 2], extra: { ray: true } },
  [TObjType_type.eHorizontalLevel]: { command: "addHorzline", colors: [3, 5], extra: {} },
  [TObjType_type.eVerticalLevel]: { command: "addVerticalLine", colors: [3, 5], extra: {} },
  [TObjType_type.eChannel]: {
    command: "addChannel",
    colors: [2, 2],
    extra: { ray: false, showValue: true, levels: "0.500:1" },
  },
  [TObjType_type.eChannelRay]: {
    command: "addChannelRay",
    colors: [2, 2],
    extra: { ray: true, showValue: true, levels: "" },
  },
  [TObjType_type.eFibonacci]: {
    command: "addFibonacci",
    colors: [4, 4],
    extra: { ray: true, showValue: true, levels: FIBONACCI },
  },
  [TObjType_type.eFibonacciExt]: {
    command: "addFibonacciExt",
    colors: [4, 4],
    extra: { showValue: false, levels: FIBONACCI },
  },
  [TObjType_type.eRectangle]: { command: "addRectangle", colors: [4, 4], extra: {} },
  [TObjType_type.eTriangle]: { command: "addTriangle", colors: [4, 4], extra: {} },
  [TObjType_type.eEllipse]: { command: "addOval", colors: [4, 4], extra: {} },
} as const;
export type ObjectType = keyof typeof objects;

/** An object's parameter text. Without anchors it is a new one, which the view places. */
export function objectText(
  type: ObjectType,
  scheme: number,
  id: string,
  anchors: object = {},
  selected = true,
): string {
  const { colors, extra } = objects[type];
  const color = (k: number) => colorValue(get_default_color(scheme, ColorId.color_chart_go_1 + k - 1));
  const view = {
    bcolor: color(colors[0]),
    fcolor: color(colors[1]),
    pcolor: color(1),
    style: 0,
    bwidth: 1.3,
    selected,
  };
  return JSON.stringify({ view, data: { ...anchors, id, frameTag: "", ...extra, type } });
}
