import { toTime } from "#/core/format";
import type { InstrumentId } from "#/core/ids";
import { _TRATE_NULL_ } from "#/core/nulls";
import type { TCurrency } from "#/protocol/model/currency";
import { type Digits, type PriceParts, quoteColor, quoteParts } from "#/trading/prices/prices";

/** A row of the quotes list: what the instrument was when the list last looked at it. */
export class Item implements Digits {
  readonly id: InstrumentId;
  readonly name: string;
  readonly decDigCount: number;
  readonly bigDigCount: number;
  readonly smallDigCount: number;
  bid = _TRATE_NULL_;
  ask = _TRATE_NULL_;
  time = "";
  /** Of both prices. */
  color = "";
  bid_: PriceParts = ["", "", ""];
  ask_: PriceParts = ["", "", ""];

  constructor(currency: TCurrency) {
    this.id = currency.id;
    this.name = currency.name;
    this.decDigCount = currency.decDigCount;
    this.bigDigCount = currency.bigDigCount;
    this.smallDigCount = currency.smallDigCount;
    this.update(currency);
  }

  /** True when the row now shows something else. */
  update({ bid, ask, tm, tradeState, quoteState }: TCurrency): boolean {
    const time = toTime(tm, true);
    const color = quoteColor(tradeState, quoteState);
    const changed = bid !== this.bid || ask !== this.ask || time !== this.time || color !== this.color;
    if (bid !== this.bid) this.bid_ = quoteParts(bid, this);
    if (ask !== this.ask) this.ask_ = quoteParts(ask, this);
    Object.assign(this, { bid, ask, time, color });
    return changed;
  }
}
