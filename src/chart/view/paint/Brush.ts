import type { Pen } from "../indicators/plot";
import type { Point, Segment } from "../objects/geometry";

/** Draws in CSS pixels on the device's own pixel grid, so that edges stay sharp at any device scale. */
export class Brush {
  /** Device pixels of one CSS pixel. */
  ratio = 1;

  constructor(
    readonly context: CanvasRenderingContext2D,
    private readonly family: string,
  ) {}

  /** The size is in device pixels. The canvas is empty afterwards. */
  resize(width: number, height: number, ratio: number): void {
    this.context.canvas.width = width;
    this.context.canvas.height = height;
    this.ratio = ratio;
  }

  clear(): void {
    const { width, height } = this.context.canvas;
    this.context.clearRect(0, 0, width, height);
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

  horizontal(y: number, left: number, right: number, width = 1): void {
    const height = this.thickness(width);
    const x = this.snap(left);
    this.context.fillRect(x, this.snap(y) - (height >> 1), this.snap(right) - x, height);
  }

  vertical(x: number, top: number, bottom: number, width = 1): void {
    const thickness = this.thickness(width);
    const y = this.snap(top);
    this.context.fillRect(this.snap(x) - (thickness >> 1), y, thickness, this.snap(bottom) - y);
  }

  moveTo({ x, y }: Point): void {
    this.context.moveTo(x * this.ratio, y * this.ratio);
  }

  lineTo({ x, y }: Point): void {
    this.context.lineTo(x * this.ratio, y * this.ratio);
  }

  pen({ color, width, dashed }: Pen): void {
    const { context, ratio } = this;
    context.strokeStyle = color;
    context.lineWidth = width * ratio;
    context.setLineDash(dashed ? [5 * ratio, 4 * ratio] : []);
  }

  strokeAll(segments: readonly Segment[]): void {
    const { context } = this;
    context.beginPath();
    for (const { a, b } of segments) {
      this.moveTo(a);
      this.lineTo(b);
    }
    context.stroke();
  }

  disc({ x, y }: Point, radius: number): void {
    const { context, ratio } = this;
    context.beginPath();
    context.arc(x * ratio, y * ratio, radius * ratio, 0, 2 * Math.PI);
    context.fill();
  }

  font(size: number, weight: "normal" | "bold" | "500" = "normal"): void {
    this.context.font = `${weight} ${(size * this.ratio).toFixed(1)}px ${this.family}`;
  }

  text(text: string, x: number, y: number): void {
    this.context.fillText(text, this.snap(x), this.snap(y));
  }

  widthOf(text: string): number {
    return this.context.measureText(text).width / this.ratio;
  }

  inside(left: number, top: number, right: number, bottom: number, draw: () => void): void {
    const { context } = this;
    context.save();
    context.beginPath();
    const x = this.snap(left);
    const y = this.snap(top);
    context.rect(x, y, this.snap(right) - x, this.snap(bottom) - y);
    context.clip();
    draw();
    context.restore();
  }
}
