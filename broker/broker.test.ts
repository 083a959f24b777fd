/*
 * Runs a broker and talks to it through test clients over its ports, checking the messages that
 * come back. Each test calls `start` first, which puts its broker into the shared `broker` that
 * the helpers read; `connect` collects the clients, and `afterEach` closes both. Because of this
 * shared state the tests must run one after another. Most follow one pattern: a new trader, a
 * fixed price, a request or a price change, then the awaited answer.
 */
import { createSocket } from "node:dgram";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { NS_TsTTCmds, TOrdDuration, TOrdState, TOrdType } from "#/core/enums";
import type { InstrumentId, Int64 } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import * as messages from "#/protocol/messages";
import { NS_TTRecs_RecType, trt } from "#/protocol/types";
import { type Broker, type BrokerOptions, FIRST_LOGINS, Result, startBroker } from "./index";
import { TestClient } from "./testing/testClient";

const EURO = 6 as InstrumentId;
const POUND = 7 as InstrumentId;
const { demo, real } = FIRST_LOGINS;

let broker: Broker;
const clients: TestClient[] = [];

async function start(options: BrokerOptions = {}): Promise<Broker> {
  // Prices are not to move by themselves, or the exact amounts expected below would not hold. The
  // options come last, so a test can still switch this on.
  broker = await startBroker({ walk: false, ...options });
  return broker;
}

/**
 * The default port is read at the time of the call, so it belongs to the broker started last.
 */
async function connect(port = broker.port): Promise<TestClient> {
  const client = await TestClient.connect(port);
  clients.push(client);
  return client;
}

/** A client of a new account without positions and orders, which has everything loaded. */
async function newTrader(
  balance = 100_000,
): Promise<{ client: TestClient; login: string; password: string }> {
  const client = await connect();
  const request = new messages.TranTTConnectNew4({
    lcid: 1033,
    Leverage: 100,
    Balance: balance,
    IdValBal: 1,
  });
  request.setAccTypeID(1);
  client.send(request);
  const { strLogin: login, strPass: password } = await client.next(
    trt.trtTTNewAccount,
    messages.TranTTNewAccount,
  );
  // Waits until the order history has come, so that a test does not take rows from the first
  // loading for the answer to its own request.
  await client.records(NS_TTRecs_RecType.rtOrdHist4, messages.TrRec_OrdHist4);
  return { client, login, password };
}

afterEach(async () => {
  // `splice(0)` empties the shared list while handing over its clients, so the next test starts
  // with none.
  for (const client of clients.splice(0)) client.close();
  await broker.close();
});

/** The records of one kind in an outcome. */
function only<T>(records: readonly unknown[], kind: new () => T): T[] {
  return records.filter((record): record is T => record instanceof kind);
}

async function open(client: TestClient, deal: Partial<messages.TranTTDeal>) {
  // A buyer pays the ask and a seller gets the bid. Asking for just that price avoids the offer of
  // a new one. Fields in `deal` replace the defaults, the price included.
  const { bid, ask } = broker.price(EURO);
  client.request(
    new messages.TranTTDeal({
      curId: EURO,
      vol1ABS: 100_000,
      priceABS: deal.buy ? ask : bid,
      lock: true,
      ...deal,
    }),
  );
  return client.outcome();
}

// The ports are functions because this table is built before a broker runs. The three cases expect
// the same code, so the answer does not tell an unknown login from a wrong password.
test.each([
  ["a wrong password", () => broker.port, demo.login, "wrong", messages.TError_type.ERR_WRONG_LOGIN_OR_PWD],
  ["an unknown login", () => broker.port, "nobody", "x", messages.TError_type.ERR_WRONG_LOGIN_OR_PWD],
  [
    "a real login at the demo port",
    () => broker.port,
    real.login,
    real.password,
    messages.TError_type.ERR_WRONG_LOGIN_OR_PWD,
  ],
])("refuses %s", async (_what, port, login, password, code) => {
  await start();
  const client = await connect(port());
  client.sendLogin(login, password);
  expect((await client.next(trt.trtConnectErr, messages.TranConnectErr)).error).toBe(code);
});

