import type { Bars } from "./bars";

const HOUR = 3600;
const DAY = 24 * HOUR;
/** 1970 began on a Thursday. */
const MONDAY = 3 * DAY;

/** The periods that a label may begin, the longest first. Months and years are told by the calendar. */
const PERIODS = [
  "year",
  "month",
  7 * DAY,
  DAY,
  12 * HOUR,
  6 * HOUR,
  3 * HOUR,
  HOUR,
  1800,
  900,
  300,
  60,
] as const;
const DAYS = PERIODS.indexOf(DAY);

const two = (value: number) => String(value).padStart(2, "0");

/** The longest period that begins between the two times, as its place in PERIODS. */
function periodBetween(before: number, time: number): number {
  if (Math.floor(before / DAY) !== Math.floor(time / DAY)) {
    const old = new Date(before * 1000);
    const now = new Date(time * 1000);
    if (old.getUTCFullYear() !== now.getUTCFullYear()) return 0;
    if (old.getUTCMonth() !== now.getUTCMonth()) return 1;
    return Math.floor((before + MONDAY) / (7 * DAY)) === Math.floor((time + MONDAY) / (7 * DAY)) ? DAYS : 2;
  }
  for (let k = DAYS + 1; k < PERIODS.length; k++) {
    const seconds = PERIODS[k] as number;
    if (Math.floor(before / seconds) !== Math.floor(time / seconds)) return k;
  }
  return PERIODS.length;
}

/** How many bars apart times are named and periods are set apart. */
export const labelGap = (pitch: number): number => Math.max(Math.ceil(52 / pitch), 1);
export const periodGap = (pitch: number): number => 24 / pitch;

/** The times under the chart: as many as there is room for, those that begin the longest periods first. */
export class TimeLabels {
  /** For each period the bars that begin one, oldest first. */
  private readonly starts: number[][] = PERIODS.map(() => []);
  /** The shortest period that may be set apart. */
  private readonly shortest: number;
  private counted = 0;
  private gap = 0;
  private chosen: number[] = [];
  private separated = -1;
  private separating: number[] = [];

  constructor(private readonly bars: Bars) {
    const { slot } = bars;
    this.shortest = slot <= HOUR ? DAYS : slot < DAY ? 2 : slot < 7 * DAY ? 1 : 0;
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
    if (period === 0) return { text: String(date.getUTCFullYear()), strong: true };
    return period === 1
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
