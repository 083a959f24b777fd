import { rateIs_NL, rateSet_NL } from "#/core/nulls";

/** How many bars the cache reaches past the last one that was asked for. */
const DEF_CHART_EXCEEDING = 50;
export const DEF_VALUE_EMPTY = rateSet_NL();

interface BarRange {
  getFirstIndex(): number;
  getLastIndex(): number;
}

/** How a series gets its values from the prices. */
interface Formula {
  readonly chart: BarRange;
  readonly period: number;
  readonly offset: number;
  calculateUnit(index: number): number;
}

/**
 * The values of a series by bar index, 0 being the newest bar. Without a formula it stays empty, and today no series has
 * one: the view computes what it draws, and a pane's own scale goes from 0 to 1.
 */
export class ValueCache {
  firstIndex = 0;
  lastIndex = 0;
  private values: number[] = [];

  constructor(private readonly formula?: Formula) {}

  getValue(index: number): number {
    return index > this.lastIndex
      ? DEF_VALUE_EMPTY
      : (this.values[index - this.firstIndex] ?? DEF_VALUE_EMPTY);
  }

  /** Both are empty where no bar of the range has a value. */
  getMaxMinValue(first: number, last: number): { max: number; min: number } {
    this.moveChart(first, last);
    const found = this.values.filter((value, k) => {
      const index = this.firstIndex + k;
      return index >= first && index <= Math.min(last, this.lastIndex) && !rateIs_NL(value);
    });
    if (found.length === 0) return { max: DEF_VALUE_EMPTY, min: DEF_VALUE_EMPTY };
    return { max: Math.max(...found), min: Math.min(...found) };
  }

  /** Computes what the range lacks; true when the cache has grown or shrunk. */
  moveChart(first: number, last: number): boolean {
    if (!this.formula) return false;
    const { chart, period, offset, calculateUnit } = this.formula;
    const { firstIndex, lastIndex } = this;
    const oldest = chart.getLastIndex() - period - Math.max(offset, 0);
    const lower = Math.max(first, chart.getFirstIndex() - offset);
    const upper = Math.min(last + DEF_CHART_EXCEEDING, oldest);
    if (upper < lower) return false;

    if (this.values.length === 0) {
      this.values = [calculateUnit(upper)];
      this.firstIndex = this.lastIndex = upper;
    }
    while (this.lastIndex < upper) this.values.push(calculateUnit(++this.lastIndex));
    while (this.firstIndex > lower) this.values.unshift(calculateUnit(--this.firstIndex));
    while (this.lastIndex > oldest) this.deleteLastBar();
    return firstIndex !== this.firstIndex || lastIndex !== this.lastIndex;
  }

  /** A bar has opened, so every index has grown by one. True when the values have changed. */
  addBar(): boolean {
    if (!this.formula) return false;
    const { chart, offset, calculateUnit } = this.formula;
    const grows = this.firstIndex >= chart.getFirstIndex() - offset;
    if (grows) this.values.unshift(calculateUnit(this.firstIndex));
    else this.firstIndex++;
    const overflows = ++this.lastIndex > chart.getLastIndex();
    if (overflows) this.deleteLastBar();
    return grows || overflows;
  }

  /** The newest bar has changed; true when the cache reaches up to it. */
  onQuote(): boolean {
    if (!this.formula || this.values.length === 0) return false;
    const { chart, offset, calculateUnit } = this.formula;
    if (this.firstIndex !== chart.getFirstIndex() - offset) return false;
    this.values[0] = calculateUnit(this.firstIndex);
    return true;
  }

  reset(): void {
    this.values = [];
    this.firstIndex = this.lastIndex = 0;
  }

  private deleteLastBar(): void {
    this.values.length = Math.max(this.lastIndex-- - this.firstIndex, 0);
  }
}