test("sends dictionaries once, and again only when the client's copy is another one", async () => {
  await start();
  const first = await connect(broker.realPort);
  const answer = await first.logIn(real.login, real.password);
  expect([answer.isValDictSent(), answer.isCurDictSent(), answer.getResultsDict()]).toEqual([
    true,
    true,
    true,
  ]);
  expect(answer.ttResults.keys.get(Result.noMoney)).toBe("Not enough free margin.");
  // The version of each dictionary is kept by record type; the second login sends these back to
  // say what the client already has.
  const versions = new Map<number, messages.TranRecsPacket["dv"]>();
  for (let i = 0; i < 4; i++) {
    const packet = await first.next(trt.trtRecsPacket, messages.TranRecsPacket);
    versions.set(packet.recType, packet.dv);
  }
  const second = await connect(broker.realPort);
  const again = await second.logIn(real.login, real.password, {
    dvValDict: versions.get(NS_TTRecs_RecType.rtValDict2),
    dvCurDict: versions.get(NS_TTRecs_RecType.rtCurDict3),
    dvCatInstrDict: versions.get(NS_TTRecs_RecType.rtCatInstrLink),
    dvResultsDictLCID: answer.ttResults.dv,
  });
  expect([
    again.isValDictSent(),
    again.isCurDictSent(),
    again.isCatInstrDictSent(),
    again.getResultsDict(),
  ]).toEqual([false, false, true, false]);
});

test("a new demo account is logged in on the same line and works tomorrow", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "broker-"));
  await start({ dataDir });
  const { client, login, password } = await newTrader(5000);
  expect((await client.next(trt.trtTTAnswer5, messages.TranTTAnswer)).Balance).toBe(5000);
  await broker.close();
  // The file is read after the broker has closed. It must not hold the password as plain text,
  // although the next broker has to check that password from the same directory.
  expect(readFileSync(join(dataDir, "accounts.json"), "utf8")).not.toContain(password);

  await start({ dataDir });
  expect((await (await connect()).logIn(login, password)).Balance).toBe(5000);
  rmSync(dataDir, { recursive: true });
});

test("trading goes on while the accounts cannot be saved", async () => {
  const dataDir = mkdtempSync(join(tmpdir(), "broker-"));
  // A directory with this name stands where a file is to be written, which makes saving fail.
  mkdirSync(join(dataDir, "accounts.json.new"));
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // Runs after `afterEach` and also when the test fails, so the broker is closed before its
  // directory is removed.
  onTestFinished(() => {
    warn.mockRestore();
    rmSync(dataDir, { recursive: true });
  });
  await start({ dataDir });
  const { client } = await newTrader();
  // Saving does not hold up the answers to the client, so the test waits for the warning first.
  // Only then does the deal show that trading survives a failed save.
  await vi.waitFor(() => expect(warn).toHaveBeenCalledWith(expect.stringContaining("accounts")));
  expect(only((await open(client, { buy: true })).records, messages.TrRec_OpenPosition5)).toHaveLength(1);
});

test("a deal with stops, and its end by the take profit", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const opened = await open(client, { buy: true, slOrderPrice: 1.09, tpOrderPrice: 1.11 });
  const [position] = only(opened.records, messages.TrRec_OpenPosition_SL_TP5);
  // Bought at the ask, 1.1 plus a spread of 0.00012: 100,000 times 1.10012 is 110,012, negative
  // because it is paid out.
  expect([position.vol1, position.vol2]).toEqual([100_000, -110_012]);

  // The price jumps past the take profit at 1.11, and the position closes at the 1.12 that is
  // there: 100,000 times (1.12 - 1.10012) is a gain of 1988.
  broker.setPrice(EURO, 1.12);
  const closed = await client.outcome();
  // No request led to this outcome, so it carries the id 0.
  expect(closed.operId).toBe(0);
  const [closing] = only(closed.records, messages.TrRec_ClosePosition5);
  expect([closing.closedPosDealId, closing.idOrder]).toEqual([position.dealId, position.tpOrderID]);
  const [figures] = only(closed.records, messages.TrRec_TTDealRes2);
  expect([figures.Balance, figures.OPMarg_VB_acc]).toEqual([101_988, 0]);
});

