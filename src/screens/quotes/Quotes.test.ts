/*
 * Checks the quotes list by its rows, its stored order per login, the moments at which it draws
 * and its menu. The tests play the server: they change the currencies of a test market, then tell
 * the list of the matching event and compare. Time stands still unless a test moves it, so the
 * delay between a price and its drawing can be measured exactly. Orders are compared as ids and
 * rows as names, so each test gives its instruments ids whose order differs from that of the names
 * where this matters.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { REG_QUOTES_ORDER } from "#/connection/settings/names";
import { ClOperType, eSubscribed, eUnSubscribed, QM, TInstrumentTradeState } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { buyColor, grayColor, textColor } from "#/trading/prices/prices";
import { Market, tell } from "#/trading/testMarket";
import { MENU, Quotes } from "./Quotes";

const { eQuote, eQuoteSubscribe, eQuoteUnSubscribe, eQuotesOrder, eAuthorized, eDisconnected } = ClOperType;

// The fake clock must be there before a list is made, so that the timers of the list obey
// advanceTimersByTime().
beforeEach(() => {
  setPlatform(createNodePlatform());
  vi.useFakeTimers();
});
afterEach(() => void vi.useRealTimers());

async function show(market: Market, active = true): Promise<Quotes> {
  const list = new Quotes({ root: market.root, active });
  await list.shown();
  return list;
}

const names = (list: Quotes): string => list.quotes.map((row) => row.name).join(" ");
/**
 * Orders are stored under the login, which lets a test look at one user's order while another is
 * logged in.
 */
const stored = (user: string) => getSettingValue(`LOGIN_${user}`, REG_QUOTES_ORDER, "");
const store = (user: string, order: string) => setSettingValue(`LOGIN_${user}`, REG_QUOTES_ORDER, order);

/** The answers to subscriptions; the last one ends the batch. */
async function subscribe(market: Market, list: Quotes, ids: number[], extra: number): Promise<void> {
  for (const id of ids) {
    // The state comes before the event, so that the list finds the instrument subscribed when it
    // hears of the answer.
    market.kernel.getCurrency(id as InstrumentId).subscrState = eSubscribed;
    await tell(list, eQuoteSubscribe, { objectId: id, extra });
  }
  await tell(list, eQuoteSubscribe, { extra });
}

test("a new login starts by name; what the user adds goes to the end, what the user removes leaves the order", async () => {
  const market = new Market();
  const list = await show(market);
  for (const [id, name] of [
    [7, "B"],
    [5, "C"],
    [9, "A"],
  ] as const)
    market.add(id, name, { used: false });
  // B has the id 7 and C the id 5, so 7;5 proves that a new login is sorted by name and not by id.
  await subscribe(market, list, [7, 5], 1);
  expect([names(list), await stored("anna")]).toEqual(["B C", "7;5"]);

  // A comes last although it would be first by name: once there is an order, an addition no longer
  // sorts the list.
  await subscribe(market, list, [9], 0);
  expect([names(list), await stored("anna")]).toEqual(["B C A", "7;5;9"]);

  // The first event names the instrument, the second has no id and ends the batch. The stored
  // order is compared after both.
  await tell(list, eQuoteUnSubscribe, { objectId: 5 });
  await tell(list, eQuoteUnSubscribe);
  expect([names(list), await stored("anna")]).toEqual(["B A", "7;9"]);
});

test("every login keeps its own order, also while one follows the other", async () => {
  await store("anna", "5;7;9");
  await store("bert", "9;5");
  const market = new Market("anna");
  for (const [id, name] of [
    [7, "B"],
    [5, "C"],
    [9, "A"],
  ] as const)
    market.add(id, name);
  const list = await show(market);
  expect(names(list)).toBe("C B A");

  // The rows must be gone before the next login, or anna's instruments could end up in bert's
  // order.
  await tell(list, eDisconnected);
  expect(names(list)).toBe("");
  market.logIn("bert");
  await tell(list, ClOperType.eForceUpdate);
  await subscribe(market, list, [7, 5, 9], 1);
  // Seven is in no order of bert's: it stands first.
  expect(names(list)).toBe("B A C");
  await tell(list, eAuthorized);
  // Following the answers must not write anything: 7 stands first on the screen, yet bert's stored
  // order is still 9;5, and anna's is untouched.
  expect([names(list), await stored("anna"), await stored("bert")]).toEqual(["B A C", "5;7;9", "9;5"]);

  // The order changes in the settings first, and the event then makes the list read it again.
  await store("bert", "7;9;5");
  await tell(list, eQuotesOrder);
  expect(names(list)).toBe("B A C");
});

test.each([
  ["5;7;9", "C B A", "5;7;9"],
  ["", "A B C", "9;7;5"],
])(
  "a working order whose instrument answers last at a logon leaves the order %j",
  async (order, rows, kept) => {
    await store("anna", order);
    const market = new Market();
    for (const [id, name] of [
      [7, "B"],
      [5, "C"],
      [9, "A"],
    ] as const)
      market.add(id, name, { used: false });
    const list = await show(market);
    // The batch ends with extra 0, as when the user adds something, and the answers come as 9, 7,
    // 5. They still must not count as additions: a stored 5;7;9 keeps its order, and without one
    // the names decide.
    await subscribe(market, list, [9, 7, 5], 0);
    expect([names(list), await stored("anna")]).toEqual([rows, kept]);
  },
);

