/*
 * Plays through logons, deals, orders, histories and broken lines between an engine and a broker
 * that runs in the same process. Each test gets a new broker and a new engine, kept in `broker`
 * and `app`, which the helpers read at the time of the call. A test acts through the engine or
 * directly on the broker, waits for the event that reports the outcome, and then compares the
 * engine's storage with what the broker should have caused. Waiting for events matters because
 * requests return before their answers arrive.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ConnLogin } from "#/connection/Connection";
import { ClOperType, TOrdDuration, TOrdState, TOrdType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { toRate } from "#/core/format";
import type { DealKey, InstrumentId, Int64, OperId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import { ByteBuffer } from "#/protocol/codec";
import { TranTTConnect3 } from "#/protocol/messages/login";
import { trt } from "#/protocol/types";
import { memoryOf, type Started, startEngine } from "../../src/connection/testing/testEngine";
import { type Broker, FIRST_LOGINS, Result, startBroker } from "../index";
import resources from "../resources.json";

// The whole engine of the app against the whole server, over real sockets.

const EURUSD = 6 as InstrumentId;
const { demo, real } = FIRST_LOGINS;
/**
 * The JSON import is typed as a plain number array, so the cast restores the tuple of four.
 */
const password_constants = resources.password_constants as [number, number, number, number];

let broker: Broker;
let app: Started;
/**
 * A function, because the port is known only once the broker of the current test has started.
 */
const demoAddress = () => `127.0.0.1:${broker.port}`;
const realAddress = () => `127.0.0.1:${broker.realPort}`;

/**
 * Replaces the engine and disconnects the one before; the first call has none. Both address lists
 * are the same, so the caller's addresses hold for demo and real logins alike. `memory` can hand
 * over what an earlier device had stored.
 */
async function start(addresses: string[], memory = {}): Promise<void> {
  app?.engine.disconnect();
  const list = addresses.join("|");
  app = await startEngine([], {
    resources: { def_addr_list_real: list, def_addr_list_demo: list, password_constants },
    ...memory,
  });
}

/**
 * Returns only after the open positions have been reported, so tests can read them straight away.
 */
async function logon(login: { login: string; password: string } = demo, isReal = false): Promise<void> {
  await app.engine.log_in(login.login, login.password, isReal, true);
  await app.root.heard(ClOperType.eOpenPositions);
}

beforeEach(async () => {
  // The tests count on prices that stand still: a bid read before a request must still hold when
  // the answer is checked.
  broker = await startBroker({ walk: false });
  await start([demoAddress()]);
});
afterEach(async () => {
  app.engine.disconnect();
  await broker.close();
});

/**
 * Matches the operation as well as the code, since other operations can raise the same kind of
 * event. The check on the id catches a request that was not accepted before the wait for an answer
 * begins.
 */
const answerTo = (operId: OperId, code: ClOperType): Promise<AppEvent> => {
  expect(operId).toBeGreaterThan(1);
  return app.root.events.next((event) => event.operId === operId && event.code === code);
};

const marketDeal = (price: number, byAnyPrice = true) =>
  app.engine.requestDeal({
    currency: EURUSD,
    volume: 10_000,
    price,
    buy: true,
    lock: true,
    stopLoss: _TRATE_NULL_,
    takeProfit: _TRATE_NULL_,
    byAnyPrice,
    deviation: 0,
    tsDistance: _LONG_NULL_,
    description: "a deal",
  });

