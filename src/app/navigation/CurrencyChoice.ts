import type { InstrumentId } from "#/core/ids";
import type { App } from "../App";
import { formExType } from "./Dialogs";

type Owner = Pick<App, "kernel" | "redraw" | "tabs" | "dialogs">;

export enum currencyList {
  nothing = 0,
  /** The instruments with quotes. */
  subscribed = 1,
  /** The browser of all instruments. */
  all = 2,
}

/** Where the user chooses an instrument: of the order dialog while that is open, else of the chart. */
export class CurrencyChoice {
  list = currencyList.nothing;

  constructor(private readonly app: Owner) {}

  get isForOrder(): boolean {
    return this.app.dialogs.formExType === formExType.set_order;
  }

  private show(list: currencyList): void {
    this.list = list;
    this.app.redraw();
  }

  selectCurrency(): void {
    this.show(currencyList.subscribed);
  }

  browseAll(): void {
    this.show(currencyList.all);
  }

  close(): void {
    this.show(currencyList.nothing);
  }

  async chooseCurrency(currency: InstrumentId): Promise<void> {
    if (this.isForOrder) this.app.dialogs.setOrderCurrency(currency);
    else await this.app.tabs.openChart(currency);
  }

  /** The browser of all instruments closes with the last one that it has subscribed, or 0. */
  async addedCurrency(currency: InstrumentId): Promise<void> {
    this.close();
    if (this.app.kernel.getCurrency(currency).isSubscribed()) await this.chooseCurrency(currency);
  }

  onLineLost(): void {
    if (this.list === currencyList.subscribed) this.close();
  }
}
