import { fromRate } from "#/core/format";
import type { Pane } from "./pane";

/** The prices that a scale names. */
export interface PriceTicks {
  readonly prices: readonly number[];
  /** The distance between two of them. */
  readonly step: number;
}

/** The height that a number of the scale takes. */
export const NUMBER_HEIGHT = 11;

/** Further apart where a pane has room. */
const gapOf = (height: number) => (height > 150 ? 40 : 22);

export function priceTicks(pane: Pane, precision: number): PriceTicks {
  const { top, bottom, isPrice, indicators } = pane;
  const kind = isPrice ? undefined : indicators[0]?.kind;
  if (kind?.range && pane.autoscale) {
    const step = (kind.range[1] - kind.range[0]) / 10;
    const prices = spaced(pane, [...(kind.levels ?? []), ...kind.range]);
    const ends = spaced(pane, kind.range);
    return { prices: ends.length > prices.length ? ends : prices, step };
  }
  const pixel = pane.price(0) - pane.price(1);
  const finest = isPrice ? 10 ** -precision * 0.999 : 0;
  const stepFor = (gap: number) => roundStep(Math.max(gap * pixel, finest));
  const ticksAt = (step: number): PriceTicks => {
    const first = Math.ceil(pane.price(bottom - NUMBER_HEIGHT / 2 + 1) / step);
    const length = Math.floor(pane.price(top + NUMBER_HEIGHT / 2 - 1) / step) - first + 1;
    return { prices: Array.from({ length }, (_, k) => (first + k) * step), step };
  };
  const usual = stepFor(gapOf(bottom - top));
  if (!(usual > 0) || !Number.isFinite(usual)) return { prices: [], step: 1 };
  let ticks = ticksAt(usual);
  // One number alone is no scale.
  while (ticks.prices.length < (isPrice ? 3 : 2) && ticks.step > stepFor(NUMBER_HEIGHT) * 1.1) {
    ticks = ticksAt(roundStep(ticks.step * 0.39));
  }
  return ticks;
}

/** The next of 1, 2, 5, 10 and so on. */
function roundStep(smallest: number): number {
  const power = 10 ** Math.floor(Math.log10(smallest));
  return ([1, 2, 5].find((part) => part * power >= smallest) ?? 10) * power;
}

/** Those that have room beside the ones before them. */
function spaced(pane: Pane, prices: readonly number[]): number[] {
  const kept: number[] = [];
  for (const price of prices) {
    if (kept.every((other) => Math.abs(pane.y(other) - pane.y(price)) >= NUMBER_HEIGHT)) kept.push(price);
  }
  return kept;
}

const UNITS: readonly [value: number, name: string][] = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
];

/**
 * A price is told as the instrument quotes it. An indicator's value is as fine as that step and in the unit that suits
 * its whole scale.
 */
function finenessOf(pane: Pane, precision: number, step: number) {
  if (pane.isPrice) return { unit: 1, name: "", decimals: precision };
  const largest = Math.max(Math.abs(pane.low), Math.abs(pane.high));
  const [unit, name] = UNITS.find(([size]) => largest >= size * 10 && step >= size / 100) ?? [1, ""];
  return { unit, name, decimals: Math.min(Math.max(-Math.floor(Math.log10(step / unit) + 1e-9), 0), 10) };
}

/** The number that the price's text tells. */
export function priceAsTold(pane: Pane, precision: number, price: number, step: number): number {
  const { unit, decimals } = finenessOf(pane, precision, step);
  return Number((price / unit).toFixed(decimals)) * unit;
}

export function priceText(pane: Pane, precision: number, price: number, step: number): string {
  const { unit, name, decimals } = finenessOf(pane, precision, step);
  const text = fromRate(price / unit, decimals);
  // What rounds to zero must not show as minus zero.
  return /[1-9]/.test(text) ? text + name : fromRate(0, decimals);
}
