import type { SetOrderProps } from "#/app/kit/root";
import { ClOperType, isTradeEnabled, TOrdDuration, TOrdType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { stringcmp } from "#/core/nulls";
import { loadString } from "#/core/strings";
import { TradeDialog } from "#/trading/dialog/TradeDialog";
import { PageMenu } from "#/trading/lists/PageMenu";
import { isSameQuote, quoteOf } from "#/trading/prices/prices";
import { ActivationOrder } from "./ActivationOrder";
import { OcoOrder } from "./OcoOrder";
import type { OrderForm, OrderHost } from "./OrderForm";
import { PendingOrder } from "./PendingOrder";

/** In the order of their tabs. */
export const orderKinds = [
  {
    type: TOrdType.otPending,
    Form: PendingOrder,
    title: "IDS_PENDING",
    editTitle: "IDS_EDIT_PEN_ORDER_FIELD",
  },
  { type: TOrdType.otOCO, Form: OcoOrder, title: "IDS_OCO", editTitle: "IDS_EDIT_OCO_ORDER_FIELD" },
  {
    type: TOrdType.otActivation,
    Form: ActivationOrder,
    title: "IDS_ACTIVATION",
    editTitle: "IDS_EDIT_ACT_ORDER_FIELD",
  },
];

const kindOf = (type?: TOrdType) => orderKinds.find((kind) => kind.type === type) ?? orderKinds[0];

const durations = [
  { duration: TOrdDuration.odGTC, key: "IDS_GTC" },
  { duration: TOrdDuration.odDaily, key: "IDS_DAILY" },
];

/**
 * Places an order of any kind, or changes one. The request belongs to the dialog and not to the form on show,
 * so another tab is no way around one that is under way.
 */
export class SetOrder extends TradeDialog<SetOrderProps> implements OrderHost {
  currency = this.kernel.getCurrency(this.owner.order?.idCurrency ?? this.owner.currency);
  /** The market as it is shown: it stands still while a request is under way. */
  quote = quoteOf(this.currency);
  kind = kindOf(this.owner.order?.type);
  form = this.openForm();
  /** Of the last request. */
  private sentKind = this.kind;

  /** Its commands are the durations themselves. */
  readonly menu = new PageMenu<void>(
    () => this.redraw(),
    (duration) => {
      if (!this.processing) this.form.duration = duration;
      this.form.setFocus();
    },
  );

  private openForm(): OrderForm {
    const form = new this.kind.Form(this);
    form.load(true);
    if (this.owner.order) form.edit(this.owner.order);
    return form;
  }

  override unblock(): void {
    super.unblock();
    this.followOrder();
  }

  /**
   * Changed elsewhere, as on the user's other device: confirming a new price would take the old volume along.
   * The dialog leaves with its order.
   */
  private followOrder(): void {
    const { order } = this.owner;
    if (!order) return;
    // What remains of a group whose first order has gone comes without an id of its own, and names itself.
    const isRemainder = order.idOrder.isEmpty();
    const held = this.kernel.storage.getOrder((isRemainder ? order.idRefOrder1 : order.idOrder).get());
    if (!held.valid()) {
      this.owner.cancel();
      return;
    }
    this.form.edit(isRemainder ? order : held);
    this.redraw();
  }

  /** What was entered on the tab before is lost. */
  selectTab(type: TOrdType): void {
    if (this.form.isEditing || type === this.kind.type) return;
    this.kind = kindOf(type);
    this.form = this.openForm();
    this.redraw();
  }

  /** The user has chosen an instrument. An order that is being changed keeps its own. */
  setCurrency(id: InstrumentId): void {
    if (id !== this.currency.id) this.load(id);
  }

  private load(id: InstrumentId): void {
    if (this.form.isEditing || this.processing) return;
    const isOther = id !== this.currency.id;
    this.currency = this.kernel.getCurrency(id);
    this.quote = quoteOf(this.currency);
    this.form.load(isOther);
    this.redraw();
  }

  get durationText(): string {
    const shown = durations.find(({ duration }) => duration === this.form.duration);
    return shown ? loadString(shown.key) : "";
  }

  selectDuration(): void {
    const items = durations
      .map(({ duration, key }) => ({ label: loadString(key), command: duration }))
      .sort((a, b) => stringcmp(a.label, b.label));
    this.menu.open(undefined, items, loadString("IDS_DURATION"), this.form.duration);
  }

  protected refresh(): void {
    if (isSameQuote(this.quote, this.currency)) return;
    this.quote = quoteOf(this.currency);
    this.redraw();
  }

  protected onEvent({ code, objectId, error }: AppEvent): boolean {
    if (this.processing) return false;
    if (code === ClOperType.eQuoteSubscribe && error === 0 && objectId === this.currency.id) {
      this.load(this.currency.id);
    }
    if (code === ClOperType.eChangeOrder || code === ClOperType.eDeleteOrder) this.followOrder();
    this.refresh();
    return false;
  }

  protected onResult({ error, extra, text1: success, text2: reason }: AppEvent): boolean {
    if (error !== 0) {
      this.fail("IDS_SET_ORDER_ERROR", reason, this.sentKind.title);
      return true;
    }
    this.owner.cancel();
    if (extra !== 0) this.owner.root.showOrderSuccess(success);
    return true;
  }

  commit(): void {
    const { form, currency } = this;
    if (!this.canSend || !currency.valid() || !isTradeEnabled(currency.tradeState) || !form.checkInput())
      return;
    this.sentKind = this.kind;
    form.setFocus();
    this.send(() => form.request());
  }
}
