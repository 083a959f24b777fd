/*
 * Runs a history screen: it opens the filter or shows the kept rows, sends the request, follows
 * the load, sorts, and carries out menu commands. `shown` reads the login's settings first; after
 * that, events and commands move the status between notLoaded, loading, complete and interrupted.
 * The rows are held by the root under the kind's name, so a screen opened later can show them
 * again. What sets one history apart from the other comes from `kind`.
 */
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { FormProps, KeptHistory } from "#/app/kit/root";
import { messageBox } from "#/core/dialogs";
import { ClOperType, ePreSubscribe } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import { getSettingBool } from "#/core/settings";
import { loadString } from "#/core/strings";
import { PageMenu } from "#/trading/lists/PageMenu";
import { sorted } from "#/trading/lists/sorting";
import { type Filter, loadFilter, saveFilter } from "./filter";
import type { HistoryKind, Row, Sort } from "./kind";
import { loadingMenu, MENU, rowMenu, screenMenu } from "./menus";

export interface HistoryProps<R extends Row> extends FormProps {
  readonly kind: HistoryKind<R>;
}

/** The account history or the order history: asks for a filter, loads, sorts, and trades from a row. It claims no event. */
export class History<R extends Row> extends ListeningScreen<HistoryProps<R>> {
  /** None until the settings are read. */
  filter: Filter | undefined;
  filterOpened = false;
  status: keyof HistoryKind<R>["titles"] = "notLoaded";
  sort: Sort = { index: 0, direct: true };
  readonly menu = new PageMenu<R | undefined>(
    () => this.redraw(),
    (command, row) => this.onCommand(command, row),
  );
  /** The command of the open menu that waits for its instrument's quotes. */
  private delayedOperation: { command: MENU; currency: InstrumentId } | undefined;
  /** The filter is to open when the line is back. */
  private isFilterDue = false;
  /**
   * Tells `shown`, after its wait for the settings, whether the screen has been removed in the
   * meantime.
   */
  private isShown = false;

  private get kind() {
    return this.owner.kind;
  }

  /**
   * The cast holds only as long as each kind has a name of its own, since rows are looked up by
   * that name.
   */
  get kept(): KeptHistory<R> {
    return this.owner.root.keptHistory(this.kind.name) as KeptHistory<R>;
  }

  /**
   * Merges into the kept record: a change of `isComplete` alone leaves the rows and the total as
   * they were.
   */
  private keep(change: Partial<KeptHistory<R>>): void {
    this.owner.root.keepHistory(this.kind.name, { ...this.kept, ...change });
  }

  /**
   * The filter and the sort are set before the base class takes over. If the screen was removed
   * during the wait, super.shown() must not run, as `removed` has already passed and would not
   * undo it.
   */
  override async shown(): Promise<void> {
    this.isShown = true;
    await this.open();
    if (this.isShown) super.shown();
  }

  override removed(): void {
    this.isShown = false;
    super.removed();
  }

  /** On the filter for a login's first time and after each logon of the user, otherwise on the kept rows. */
  private async open(isNewLogin = false): Promise<void> {
    const { kernel, kind } = this;
    const section = kernel.getLoginPreferences();
    // Waits for all three settings before touching any field, so no render sees a new filter with
    // an old sort.
    const [filter, sort, firstLoad] = await Promise.all([
      loadFilter(kernel, kind.filter),
      kind.loadSort(section),
      getSettingBool(section, kind.filter.keys.firstLoad, true),
    ]);
    this.filter = filter;
    this.sort = sort;
    // Any one of the three opens the filter. The kernel's flag stays up until commitFilter clears
    // it.
    this.filterOpened = isNewLogin || firstLoad || kernel[kind.firstConnection];
    if (this.filterOpened) this.status = "notLoaded";
    else this.status = this.kept.isComplete ? "complete" : "interrupted";
    this.redraw();
  }

