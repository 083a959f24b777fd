/*
 * Draws one output of an indicator: as a line, as columns from zero, as the area between two
 * series, or as small signs. paintPlot turns the slots it is given into a range of value indexes
 * and picks the painter by plot.kind; the painters add plot.shift again when they ask for an x.
 * Columns, areas and signs skip NaN, which stands for no value. Coordinates are snapped or
 * multiplied by the brush's ratio, as the context is drawn on in device pixels.
 */
import type { Cloud, Dots, Histogram, Marks, Plot } from "../indicators/plot";
import type { ChartState } from "../model/ChartState";
import { type Pane, visible } from "../model/pane";
import type { Brush } from "./Brush";
import { Curve } from "./curve";

/** One output of an indicator between two slots. */
export function paintPlot(
  brush: Brush,
  state: ChartState,
  pane: Pane,
  plot: Plot,
  from: number,
  to: number,
): void {
  const [first, last] = visible(plot, from, to, state.bars.last);
  if (first > last) return;
  if (plot.kind === "line") {
    // One value more on either side lets the line run on past the edge instead of stopping at it.
    const start = Math.max(first - 1, 0);
    const end = Math.min(last + 1, state.bars.last);
    new Curve(brush, state.axis, pane, plot.values, start, end, plot.shift).stroke(plot.pen);
  } else if (plot.kind === "histogram") paintHistogram(brush, state, pane, plot, first, last);
  else if (plot.kind === "cloud") paintCloud(brush, state, pane, plot, first, last);
  else paintSigns(brush, state, pane, plot, first, last);
}

function paintHistogram(
  brush: Brush,
  { axis }: ChartState,
  pane: Pane,
  plot: Histogram,
  first: number,
  last: number,
): void {
  const { context } = brush;
  const zero = brush.snap(pane.y(0));
  // With a pitch of 6 and a ratio of 2 this is 11, and the three shares below give 11, 8 and 4
  // pixels.
  const widest = Math.max(Math.floor(axis.pitch * brush.ratio) - 1, 1);
  plot.pens.forEach((pen, k) => {
    // The widths of the settings are steps between a thin stroke and a full bar.
    const share = pen.width >= 3 ? 1 : pen.width >= 2 ? 0.7 : 0.4;
    const width = Math.max(Math.round(widest * share), 1);
    context.fillStyle = pen.color;
    for (let i = first; i <= last; i++) {
      const value = plot.values[i];
      if (Number.isNaN(value) || plot.pick(i) !== k) continue;
      const y = brush.snap(pane.y(value));
      // A value at zero still leaves a stroke one pixel high.
      const height = Math.max(Math.abs(zero - y), 1);
      context.fillRect(brush.snap(axis.x(i + plot.shift)) - (width >> 1), Math.min(zero, y), width, height);
    }
  });
}

/** The lines may cross between two bars: there the area changes its colour. */
function paintCloud(
  brush: Brush,
  { axis, bars }: ChartState,
  pane: Pane,
  plot: Cloud,
  first: number,
  last: number,
): void {
  const { context, ratio } = brush;
  const { values, other, shift } = plot;
  context.globalAlpha = 0.13;
  for (const above of [true, false]) {
    context.fillStyle = plot.pens[above ? 0 : 1].color;
    context.beginPath();
    for (let i = Math.max(first - 1, 0); i <= last && i < bars.last; i++) {
      const start = values[i] - other[i];
      const end = values[i + 1] - other[i + 1];
      if (Number.isNaN(start + end)) continue;
      const starts = start > 0 === above;
      const ends = end > 0 === above;
      if (!starts && !ends) continue;
      // From 3 to -1 the lines cross at 3 / 4 = 0.75: the first pass fills from 0 to 0.75, the
      // second from 0.75 to 1. When both ends lie on the same side the quotient goes unused, even
      // where its divisor is zero.
      const crossing = start / (start - end);
      const a = starts ? 0 : crossing;
      const b = ends ? 1 : crossing;
      const point = (column: Float64Array, part: number) => {
        const value = column[i] + (column[i + 1] - column[i]) * part;
        return [axis.x(i + part + shift) * ratio, pane.y(value) * ratio] as const;
      };
      context.moveTo(...point(values, a));
      context.lineTo(...point(values, b));
      context.lineTo(...point(other, b));
      context.lineTo(...point(other, a));
    }
    context.fill();
  }
  // The context is shared: without this, whatever is drawn next would be faint too.
  context.globalAlpha = 1;
}

function paintSigns(
  brush: Brush,
  { axis }: ChartState,
  pane: Pane,
  plot: Dots | Marks,
  first: number,
  last: number,
): void {
  const { context, ratio } = brush;
  const size = Math.min(Math.max(axis.barWidth / 2, 1), 4) * ratio;
  context.fillStyle = plot.pen.color;
  context.beginPath();
  for (let i = first; i <= last; i++) {
    if (Number.isNaN(plot.values[i])) continue;
    const x = axis.x(i + plot.shift) * ratio;
    const y = pane.y(plot.values[i]) * ratio;
    if (plot.kind === "dots") {
      const radius = Math.max(size / 2, ratio);
      // Without this move, arc would join the dot to the one before it by a line, and the fill
      // would take that in.
      context.moveTo(x + radius, y);
      context.arc(x, y, radius, 0, 2 * Math.PI);
      continue;
    }
    // y grows downwards, so a mark that points up stands above its value, its base 3 away and its
    // tip farther.
    const away = plot.up ? -1 : 1;
    const base = y + away * 3 * ratio;
    context.moveTo(x - size, base);
    context.lineTo(x + size, base);
    context.lineTo(x, base + away * size * 1.3);
  }
  context.fill();
}
