import { TChartCalcType, TMAType } from "#/chart/enums";
import type { Bars } from "../model/bars";

/** One value for each bar; not a number where there is none. */
export type Column = Float64Array;

/** Computes the bars from the first to the last. */
type Step = (first: number, last: number) => void;

/**
 * The columns of one indicator, as in a spreadsheet: a formula tells the value at bar i from the bars, from earlier
 * columns at or before i and from its own values before i. So a quote costs one new value for each column, and doing
 * it again changes nothing. What many indicators need has a loop of its own, which the browser soon compiles.
 */
export class Sheet {
  private readonly steps: Step[] = [];
  /** How many bars a value looks back. What lies before has left no trace in it. */
  memory = 0;

  constructor(readonly bars: Bars) {}

  /** `memory` is how many bars the formula looks back in other columns and its own. */
  column(formula: (i: number, own: Column) => number, memory = 1): Column {
    return this.looped(memory, (own, first, last) => {
      for (let i = first; i <= last; i++) own[i] = formula(i, own);
    });
  }

  private looped(memory: number, loop: (own: Column, first: number, last: number) => void): Column {
    this.memory += Math.max(memory, 0);
    const own = this.blank();
    this.steps.push((first, last) => loop(own, first, last));
    return own;
  }

  /** A column that a later `step` fills. */
  blank(): Column {
    return new Float64Array(this.bars.capacity).fill(Number.NaN);
  }

  step(formula: (i: number) => void): void {
    this.memory = Number.POSITIVE_INFINITY;
    this.steps.push((first, last) => {
      for (let i = first; i <= last; i++) formula(i);
    });
  }

  fill(first: number, last: number): void {
    for (const step of this.steps) step(first, last);
  }

  price(type: number): Column {
    const { open, high, low, close } = this.bars;
    switch (type) {
      case TChartCalcType.eHigh:
        return high;
      case TChartCalcType.eLow:
        return low;
      case TChartCalcType.eOpen:
        return open;
      case TChartCalcType.eMedian:
        return this.column((i) => (high[i] + low[i]) / 2);
      case TChartCalcType.eTypical:
        return this.column((i) => (high[i] + low[i] + close[i]) / 3);
      case TChartCalcType.eWeightedClose:
        return this.column((i) => (high[i] + low[i] + 2 * close[i]) / 4);
      default:
        return close;
    }
  }

  average(method: number, source: Column, period: number): Column {
    const weight =
      method === TMAType.eMAExponential ? 2 / (period + 1) : method === TMAType.eSmoothed ? 1 / period : 0;
    // Then the rest of what came before is smaller than what a number can tell apart.
    const memory = weight > 0 ? period + 36 / weight : period;
    return this.looped(memory, (own, first, last) => {
      if (weight > 0) follow(source, own, period, weight, first, last);
      else average(source, own, period, first, last);
    });
  }

  /** What follows from the lowest low and the highest high of that many bars. */
  range(period: number, formula: (bottom: number, top: number, i: number) => number): Column {
    const { high, low } = this.bars;
    return this.column((i) => {
      if (!reaches(i, period)) return Number.NaN;
      let bottom = low[i];
      let top = high[i];
      for (let j = i - period + 1; j < i; j++) {
        if (low[j] < bottom) bottom = low[j];
        if (high[j] > top) top = high[j];
      }
      return formula(bottom, top, i);
    });
  }

  /** How far it has risen since the bar before, or with -1 how far it has fallen. */
  rise(source: Column, side: 1 | -1 = 1): Column {
    return this.looped(1, (own, first, last) => rise(source, side, own, first, last));
  }

  /** One column and a part of another. */
  combine(a: Column, b: Column, part: number): Column {
    return this.looped(0, (own, first, last) => combine(a, b, part, own, first, last));
  }
}

function combine(a: Column, b: Column, part: number, own: Column, first: number, last: number): void {
  for (let i = first; i <= last; i++) own[i] = settled(a[i] + part * b[i], a[i]);
}

function rise(source: Column, side: 1 | -1, own: Column, first: number, last: number): void {
  for (let i = first; i <= last; i++) {
    own[i] = i > 0 ? Math.max(change(source, i) * side, 0) : Number.NaN;
  }
}

function average(source: Column, own: Column, period: number, first: number, last: number): void {
  for (let i = first; i <= last; i++) own[i] = mean(source, i, period);
}

/** Exponential and smoothed averages start from the simple one, so they are true from their first value on. */
function follow(
  source: Column,
  own: Column,
  period: number,
  weight: number,
  first: number,
  last: number,
): void {
  for (let i = first; i <= last; i++) {
    const before = i > 0 ? own[i - 1] : Number.NaN;
    own[i] = Number.isNaN(before) ? mean(source, i, period) : before + weight * (source[i] - before);
  }
}

/** A difference that only rounding has left of prices of that size is none: it must not decide a tie. */
export const settled = (difference: number, size: number): number =>
  Math.abs(difference) < Math.abs(size) * 1e-12 ? 0 : difference;

/** Since the bar before. */
export const change = (source: Column, i: number): number => settled(source[i] - source[i - 1], source[i]);

/** Whether that many bars end at bar i. */
export const reaches = (i: number, period: number): boolean => period >= 1 && period <= i + 1;

export function sum(source: Column, i: number, period: number): number {
  if (!reaches(i, period)) return Number.NaN;
  let total = 0;
  for (let j = i - period + 1; j <= i; j++) total += source[j];
  return total;
}

const mean = (source: Column, i: number, period: number): number => sum(source, i, period) / period;
