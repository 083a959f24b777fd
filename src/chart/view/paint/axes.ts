/*
 * Paints the margins of the chart: prices to the right of each pane, times below the last one.
 * Both margins get their background first, then the numbers of the scale and at the end the filled
 * labels, so that a label covers the numbers under it. Marks of objects go through
 * `paintObjectMark`, which picks the margin by `object.kind.marked`. The painters share one
 * context: they set font and fill before they write, but rely on left alignment, which has to be
 * put back after centred text.
 */
import { fromRate } from "#/core/format";
import type { ChartState } from "../ChartState";
import { cssColor } from "../color";
import type { GraphObject } from "../objects/GraphObject";
import type { Pane } from "../pane";
import { shortText } from "../priceLabels";
import { PRICES_WIDTH } from "../timeAxis";
import { fullTime } from "../timeLabels";
import type { Brush } from "./Brush";
import { accountLevels } from "./levels";
import { gridOf, timeGap } from "./panes";

const TEXT = 11;
const LABEL = 16;

/** The text of a price in the right margin. */
export function priceText(state: ChartState, pane: Pane, price: number): string {
  if (pane.isPrice) return fromRate(price, state.precision);
  // Outside the price pane a tenth of the grid's step is passed, so a label can be finer than the
  // numbers of the scale beside it.
  return shortText(price, gridOf(state, pane).step / 10);
}

/** Sets a font in which so many letters fit into the margin; digits are a little wider than half their height. */
function fitFont(brush: Brush, letters: number): void {
  // The size only ever shrinks: short texts keep 11, and longer ones get less in proportion to
  // their letters. Of the 9 pixels taken off, 7 are the indent at which the texts start.
  brush.font(Math.min(TEXT, (PRICES_WIDTH - 9) / (letters * 0.56)));
}

/** A filled label in the price margin. */
export function paintPriceLabel(
  brush: Brush,
  { axis }: ChartState,
  y: number,
  text: string,
  back: string,
  color: string,
): void {
  const { context } = brush;
  context.fillStyle = back;
  brush.box(axis.right + 1, y - LABEL / 2, axis.width, y + LABEL / 2);
  fitFont(brush, text.length);
  context.fillStyle = color;
  context.textAlign = "left";
  brush.text(text, axis.right + 7, y + 0.5);
}

export function paintTimeLabel(
  brush: Brush,
  state: ChartState,
  x: number,
  text: string,
  back: string,
  color: string,
): void {
  const { context } = brush;
  const { axis, panes } = state;
  const top = panes[panes.length - 1].bottom + 4;
  brush.font(TEXT);
  const half = brush.widthOf(text) / 2 + 7;
  // The label stays whole at the borders: a text 60 wide gives a half of 37, so no centre is
  // nearer than 37 to either end. The right end is `axis.width`, so the label may reach under the
  // price margin.
  const center = Math.min(Math.max(x, axis.left + half), axis.width - half);
  context.fillStyle = back;
  brush.box(center - half, top, center + half, top + 20);
  context.fillStyle = color;
  context.textAlign = "center";
  brush.text(text, center, top + 10.5);
  // `paintPrices` writes its numbers without setting the alignment, so a centred one must not
  // remain.
  context.textAlign = "left";
}

/** The margin beside a pane. */
export function paintPrices(brush: Brush, state: ChartState, pane: Pane): void {
  const { axis, colors } = state;
  const back = cssColor(colors.backGroundColor) ?? "";
  brush.inside(axis.right, pane.top, axis.width, pane.bottom, () => {
    brush.context.fillStyle = back;
    brush.box(axis.right, pane.top, axis.width, pane.bottom);
    const { first, step, count } = gridOf(state, pane);
    const largest = Math.max(Math.abs(pane.low), Math.abs(pane.high));
    const texts = Array.from({ length: count }, (_, k) =>
      pane.isPrice ? fromRate(first + k * step, state.precision) : shortText(first + k * step, step, largest),
    );
    // One font for the whole scale, chosen by its longest number, so that the sizes do not differ
    // from line to line.
    fitFont(brush, Math.max(...texts.map((text) => text.length)));
    brush.context.fillStyle = cssColor(colors.textColor, 0.85) ?? "";
    texts.forEach((text, k) => {
      const y = pane.y(first + k * step);
      // Numbers are centred on their line; nearer than 6 pixels to the pane's edge, about half
      // their height, they would be cut.
      if (y > pane.top + 6 && y < pane.bottom - 6) brush.text(text, axis.right + 7, y + 0.5);
    });
    if (!pane.autoscale) paintSlider(brush, state, pane);
    if (pane.isPrice) {
      // Positions come before orders here, so where labels overlap, the order's covers the
      // position's.
      for (const { price, color } of accountLevels(state)) {
        const y = pane.y(price);
        if (y > pane.top && y < pane.bottom) {
          paintPriceLabel(brush, state, y, priceText(state, pane, price), color, back);
        }
      }
    }
    paintMarks(brush, state, "price", pane);
  });
}