test("prices change once a second, and not while subscriptions are answered, unless an answer stays out", async () => {
  const market = new Market();
  const euro = market.add(6, "EURUSD");
  const list = await show(market);
  const drawn = vi.fn();
  list.subscribe(drawn);
  // Sends eight events for one price, so that a list drawing at each event would be noticed in the
  // count of drawings.
  const quote = async (bid: number) => {
    Object.assign(euro, { bid, ask: bid + 0.0002, quoteState: QM.BID_UP });
    for (let bar = 0; bar < 8; bar++) await tell(list, eQuote, { objectId: 6 });
  };
  const bid = () => list.quotes[0].bid_.join("");

  await quote(1.1);
  await quote(1.2);
  // No time has passed, so neither price is on the screen; after one second the later one appears
  // with a single drawing.
  expect([bid(), drawn.mock.calls.length]).toEqual(["", 0]);
  vi.advanceTimersByTime(1000);
  expect([bid(), list.quotes[0].color, drawn.mock.calls.length]).toEqual(["1.20000", buyColor, 1]);
  // Nothing has changed since, so the passing seconds bring no further drawing.
  vi.advanceTimersByTime(5000);
  expect(drawn).toHaveBeenCalledTimes(1);

  // The answers calm the colour down, and the trade state turns it grey.
  euro.quoteState = QM.EMPTY;
  await tell(list, ClOperType.eQuoteReset, { objectId: 6 });
  vi.advanceTimersByTime(1000);
  expect(list.quotes[0].color).toBe(textColor);
  euro.tradeState = TInstrumentTradeState.itsNoTrades;
  await tell(list, eQuote, { objectId: 6 });
  vi.advanceTimersByTime(1000);
  expect(list.quotes[0].color).toBe(grayColor);

  market.add(7, "GBPUSD");
  // The batch is left open, since no event without an id follows. Prices are held back for it:
  // after three seconds the old one still stands, after six the list has given up waiting and
  // shows 1.3.
  await tell(list, eQuoteSubscribe, { objectId: 7 });
  await quote(1.3);
  vi.advanceTimersByTime(3000);
  expect(bid()).toBe("1.20000");
  vi.advanceTimersByTime(3000);
  expect(bid()).toBe("1.30000");
});

test("a hidden list takes new prices without drawing", async () => {
  const market = new Market();
  const euro = market.add(6, "EURUSD");
  const list = await show(market, false);
  const drawn = vi.fn();
  list.subscribe(drawn);
  euro.bid = 1.5;
  // The row takes the price although nobody looks, so it is up to date when the list comes into
  // view.
  await tell(list, eQuote, { objectId: 6 });
  vi.advanceTimersByTime(1000);
  expect([list.quotes[0].bid, drawn.mock.calls.length]).toEqual([1.5, 0]);
});

test("what the server refuses changes nothing", async () => {
  const market = new Market();
  market.add(6, "EURUSD");
  market.add(7, "GBPUSD", { used: false });
  const list = await show(market);
  // The currency states are left as they were; the error code alone has to keep GBPUSD out and
  // EURUSD in.
  await tell(list, eQuoteSubscribe, { objectId: 7, error: 12 });
  await tell(list, eQuoteUnSubscribe, { objectId: 6, error: 12 });
  expect(names(list)).toBe("EURUSD");
});

test("the menu acts on its instrument, and removes only what is free by then", async () => {
  const market = new Market();
  const euro = market.add(6, "EURUSD");
  const pound = market.add(7, "GBPUSD");
  const list = await show(market);
  // Relies on removal being the last item of the menu.
  const canRemove = () => !list.menu.items.at(-1)?.disabled;

  list.selectItem(euro.id);
  expect(canRemove()).toBe(true);
  // The position opens while the menu is up, so the item was enabled when drawn. The command has
  // to check again, and the log stays empty.
  market.open(1, 1000, euro.id);
  list.menu.onCommand(MENU.remove);
  expect(market.log).toEqual([]);
  list.selectItem(euro.id);
  expect(canRemove()).toBe(false);
  list.menu.onCommand(MENU.deal);

  market.order(5, { idCurrency: pound.id });
  list.selectItem(pound.id);
  expect(canRemove()).toBe(false);
  // Without its order the pound is free again, and this time the removal goes through to the
  // market.
  market.kernel.storage.clearOrders();
  list.selectItem(pound.id);
  list.menu.onCommand(MENU.remove);
  expect(market.log).toEqual(["makeDeal 6", "removeInstrument 7"]);

  list.selectItem(pound.id);
  pound.subscrState = eUnSubscribed;
  // The menu belongs to an instrument that has just left the list, so it has to close with it.
  await tell(list, eQuoteUnSubscribe, { objectId: 7 });
  expect(list.menu.visible).toBe(false);
  // The euro is free now but the only row left, and the last one cannot be removed.
  euro.clearPositions();
  list.selectItem(euro.id);
  expect(canRemove()).toBe(false);
  await tell(list, eDisconnected);
  expect(list.menu.visible).toBe(false);
});
