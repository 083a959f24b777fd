import type { Pen } from "../indicators/plot";
import type { Column } from "../indicators/sheet";
import type { Pane } from "../pane";
import type { TimeAxis } from "../timeAxis";
import type { Brush } from "./Brush";

/** A dash and the gap after it, in CSS pixels along the time axis. */
const DASH = 5;
const GAP = 4;

/** A line through the values of a column. */
export class Curve {
  /** Device pixels: x, y, x, y. Each run of values without a hole is one list. */
  private readonly runs: number[][] = [];

  constructor(
    private readonly brush: Brush,
    private readonly axis: TimeAxis,
    private readonly pane: Pane,
  ) {}

  add(values: Column, first: number, last: number, shift: number): void {
    const { ratio } = this.brush;
    let run: number[] | undefined;
    for (let i = first; i <= last; i++) {
      if (Number.isNaN(values[i])) {
        run = undefined;
        continue;
      }
      if (!run) {
        run = [];
        this.runs.push(run);
      }
      run.push(this.axis.x(i + shift) * ratio, this.pane.y(values[i]) * ratio);
    }
  }

  stroke(pen: Pen): void {
    const { context } = this.brush;
    this.brush.pen({ ...pen, dashed: false });
    context.lineJoin = "round";
    context.beginPath();
    for (const run of this.runs) {
      if (pen.dashed) this.dash(run);
      else this.trace(run);
    }
    context.stroke();
  }

  /** Fills what lies below the line. */
  fillDown(): void {
    const { context, ratio } = this.brush;
    const bottom = this.pane.bottom * ratio;
    for (const run of this.runs) {
      context.beginPath();
      this.trace(run);
      context.lineTo(run[run.length - 2], bottom);
      context.lineTo(run[0], bottom);
      context.fill();
    }
  }

  private trace(run: readonly number[]): void {
    const { context } = this.brush;
    context.moveTo(run[0], run[1]);
    for (let k = 2; k < run.length; k += 2) context.lineTo(run[k], run[k + 1]);
  }

  /** Dashes that belong to the bars: they move with them instead of crawling along the line. */
  private dash(run: readonly number[]): void {
    const { context, ratio } = this.brush;
    const period = (DASH + GAP) * ratio;
    const origin = this.axis.x(0) * ratio;
    for (let k = 2; k < run.length; k += 2) {
      const [x1, y1, x2, y2] = run.slice(k - 2, k + 2);
      const slope = (y2 - y1) / (x2 - x1);
      let start = origin + Math.floor((x1 - origin) / period) * period;
      for (; start < x2; start += period) {
        const from = Math.max(start, x1);
        const to = Math.min(start + DASH * ratio, x2);
        if (from >= to) continue;
        context.moveTo(from, y1 + (from - x1) * slope);
        context.lineTo(to, y1 + (to - x1) * slope);
      }
    }
  }
}
