import { isDeviation } from "#/core/checks";
import { messageBox } from "#/core/dialogs";
import { DEVIATION_VALUE_NONE } from "#/core/enums";
import { _LONG_NULL_, INTEGER_MAX } from "#/core/nulls";
import { readInteger } from "#/core/numbers";
import { loadString } from "#/core/strings";

const ANY = _LONG_NULL_;

/** How many points the price may move until the broker deals: any, none (0), or a number. */
export class Deviation {
  /** As its field takes and gives it. */
  number = "";

  constructor(value: number) {
    this.set(value);
  }

  get value(): number {
    const number = readInteger(this.number);
    return Number.isNaN(number) ? DEVIATION_VALUE_NONE : number;
  }

  /** As it is shown. */
  get text(): string {
    const { value, number } = this;
    if (value === ANY) return loadString("IDS_ANY");
    return value === 0 ? loadString("IDS_DEVIATION_NONE") : number;
  }

  /** The flag and the number that a request carries. */
  get request(): { byAnyPrice: boolean; deviation: number } {
    const { value } = this;
    return { byAnyPrice: value !== 0, deviation: value === ANY ? 0 : value };
  }

  set(value: number): void {
    this.number = value < 0 ? "" : String(value);
  }

  /** Any, 0, 1, 2 and so on. A held button stops at 0: nobody means to run on to any price. */
  step(direction: 1 | -1, isHeld = false): void {
    const { value } = this;
    const unset = value === ANY || value < 0;
    if (direction > 0) this.set(unset ? 0 : Math.min(value + 1, INTEGER_MAX));
    else if (unset || (value === 0 && !isHeld)) this.set(ANY);
    else this.set(Math.max(value - 1, 0));
  }

  /** Says so when there is none. */
  check(): boolean {
    if (isDeviation(this.value)) return true;
    messageBox(`${loadString("IDS_DEVIATION_PIPS")}:${loadString("IDS_FIELD_HAS_BAD_FORMAT_")}`);
    return false;
  }
}
