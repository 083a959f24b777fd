import type { Pen } from "../indicators/plot";
import type { Column } from "../indicators/sheet";
import type { Pane } from "../model/pane";
import type { TimeAxis } from "../model/timeAxis";
import type { Brush } from "./Brush";

/** A dash and the gap after it, in CSS pixels along the time axis. */
const DASH = 5;
const GAP = 4;

/** So many bars are drawn at once. Browsers take much longer for one path through hundreds of them. */
const PIECE = 16;

/** A line through the values of a column. */
export class Curve {
  private readonly origin: number;
  private readonly pitch: number;

  constructor(
    private readonly brush: Brush,
    axis: TimeAxis,
    private readonly pane: Pane,
    private readonly values: Column,
    private readonly first: number,
    private readonly last: number,
    shift: number,
  ) {
    this.origin = axis.x(shift) * brush.ratio;
    this.pitch = axis.pitch * brush.ratio;
  }

  stroke({ color, width, dashed }: Pen): void {
    const { context } = this.brush;
    context.strokeStyle = color;
    context.lineWidth = this.brush.thickness(width);
    context.lineJoin = "bevel";
    context.lineCap = dashed ? "butt" : "round";
    let from = this.first;
    while (from < this.last) {
      // The pieces belong to the bars as well, so that their joints stay the same.
      const to = Math.min(from + PIECE - (from % PIECE), this.last);
      context.beginPath();
      if (dashed) this.dash(from, to);
      else this.trace(from, to);
      context.stroke();
      from = to;
    }
    context.lineCap = "butt";
  }

  /** Fills what lies below the line, which may have no holes. */
  fillDown(): void {
    const { context, ratio } = this.brush;
    const bottom = this.pane.bottom * ratio;
    context.beginPath();
    this.trace(this.first, this.last);
    context.lineTo(this.origin + this.last * this.pitch, bottom);
    context.lineTo(this.origin + this.first * this.pitch, bottom);
    context.fill();
  }

  private trace(from: number, to: number): void {
    const { origin, pitch, pane, values } = this;
    const { context, ratio } = this.brush;
    let isOn = false;
    for (let i = from; i <= to; i++) {
      const value = values[i];
      if (Number.isNaN(value)) {
        isOn = false;
        continue;
      }
      const x = origin + i * pitch;
      const y = pane.y(value) * ratio;
      if (isOn) context.lineTo(x, y);
      else context.moveTo(x, y);
      isOn = true;
    }
  }

  /** Dashes that belong to the bars: they move with them instead of crawling along the line. */
  private dash(first: number, last: number): void {
    const { origin, pitch, pane, values } = this;
    const { context, ratio } = this.brush;
    const on = DASH * ratio;
    const period = (DASH + GAP) * ratio;
    for (let i = first; i < last; i++) {
      const start = i * pitch;
      const y = pane.y(values[i]) * ratio;
      const slope = (pane.y(values[i + 1]) * ratio - y) / pitch;
      if (Number.isNaN(slope)) continue;
      for (let at = Math.floor(start / period) * period; at < start + pitch; at += period) {
        const from = Math.max(at, start);
        const to = Math.min(at + on, start + pitch);
        if (from >= to) continue;
        context.moveTo(origin + from, y + (from - start) * slope);
        context.lineTo(origin + to, y + (to - start) * slope);
      }
    }
  }
}
