import { fromRate } from "#/core/format";
import type { Pane } from "./pane";

/** The prices that a scale names. */
export interface PriceTicks {
  readonly prices: readonly number[];
  /** The distance between two of them. */
  readonly step: number;
}

/** Further apart where a pane has room. */
const gapOf = (height: number) => (height > 150 ? 40 : 22);

export function priceTicks(pane: Pane, precision: number): PriceTicks {
  const { low, high, top, bottom, isPrice, indicators } = pane;
  const kind = isPrice ? undefined : indicators[0]?.kind;
  if (kind?.range && pane.autoscale) {
    return { prices: [...(kind.levels ?? []), ...kind.range], step: (kind.range[1] - kind.range[0]) / 10 };
  }
  const height = bottom - top;
  return roundPrices(low, high, ((high - low) * gapOf(height)) / height, isPrice ? 10 ** -precision : 0);
}

/** Round prices that are at least so far apart. */
function roundPrices(low: number, high: number, gap: number, finest: number): PriceTicks {
  const smallest = Math.max(gap, finest * 0.999);
  if (!(smallest > 0) || !Number.isFinite(smallest)) return { prices: [], step: 1 };
  const power = 10 ** Math.floor(Math.log10(smallest));
  const step = ([1, 2, 5].find((part) => part * power >= smallest) ?? 10) * power;
  const first = Math.ceil(low / step);
  const count = Math.max(Math.floor(high / step) - first + 1, 0);
  return { prices: Array.from({ length: count }, (_, k) => (first + k) * step), step };
}

const UNITS: readonly [value: number, name: string][] = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
];

/**
 * A price as the instrument quotes it. An indicator's value is as fine as that step and in the unit that suits its
 * whole scale.
 */
export function priceText(pane: Pane, precision: number, price: number, step: number): string {
  if (pane.isPrice) return fromRate(price, precision);
  const largest = Math.max(Math.abs(pane.low), Math.abs(pane.high));
  const [unit, name] = UNITS.find(([size]) => largest >= size * 10 && step >= size / 100) ?? [1, ""];
  const decimals = Math.min(Math.max(-Math.floor(Math.log10(step / unit) + 1e-9), 0), 10);
  // A tiny remainder of a sum must not show as minus zero.
  return fromRate(Math.abs(price) < step / 1000 ? 0 : price / unit, decimals) + name;
}