test("positions against each other: locked, unlocked, and set off by a deal that is not locked", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const dealOf = ({ records }: { records: readonly unknown[] }) =>
    only(records, messages.TrRec_OpenPosition5).map((record) => record.dealId);
  const [buy] = dealOf(await open(client, { buy: true }));
  const sold = await open(client, { buy: false, vol1ABS: 40_000 });
  const [sell] = dealOf(sold);
  // Only the difference counts: 100,000 bought less 40,000 sold leaves 60,000, times the bid of
  // 1.1. The leverage is not yet divided out of this figure.
  expect(only(sold.records, messages.TrRec_TTDealRes2)[0].OPMarg_VB_acc).toBe(66_000);

  // Unlocking closes both positions and opens a new one for the 60,000 left over.
  client.request(new messages.TranUnlockPos({ dealId1: buy, dealId2: sell, curId: EURO }));
  const unlocked = await client.outcome();
  expect(only(unlocked.records, messages.TrRec_ClosePosition5)).toHaveLength(2);
  expect(only(unlocked.records, messages.TrRec_OpenPosition5).map((record) => record.vol1)).toEqual([60_000]);

  // Without the lock, a sale of 90,000 first uses up the 60,000 held and then opens a sold
  // position with the other 30,000. The closing record has the sign of the closing deal, hence
  // -60,000.
  const netted = await open(client, { buy: false, vol1ABS: 90_000, lock: false });
  expect(only(netted.records, messages.TrRec_ClosePosition5).map((record) => record.vol1)).toEqual([-60_000]);
  expect(only(netted.records, messages.TrRec_OpenPosition5).map((record) => record.vol1)).toEqual([-30_000]);
});

// At a leverage of 100, a volume of 10,000,000 needs a margin of 100,000 times the price, which is
// more than the balance once the price is above 1. A stop loss at 2 lies on the wrong side of a
// purchase.
test.each([
  [Result.badVolume, { vol1ABS: 10 }],
  [Result.noMoney, { vol1ABS: 10_000_000 }],
  [Result.noInstrument, { curId: 999 as InstrumentId }],
  [Result.badPrice, { slOrderPrice: 2 }],
])("refuses a deal with code %i", async (code, deal) => {
  await start();
  const { client } = await newTrader();
  const { ask } = broker.price(EURO);
  // Each case replaces one field of a deal that is otherwise in order, so the code can be put down
  // to that field.
  const operId = client.request(
    new messages.TranTTDeal({ curId: EURO, vol1ABS: 100_000, priceABS: ask, buy: true, ...deal }),
  );
  const error = await client.next(trt.trtCliOperErr, messages.TranCliOperErr);
  expect([error.operId, error.errCode]).toEqual([operId, code]);
});

test("a price that has moved away is offered anew, and the deal is made when the client takes it", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  // The client asks for 1.09 while the ask is 1.10012, too far away for the deal to be made at
  // once.
  const request = { curId: EURO, vol1ABS: 100_000, priceABS: 1.09, buy: true };
  const operId = client.request(new messages.TranTTDeal(request));
  const offer = await client.next(trt.trtTTNewDealPrice, messages.TranTTNewDealPrice);
  expect([offer.operId, offer.priceAsk.toFixed(5), offer.timeout]).toEqual([operId, "1.10012", 10]);

  // The market moves on after the offer, but the offered price holds: the deal costs 110,012 and
  // not 120,012.
  broker.setPrice(EURO, 1.2);
  const answer = (param: Int64, cmd = NS_TsTTCmds.cmdAcceptBrokerPrice) =>
    client.send(new messages.TranCmd64({ cmd, param, operId }));
  answer(offer.reqId);
  const { operId: answered, records } = await client.outcome();
  expect([answered, only(records, messages.TrRec_OpenPosition5)[0].vol2]).toEqual([operId, -110_012]);

  // An offer can be taken once; a second acceptance finds it gone and opens nothing.
  answer(offer.reqId);
  expect((await client.next(trt.trtCliOperErr, messages.TranCliOperErr)).errCode).toBe(Result.offerExpired);

  // `byAnyPrice` keeps the outdated price of 1.09 from leading to another offer, so the next
  // message is the refusal with the text given here.
  broker.refuseNext(Result.byDealer, "Not today");
  client.request(new messages.TranTTDeal({ ...request, byAnyPrice: true }));
  const refusal = await client.next(trt.trtCliOperErr, messages.TranCliOperErr);
  expect([refusal.errCode, refusal.text]).toEqual([Result.byDealer, "Not today"]);
});

