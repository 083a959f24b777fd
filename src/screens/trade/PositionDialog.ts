import type { PositionProps } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { TradeDialog } from "#/trading/dialog/TradeDialog";
import { ClosingPrice, isBuy } from "#/trading/prices/closing";

/** A dialog about one open position and the price that would close it now. It leaves with the position. */
export abstract class PositionDialog extends TradeDialog<PositionProps> {
  readonly currency = this.kernel.getCurrency(this.owner.currency);
  readonly position = this.currency.getPosition(this.owner.position);
  readonly isBuy = isBuy(this.position);
  readonly closing = new ClosingPrice(this.currency, this.isBuy);

  /** False once it was closed: by its stop loss, from another device, or while the menu that led here was open. */
  protected get isOpen(): boolean {
    return this.kernel.getCurrency(this.owner.currency).positions.has(this.owner.position);
  }

  override shown(): void {
    super.shown();
    this.leaveIfClosed();
  }

  override unblock(): void {
    super.unblock();
    this.leaveIfClosed();
  }

  private leaveIfClosed(): void {
    if (!this.isOpen) this.owner.cancel();
  }

  protected refresh(): void {
    if (this.closing.refresh()) this.redraw();
  }

  protected onEvent({ code, objectId }: AppEvent): boolean {
    if (this.processing || objectId !== this.currency.id) return false;
    if (code === ClOperType.eQuote) this.refresh();
    // While a request is under way, its outcome decides.
    if (code === ClOperType.eDeletePosition) this.leaveIfClosed();
    return false;
  }
}