/** The margin under the panes. */
export function paintTimes(brush: Brush, state: ChartState): void {
  const { context } = brush;
  const { axis, colors, height, labels, panes } = state;
  const top = panes[panes.length - 1].bottom;
  context.fillStyle = cssColor(colors.backGroundColor) ?? "";
  // The box starts at 0 and ends at `axis.width`, so it fills the corner below the prices too. It
  // must come before the periods and texts, which it would cover.
  brush.box(0, top, axis.width, height);
  if (state.showPeriods) paintPeriods(brush, state, top);
  brush.font(TEXT);
  context.textAlign = "center";
  for (const index of labels.select(timeGap(state))) {
    const x = axis.x(index);
    if (x < axis.left + 12 || x > axis.right) continue;
    const { text, strong } = labels.text(index);
    context.fillStyle = cssColor(colors.textColor, strong ? 1 : 0.7) ?? "";
    brush.text(text, x, top + 15);
  }
  context.textAlign = "left";
  paintMarks(brush, state, "time");
}

/** The places of objects that mark them in this margin. */
function paintMarks(brush: Brush, state: ChartState, margin: "price" | "time", pane?: Pane): void {
  if (!state.showObjects) return;
  for (const object of state.objects) {
    // The dragged object gets no mark here; `paintObjectMark` is exported and can paint it
    // separately.
    if (object.kind.marked !== margin || object.id === state.dragged?.id) continue;
    const its = state.paneOf(object);
    // Without a pane, as for the time margin, objects of every pane are marked; a price margin
    // takes only those of its own pane.
    if (!pane || pane === its) paintObjectMark(brush, state, its, object);
  }
}

/** Tells that the scale is held by hand. */
function paintSlider(brush: Brush, { axis, colors }: ChartState, pane: Pane): void {
  const middle = (pane.top + pane.bottom) / 2;
  // At most 36 pixels long and never more than half the pane: one 40 high gets a slider of 20.
  const half = Math.min(18, (pane.bottom - pane.top) / 4);
  brush.context.fillStyle = cssColor(colors.scaleSliderColor) ?? "";
  brush.box(axis.width - 4, middle - half, axis.width - 1, middle + half);
}

export function paintObjectMark(brush: Brush, state: ChartState, pane: Pane, object: GraphObject): void {
  // Only the first anchor is marked, whatever others the object has.
  const [{ time, price }] = object.anchors;
  const text = cssColor(object.secondColor) ?? cssColor(state.colors.backGroundColor) ?? "";
  if (object.kind.marked === "price") {
    const y = pane.y(price);
    if (y < pane.top || y > pane.bottom) return;
    paintPriceLabel(brush, state, y, priceText(state, pane, price), object.color, text);
  } else if (object.kind.marked === "time") {
    const x = state.axis.x(state.bars.indexAt(time));
    // This tests the place itself. An object out of sight gets no mark, whereas `paintTimeLabel`
    // would push its label to the border.
    if (x < state.axis.left || x > state.axis.right) return;
    paintTimeLabel(brush, state, x, fullTime(time, state.bars.slot), object.color, text);
  }
}

/** A strip in two colours that change with each period. */
function paintPeriods(brush: Brush, state: ChartState, top: number): void {
  const { axis, colors, labels } = state;
  const starts = labels.separators();
  brush.context.fillStyle = cssColor(colors.periodActiveColor, 0.8) ?? "";
  // Only every second period is painted; the others show the background that `paintTimes` laid
  // before. Starts at 3, 20 and 40 give strips from 3 to 20 and from 40 to `axis.last`.
  for (let k = 0; k < starts.length; k += 2) {
    const from = axis.x(starts[k]);
    const to = k + 1 < starts.length ? axis.x(starts[k + 1]) : axis.x(axis.last);
    if (to > axis.left && from < axis.right) {
      brush.box(Math.max(from, axis.left), top + 2, Math.min(to, axis.right), top + 4);
    }
  }
}
