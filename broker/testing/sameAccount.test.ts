/*
 * Trades through the engine at a local broker and checks that the account built up from single
 * results equals the one loaded afresh. After a step, the test waits for the answer, takes a
 * snapshot, logs on again and compares the two. Prices move when a test sets them, so the levels
 * of orders are chosen relative to the bid and ask noted before each test.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import type { Connection } from "#/connection/Connection";
import { ClOperType, TInstrumentTradeState, TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { type DealKey, type InstrumentId, Int64, type OperId, type OrderId, type OrderKey } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import type { TOrder } from "#/protocol/model/positions";
import { type Started, startEngine } from "../../src/connection/testing/testEngine";
import { type Broker, FIRST_LOGINS, startBroker } from "../index";
import resources from "../resources.json";

// What the app makes of the results must be what the server tells at the next logon.

const EURUSD = 6 as InstrumentId;
const POINT = 0.00001;
const password_constants = resources.password_constants as [number, number, number, number];

let broker: Broker;
let app: Started;
let engine: Connection;
let bid: number;
let ask: number;

async function logon(): Promise<void> {
  const { login, password } = FIRST_LOGINS.demo;
  await engine.log_in(login, password, false, true);
  // The working orders come unasked, before or after the logon is complete.
  const missing = new Set([ClOperType.eOpenPositions, ClOperType.eOrders]);
  // The predicate changes the set: a code counts the first time it comes, and the wait ends when
  // both have been seen, in whatever order.
  await app.root.events.next(({ code }) => missing.delete(code) && missing.size === 0);
}

beforeEach(async () => {
  broker = await startBroker({ walk: false });
  const addresses = { def_addr_list_real: "", def_addr_list_demo: `127.0.0.1:${broker.port}` };
  app = await startEngine([], { resources: { ...addresses, password_constants } });
  engine = app.engine;
  await logon();
  // Noted once, after the logon. Later setPrice calls do not change these two, so levels such as
  // ask + 0.01 keep their meaning through a whole test.
  ({ bid, ask } = broker.price(EURUSD));
});
afterEach(async () => {
  engine.disconnect();
  await broker.close();
});

/**
 * Waits for the event that carries both this operation's id and the expected code, and fails on a
 * nonzero error. An id of 1 or less fails at once instead of leaving the test to wait for an
 * answer.
 */
async function answerTo(operId: OperId, code: ClOperType): Promise<AppEvent> {
  expect(operId).toBeGreaterThan(1);
  const answer = await app.root.events.next((event) => event.operId === operId && event.code === code);
  expect(answer).toMatchObject({ error: 0 });
  return answer;
}

/** The account as a user sees it: figures rounded, volumes without the sign that orders of new positions carry. */
function account() {
  // Fields set to 0 here, lastSwap and optMask, are left out of the comparison. Ids and times
  // become plain numbers, and both lists are sorted by id, because the order of arrival may differ
  // between live results and a fresh load.
  const { currencies, orders, margin } = engine.storage;
  // A name of an order that has gone shows nothing.
  const named = (id: OrderId) => (orders.has(id.get()) ? id.get() : 0);
  const positions = [...currencies.values()].flatMap((currency) => [...currency.positions.values()]);
  return {
    positions: positions
      .map((position) => ({ ...position, openTime: position.openTime.get(), lastSwap: 0 }))
      .sort((a, b) => a.idDeal.get() - b.idDeal.get()),
    orders: [...orders.values()]
      .map((order) => ({
        ...order,
        vol1ABS: Math.abs(order.vol1ABS),
        optMask: 0,
        idRefOrder1: named(order.idRefOrder1),
        idRefOrder2: named(order.idRefOrder2),
        priceABS: order.priceABS.toFixed(5),
        tmSet: order.tmSet.get(),
        tmAct: order.tmAct.get(),
        tmClose: order.tmClose.get(),
      }))
      .sort((a, b) => a.idOrder.get() - b.idOrder.get()),
    balance: margin.balance,
  };
}

async function expectSameAfterLogon(): Promise<void> {
  // Its answer comes behind everything that the server has to say so far.
  await answerTo(engine.requestAccountInfo(), ClOperType.eAccountInfo);
  // The snapshot has to be taken before the disconnect, and after the answer above, or late
  // results could be missing from it.
  const before = account();
  engine.disconnect();
  await logon();
  expect(account()).toEqual(before);
}

/**
 * Opens 10,000 at the side a client would pay, ask for a buy and bid for a sell, and returns the
 * position as the engine stored it. The answer's extra holds the key of the deal.
 */
