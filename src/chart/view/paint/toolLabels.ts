/*
 * Marks each point of a tool in the price margin of its pane and in the time margin, in the
 * crosshair's colours.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Brush } from "./Brush";
import { paintPriceLabels } from "./priceMargin";
import { paintTimeLabels } from "./timeMargin";

/** The places of a tool's points in both margins. */
export function paintToolLabels(brush: Brush, state: ChartState): void {
  const { colors, toolPane, toolPoints } = state;
  const back = cssColor(colors.crossHairBackColor) ?? "";
  const color = cssColor(colors.crossHairTextColor) ?? "";
  // A point carries both its time and its price, so one list serves both painters.
  const marks = toolPoints.map((point) => ({ ...point, back, color }));
  paintPriceLabels(brush, state, toolPane, marks);
  paintTimeLabels(brush, state, marks);
}
