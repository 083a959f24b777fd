import type { PositionProps } from "#/app/kit/root";
import { toPositionOrderDescription } from "#/core/descriptions";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromNumber, fromRate, sprintf } from "#/core/format";
import type { OperId } from "#/core/ids";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TOrder } from "#/protocol/model/positions";
import { ClosingPrice, isBuy } from "#/trading/closing";
import { ExitFields, type PriceExit, positionExits } from "#/trading/ExitFields";
import { type ExitTerms, exitTerms } from "#/trading/exitRules";
import { TradeDialog } from "#/trading/TradeDialog";
import { failureText } from "#/trading/texts";

/** Sets, changes and removes the stop loss, the take profit and the trailing stop of an open position. */
export class PositionOrders extends TradeDialog<PositionProps> {
  readonly currency = this.kernel.getCurrency(this.owner.currency);
  readonly position = this.currency.getPosition(this.owner.position);
  readonly isBuy = isBuy(this.position);
  readonly closing = new ClosingPrice(this.currency, this.isBuy);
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

  override shown(): void {
    super.shown();
    // It was closed while the menu that led here was open.
    if (!this.position.valid()) this.owner.cancel();
  }

  exitTerms(): ExitTerms {
    return exitTerms(this.currency, this.closing.price, !this.isBuy);
  }

  private takeOrders(): void {
    const { orders } = this.kernel.storage;
    for (const row of this.awaited) {
      const id = row.kind === "stopLoss" ? this.position.idOrder_StopLoss : this.position.idOrder_TakeProfit;
      const order = orders.get(id.get());
      if (!order && id.valid() && !id.isEmpty()) continue;
      this.awaited.delete(row);
      if (order) this.showOrder(row, order);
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

  protected refresh(): void {
    if (this.closing.refresh()) this.redraw();
  }

  protected onEvent(event: AppEvent): boolean {
    if (this.isLoading) this.awaitOrders(event);
    switch (event.code) {
      case ClOperType.eQuote:
        if (event.objectId === this.currency.id && !this.processing) this.refresh();
        return false;
      case ClOperType.eMakeOrder:
        return this.takeResult(event);
      default:
        return false;
    }
  }

  private awaitOrders({ code }: AppEvent): void {
    this.takeOrders();
    // The list is complete: what it does not hold does not exist.
    if (code === ClOperType.eOrders) this.awaited.clear();
    if (!this.isLoading) this.redraw();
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
    if (this.isLoading || !this.closing.enabled || !this.position.valid()) return;
    if (this.exits.check()) this.send(() => this.requestOrders());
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
