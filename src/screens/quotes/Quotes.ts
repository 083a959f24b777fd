import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { TabProps } from "#/app/kit/root";
import { REG_QUOTES_ORDER } from "#/connection/settings/names";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { sprintf } from "#/core/format";
import type { InstrumentId } from "#/core/ids";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";
import { instrumentRows, menuRow } from "#/trading/lists/menuRows";
import { PageMenu } from "#/trading/lists/PageMenu";
import { QuoteMarks } from "#/trading/lists/QuoteMarks";
import { byOrder, readOrder, writeOrder } from "#/trading/lists/quotesOrder";
import { sorted } from "#/trading/lists/sorting";
import { isolated } from "#/trading/texts";
import { Item } from "./QuoteItem";

export enum MENU {
  deal = 0,
  order = 1,
  chart = 2,
  info = 3,
  remove = 4,
}

/** Prices stand still while subscriptions are answered, but not for an answer that stays out. */
const LONGEST_PAUSE_MS = 5000;

/** The instruments with quotes, in the order that the user keeps for each login. It claims no event. */
export class Quotes extends ListeningScreen<TabProps> {
  quotes: Item[] = [];
  readonly changes = new QuoteMarks();
  readonly menu = new PageMenu<InstrumentId>(
    () => this.redraw(),
    (command, id) => this.run(command, id),
  );

  private order: InstrumentId[] = [];
  /** The login's settings that `order` was read from: when another logs in, it is still that of the one before. */
  private orderSection = "";
  /** The answers that are arriving fill the list after a logon. */
  private filling = false;
  private pause: ReturnType<typeof setTimeout> | undefined;

  override async shown(): Promise<void> {
    super.shown();
    this.changes.start((ids) => this.applyChanges(ids));
    await this.buildList();
  }

  override removed(): void {
    this.changes.stop();
    clearTimeout(this.pause);
    super.removed();
  }

  /** Quotes come by the thousand and have nothing to wait for. */
  override onProcess(event: AppEvent): boolean | Promise<boolean> {
    if (event.code !== ClOperType.eQuote && event.code !== ClOperType.eQuoteReset) return this.onEvent(event);
    this.changes.mark(event.objectId);
    return false;
  }

  private async onEvent({ code, objectId, error, extra }: AppEvent): Promise<boolean> {
    // The server refused: nothing has changed.
    if (error !== 0) return false;
    const id = objectId as InstrumentId;
    switch (code) {
      case ClOperType.eAuthorized:
        this.changes.clear();
        if (this.kernel.isLoginChanged()) await this.loadQuotesOrder();
        this.applyQuotesOrder();
        break;
      case ClOperType.eDisconnected:
      case ClOperType.eTotalDisconnected:
        this.quotes = [];
        this.changes.clear();
        this.endPause();
        this.menu.close();
        break;
      case ClOperType.eQuotesOrder:
        await this.loadQuotesOrder();
        this.applyQuotesOrder();
        break;
      case ClOperType.eQuoteSubscribe:
        if (id === 0) await this.onAllSubscribed(extra !== 0);
        else this.onSubscribed(this.kernel.getCurrency(id));
        break;
      case ClOperType.eQuoteUnSubscribe:
        await this.loadOwnOrder();
        if (id === 0) await this.saveQuotesOrder(this.order);
        else this.onUnsubscribed(id);
        break;
      case ClOperType.eQuoteVal1:
        if (this.find(id)?.update(this.kernel.getCurrency(id))) this.redraw();
        break;
      case ClOperType.eForceUpdate:
        await this.buildList();
        break;
    }
    return false;
  }

  private find(id: InstrumentId): Item | undefined {
    return this.quotes.find((row) => row.id === id);
  }

  /** A hidden list takes the new prices too, and shows them when it is drawn next. */
  private applyChanges(ids: ReadonlySet<InstrumentId>): void {
    let changed = false;
    for (const row of this.quotes) {
      if (ids.has(row.id) && row.update(this.kernel.getCurrency(row.id))) changed = true;
    }
    if (changed && this.owner.active) this.redraw();
  }

  // subscriptions

