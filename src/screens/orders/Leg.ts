import type { Kernel } from "#/connection/Kernel";
import { DDV_IsRateValid, DDV_IsVolumeValid } from "#/core/checks";
import { fromVolume } from "#/core/format";
import { Int64, type OrderId } from "#/core/ids";
import { round } from "#/core/numbers";
import { loadString } from "#/core/strings";
import type { TOrder } from "#/protocol/model/positions";
import { focusEnum } from "#/trading/exits/ExitFields";
import type { Entries } from "./OrderForm";
import { type EntryHost, PriceEntry } from "./PriceEntry";

/** The keys of a leg's labels, and of the longer names that a message calls its fields by. */
export const legNames = {
  only: {
    focus: focusEnum.price,
    number: "",
    volume: "IDS_VOLUME",
    price: "IDS_PRICE",
    lock: "IDS_LOCK",
    volumeField: "IDS_VOLUME",
    priceField: "IDS_PRICE",
  },
  first: {
    focus: focusEnum.price,
    number: " 1",
    volume: "IDS_VOLUME1",
    price: "IDS_PRICE1",
    lock: "IDS_LOCK1",
    volumeField: "IDS_FIRST_ORDER_VOLUME",
    priceField: "IDS_FIRST_ORDER_PRICE",
  },
  second: {
    focus: focusEnum.price2,
    number: " 2",
    volume: "IDS_VOLUME2",
    price: "IDS_PRICE2",
    lock: "IDS_LOCK2",
    volumeField: "IDS_SECOND_ORDER_VOLUME",
    priceField: "IDS_SECOND_ORDER_PRICE",
  },
};

export interface LegHost extends EntryHost {
  readonly kernel: Kernel;
}

/** One order of a form: side, volume, price and lock. */
export class Leg {
  /** The null id: there is no such order yet. */
  id: OrderId = new Int64();
  isBuy = true;
  volume = "";
  readonly price: PriceEntry;
  isLock: boolean;
  isLockEnabled: boolean;

  constructor(
    private readonly form: LegHost,
    readonly names: typeof legNames.only,
  ) {
    this.price = new PriceEntry(form, names.focus);
    this.isLock = form.kernel.lock;
    this.isLockEnabled = form.kernel.use_lock;
    this.resetVolume();
  }

  resetVolume(): void {
    this.volume = fromVolume(this.form.kernel.volume_start, false);
  }

  fill(order: TOrder): void {
    this.id.copy(order.idOrder);
    this.isBuy = order.buy;
    this.volume = fromVolume(order.vol1ABS, false);
    this.price.set(order.priceABS);
    this.isLock = order.lock;
    this.isLockEnabled = order.lock || this.form.kernel.use_lock;
  }

  /** They belong to the order and not to the leg, which may come to hold another one. */
  get entries(): Entries {
    const { isBuy, volume, price, isLock } = this;
    const order = this.id.get();
    return {
      [`side ${order}`]: [this, { isBuy }],
      [`volume ${order}`]: [this, { volume }],
      [`price ${order}`]: [price, { text: price.text }],
      [`lock ${order}`]: [this, { isLock }],
    };
  }

  onVolumeInput(volume: string): void {
    this.form.change(() => {
      this.volume = volume;
    });
  }

  toggleLock(): void {
    if (!this.isLockEnabled) return;
    this.form.change(() => {
      this.isLock = !this.isLock;
    });
  }

  /** Shows the first problem, if there is one. */
  check(): boolean {
    const { priceField, volumeField } = this.names;
    return (
      DDV_IsRateValid(this.price.text, loadString(priceField)) &&
      DDV_IsVolumeValid(this.volume, loadString(volumeField))
    );
  }

  /** The order as of now: one that waits for a better price than the market's is a limit, any other a stop. */
  get terms() {
    const { bid, ask, decDigCount } = this.form.currency;
    const { isBuy: buy, isLock: lock } = this;
    const price = this.price.value;
    // Quotes travel with fewer digits than a typed number has: unrounded, the two would never be equal.
    const limit = buy ? price < round(ask, decDigCount) : price > round(bid, decDigCount);
    return { price, volume: Number(this.volume), buy, limit, lock };
  }

  /** For the change of a group. */
  get changed() {
    return { ...this.terms, order: this.id };
  }

  /** In the order in which descriptions take it. */
  get described(): [buy: boolean, limit: boolean, lock: boolean, volume: number, price: number] {
    const { buy, limit, lock, volume, price } = this.terms;
    return [buy, limit, lock, volume, price];
  }
}
