import type { ChartState } from "../ChartState";
import { cssColor } from "../color";
import type { Pane } from "../pane";
import type { Brush } from "./Brush";

export interface Level {
  readonly price: number;
  readonly text: string;
  readonly color: string;
  readonly dashed: boolean;
}

/** The lines of the account's orders and positions. */
export function accountLevels(state: ChartState): Level[] {
  const orders = state.showOrders ? state.orders : [];
  const positions = state.showPositions ? state.positions : [];
  return [
    ...orders.map(({ priceABS, description, color }) => ({
      price: priceABS,
      text: description,
      color: cssColor(color) ?? "#808080",
      dashed: true,
    })),
    ...positions.map(({ openRate, description, color }) => ({
      price: openRate,
      text: description,
      color: cssColor(color) ?? "#808080",
      dashed: false,
    })),
  ];
}

const TEXT = 10;
const LINE = 12;

export function paintLevels(brush: Brush, { axis }: ChartState, pane: Pane, levels: readonly Level[]): void {
  const { context } = brush;
  brush.font(TEXT);
  context.textBaseline = "bottom";
  const seen = levels
    .map((level) => ({ ...level, y: pane.y(level.price) }))
    .filter(({ y }) => y > pane.top && y < pane.bottom + LINE)
    .sort((a, b) => a.y - b.y);
  let aboveY = Number.NEGATIVE_INFINITY;
  let aboveEnd = 0;
  for (const { y, text, color, dashed } of seen) {
    context.fillStyle = color;
    if (dashed) brush.dashedHorizontal(y, axis.left, axis.right, color, [5, 4]);
    else brush.horizontal(y, axis.left, axis.right);
    // Labels of lines that lie close together stand side by side.
    const start = y - aboveY < LINE ? aboveEnd + 10 : axis.left + 4;
    brush.text(text, start, y < pane.top + LINE + 2 ? y + LINE + 1 : y - 1);
    aboveEnd = start + text.length * TEXT * 0.55;
    aboveY = y;
  }
  context.textBaseline = "middle";
}