  override async onProcess(event: AppEvent): Promise<boolean> {
    switch (event.code) {
      case ClOperType.eAuthorized:
        await this.onAuthorized();
        break;
      case ClOperType.eDisconnected:
      case ClOperType.eTotalDisconnected:
        // Must come before `filterOpened` is reset. When a second disconnect event follows the
        // first, the filter is already closed, and `||=` keeps the note that a plain assignment
        // would erase.
        this.isFilterDue ||= this.filterOpened && this.kind.resumesFilter;
        this.filterOpened = false;
        // Left at loading, the status would make onRefresh do nothing after the next logon.
        if (this.status === "loading") this.status = "interrupted";
        this.menu.close();
        break;
      case ClOperType.eQuoteSubscribe:
        this.onSubscribed(event);
        break;
      case this.kind.event:
        this.onLoaded(event);
        break;
    }
    return false;
  }

  private async onAuthorized(): Promise<void> {
    // Read and cleared at once, so the note serves one logon only, even when a changed login takes
    // the other path.
    const { isFilterDue } = this;
    this.isFilterDue = false;
    if (this.kernel.isLoginChanged()) return this.open(true);
    if (!isFilterDue) return this.onRefresh();
    this.status = "notLoaded";
    this.showFilter(true);
  }

  // loading

  showFilter(opened: boolean): void {
    this.filterOpened = opened;
    this.redraw();
  }

  commitFilter(filter: Filter): void {
    this.filter = filter;
    // Clears the rows before the request, or those of the former filter would stand under the new
    // one while it loads.
    this.keep({ rows: [], total: undefined, isComplete: false });
    this.kernel[this.kind.firstConnection] = false;
    this.request(filter);
    this.redraw();
  }

  private onRefresh(): void {
    if (this.filter && this.status !== "loading") this.request(this.filter);
  }

  private request(filter: Filter): void {
    const { kernel, kind } = this;
    if (!kernel.isConnected()) return;
    this.filterOpened = false;
    // The old rows stay on show during a refresh but no longer count as complete, so a screen
    // opened before the load ends starts as interrupted.
    this.keep({ isComplete: false });
    // Withdraws a stop that stopLoading may have left set, so that it does not end the new load.
    kernel[kind.stop](false);
    // The count goes out as null when its box is off, although the filter still holds a number. An
    // operation id of 0 counts as a request that did not start, so the status does not wait for
    // packets.
    const operId = kind.request(this.owner.root, filter, filter.isLastChecked ? filter.last : _LONG_NULL_);
    this.status = operId === 0 ? "interrupted" : "loading";
    this.redraw();
    void saveFilter(kernel.getLoginPreferences(), kind.filter, filter);
  }

  /** The next packet ends the load. */
  private stopLoading(): void {
    if (this.status !== "loading") return;
    this.kernel[this.kind.stop](true);
    this.status = "interrupted";
    this.redraw();
  }

  /**
   * `objectId` marks the last packet. Without an error, a packet with 0 there changes nothing and
   * the load goes on; an error ends the load at whichever packet it comes.
   */
  private onLoaded({ error, objectId: isLast }: AppEvent): void {
    const isComplete = error === 0;
    if (isComplete && !isLast) return;
    const { kernel, kind } = this;
    kernel[kind.stop](false);
    // After an error, a kind that does not show parts keeps the rows it had, already marked
    // incomplete by `request`.
    if (isComplete || kind.showsPart) {
      const { rows, total } = kind.buildData(kernel);
      this.keep({ rows: this.sortData(rows), total, isComplete });
    }
    // It offers only to stop.
    if (this.status === "loading") this.menu.close();
    this.status = isComplete ? "complete" : "interrupted";
    this.redraw();
  }

  // sorting

  private sortData(rows: readonly R[]): readonly R[] {
    // A sort without a key leaves the rows in the order in which they were built.
    const key = this.kind.sorts[this.sort.index]?.[1];
    return key ? sorted(rows, key, !this.sort.direct) : rows;
  }

