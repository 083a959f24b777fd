import type { Kernel } from "#/connection/Kernel";
import { TOrdDuration } from "#/core/enums";
import { fromRate, sprintf } from "#/core/format";
import type { OperId } from "#/core/ids";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import { pow01i, round } from "#/core/numbers";
import { loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";
import type { TOrder } from "#/protocol/model/positions";
import { focusEnum } from "#/trading/exits/ExitFields";
import { type ExitCheck, minDistanceOf } from "#/trading/exits/exitRules";
import type { Quote } from "#/trading/prices/prices";
import type { Leg, LegHost } from "./Leg";

/** The dialog that shows a form and sends its request. */
export interface OrderHost {
  readonly kernel: Kernel;
  readonly currency: TCurrency;
  /** The market as it is shown. */
  readonly quote: Quote;
  readonly processing: boolean;
  redraw(): void;
}

/** What the user can enter, by name: who holds it, and its fields as they are now. */
export type Entries = Record<string, readonly [holder: object, fields: object]>;

const textOf = (fields: object): string => Object.values(fields).join();

/** What the user enters for one kind of order, and the request that it makes. */
export abstract class OrderForm implements LegHost {
  isEditing = false;
  /** The user has changed something. */
  modified = false;
  focus = focusEnum.nothing;
  duration: TOrdDuration;
  /**
   * As a price difference, and as it was when the instrument was loaded. The server changes it at any time,
   * which would move every stop that is given in pips.
   */
  protected spread = 0;
  /** As the order has filled them. */
  private filled: Entries = {};
  /** The fields that the user has changed. */
  private readonly entered = new Map<string, object>();

  constructor(protected readonly dialog: OrderHost) {
    const { duration } = dialog.kernel;
    this.duration = intIs_NL(duration) ? TOrdDuration.odGTC : duration;
    this.takeSpread();
  }

  protected get entries(): Entries {
    return { duration: [this, { duration: this.duration }] };
  }

  /** Takes the entries from an order and those that belong to it, of which some may have gone since the last time. */
  protected abstract fill(order: TOrder, linked: readonly TOrder[]): void;
  /** Sets the entries that depend on the instrument: another one, or the same one after its subscription. */
  protected abstract loaded(isOther: boolean): void;
  /** The price that a leg has to keep its distance from; NaN or the null marker when there is none. */
  protected abstract reference(leg: Leg): number;
  /** Shows the first problem, if there is one. */
  abstract checkInput(): boolean;
  abstract request(): OperId;

  get kernel(): Kernel {
    return this.dialog.kernel;
  }

  get currency(): TCurrency {
    return this.dialog.currency;
  }

  get processing(): boolean {
    return this.dialog.processing;
  }

  redraw(): void {
    this.dialog.redraw();
  }

  /**
   * Runs again when the order has changed; what the user has entered stays.
   * Orders go on naming those that have gone: only what the account holds counts.
   */
  edit(order: TOrder): void {
    if (this.isEditing) this.noteEntered();
    const links = [order.idRefOrder1, order.idRefOrder2];
    const linked = links.map((id) => this.kernel.storage.getOrder(id.get())).filter((each) => each.valid());
    this.isEditing = true;
    this.duration = order.duration;
    this.fill(order, linked);
    this.filled = this.entries;
    for (const [name, [holder]] of Object.entries(this.filled)) Object.assign(holder, this.entered.get(name));
  }

  private noteEntered(): void {
    for (const [name, [, fields]] of Object.entries(this.entries)) {
      const isChanged = textOf(fields) !== textOf(this.filled[name][1]);
      if (isChanged || this.entered.has(name)) this.entered.set(name, fields);
    }
  }

  load(isOther: boolean): void {
    this.takeSpread();
    this.loaded(isOther);
  }

  private takeSpread(): void {
    const { spread } = this.currency;
    this.spread = intIs_NL(spread) ? 0 : spread * this.pip;
  }

  get pip(): number {
    return pow01i(this.currency.decDigCount);
  }

  /** The least distance of an order, as a price difference. */
  protected get mod(): number {
    return minDistanceOf(this.currency) * this.pip;
  }

  /** The nearest price at which a leg is a limit order. */
  protected offMarket({ isBuy }: Leg): number {
    const { bid, ask } = this.dialog.quote;
    return isBuy ? ask - this.mod : bid + this.mod;
  }

  /** The side of the market that a leg is filled at. */
  protected marketOf({ isBuy }: Leg): number {
    const { bid, ask } = this.dialog.quote;
    return isBuy ? ask : bid;
  }

  /** Where a leg's price should not lie. One that does is only marked: the server decides. */
  band(leg: Leg): ExitCheck | undefined {
    const reference = this.reference(leg);
    if (Number.isNaN(reference) || rateIs_NL(reference)) return undefined;
    const { decDigCount } = this.currency;
    const [low, high] = [-this.mod, this.mod].map((distance) => round(reference + distance, decDigCount));
    const bounds = [low, high].map((bound) => fromRate(bound, decDigCount, false));
    return {
      hint: sprintf(loadString("IDS_MUST_BE_LESS_OR_MORE"), ...bounds),
      error: this.isInBand(leg.price.value, low, high),
    };
  }

  protected isInBand(price: number, low: number, high: number): boolean {
    return price > low && price < high;
  }

  change(apply: () => void, focus = focusEnum.nothing): void {
    if (this.processing) return;
    apply();
    this.modified = true;
    this.setFocus(focus);
  }

  setFocus(focus = focusEnum.nothing): void {
    this.focus = focus;
    this.redraw();
  }

  /** Also for a press on the side that is chosen already. The price stays. */
  changeDirection(leg: Leg, buy: boolean): void {
    this.change(() => {
      leg.isBuy = buy;
      this.sideChanged();
    });
  }

  protected sideChanged(): void {}

  protected get isGTC(): boolean {
    return this.duration === TOrdDuration.odGTC;
  }

  /** What every request begins with. */
  protected get common() {
    return { currency: this.currency.id, duration: this.duration };
  }
}
