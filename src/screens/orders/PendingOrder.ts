/*
 * Combines one leg with its exits, which are counted from the leg's price. Editing spreads an
 * order and its linked orders over the leg and the exit rows, and remembers the linked ids. The
 * request puts them together again: a new order sends the leg's terms and the exit values, while a
 * change also says which linked orders to keep or delete.
 */
import { DDV_IsRateValid, DDV_IsVolumeValid, isFieldFilled } from "#/core/checks";
import { toPendingOrderDescription } from "#/core/descriptions";
import { isTradeStarted } from "#/core/enums";
import { Int64, type OperId, type OrderId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { TOrder } from "#/protocol/model/positions";
import { ExitFields, type ExitHost, orderExits } from "#/trading/exits/ExitFields";
import { type ExitTerms, exitTerms } from "#/trading/exits/exitRules";
import { Leg, legNames } from "./Leg";
import { type Entries, OrderForm } from "./OrderForm";

/** One order, with the stop loss, take profit and trailing stop of the position that it will open. */
export class PendingOrder extends OrderForm implements ExitHost {
  readonly leg = new Leg(this, legNames.only);
  readonly exits = new ExitFields(this, this.kernel, orderExits);
  /**
   * Set anew by fill, and null where there was no such order; the request needs them to tell a
   * deletion from a row that was off from the start.
   */
  private readonly stopLossOrderID: OrderId = new Int64();
  private readonly takeProfitOrderID: OrderId = new Int64();

  /** The position would close at the other side of the order's price. */
  exitTerms(): ExitTerms {
    // With a spread of 0.00020 a sell at 1.09000 would close at 1.09020, and a buy at 1.08980. An
    // empty price makes this NaN.
    const { price, isBuy } = this.leg;
    return exitTerms(this.currency, price.value + (isBuy ? -this.spread : this.spread), !isBuy);
  }

  /**
   * Unlike change, this leaves the form's focus as it is.
   */
  exitsChanged(): void {
    this.modified = true;
    this.redraw();
  }

  protected override get entries(): Entries {
    const { stopLoss, takeProfit, trailing } = this.exits;
    return {
      ...super.entries,
      ...this.leg.entries,
      stopLoss: [stopLoss, { on: stopLoss.on, text: stopLoss.text }],
      takeProfit: [takeProfit, { on: takeProfit.on, text: takeProfit.text }],
      trailing: [trailing, { on: trailing.on, text: trailing.text }],
    };
  }

  /** Without a stop loss or take profit its row is off. */
  protected fill(order: TOrder, linked: readonly TOrder[]): void {
    const { stopLoss, takeProfit, trailing } = this.exits;
    // The stop flag tells the two apart, not their place among the links. An empty order stands in
    // for a missing one, which clears the id left from an earlier fill.
    const stopLossOrder = linked.find(({ stop }) => stop) ?? new TOrder();
    const takeProfitOrder = linked.find(({ stop }) => !stop) ?? new TOrder();
    this.leg.fill(order);
    this.stopLossOrderID.copy(stopLossOrder.idOrder);
    this.takeProfitOrderID.copy(takeProfitOrder.idOrder);
    stopLoss.show(stopLossOrder.priceABS);
    takeProfit.show(takeProfitOrder.priceABS);
    // A trailing distance is stored with the stop loss order if there is one, otherwise with the
    // order itself.
    trailing.show((stopLossOrder.valid() ? stopLossOrder : order).tsDistance);
  }

  /**
   * A subscription to the same instrument also replaces a typed price and the stops; only the
   * trailing distance outlasts it.
   */
  protected loaded(isOther: boolean): void {
    this.leg.price.set(this.offMarket(this.leg));
    this.exits.toDefaults();
    if (isOther) this.exits.trailing.setDefault();
  }

  protected reference(leg: Leg): number {
    return isTradeStarted(this.dialog.quote.tradeState) ? this.marketOf(leg) : Number.NaN;
  }

  /**
   * Called after the leg has its new side, so the exits already see that one.
   */
  protected override sideChanged(): void {
    this.exits.sideChanged();
  }

  /** A price of 0 is the server's to judge. */
  checkInput(): boolean {
    // Being filled is checked before the format, so that an empty field gets its own message.
    const { volume, price } = this.leg;
    const [volumeLabel, priceLabel] = [loadString("IDS_VOLUME"), loadString("IDS_PRICE")];
    return (
      isFieldFilled(volume, volumeLabel) &&
      DDV_IsVolumeValid(volume, volumeLabel) &&
      isFieldFilled(price.text, priceLabel) &&
      (price.value === 0 || DDV_IsRateValid(price.text, priceLabel)) &&
      this.exits.check()
    );
  }

  request(): OperId {
    const { leg, exits, stopLossOrderID, takeProfitOrderID } = this;
    const { name, decDigCount } = this.currency;
    const { buy, lock, limit, volume, price } = leg.terms;
    const { stopLoss, takeProfit, tsDistance } = exits.values;
    const description = toPendingOrderDescription(
      buy,
      lock,
      limit,
      name,
      decDigCount,
      volume,
      price,
      stopLoss,
      takeProfit,
      tsDistance,
      this.isGTC,
    );
    const order = { ...this.common, ...exits.values, description };
    if (!this.isEditing) return this.kernel.requestPendingOrder({ ...order, ...leg.terms });
    // A deletion needs both an id from the last fill and a row that is now off. A row that is on
    // with a null id stands for an order to be added.
    return this.kernel.changePendingOrder({
      ...order,
      ...leg.changed,
      stopLossOrder: stopLossOrderID,
      deleteStopLoss: stopLossOrderID.valid() && !exits.stopLoss.on,
      takeProfitOrder: takeProfitOrderID,
      deleteTakeProfit: takeProfitOrderID.valid() && !exits.takeProfit.on,
    });
  }
}
