/*
 * Keeps one card for each subscribed instrument with a total volume, and turns events, quotes and
 * menu commands into changes of that list. Most events rebuild the list or refresh one card
 * through `setList`, which also shuts a menu whose target has gone. Quotes only mark an id in
 * `changes`, and `onTimer` later updates the marked cards in one redraw. Folding and sort order
 * belong to a login and must be loaded before the cards are made.
 */
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { TabProps } from "#/app/kit/root";
import { REG_POSITIONS_SORT_STATE, REG_POSITIONS_VIEW_STATE } from "#/connection/settings/names";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { sprintf } from "#/core/format";
import type { DealKey, InstrumentId } from "#/core/ids";
import { longIs_NL, volumeIs_NL } from "#/core/nulls";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";
import { PageMenu, PageQuestion } from "#/trading/lists/PageMenu";
import { QuoteMarks } from "#/trading/lists/QuoteMarks";
import { isolated } from "#/trading/texts";
import { holdWhileFlying } from "../holdWhileFlying";
import { MENU } from "./commands";
import { instrumentMenu, positionMenu, sortMenu, toolMenu } from "./menus";
import { Item } from "./PositionItem";
import { SortOrder } from "./SortOrder";

/** What a menu was opened for; the menu of the tool bar is for the whole page. */
interface Target {
  readonly currency: InstrumentId;
  /**
   * Absent when the menu was opened from the head of a card; `runFor` then ignores the commands
   * that need a deal.
   */
  readonly position?: DealKey;
}

/**
 * A null total volume keeps an instrument off the page even while it is subscribed.
 */
const inFilter = (currency: TCurrency): boolean =>
  currency.isSubscribed() && !volumeIs_NL(currency.vol1Total);

/** The open positions, a card for each instrument. It claims no event. `active` tells that the user sees this page. */
export class Positions extends ListeningScreen<TabProps> {
  currencies: Item[] = [];
  readonly changes = new QuoteMarks();
  readonly menu = new PageMenu<Target | undefined>(
    () => this.redraw(),
    (command, target) => this.run(command, target),
  );
  readonly question = new PageQuestion(() => this.redraw());
  readonly onScroll = holdWhileFlying(this.changes);

  private readonly sortOrder = new SortOrder();
  /**
   * Holds the folded ids, so an instrument that was never seen counts as expanded. It lives
   * outside the items because `buildList` makes new ones.
   */
  private collapsed = new Set<InstrumentId>();
  /** The login's settings that `sortOrder` and `collapsed` were read from. Only this page writes them. */
  private section = "";
  /**
   * The text last read or written, so that an unchanged order is not written again.
   */
  private savedSortOrder = "";

  override async shown(): Promise<void> {
    super.shown();
    this.changes.start((ids) => this.onTimer(ids));
    await this.buildList();
  }

  override removed(): void {
    this.changes.stop();
    super.removed();
  }

  /** A hidden page follows the account, and shows it when it is drawn next. */
  override redraw(): void {
    if (this.owner.active) super.redraw();
  }

  /** Quotes come by the thousand and have nothing to wait for. */
  override onProcess(event: AppEvent): boolean | Promise<boolean> {
    // The promise is passed on, so a caller that awaits it finds the list already rebuilt.
    if (event.code !== ClOperType.eQuote) return this.onEvent(event);
    this.changes.mark(event.objectId);
    return false;
  }

  private async onEvent({ code, objectId, error, extra }: AppEvent): Promise<boolean> {
    const id = objectId as InstrumentId;
    switch (code) {
      case ClOperType.eTotalDisconnected:
        this.empty();
        break;
      case ClOperType.eAuthorized:
      case ClOperType.eDisconnected:
        // `empty` alone would leave the menu of the tool bar open, because `closeIf` spares a menu
        // without a target.
        this.menu.close();
        this.empty();
        break;
      case ClOperType.eOpenPositions:
      case ClOperType.eQuoteSubscribe:
        // Id 0 names no single instrument, so the whole list is built anew.
        await (id === 0 ? this.buildList() : this.refreshItem(id));
        break;
      case ClOperType.eQuoteVal1:
        await this.refreshItem(id);
        break;
      case ClOperType.eDeletePosition:
        if (!longIs_NL(extra)) this.onClosed(id, extra as DealKey);
        break;
      case ClOperType.eQuoteUnSubscribe:
        // A failed unsubscription leaves the card where it is.
        if (error === 0) this.removeItem(id);
        break;
      case ClOperType.eChangeMarginData:
        // It does not say whose profit the server has sent.
        for (const item of this.currencies) this.changes.mark(item.id);
        break;
      case ClOperType.eOrders:
        // The working orders come after the positions, with their stop losses among them.
        for (const item of this.currencies) item.version++;
        // The items are still the same objects; without the raised versions the memoized card
        // heads would skip this redraw.
        this.redraw();
        break;
      case ClOperType.eForceUpdate:
        this.redraw();
        break;
      case ClOperType.ePositionsMenu:
        this.menu.open(undefined, toolMenu(this.currencies.length > 0));
        break;
    }
    return false;
  }

