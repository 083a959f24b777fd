import type { ModelBar } from "#/chart/view/model/bars";
import { makeBars } from "#/chart/view/testing/market";

/** What both charts show: 5000 bars, 10 trend lines and 20 orders, besides the indicators. */
export const bars: readonly ModelBar[] = makeBars(5000, 1.07123, 5);

const at = (back: number) => bars[back];

export const trendLines = Array.from({ length: 10 }, (_, k) => ({
  from: at(30 + 3 * k),
  to: at(2 + 2 * k),
}));

export const orders = Array.from({ length: 20 }, (_, k) => ({
  price: at(0).closePrice * (1 + (k - 10) * 0.0001),
  text: `ID ${100 + k} Buy Stop`,
  buy: k % 2 === 0,
}));

/** A chart that takes part. Each quote stays within the newest bar. */
export interface Racer {
  quote(price: number): void;
}
