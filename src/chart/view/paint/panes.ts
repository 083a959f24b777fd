/*
 * Paints the inside of one pane, or a part of it, from the lowest layer to the highest. paintPane
 * clips to the pane, clears the ground, turns the horizontal bounds into a range of slots, and
 * hands that range to the grid, the separators, the plots and the prices. Later calls cover
 * earlier ones, so their order is the stacking order. Fill styles are set on the shared context
 * just before use and not put back here, so a new painter has to set its own.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import { priceTicks } from "../model/priceTicks";
import { labelGap, periodGap } from "../model/timeLabels";
import type { Area } from "../objects/geometry";
import type { Brush } from "./Brush";
import { type LegendEntry, paintLegend } from "./legend";
import { paintLevels } from "./levels";
import { paintObject } from "./objects";
import { paintPlot } from "./plots";
import { paintPrices } from "./prices";
import { Tags } from "./Tags";

/** A part of a pane's inside. What is drawn there is the same whether all of it is drawn or a part. */
export function paintPane(
  brush: Brush,
  state: ChartState,
  pane: Pane,
  legend: readonly LegendEntry[],
  part: Partial<Area> = {},
): void {
  const { axis, colors } = state;
  const { left = axis.left, top = pane.top, right = axis.right, bottom = pane.bottom } = part;
  // The clip is cut to the pane, so a part that reaches past its top, right or bottom does not
  // paint over the neighbours.
  brush.inside(
    left,
    Math.max(top, pane.top),
    Math.min(right, axis.right),
    Math.min(bottom, pane.bottom),
    () => {
      brush.context.fillStyle = cssColor(colors.backGroundColor) ?? "";
      brush.box(left, top, right, bottom);
      // Two more on either side, as lines come from there.
      const from = Math.floor(axis.indexAt(left)) - 2;
      // Only the right end is bounded here. Near the first bar from may be -2, which paintPrices
      // raises to 0 itself.
      const to = Math.min(Math.ceil(axis.indexAt(right)) + 2, axis.to);

      if (state.showGrid) paintGrid(brush, state, pane, from, to);
      if (state.showPeriods) paintSeparators(brush, state, pane, from, to);
      paintOwnLevels(brush, state, pane);
      const plots = pane.indicators.flatMap((indicator) => indicator.plots);
      // Clouds go under the prices and the other plots over them, hence two passes through one
      // list.
      for (const plot of plots) if (plot.kind === "cloud") paintPlot(brush, state, pane, plot, from, to);
      if (pane.isPrice) paintPrices(brush, state, pane, from, to);
      for (const plot of plots) if (plot.kind !== "cloud") paintPlot(brush, state, pane, plot, from, to);

      const tags = new Tags(brush, state, legend);
      if (pane.isPrice) paintLevels(brush, state, pane, tags);
      for (const object of state.restingObjects(pane)) paintObject(brush, state, pane, object, tags);
      paintLegend(brush, state, legend);
      paintBorder(brush, state, pane);
    },
  );
}

const GRID_DASH = [10, 5] as const;

function paintGrid(brush: Brush, state: ChartState, pane: Pane, from: number, to: number): void {
  const { axis, colors } = state;
  const color = cssColor(colors.gridColor, 0.22) ?? "";
  brush.context.fillStyle = brush.dashes(color, GRID_DASH, true);
  // The time margin takes its texts from the same selection, so vertical lines stand where times
  // can be told.
  for (const index of state.labels.select(labelGap(axis.pitch))) {
    if (index >= from && index <= to) brush.vertical(axis.x(index), pane.top, pane.bottom);
  }
  brush.context.fillStyle = brush.dashes(color, GRID_DASH);
  for (const price of priceTicks(pane, state.precision).prices) {
    brush.horizontal(pane.y(price), axis.left, axis.right);
  }
}

function paintSeparators(brush: Brush, state: ChartState, pane: Pane, from: number, to: number): void {
  const { axis, colors, labels } = state;
  brush.context.fillStyle = cssColor(colors.periodActiveColor, 0.6) ?? "";
  // The strip in the time margin uses the same starts, so these lines meet the places where its
  // colour changes.
  for (const index of labels.separators(periodGap(axis.pitch))) {
    if (index < from || index > to) continue;
    brush.vertical(axis.x(index), pane.top, pane.bottom);
  }
}

/** The values by which an indicator is read. */
function paintOwnLevels(brush: Brush, { axis, colors }: ChartState, pane: Pane): void {
  if (pane.isPrice) return;
  brush.context.fillStyle = cssColor(colors.textColor, 0.35) ?? "";
  // The first indicator alone gives the levels; without one, or without levels, nothing is drawn.
  for (const level of pane.indicators[0]?.kind.levels ?? []) {
    brush.horizontal(pane.y(level), axis.left, axis.right);
  }
}

/** Within the pane, so that whatever repaints the pane repaints its border. */
function paintBorder(brush: Brush, state: ChartState, pane: Pane): void {
  const { axis, colors } = state;
  // A single pane has nothing to be told apart from, so it keeps the plain border even when
  // active.
  const isActive = pane === state.active && state.panes.length > 1;
  brush.context.fillStyle = cssColor(isActive ? colors.activeBorderColor : colors.borderColor) ?? "";
  const width = isActive ? state.activeBorderWidth : state.borderWidth;
  // All four sides lie inwards from the edge, as the clip would cut off what lies outside.
  brush.box(axis.left, pane.top, axis.right, pane.top + width);
  brush.box(axis.left, pane.bottom - width, axis.right, pane.bottom);
  brush.box(axis.left, pane.top, axis.left + width, pane.bottom);
  brush.box(axis.right - width, pane.top, axis.right, pane.bottom);
}
