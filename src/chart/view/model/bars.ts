import { rateIs_NL } from "#/core/nulls";
import type { CTTime } from "#/core/time";

/** A bar as the account model keeps it. */
export interface ModelBar {
  readonly time: CTTime;
  readonly openPrice: number;
  readonly highPrice: number;
  readonly lowPrice: number;
  readonly closePrice: number;
  readonly volume: number;
}

/** Bars that may still open before everything is laid out anew. */
const ROOM = 200;

const isPrice = (value: number) => value > Number.NEGATIVE_INFINITY && !rateIs_NL(value);

/** The chart's own copy of the bars, oldest first. */
export class Bars {
  length = 0;
  /** Seconds since 1970, the trading server's time of day read as UTC. */
  readonly time: Float64Array;
  readonly open: Float64Array;
  readonly high: Float64Array;
  readonly low: Float64Array;
  readonly close: Float64Array;
  readonly volume: Float64Array;

  /** `slot` is what one bar lasts, in seconds. */
  constructor(
    newestFirst: readonly ModelBar[],
    readonly slot: number,
    capacity = newestFirst.length + ROOM,
  ) {
    const column = () => new Float64Array(capacity);
    this.time = column();
    this.open = column();
    this.high = column();
    this.low = column();
    this.close = column();
    this.volume = column();
    for (let i = newestFirst.length - 1; i >= 0; i--) this.add(newestFirst[i]);
  }

  /** The same bars with room for more. */
  grown(): Bars {
    const bars = new Bars([], this.slot, this.capacity + ROOM);
    for (const name of ["time", "open", "high", "low", "close", "volume"] as const)
      bars[name].set(this[name]);
    bars.length = this.length;
    return bars;
  }

  get capacity(): number {
    return this.time.length;
  }

  get last(): number {
    return this.length - 1;
  }

  add(bar: ModelBar): void {
    this.put(this.length++, bar);
  }

  /** A bar without prices stays flat at the close before it: it keeps its place and spoils no average. */
  put(i: number, bar: ModelBar): void {
    const { time, openPrice, highPrice, lowPrice, volume } = bar;
    const close = isPrice(bar.closePrice) ? bar.closePrice : i > 0 ? this.close[i - 1] : 0;
    const open = isPrice(openPrice) ? openPrice : close;
    const top = Math.max(open, close);
    const bottom = Math.min(open, close);
    this.time[i] = time.valid() ? time.ttime.toSeconds() : i > 0 ? this.time[i - 1] + this.slot : 0;
    this.open[i] = open;
    this.close[i] = close;
    this.high[i] = highPrice > top && isPrice(highPrice) ? highPrice : top;
    this.low[i] = lowPrice < bottom && isPrice(lowPrice) ? lowPrice : bottom;
    this.volume[i] = volume > 0 && Number.isFinite(volume) ? volume : 0;
  }

  /** A new price within the newest bar. */
  quote(price: number): void {
    if (this.length === 0 || !isPrice(price)) return;
    const i = this.last;
    this.close[i] = price;
    if (price > this.high[i]) this.high[i] = price;
    if (price < this.low[i]) this.low[i] = price;
  }

  /** The bar that a time belongs to; outside the loaded bars every slot counts, so it may lie before 0 or after the last. */
  indexAt(time: number): number {
    const { last } = this;
    if (last < 0 || Number.isNaN(time)) return Number.NaN;
    if (time >= this.time[last]) return last + Math.floor((time - this.time[last]) / this.slot);
    if (time < this.time[0]) return Math.ceil((time - this.time[0]) / this.slot);
    let low = 0;
    let high = last;
    while (high - low > 1) {
      const middle = (low + high) >> 1;
      if (this.time[middle] <= time) low = middle;
      else high = middle;
    }
    return low;
  }

  timeAt(index: number): number {
    if (index > this.last) return this.time[this.last] + (index - this.last) * this.slot;
    if (index < 0) return this.time[0] + index * this.slot;
    return this.time[index];
  }
}
