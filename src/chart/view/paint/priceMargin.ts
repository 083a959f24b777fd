import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import { priceText, priceTicks } from "../model/priceTicks";
import { PRICES_WIDTH } from "../model/timeAxis";
import type { GraphObject } from "../objects/GraphObject";
import { apart } from "./apart";
import type { Brush } from "./Brush";
import { accountLevels } from "./levels";

const TEXT = 11;
const TEXT_LEFT = 6;
const LABEL = 16;
/** Texts that are nearer would touch. */
const GAP = 13;
/** The bid stays where it is and other labels give way, as all do to the edges of the pane. */
const FIRM = 1e3;

/** A price that is told apart in the margin. */
interface Mark {
  readonly price: number;
  readonly back: string;
  readonly color: string;
  readonly weight?: number;
}

/** The text of a value that lies between the ticks of the scale. */
export const exactText = ({ precision }: ChartState, pane: Pane, price: number): string =>
  priceText(pane, precision, price, pane.isPrice ? 0 : priceTicks(pane, precision).step / 100);

/** Sets a font in which the text fits into the margin: a long price gets smaller letters instead of a wider margin. */
function fitFont(brush: Brush, text: string): void {
  const digits = text.replace(/\D/g, "").length;
  const width = digits * 0.562 + (text.length - digits) * 0.27;
  brush.font(Math.min(TEXT, Math.floor((10 * (PRICES_WIDTH - 8)) / width) / 10));
}

/** Labels for the prices that the pane shows. Returns their heights: they give way to each other. */
export function paintPriceLabels(
  brush: Brush,
  state: ChartState,
  pane: Pane,
  marks: readonly Mark[],
): readonly number[] {
  const { axis } = state;
  const seen = marks.filter(({ price }) => pane.shows(price));
  const edges = [pane.top - LABEL / 2, pane.bottom + LABEL / 2].map((at) => ({ at, weight: FIRM ** 2 }));
  const places = apart(
    [...seen.map(({ price, weight = 1 }) => ({ at: pane.y(price), weight })), ...edges],
    LABEL + 1,
  );
  seen.forEach(({ price, back, color }, k) => {
    const text = exactText(state, pane, price);
    brush.context.fillStyle = back;
    brush.box(axis.right + 1, places[k] - LABEL / 2, axis.width, places[k] + LABEL / 2);
    fitFont(brush, text);
    brush.context.fillStyle = color;
    brush.text(text, axis.right + TEXT_LEFT, places[k] + 0.5);
  });
  return places;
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
  for (const { price, color } of accountLevels(state)) marks.push({ price, back: color, color: back });
  if (state.showAskLine) {
    marks.push({
      price: ask,
      back: cssColor(colors.priceLineBackColor) ?? "",
      color: cssColor(colors.priceLineTextColor) ?? "",
    });
  }
  marks.push({
    price: bid,
    back: cssColor(colors.quoteColor) ?? "",
    color: cssColor(colors.quoteTextColor) ?? "",
    weight: FIRM,
  });
  return marks;
}

/** The margin beside a pane. */
export function paintPriceMargin(brush: Brush, state: ChartState, pane: Pane): void {
  const { axis, colors, precision } = state;
  const { context } = brush;
  brush.inside(axis.right, pane.top, axis.width, pane.bottom, () => {
    context.fillStyle = cssColor(colors.backGroundColor) ?? "";
    brush.box(axis.right, pane.top, axis.width, pane.bottom);
    const labels = paintPriceLabels(brush, state, pane, marksOf(state, pane));

    const { prices, step } = priceTicks(pane, precision);
    const texts = prices.map((price) => priceText(pane, precision, price, step));
    fitFont(
      brush,
      texts.reduce((longest, text) => (text.length > longest.length ? text : longest), ""),
    );
    context.fillStyle = cssColor(colors.textColor, 0.85) ?? "";
    const taken = [...labels];
    prices.forEach((price, k) => {
      const y = pane.y(price);
      if (y < pane.top || y > pane.bottom || taken.some((other) => Math.abs(other - y) < GAP)) return;
      brush.text(texts[k], axis.right + TEXT_LEFT, y + 0.5);
      taken.push(y);
    });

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
