import type { ModelBar } from "#/chart/view/model/bars";
import { CTTime } from "#/core/time";
import { ValueCache } from "./ValueCache";

/** The price series: the account model's bars, the forming one at index 0. It has no values of its own. */
export class BarChart extends ValueCache {
  /** Asked at every query, because each history comes in a new list. */
  constructor(readonly getBars: () => readonly ModelBar[]) {
    super();
  }

  getFirstIndex(): number {
    return 0;
  }

  getLastIndex(): number {
    return this.getBars().length - 1;
  }

  /** The null time where there is no such bar. */
  getBarTime(index: number): CTTime {
    return new CTTime(this.getBars()[index]?.time);
  }
}
