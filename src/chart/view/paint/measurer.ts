/*
 * Paints the measuring tool in `toolPane`: a tinted box between two points, its diagonal, a handle
 * at each end and a panel with the texts from `measure`. Both tool points must exist. The panel
 * comes last and lies over the rest.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Brush } from "./Brush";
import { exactPrice, exactText } from "./priceMargin";
import { paintToolLabels } from "./toolLabels";

const HANDLE = 5;

export function paintMeasurer(brush: Brush, state: ChartState): void {
  const { context } = brush;
  const { axis, colors, toolPane, toolPoints } = state;
  const [a, b] = toolPoints.map((point) => state.toolPlace(point));
  const color = cssColor(colors.crossHairColor) ?? "";
  brush.inside(axis.left, toolPane.top, axis.right, toolPane.bottom, () => {
    context.fillStyle = cssColor(colors.crossHairColor, 0.15) ?? "";
    brush.box(Math.min(a.x, b.x), Math.min(a.y, b.y), Math.max(a.x, b.x), Math.max(a.y, b.y));
    brush.segments({ color, width: 1.5, dashed: false }, [{ a, b }]);
    for (const point of [a, b]) {
      context.fillStyle = color;
      brush.disc(point, HANDLE);
      context.fillStyle = cssColor(colors.crossHairSelColor) ?? "";
      brush.disc(point, HANDLE - 1.75);
    }
  });
  paintToolLabels(brush, state);

  const texts = measure(state);
  brush.font(11.5, "500");
  const width = Math.max(...texts.map((text) => brush.widthOf(text))) + 16;
  const x = Math.min(Math.max((a.x + b.x - width) / 2, axis.left + 4), axis.right - width - 4);
  const above = Math.min(a.y, b.y) - 50;
  // The panel is 38 high, so above the points it leaves a gap of 12. With the pane's top at 0 and
  // points at 40 and 90, `above` is -10 and the panel goes to 102, below them; in a pane that ends
  // at 120 it is held at 78, over the box.
  const y = above > toolPane.top + 4 ? above : Math.min(Math.max(a.y, b.y) + 12, toolPane.bottom - 42);
  context.fillStyle = cssColor(colors.crossHairBackColor) ?? "";
  brush.box(x, y, x + width, y + 38);
  context.fillStyle = cssColor(colors.crossHairTextColor) ?? "";
  texts.forEach((text, k) => {
    brush.text(text, x + 8, y + 11 + k * 16);
  });
}

/** How far the price went, and in how many bars: the difference of the prices that stand in the margin. */
export function measure(state: ChartState): string[] {
  const { bars, toolPane } = state;
  const [start, end] = state.toolPoints;
  const [from, to] = [start, end].map(({ price }) => exactPrice(state, toolPane, price));
  const change = to - from;
  const sign = change > 0 ? "+" : "";
  // From 200 to 210 this gives +5.00%; a fall brings its own minus. A start of zero or less has no
  // meaningful percentage, so the part is left out.
  const part = toolPane.isPrice && from > 0 ? `  ${sign}${((100 * change) / from).toFixed(2)}%` : "";
  return [
    `↕ ${sign}${exactText(state, toolPane, change)}${part}`,
    `↔ ${Math.abs(bars.indexAt(end.time) - bars.indexAt(start.time))}`,
  ];
}
