import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Area } from "../objects/geometry";
import type { Brush } from "./Brush";

const TEXT = 10;
const HEIGHT = 12;
const PADDING = 2;

/** Small texts within a pane. None covers another, and all can be read above candles and lines. */
export class Tags {
  private readonly taken: Area[];
  private readonly back: string;
  private readonly right: number;

  /** `taken` are places where something else is written. */
  constructor(
    private readonly brush: Brush,
    { axis, colors }: ChartState,
    taken: readonly Area[],
  ) {
    this.taken = [...taken];
    this.back = cssColor(colors.backGroundColor, 0.7) ?? "";
    this.right = axis.right;
  }

  /** Writes above that height, as far left as there is room; not at all where there is none. */
  write(text: string, x: number, bottom: number, color: string): void {
    const { brush, taken } = this;
    brush.font(TEXT);
    const width = brush.widthOf(text) + 2 * PADDING;
    const top = bottom - HEIGHT;
    let left = x;
    const isInWay = (area: Area) =>
      area.left < left + width && area.right > left && area.top < bottom && area.bottom > top;
    for (let other = taken.find(isInWay); other; other = taken.find(isInWay)) left = other.right + 4;
    if (left + width > this.right) return;
    taken.push({ left, top, right: left + width, bottom });
    brush.context.fillStyle = this.back;
    brush.box(left, top, left + width, bottom);
    brush.context.fillStyle = color;
    brush.text(text, left + PADDING, (top + bottom) / 2 + 0.5);
  }
}
