import type { PositionProps } from "#/app/kit/root";
import { toClosePositionDescription } from "#/core/descriptions";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { OperId } from "#/core/ids";
import { ClosingPrice, closingPrice, isBuy } from "#/trading/closing";
import { Deviation } from "#/trading/Deviation";
import { TradeDialog } from "#/trading/TradeDialog";

/** From here on a result code is the root's to explain. */
const ROOT_CODES = 65536;

/** Closes one position at the market's price. */
export class ClosePosition extends TradeDialog<PositionProps> {
  readonly currency = this.kernel.getCurrency(this.owner.currency);
  readonly position = this.currency.getPosition(this.owner.position);
  readonly wasBuy = isBuy(this.position);
  readonly closing = new ClosingPrice(this.currency, this.wasBuy);
  readonly deviation = new Deviation(this.kernel.deviation, "close");
  /** Of the last request. */
  reqPrice = 0;

  override shown(): void {
    super.shown();
    // It was closed while the menu that led here was open.
    if (!this.position.valid()) this.owner.cancel();
  }

  protected refresh(): void {
    if (this.closing.refresh()) this.redraw();
  }

  protected onEvent(event: AppEvent): boolean {
    switch (event.code) {
      case ClOperType.eQuote:
        if (event.objectId === this.currency.id && !this.processing) this.refresh();
        return false;
      case ClOperType.eClosePosition:
      case ClOperType.eMakeDeal:
        return this.takeResult(event);
      case ClOperType.eNewBrokerPrice:
        this.takeOffer(event, !this.wasBuy, "IDS_CLOSE_POSITION_ERROR");
        return false;
      default:
        return false;
    }
  }

  /** A success is shown by the root. */
  private takeResult({ error, text2: reason }: AppEvent): boolean {
    if (error === 0) {
      this.owner.cancel();
      return false;
    }
    if (Number(error) >= ROOT_CODES) {
      this.unblock();
      return false;
    }
    this.fail("IDS_DEAL_ERROR", reason);
    return true;
  }

  commit(): void {
    // Without a position's id the request would close all of the instrument's positions.
    if (this.position.valid() && this.currency.valid()) this.send(() => this.requestClose());
  }

  private requestClose(): OperId {
    const { currency, position, closing, wasBuy } = this;
    const { bid, ask } = closing;
    this.reqPrice = closingPrice(closing, wasBuy);
    return this.kernel.closePosition({
      currency: currency.id,
      deal: position.idDeal,
      bid,
      ask,
      ...this.deviation.request,
      description: toClosePositionDescription(
        position.idDeal.get(),
        currency.name,
        currency.decDigCount,
        Math.abs(position.vol1),
        this.reqPrice,
        !wasBuy,
      ),
    });
  }
}
