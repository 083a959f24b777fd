import type { PositionProps } from "#/app/kit/root";
import { toPositionOrderDescription } from "#/core/descriptions";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromNumber, fromRate, sprintf } from "#/core/format";
import type { OperId } from "#/core/ids";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TOrder } from "#/protocol/model/positions";
import { ExitFields, type PriceExit, positionExits } from "#/trading/ExitFields";
import { type ExitTerms, exitTerms } from "#/trading/exitRules";
import { failureText } from "#/trading/texts";
import { PositionDialog } from "./PositionDialog";

/** Sets, changes and removes the stop loss, the take profit and the trailing stop of an open position. */
export class PositionOrders extends PositionDialog {
  readonly exits = new ExitFields(this, this.kernel, positionExits);

  /** Rows whose order the account has not told yet. */
  private readonly awaited = new Set([this.exits.stopLoss, this.exits.takeProfit]);

  constructor(owner: PositionProps) {
    super(owner);
    this.takeOrders();
  }

  /**
   * The working orders arrive some time after the positions. Until then nothing can be sent:
   * a row that is off deletes its order.
   */
  get isLoading(): boolean {
    return this.awaited.size > 0;
  }

  exitTerms(): ExitTerms {
    return exitTerms(this.currency, this.closing.price, !this.isBuy);
  }

  private takeOrders(): void {
    const { storage } = this.kernel;
    for (const row of this.awaited) {
      const id = row.kind === "stopLoss" ? this.position.idOrder_StopLoss : this.position.idOrder_TakeProfit;
      const exists = id.valid() && !id.isEmpty();
      if (exists && !storage.orders.has(id.get()) && !storage.orders_complete) continue;
      this.awaited.delete(row);
      if (exists) this.showOrder(row, storage.getOrder(id.get()));
    }
  }

  /** What the user has switched on meanwhile stays. */
  private showOrder(row: PriceExit, { priceABS, tsDistance }: TOrder): void {
    const { trailing, stopLoss } = this.exits;
    if (!row.on) {
      row.inPips = false;
      // A trailing stop that does not trail yet has no price.
      row.on = row !== stopLoss || !rateIs_NL(priceABS);
      row.text = fromRate(priceABS, this.currency.decDigCount, false);
    }
    if (row === stopLoss && !trailing.on && !intIs_NL(tsDistance)) {
      trailing.on = true;
      trailing.text = fromNumber(tsDistance);
    }
  }

  protected override onEvent(event: AppEvent): boolean {
    if (this.isLoading) {
      this.takeOrders();
      if (!this.isLoading) this.redraw();
    }
    return event.code === ClOperType.eMakeOrder ? this.takeResult(event) : super.onEvent(event);
  }

  private takeResult({ error, text1: success, text2: reason }: AppEvent): boolean {
    const { root, cancel } = this.owner;
    if (error === 0) {
      cancel();
      root.showOrderSuccess(success);
      return true;
    }
    this.unblock();
    const failure = sprintf(loadString("IDS_CHANGE_ORDER_ERROR"), loadString("IDS_POSITION"));
    root.showError(failureText(failure, reason));
    return true;
  }

  commit(): void {
    if (this.isLoading || !this.closing.enabled || !this.isOpen) return;
    if (this.canSend && this.exits.check()) this.send(() => this.requestOrders());
  }

  private requestOrders(): OperId {
    const { currency, position } = this;
    const exits = this.exits.values;
    return this.kernel.changePositionOrders({
      currency: currency.id,
      deal: position.idDeal,
      ...exits,
      description: toPositionOrderDescription(
        currency.name,
        currency.decDigCount,
        position.idDeal.get(),
        exits.stopLoss,
        exits.takeProfit,
        exits.tsDistance,
      ),
    });
  }
}
