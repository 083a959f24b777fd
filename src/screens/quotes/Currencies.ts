import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { FormProps } from "#/app/kit/root";
import { REG_QUOTES_ORDER, REG_QUOTES_ORDER_SORT_DIRECTION } from "#/connection/settings/names";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { getSettingBool, getSettingValue, setSettingBool, setSettingValue } from "#/core/settings";
import { platform } from "#/platform";
import type { TCurrency } from "#/protocol/model/currency";
import { byOrder, readOrder, writeOrder } from "#/trading/lists/quotesOrder";
import { sorted } from "#/trading/lists/sorting";
import { inFilter } from "./instrumentTree";

export enum formType {
  nothing = 0,
  addCurrency = 1,
}

/** The one row of the sort menu. */
export const SORT_BY_NAME = 1;

/**
 * Which instruments have quotes, and in which order the quotes list shows them. Adding and removing takes effect with
 * the server's answer; the order does when the user leaves by the arrow, not by the back key.
 */
export class Currencies extends ListeningScreen<FormProps> {
  /** All instruments with quotes in the user's order, also those that the filter hides. */
  data: TCurrency[] = [];
  readonly selected = new Set<InstrumentId>();
  filter = "";
  /** Names go up. Sorting turns it first. */
  sort_index = true;
  formType = formType.nothing;
  menuVisible = false;

  private dataOrder: InstrumentId[] = [];
  /** The stored order is there; before that, nothing may be stored over it. */
  private loaded = false;

  override async shown(): Promise<void> {
    super.shown();
    await this.loadDataOrder();
    this.loaded = true;
    this.buildData();
  }

  override onProcess({ code, objectId, error }: AppEvent): boolean {
    if (code === ClOperType.eDisconnected) this.owner.cancel();
    else if (!this.loaded) return false;
    else if (error !== 0) this.redraw();
    else if (code === ClOperType.eAuthorized) this.buildData();
    else if (code === ClOperType.eQuoteSubscribe && objectId !== 0) this.append(objectId as InstrumentId);
    else if (code === ClOperType.eQuoteUnSubscribe && objectId !== 0) this.drop(objectId as InstrumentId);
    return false;
  }

  // the list

  private buildData(): void {
    const subscribed = [...this.kernel.storage.currencies.values()].filter((one) => one.hasQuotes());
    if (this.dataOrder.length === 0) this.setData(sorted(subscribed, (row) => row.name, !this.sort_index));
    else this.data = subscribed.sort(byOrder(this.dataOrder, "first"));
    this.redraw();
  }

  private setData(data: TCurrency[]): void {
    this.data = data;
    this.dataOrder = data.map((row) => row.id);
  }

  private append(id: InstrumentId): void {
    const currency = this.kernel.getCurrency(id);
    if (!currency.valid()) return;
    if (!this.data.includes(currency)) this.data = [...this.data, currency];
    if (!this.dataOrder.includes(id)) this.dataOrder.push(id);
    void this.saveDataOrder(this.dataOrder);
    this.redraw();
  }

  private drop(id: InstrumentId): void {
    this.dataOrder = this.dataOrder.filter((one) => one !== id);
    this.buildData();
  }

  /** The rows shown. */
  get rows(): TCurrency[] {
    return this.data.filter((row) => row.hasQuotes() && inFilter(row, this.filter));
  }

  /** Of them, those whose removal has not been asked for. */
  private get staying(): TCurrency[] {
    return this.rows.filter((row) => row.isSubscribed());
  }

  isBusy(id: InstrumentId): boolean {
    return this.kernel.isCurrencyBusy(id);
  }

  isChecked(id: InstrumentId): boolean {
    return this.selected.has(id) && !this.isBusy(id);
  }

  onChangeFilter(filter: string): void {
    this.filter = filter;
    this.redraw();
  }

  onChangeChecked(id: InstrumentId): void {
    if (this.isBusy(id)) return;
    if (!this.selected.delete(id)) this.selected.add(id);
    this.redraw();
  }

  /** The rows shown in their new order share out the places that they had; those that the filter hides keep theirs. */
  onDragEnd(rows: readonly TCurrency[]): void {
    const moved = new Set(rows);
    const next = rows.values();
    this.setData(this.data.map((row) => (moved.has(row) ? (next.next().value ?? row) : row)));
    this.sort_index = true;
    this.redraw();
  }

  openMenu(): void {
    this.menuVisible = true;
    this.redraw();
  }

  onMenu(command: number): void {
    this.menuVisible = false;
    this.sort_index = command === SORT_BY_NAME ? !this.sort_index : true;
    if (command === SORT_BY_NAME) this.setData(sorted(this.data, (row) => row.name, !this.sort_index));
    this.redraw();
  }

  // adding and removing

  get canUnsubscribe(): boolean {
    return this.staying.some((row) => this.isChecked(row.id));
  }

  get canUnsubscribeAll(): boolean {
    const rows = this.staying;
    return rows.length > 1 && rows.some((row) => !this.isBusy(row.id));
  }

  /** Looks again which rows are free: a position may have been opened since one was ticked. */
  onUnsubscribe(): void {
    const rows = this.staying;
    const checked = rows.map((row) => row.id).filter((id) => this.isChecked(id));
    const isAll = checked.length === rows.length;
    const ids = checked.filter((id) => !isAll || !this.kernel.isChartCurrency(id));
    this.unsubscribe(ids);
  }

  /** One instrument stays: that of the chart, or the last. */
  onUnsubscribeAll(): void {
    const shown = new Set(this.staying);
    const found = [...this.kernel.storage.currencies.values()].filter((one) => shown.has(one));
    const free = found.map((one) => one.id).filter((id) => !this.isBusy(id));
    const isAll = free.length === found.length;
    const kept = isAll ? (free.find((id) => this.kernel.isChartCurrency(id)) ?? free.at(-1)) : undefined;
    this.unsubscribe(free.filter((id) => id !== kept));
  }

  private unsubscribe(ids: readonly InstrumentId[]): void {
    platform.window.dismissKeyboard();
    for (const id of ids) {
      this.selected.delete(id);
      this.owner.root.unsubscribeQuote(id);
    }
    this.redraw();
  }

  setFormType(form: formType): void {
    platform.window.dismissKeyboard();
    this.formType = form;
    this.redraw();
  }

  // order

  private async loadDataOrder(): Promise<void> {
    const section = this.kernel.getLoginPreferences();
    this.sort_index = await getSettingBool(section, REG_QUOTES_ORDER_SORT_DIRECTION, true);
    this.dataOrder = readOrder(await getSettingValue(section, REG_QUOTES_ORDER, ""));
  }

  private async saveDataOrder(ids: readonly InstrumentId[]): Promise<void> {
    const section = this.kernel.getLoginPreferences();
    const order = writeOrder(ids);
    await Promise.all([
      setSettingValue(section, REG_QUOTES_ORDER, order),
      setSettingBool(section, REG_QUOTES_ORDER_SORT_DIRECTION, this.sort_index),
    ]);
  }

  async commit(): Promise<void> {
    if (this.loaded) {
      await this.saveDataOrder(this.data.map((row) => row.id));
      await this.owner.root.applyQuotesOrder();
    }
    this.owner.cancel();
  }

  onBackPressed(): boolean {
    this.owner.cancel();
    return true;
  }
}