const orderResult = (client: TestClient) => client.next(trt.trtOrderRes4, messages.TranOrderRes);
const { optSetOrder, optExecOrder, optChangeOrder, optDeleteOrder_ByUser } = messages.TOperType;

test("a pending order opens its position, which keeps the stops", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  client.request(
    new messages.TranOrderPend({
      curId: EURO,
      priceABS: 1.095,
      vol1ABS: 100_000,
      buy: true,
      limit: true,
      slOrderPrice: 1.09,
      trlStopDist: 300,
    }),
  );
  const set = await orderResult(client);
  // The order and its stop name each other: `Id1` of one is the id of the other.
  expect([set.operType, set.order0.Id1, set.order1.Id1]).toEqual([optSetOrder, set.order1.Id, set.order0.Id]);

  // A buy limit goes by the ask. At a bid of 1.0945 the ask is 1.09462, below the limit of 1.095;
  // a bid of 1.095 would not have been enough.
  broker.setPrice(EURO, 1.0945);
  const { records } = await client.outcome();
  const [position] = only(records, messages.TrRec_OpenPosition_SL5);
  // The stop set with the order becomes the position's stop under the same id, so a client can
  // follow it from one to the other.
  expect([position.idOrder, position.slOrderID]).toEqual([set.order0.Id, set.order1.Id]);
  const executed = await orderResult(client);
  expect([executed.operType, executed.order1.Active, executed.order1.BoundDealId]).toEqual([
    optExecOrder,
    true,
    position.dealId,
  ]);

  // The stop follows from a gain of 300 points on: it stands at 1.0970 when the price has been at 1.1000.
  for (const bid of [1.1, 1.0975]) broker.setPrice(EURO, bid);
  // The fall to 1.0975 neither reached the stop at 1.0970 nor pulled it down with the price.
  // 1.0969 is below it and closes the position.
  broker.setPrice(EURO, 1.0969);
  expect(only((await client.outcome()).records, messages.TrRec_ClosePosition5)[0].idOrder).toEqual(
    set.order1.Id,
  );
});

// For a purchase at 1.09 the stop loss must lie below that price and the take profit above it; for
// a sale the stop loss must lie above. A stop price of 0 that is given counts as a missing price,
// not as no stop.
test.each([
  [Result.noPrice, { priceABS: 0 }],
  [Result.noPrice, { slOrderPrice: 0 }],
  [Result.wrongSide, { slOrderPrice: 1.095 }],
  [Result.wrongSide, { tpOrderPrice: 1.085 }],
  [Result.wrongSide, { buy: false, limit: false, slOrderPrice: 1.085 }],
  [Result.badTrailing, { trlStopDist: 1 }],
])("refuses a pending order with code %i: %o", async (code, wrong) => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const order = { curId: EURO, priceABS: 1.09, vol1ABS: 100_000, buy: true, limit: true };
  client.request(new messages.TranOrderPend({ ...order, ...wrong }));
  expect((await client.next(trt.trtCliOperErr, messages.TranCliOperErr)).errCode).toBe(code);
});

test("a change leaves an activation's sell stop a stop, though it lies above today's market", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const request = new messages.TranOrderAct({ curId: EURO, priceABS: 1.11, limit: true });
  // The sale at 1.105 waits until the price has been at 1.11. Seen from there it lies below, so it
  // is a stop, although it is above the market of 1.1.
  request.SetSecOrd(true, 1.105, 10_000, false, false);
  client.request(request);
  const { order0: trigger, order1: waiting } = await orderResult(client);
  const change = new messages.TranOrdersChange({ curId: EURO, type: TOrdType.otActivation });
  // Both legs are sent as limits, which fits today's market. For the waiting order this flag must
  // not be taken over: 1.106 is still below the trigger at 1.11.
  const sellAbove = { buy: false, limit: true };
  change.SetOrd_Activation_1st_Price({ ...sellAbove, priceABS: 1.11, idOrder: trigger.Id });
  change.SetOrd_Activation_2nd_1({
    ...sellAbove,
    priceABS: 1.106,
    vol1ABS: 10_000,
    lock: false,
    idOrder: waiting.Id,
  });
  client.request(change);
  const changed = await orderResult(client);
  expect([waiting.Limit, changed.order0.Limit, changed.order1.Limit]).toEqual([false, true, false]);
});

