import { fromRate } from "#/core/format";
import { cssColor } from "../color";
import type { Indicator } from "../indicators/Indicator";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { Brush } from "./Brush";
import { legendRows, lineColors } from "./legend";
import { exactText } from "./priceMargin";
import { paintToolLabels } from "./toolLabels";

export function paintCrosshair(brush: Brush, state: ChartState): void {
  const { axis, bars, colors, panes, toolPane, toolPoints } = state;
  const { x, y } = state.toolPlace(toolPoints[0]);
  brush.inside(axis.left, 0, axis.right, panes[panes.length - 1].bottom, () => {
    brush.context.fillStyle = cssColor(colors.crossHairColor) ?? "";
    brush.vertical(x, 0, state.height);
    if (y >= toolPane.top && y <= toolPane.bottom) brush.horizontal(y, axis.left, axis.right);
  });
  paintToolLabels(brush, state);
  const index = bars.indexAt(toolPoints[0].time);
  if (index >= 0 && index <= bars.last) for (const pane of panes) paintValues(brush, state, pane, index);
}

/** What the bar and the indicators say there: behind their names, and the prices of the bar below all names. */
function paintValues(brush: Brush, state: ChartState, pane: Pane, index: number): void {
  const rows = legendRows(brush, state, pane);
  for (const { indicator, right, top } of rows) {
    if (indicator) paintRow(brush, state, right + 4, top, indicatorValues(state, pane, indicator, index));
  }
  if (pane.isPrice)
    paintRow(brush, state, rows[0].left, rows[rows.length - 1].bottom, barValues(state, index));
}

interface Part {
  readonly text: string;
  readonly color: string;
}

function barValues({ bars, colors, precision }: ChartState, index: number): Part[] {
  const name = cssColor(colors.textColor, 0.6) ?? "";
  const color = cssColor(colors.textColor) ?? "";
  return Object.entries({ O: bars.open, H: bars.high, L: bars.low, C: bars.close }).flatMap(
    ([text, column]) => [
      { text, color: name },
      { text: fromRate(column[index], precision), color },
    ],
  );
}

function indicatorValues(state: ChartState, pane: Pane, indicator: Indicator, index: number): Part[] {
  const text = cssColor(state.colors.textColor) ?? "";
  // Several lines are told apart by their colours; one alone is easier to read without.
  const isMany = lineColors(indicator).length > 1;
  return indicator.plots.flatMap((plot) => {
    const i = index - plot.shift;
    const value = plot.values[i];
    if (plot.kind === "cloud" || !(i >= 0 && i <= state.bars.last) || Number.isNaN(value)) return [];
    return [{ text: exactText(state, pane, value), color: isMany && "pen" in plot ? plot.pen.color : text }];
  });
}

const TEXT = 10.5;
const HEIGHT = 14;
const GAP = 5;

/** A row of values, further left where it would leave the pane. */
function paintRow(
  brush: Brush,
  { axis, colors }: ChartState,
  left: number,
  top: number,
  parts: readonly Part[],
): void {
  const { context } = brush;
  brush.font(TEXT);
  const widths = parts.map(({ text }) => brush.widthOf(text) + GAP);
  const width = widths.reduce((sum, part) => sum + part, GAP);
  let x = Math.max(Math.min(left, axis.right - 4 - width), axis.left + 4);
  context.fillStyle = cssColor(colors.backGroundColor) ?? "";
  brush.box(x, top, x + width, top + HEIGHT);
  x += GAP;
  parts.forEach(({ text, color }, k) => {
    context.fillStyle = color;
    brush.text(text, x, top + HEIGHT / 2);
    x += widths[k];
  });
}
