import { fromNumber, fromRate, sprintf } from "#/core/format";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import { pow01i, round } from "#/core/numbers";
import { loadString } from "#/core/strings";

// Where a stop loss and a take profit may lie. They are given in points from the price that would close the position,
// or as prices of their own.

export type ExitKind = "stopLoss" | "takeProfit";

export interface ExitTerms {
  /** The price that would close the position. NaN when there is none: nothing has a distance then. */
  readonly base: number;
  /** The position is a sell: it loses above the base. */
  readonly sell: boolean;
  readonly decimals: number;
  /** In points. */
  readonly minDistance: number;
}

/** In points. A server that names no distance sends the null marker, which as a signed number is -1. */
export const minDistanceOf = ({ minOrderDist }: { readonly minOrderDist: number }): number =>
  intIs_NL(minOrderDist) ? 0 : Math.max(minOrderDist, 0);

export const exitTerms = (
  currency: { readonly decDigCount: number; readonly minOrderDist: number },
  base: number,
  sell: boolean,
): ExitTerms => ({
  base: rateIs_NL(base) ? Number.NaN : base,
  sell,
  decimals: currency.decDigCount,
  minDistance: minDistanceOf(currency),
});

const liesAbove = (kind: ExitKind, sell: boolean): boolean => (kind === "stopLoss") === sell;

export function exitPrice(kind: ExitKind, points: number, { base, sell, decimals }: ExitTerms): number {
  const distance = points * pow01i(decimals);
  return round(liesAbove(kind, sell) ? base + distance : base - distance, decimals);
}

/** Negative for a price on the wrong side. */
export function exitPoints(kind: ExitKind, price: number, { base, sell, decimals }: ExitTerms): number {
  return round((liesAbove(kind, sell) ? price - base : base - price) / pow01i(decimals), 0);
}

export interface ExitCheck {
  /** The rule, in words. */
  readonly hint: string;
  readonly error: boolean;
}

export const pointsHint = (minDistance: number): string =>
  sprintf(loadString("IDS_MUST_BE_MORE_X_PIPS"), fromNumber(minDistance));

/** What is not a number is an error. Without a price to measure it by, any price may be right, and there is no hint. */
export function checkExit(kind: ExitKind, value: number, inPips: boolean, terms: ExitTerms): ExitCheck {
  const { sell, decimals, minDistance } = terms;
  if (inPips) return { hint: pointsHint(minDistance), error: !(value >= minDistance) };
  if (Number.isNaN(terms.base)) return { hint: "", error: Number.isNaN(value) };
  // Rounded, or the very price that the hint names would fail by a binary fraction.
  const bound = exitPrice(kind, minDistance, terms);
  const above = liesAbove(kind, sell);
  const strict = minDistance === 0;
  const beyond = above ? value > bound : value < bound;
  const rule = `${above ? "IDS_MUST_BE_MORE" : "IDS_MUST_BE_LESS"}${strict ? "_STRONG" : ""}`;
  return {
    hint: sprintf(loadString(rule), fromRate(bound, decimals, false)),
    error: !(beyond || (!strict && value === bound)),
  };
}
