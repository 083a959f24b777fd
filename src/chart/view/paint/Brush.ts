import type { Pen } from "../indicators/plot";
import type { Point, Segment } from "../objects/geometry";

/** The lengths of a stroke and of the gap after it. */
export type Dash = readonly [on: number, off: number];

/** Draws in CSS pixels on the device's own pixel grid, so that edges stay sharp at any device scale. */
export class Brush {
  /** Device pixels of one CSS pixel. */
  ratio = 1;
  private family = "sans-serif";
  /** The font that is set. */
  private face = "";
  private readonly widths = new Map<string, number>();
  private readonly patterns = new Map<string, CanvasPattern>();

  constructor(readonly context: CanvasRenderingContext2D) {}

  /** The size is in device pixels. The canvas is empty afterwards. */
  resize(width: number, height: number, ratio: number): void {
    this.context.canvas.width = width;
    this.context.canvas.height = height;
    this.ratio = ratio;
    // A canvas forgets this with its size.
    this.context.textBaseline = "middle";
    this.face = "";
  }

  /** Needed whenever letters have changed as well. */
  setFamily(family: string): void {
    this.family = family;
    this.face = "";
    this.widths.clear();
  }

  clear(): void {
    const { width, height } = this.context.canvas;
    this.context.clearRect(0, 0, width, height);
  }

  fill(color: string): void {
    const { width, height } = this.context.canvas;
    this.context.fillStyle = color;
    this.context.fillRect(0, 0, width, height);
  }

  /** The nearest edge between two device pixels. */
  snap(position: number): number {
    return Math.round(position * this.ratio);
  }

  /** A line width in device pixels, at least one. */
  thickness(width: number): number {
    return Math.max(1, Math.floor(width * this.ratio));
  }

  box(left: number, top: number, right: number, bottom: number): void {
    const x = this.snap(left);
    const y = this.snap(top);
    this.context.fillRect(x, y, this.snap(right) - x, this.snap(bottom) - y);
  }

  /** Where a thin line through that position begins. */
  lineTop(position: number): number {
    return this.snap(position) - (this.thickness(1) >> 1);
  }

  horizontal(y: number, left: number, right: number): void {
    const x = this.snap(left);
    this.context.fillRect(x, this.lineTop(y), this.snap(right) - x, this.thickness(1));
  }

  vertical(x: number, top: number, bottom: number): void {
    const y = this.snap(top);
    this.context.fillRect(this.lineTop(x), y, this.thickness(1), this.snap(bottom) - y);
  }

  /** A grid has a thousand dashes: to fill whole lines with this costs a twentieth of drawing each dash. */
  dashes(color: string, [on, off]: Dash, isUpright = false): CanvasPattern {
    const key = `${color} ${on} ${off} ${isUpright} ${this.ratio}`;
    const known = this.patterns.get(key);
    if (known) return known;
    const canvas = document.createElement("canvas");
    const size = (length: number): [number, number] => (isUpright ? [1, length] : [length, 1]);
    [canvas.width, canvas.height] = size(this.snap(on + off));
    const context = canvas.getContext("2d") as CanvasRenderingContext2D;
    context.fillStyle = color;
    context.fillRect(0, 0, ...size(this.snap(on)));
    const pattern = this.context.createPattern(canvas, "repeat") as CanvasPattern;
    this.patterns.set(key, pattern);
    return pattern;
  }

  segments({ color, width, dashed }: Pen, segments: readonly Segment[]): void {
    const { context, ratio } = this;
    context.strokeStyle = color;
    context.lineWidth = this.thickness(width);
    context.setLineDash(dashed ? [5 * ratio, 4 * ratio] : []);
    context.beginPath();
    for (const { a, b } of segments) {
      context.moveTo(a.x * ratio, a.y * ratio);
      context.lineTo(b.x * ratio, b.y * ratio);
    }
    context.stroke();
    context.setLineDash([]);
  }

  polygon(corners: readonly Point[]): void {
    const { context, ratio } = this;
    context.beginPath();
    for (const { x, y } of corners) context.lineTo(x * ratio, y * ratio);
    context.fill();
  }

  disc({ x, y }: Point, radius: number): void {
    const { context, ratio } = this;
    context.beginPath();
    context.arc(x * ratio, y * ratio, radius * ratio, 0, 2 * Math.PI);
    context.fill();
  }

  font(size: number, weight: "normal" | "500" = "normal"): void {
    const face = `${weight} ${(size * this.ratio).toFixed(1)}px ${this.family}`;
    if (face === this.face) return;
    this.context.font = face;
    this.face = face;
  }

  text(text: string, x: number, y: number): void {
    this.context.fillText(text, this.snap(x), this.snap(y));
  }

  /** Most texts stay while the chart moves. */
  widthOf(text: string): number {
    const key = this.face + text;
    let width = this.widths.get(key);
    if (width === undefined) {
      if (this.widths.size > 1000) this.widths.clear();
      width = this.context.measureText(text).width / this.ratio;
      this.widths.set(key, width);
    }
    return width;
  }

  inside(left: number, top: number, right: number, bottom: number, draw: () => void): void {
    const { context, face } = this;
    context.save();
    context.beginPath();
    const x = this.snap(left);
    const y = this.snap(top);
    context.rect(x, y, this.snap(right) - x, this.snap(bottom) - y);
    context.clip();
    draw();
    context.restore();
    this.face = face;
  }
}