const deal = (buy: boolean, stopLoss = _TRATE_NULL_, takeProfit = _TRATE_NULL_, tsDistance = _LONG_NULL_) =>
  answerTo(
    engine.requestDeal({
      currency: EURUSD,
      volume: 10_000,
      price: buy ? ask : bid,
      buy,
      lock: true,
      stopLoss,
      takeProfit,
      byAnyPrice: true,
      deviation: 0,
      tsDistance,
      description: "",
    }),
    ClOperType.eMakeDeal,
  ).then(({ extra }) => engine.storage.getPosition(EURUSD, extra as DealKey));

const common = { currency: EURUSD, duration: TOrdDuration.odGTC, description: "" };
const leg = (price: number, buy: boolean, limit: boolean) => ({
  price,
  buy,
  limit,
  lock: true,
  volume: 10_000,
});
/**
 * Callers take the newest orders from the end of this list, so it must keep the order in which the
 * storage holds them.
 */
const mine = (type: TOrdType): TOrder[] =>
  [...engine.storage.orders.values()].filter((order) => order.idCurrency === EURUSD && order.type === type);
/**
 * Stands where an order id is required but there is no such order.
 */
const none = new Int64<OrderKey>();

test("positions with exits, changed, trailed and unlocked", async () => {
  const long = await deal(true, bid - 0.01, ask + 0.01);
  await expectSameAfterLogon();

  const exits = { currency: EURUSD, deal: long.idDeal, description: "" };
  // Moves the stop loss from 0.01 to 0.02 below the bid. The null take profit asks for its
  // removal, which is checked below.
  const moved = { ...exits, stopLoss: bid - 0.02, takeProfit: _TRATE_NULL_, tsDistance: _LONG_NULL_ };
  await answerTo(engine.changePositionOrders(moved), ClOperType.eMakeOrder);
  await expectSameAfterLogon();
  expect(engine.storage.getPosition(EURUSD, long.idDeal.get()).idOrder_TakeProfit.valid()).toBe(false);

  // An opposite deal of the same volume, locked, so it stands beside the long one. Unlocking the
  // two then leaves nothing of the long position.
  const short = await deal(false);
  await answerTo(engine.unlockPositions(EURUSD, long.idDeal, short.idDeal, ""), ClOperType.eUnlockPositions);
  expect(engine.storage.getPosition(EURUSD, long.idDeal.get()).valid()).toBe(false);
  await expectSameAfterLogon();

  await deal(true);
  // The flag picks the buys; a sell would be left open. That is why the check looks just at
  // positions with a positive vol1.
  await answerTo(engine.closeAllPositions(EURUSD, true, ""), ClOperType.eClosePosition);
  expect([...engine.getCurrency(EURUSD).positions.values()].filter(({ vol1 }) => vol1 > 0)).toEqual([]);
  await expectSameAfterLogon();
});

// The stop trails by 100 points. The highest quote is 250 points above the starting ask, which
// puts the stop at 150; the fall to 140 must not pull it back. While the instrument is out of
// trade, 140 closes nothing although it lies behind the stop.
test("a trailing stop follows the price here and at the server, also out of trade", async () => {
  const long = await deal(true, _TRATE_NULL_, _TRATE_NULL_, 100);
  const stop = () => engine.storage.getOrder(long.idOrder_StopLoss.get());
  const quote = async (points: number) => {
    const price = ask + points * POINT;
    broker.setPrice(EURUSD, price);
    // Half a point of tolerance absorbs floating point noise and still tells neighbouring prices
    // apart. Waiting here makes sure that the engine has seen one quote before the next is set.
    await app.root.events.next(() => Math.abs(engine.getCurrency(EURUSD).bid - price) < POINT / 2);
  };
  await quote(50);
  await quote(150);
  broker.setTradeState(EURUSD, 0);
  await quote(250);
  await quote(140);
  expect(stop()).toMatchObject({ tsActive: true });
  expect(stop().priceABS).toBeCloseTo(ask + 150 * POINT, 5);
  await expectSameAfterLogon();

  // Nothing was closed out of trade. The first quote in it closes what lies behind its stop.
  broker.setTradeState(EURUSD, TInstrumentTradeState.itsTradeSessionStarted);
  // The same 140 points as the last quote, but now in trade: it lies below the stop at 150, so the
  // position is closed.
  broker.setPrice(EURUSD, ask + 140 * POINT);
  const closed = await app.root.heard(ClOperType.eDeletePosition);
  expect(closed.extra).toBe(long.idDeal.get());
  await expectSameAfterLogon();
});

