/*
 * Drives the orders page on a `PageDesk`: a test puts orders into storage with `hold`, tells the
 * page an event, and then reads its cards, menu and question. What the page sent to the server is
 * found in `desk.sent`, and what it asked of the root in `desk.opened`. `hold` alone does not
 * rebuild the list, so an event has to follow before the cards are read.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ClOperType, QM, TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import { type InstrumentId, Int64, type OperId, type OrderId, type OrderKey } from "#/core/ids";
import type { TranTTOrderDel } from "#/protocol/messages";
import type { TOrder } from "#/protocol/model/positions";
import { buyColor, priceParts } from "#/trading/prices/prices";
import { EURUSD, XAUUSD } from "#/trading/testing";
import { PageDesk } from "../testing";
import { MENU } from "./commands";
import { Orders } from "./Orders";

const { eAuthorized, eDisconnected, eOrders, eChangeOrder, eDeleteOrder, eMakeOrder, eOrdersMenu } =
  ClOperType;
const { otPending, otOCO, otActivation, otPosition } = TOrdType;

let desk: PageDesk<Orders>;
let page: Orders;
// A new desk for each test keeps sent requests and the chosen sort from reaching the next one.
beforeEach(() => {
  desk = new PageDesk(Orders);
  page = desk.page;
});
// Real timers come back even when the test that replaced them fails halfway.
afterEach(() => void vi.useRealTimers());

const id = (key: number): OrderId => new Int64<OrderKey>(key, 0);

/**
 * A link that is left out becomes an empty number, and `[0, 22]` fills only the second link.
 * `values` is spread last, so it overrides the defaults, as `leg` does with `subType` and
 * `active`.
 */
function hold(key: number, type: TOrdType, links: number[] = [], values: Partial<TOrder> = {}): void {
  const [idRefOrder1 = new Int64<OrderKey>(), idRefOrder2 = new Int64<OrderKey>()] = links.map(id);
  desk.order(key, {
    type,
    idRefOrder1,
    idRefOrder2,
    subType: TOrdSubtype.osbtFirst,
    active: true,
    ...values,
  });
}
const leg = { subType: TOrdSubtype.osbtSecond, active: false };

/** A pending order with its exits, of which the stop loss came first. */
function holdGroup(): void {
  hold(12, otPending, [11, 13], leg);
  hold(11, otPending, [12, 13]);
  hold(13, otPending, [11, 12], leg);
}

const cards = () => page.orders.map(({ order }) => order.idOrder.get());

/**
 * Takes the user's way through the card's menu and returns the question's text. The key must be
 * that of the order a card stands for, not of a leg shown on it.
 */
function ask(key: number): string {
  const item = page.orders.find(({ order }) => order.idOrder.get() === key);
  page.selectOrder(item?.order as TOrder);
  page.menu.onCommand(MENU.delete);
  return page.question.message;
}

const asked = "Are you sure you want to delete order(s):";
const sent = () => (desk.sent as TranTTOrderDel[]).map(({ orderId }) => orderId.get());
const descriptions = () =>
  (desk.sent as TranTTOrderDel[]).map(({ operId }) => desk.kernel.getRequest(operId, false).Description);

test("deletes the group that the question lists, with one request for one Yes, and shows that it waits", async () => {
  holdGroup();
  await desk.tell(eAuthorized);
  expect(ask(11)).toBe(`${asked} #11, #12, #13`);
  page.question.answerYes();
  // The second Yes must send nothing: the one request below names 11, while its description lists
  // the whole group.
  page.question.answerYes();
  expect([sent(), descriptions()]).toEqual([[11], ["#11, #12, #13"]]);

  const [{ order }] = page.orders;
  page.selectOrder(order);
  expect(page.menu.items.find(({ command }) => command === MENU.delete)?.disabled).toBe(true);
  const { operId } = desk.sent[0] as TranTTOrderDel;
  // No request of the page has the number 999, so the order goes on waiting.
  await desk.tell(eMakeOrder, { operId: 999 as OperId });
  expect(page.isDeleting(order)).toBe(true);
  // The failure ends the waiting, and the card stays because storage still holds the order.
  await desk.tell(eDeleteOrder, { operId, error: 7, text2: "Market is closed" });
  expect([page.isDeleting(order), cards()]).toEqual([false, [11]]);
});