  private onSubscribed(currency: TCurrency): void {
    if (!this.changes.paused) this.filling = this.quotes.length === 0;
    this.changes.paused = true;
    clearTimeout(this.pause);
    this.pause = setTimeout(() => this.endPause(), LONGEST_PAUSE_MS);

    const row = this.find(currency.id);
    if (row) row.update(currency);
    else this.quotes.push(new Item(currency));
    this.changes.mark(currency.id);
  }

  private endPause(): void {
    clearTimeout(this.pause);
    this.changes.paused = false;
    this.redraw();
  }

  /**
   * What the user added stays at the end. After a logon the rows have come in any order, also when the last answer
   * was that for a working order's instrument, which counts as the user's.
   */
  private async onAllSubscribed(automatic: boolean): Promise<void> {
    await this.loadOwnOrder();
    const isLogon = automatic || this.filling;
    if (isLogon && this.order.length > 0) {
      this.applyQuotesOrder();
    } else {
      if (isLogon) this.sortByName();
      await this.saveQuotesOrder(this.quotes.map((row) => row.id));
    }
    this.endPause();
  }

  private onUnsubscribed(id: InstrumentId): void {
    this.quotes = this.quotes.filter((row) => row.id !== id);
    const place = this.order.indexOf(id);
    if (place >= 0) this.order.splice(place, 1);
    this.menu.closeIf((target) => target === id);
    this.redraw();
  }

  // order

  private async buildList(): Promise<void> {
    await this.loadOwnOrder();
    const subscribed = [...this.kernel.storage.currencies.values()].filter((one) => one.hasQuotes());
    this.quotes = subscribed.map((currency) => new Item(currency));
    if (this.order.length > 0) return this.applyQuotesOrder();
    this.sortByName();
    this.redraw();
    if (this.quotes.length > 0) await this.saveQuotesOrder(this.quotes.map((row) => row.id));
  }

  private sortByName(): void {
    this.quotes = sorted(this.quotes, (row) => row.name, false);
  }

  private applyQuotesOrder(): void {
    this.quotes.sort(byOrder(this.order, "last"));
    this.redraw();
  }

  private async loadOwnOrder(): Promise<void> {
    if (this.orderSection !== this.kernel.getLoginPreferences()) await this.loadQuotesOrder();
  }

  private async loadQuotesOrder(): Promise<void> {
    const section = this.kernel.getLoginPreferences();
    this.order = readOrder(await getSettingValue(section, REG_QUOTES_ORDER, ""));
    this.orderSection = section;
  }

  private saveQuotesOrder(ids: readonly InstrumentId[]): Promise<void> {
    this.order = [...ids];
    return setSettingValue(this.orderSection, REG_QUOTES_ORDER, writeOrder(ids));
  }

  // menu

  selectItem(id: InstrumentId): void {
    const instrument = this.kernel.storage.getCurrencyName(id);
    const name = isolated(instrument);
    const properties = instrument
      ? sprintf(loadString("IDS_INSTRUMENT_PROPERTY_FORMAT"), name)
      : loadString("IDS_PROPERTY");
    this.menu.open(id, [
      { label: name, title: true, disabled: true, separator: true },
      ...instrumentRows(MENU),
      menuRow(MENU.info, properties, "properties", { separator: true }),
      menuRow(MENU.remove, `${loadString("IDS_REMOVE")} ${name}`, "delete", {
        disabled: !this.isRemovable(id),
      }),
    ]);
  }

  /** The last instrument stays, and so do those that the account has something on. */
  private isRemovable(id: InstrumentId): boolean {
    return this.quotes.length > 1 && !this.kernel.isCurrencyBusy(id);
  }

  private run(command: number, id: InstrumentId): void {
    const { root } = this.owner;
    if (command === MENU.deal) root.makeDeal(id);
    else if (command === MENU.order) root.setOrder(id);
    else if (command === MENU.chart) void root.openChart(id);
    else if (command === MENU.info) root.showInstrumentInfo(id);
    // Asked anew: a position may have been opened while the menu was.
    else if (command === MENU.remove && this.isRemovable(id)) root.removeInstrument(id);
  }
}
