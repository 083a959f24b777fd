import { Bars } from "#/chart/view/model/bars";
import { barGap, TimeAxis } from "#/chart/view/model/timeAxis";
import { niceIndex } from "#/chart/view/model/timeLabels";
import type { CTTime } from "#/core/time";
import type { BarChart } from "./BarChart";

/** How many bars may be seen at once. */
export const VISIBLE_BARS = { min: 2, max: 1000 };
/** The nice index is looked for among so many of the newest bars. */
const NEWEST = 30;

/** The page's copy of where the bars stand, from one view to the next. Indexes count from the newest bar. */
export class TimeScale {
  /** Holds the width and gap of the bars and how far they are scrolled. */
  readonly axis = new TimeAxis(VISIBLE_BARS);
  bar_step = 8;
  nice_index = 0;
  first_visible_index = -1;
  last_visible_index = -1;

  constructor(
    private readonly chart: BarChart,
    private readonly minutes: () => number,
  ) {}

  setBarWidth(width: number): void {
    this.axis.barWidth = width;
    this.axis.barSpace = barGap(width);
  }

  recalcTimeScale(): void {
    this.nice_index = niceIndex(new Bars(this.chart.getBars().slice(0, NEWEST), this.minutes() * 60));
  }

  /** The nearer bar; to the right of the newest one, where the indexes are negative, the last slot that x has reached. */
  getIndex(x: number): number {
    const { pitch } = this.axis;
    const distance = Math.trunc(this.axis.x(0) - x);
    return Math.trunc(distance / pitch) + (distance % pitch > pitch / 2 ? 1 : 0);
  }

  /** Beyond the loaded bars every slot lasts one timeframe. The null time without any bar. */
  getTimeByIndex(index: number): CTTime {
    const nearest = Math.max(Math.min(index, this.chart.getLastIndex()), 0);
    const time = this.chart.getBarTime(nearest);
    time.Shift((nearest - index) * this.minutes() * 60);
    return time;
  }

  getTime(x: number): CTTime {
    return this.getTimeByIndex(this.getIndex(x));
  }
}