test("legs that have outlived their order are deleted one by one", async () => {
  // Order 11 is linked but never stored, so 12 and 13 share a card without a main order and each
  // needs its own request.
  hold(12, otPending, [11, 13], leg);
  hold(13, otPending, [11, 12], leg);
  await desk.tell(eAuthorized);
  expect(ask(12)).toBe(`${asked} #12, #13`);
  page.question.answerYes();
  expect([sent(), descriptions()]).toEqual([
    [12, 13],
    ["12", "13"],
  ]);
});

test("a question whose orders have changed is not answered any more", async () => {
  holdGroup();
  await desk.tell(eAuthorized);
  ask(11);
  // Nothing has changed in storage, so a new plan reads the same and the question stays.
  await desk.tell(eChangeOrder);
  expect(page.question.visible).toBe(true);
  // The order now links to 12 alone. The list of numbers would differ, so the question closes and
  // the Yes after it sends nothing.
  hold(11, otPending, [12]);
  await desk.tell(eChangeOrder);
  page.question.answerYes();

  ask(11);
  await desk.tell(eDisconnected);
  page.question.answerYes();
  expect(sent()).toEqual([]);
});

test("the menu acts on its order while others come and go, and closes with it", async () => {
  hold(11, otPending);
  hold(14, otPending, [], { idCurrency: XAUUSD });
  await desk.tell(eAuthorized);
  const open = () => page.selectOrder(desk.kernel.storage.getOrder(14 as OrderKey));
  for (const command of [MENU.edit, MENU.deal, MENU.order, MENU.chart, MENU.info]) {
    open();
    // The first round removes another order while the menu is open for 14; the rebuilt list must
    // not close that menu or change its order.
    desk.kernel.storage.deleteOrder(11 as OrderKey);
    await desk.tell(eDeleteOrder, { extra: 11 });
    page.menu.onCommand(command);
  }
  // Editing gets the order's number, 14; the other commands get its instrument, 12.
  expect(desk.opened).toEqual([
    "editOrder 14",
    "makeDeal 12",
    "setOrder 12",
    "openChart 12",
    "showInstrumentInfo 12",
  ]);
  open();
  desk.kernel.storage.deleteOrder(14 as OrderKey);
  await desk.tell(eDeleteOrder, { extra: 14 });
  expect(page.menu.visible).toBe(false);
});

test("deletes all orders after a question", async () => {
  const choose = async (command: MENU) => {
    await desk.tell(eOrdersMenu);
    page.menu.onCommand(command);
  };
  // Without orders the command must not even raise the question.
  await choose(MENU.delete_all);
  expect(page.question.visible).toBe(false);
  hold(11, otPending);
  await desk.tell(eOrders);
  await choose(MENU.delete_all);
  expect(desk.opened).toEqual([]);
  page.question.answerYes();
  expect(desk.opened).toEqual(["deleteAllOrders"]);
});

test("shows what is attached to an order on its card, in whatever order they came", async () => {
  holdGroup();
  hold(21, otOCO, [0, 22]);
  hold(22, otOCO, [0, 21], { subType: TOrdSubtype.osbtSecond });
  hold(31, otActivation, [32]);
  hold(32, otActivation, [31], leg);
  hold(41, otPosition);
  hold(51, otPending, [50], { subType: TOrdSubtype.osbtSecond });
  hold(62, otPending, [61, 63], leg);
  hold(63, otPending, [61, 62], leg);
  await desk.tell(eAuthorized);
  const shown = page.orders.map(({ order, isDetached, ref1, ref2 }) => [
    isDetached ? "" : order.idOrder.get(),
    ...[ref1, ref2].filter((ref) => ref.valid()).map((ref) => ref.idOrder.get()),
  ]);
  // Cards come with the greatest number first, and the detached pair is last because its sort key
  // is 0. Orders 41 and 51 get no card. Order 21 has an empty first link, so its attached order 22
  // moves up to `ref1`.
  expect(shown).toEqual([
    [31, 32],
    [21, 22],
    [11, 12, 13],
    ["", 62, 63],
  ]);
});