test("of a pair one order is executed and the other goes", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const common = { curId: EURO, vol1ABS_1: 10_000, vol1ABS_2: 10_000, buy_1: true, buy_2: true };
  // The first is a buy stop above the market, the second a buy limit below it.
  client.request(new messages.TranOrderOCO({ ...common, priceABS_1: 1.11, priceABS_2: 1.09, limit_2: true }));
  const set = await orderResult(client);
  // The ask becomes 1.08962 and reaches the second order's limit of 1.09. The result puts the
  // executed order first, so the two ids change places against the result of setting them.
  broker.setPrice(EURO, 1.0895);
  await client.outcome();
  const executed = await orderResult(client);
  expect([executed.order0.Id, executed.order1.Id, executed.order1.State]).toEqual([
    set.order1.Id,
    set.order0.Id,
    TOrdState.osCancelled,
  ]);
});

test("an activation lets its order work when the price comes", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const request = new messages.TranOrderAct({ curId: EURO, priceABS: 1.11, limit: true });
  request.SetSecOrd(true, 1.105, 10_000, true, false);
  client.request(request);
  const set = await orderResult(client);
  expect([set.type, set.order1.Active, set.order1.Limit]).toEqual([TOrdType.otActivation, false, true]);

  // At a bid of 1.104 the ask of 1.10412 is already below 1.105, but the order is not active yet
  // and nothing may happen. Only 1.1101, beyond the trigger at 1.11, makes it work.
  broker.setPrice(EURO, 1.104);
  broker.setPrice(EURO, 1.1101);
  const activated = await orderResult(client);
  expect([activated.order0.Id, activated.order1.Active]).toEqual([set.order0.Id, true]);
  // The ask of 1.10462 now reaches the limit of 1.105, and this time the order is executed.
  broker.setPrice(EURO, 1.1045);
  const { records } = await client.outcome();
  expect(only(records, messages.TrRec_OpenPosition5)[0].idOrder).toEqual(set.order1.Id);
});

test("orders are changed leg by leg and deleted with their stops", async () => {
  await start();
  const { client } = await newTrader();
  broker.setPrice(EURO, 1.1);
  client.request(
    new messages.TranOrderPend({
      curId: EURO,
      priceABS: 1.09,
      vol1ABS: 100_000,
      buy: true,
      limit: true,
      slOrderPrice: 1.08,
    }),
  );
  const { order0: main, order1: stopLoss } = await orderResult(client);
  const change = new messages.TranOrdersChange({ curId: EURO, type: TOrdType.otPending });
  change.SetOrd_Pending_1st({
    priceABS: 1.085,
    vol1ABS: 50_000,
    buy: true,
    limit: true,
    lock: false,
    idOrder: main.Id,
  });
  // The id of an untouched message stands for no order, so this leg is added and not changed.
  change.SetOrd_Pending_2nd_TP({ priceABS: 1.1, idOrder: new messages.TranOrdersChange().delOrders[0] });
  change.DelOrd_Pending_2nd_SL(stopLoss.Id);
  client.request(change);
  const changed = await orderResult(client);
  const { sotChangeOrder, sotAddOrder, sotDeleteOrder } = messages.TSimpleOrderOperType;
  expect(changed.operType).toBe(optChangeOrder);
  // The legs are asked for by the bits 1, 2 and 4: the order itself, the new take profit and the
  // removed stop loss.
  expect([0, 1, 2].map((i) => changed.getOrder(1 << i).SimpleOperType)).toEqual([
    sotChangeOrder,
    sotAddOrder,
    sotDeleteOrder,
  ]);
  // The new take profit has the changed volume of its order and the opposite side, although the
  // request gave it only a price.
  expect([changed.order0.Vol1ABS, changed.order1.Vol1ABS, changed.order1.Buy]).toEqual([
    50_000,
    50_000,
    false,
  ]);

  client.request(new messages.TranTTOrderDel({ orderId: main.Id, curId: EURO }));
  const deleted = await orderResult(client);
  // The mask 3 is bits 1 and 2: the order and its take profit go together.
  expect([deleted.operType, deleted.ordersMask]).toEqual([optDeleteOrder_ByUser, 3]);
  // A request that sets no fields filters nothing. Three orders come back, because the stop loss
  // removed by the change is in the history too.
  client.request(new messages.TranTTOrdHistReq());
  const history = await client.records(NS_TTRecs_RecType.rtOrdHist4, messages.TrRec_OrdHist4);
  expect(history.map((order) => order.State)).toEqual(Array(3).fill(TOrdState.osDeleted_byUser));
});