  /** The sort in force turns round; another begins in direct order. */
  private chooseSort(index: number): void {
    // From index 2 in direct order, choosing 2 gives reverse and choosing it again gives direct;
    // choosing 0 gives direct order in either case.
    this.sort = { index, direct: index !== this.sort.index || !this.sort.direct };
    this.keep({ rows: this.sortData(this.kept.rows) });
    this.redraw();
    void this.kind.saveSort(this.kernel.getLoginPreferences(), this.sort);
  }

  // menus

  /** Opens the menu of a row or, without one, of the screen. */
  readonly selectItem = (row?: R): void => {
    // A command still waiting belongs to the menu opened before, and must not run from this one.
    this.delayedOperation = undefined;
    if (this.status === "loading") this.menu.open(row, loadingMenu());
    else if (!row) this.menu.open(row, screenMenu());
    else {
      // A row without a currency id, or a storage that holds no currencies yet, gets the row menu
      // without an instrument.
      const canTrade = row.currency !== undefined && this.kernel.storage.getCurrencyCount() > 0;
      this.menu.open(row, rowMenu(canTrade ? row.instrument : undefined));
    }
  };

  /**
   * Commands from `firstSort` upwards carry a sort's index: `firstSort` + 2 means index 2. That
   * test comes first, so other commands must have lower values. When `act` returns false, the
   * row's menu is opened again, because onSubscribed runs a waiting command only while the menu is
   * visible.
   */
  private onCommand(command: MENU, row: R | undefined): void {
    this.delayedOperation = undefined;
    if (command >= MENU.firstSort) this.chooseSort(command - MENU.firstSort);
    else if (command === MENU.filter) this.showFilter(true);
    else if (command === MENU.refresh) this.onRefresh();
    else if (command === MENU.stopLoading) this.stopLoading();
    else if (command === MENU.sort) this.openSortMenu();
    else if (row?.currency !== undefined && !this.act(command, row.currency))
      this.menu.open(row, this.menu.items);
  }

  private openSortMenu(): void {
    const items = this.kind.sorts.map(([label], i) => ({
      label: loadString(label),
      command: MENU.firstSort + i,
    }));
    this.menu.open(undefined, items, loadString("IDS_SORT"), MENU.firstSort + this.sort.index);
  }

  /** False when it cannot be done, or not before the instrument has quotes. */
  private act(command: MENU, id: InstrumentId): boolean {
    const { root } = this.owner;
    const currency = this.kernel.getCurrency(id);
    // The instrument's information needs only a valid currency; a deal, an order or a chart needs
    // its quotes subscribed.
    if (command === MENU.info ? currency.valid() : currency.isSubscribed()) {
      if (command === MENU.info) root.showInstrumentInfo(id);
      else if (command === MENU.deal) root.makeDeal(id);
      else if (command === MENU.order) root.setOrder(id);
      else void root.openChart(id);
      return true;
    }
    const isListed =
      currency.valid() && this.kernel.storage.instr_category_links.some((link) => link.objId === id);
    // Read before subscribeQuote is called, so it tells of a subscription already under way. In
    // that case a result of 0 from the call still leaves something to wait for.
    const isOnItsWay = currency.subscrState === ePreSubscribe;
    const isComing = isListed && (root.subscribeQuote(id) !== 0 || isOnItsWay);
    if (isComing) this.delayedOperation = { command, currency: id };
    else messageBox(loadString("IDS_INSTRUMENT_NOT_FOUND"));
    return false;
  }

  /** The root tells of a refusal. */
  private onSubscribed({ objectId, error }: AppEvent): void {
    const waiting = this.delayedOperation;
    // Quotes for another instrument leave the waiting command in place.
    if (!this.menu.visible || waiting?.currency !== objectId) return;
    this.delayedOperation = undefined;
    // Goes back through the menu, so the command takes the same path as a press and finds the
    // currency subscribed this time.
    if (error === 0) this.menu.onCommand(waiting.command);
  }
}
