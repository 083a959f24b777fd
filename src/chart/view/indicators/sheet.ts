import { TChartCalcType, TMAType } from "#/chart/enums";
import type { Bars } from "../model/bars";

/** One value for each bar; not a number where there is none. */
export type Column = Float64Array;

/**
 * The columns of one indicator, as in a spreadsheet: a formula tells the value at bar i from the bars, from earlier
 * columns at or before i and from its own values before i. So a quote costs one new value for each column, and doing
 * it again changes nothing.
 */
export class Sheet {
  private readonly formulas: ((i: number) => void)[] = [];

  constructor(readonly bars: Bars) {}

  column(formula: (i: number, own: Column) => number): Column {
    const own = this.blank();
    this.step((i) => {
      own[i] = formula(i, own);
    });
    return own;
  }

  /** A column that a later `step` fills. */
  blank(): Column {
    return new Float64Array(this.bars.capacity).fill(Number.NaN);
  }

  step(formula: (i: number) => void): void {
    this.formulas.push(formula);
  }

  at(i: number): void {
    for (const formula of this.formulas) formula(i);
  }

  fill(): void {
    const { length } = this.bars;
    for (const formula of this.formulas) for (let i = 0; i < length; i++) formula(i);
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

  /** Exponential and smoothed averages start from the simple one, so they are true from their first value on. */
  average(method: number, source: Column, period: number): Column {
    const weight =
      method === TMAType.eMAExponential ? 2 / (period + 1) : method === TMAType.eSmoothed ? 1 / period : 0;
    return this.column((i, own) => {
      const before = weight > 0 && i > 0 ? own[i - 1] : Number.NaN;
      return Number.isNaN(before) ? mean(source, i, period) : before + weight * (source[i] - before);
    });
  }

  highest(source: Column, period: number): Column {
    return this.column((i) => {
      if (!reaches(i, period)) return Number.NaN;
      let result = source[i];
      for (let j = i - period + 1; j < i; j++) if (source[j] > result) result = source[j];
      return result;
    });
  }

  lowest(source: Column, period: number): Column {
    return this.column((i) => {
      if (!reaches(i, period)) return Number.NaN;
      let result = source[i];
      for (let j = i - period + 1; j < i; j++) if (source[j] < result) result = source[j];
      return result;
    });
  }
}

/** Whether that many bars end at bar i. */
export const reaches = (i: number, period: number): boolean => period >= 1 && period <= i + 1;

export function sum(source: Column, i: number, period: number): number {
  if (!reaches(i, period)) return Number.NaN;
  let total = 0;
  for (let j = i - period + 1; j <= i; j++) total += source[j];
  return total;
}

export const mean = (source: Column, i: number, period: number): number => sum(source, i, period) / period;
