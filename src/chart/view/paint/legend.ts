import { cssColor } from "../color";
import type { Indicator } from "../indicators/Indicator";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { Area } from "../objects/geometry";
import type { Brush } from "./Brush";

const TEXT = 11;
const ROW = 14;
const SWATCH = 7;

/** A line of text at the upper left of a pane, with the colours of what it names where the pane shows more. */
export interface LegendRow extends Area {
  readonly text: string;
  readonly size: number;
  readonly colors: readonly string[];
  readonly indicator?: Indicator;
}

/** The pane's caption and the names of its indicators, as many as it has room for. */
export function legendRows(brush: Brush, { axis, caption, hasIcon }: ChartState, pane: Pane): LegendRow[] {
  const { top, bottom, isPrice, indicators } = pane;
  const rows: LegendRow[] = [];
  let y = top + Math.min(14, (bottom - top) / 5);
  const add = (
    text: string,
    size: number,
    left: number,
    colors: readonly string[],
    indicator?: Indicator,
  ) => {
    brush.font(size);
    const right = left + swatches(colors) + brush.widthOf(text);
    rows.push({ text, size, colors, indicator, left, right, top: y - ROW / 2, bottom: y + ROW / 2 });
  };
  const left = axis.left + 8;
  if (isPrice) {
    add(caption, 13, hasIcon ? left + 22 : left, []);
    y += ROW + 4;
  }
  for (const indicator of indicators) {
    if (y > (top + bottom) / 2) break;
    add(indicator.name, TEXT, left, isPrice ? lineColors(indicator) : [], indicator);
    y += ROW;
  }
  return rows;
}

export const lineColors = ({ plots }: Indicator): string[] => [
  ...new Set(plots.flatMap((plot) => ("pen" in plot ? [plot.pen.color] : []))),
];

const swatches = ({ length }: readonly string[]) => (length > 0 ? length * SWATCH + 5 : 0);

export function paintLegend(brush: Brush, state: ChartState, rows: readonly LegendRow[]): void {
  const { context } = brush;
  for (const { text, size, colors, left, top, right, bottom } of rows) {
    const y = (top + bottom) / 2;
    context.fillStyle = cssColor(state.colors.backGroundColor, 0.6) ?? "";
    brush.box(left - 2, top, right + 2, bottom);
    colors.forEach((color, k) => {
      context.fillStyle = color;
      brush.box(left + k * SWATCH, y - 1.5, left + (k + 1) * SWATCH, y + 1.5);
    });
    brush.font(size);
    context.fillStyle = cssColor(state.colors.textColor, 0.85) ?? "";
    brush.text(text, left + swatches(colors), y);
  }
}
