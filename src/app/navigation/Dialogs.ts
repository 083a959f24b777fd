import { messageBox } from "#/core/dialogs";
import type { AppEvent } from "#/core/events";
import type { DealKey, InstrumentId, OperId, OrderKey } from "#/core/ids";
import { intIs_NL } from "#/core/nulls";
import { type TOrder, TPosition } from "#/protocol/model/positions";
import type { App } from "../App";
import { firstInstrument, NO_INSTRUMENT } from "./instruments";
import { orderToEdit } from "./orderToEdit";

/** The dialog above the page. */
export enum formExType {
  nothing = 0,
  make_deal = 2,
  set_order = 3,
  pos_orders = 4,
  close_position = 5,
  unlock_positions = 6,
  about = 7,
  edit_order = 9,
  web_browser = 14,
}

type Owner = Pick<App, "kernel" | "redraw" | "tabs" | "currencyChoice" | "passwords" | "recipients">;

type Subject = Partial<Pick<Dialogs, "currency" | "position" | "order" | "browserUrl">>;

/** The one dialog above the page and what it is about, and above that an instrument's specification. */
export class Dialogs {
  formExType = formExType.nothing;
  currency = NO_INSTRUMENT;
  position = 0 as DealKey;
  /** The copy that is edited. */
  order: TOrder | undefined;
  browserUrl = "";
  /** The specification is on show. */
  instrumentInfo = false;

  constructor(private readonly app: Owner) {}

  private showDialog(dialog: formExType, subject: Subject = {}): void {
    this.app.tabs.setMenuOpened(false);
    this.formExType = dialog;
    Object.assign(this, subject);
    this.app.redraw();
  }

  private orFirstSubscribed(currency: InstrumentId): InstrumentId {
    return intIs_NL(currency)
      ? firstInstrument(this.app.kernel.storage, (it) => it.isSubscribed())
      : currency;
  }

  makeDeal(currency = NO_INSTRUMENT): void {
    this.showDialog(formExType.make_deal, { currency: this.orFirstSubscribed(currency) });
  }

  setOrder(currency = NO_INSTRUMENT): void {
    this.setOrderCurrency(this.orFirstSubscribed(currency));
  }

  /** The order dialog changes its instrument. */
  setOrderCurrency(currency: InstrumentId): void {
    this.showDialog(formExType.set_order, { currency });
  }

  /** Nothing opens for an order that the account no longer holds. */
  editOrder(id: OrderKey): void {
    const edited = orderToEdit(this.app.kernel.storage, id);
    if (edited instanceof TPosition) this.posOrders(edited.idCurrency, edited.idDeal.get());
    else if (edited) this.showDialog(formExType.edit_order, { order: edited });
  }

  posOrders(currency: InstrumentId, position: DealKey): void {
    this.showDialog(formExType.pos_orders, { currency, position });
  }

  closePosition(currency: InstrumentId, position: DealKey): void {
    this.showDialog(formExType.close_position, { currency, position });
  }

  unlockPositions(currency: InstrumentId): void {
    this.showDialog(formExType.unlock_positions, { currency });
  }

  showAbout(): void {
    this.showDialog(formExType.about);
  }

  /** A web page may ask for it at any time, and must not take a deal off the screen. */
  webBrowser(browserUrl: string): void {
    if (this.formExType === formExType.nothing) this.showDialog(formExType.web_browser, { browserUrl });
  }

  /** A dialog may ask for it late, when another one has taken its place. */
  closeDialog(dialog = this.formExType): void {
    if (dialog !== this.formExType) return;
    const { currencyChoice } = this.app;
    if (currencyChoice.isForOrder) currencyChoice.close();
    this.formExType = formExType.nothing;
    this.app.redraw();
  }

  /** Unless the dialog has a request under way. */
  async closeFormEx(): Promise<void> {
    const asked = this.formExType;
    if (asked === formExType.nothing || (await this.app.recipients.isFormExDisabled())) return;
    this.closeDialog(asked);
  }

  // the specification

  /** It opens with the answer. */
  showInstrumentInfo(currency: InstrumentId): OperId {
    return this.app.kernel.requestInstrumentInfo(currency);
  }

  /** The sheet opens above a dialog, but not above one that waits for an answer or shows a new password. */
  async onInstrumentInfo({ error, text2: reason }: AppEvent): Promise<void> {
    const { kernel, passwords, recipients } = this.app;
    if (error !== 0) {
      kernel.cancelInstrumentInfo();
      messageBox(reason);
    } else if (passwords.showsNewPassword || (await recipients.isFormExDisabled())) {
      kernel.cancelInstrumentInfo();
    } else {
      this.setInstrumentInfo(true);
    }
  }

  closeInstrumentInfo(): void {
    this.app.kernel.cancelInstrumentInfo();
    this.setInstrumentInfo(false);
  }

  setInstrumentInfo(shown: boolean): void {
    this.instrumentInfo = shown;
    this.app.redraw();
  }
}