test("the account is there after the logon, and after a second one from the device's own copies", async () => {
  const held = () => {
    const { currencies, valutas, instr_categories, instr_category_links, ah_types } = app.engine.storage;
    return [currencies.size, valutas.size, instr_categories.size, instr_category_links.length, ah_types.size];
  };
  await logon();
  const { storage } = app.engine;
  const first = held();
  // The smallest of the five sizes being above zero means that none of the lists is empty.
  expect(Math.min(...first)).toBeGreaterThan(0);
  expect(storage.getCurrency(EURUSD).positions.size).toBeGreaterThan(0);
  expect(storage.orders.size).toBeGreaterThan(0);
  expect(storage.margin.equity).toBeCloseTo(storage.margin.balance + storage.margin.profitLoss, 2);
  expect(storage.getCurrentBar(EURUSD, 60).closePrice).toBeCloseTo(broker.price(EURUSD).bid, 5);

  // The argument is evaluated before `start` replaces `app`, so the new engine receives the first
  // device's copies.
  await start([demoAddress()], memoryOf(app.device));
  await logon();
  const login = new TranTTConnect3();
  // Index 1 is the login message of the second logon. Versions that are not null show that the
  // engine told the broker which dictionaries it already holds.
  login.parseRecv(ByteBuffer.over(broker.received.filter(({ type }) => type === trt.trtTTConnect3)[1].body));
  expect([login.dvCurDict, login.dvValDict, login.dvCatInstrDict].some((version) => version.isNone())).toBe(
    false,
  );
  expect(held()).toEqual(first);
});

test("a password that is wrong", async () => {
  await app.engine.log_in(demo.login, "guess", false, false);
  expect((await app.root.heard(ClOperType.eAuthorizationFailed)).text1).toMatch(/password is wrong/);
  expect(app.engine.state).toBe(0);
});

test("a deal, its requote, and the closing of its position", async () => {
  await logon();
  const { engine, root } = app;
  const { positions } = engine.getCurrency(EURUSD);
  const { bid, ask } = broker.price(EURUSD);
  const before = positions.size;

  // The requote has to be arranged before the deal is sent, as it applies to the next one.
  broker.requoteNext({ bid: bid + 0.001, ask: ask + 0.001 });
  const operId = marketDeal(ask);
  const offer = await answerTo(operId, ClOperType.eNewBrokerPrice);
  // In this event `extra` and `error` carry the two ids that the confirmation needs; `error` is no
  // error code here.
  engine.confirmBrokerPrice(EURUSD, offer.extra as OperId, offer.error as Int64);
  const done = await answerTo(operId, ClOperType.eMakeDeal);
  expect(done).toMatchObject({ error: 0, objectId: EURUSD, text1: "Deal success. a deal" });
  expect(positions.size).toBe(before + 1);
  const position = engine.storage.getPosition(EURUSD, done.extra as DealKey);
  // The position opens at the price that was offered and confirmed, 0.001 above the ask first
  // asked for.
  expect(position.openRate).toBeCloseTo(ask + 0.001, 5);

  const closing = engine.closePosition({
    currency: EURUSD,
    deal: position.idDeal,
    bid,
    ask,
    byAnyPrice: true,
    deviation: 0,
    description: "",
  });
  expect((await answerTo(closing, ClOperType.eClosePosition)).error).toBe(0);
  expect(positions.size).toBe(before);
  expect(root.events.all.some(({ code }) => code === ClOperType.eDeletePosition)).toBe(true);
});

test("600 positions get their swaps and are closed, in several packets and with the whole sum", async () => {
  broker.transfer(demo.login, 1_000_000, "");
  const { bid } = broker.price(EURUSD);
  for (let i = 0; i < 600; i++) {
    // Bought 0.001 above the bid, each position of 10,000 loses 10 in the quote currency when
    // closed at the bid, and all 600 lose 6000. The check for a loss above 5000 below builds on
    // this.
    broker.addPosition(demo.login, { instrument: EURUSD, buy: true, volume: 10_000, price: bid + 0.001 });
  }
  await logon();
  const { engine, root } = app;
  const { margin } = engine.storage;
  const start = margin.balance;
  broker.endDay();
  // A balance event alone is not enough: the loop goes on until the balance really differs.
  while (margin.balance === start) await root.heard(ClOperType.eChangeBalance);
  const buys = () => [...engine.getCurrency(EURUSD).positions.values()].filter(({ vol1 }) => vol1 > 0);
  // The negated comparison also finds a swap that is not a number, which `>= 0` would let through.
  // Comparing with an empty list shows the offending positions on failure.
  expect(buys().filter(({ lastSwap }) => !(lastSwap < 0))).toEqual([]);

  const before = margin.balance;
  const closed = await answerTo(engine.closeAllPositions(EURUSD, true), ClOperType.eClosePosition);
  expect(buys()).toEqual([]);
  expect(margin.balance).toBeLessThan(before - 5000);
  // The reported sum must match the whole change of the balance, not just the share of the last
  // packet.
  expect(toRate(closed.text3)).toBeCloseTo(margin.balance - before, 2);
});

