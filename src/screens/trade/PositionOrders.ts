import type { PositionProps } from "#/app/kit/root";
import { toPositionOrderDescription } from "#/core/descriptions";
import type { AppEvent } from "#/core/events";
import type { OperId } from "#/core/ids";
import { ExitFields, positionExits } from "#/trading/exits/ExitFields";
import { type ExitTerms, exitTerms } from "#/trading/exits/exitRules";
import { PositionDialog } from "./PositionDialog";

/** Sets, changes and removes the stop loss, the take profit and the trailing stop of an open position. */
export class PositionOrders extends PositionDialog {
  readonly exits = new ExitFields(this, this.kernel, positionExits);

  /** Rows whose order the account has not told yet. */
  private readonly awaited = new Set([this.exits.stopLoss, this.exits.takeProfit]);

  constructor(owner: PositionProps) {
    super(owner);
    this.followOrders();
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

  /**
   * The request sets all three rows. What the user has not touched follows the position's orders,
   * or a stop that has trailed meanwhile would be sent back to where it was.
   */
  private followOrders(): void {
    if (this.processing || !this.isOpen) return;
    const { storage } = this.kernel;
    const { stopLoss, takeProfit, trailing } = this.exits;
    const before = this.shownRows;
    const { position } = this;
    for (const row of [stopLoss, takeProfit]) {
      const id = row === stopLoss ? position.idOrder_StopLoss : position.idOrder_TakeProfit;
      const exists = id.valid() && !id.isEmpty();
      if (exists && !storage.orders.has(id.get()) && !storage.orders_complete) continue;
      // Switching a row off says nothing about an order that the user had not seen yet.
      if (this.awaited.delete(row))
        for (const each of row === stopLoss ? [row, trailing] : [row]) each.touched &&= each.on;
      const { priceABS, tsDistance } = storage.getOrder(id.get());
      if (row === stopLoss && !trailing.touched) trailing.show(tsDistance);
      if (row.touched) continue;
      if (!row.on && storage.orders.has(id.get())) row.inPips = false;
      // A trailing stop that does not trail yet has no price.
      row.show(priceABS);
    }
    if (this.shownRows !== before) this.redraw();
  }

  private get shownRows(): string {
    return [this.isLoading, ...this.exits.rows.flatMap(({ on, text }) => [on, text])].join();
  }

  protected override refresh(): void {
    super.refresh();
    this.followOrders();
  }

  protected override onEvent(event: AppEvent): boolean {
    this.followOrders();
    return super.onEvent(event);
  }

  protected onResult({ error, text1: success, text2: reason }: AppEvent): boolean {
    if (error === 0) {
      this.owner.cancel();
      this.owner.root.showOrderSuccess(success);
    } else {
      this.fail("IDS_CHANGE_ORDER_ERROR", reason, "IDS_POSITION");
    }
    return true;
  }

  commit(): void {
    this.followOrders();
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
