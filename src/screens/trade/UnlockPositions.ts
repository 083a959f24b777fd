import type { CurrencyProps } from "#/app/kit/root";
import { checkPosition, toUnlockPositionsDescription } from "#/core/descriptions";
import { messageBox } from "#/core/dialogs";
import { ClOperType, isTradeEnabled } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { DealKey, InstrumentId } from "#/core/ids";
import { stringcmp } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { TradeDialog } from "#/trading/dialog/TradeDialog";
import { PageMenu } from "#/trading/lists/PageMenu";
import { isBuy } from "#/trading/prices/closing";

/** Commands of the instrument menu: this and the instrument's id. */
const CURRENCY_START = 100;

/** Closes a buy and a sell position of one instrument against each other. */
export class UnlockPositions extends TradeDialog<CurrencyProps> {
  currency = this.kernel.getCurrency(this.owner.currency);
  /** As of the last change of the instrument: what is closed elsewhere stays listed. */
  positions: readonly TPosition[] = [...this.currency.positions.values()];
  readonly marked = new Set<DealKey>();
  readonly menu = new PageMenu<void>(
    () => this.redraw(),
    (command) => this.setCurrency((command - CURRENCY_START) as InstrumentId),
  );

  get enabled(): boolean {
    return isTradeEnabled(this.currency.tradeState);
  }

  /** Also after a logon, which brings the account anew. */
  protected refresh(): void {
    this.setCurrency(this.currency.id);
  }

  selectCurrency(): void {
    const items = [...this.kernel.storage.currencies.values()]
      .filter((currency) => currency.isSubscribed() && checkPosition(currency))
      .sort((a, b) => stringcmp(a.name, b.name))
      .map(({ id, name }) => ({ label: name, command: CURRENCY_START + id }));
    this.menu.open(undefined, items, loadString("IDS_INSTRUMENT"), CURRENCY_START + this.currency.id);
  }

  /** Marks of positions that are still there stay. */
  private setCurrency(id: InstrumentId): void {
    this.currency = this.kernel.getCurrency(id);
    this.positions = [...this.currency.positions.values()];
    for (const deal of this.marked) if (!this.currency.positions.has(deal)) this.marked.delete(deal);
    this.menu.close();
  }

  toggle(deal: DealKey): void {
    if (this.processing) return;
    if (!this.marked.delete(deal)) this.marked.add(deal);
    this.redraw();
  }

  protected onEvent(event: AppEvent): boolean {
    switch (event.code) {
      case ClOperType.eQuoteSubscribe:
        if (event.objectId === this.owner.currency) this.setCurrency(this.owner.currency);
        return false;
      case ClOperType.eTradeState:
        this.redraw();
        return false;
      default:
        return false;
    }
  }

  /** A success is shown by the root. */
  protected onResult({ error, text2: reason }: AppEvent): boolean {
    if (error === 0) this.owner.cancel();
    else this.fail("IDS_UNLOCK_POSITIONS_ERROR", reason);
    return error !== 0;
  }

  /** The dialog waits for the line to come back; meanwhile it can only be left. */
  protected override lineLost(event: AppEvent): void {
    if (event.code === ClOperType.eTotalDisconnected) {
      super.lineLost(event);
      return;
    }
    this.set(true, true);
  }

  commit(): void {
    if (!this.enabled || !this.currency.valid()) return;
    const [first, second, third] = this.positions.filter(({ idDeal }) => this.marked.has(idDeal.get()));
    if (!first || !second || third) messageBox(loadString("IDS_NO_POSITION_FOR_UNLOCK"));
    else if (isBuy(first) === isBuy(second)) messageBox(loadString("IDS_WRONG_POSITION_FOR_UNLOCK"));
    else this.send(() => this.requestUnlock(first, second));
  }

  private requestUnlock({ idDeal: first }: TPosition, { idDeal: second }: TPosition) {
    const { id, name } = this.currency;
    const description = toUnlockPositionsDescription(first.get(), second.get(), name);
    return this.kernel.unlockPositions(id, first, second, description);
  }
}