test("the night takes daily orders and charges positions", async () => {
  await start();
  const { client, login } = await newTrader();
  broker.setPrice(EURO, 1.1);
  const order = { curId: EURO, priceABS: 1.05, vol1ABS: 1000, buy: true, limit: true };
  client.request(new messages.TranOrderPend({ ...order, duration: TOrdDuration.odDaily }));
  client.request(new messages.TranOrderPend({ ...order, duration: TOrdDuration.odGTC }));
  // Both results are awaited so that the second does not stay behind and get taken for the expiry
  // below; only the daily order is kept.
  const [daily] = [await orderResult(client), await orderResult(client)];
  broker.addPosition(login, { instrument: EURO, buy: true, volume: 200_000 });
  await client.outcome();

  broker.endDay();
  const [swap] = only((await client.outcome()).records, messages.TrRec_PositionSwap);
  // A remainder has the sign of the number divided, and `toBe` tells -0 from 0. So a cost in whole
  // nines passes, such as -9 or -27 for several nights, while a gain of 9 would fail.
  expect(swap.lastSwap % -9).toBe(-0);
  // The charge comes as two outcomes, first the swaps of the positions and then the payments with
  // the new balance.
  const { records } = await client.outcome();
  expect(only(records, messages.TrRec_TTBalOperRes)[0].balance).toBe(100_000 + swap.lastSwap);
  // One expired order is reported, the daily one. It has no stops, so the mask is 1.
  const expired = await orderResult(client);
  expect([expired.operType, expired.order0.Id, expired.ordersMask]).toEqual([
    messages.TOperType.optDeleteOrder_ByTimeout,
    daily.order0.Id,
    1,
  ]);
});

test("a history comes packet by packet, as the client confirms", async () => {
  await start();
  const { client, login } = await newTrader(1e9);
  // More entries than the 230 asked for, so the count really has to cut.
  for (let i = 0; i < 250; i++) broker.addPosition(login, { instrument: POUND, buy: true, volume: 1000 });
  client.request(new messages.TranTTAccHistReq2({ typesMask: _LONG_NULL_, lastCount: 230 }));
  expect(await client.records(NS_TTRecs_RecType.rtAccHist4, messages.TrRec_TTAccHist4)).toHaveLength(230);

  const chart = { curID: EURO, interval: 60, maxCount32: 450, timeOrderASC: false };
  client.request(new messages.TranGraphHistReq(chart));
  const bars = await client.records(NS_TTRecs_RecType.rtGraphBar, messages.TrRec_GraphBar);
  expect(bars).toHaveLength(450);
  // Not ascending means that the newest bar comes first.
  expect(bars[0].Tm.isMore(bars[449].Tm)).toBe(true);
});

test("passwords are changed by who knows the old one", async () => {
  await start();
  const { client, login, password } = await newTrader();
  const change = (text: string) =>
    client.request(new messages.TranCmd32Ex({ cmd: NS_TsTTCmds.cmdChangePwd, text }));
  change("wrong");
  expect((await client.next(trt.trtCliOperErr, messages.TranCliOperErr)).errCode).toBe(Result.wrongPassword);
  change(password);
  // The client proves itself with the old password and gets the new one from the server, which
  // chooses it.
  const { text: newPassword } = await client.next(trt.trtCommand32Ex, messages.TranCmd32Ex);
  expect((await (await connect()).logIn(login, newPassword)).Balance).toBe(100_000);
});

