/*
 * Holds two legs of equal standing in one form and sends them as a pair. When an order is edited
 * it fills the first leg and its partner the second, and both share the form's one duration. A
 * request takes both legs' terms, with the order ids added when an existing pair is changed.
 */
import { toOcoOrderDescription } from "#/core/descriptions";
import { isTradeEnabled } from "#/core/enums";
import type { OperId } from "#/core/ids";
import { TOrder } from "#/protocol/model/positions";
import { Leg, legNames } from "./Leg";
import { type Entries, OrderForm } from "./OrderForm";

/** Two orders, of which the one that is filled cancels the other. */
export class OcoOrder extends OrderForm {
  readonly first = new Leg(this, legNames.first);
  readonly second = new Leg(this, legNames.second);

  protected override get entries(): Entries {
    return { ...super.entries, ...this.first.entries, ...this.second.entries };
  }

  /** A partner that has gone leaves an empty leg, which the change sets anew. */
  protected fill(order: TOrder, [partner]: readonly TOrder[]): void {
    this.first.fill(order);
    this.second.fill(partner ?? new TOrder());
    // The form has already taken the first order's duration; the partner's, if there is one,
    // replaces it.
    if (partner) this.duration = partner.duration;
  }

  protected loaded(isOther: boolean): void {
    if (!isOther) return;
    for (const leg of [this.first, this.second]) {
      leg.resetVolume();
      // The price must come before the side: a leg that was a sell is still priced from the bid
      // plus the least distance, and only then becomes a buy.
      leg.price.set(this.offMarket(leg));
      leg.isBuy = true;
    }
  }

  protected reference(leg: Leg): number {
    return isTradeEnabled(this.dialog.quote.tradeState) ? this.marketOf(leg) : Number.NaN;
  }

  checkInput(): boolean {
    // The second leg is looked at only once the first has passed, so one problem is shown at a
    // time.
    return this.first.check() && this.second.check();
  }

  request(): OperId {
    const { first, second } = this;
    const { name, decDigCount } = this.currency;
    const description = toOcoOrderDescription(
      name,
      decDigCount,
      ...first.described,
      ...second.described,
      this.isGTC,
    );
    const pair = { ...this.common, description };
    return this.isEditing
      ? this.kernel.changeOCOOrder({ ...pair, first: first.changed, second: second.changed })
      : this.kernel.requestOCOOrder({ ...pair, first: first.terms, second: second.terms });
  }
}
