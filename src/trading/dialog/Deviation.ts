import { DEVIATION_VALUE_NONE } from "#/core/enums";
import { fromNumber } from "#/core/format";
import { _LONG_NULL_ } from "#/core/nulls";
import { loadString } from "#/core/strings";

const ANY = _LONG_NULL_;

/**
 * How many points the price may move until the broker deals: any, none (0), or a number.
 * An emptied field is refused by a deal ("deal") and means none to a close ("close").
 */
export class Deviation {
  /** What was typed; the field shows `text`. */
  private typed: string;

  constructor(
    public value: number,
    private readonly use: "deal" | "close",
  ) {
    this.typed = fromNumber(value);
  }

  get text(): string {
    if (this.value === ANY) return loadString("IDS_ANY");
    if (this.value < 0) return "";
    return this.value === 0 ? loadString("IDS_DEVIATION_NONE") : this.typed;
  }

  get isEmpty(): boolean {
    return this.value < 0;
  }

  /** The flag and the number that a request carries. */
  get request(): { byAnyPrice: boolean; deviation: number } {
    return { byAnyPrice: this.value !== 0, deviation: this.value === ANY ? 0 : this.value };
  }

  set(value: number): void {
    this.value = Math.min(value, ANY);
    this.typed = fromNumber(this.value);
  }

  type(text: string): void {
    if (text === loadString("IDS_ANY")) return;
    const digits = text.replace(/\D/g, "");
    if (digits !== "") this.set(Number(digits));
    else this.set(this.use === "close" ? 0 : DEVIATION_VALUE_NONE);
  }

  /** Any, 0, 1, 2 and so on. */
  step(direction: 1 | -1): void {
    const unset = this.value === ANY || this.value < 0;
    if (direction > 0) this.set(unset ? 0 : this.value + 1);
    else this.set(unset || this.value === 0 ? ANY : this.value - 1);
  }
}
