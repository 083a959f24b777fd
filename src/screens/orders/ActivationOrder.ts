import { DDV_IsRateValid } from "#/core/checks";
import { toActivationOrderDescription } from "#/core/descriptions";
import { Int64, type OperId, type OrderId } from "#/core/ids";
import { round } from "#/core/numbers";
import { loadString } from "#/core/strings";
import type { TOrder } from "#/protocol/model/positions";
import { focusEnum } from "#/trading/exits/ExitFields";
import { Leg, legNames } from "./Leg";
import { type Entries, OrderForm } from "./OrderForm";
import { PriceEntry } from "./PriceEntry";

/** An order that the change adds goes without the limit flag: as in a new activation, the server finds its kind. */
const changeOf = ({ changed }: Leg) => ({ ...changed, limit: changed.limit && changed.order.valid() });

/** One or two orders that the server places when the bid reaches the activation price. */
export class ActivationOrder extends OrderForm {
  readonly mainPrice = new PriceEntry(this, focusEnum.nothing);
  readonly first = new Leg(this, legNames.first);
  readonly second = new Leg(this, legNames.second);
  isOrder2 = false;
  /** Is sent as it stands, also without order 2. */
  isOCO = false;
  /** False once the activation has fired: only its orders can still be changed. */
  activationOrderValid = true;
  /** The null id for a new activation and for one that has fired. */
  private readonly activationOrderID: OrderId = new Int64();

  protected override get entries(): Entries {
    const { mainPrice, first, second, isOrder2, isOCO } = this;
    return {
      ...super.entries,
      ...first.entries,
      ...second.entries,
      mainPrice: [mainPrice, { text: mainPrice.text }],
      isOrder2: [this, { isOrder2 }],
      isOCO: [this, { isOCO }],
    };
  }

  protected fill({ idOrder, priceABS }: TOrder, [first, second]: readonly TOrder[]): void {
    this.activationOrderValid = idOrder.valid() && !idOrder.isEmpty();
    if (this.activationOrderValid) this.activationOrderID.copy(idOrder);
    this.mainPrice.set(priceABS);
    if (!first) return;
    this.first.fill(first);
    if (second) {
      this.second.fill(second);
    } else {
      this.second.id = new Int64();
      this.second.price.text = "";
    }
    this.duration = (second ?? first).duration;
    this.isOrder2 = second !== undefined;
    this.isOCO = first.idRefOrder2.valid();
  }

  protected loaded(isOther: boolean): void {
    if (!isOther) return;
    this.mainPrice.set(this.dialog.quote.ask);
    for (const leg of [this.first, this.second]) {
      leg.resetVolume();
      leg.price.set(this.reference(leg) - this.mod);
    }
    if (!this.isOrder2) this.second.price.text = "";
  }

  /** The market as it will be when the activation fires. */
  protected reference({ isBuy }: Leg): number {
    return this.mainPrice.value + (isBuy ? this.spread : 0);
  }

  /** An empty price is marked too. */
  protected override isInBand(price: number, low: number, high: number): boolean {
    return Number.isNaN(price) || super.isInBand(price, low, high);
  }

  toggleOrder2(): void {
    if (!this.activationOrderValid) return;
    this.change(() => {
      const { second, mod } = this;
      this.isOrder2 = !this.isOrder2;
      second.isLockEnabled = this.kernel.use_lock;
      second.price.set(this.isOrder2 ? this.reference(second) + (second.isBuy ? -mod : mod) : Number.NaN);
    });
  }

  toggleOCO(): void {
    this.change(() => {
      this.isOCO = !this.isOCO;
    });
  }

  checkInput(): boolean {
    return (
      (!this.activationOrderValid ||
        DDV_IsRateValid(this.mainPrice.text, loadString("IDS_MAIN_ORDER_PRICE"))) &&
      this.first.check() &&
      (!this.isOrder2 || this.second.check())
    );
  }

  request(): OperId {
    const { first, second, isOrder2, isOCO } = this;
    const { name, decDigCount, bid } = this.currency;
    const price = this.mainPrice.value;
    const description = toActivationOrderDescription(
      name,
      decDigCount,
      price,
      true,
      ...first.described,
      isOrder2,
      ...second.described,
      this.isGTC,
      isOCO,
    );
    const group = { ...this.common, oco: isOCO, description };
    // As a sell it follows the bid; the limit flag says that the bid has to rise.
    const activation = { price, buy: false, limit: price > round(bid, decDigCount) };
    if (!this.isEditing) {
      return this.kernel.requestActivationOrder({
        ...group,
        activation,
        first: first.terms,
        second: isOrder2 ? second.terms : undefined,
      });
    }
    return this.kernel.changeActivationOrder({
      ...group,
      activation: { ...activation, order: this.activationOrderID },
      first: changeOf(first),
      second: isOrder2 ? changeOf(second) : undefined,
      deletedSecond: second.id,
    });
  }
}
