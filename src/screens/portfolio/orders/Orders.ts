/*
 * Keeps the cards of the working orders in step with the account, and runs their menus and the
 * question before a deletion. Events about orders lead to `buildList`, which makes new items from
 * storage and hands them to `setList`; a quote only marks its instrument, and `onTimer` later
 * updates the existing items in place. Menu commands arrive in `run`, and a confirmed deletion is
 * sent by `delete`. `deletions` links requests to their orders until they fail, are answered or
 * the connection goes, and the menu and the cards read the waiting state from it.
 */
import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { TabProps } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromNumber1 } from "#/core/format";
import type { OperId, OrderKey } from "#/core/ids";
import { loadString } from "#/core/strings";
import type { TOrder } from "#/protocol/model/positions";
import { PageMenu, PageQuestion } from "#/trading/lists/PageMenu";
import { QuoteMarks } from "#/trading/lists/QuoteMarks";
import {
  type DeletionPlan,
  deletionPlan,
  orderCards,
  orderNumbers,
  plainOrderNumbers,
} from "#/trading/orderGroups";
import { isolated } from "#/trading/texts";
import { holdWhileFlying } from "../holdWhileFlying";
import { MENU } from "./commands";
import { orderMenu, pageMenu, sortMenu } from "./menus";
import { Item } from "./OrderItem";
import { chooseSort, sortInForce, sortItems } from "./sortOrder";

/**
 * The working orders, a card for each group; those of open positions stand with their positions.
 * It claims no event. `active` tells that the user sees this page.
 */
export class Orders extends ListeningScreen<TabProps> {
  orders: Item[] = [];
  /** The server has listed the orders since the logon: before, none may mean that they are on their way. */
  isListed = false;
  readonly changes = new QuoteMarks();
  /** Opened for an order; the menu of the tool bar is for the whole page. */
  readonly menu = new PageMenu<TOrder | undefined>(
    () => this.redraw(),
    (command, order) => this.run(command, order),
  );
  readonly question = new PageQuestion(() => this.redraw());
  readonly onScroll = holdWhileFlying(this.changes);
  /** The order whose deletion is asked about. */
  private asked: TOrder | undefined;
  /** Requests that the server has not answered, each with its order. */
  private readonly deletions = new Map<OperId, OrderKey>();

  override shown(): void {
    super.shown();
    this.changes.start((ids) => this.onTimer(ids));
    this.buildList();
  }

  override removed(): void {
    this.changes.stop();
    super.removed();
  }

  /** A hidden page follows the account, and shows it when it is drawn next. */
  override redraw(): void {
    if (this.owner.active) super.redraw();
  }

  override onProcess({ code, operId, objectId, error }: AppEvent): boolean {
    switch (code) {
      case ClOperType.eQuote:
        this.changes.mark(objectId);
        break;
      case ClOperType.eAuthorized:
        // Marks, menu and question belong to the time before the logon. `isListed` stays as it is,
        // since only `eOrders` sets it.
        this.changes.clear();
        this.menu.close();
        this.question.close();
        this.buildList();
        break;
      case ClOperType.eDisconnected:
        this.menu.close();
        this.empty();
        break;
      case ClOperType.eTotalDisconnected:
        this.empty();
        break;
      // `eChangeTSOrder` comes with quotes and tells of a position's stop loss, which has no card here.
      case ClOperType.eOrders:
        this.isListed = true;
        this.buildList();
        break;
      case ClOperType.eSetOrder:
      case ClOperType.eChangeOrder:
        this.buildList();
        break;
      case ClOperType.eDeleteOrder:
        // A failure frees the order for another try. After a success the entry stays until
        // `eMakeOrder` brings the same `operId` or `empty` clears the map.
        if (error !== 0) this.deletions.delete(operId);
        this.question.close();
        this.buildList();
        break;
      case ClOperType.eMakeOrder:
        // `Map.delete` is true only for a request of this page, so an answer to another one
        // rebuilds nothing.
        if (this.deletions.delete(operId)) this.buildList();
        break;
      case ClOperType.eForceUpdate:
        this.redraw();
        break;
      case ClOperType.eOrdersMenu:
        this.menu.open(undefined, pageMenu(this.orders.length > 0));
        break;
    }
    return false;
  }

  // the list

  private buildList(): void {
    const { storage } = this.kernel;
    const items = orderCards(storage).map((order) => new Item(order, storage));
    for (const { idCurrency } of items) {
      if (!this.kernel.getCurrency(idCurrency).isSubscribed()) this.kernel.subscribeQuote(idCurrency);
    }
    this.setList(sortItems(items, this.kernel));
  }