test("quotes come to who has subscribed, and agree with the answer's bars", async () => {
  await start();
  const { client } = await newTrader();
  client.request(new messages.TranTTSubscrQuotes({ idCurrency: EURO }));
  const answer = await client.next(trt.trtTTSubscrInit, messages.TranTTSubscrInit);
  // The eight bars that come with the answer all close at its bid, so a chart and the quote beside
  // it start from the same price.
  expect(answer.llGraphBars.map((bar) => bar.CloseBid)).toEqual(Array(8).fill(answer.Bid));
  // The pound moves first. If quotes without a subscription were sent, its quote would be the next
  // one read, ahead of the euro's.
  broker.setPrice(POUND, 1.3);
  broker.setPrice(EURO, 1.25);
  const quote = await client.next(trt.trtTTQuote3, messages.TranTTQuote);
  expect([quote.CurID, quote.Bid]).toEqual([EURO, 1.25]);
});

test("faults: single bytes, a damaged frame, silence, a cut line", async () => {
  await start();
  // Set before connecting, so that the whole login arrives byte by byte and has to be put together
  // again.
  broker.faults.singleBytes = true;
  const client = await connect(broker.realPort);
  expect((await client.logIn(real.login, real.password)).Balance).toBe(5000);
  broker.faults.singleBytes = false;
  await client.records(NS_TTRecs_RecType.rtOrdHist4, messages.TrRec_OrdHist4);

  broker.faults.damageNextFrame = true;
  // The same message goes out twice: the first frame is damaged and the second intact, which shows
  // that the fault lasts for one frame.
  broker.sendSystemMessage("Hello");
  broker.sendSystemMessage("Hello");
  const texts = [await client.nextFrame(trt.trtCommand32), await client.nextFrame(trt.trtCommand32)];
  expect(texts.map((frame) => frame.intact)).toEqual([false, true]);

  broker.faults.silence = true;
  // What is sent during the silence is lost and not delivered later, so the next text to be read
  // is the one sent after it.
  broker.sendSystemMessage("Unheard");
  broker.faults.silence = false;
  broker.sendSystemMessage("Heard");
  expect((await client.next(trt.trtCommand32, messages.TranCmd32)).text).toBe("Heard");

  broker.cutLines();
  await expect(client.nextFrame(trt.trtCommand32)).rejects.toThrow("closed");
});

test("answers round-trip probes on the port of the trading server", async () => {
  await start();
  const socket = createSocket("udp4");
  // The probe goes by UDP to the port number on which the trading server listens. The answer
  // repeats the eight bytes and adds four more.
  socket.send(Uint8Array.of(1, 0, 7, 0, 0, 0, 0, 0), broker.port, broker.host);
  const [answer] = await once(socket, "message");
  socket.close();
  expect([...answer]).toEqual([1, 0, 7, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
});

test("whatever a client sends, the server goes on serving the others", async () => {
  await start();
  const { client, login } = await newTrader();
  broker.addPosition(login, { instrument: EURO, buy: true, volume: 10_000 });
  // A fixed start makes the numbers the same in each run, so a failure can be repeated.
  let seed = 1;
  const random = (below: number) => {
    // `Math.imul` keeps the low 32 bits exactly, where an ordinary product would lose digits, and
    // `>>> 0` makes the result unsigned. Divided by 2 to the 32nd it lies from 0 to just under 1.
    seed = (Math.imul(seed, 1664525) + 1013904223) >>> 0;
    return Math.floor((seed / 4294967296) * below);
  };
  // A numeric enum holds its names as values too, so only the numbers are kept.
  const types = Object.values(trt).filter((type) => typeof type === "number");
  for (let round = 0; round < 3000; round++) {
    const message = new messages.TranCmd64_2({ text: "x".repeat(random(40)) });
    message.hdr.type = types[random(types.length)];
    message.prepareSend();
    const bytes = message.getData().array();
    // The first eight bytes stay as they are; of the rest about one in three gets a random value.
    for (let i = 8; i < bytes.length; i++) if (random(3) === 0) bytes[i] = random(256);
    // The checksum is set after the bytes are changed. Otherwise the frames would fail it, and
    // their contents would not be put to the test.
    message.setSendCRC();
    client.write(bytes);
  }
  // A login on the other port shows that the broker still serves others, and the last check that
  // the sender itself has not been cut off.
  expect((await (await connect(broker.realPort)).logIn(real.login, real.password)).Balance).toBe(5000);
  expect(client.isClosed).toBe(false);
});
