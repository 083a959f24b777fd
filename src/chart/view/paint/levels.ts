/*
 * Turns the account's positions and orders into levels and paints those that a pane shows,
 * positions solid and orders dashed. The price margin takes its labels from the same
 * `accountLevels`, so a change to its order or colours shows in both places.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { Brush } from "./Brush";
import type { Tags } from "./Tags";

interface Level {
  readonly price: number;
  readonly text: string;
  readonly color: string;
  readonly dashed: boolean;
}

/** The lines of the account's positions and orders. Where texts are crowded, the first ones get the room. */
export function accountLevels(state: ChartState): Level[] {
  const orders = state.showOrders ? state.orders : [];
  const positions = state.showPositions ? state.positions : [];
  return [
    ...positions.map(({ openRate, description, color }) => ({
      price: openRate,
      text: description,
      color: cssColor(color) ?? "#808080",
      dashed: false,
    })),
    ...orders.map(({ priceABS, description, color }) => ({
      price: priceABS,
      text: description,
      color: cssColor(color) ?? "#808080",
      dashed: true,
    })),
  ];
}

const DASH = [5, 4] as const;

export function paintLevels(brush: Brush, state: ChartState, pane: Pane, tags: Tags): void {
  const { left, right } = state.axis;
  const seen = accountLevels(state).filter(({ price }) => pane.shows(price));
  for (const { price, color, dashed } of seen) {
    brush.context.fillStyle = dashed ? brush.dashes(color, DASH) : color;
    brush.horizontal(pane.y(price), left, right);
  }
  // Texts wait until all lines are drawn, so that no later line runs through one. `Tags` moves or
  // drops a text whose place is taken, which favours positions, as they come first.
  for (const { price, text, color } of seen) tags.write(text, left + 4, pane.y(price) - 1, color);
}