  // the list

  private find(id: InstrumentId): Item | undefined {
    return this.currencies.find((item) => item.id === id);
  }

  private empty(): void {
    // Marks and an open question refer to the list that is being dropped, so neither may outlive
    // it.
    this.changes.clear();
    this.question.close();
    this.setList([]);
  }

  private setList(items: Item[]): void {
    this.currencies = items;
    // Must follow the assignment above, because `isGone` looks the target up in the new list.
    this.menu.closeIf((target) => target !== undefined && this.isGone(target));
    this.redraw();
  }

  private isGone({ currency, position }: Target): boolean {
    const item = this.find(currency);
    // Without a position, any remaining one keeps the target alive. With 501 closed and 502 left,
    // the target {6, 501} is gone but {6} is not; a missing card counts as gone.
    return !item?.positions.some(({ idDeal }) => position === undefined || idDeal.get() === position);
  }

  async buildList(): Promise<void> {
    // Comes first: the items below take their fold state from `collapsed`, and `apply` needs the
    // order of this login.
    await this.loadState();
    const items = [...this.kernel.storage.currencies.values()]
      .filter(inFilter)
      .map((currency) => new Item(currency, !this.collapsed.has(currency.id)));
    this.setList(this.sortOrder.apply(items));
    // `apply` fills in sorts that were never chosen, so the text may differ from the stored one
    // even though the user did nothing.
    void this.saveSortOrder();
  }

  private async refreshItem(id: InstrumentId): Promise<void> {
    const currency = this.kernel.getCurrency(id);
    // The card is not removed here; that is left to the events for a deleted position and for an
    // unsubscription.
    if (!inFilter(currency)) return;
    const item = this.find(id);
    // A new card needs its fold state and its place in the order, which only a full build gives.
    if (!item) return this.buildList();
    item.updateEx(currency);
    this.setList(this.currencies);
  }

  private onClosed(id: InstrumentId, deal: DealKey): void {
    const currency = this.kernel.getCurrency(id);
    // The card stays only if the instrument still passes the filter and `updateEx` returns true
    // for the closed deal. Otherwise it goes as a whole.
    if (inFilter(currency) && this.find(id)?.updateEx(currency, deal)) this.setList(this.currencies);
    else this.removeItem(id);
  }

  /** An instrument that comes back later comes back expanded. */
  private removeItem(id: InstrumentId): void {
    this.setList(this.currencies.filter((item) => item.id !== id));
    // The list has already lost the card, so the saved text no longer mentions it. Nothing is
    // written if it was not folded.
    if (this.collapsed.delete(id)) void this.saveExpansion();
  }

  private onTimer(ids: ReadonlySet<InstrumentId>): void {
    let changed = false;
    for (const item of this.currencies) {
      // Marked ids without a card are passed over, and a card whose `update` reports no change
      // causes no redraw.
      if (ids.has(item.id) && item.update(this.kernel.getCurrency(item.id))) changed = true;
    }
    if (changed) this.redraw();
  }

  // what is kept for each login

  private async loadState(): Promise<void> {
    const section = this.kernel.getLoginPreferences();
    // For the same login the state in memory is at least as new as the stored one, so reading
    // again could only lose changes.
    if (section === this.section) return;
    const [expansion, sortOrder] = await Promise.all([
      getSettingValue(section, REG_POSITIONS_VIEW_STATE, ""),
      getSettingValue(section, REG_POSITIONS_SORT_STATE, ""),
    ]);
    // Set only after both reads. A save made meanwhile still goes to the login it belongs to, and
    // a failed read is tried again by the next build.
    this.section = section;
    this.collapsed = readCollapsed(expansion);
    this.sortOrder.read(sortOrder);
    this.savedSortOrder = sortOrder;
  }