  private empty(): void {
    this.isListed = false;
    this.changes.clear();
    // An entry left here would keep its order marked as waiting after the next logon.
    this.deletions.clear();
    this.question.close();
    this.setList([]);
  }

  private setList(items: Item[]): void {
    this.orders = items;
    // The page's own menu, opened with `undefined`, survives a new list; an order's menu closes
    // once storage no longer holds the order.
    this.menu.closeIf((order) => order !== undefined && !this.isHeld(order));
    // The answer would delete another group than the question lists.
    if (this.asked && this.question.message !== this.deletionText(this.plan(this.asked)))
      this.question.close();
    this.redraw();
  }

  private isHeld(order: TOrder): boolean {
    return this.kernel.storage.orders.has(order.idOrder.get());
  }

  private onTimer(ids: ReadonlySet<number>): void {
    let changed = false;
    for (const item of this.orders) {
      // There is no exit at the first change: every card of a marked instrument must take the
      // prices, and one redraw then serves them all.
      if (ids.has(item.idCurrency) && item.update(this.kernel.getCurrency(item.idCurrency))) changed = true;
    }
    if (changed) this.redraw();
  }

  // menus

  readonly selectOrder = (order: TOrder): void => {
    const name = this.kernel.storage.getCurrencyName(order.idCurrency);
    this.menu.open(order, orderMenu(name, this.isDeleting(order)));
  };

  private run(command: number, order: TOrder | undefined): void {
    // Both menus offer `delete_all`, so it is tested before the order. A command left over at the
    // end is taken for a sort, so a new command of the page menu needs its own branch above that.
    if (command === MENU.delete_all) this.askToDeleteAll();
    else if (order) this.runFor(command, order);
    else if (this.orders.length === 0) return;
    else if (command === MENU.sort) {
      this.menu.open(undefined, sortMenu(), loadString("IDS_SORT"), sortInForce(this.kernel).command);
    } else {
      chooseSort(command, this.kernel);
      this.setList(sortItems(this.orders, this.kernel));
    }
  }

  private runFor(command: number, order: TOrder): void {
    const { root } = this.owner;
    const { idCurrency } = order;
    if (command === MENU.edit) root.editOrder(order.idOrder.get());
    else if (command === MENU.delete) this.askToDelete(order);
    else if (command === MENU.deal) root.makeDeal(idCurrency);
    else if (command === MENU.order) root.setOrder(idCurrency);
    else if (command === MENU.chart) void root.openChart(idCurrency);
    else if (command === MENU.info) root.showInstrumentInfo(idCurrency);
  }

  // deletion

  /** The server has not answered yet. */
  isDeleting(order: TOrder): boolean {
    // Only orders that a request names count: when 11 goes with its legs 12 and 13 in one request,
    // 12 and 13 are not reported.
    return [...this.deletions.values()].includes(order.idOrder.get());
  }

  private askToDeleteAll(): void {
    if (this.orders.length === 0) return;
    const { root } = this.owner;
    // With no order asked about, `setList` leaves this question open while orders come and go.
    this.asked = undefined;
    this.question.ask(loadString("IDS_CLOSE_ALLORDERS_QUESTION"), () => root.deleteAllOrders());
  }

  private askToDelete(order: TOrder): void {
    // The plan is made once, for both the text and the answer. `setList` closes the question when
    // a new plan would read differently, so Yes acts on what was listed.
    const plan = this.plan(order);
    this.asked = order;
    this.question.ask(this.deletionText(plan), () => this.delete(plan));
  }

  private plan(order: TOrder): DeletionPlan {
    return deletionPlan(order, this.kernel.storage);
  }

  private deletionText({ ids }: DeletionPlan): string {
    return `${loadString("IDS_DELETE_ORDER_REQUEST_YESNO")} ${ids.map(fromNumber1).map(isolated).join(", ")}`;
  }

  private delete({ ids, requests }: DeletionPlan): void {
    for (const { idCurrency, idOrder } of requests) {
      // A group of 11, 12 and 13 that needs one request is described by all its numbers, "#11,
      // #12, #13"; two legs left alone need two requests, described as "12" and "13".
      const description = requests.length > 1 ? plainOrderNumbers([idOrder.get()]) : orderNumbers(ids);
      const request = this.kernel.deleteOrder(idCurrency, idOrder, description);
      // A result of 0 is not stored, so that order does not count as waiting.
      if (request !== 0) this.deletions.set(request, idOrder.get());
    }
    this.buildList();
  }
}
