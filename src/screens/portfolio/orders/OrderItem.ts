import { TOrdSubtype, TOrdType } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { intIs_NL } from "#/core/nulls";
import type { TCurrency } from "#/protocol/model/currency";
import type { TOrder } from "#/protocol/model/positions";
import type { StorageView } from "#/protocol/model/storageView";
import { type Digits, quoteColor } from "#/trading/prices/prices";

/** The card of an order with those attached to it, or of a leg that has outlived its main order. */
export class Item implements Digits {
  readonly idCurrency: InstrumentId;
  readonly name: string;
  readonly decDigCount: number;
  readonly bigDigCount: number;
  readonly smallDigCount: number;
  bid: number;
  ask: number;
  /** Of both prices. */
  color: string;
  /** Its main order has gone: the leg stands among the attached ones. */
  readonly isDetached: boolean;
  /** The attached orders; what is not there is not valid. */
  readonly ref1: TOrder;
  readonly ref2: TOrder;
  /** The card is drawn again when it has grown. */
  version = 0;

  constructor(
    readonly order: TOrder,
    storage: StorageView,
  ) {
    const currency = storage.getCurrency(order.idCurrency);
    this.idCurrency = currency.id;
    this.name = currency.name;
    this.decDigCount = currency.decDigCount;
    this.bigDigCount = currency.bigDigCount;
    this.smallDigCount = currency.smallDigCount;
    this.bid = currency.bid;
    this.ask = currency.ask;
    this.color = quoteColor(currency.tradeState, currency.quoteState);

    const [first, second] = [order.idRefOrder1, order.idRefOrder2].map((id) => storage.getOrder(id.get()));
    this.isDetached = order.subType === TOrdSubtype.osbtSecond && !first.valid();
    if (this.isDetached) [this.ref1, this.ref2] = [order, second];
    else [this.ref1, this.ref2] = first.valid() ? [first, second] : [second, first];
  }

  /** The stop loss that trails, or will. */
  get trailing(): TOrder | undefined {
    if (this.order.type !== TOrdType.otPending) return undefined;
    return [this.ref1, this.ref2].find((leg) => leg.valid() && leg.stop && !intIs_NL(leg.tsDistance));
  }

  /** Takes the instrument's present prices; true when the card now shows something else. */
  update({ bid, ask, tradeState, quoteState }: TCurrency): boolean {
    const color = quoteColor(tradeState, quoteState);
    if (bid === this.bid && ask === this.ask && color === this.color) return false;
    Object.assign(this, { bid, ask, color });
    this.version++;
    return true;
  }
}
