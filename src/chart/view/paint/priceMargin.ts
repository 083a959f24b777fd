import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import { NUMBER_HEIGHT, priceAsTold, priceText, priceTicks } from "../model/priceTicks";
import { PRICES_WIDTH } from "../model/timeAxis";
import type { GraphObject } from "../objects/GraphObject";
import { apart, around, type Span, touches } from "./apart";
import type { Brush } from "./Brush";
import { accountLevels } from "./levels";

const TEXT = 11;
const TEXT_LEFT = 6;
const LABEL = 16;
/** So many numbers of the scale stay, however many labels there are. */
const FEWEST = 2;

/** A price that is told apart in the margin. */
interface Mark {
  readonly price: number;
  readonly back: string;
  readonly color: string;
}

type Label = Mark & Span;

const exactStep = ({ precision }: ChartState, pane: Pane): number =>
  pane.isPrice ? 0 : priceTicks(pane, precision).step / 100;

/** The text of a value that lies between the ticks of the scale. */
export const exactText = (state: ChartState, pane: Pane, price: number): string =>
  priceText(pane, state.precision, price, exactStep(state, pane));

/** The value of that text. */
export const exactPrice = (state: ChartState, pane: Pane, price: number): number =>
  priceAsTold(pane, state.precision, price, exactStep(state, pane));

/** Sets a font in which the text fits into the margin: a long price gets smaller letters instead of a wider margin. */
function fitFont(brush: Brush, text: string): void {
  const digits = text.replace(/\D/g, "").length;
  const width = digits * 0.562 + (text.length - digits) * 0.27;
  brush.font(Math.min(TEXT, Math.floor((10 * (PRICES_WIDTH - 8)) / width) / 10));
}

/** Labels for the prices that the pane shows, the most important first. */
function placeLabels(pane: Pane, marks: readonly Mark[]): Label[] {
  const seen = marks.filter(({ price }) => pane.shows(price));
  const lines = seen.map(({ price }) => pane.y(price));
  return apart(lines, LABEL + 1, { from: pane.top, to: pane.bottom }).flatMap((y, k) =>
    y === undefined ? [] : { ...seen[k], ...around(y, LABEL) },
  );
}

function paintLabels(brush: Brush, state: ChartState, pane: Pane, labels: readonly Label[]): void {
  const { axis } = state;
  for (const { price, back, color, from, to } of labels) {
    const text = exactText(state, pane, price);
    brush.context.fillStyle = back;
    brush.box(axis.right + 1, from, axis.width, to);
    fitFont(brush, text);
    brush.context.fillStyle = color;
    brush.text(text, axis.right + TEXT_LEFT, (from + to) / 2 + 0.5);
  }
}

/** Labels of what moves with a finger. What they touch in the margin beneath is hidden whole. */
export function paintPriceLabels(brush: Brush, state: ChartState, pane: Pane, marks: readonly Mark[]): void {
  const { axis, colors } = state;
  const own = placeLabels(pane, marks);
  const { labels, numbers } = priceMargin(state, pane);
  brush.context.fillStyle = cssColor(colors.backGroundColor) ?? "";
  for (const span of [...labels, ...numbers]) {
    if (touches(span, own)) brush.box(axis.right + 1, span.from, axis.width, span.to);
  }
  paintLabels(brush, state, pane, own);
}

/** The colours in which an object marks its place in a margin. */
export function markOf(object: GraphObject, { colors }: ChartState): Omit<Mark, "price"> {
  return {
    back: object.color,
    color: cssColor(object.secondColor) ?? cssColor(colors.backGroundColor) ?? "",
  };
}

function marksOf(state: ChartState, pane: Pane): Mark[] {
  const { colors, bid, ask } = state;
  const marks: Mark[] = state
    .restingObjects(pane)
    .filter(({ kind }) => kind.marked === "price")
    .map((object) => ({ price: object.anchors[0].price, ...markOf(object, state) }));
  if (!pane.isPrice) return marks;
  const back = cssColor(colors.backGroundColor) ?? "";
  const levels = accountLevels(state).map(({ price, color }) => ({ price, back: color, color: back }));
  const quotes = [
    { price: bid, back: cssColor(colors.quoteColor) ?? "", color: cssColor(colors.quoteTextColor) ?? "" },
  ];
  if (state.showAskLine) {
    quotes.push({
      price: ask,
      back: cssColor(colors.priceLineBackColor) ?? "",
      color: cssColor(colors.priceLineTextColor) ?? "",
    });
  }
  const nearestFirst = [...levels, ...marks].sort(
    (a, b) => Math.abs(a.price - bid) - Math.abs(b.price - bid),
  );
  return [...quotes, ...nearestFirst];
}

/** What stands in the margin beside a pane; nothing touches anything else. */
export function priceMargin(state: ChartState, pane: Pane) {
  const { prices, step } = priceTicks(pane, state.precision);
  const all = prices.map((price) => ({
    text: priceText(pane, state.precision, price, step),
    ...around(pane.y(price), NUMBER_HEIGHT),
  }));
  let labels = placeLabels(pane, marksOf(state, pane));
  const clearOf = (others: readonly Span[]) => all.filter((number) => !touches(number, others));
  if (labels.length > 1 && clearOf(labels).length < FEWEST) {
    const free = clearOf(labels.slice(0, 1));
    const ends = [...free.slice(0, 1), ...free.slice(-1)];
    labels = labels.filter((label) => !touches(label, ends));
  }
  return { labels, numbers: clearOf(labels) };
}

export function paintPriceMargin(brush: Brush, state: ChartState, pane: Pane): void {
  const { axis, colors } = state;
  const { context } = brush;
  const { labels, numbers } = priceMargin(state, pane);
  brush.inside(axis.right, pane.top, axis.width, pane.bottom, () => {
    context.fillStyle = cssColor(colors.backGroundColor) ?? "";
    brush.box(axis.right, pane.top, axis.width, pane.bottom);
    paintLabels(brush, state, pane, labels);
    fitFont(
      brush,
      numbers.reduce((longest, { text }) => (text.length > longest.length ? text : longest), ""),
    );
    context.fillStyle = cssColor(colors.textColor, 0.85) ?? "";
    for (const { text, from, to } of numbers) brush.text(text, axis.right + TEXT_LEFT, (from + to) / 2 + 0.5);
    if (!pane.autoscale) paintSlider(brush, state, pane);
  });
}

/** Tells that the scale is held by hand. */
function paintSlider(brush: Brush, { axis, colors }: ChartState, pane: Pane): void {
  const middle = (pane.top + pane.bottom) / 2;
  const half = Math.min(18, (pane.bottom - pane.top) / 4);
  brush.context.fillStyle = cssColor(colors.scaleSliderColor) ?? "";
  brush.box(axis.width - 4, middle - half, axis.width - 1, middle + half);
}
