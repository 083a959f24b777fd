import { loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { sorted } from "#/trading/lists/sorting";
import { MENU } from "./commands";
import type { Item } from "./PositionItem";

const instrumentKeys: Partial<Record<number, (item: Item) => string | number>> = {
  [MENU.instruments_by_name]: (item) => item.name,
  [MENU.instruments_by_profit_loss]: (item) => item.figures.profitLossBalTotal,
};

const positionKeys: Partial<Record<number, (position: TPosition) => string | number>> = {
  [MENU.positions_by_deal]: (position) => position.idDeal.get(),
  [MENU.positions_by_volume]: (position) => Math.abs(position.vol1),
  [MENU.positions_by_profit_loss]: (position) => position.profitLoss2,
  [MENU.positions_by_direction]: (position) => sideText(position),
};

export const sideText = ({ vol1 }: TPosition): string => loadString(vol1 >= 0 ? "IDS_BUY" : "IDS_SELL");

/** The sorts whose directions are stored, in that order. */
const STORED = [
  MENU.instruments_by_name,
  MENU.instruments_by_profit_loss,
  MENU.positions_by_deal,
  MENU.positions_by_volume,
  MENU.positions_by_profit_loss,
  MENU.positions_by_direction,
] as const;

const NONE = -1;

/** One sort orders the cards and another the positions in them, each with a direction of its own: true is greatest first. */
export class SortOrder {
  instruments: number = NONE;
  positions: number = NONE;
  /** The row that the sort menu marks. */
  lastChosen: number = NONE;
  private readonly descending = new Map<number, boolean>(STORED.map((command) => [command, true]));

  /** A text that is no sort order changes nothing. */
  read(text: string): void {
    const fields = text.split(":");
    if (fields.length !== 3 + STORED.length) return;
    [this.positions, this.instruments, this.lastChosen] = fields.map((field) => Number.parseInt(field, 10));
    STORED.forEach((command, i) => void this.descending.set(command, fields[3 + i] === "true"));
  }

  write(): string {
    const directions = STORED.map((command) => this.descending.get(command));
    return [this.positions, this.instruments, this.lastChosen, ...directions].join(":");
  }

  /** Orders a list that was built anew. */
  apply(items: readonly Item[]): Item[] {
    if (this.instruments === NONE) this.instruments = MENU.instruments_by_name;
    if (this.positions === NONE) this.positions = MENU.positions_by_deal;
    if (this.lastChosen === NONE) this.lastChosen = MENU.instruments_by_name;
    this.sortPositions(items);
    return this.sortInstruments(items);
  }

  sortInstruments(items: readonly Item[]): Item[] {
    const key = instrumentKeys[this.instruments];
    return key ? sorted(items, key, this.isDescending(this.instruments)) : [...items];
  }

  sortPositions(items: readonly Item[]): void {
    const key = positionKeys[this.positions];
    if (!key) return;
    for (const item of items) {
      item.positions = sorted(item.positions, key, this.isDescending(this.positions));
      item.version++;
    }
  }

  /** The sort in force turns round. Another begins as it was left, but these three with the greatest first. */
  choose(command: number): void {
    const isInForce = command === this.instruments || command === this.positions;
    const beginsDescending =
      command === MENU.positions_by_deal ||
      command === MENU.positions_by_volume ||
      command === MENU.positions_by_profit_loss;
    if (isInForce) this.descending.set(command, !this.isDescending(command));
    else if (beginsDescending) this.descending.set(command, true);

    if (command in instrumentKeys) this.instruments = command;
    else this.positions = command;
    this.lastChosen = command;
  }

  private isDescending(command: number): boolean {
    return this.descending.get(command) ?? true;
  }
}
