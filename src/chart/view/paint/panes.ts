import type { ChartState } from "../ChartState";
import { cssColor } from "../color";
import type { Pane } from "../pane";
import { priceGrid } from "../priceLabels";
import type { Brush } from "./Brush";
import { accountLevels, paintLevels } from "./levels";
import { paintObject } from "./objects";
import { paintPlot } from "./plots";
import { paintPrices } from "./prices";

const CAPTION = 11;

/** Prices of the grid: further apart where a pane has room. */
export function gridOf({ precision }: ChartState, { low, high, top, bottom, isPrice }: Pane) {
  const height = bottom - top;
  return priceGrid(low, high, height, height > 150 ? 40 : 22, isPrice ? 10 ** -precision : 0);
}

/** How far apart times stand, in bars. */
export const timeGap = ({ axis }: ChartState) => Math.max(Math.ceil(52 / axis.pitch), 1);

/** The inside of a pane right of `left`. What is drawn there is the same whether all of it is drawn or a part. */
export function paintPane(brush: Brush, state: ChartState, pane: Pane, left: number): void {
  const { axis, colors } = state;
  brush.inside(left, pane.top, axis.right, pane.bottom, () => {
    brush.context.fillStyle = cssColor(colors.backGroundColor) ?? "";
    brush.box(left, pane.top, axis.right, pane.bottom);
    // Two more on the left, as lines come from there.
    const from = Math.floor(axis.indexAt(left)) - 2;
    const { to } = axis;

    if (state.showGrid) paintGrid(brush, state, pane, from, to);
    if (state.showPeriods) paintSeparators(brush, state, pane, from, to);
    paintLevelsOf(brush, state, pane);
    for (const indicator of pane.indicators) {
      for (const plot of indicator.plots) {
        if (plot.kind === "cloud") paintPlot(brush, state, pane, plot, from, to);
      }
    }
    if (pane.isPrice) paintPrices(brush, state, pane, from, to);
    for (const indicator of pane.indicators) {
      for (const plot of indicator.plots) {
        if (plot.kind !== "cloud") paintPlot(brush, state, pane, plot, from, to);
      }
    }
    if (pane.isPrice) paintLevels(brush, state, pane, accountLevels(state));
    if (state.showObjects) {
      for (const object of state.objectsOf(pane)) {
        if (object.id !== state.dragged?.id) paintObject(brush, state, pane, object);
      }
    }
    paintCaption(brush, state, pane);
    paintBorder(brush, state, pane);
  });
}

const GRID_DASH = [10, 5] as const;

function paintGrid(brush: Brush, state: ChartState, pane: Pane, from: number, to: number): void {
  const { axis, colors } = state;
  const color = cssColor(colors.gridColor, 0.22) ?? "";
  const { first, step, count } = gridOf(state, pane);
  for (let k = 0; k < count; k++) {
    brush.dashedHorizontal(pane.y(first + k * step), axis.left, axis.right, color, GRID_DASH);
  }
  for (const index of state.labels.select(timeGap(state))) {
    if (index < from || index > to) continue;
    brush.dashedVertical(axis.x(index), pane.top, pane.bottom, color, GRID_DASH);
  }
}

function paintSeparators(brush: Brush, state: ChartState, pane: Pane, from: number, to: number): void {
  brush.context.fillStyle = cssColor(state.colors.periodActiveColor, 0.6) ?? "";
  for (const index of state.labels.separators()) {
    if (index < from || index > to) continue;
    brush.vertical(state.axis.x(index), pane.top, pane.bottom);
  }
}

function paintLevelsOf(brush: Brush, { axis, colors }: ChartState, pane: Pane): void {
  if (pane.isPrice) return;
  brush.context.fillStyle = cssColor(colors.textColor, 0.35) ?? "";
  for (const level of pane.indicators[0]?.kind.levels ?? []) {
    brush.horizontal(pane.y(level), axis.left, axis.right);
  }
}

function paintCaption(brush: Brush, state: ChartState, pane: Pane): void {
  const { context } = brush;
  const color = cssColor(state.colors.textColor, 0.85) ?? "";
  context.textBaseline = "middle";
  context.textAlign = "left";
  const x = state.axis.left + 8;
  let y = pane.top + Math.min(14, (pane.bottom - pane.top) / 5);
  if (pane.isPrice) {
    brush.font(13, "500");
    context.fillStyle = color;
    brush.text(state.caption, x + 22, y + 1);
    y += 18;
  }
  brush.font(CAPTION);
  for (const indicator of pane.indicators) {
    if (y > pane.top + (pane.bottom - pane.top) / 2) break;
    const [plot] = indicator.plots;
    context.fillStyle = pane.isPrice && plot && "pen" in plot ? plot.pen.color : color;
    brush.text(indicator.name, x, y);
    y += CAPTION + 3;
  }
}

/** Within the pane, so that whatever repaints the pane repaints its border. */
function paintBorder(brush: Brush, state: ChartState, pane: Pane): void {
  const { axis, colors } = state;
  const isActive = pane === state.active && state.panes.length > 1;
  brush.context.fillStyle = cssColor(isActive ? colors.activeBorderColor : colors.borderColor) ?? "";
  const width = isActive ? state.activeBorderWidth : state.borderWidth;
  brush.box(axis.left, pane.top, axis.right, pane.top + width);
  brush.box(axis.left, pane.bottom - width, axis.right, pane.bottom);
  brush.box(axis.left, pane.top, axis.left + width, pane.bottom);
  brush.box(axis.right - width, pane.top, axis.right, pane.bottom);
}
