/*
 * Keeps the state of a dialog that buys or sells one instrument at the market and turns it into a
 * deal request. Quote events replace a stored quote, and the shown price, the exit terms and the
 * requested price all derive from it. The view's input handlers change side, volume and lock, then
 * commit checks everything and sends. The result either closes the dialog with a success message
 * or is passed to fail.
 */
import type { CurrencyProps } from "#/app/kit/root";
import { DDV_IsVolumeValid, isFieldFilled } from "#/core/checks";
import { toDealRequestDescription } from "#/core/descriptions";
import { ClOperType, isTradeEnabled } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromVolume } from "#/core/format";
import type { OperId } from "#/core/ids";
import { rateIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";
import { Deviation } from "#/trading/dialog/Deviation";
import { TradeDialog } from "#/trading/dialog/TradeDialog";
import { dealExits, ExitFields, focusEnum } from "#/trading/exits/ExitFields";
import { type ExitTerms, exitTerms } from "#/trading/exits/exitRules";
import { isSameQuote, type MarketText, quoteOf, quoteText } from "#/trading/prices/prices";

/** Buys or sells at the market's price. */
export class MakeDeal extends TradeDialog<CurrencyProps> {
  /**
   * Not readonly: setCurrency fetches it again when the quote subscription is reported.
   */
  currency: TCurrency = this.kernel.getCurrency(this.owner.currency);
  isBuy = true;
  volume = fromVolume(this.kernel.volume_start, false);
  isLock = this.kernel.lock;
  /** Of the last request. */
  reqPrice = 0;
  readonly deviation = new Deviation(this.kernel.deviation);

  /** The market as it is shown: it stands still while a request is under way. */
  private quote = quoteOf(this.currency);
  /**
   * Set by the first setCurrency and not cleared again, so that the full reset of the exits
   * happens once.
   */
  private reloaded = false;

  readonly exits = new ExitFields(this, this.kernel, dealExits);

  get price(): number {
    return this.isBuy ? this.quote.ask : this.quote.bid;
  }

  get market(): MarketText {
    return quoteText(this.currency, this.quote, this.price);
  }

  /** What is bought at the ask is closed at the bid. */
  exitTerms(): ExitTerms {
    // With a bid of 1.1000 and an ask of 1.1002, a buy takes its exit terms from 1.1000 with false
    // as the side, a sale from 1.1002 with true.
    const { bid, ask } = this.quote;
    return exitTerms(this.currency, this.isBuy ? bid : ask, !this.isBuy);
  }

  get locks(): boolean {
    // The user's choice counts only where the kernel allows locking; otherwise both the check box
    // and the request get false, whatever isLock holds.
    return this.kernel.use_lock && this.isLock;
  }

  protected refresh(): void {
    // An unchanged quote causes no redraw.
    if (isSameQuote(this.quote, this.currency)) return;
    this.quote = quoteOf(this.currency);
    this.redraw();
  }

  protected onEvent(event: AppEvent): boolean {
    switch (event.code) {
      case ClOperType.eQuote:
        // Skipped during a request, so that a tick does not move the price the user has just
        // confirmed.
        if (event.objectId === this.currency.id && !this.processing) this.refresh();
        return false;
      case ClOperType.eQuoteSubscribe:
        if (event.objectId === this.owner.currency) this.setCurrency();
        return false;
      default:
        return false;
    }
  }

  protected override onNewPrice(event: AppEvent): boolean {
    return this.takeOffer(event, this.isBuy, "IDS_DEAL_ERROR");
  }

  protected onResult(event: AppEvent): boolean {
    if (event.error === 0) {
      // The dialog is cancelled first; the message belongs to the root, which outlives it.
      this.owner.cancel();
      this.owner.root.showDealSuccess(event.text2.trimEnd());
      return true;
    }
    this.fail("IDS_DEAL_ERROR", event.text2);
    return true;
  }

  /** The instrument has its quotes now, which it had not when the dialog opened. */
  private setCurrency(): void {
    this.currency = this.kernel.getCurrency(this.owner.currency);
    this.quote = quoteOf(this.currency);
    // Only the first call resets all exits. A repeated subscription just asks the trailing stop
    // for its default, so it does not call reset over what the user has entered since.
    if (this.reloaded) this.exits.trailing.setDefault();
    else this.exits.reset();
    this.reloaded = true;
    this.focus = focusEnum.nothing;
    this.redraw();
  }

  /** Also for a press on the side that is chosen already. */
  changeDirection(buy: boolean): void {
    if (this.processing) return;
    this.isBuy = buy;
    this.exits.sideChanged();
    this.redraw();
  }

  typeVolume(volume: string): void {
    // Kept as text, so half-typed input survives; requestDeal converts it to a number once
    // checkInput has passed it.
    if (!this.processing) this.volume = volume;
    this.leaveExits();
  }

  toggleLock(): void {
    if (this.processing) return;
    this.isLock = !this.isLock;
    this.leaveExits();
  }

  /** The user has gone on to another input. */
  readonly leaveExits = (): void => {
    // An arrow field, because the view hands it over as a bare callback and it still needs its own
    // this.
    this.focus = focusEnum.nothing;
    this.redraw();
  };

  private checkInput(): boolean {
    if (!this.currency.valid() || !isTradeEnabled(this.currency.tradeState)) return false;
    const label = loadString("IDS_VOLUME");
    if (!isFieldFilled(this.volume, label)) return false;
    // The checks stop at the first failure, so the later ones do not run.
    return DDV_IsVolumeValid(this.volume, label) && this.exits.check() && this.deviation.check();
  }

  commit(): void {
    if (this.canSend && this.checkInput()) this.send(() => this.requestDeal());
  }

  private requestDeal(): OperId {
    const { id, name, decDigCount } = this.currency;
    // A null rate is sent as 0 instead of its special value.
    const price = rateIs_NL(this.price) ? 0 : this.price;
    const volume = Number(this.volume);
    const { isBuy: buy, locks: lock } = this;
    const exits = this.exits.values;
    const { stopLoss, takeProfit, tsDistance } = exits;
    // Stored before sending, since the view shows it beside the broker's offer.
    this.reqPrice = price;
    return this.kernel.requestDeal({
      currency: id,
      volume,
      price,
      buy,
      lock,
      ...exits,
      ...this.deviation.request,
      description: toDealRequestDescription(
        name,
        decDigCount,
        volume,
        price,
        buy,
        lock,
        stopLoss,
        takeProfit,
        tsDistance,
      ),
    });
  }
}
