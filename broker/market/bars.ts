import { TGraphInterval, TIMEFRAMES } from "#/core/enums";
import { type Bar, DAY, FIRST_DAY, type PricePath } from "./path";

const HOUR = 3600;
/** Older bars can be drawn again from the path. */
const MOST_KEPT = 2000;

/** The first second of all was a Thursday; weeks begin on Monday. */
const FIRST_MONDAY = 4 * DAY;

/** The first second of the bar that this second belongs to. */
function barStart(second: number, minutes: number): number {
  const size = minutes * 60;
  const offset = minutes === TGraphInterval.FixedGraphInterval_W1 ? FIRST_MONDAY : 0;
  return second - ((((second - offset) % size) + size) % size);
}

function join(bars: readonly Bar[], time: number): Bar {
  return {
    time,
    open: bars[0].open,
    high: Math.max(...bars.map((bar) => bar.high)),
    low: Math.min(...bars.map((bar) => bar.low)),
    close: bars[bars.length - 1].close,
    volume: bars.reduce((sum, bar) => sum + bar.volume, 0),
  };
}

/** The bars of one instrument in all timeframes, kept up by its quotes. */
export class Bars {
  private readonly forming: Bar[];
  /** What was completed while the broker ran; what lies before follows from the path. */
  private readonly completed: Bar[][] = TIMEFRAMES.map(() => []);
  private readonly hours = new Map<number, Bar>();

  constructor(
    private readonly path: PricePath,
    now: number,
  ) {
    this.forming = TIMEFRAMES.map((minutes) => this.draw(barStart(now, minutes), now + 1));
  }

  onQuote(second: number, bid: number): void {
    TIMEFRAMES.forEach((minutes, i) => {
      const bar = this.forming[i];
      if (second < bar.time + minutes * 60) {
        bar.high = Math.max(bar.high, bid);
        bar.low = Math.min(bar.low, bid);
        bar.close = bid;
        bar.volume++;
      } else {
        this.completed[i].push(bar);
        if (this.completed[i].length > MOST_KEPT) this.completed[i].shift();
        const time = barStart(second, minutes);
        this.forming[i] = { time, open: bid, high: bid, low: bid, close: bid, volume: 1 };
      }
    });
  }

  /** The bars that grow now, one of each timeframe. */
  current(): readonly Bar[] {
    return this.forming;
  }

  /** Up to `count` bars that begin between `from` and `to`, the newest first. */
  history(minutes: number, from: number, to: number, count: number): Bar[] {
    const index = TIMEFRAMES.indexOf(minutes);
    if (index < 0) return [];
    const live = [this.forming[index], ...this.completed[index].toReversed()];
    const bars = live.filter((bar) => bar.time >= from && bar.time <= to).slice(0, count);
    const first = Math.max(from, FIRST_DAY * DAY);
    let time = barStart(Math.min(to, live[live.length - 1].time - 1), minutes);
    for (; bars.length < count && time >= first; time -= minutes * 60) {
      bars.push(this.draw(time, time + minutes * 60));
    }
    return bars;
  }

  /** Long bars are joined from hours, which are drawn once. */
  private draw(time: number, end: number): Bar {
    if (end - time <= HOUR) return this.path.bar(time, end);
    const hours: Bar[] = [];
    for (let hour = time; hour < end; hour += HOUR) hours.push(this.hour(hour, Math.min(end, hour + HOUR)));
    return join(hours, time);
  }

  private hour(time: number, end: number): Bar {
    if (end - time < HOUR) return this.path.bar(time, end);
    let bar = this.hours.get(time);
    if (!bar) {
      bar = this.path.bar(time, end);
      this.hours.set(time, bar);
    }
    return bar;
  }
}
