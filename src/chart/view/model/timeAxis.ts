/** What the chart page reckons with as well: CSS pixels. */
const LINE = 1.05;
export const PRICES_WIDTH = 58;
export const TIMES_HEIGHT = 29;
const INDENT = 48;

/** The part of the width that stays filled with bars however far one scrolls. */
const KEPT = 0.2;

/** Bar widths up to which a gap is used. */
const GAPS: readonly [width: number, gap: number][] = [
  [3 * LINE, 0],
  [8 * LINE, LINE],
  [13 * LINE, 2 * LINE],
  [18 * LINE, 3 * LINE],
  [Number.POSITIVE_INFINITY, 4 * LINE],
];

/** The gap that goes with a bar of that width. */
export const barGap = (width: number): number => GAPS.find(([widest]) => width <= widest)?.[1] ?? 0;

/** Shares the distance between two bars between body and gap. Where the rule of the gaps jumps, the gap grows instead of the body. */
function splitPitch(pitch: number): { barWidth: number; barSpace: number } {
  for (const [widest, gap] of GAPS) {
    if (pitch <= widest + gap) return { barWidth: pitch - gap, barSpace: gap };
    if (pitch <= widest + gap + LINE) return { barWidth: widest, barSpace: pitch - widest };
  }
  return { barWidth: pitch, barSpace: 0 };
}

/** How many bars may be seen at once. */
export interface VisibleBars {
  readonly min: number;
  readonly max: number;
}

/** Where the bars stand. Indexes count from the oldest bar; outside the loaded ones they go on. */
export class TimeAxis {
  /** Of the whole chart area. */
  width = 0;
  indent = true;
  barWidth = 8 * LINE;
  barSpace = LINE;
  /** How far the bars are moved to the right of their resting place. */
  scroll = 0;
  /** The newest bar. */
  last = 0;

  constructor(private readonly visible: VisibleBars) {}

  resize(width: number): void {
    this.width = width;
    const pitch = this.limitPitch(this.pitch);
    if (pitch === this.pitch) this.limit();
    else this.zoom(pitch, this.last, this.x(this.last));
  }

  get pitch(): number {
    return this.barWidth + this.barSpace;
  }

  /** The left and the right edge of the panes. */
  readonly left = LINE;
  get right(): number {
    return this.width - PRICES_WIDTH - 1;
  }

  /** Where the newest bar rests. */
  get firstPos(): number {
    return Math.trunc(this.width - PRICES_WIDTH - 6 - this.barWidth / 2) - (this.indent ? INDENT : 0);
  }

  x(index: number): number {
    return this.firstPos + this.scroll + (index - this.last) * this.pitch;
  }

  /** Not rounded. */
  indexAt(x: number): number {
    return this.last + (x - this.firstPos - this.scroll) / this.pitch;
  }

  /** The first and the last slot of which something is seen; there may be no bar in it. */
  get from(): number {
    return Math.ceil(this.indexAt(this.left) - 0.5);
  }
  get to(): number {
    return Math.floor(this.indexAt(this.right) + 0.5);
  }

  /** Returns how much of the way was free. */
  moveBy(distance: number): number {
    const before = this.scroll;
    this.scroll += distance;
    this.limit();
    return this.scroll - before;
  }

  /** Moves the index, which may lie between two bars, to x. */
  hold(index: number, x: number): void {
    this.moveBy(x - this.x(index));
  }

  /** Sets the distance between bars so that the index, which may lie between two bars, stands at x. */
  zoom(pitch: number, index: number, x: number): void {
    Object.assign(this, splitPitch(this.limitPitch(pitch)));
    this.hold(index, x);
  }

  private limitPitch(pitch: number): number {
    const room = Math.max(this.right - this.left, 1);
    return Math.min(Math.max(pitch, room / this.visible.max), room / this.visible.min);
  }

  private limit(): void {
    const kept = (this.right - this.left) * KEPT;
    const lowest = Math.min(this.left + kept - this.firstPos, 0);
    const highest = Math.max(this.right - kept + this.last * this.pitch - this.firstPos, 0);
    this.scroll = Math.min(Math.max(this.scroll, lowest), highest);
  }
}
