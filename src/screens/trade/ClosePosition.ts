import { toClosePositionDescription } from "#/core/descriptions";
import type { AppEvent } from "#/core/events";
import type { OperId } from "#/core/ids";
import { Deviation } from "#/trading/dialog/Deviation";
import { closingPrice } from "#/trading/prices/closing";
import { PositionDialog } from "./PositionDialog";

/** From here on a result code is the root's to explain. */
const ROOT_CODES = 65536;

/** Closes one position at the market's price. */
export class ClosePosition extends PositionDialog {
  readonly deviation = new Deviation(this.kernel.deviation);
  /** Of the last request. */
  reqPrice = 0;

  protected override onNewPrice(event: AppEvent): boolean {
    return this.takeOffer(event, !this.isBuy, "IDS_CLOSE_POSITION_ERROR");
  }

  /** A success is shown by the root. */
  protected onResult({ error, text2: reason }: AppEvent): boolean {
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
    if (this.isOpen && this.canSend && this.deviation.check()) this.send(() => this.requestClose());
  }

  private requestClose(): OperId {
    const { currency, position, closing, isBuy } = this;
    const { bid, ask } = closing;
    this.reqPrice = closingPrice(closing, isBuy);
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
        !isBuy,
      ),
    });
  }
}