  private async saveSortOrder(): Promise<void> {
    const text = this.sortOrder.write();
    if (text === this.savedSortOrder) return;
    // Noted before the write ends, so a second call with the same text does not write twice.
    this.savedSortOrder = text;
    await setSettingValue(this.section, REG_POSITIONS_SORT_STATE, text);
  }

  private saveExpansion(): Promise<void> {
    const text = this.currencies.map(({ id, expanded }) => `${id}:${expanded}`).join(";");
    return setSettingValue(this.section, REG_POSITIONS_VIEW_STATE, text);
  }

  toggle(item: Item): void {
    this.expand([item], !item.expanded);
  }

  /**
   * The flag on the item is what is drawn, and `collapsed` is what survives a rebuild, so both
   * change together.
   */
  private expand(items: readonly Item[], expanded: boolean): void {
    for (const item of items) {
      item.expanded = expanded;
      item.version++;
      if (expanded) this.collapsed.delete(item.id);
      else this.collapsed.add(item.id);
    }
    this.redraw();
    void this.saveExpansion();
  }

  // menus

  selectCurrency(currency: InstrumentId): void {
    // The target holds ids and not the item, since a rebuild replaces the items while the menu is
    // open.
    this.menu.open({ currency }, instrumentMenu(this.kernel.getCurrency(currency)));
  }

  selectPosition(currency: InstrumentId, position: DealKey): void {
    this.menu.open({ currency, position }, positionMenu(this.kernel.getCurrency(currency)));
  }

  private run(command: number, target: Target | undefined): void {
    // Tested before the target, because the menus of cards and positions offer this row too and it
    // still means the whole account.
    if (command === MENU.close_all) this.askToCloseAll();
    else if (target) this.runFor(command, target);
    else if (this.currencies.length > 0) this.runForPage(command);
  }

  private runFor(command: number, { currency, position }: Target): void {
    const { root } = this.owner;
    if (command === MENU.deal) root.makeDeal(currency);
    else if (command === MENU.order) root.setOrder(currency);
    else if (command === MENU.chart) void root.openChart(currency);
    else if (command === MENU.info) root.showInstrumentInfo(currency);
    else if (command === MENU.unlock_pos) root.unlockPositions(currency);
    else if (command === MENU.close_cur) this.askToClose(currency);
    else if (position === undefined) return;
    else if (command === MENU.close_pos) root.closePosition(currency, position);
    else if (command === MENU.orders) root.posOrders(currency, position);
  }

  private runForPage(command: number): void {
    if (command === MENU.expand_all || command === MENU.collapse_all) {
      this.expand(this.currencies, command === MENU.expand_all);
    } else if (command === MENU.sort) {
      this.menu.open(undefined, sortMenu(), loadString("IDS_SORT"), this.sortOrder.lastChosen);
    } else {
      // Whatever is left is taken as a sort. The sort menu is opened without a target, so its
      // choice comes back through `run` to this line.
      this.sort(command);
    }
  }

  private sort(command: number): void {
    // Has to come first: it sets the direction, and the comparison below tells by `instruments`
    // which kind of sort was chosen.
    this.sortOrder.choose(command);
    if (command === this.sortOrder.instruments) {
      this.currencies = this.sortOrder.sortInstruments(this.currencies);
    } else {
      this.sortOrder.sortPositions(this.currencies);
    }
    this.redraw();
    void this.saveSortOrder();
  }

  private askToCloseAll(): void {
    const { root } = this.owner;
    this.question.ask(loadString("IDS_CLOSE_ALLPOSITIONS_QUESTION"), () => root.closeAllPositions());
  }

  /** The answer is for this instrument, whatever the page shows by then: without one it would be for all. */
  private askToClose(currency: InstrumentId): void {
    const { root } = this.owner;
    const name = isolated(this.kernel.storage.getCurrencyName(currency));
    const message = sprintf(loadString("IDS_CLOSE_ALLPOSITIONS_CUR_QUESTION"), name);
    this.question.ask(message, () => root.closeAllPositions(currency));
  }
}

/** "6:true;8:false" */
function readCollapsed(text: string): Set<InstrumentId> {
  const entries = text.split(";").map((entry) => entry.split(":"));
  // "6:true;8:false" gives {8}. An entry without a colon is skipped.
  return new Set(
    entries
      .filter(([, expanded]) => expanded !== undefined && expanded !== "true")
      .map(([id]) => Number.parseInt(id, 10) as InstrumentId),
  );
}