test("an order that the price reaches", async () => {
  await logon();
  const { engine } = app;
  const { bid } = broker.price(EURUSD);
  const operId = engine.requestPendingOrder({
    currency: EURUSD,
    duration: TOrdDuration.odGTC,
    price: bid - 0.01,
    volume: 10_000,
    buy: true,
    limit: true,
    lock: true,
    takeProfit: bid + 0.02,
    stopLoss: bid - 0.02,
    tsDistance: _LONG_NULL_,
    description: "an order",
  });
  expect(await answerTo(operId, ClOperType.eMakeOrder)).toMatchObject({ error: 0, extra: 1 });
  const mine = [...engine.storage.orders.values()].filter(({ idCurrency }) => idCurrency === EURUSD);
  // Stop loss and take profit are orders too, so the pending one is picked by type and subtype.
  const main = mine.find(({ type, subType }) => type === TOrdType.otPending && subType === 1);
  expect(main?.priceABS).toBeCloseTo(bid - 0.01, 5);

  // A buy is reached by the ask, which lies 12 points over the bid. With a bid of 1.08 the order
  // waits at 1.07; the new bid of 1.069 gives an ask of 1.06912, which is below it but still far
  // from the stop at 1.06.
  broker.setPrice(EURUSD, bid - 0.011);
  const opened = await app.root.heard(ClOperType.eOpenPositions);
  const position = engine.storage.getPosition(EURUSD, opened.extra as DealKey);
  expect(engine.storage.getOrder(position.idOrder_StopLoss.get()).priceABS).toBeCloseTo(bid - 0.02, 5);
  expect(engine.storage.getOrder(position.idOrder_TakeProfit.get()).priceABS).toBeCloseTo(bid + 0.02, 5);
});

test("a refused request tells the server's text", async () => {
  await logon();
  broker.refuseNext(Result.noMoney);
  const failed = await answerTo(marketDeal(broker.price(EURUSD).ask), ClOperType.eMakeDeal);
  expect(failed.error).toBe(Result.noMoney);
  // The expected text comes from the engine's own table of results, looked up by the same code.
  expect(failed.text2).toBe(app.engine.ttResults.getResultStr(Result.noMoney));
});

test("histories and bars come in packets, each when the one before is acknowledged", async () => {
  await logon();
  const { engine, root } = app;
  // A time that was never set is the null time and leaves each end of the filters open.
  const any = new CTTime();
  await answerTo(
    engine.requestAccountHistory(any, any, _LONG_NULL_, _LONG_NULL_, ""),
    ClOperType.eAccountHistory,
  );
  expect(engine.storage.acchistories.size).toBeGreaterThan(5);
  const filter = {
    setFrom: any,
    setTo: any,
    activatedFrom: any,
    activatedTo: any,
    closedFrom: any,
    closedTo: any,
  };
  const types = TOrdType.ot_mask_ALL_;
  const states = TOrdState.os_mask_ALL_;
  const orders = engine.requestOrderHistory({ ...filter, types, states, lastCount: _LONG_NULL_ }, "");
  await answerTo(orders, ClOperType.eOrderHistory);

  engine.loadChart(EURUSD, 5);
  await root.events.next(({ code, extra }) => code === ClOperType.eGraphHistory && extra === 1);
  const times = engine.storage.graph_bars.map(({ time }) => time.get());
  expect(times).toHaveLength(engine.chart_depths);
  // The set drops repeats and the sort puts the newest first, so equality proves that no bar came
  // twice or out of order where packets meet.
  expect(times).toEqual([...new Set(times)].sort((a, b) => b - a));
});

