import { PS_DASH, PS_SOLID, TChartCalcType, TDrawType, TMAType } from "#/chart/enums";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";

/** What a row offers to choose from. */
export interface Menu {
  /** The key of its text. */
  readonly title: string;
  readonly values: readonly number[];
  /** The text of a value, also of a stored one that is not offered. */
  text(value: number): string;
  /** The text in the row, where it is not the menu's. */
  rowText?(value: number): string;
}

/** Offers every value that has a label's key, the smallest first. */
export function menuOf(
  title: string,
  labels: Readonly<Record<number, string>>,
  otherText: (value: number) => string = () => "",
): Menu {
  return {
    title,
    values: Object.keys(labels).map(Number),
    text: (value) => (value in labels ? loadString(labels[value]) : otherText(value)),
  };
}

const pixels = (value: number) => sprintf("%dpx", value);

export const WIDTH_MENU = menuOf("IDS_WIDTH", { 1: "IDS_1PX", 2: "IDS_2PX", 3: "IDS_3PX" }, pixels);

export const STYLE_MENU = menuOf("IDS_STYLE", { [PS_SOLID]: "IDS_SOLID", [PS_DASH]: "IDS_DASH" }, () =>
  loadString("IDS_DASH"),
);

export const DRAW_TYPE_MENU = menuOf(
  "IDS_DRAW_TYPE",
  { [TDrawType.eLine]: "IDS_LINE", [TDrawType.eHistogram]: "IDS_HISTOGRAM" },
  pixels,
);

export const METHOD_MENU = menuOf("IDS_METHOD_MA", {
  [TMAType.eMASimple]: "IDS_MA_SIMPLE",
  [TMAType.eMAExponential]: "IDS_MA_EXPONENTIAL",
  [TMAType.eSmoothed]: "IDS_MA_SMOOTHED",
});

export const LIGHT_METHOD_MENU: Menu = {
  ...METHOD_MENU,
  values: [TMAType.eMASimple, TMAType.eMAExponential],
};

export const APPLY_TO_MENU = menuOf("IDS_APPLY_TO", {
  [TChartCalcType.eClose]: "IDS_CLOSE",
  [TChartCalcType.eHigh]: "IDS_HIGH",
  [TChartCalcType.eLow]: "IDS_LOW",
  [TChartCalcType.eMedian]: "IDS_MEDIAN",
  [TChartCalcType.eOpen]: "IDS_OPEN",
  [TChartCalcType.eTypical]: "IDS_TYPICAL",
  [TChartCalcType.eWeightedClose]: "IDS_WEIGHTEDCLOSE",
});

export const FRACTAL_TYPE_MENU: Menu = { title: "IDS_WIDTH", values: [5, 7], text: pixels, rowText: String };
