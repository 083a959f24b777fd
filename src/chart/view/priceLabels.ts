import { fromRate } from "#/core/format";

export interface PriceGrid {
  readonly first: number;
  readonly step: number;
  readonly count: number;
}

/** Round prices that divide a height into parts of at least `gap` pixels and of at least `finest`. */
export function priceGrid(low: number, high: number, height: number, gap: number, finest = 0): PriceGrid {
  const smallest = Math.max(((high - low) * gap) / height, finest * 0.999);
  if (!(smallest > 0) || !Number.isFinite(smallest)) return { first: 0, step: 1, count: 0 };
  const power = 10 ** Math.floor(Math.log10(smallest));
  const step = ([1, 2, 5].find((part) => part * power >= smallest) ?? 10) * power;
  const first = Math.ceil(low / step) * step;
  return { first, step, count: Math.max(Math.floor((high - first) / step) + 1, 0) };
}

const UNITS: readonly [value: number, name: string][] = [
  [1e9, "B"],
  [1e6, "M"],
  [1e3, "K"],
];

/** A value of an indicator, as short as the step of its scale allows. `largest` chooses the unit of the whole scale. */
export function shortText(value: number, step: number, largest = value): string {
  const [unit, name] = UNITS.find(([size]) => Math.abs(largest) >= size * 10 && step >= size / 100) ?? [
    1,
    "",
  ];
  const decimals = Math.min(Math.max(-Math.floor(Math.log10(step / unit) + 1e-9), 0), 10);
  // A tiny remainder of a sum must not show as minus zero.
  return fromRate(Math.abs(value) < step / 1000 ? 0 : value / unit, decimals) + name;
}