test("a line that is cut comes back at the next address, and what was open is there again", async () => {
  // The working address stands between two on which no broker is started, so the engine has to
  // pass over dead ones, both at first and after the cut.
  await start(["127.0.0.1:1", demoAddress(), "127.0.0.1:2"]);
  await logon();
  const positions = app.engine.getCurrency(EURUSD).positions.size;
  broker.cutLines();
  await app.root.heard(ClOperType.eDisconnected);
  await app.root.heard(ClOperType.eWaitingConnect);
  await app.engine.connect();
  await app.root.heard(ClOperType.eOpenPositions);
  expect(app.engine.getCurrency(EURUSD).positions.size).toBe(positions);
});

test("a stop that the line has cut off does not stop the next connection's lists", async () => {
  const { engine, root } = app;
  await logon();
  // The first list must be complete, or the stops would act on it instead of being left over for
  // the next connection.
  await vi.waitUntil(() => engine.storage.orders_complete);
  engine.stopLoadingAHistory(true);
  engine.stopLoadingOHistory(true);
  broker.cutLines();
  await root.heard(ClOperType.eDisconnected);
  // Nothing here calls `connect`: the engine returns by itself, and its new list must end without
  // an error.
  expect((await root.heard(ClOperType.eOrders)).error).toBe(0);
  expect(engine.stopLoadingAH).toBe(false);
});

test("wherever in a logon the line breaks, the next attempt brings the whole account", async () => {
  // Reduces the account to plain names, counts and the balance, so that two logons can be compared
  // by value.
  const account = () => {
    const { currencies, valutas, instr_categories, instr_category_links, orders, margin } =
      app.engine.storage;
    const instruments = [...currencies.values()].map(({ name, positions }) => [name, positions.size]);
    const sizes = [valutas.size, instr_categories.size, instr_category_links.length, orders.size];
    return [instruments, sizes, margin.balance];
  };
  await logon();
  const whole = account();
  for (const bytes of [0, 1, 8, 300, 900, 3000, 6000, 9000, 11000]) {
    // The address is given twice so that there is a next one to turn to after the cut.
    await start([demoAddress(), demoAddress()]);
    broker.faults.cutAfter = bytes;
    await logon();
    // Positions may be reported before the rest has arrived, so the comparison is repeated until
    // it holds.
    await vi.waitFor(() => expect(account()).toEqual(whole));
    // The limit returns to infinity once it has been used. Without this check, a cut that never
    // happened would pass unnoticed.
    expect(broker.faults.cutAfter).toBe(Number.POSITIVE_INFINITY);
  }
});

test("bytes one by one make the same account", async () => {
  // Set before the engine connects, so that the logon from its first byte on arrives in single
  // bytes.
  broker.faults.singleBytes = true;
  await start([realAddress()]);
  await logon(real, true);
  expect(app.engine.storage.margin.balance).toBe(5000);
});

test("a new demo account is open and logged in at once", async () => {
  const { engine, root } = app;
  // Has to be in place before the request. The event brings the new login and password as its two
  // texts, and the engine logs in with them at once.
  root.react = ({ code, text1, text2 }) =>
    code === ClOperType.eOpenNewAccount &&
    engine.appendLogin(new ConnLogin(text1, text2, false, false), true);
  await engine.requestNewDemoAccount({
    firstName: "Anna",
    lastName: "Lee",
    country: "DE",
    city: "",
    state: "",
    postIndex: "",
    email: "a@example.com",
    postAddress: "",
    phones: "1",
    emailType: 0,
    leverage: 200,
    accountType: 1,
    balance: 5000,
    balanceCurrency: 1,
  });
  await root.heard(ClOperType.eOpenPositions);
  expect(engine.storage.margin).toMatchObject({ balance: 5000, leverage: 200 });
  // Logging in again with the credentials the engine holds shows that the broker kept the account
  // beyond the first connection.
  const { user, pass } = engine.login;
  engine.disconnect();
  await logon({ login: user, password: pass });
  expect(engine.storage.margin.balance).toBe(5000);
});
