/*
 * Draws the price bars between two slots in one of three styles, with candles and bars snapped to
 * whole device pixels. paintPrices cuts the range to bars that exist, and the painters rely on
 * that when they read the arrays. Candles and bars share bodyWidth, whose result also decides how
 * much detail there is room for; the line leaves its path to Curve.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { Brush } from "./Brush";
import { Curve } from "./curve";

/** The price series between two slots: 0 candles, 1 bars, 2 line. */
export function paintPrices(brush: Brush, state: ChartState, pane: Pane, from: number, to: number): void {
  const first = Math.max(from, 0);
  const last = Math.min(to, state.bars.last);
  if (state.drawType === 2) paintLine(brush, state, pane, first, last);
  else if (state.drawType === 1) paintBars(brush, state, pane, first, last);
  else paintCandles(brush, state, pane, first, last);
}

/**
 * Device pixels of a body: a fifth of the way to the next bar stays free where there is room, and the wick stands in
 * its middle.
 */
function bodyWidth(brush: Brush, { axis }: ChartState, wick: number): number {
  const pitch = axis.pitch * brush.ratio;
  // A pitch of 10 gives min(9, 8) = 8; with a wick of 1 the next line makes that 7, which leaves 3
  // on either side of the wick.
  const width = pitch < 3 ? 1 : Math.min(Math.floor(pitch) - 1, Math.round(pitch * 0.8));
  return width > wick && (width - wick) % 2 !== 0 ? width - 1 : width;
}

/** Zoomed out, a gap between two bars would leave them fainter than the lines over them. */
const wholeWidth = (brush: Brush, { axis }: ChartState, i: number): number =>
  Math.max(brush.snap(axis.x(i + 1)) - brush.snap(axis.x(i)), 1);

function paintCandles(brush: Brush, state: ChartState, pane: Pane, first: number, last: number): void {
  const { context } = brush;
  const { axis, bars, colors } = state;
  const wick = brush.thickness(1);
  const body = bodyWidth(brush, state, wick);
  // One pass for each colour, so the fill style is set twice and not for every bar. A close equal
  // to the open counts as rising.
  for (const rising of [true, false]) {
    context.fillStyle = cssColor(rising ? colors.up : colors.down) ?? "";
    for (let i = first; i <= last; i++) {
      if (bars.close[i] >= bars.open[i] !== rising) continue;
      const x = brush.snap(axis.x(i));
      const high = brush.snap(pane.y(bars.high[i]));
      const low = brush.snap(pane.y(bars.low[i]));
      // Without room for a body, the stroke alone stands for the candle and reaches to the next
      // bar.
      const thin = body <= wick ? wholeWidth(brush, state, i) : wick;
      context.fillRect(x - (Math.min(wick, body) >> 1), high, thin, Math.max(low - high, 1));
      if (body <= wick) continue;
      const top = brush.snap(pane.y(Math.max(bars.open[i], bars.close[i])));
      const bottom = brush.snap(pane.y(Math.min(bars.open[i], bars.close[i])));
      // Where open and close meet, the body is still as high as the wick is thick, so it shows as
      // a dash.
      context.fillRect(x - (body >> 1), top, body, Math.max(bottom - top, wick));
    }
  }
}

function paintBars(brush: Brush, state: ChartState, pane: Pane, first: number, last: number): void {
  const { context } = brush;
  const { axis, bars, colors } = state;
  const stem = brush.thickness(axis.barWidth > 10 ? 2 : 1);
  const body = bodyWidth(brush, state, stem);
  context.fillStyle = cssColor(colors.barColor) ?? "";
  for (let i = first; i <= last; i++) {
    const x = brush.snap(axis.x(i)) - (stem >> 1);
    const high = brush.snap(pane.y(bars.high[i]));
    const low = brush.snap(pane.y(bars.low[i]));
    const thin = body === 1 ? wholeWidth(brush, state, i) : Math.min(stem, body);
    context.fillRect(x, high, thin, Math.max(low - high, thin));
    if (body <= stem * 2) continue;
    // A whole number, since bodyWidth keeps body and stem both odd or both even: 7 and 1 give 3.
    const arm = (body - stem) / 2;
    // The open goes to the left of the stem and the close to the right.
    context.fillRect(x - arm, brush.snap(pane.y(bars.open[i])) - (stem >> 1), arm, stem);
    context.fillRect(x + stem, brush.snap(pane.y(bars.close[i])) - (stem >> 1), arm, stem);
  }
}

function paintLine(brush: Brush, state: ChartState, pane: Pane, first: number, last: number): void {
  const { context, ratio } = brush;
  const { axis, bars, colors } = state;
  // One more on either side, as the line goes on there.
  const curve = new Curve(
    brush,
    axis,
    pane,
    bars.close,
    Math.max(first - 1, 0),
    Math.min(last + 1, bars.last),
    0,
  );
  const shade = context.createLinearGradient(0, pane.top * ratio, 0, pane.bottom * ratio);
  shade.addColorStop(0, cssColor(colors.barColor, 0.25) ?? "");
  shade.addColorStop(1, cssColor(colors.barColor, 0) ?? "");
  context.fillStyle = shade;
  // The shade goes first so that the line lies over it.
  curve.fillDown();
  curve.stroke({ color: cssColor(colors.barColor) ?? "", width: 1.5, dashed: false });
}