test("a pending order with exits, changed, executed, and closed by its take profit", async () => {
  const order = {
    ...common,
    ...leg(bid - 0.01, true, true),
    duration: TOrdDuration.odDaily,
    stopLoss: bid - 0.03,
    takeProfit: ask + 0.01,
  };
  await answerTo(engine.requestPendingOrder({ ...order, tsDistance: _LONG_NULL_ }), ClOperType.eMakeOrder);
  await expectSameAfterLogon();

  // The exits share one subtype and are told apart by their stop flag; the main order has the
  // other subtype. The last match is the newest, and none stands in when there is no match.
  const [main, takeProfit, stopLoss] = [
    (each: TOrder) => each.subType === TOrdSubtype.osbtFirst,
    (each: TOrder) => each.subType === TOrdSubtype.osbtSecond && !each.stop,
    (each: TOrder) => each.subType === TOrdSubtype.osbtSecond && each.stop,
  ].map((is) => mine(TOrdType.otPending).filter(is).at(-1)?.idOrder ?? none);
  // Lowers the entry from 0.01 to 0.012 below the bid, keeps the take profit, and deletes the stop
  // loss through its flag together with a null price.
  const change = {
    ...order,
    price: bid - 0.012,
    stopLoss: _TRATE_NULL_,
    tsDistance: _LONG_NULL_,
    order: main,
    takeProfitOrder: takeProfit,
    stopLossOrder: stopLoss,
    deleteTakeProfit: false,
    deleteStopLoss: true,
  };
  await answerTo(engine.changePendingOrder(change), ClOperType.eMakeOrder);
  expect(engine.storage.getOrder(main.get()).priceABS).toBeCloseTo(bid - 0.012, 5);
  expect(engine.storage.getOrder(stopLoss.get()).valid()).toBe(false);
  await expectSameAfterLogon();

  // 0.001 under the changed entry price, so the buy limit is executed.
  broker.setPrice(EURUSD, bid - 0.013);
  const opened = await app.root.heard(ClOperType.eOpenPositions);
  await expectSameAfterLogon();
  // The order was good for the day, yet the take profit of the opened position has to outlive it:
  // the price set next, 0.001 past that level, must still close the position.
  broker.endDay();
  broker.setPrice(EURUSD, ask + 0.011);
  expect((await app.root.heard(ClOperType.eDeletePosition)).extra).toBe(opened.extra);
  await expectSameAfterLogon();
});

test("a pair, changed and executed", async () => {
  const pair = { ...common, first: leg(bid - 0.01, true, true), second: leg(ask + 0.01, true, false) };
  await answerTo(engine.requestOCOOrder(pair), ClOperType.eMakeOrder);
  await expectSameAfterLogon();
  // The pair are the last two in the storage, the first leg before the second; the ids in the
  // change below depend on that order.
  const [first, second] = mine(TOrdType.otOCO).slice(-2);
  const changed = {
    ...common,
    first: { ...pair.first, price: bid - 0.012, order: first.idOrder },
    second: { ...pair.second, price: ask + 0.012, order: second.idOrder },
  };
  await answerTo(engine.changeOCOOrder(changed), ClOperType.eMakeOrder);
  await expectSameAfterLogon();
  // Reaches the changed first leg at 0.012 below the bid and stays far from the second one above
  // the ask. Executing one leg must remove the other.
  broker.setPrice(EURUSD, bid - 0.013);
  await app.root.heard(ClOperType.eOpenPositions);
  await expectSameAfterLogon();
  expect(engine.storage.getOrder(second.idOrder.get()).valid()).toBe(false);
});

test("an activation, changed, fired and deleted", async () => {
  const [first, second] = [leg(ask + 0.005, false, true), leg(ask + 0.02, true, false)];
  const order = {
    ...common,
    oco: true,
    first,
    second,
    activation: { price: ask + 0.01, buy: false, limit: true },
  };
  await answerTo(engine.requestActivationOrder(order), ClOperType.eMakeOrder);
  await expectSameAfterLogon();

  // The storage holds the trigger first, then the legs in the order they were requested.
  const [trigger, one, two] = mine(TOrdType.otActivation).slice(-3);
  const changed = {
    ...common,
    oco: true,
    activation: { price: ask + 0.012, buy: false, limit: true, order: trigger.idOrder },
    first: { ...first, price: ask + 0.02, order: one.idOrder },
    second: { ...second, price: ask + 0.03, order: two.idOrder },
    deletedSecond: none,
  };
  await answerTo(engine.changeActivationOrder(changed), ClOperType.eMakeOrder);
  await expectSameAfterLogon();

  // Past the trigger at ask + 0.012 but short of the legs at ask + 0.02 and ask + 0.03, so the
  // activation fires without executing a leg. Once the delete event for the second leg has come,
  // the trigger must be gone and the first leg active.
  broker.setPrice(EURUSD, ask + 0.013);
  await app.root.events.next(
    ({ code, extra }) => code === ClOperType.eDeleteOrder && extra === two.idOrder.get(),
  );
  expect(engine.storage.getOrder(trigger.idOrder.get()).valid()).toBe(false);
  expect(engine.storage.getOrder(one.idOrder.get()).active).toBe(true);
  await expectSameAfterLogon();
  await answerTo(engine.deleteOrder(EURUSD, one.idOrder, ""), ClOperType.eDeleteOrder);
  await expectSameAfterLogon();
});
