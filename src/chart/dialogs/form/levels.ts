/*
 * Turns a map from ratio to flag into editable rows of percentages, and back. `LevelsEditor`
 * copies the owner's map into rows when it is made, and its methods change that copy and redraw.
 * The owner gets a new map from `commit`, and only if each row passes its check.
 */
import { Screen } from "#/app/kit/Screen";
import type { Levels } from "#/chart/objects/levels";
import { fromRate, fromRateNoBlanks } from "#/core/format";
import { trimAll } from "#/core/numbers";
import { loadString } from "#/core/strings";
import { checkedNumber, numberText } from "./typedNumbers";

/** Of a percentage. */
const DECIMALS = 2;

/** Those that are on, in percent. */
export const toLevels = (levels: Levels, grouped: boolean): string =>
  [...levels]
    .filter(([, flag]) => flag !== 0)
    .map(([ratio]) => fromRate(ratio * 100, DECIMALS, grouped))
    .join("; ");

export interface LevelsProps {
  readonly levels: Levels;
  /** Neither closes the editor: the owner does. */
  commit(levels: Levels): void;
  cancel(): void;
}

export interface LevelRow {
  readonly id: number;
  /** In percent. */
  text: string;
  active: boolean;
}

type Level = { ratio: number; active: boolean };

/**
 * Active levels come first, then the smaller ratio: 0.5 on, 0.236 off and 0.382 on become 0.382,
 * 0.5, 0.236. Equal flags differ by 0, which lets `||` go on to the ratio.
 */
const levelOrder = (a: Level, b: Level) => Number(b.active) - Number(a.active) || a.ratio - b.ratio;

/** Rows keep their places while they are edited; they are put in order at the opening and at OK. */
export class LevelsEditor extends Screen<LevelsProps> {
  rows: LevelRow[] = [...this.owner.levels]
    .map(([ratio, flag]) => ({ ratio, active: flag !== 0 }))
    .sort(levelOrder)
    .map(({ ratio, active }, index) => ({
      id: index + 1,
      text: fromRateNoBlanks(ratio * 100, DECIMALS),
      active,
    }));

  /**
   * Counts places, not ids: once the first row is deleted, the row with id 2 is named 1.
   */
  nameOf(row: LevelRow): string {
    return `${loadString("IDS_LEVELS")} ${this.rows.indexOf(row) + 1}`;
  }

  changeActive(row: LevelRow): void {
    row.active = !row.active;
    this.redraw();
  }

  editLevel(row: LevelRow, typed: string): void {
    row.text = numberText(typed);
    this.redraw();
  }

  deleteLevel(row: LevelRow): void {
    this.rows = this.rows.filter((other) => other !== row);
    this.redraw();
  }

  addLevel(): void {
    // Rows are added at the end alone, so the last id is the largest and the next number is free;
    // an empty list starts again at 1.
    this.rows.push({ id: (this.rows.at(-1)?.id ?? 0) + 1, text: "100.00", active: true });
    this.redraw();
  }

  commit(): void {
    const levels: Level[] = [];
    for (const row of this.rows) {
      // An emptied text counts as 0. A refused one ends the commit with nothing handed over.
      const percent = checkedNumber("price", trimAll(row.text) || "0", this.nameOf(row));
      if (percent === undefined) return;
      // 23.6 / 100 is a hair more than 0.236.
      levels.push({ ratio: Number((percent / 100).toPrecision(15)), active: row.active });
    }
    // A map keeps the order of insertion, so this sort decides the order of the levels; equal
    // ratios fold into one entry.
    this.owner.commit(new Map(levels.sort(levelOrder).map(({ ratio, active }) => [ratio, Number(active)])));
  }
}
