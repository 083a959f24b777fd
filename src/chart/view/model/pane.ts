import type { Indicator } from "../indicators/Indicator";
import type { Plot } from "../indicators/plot";
import type { Bars } from "./bars";
import { TIMES_HEIGHT } from "./timeAxis";

/** Left free above and below the curves. */
const MARGIN = 5;
const GLIDE = 30;

/** A scale as the page keeps it; any member may be missing. */
type KeptScale = Partial<Record<"autoscale" | "scalefactor" | "scrollpos" | "scrollheight", unknown>>;

export interface Range {
  readonly low: number;
  readonly high: number;
}

/** One band of the chart with a price scale of its own. Positions are CSS pixels from the top of the chart. */
export class Pane {
  share = 1;
  top = 0;
  bottom = 0;

  autoscale = true;
  /** The manual scale: the price in the middle, and the span at factor 1, which the factor divides. */
  scrollPos = 0;
  scrollHeight = 0;
  scaleFactor = 1;

  /** What the scale shows at this moment; nothing before its first drawing. */
  low = Number.NaN;
  high = Number.NaN;

  /** Where the price 0 lies, and how many pixels a price of 1 is high. */
  private zero = 0;
  private unit = 1;

  indicators: Indicator[] = [];

  constructor(
    readonly tag: string,
    readonly isPrice: boolean,
  ) {}

  /** Without a new one the old one goes. */
  replace(old: Indicator, ...next: Indicator[]): void {
    this.indicators = this.indicators.flatMap((indicator) => (indicator === old ? next : indicator));
  }

  /** A low pane cannot spare a whole line for its caption. */
  private get upper(): number {
    return this.top + Math.min(TIMES_HEIGHT, (this.bottom - this.top) / 4) + MARGIN;
  }

  private get lower(): number {
    return this.bottom - MARGIN;
  }

  private get inner(): number {
    return Math.max(this.lower - this.upper, 1);
  }

  y(price: number): number {
    return this.zero - price * this.unit;
  }

  shows(price: number): boolean {
    const y = this.y(price);
    return y >= this.top && y <= this.bottom;
  }

  price(y: number): number {
    return (this.zero - y) / this.unit;
  }

  /**
   * Brings the scale nearer to what it should show; an automatic one glides there in about a tenth of a second,
   * so that the bars do not jump. Returns whether it has arrived.
   */
  follow(bars: Bars, from: number, to: number, milliseconds: number): boolean {
    // Lines come from further left.
    for (const indicator of this.indicators) indicator.reveal(from - 4);
    if (!this.autoscale && this.scrollHeight > 0) {
      this.show(this.manualRange);
      return true;
    }
    const wanted = this.wanted(bars, from, to);
    const missing = Math.abs(wanted.low - this.low) + Math.abs(wanted.high - this.high);
    const arrived = !(missing > (wanted.high - wanted.low) / (this.bottom - this.top));
    const rest = arrived ? 0 : Math.exp(-milliseconds / GLIDE);
    const between = (now: number, then: number) => (rest === 0 ? then : now * rest + then * (1 - rest));
    this.show({ low: between(this.low, wanted.low), high: between(this.high, wanted.high) });
    if (!this.autoscale) this.holdScale();
    return arrived;
  }

  show({ low, high }: Range): void {
    this.low = low;
    // Far from zero a small span may be lost in the rounding.
    this.high = high === low ? low + (Math.abs(low) * 1e-9 || 1) : high;
    this.unit = this.inner / (this.high - low);
    this.zero = this.lower + low * this.unit;
  }

  get manualRange(): Range {
    const half = this.scrollHeight / this.scaleFactor / 2;
    return { low: this.scrollPos - half, high: this.scrollPos + half };
  }

  /** Takes the scale that the page has kept. One that was never used shows its bars first. */
  takeScale({ autoscale, scalefactor, scrollpos, scrollheight }: KeptScale): void {
    const number = (value: unknown) => (Number.isFinite(value) ? (value as number) : 0);
    this.autoscale = autoscale !== false;
    this.scaleFactor = limitFactor(number(scalefactor) || 1);
    this.scrollPos = number(scrollpos);
    this.scrollHeight = this.scrollPos === 0 && scrollheight === 1 ? 0 : Math.max(number(scrollheight), 0);
  }

  /** From now on the scale stays as it is seen; one that was not seen yet stays as it is first drawn. */
  holdScale(): void {
    this.autoscale = false;
    this.scaleFactor = 1;
    if (Number.isNaN(this.low)) {
      this.scrollHeight = 0;
      return;
    }
    this.scrollPos = (this.low + this.high) / 2;
    this.scrollHeight = this.high - this.low;
  }

  /** Prices of the manual scale follow the finger. */
  scrollBy(distance: number): void {
    this.scrollPos += (distance / this.inner) * (this.high - this.low);
    this.show(this.manualRange);
  }

  scaleTo(factor: number): void {
    this.scaleFactor = limitFactor(factor);
    this.show(this.manualRange);
  }

  /** The range that an automatic scale wants to show for these slots. */
  wanted(bars: Bars, from: number, to: number): Range {
    const fixed = this.indicators[0]?.kind.range;
    if (!this.isPrice && fixed) return { low: fixed[0], high: fixed[1] };

    let low = Number.POSITIVE_INFINITY;
    let high = Number.NEGATIVE_INFINITY;
    if (this.isPrice) {
      for (let i = Math.max(from, 0); i <= to && i < bars.length; i++) {
        if (bars.low[i] < low) low = bars.low[i];
        if (bars.high[i] > high) high = bars.high[i];
      }
    }
    // Lines over the prices may widen the range, but not so far that the bars become flat.
    const limit = this.isPrice ? (high - low) / 4 : Number.POSITIVE_INFINITY;
    const [lowest, highest] = this.isPrice ? [low - limit, high + limit] : [-limit, limit];
    for (const indicator of this.indicators) {
      for (const plot of indicator.plots) {
        const [first, last] = visible(plot, from, to, bars.last);
        if (plot.kind === "histogram" && last >= first) {
          low = Math.min(low, 0);
          high = Math.max(high, 0);
        }
        for (let i = first; i <= last; i++) {
          const value = plot.values[i];
          if (value < low) low = Math.max(value, lowest);
          if (value > high) high = Math.min(value, highest);
        }
      }
    }
    return steady(low, high);
  }
}

const limitFactor = (factor: number) => Math.min(Math.max(factor, 0.01), 1000);

/** The bars whose values stand in these slots. */
export function visible(plot: Plot, from: number, to: number, newest: number): [first: number, last: number] {
  return [Math.max(from - plot.shift, 0), Math.min(to - plot.shift, newest)];
}

/** Rounds a range outwards to a grid, so that a small change does not move the whole chart. */
function steady(low: number, high: number): Range {
  if (!(high >= low)) return { low: 0, high: 1 };
  const span = high - low;
  if (!(span > Math.abs(high) * 1e-9)) {
    const half = Math.abs(high) * 0.005 || 0.5;
    return { low: low - half, high: high + half };
  }
  const grid = 2 ** Math.floor(Math.log2(span / 16));
  return { low: Math.floor(low / grid) * grid, high: Math.ceil(high / grid) * grid };
}
