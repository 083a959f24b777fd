import type { Bars } from "./bars";

const HOUR = 3600;
const DAY = 24 * HOUR;
/** 1970 began on a Thursday. */
const MONDAY = 3 * DAY;

/** The periods that a label may begin, the longest first. */
const YEARS = 0;
const MONTHS = 1;
const WEEKS = 2;
const DAYS = 3;
/** The parts of a day after them, each a part of the one before. */
const MINUTES = [0, 0, 0, 1440, 720, 360, 180, 60, 30, 15, 5, 1];

const two = (value: number) => String(value).padStart(2, "0");

/** The longest period that begins between the two times. */
function periodBetween(before: number, time: number): number {
  // In small whole numbers, which are quickly divided: there are thousands of bars.
  const minute = (time / 60) | 0;
  const passed = minute - ((before / 60) | 0);
  if (minute % MINUTES[DAYS] < passed) return longPeriodBetween(before, time);
  let period = MINUTES.length;
  while (minute % MINUTES[period - 1] < passed) period--;
  return period;
}

function longPeriodBetween(before: number, time: number): number {
  const old = new Date(before * 1000);
  const now = new Date(time * 1000);
  if (old.getUTCFullYear() !== now.getUTCFullYear()) return YEARS;
  if (old.getUTCMonth() !== now.getUTCMonth()) return MONTHS;
  const week = (seconds: number) => Math.floor((seconds + MONDAY) / (7 * DAY));
  return week(before) === week(time) ? DAYS : WEEKS;
}

/** How many bars apart times are named and periods are set apart. */
export const labelGap = (pitch: number): number => Math.max(Math.ceil(52 / pitch), 1);
export const periodGap = (pitch: number): number => 24 / pitch;

/** The times under the chart: as many as there is room for, those that begin the longest periods first. */
export class TimeLabels {
  /** For each period the bars that begin one, oldest first. */
  private readonly starts: number[][] = MINUTES.map(() => []);
  /** The shortest period that may be set apart. */
  private readonly shortest: number;
  private counted = 0;
  private gap = 0;
  private chosen: number[] = [];
  private separated = -1;
  private separating: number[] = [];

  constructor(private readonly bars: Bars) {
    const { slot } = bars;
    this.shortest = slot <= HOUR ? DAYS : slot < DAY ? WEEKS : slot < 7 * DAY ? MONTHS : YEARS;
  }

  private count(): void {
    const { time, length } = this.bars;
    if (this.counted === length) return;
    this.gap = 0;
    this.separated = -1;
    for (; this.counted < length; this.counted++) {
      this.starts[periodBetween(this.bars.timeAt(this.counted - 1), time[this.counted])]?.push(this.counted);
    }
  }

  /** The bars to label when labels need that many bars between them. */
  select(gap: number): readonly number[] {
    this.count();
    if (gap === this.gap) return this.chosen;
    this.gap = gap;
    this.chosen = [];
    let count = 0;
    for (const [period, starts] of this.starts.entries()) {
      count += starts.length;
      // Hours that are too near would be named at odd times, wherever there happens to be room. Any day may be named,
      // and any bar where every second one has room for it.
      const isCrowded = period > DAYS && gap > 2 && count * gap > this.bars.length * 1.25;
      if (isCrowded && this.chosen.length > 0) break;
      this.chosen = between(this.chosen, starts, gap);
    }
    return this.chosen;
  }

  /** The bars that begin days, weeks, months or years: the shortest of these that are that many bars apart. */
  separators(gap: number): readonly number[] {
    this.count();
    let period = this.shortest;
    const count = () => this.starts.slice(0, period + 1).reduce((sum, starts) => sum + starts.length, 0);
    while (count() * gap > this.bars.length) period--;
    if (period !== this.separated) {
      this.separated = period;
      this.separating = this.starts
        .slice(0, period + 1)
        .flat()
        .sort((a, b) => a - b);
    }
    return this.separating;
  }

  text(index: number): { text: string; strong: boolean } {
    const date = new Date(this.bars.timeAt(index) * 1000);
    const period = periodBetween(this.bars.timeAt(index - 1), this.bars.timeAt(index));
    const day = `${two(date.getUTCMonth() + 1)}-${two(date.getUTCDate())}`;
    if (period > DAYS)
      return { text: `${two(date.getUTCHours())}:${two(date.getUTCMinutes())}`, strong: false };
    if (period === YEARS) return { text: String(date.getUTCFullYear()), strong: true };
    return period === MONTHS
      ? { text: `${date.getUTCFullYear()}-${two(date.getUTCMonth() + 1)}`, strong: true }
      : { text: day, strong: this.bars.slot < DAY };
  }
}

/** Adds those that keep the distance to their neighbours. */
function between(taken: readonly number[], offered: readonly number[], gap: number): number[] {
  const result: number[] = [];
  let next = 0;
  for (const index of offered) {
    while (next < taken.length && taken[next] < index) result.push(taken[next++]);
    const before = result.at(-1) ?? Number.NEGATIVE_INFINITY;
    const after = taken[next] ?? Number.POSITIVE_INFINITY;
    if (index - before >= gap && after - index >= gap) result.push(index);
  }
  return result.concat(taken.slice(next));
}

/** The date, and the time of day where bars are shorter than a day. */
export function fullTime(time: number, slot: number): string {
  if (!Number.isFinite(time) || Math.abs(time) > 8e12) return "";
  const text = new Date(time * 1000).toISOString();
  return slot < DAY ? `${text.slice(0, 10)} ${text.slice(11, 16)}` : text.slice(0, 10);
}

/** How far the newest bar that starts a labelled period lies behind the newest one; 0 when none of the last 30 does. */
export function niceIndex(bars: Bars): number {
  const minutes = bars.slot / 60;
  const period = ({ 1: 15, 5: 60, 15: 360, 30: 720 }[minutes] ?? 1440) * 60;
  for (let back = 0; back < 30 && back < bars.length; back++) {
    const inPeriod = bars.time[bars.last - back] % period;
    if (inPeriod < 60) return back;
  }
  return 0;
}