test("an order whose instrument has left the dictionary keeps the decimals of its price", async () => {
  // No instrument 99 is in the dictionary, yet the price must still show five decimals, all in the
  // first part.
  hold(11, otPending, [], { idCurrency: 99 as InstrumentId });
  await desk.tell(eAuthorized);
  expect(priceParts(1.2, page.orders[0])).toEqual(["1.20000", "", ""]);
});

test("sorts by the last choice, turned round by the next, and keeps that over changes and logons", async () => {
  const { odDaily, odGTC } = TOrdDuration;
  hold(999, otPending, [], { vol1ABS: 30, duration: odGTC, buy: true });
  hold(1000, otPending, [], { vol1ABS: 10, duration: odDaily, idCurrency: XAUUSD });
  hold(1001, otActivation, [1002], { vol1ABS: 0, duration: odGTC });
  hold(1002, otActivation, [1001], { ...leg, vol1ABS: 20 });
  await desk.tell(eAuthorized);
  // Numbers of three and four digits show that the keys are compared as numbers: as text, 999
  // would come first.
  expect(cards()).toEqual([1001, 1000, 999]);
  const sort = async (command: MENU) => {
    await desk.tell(eOrdersMenu);
    page.menu.onCommand(MENU.sort);
    page.menu.onCommand(command);
    return cards();
  };
  // The volumes are 10 for 1000, 20 for 1001 and 30 for 999. An activation order counts with that
  // of its attached order, here 1002, and not with its own 0.
  expect(await sort(MENU.sort_volume)).toEqual([1000, 1001, 999]);
  expect(await sort(MENU.sort_volume)).toEqual([999, 1001, 1000]);
  // Both events rebuild the list from storage; the sort survives because the kernel holds the
  // choice and its direction.
  await desk.tell(eChangeOrder);
  await desk.tell(eAuthorized);
  expect(cards()).toEqual([999, 1001, 1000]);
  expect(await sort(MENU.sort_duration)).toEqual([1000, 999, 1001]);
  expect(await sort(MENU.sort_instrument)).toEqual([999, 1001, 1000]);
  // Orders 1001 and 1000 are both not buys, and they stand as the sort by instrument left them.
  expect(await sort(MENU.sort_direction)).toEqual([1001, 1000, 999]);
  expect(await sort(MENU.sort_order_id)).toEqual([999, 1000, 1001]);
});

test("a quote reaches its instrument's cards within a second, with one redraw", () => {
  // The clock is replaced before `shown` starts the page's timer, which would otherwise run in
  // real time.
  vi.useFakeTimers();
  hold(11, otPending);
  hold(14, otPending, [], { idCurrency: XAUUSD });
  page.shown();
  const drawn = vi.fn();
  page.subscribe(drawn);
  desk.eurusd.quoteState = QM.BID_UP;
  // The last of the twenty bids is 1.1 + 20 / 100000 = 1.1002, the only one that the card has to
  // show.
  for (let i = 1; i <= 20; i++) desk.quote(1.1 + i / 1e5, 1.2);
  expect(drawn).not.toHaveBeenCalled();
  // Three seconds cover several ticks, but only the one that finds the marked instrument changed
  // may redraw.
  vi.advanceTimersByTime(3000);
  expect(drawn).toHaveBeenCalledTimes(1);
  // Order 14 comes before 11, so gold is first; its version stays 0 because no quote came for it.
  const [gold, euro] = page.orders;
  expect([euro.idCurrency, euro.bid, euro.color, euro.version, gold.version]).toEqual([
    EURUSD,
    1.1002,
    buyColor,
    1,
    0,
  ]);
  page.removed();
});
