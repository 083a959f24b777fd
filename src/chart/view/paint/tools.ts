import { CrosshairMode } from "#/chart/enums";
import { fromRate } from "#/core/format";
import type { ChartState, ToolPoint } from "../ChartState";
import { cssColor } from "../color";
import type { Point } from "../objects/geometry";
import type { Pane } from "../pane";
import { fullTime } from "../timeLabels";
import { paintObjectMark, paintPriceLabel, paintTimeLabel, priceText } from "./axes";
import type { Brush } from "./Brush";
import { paintObject } from "./objects";

/** What moves with a finger, above everything else. */
export function paintTools(brush: Brush, state: ChartState): void {
  const { axis, dragged } = state;
  brush.context.textBaseline = "middle";
  if (dragged) {
    const pane = state.paneOf(dragged);
    brush.inside(axis.left, pane.top, axis.right, pane.bottom, () =>
      paintObject(brush, state, pane, dragged),
    );
    paintObjectMark(brush, state, pane, dragged);
  }
  if (state.tool === CrosshairMode.eCrosshair) paintCrosshair(brush, state);
  if (state.tool === CrosshairMode.eMeasurer) paintMeasurer(brush, state);
}

const place = (state: ChartState, { time, price }: ToolPoint): Point => ({
  x: state.axis.x(state.bars.indexAt(time)),
  y: state.toolPane.y(price),
});

/** One end of a tool with its labels in the margins. */
function paintPoint(brush: Brush, state: ChartState, point: ToolPoint): void {
  const { axis, colors, toolPane, bars } = state;
  const { x, y } = place(state, point);
  const back = cssColor(colors.crossHairBackColor) ?? "";
  const text = cssColor(colors.crossHairTextColor) ?? "";
  if (y >= toolPane.top && y <= toolPane.bottom) {
    paintPriceLabel(brush, state, y, priceText(state, toolPane, point.price), back, text);
  }
  if (x >= axis.left && x <= axis.right) {
    paintTimeLabel(brush, state, x, fullTime(point.time, bars.slot), back, text);
  }
}

function paintCrosshair(brush: Brush, state: ChartState): void {
  const [point] = state.toolPoints;
  if (!point) return;
  const { axis, colors, panes, toolPane } = state;
  const { x, y } = place(state, point);
  brush.inside(axis.left, 0, axis.right, panes[panes.length - 1].bottom, () => {
    brush.context.fillStyle = cssColor(colors.crossHairColor) ?? "";
    brush.vertical(x, 0, state.height);
    if (y >= toolPane.top && y <= toolPane.bottom) brush.horizontal(y, axis.left, axis.right);
  });
  paintPoint(brush, state, point);
  paintValues(brush, state, state.bars.indexAt(point.time));
}

/** What the bars and the indicators say at the crosshair. */
function paintValues(brush: Brush, state: ChartState, index: number): void {
  if (index < 0 || index > state.bars.last) return;
  for (const pane of state.panes) {
    paintRow(
      brush,
      state,
      pane,
      pane.isPrice ? barValues(state, index) : indicatorValues(state, pane, index),
    );
  }
}

function barValues({ bars, colors, precision }: ChartState, index: number): Part[] {
  const color = cssColor(colors.textColor) ?? "";
  return [bars.open, bars.high, bars.low, bars.close].map((column) => ({
    text: fromRate(column[index], precision),
    color,
  }));
}

function indicatorValues(state: ChartState, pane: Pane, index: number): Part[] {
  return pane.indicators.flatMap(({ plots }) =>
    plots.flatMap((plot) => {
      const i = index - plot.shift;
      const value = plot.values[i];
      if (plot.kind === "cloud" || value === undefined || Number.isNaN(value)) return [];
      const pen = plot.kind === "histogram" ? plot.pens[plot.pick(i)] : plot.pen;
      return [{ text: priceText(state, pane, value), color: pen.color }];
    }),
  );
}

interface Part {
  readonly text: string;
  readonly color: string;
}

/** A row of values at the upper right of a pane. */
function paintRow(brush: Brush, { axis, colors }: ChartState, pane: Pane, parts: readonly Part[]): void {
  const { context } = brush;
  brush.font(10.5);
  const widths = parts.map(({ text }) => brush.widthOf(text) + 8);
  const width = widths.reduce((sum, part) => sum + part, 4);
  let x = axis.right - 4 - width;
  const top = pane.top + 4;
  context.fillStyle = cssColor(colors.backGroundColor, 0.85) ?? "";
  brush.box(x, top, axis.right - 4, top + 16);
  x += 6;
  parts.forEach(({ text, color }, k) => {
    context.fillStyle = color;
    brush.text(text, x, top + 8.5);
    x += widths[k];
  });
}

function paintMeasurer(brush: Brush, state: ChartState): void {
  const [start, end] = state.toolPoints;
  if (!start || !end) return;
  const { context, ratio } = brush;
  const { axis, bars, colors, toolPane } = state;
  const a = place(state, start);
  const b = place(state, end);
  const color = cssColor(colors.crossHairColor) ?? "";
  brush.inside(axis.left, toolPane.top, axis.right, toolPane.bottom, () => {
    context.fillStyle = cssColor(colors.crossHairColor, 0.15) ?? "";
    brush.box(Math.min(a.x, b.x), Math.min(a.y, b.y), Math.max(a.x, b.x), Math.max(a.y, b.y));
    brush.pen({ color, width: 1.5, dashed: false });
    brush.strokeAll([{ a, b }]);
    for (const point of [a, b]) {
      context.fillStyle = color;
      brush.disc(point, 5);
      context.fillStyle = cssColor(colors.crossHairSelColor) ?? "";
      brush.disc(point, 5 - 2 / Math.max(ratio, 1) - 1);
    }
  });
  for (const point of state.toolPoints) paintPoint(brush, state, point);

  const change = end.price - start.price;
  const sign = change > 0 ? "+" : "";
  const percent =
    start.price > 0 && toolPane.isPrice ? `  ${sign}${((100 * change) / start.price).toFixed(2)}%` : "";
  const texts = [
    `↕ ${sign}${priceText(state, toolPane, change)}${percent}`,
    `↔ ${Math.abs(bars.indexAt(end.time) - bars.indexAt(start.time))}`,
  ];
  brush.font(11.5, "500");
  const width = Math.max(...texts.map((text) => brush.widthOf(text))) + 16;
  const x = Math.min(Math.max((a.x + b.x - width) / 2, axis.left + 4), axis.right - width - 4);
  const above = Math.min(a.y, b.y) - 50;
  const y = above > toolPane.top + 4 ? above : Math.min(Math.max(a.y, b.y) + 12, toolPane.bottom - 42);
  context.fillStyle = cssColor(colors.crossHairBackColor) ?? "";
  brush.box(x, y, x + width, y + 38);
  context.fillStyle = cssColor(colors.crossHairTextColor) ?? "";
  texts.forEach((text, k) => {
    brush.text(text, x + 8, y + 11 + k * 16);
  });
}
