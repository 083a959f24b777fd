import { fromRate, toRate } from "#/core/format";
import type { TCurrency } from "#/protocol/model/currency";
import type { focusEnum } from "#/trading/exits/ExitFields";

/** The form that holds an entry. */
export interface EntryHost {
  readonly currency: TCurrency;
  /** Makes a change of the user's, unless a request is under way. The focus names the input whose hint then shows. */
  change(apply: () => void, focus?: focusEnum): void;
}

/** A price as it stands in its field. */
export class PriceEntry {
  text = "";

  constructor(
    private readonly form: EntryHost,
    readonly focus: focusEnum,
  ) {}

  /** NaN while the field is empty. */
  get value(): number {
    return toRate(this.text);
  }

  /** NaN and the null marker empty the field. */
  set(price: number): void {
    this.text = Number.isNaN(price)
      ? ""
      : fromRate(Math.max(price, 0), this.form.currency.decDigCount, false);
  }

  /** What was typed, as the field hands it on. */
  edit(price: string): void {
    this.form.change(() => {
      this.text = price;
    }, this.focus);
  }
}
