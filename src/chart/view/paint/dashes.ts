/** The lengths of a stroke and of the gap after it, in device pixels. */
export interface DashSize {
  readonly on: number;
  readonly off: number;
  readonly thickness: number;
}

/**
 * Ready-made dashed lines. A grid has a thousand dashes: to copy a whole line costs a twentieth of drawing it.
 */
export class Dashes {
  private readonly lines = new Map<string, HTMLCanvasElement>();

  /** A line of that colour, as long as is asked for or longer. */
  line(
    color: string,
    { on, off, thickness }: DashSize,
    length: number,
    isUpright: boolean,
  ): HTMLCanvasElement {
    const key = `${color} ${on} ${off} ${thickness} ${isUpright}`;
    const known = this.lines.get(key);
    if (known && Math.max(known.width, known.height) >= length) return known;
    const canvas = document.createElement("canvas");
    canvas.width = isUpright ? thickness : length;
    canvas.height = isUpright ? length : thickness;
    const context = canvas.getContext("2d") as CanvasRenderingContext2D;
    context.fillStyle = color;
    for (let start = 0; start < length; start += on + off) {
      if (isUpright) context.fillRect(0, start, thickness, on);
      else context.fillRect(start, 0, on, thickness);
    }
    this.lines.set(key, canvas);
    return canvas;
  }
}
