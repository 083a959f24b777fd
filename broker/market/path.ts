import type { Instrument } from "./instruments";

export const DAY = 86_400;

/** Prices exist from 1 January 2024 on. */
export const FIRST_DAY = 19_723;

/** A quote may come each second; every ten seconds one does. */
const STEP = 10;
const STEPS = DAY / STEP;
const STEPS_A_MINUTE = 60 / STEP;

export interface Bar {
  /** Its first second, in the server's time. */
  time: number;
  open: number;
  high: number;
  low: number;
  close: number;
  /** The number of quotes. */
  volume: number;
}

/** Whole numbers of 32 bits that follow from the seed. */
function randomFrom(seed: number): () => number {
  let state = seed | 0;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return (mixed ^ (mixed >>> 14)) >>> 0;
  };
}

/** Close enough to a normal distribution, with a deviation of 1. */
const normal = (random: number): number => (((random & 0xffff) + (random >>> 16)) / 65536 - 1) * 2.449;

interface Day {
  /** The bid at the start of each step. */
  bids: Float64Array;
  /** How many more quotes come within each step, one a second. */
  more: Uint8Array;
}

/**
 * The bid of an instrument at every second: a random walk that follows from the seed alone. So the prices of a
 * run continue those of the run before, and any bar of the past can be drawn without having been stored.
 */
export class PricePath {
  private readonly seed: number;
  private readonly days = new Map<number, Day>();
  /** The logarithm of the price at the start of each day, against the first price. */
  private readonly levels = [0];
  private readonly nextLevel: () => number;
  private readonly scale: number;

  constructor(
    private readonly instrument: Instrument,
    seed: number,
  ) {
    this.seed = Math.imul(seed + 1, 0x9e3779b1) ^ Math.imul(instrument.id, 0x85ebca6b);
    this.nextLevel = randomFrom(this.seed);
    this.scale = 10 ** instrument.digits;
  }

  private round(price: number): number {
    return Math.round(price * this.scale) / this.scale;
  }

  private atStartOf(day: number): number {
    const index = Math.max(0, day - FIRST_DAY);
    while (this.levels.length <= index) {
      const last = this.levels[this.levels.length - 1];
      this.levels.push(last * 0.995 + this.instrument.volatility * normal(this.nextLevel()));
    }
    return this.instrument.start * Math.exp(this.levels[index]);
  }

  private day(day: number): Day {
    let found = this.days.get(day);
    if (!found) {
      found = this.walk(day);
      if (this.days.size > 2) this.days.delete(this.days.keys().next().value as number);
      this.days.set(day, found);
    }
    return found;
  }

  /** A walk from the day's first price to the next day's. */
  private walk(day: number): Day {
    const random = randomFrom(this.seed ^ Math.imul(day, 0xc2b2ae35));
    const start = this.atStartOf(day);
    const end = this.atStartOf(day + 1);
    const stride = (start * this.instrument.volatility) / Math.sqrt(STEPS);
    const bids = new Float64Array(STEPS);
    const more = new Uint8Array(STEPS);
    const most = this.instrument.major ? STEP : STEP / 2;
    let walked = 0;
    for (let i = 0; i < STEPS; i++) {
      const number = random();
      bids[i] = walked;
      walked += stride * normal(number);
      const busy = i > STEPS * 0.3 && i < STEPS * 0.75 ? most : most / 2;
      more[i] = ((number & 1023) / 1024) * busy;
    }
    const drift = (end - start - walked) / STEPS;
    for (let i = 0; i < STEPS; i++) bids[i] = this.round(start + bids[i] + i * drift);
    return { bids, more };
  }

  /** The bid quoted in this second; undefined when there is no quote. */
  quoteAt(second: number): number | undefined {
    const { bids, more } = this.day(Math.floor(second / DAY));
    const step = Math.floor((second % DAY) / STEP);
    const within = second % STEP;
    return this.rank(within) > more[step] ? undefined : this.between(bids, step, within);
  }

  /** Which of the nine seconds after the first gets a quote first; each instrument has an order of its own. */
  private rank(within: number): number {
    return within === 0 ? 0 : ((within * 2 + this.instrument.id) % (STEP - 1)) + 1;
  }

  /**
   * A quote within a step lies between the prices of two steps of the same minute. So the steps alone tell the
   * high and the low of every bar.
   */
  private between(bids: Float64Array, step: number, within: number): number {
    if (within === 0) return bids[step];
    const other = bids[step % STEPS_A_MINUTE === STEPS_A_MINUTE - 1 ? step - 1 : step + 1];
    const share = ((Math.imul(step * STEP + within, 0x9e3779b1) >>> 8) & 1023) / 1024;
    return this.round(bids[step] + (other - bids[step]) * share);
  }

  /** The last bid up to this second. */
  lastQuote(second: number): number {
    let at = second;
    for (;;) {
      const bid = this.quoteAt(at);
      if (bid !== undefined) return bid;
      at--;
    }
  }

  /** The bar of all quotes from a full minute up to `end`, which is not included and at most an hour later. */
  bar(time: number, end: number): Bar {
    const { bids, more } = this.day(Math.floor(time / DAY));
    const first = (time % DAY) / STEP;
    const last = first + Math.ceil((end - time) / STEP) - 1;
    const bar = { time, open: bids[first], high: bids[first], low: bids[first], close: 0, volume: 0 };
    for (let step = first; step < last; step++) {
      if (bids[step] > bar.high) bar.high = bids[step];
      if (bids[step] < bar.low) bar.low = bids[step];
      bar.volume += more[step] + 1;
    }
    for (let second = time + (last - first) * STEP; second < end; second++) {
      const bid = this.quoteAt(second);
      if (bid === undefined) continue;
      bar.high = Math.max(bar.high, bid);
      bar.low = Math.min(bar.low, bid);
      bar.close = bid;
      bar.volume++;
    }
    return bar;
  }
}
