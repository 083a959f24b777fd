/*
 * Calls the request methods of a connected engine, reads what arrives at the other end of the line
 * and compares it with the arguments. Two tables drive most of it: requests for new deals, orders,
 * closings and deletions, and changes for orders that exist already. Both also check the entry
 * that the registry keeps under the returned id, since later answers are matched through it. The
 * remaining tests cover the answers to a dealer's price, the single open specification and the
 * refusal to send when disconnected.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { ClOperType, TOrdDuration } from "#/core/enums";
import { Int64, type OperId, type OrderKey } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_, rateIs_NL } from "#/core/nulls";
import type { Transaction } from "#/protocol/frame";
import { TranOrdersChange } from "#/protocol/messages/orderChange";
import { TranCmd32Ex, TranCmd64 } from "#/protocol/messages/session";
import {
  TranClosePos,
  TranCloseSumPos,
  TranOrderAct,
  TranOrderOCO,
  TranOrderPend,
  TranSetPosOrders,
  TranTTDeal,
  TranTTOrderDel,
  TranUnlockPos,
} from "#/protocol/messages/trade";
import type { Connection } from "../Connection";
import { dealId, EURUSD, orderId, TestAccount } from "../testing/testAccount";
import type { OrderLegChange } from "./requests";

/**
 * One account serves all the tests. The last test disconnects it, after which requests give 0, so
 * a new test that sends something belongs before that one.
 */
let account: TestAccount;
beforeAll(async () => {
  account = await TestAccount.open();
});
afterAll(() => account.close());

// Every number is another, so that none can stand in another's place.
const order = {
  currency: EURUSD,
  duration: TOrdDuration.odDaily,
  price: 1.25,
  volume: 100000,
  buy: true,
  limit: false,
  lock: true,
  takeProfit: 1.5,
  stopLoss: 1.125,
  tsDistance: 70,
  description: "What was asked",
};
/**
 * The two legs differ in each field, so a leg that lands in the other's place fails the
 * comparison.
 */
const first: OrderLegChange = {
  price: 1.25,
  volume: 1000,
  buy: true,
  limit: false,
  lock: false,
  order: orderId(1),
};
const second: OrderLegChange = {
  price: 1.5,
  volume: 2000,
  buy: false,
  limit: true,
  lock: true,
  order: orderId(2),
};
const group = {
  currency: EURUSD,
  duration: TOrdDuration.odGTC,
  first,
  second,
  description: "What was asked",
};
const activation = { price: 1.75, buy: false, limit: true, order: orderId(3) };
const close = {
  currency: EURUSD,
  bid: 1.25,
  ask: 1.5,
  byAnyPrice: true,
  deviation: 5,
  description: "What was asked",
};
/**
 * The two halves differ, so swapping them on the way would show.
 */
const offer = new Int64(7, 8);

type Sent = Record<string, unknown>;
/**
 * Type is the message class expected on the line and sent the fields to compare in it; type and
 * reserved2 are what the registry must have kept.
 */
type Request = [
  name: string,
  send: (engine: Connection) => OperId,
  Type: new () => Transaction,
  sent: Sent,
  type: ClOperType,
  reserved2: number | Int64,
];

/**
 * Reserved2 depends on the request. Closing a single position and unlocking keep the deal id, here
 * dealId(5); a new pending order, OCO pair and activation order keep 1, 2 and 3. An empty deal id
 * makes closePosition send TranCloseSumPos instead of TranClosePos.
 */
const requests: Request[] = [
  [
    "a deal",
    (engine) => engine.requestDeal({ ...order, byAnyPrice: true, deviation: 5 }),
    TranTTDeal,
    {
      curId: 6,
      vol1ABS: 100000,
      priceABS: 1.25,
      buy: true,
      lock: true,
      slOrderPrice: 1.125,
      tpOrderPrice: 1.5,
      byAnyPrice: true,
      maxDeviation: 5,
      trlStopDist: 70,
      byFixedPrice: false,
    },
    ClOperType.eMakeDeal,
    0,
  ],
  [
    "the close of a position",
    (engine) => engine.closePosition({ ...close, deal: dealId(5) }),
    TranClosePos,
    { dealId: dealId(5), curId: 6, bidABS: 1.25, askABS: 1.5, byAnyPrice: true, maxDeviation: 5 },
    ClOperType.eClosePosition,
    dealId(5),
  ],
  [
    "the close of a summary position",
    (engine) => engine.closePosition({ ...close, deal: new Int64() }),
    TranCloseSumPos,
    { curId: 6, bidABS: 1.25, askABS: 1.5, byAnyPrice: true, maxDeviation: 5 },
    ClOperType.eClosePosition,
    new Int64(),
  ],
  [
    "the close of all sells",
    (engine) => engine.closeAllPositions(EURUSD, false, "What was asked"),
    TranCmd64,
    { cmd: 44, param: new Int64(0, 6), text: "" },
    ClOperType.eClosePosition,
    0,
  ],
  [
    "an unlock",
    (engine) => engine.unlockPositions(EURUSD, dealId(5), dealId(6), "What was asked"),
    TranUnlockPos,
    { dealId1: dealId(5), dealId2: dealId(6), curId: 6 },
    ClOperType.eUnlockPositions,
    dealId(5),
  ],
  [
    "a pending order",
    (engine) => engine.requestPendingOrder(order),
    TranOrderPend,
    {
      curId: 6,
      duration: 1,
      priceABS: 1.25,
      vol1ABS: 100000,
      buy: true,
      limit: false,
      lock: true,
      slOrderPrice: 1.125,
      tpOrderPrice: 1.5,
      trlStopDist: 70,
    },
    ClOperType.eMakeOrder,
    1,
  ],
  [
    "an OCO pair",
    (engine) => engine.requestOCOOrder(group),
    TranOrderOCO,
    {
      curId: 6,
      duration: 2,
      priceABS_1: 1.25,
      vol1ABS_1: 1000,
      buy_1: true,
      limit_1: false,
      lock_1: false,
      priceABS_2: 1.5,
      vol1ABS_2: 2000,
      buy_2: false,
      limit_2: true,
      lock_2: true,
    },
    ClOperType.eMakeOrder,
    2,
  ],
  [
    "an activation order",
    (engine) => engine.requestActivationOrder({ ...group, oco: true, activation }),
    TranOrderAct,
    {
      oco: true,
      priceABS: 1.75,
      limit: true,
      buy: false,
      optMask: 3,
      priceABS_1: 1.25,
      vol1ABS_1: 1000,
      priceABS_2: 1.5,
      vol1ABS_2: 2000,
      lock_2: true,
    },
    ClOperType.eMakeOrder,
    3,
  ],
  [
    "exits of a position",
    (engine) => engine.changePositionOrders({ ...order, deal: dealId(5) }),
    TranSetPosOrders,
    { dealId: dealId(5), curId: 6, slOrderPriceABS: 1.125, tpOrderPriceABS: 1.5, trlStopDist: 70 },
    ClOperType.eMakeOrder,
    20,
  ],
  [
    "a deletion",
    (engine) => engine.deleteOrder(EURUSD, orderId(4, 1), "What was asked"),
    TranTTOrderDel,
    { orderId: orderId(4, 1), curId: 6 },
    ClOperType.eDeleteOrder,
    32,
  ],
];

test.each(requests)("%s says what was asked", async (_, send, Type, sent, type, reserved2) => {
  const { engine, line } = account;
  const operId = send(engine);
  // Fields that the table does not list are not compared. The id in the message must be the one
  // returned to the caller, or the answer could not be matched to its request.
  expect(await line.receive(Type)).toMatchObject({ ...sent, operId });
  // Reserved holds the instrument for each request in the table. The handler of a new closing
  // price depends on that, because it reads the instrument from there.
  expect(engine.getRequest(operId)).toMatchObject({
    Type: type,
    Reserved: EURUSD,
    Reserved2: reserved2,
    Description: "What was asked",
  });
});

/**
 * A leg that is not in use. The tables must name this very object and not a copy, because the test
 * below recognises it by identity before it checks the price.
 */
const NONE = { sot: 8, idOrder: new Int64() };
const noOrder = new Int64<OrderKey>();
/**
 * The exits are numbered against their order in the message: the stop loss, order 3, travels in
 * the second place and the take profit, order 2, in the third.
 */
const pending = {
  ...order,
  order: orderId(1),
  takeProfitOrder: orderId(2),
  stopLossOrder: orderId(3),
  deleteTakeProfit: false,
  deleteStopLoss: false,
};

/**
 * The kind is what the registry keeps in Reserved2. The legs and the deleted ids are both lists of
 * three, and a place means the same leg in each.
 */
type Change = [name: string, (engine: Connection) => OperId, kind: number, legs: Sent[], deleted: Int64[]];
/**
 * A dropped leg leaves its place empty and puts its id in the same place of the deleted list:
 * without exits, places two and three name orders 3 and 2. A trailing distance of 70 keeps the
 * stop loss leg alive without a price. An activation that has fired has an empty order id, so its
 * leg is empty but nothing is deleted.
 */
const changes: Change[] = [
  [
    "a pending order with its exits",
    (engine) => engine.changePendingOrder(pending),
    17,
    [
      { sot: 0, priceABS: 1.25, vol1ABS: 100000, buy: true, limit: false, lock: true, idOrder: orderId(1) },
      { sot: 1, priceABS: 1.125, idOrder: orderId(3), trlStopDist: 70 },
      { sot: 2, priceABS: 1.5, limit: true, idOrder: orderId(2) },
    ],
    [noOrder, noOrder, noOrder],
  ],
  [
    "a pending order that loses its exits",
    (engine) =>
      engine.changePendingOrder({
        ...pending,
        takeProfit: _TRATE_NULL_,
        deleteTakeProfit: true,
        stopLoss: _TRATE_NULL_,
        tsDistance: _LONG_NULL_,
        deleteStopLoss: true,
      }),
    17,
    [{ sot: 0 }, NONE, NONE],
    [noOrder, orderId(3), orderId(2)],
  ],
  [
    "a trailing stop without a price",
    (engine) => engine.changePendingOrder({ ...pending, takeProfit: _TRATE_NULL_, stopLoss: _TRATE_NULL_ }),
    17,
    [{ sot: 0 }, { sot: 1, trlStopDist: 70 }, NONE],
    [noOrder, noOrder, noOrder],
  ],
  [
    "an OCO pair",
    (engine) => engine.changeOCOOrder(group),
    18,
    [{ sot: 3, priceABS: 1.25, idOrder: orderId(1) }, { sot: 4, priceABS: 1.5, idOrder: orderId(2) }, NONE],
    [noOrder, noOrder, noOrder],
  ],
  [
    "an activation order that loses its second order",
    (engine) =>
      engine.changeActivationOrder({
        ...group,
        second: undefined,
        deletedSecond: orderId(2),
        oco: true,
        activation,
      }),
    19,
    [{ sot: 5, priceABS: 1.75, idOrder: orderId(3) }, { sot: 6, idOrder: orderId(1) }, NONE],
    [noOrder, noOrder, orderId(2)],
  ],
  [
    "an activation order that has fired",
    (engine) =>
      engine.changeActivationOrder({
        ...group,
        deletedSecond: noOrder,
        oco: true,
        activation: { ...activation, order: noOrder },
      }),
    19,
    [NONE, { sot: 6 }, { sot: 7, idOrder: orderId(2) }],
    [noOrder, noOrder, noOrder],
  ],
];

test.each(changes)("the change of %s names each leg", async (_, send, kind, legs, deleted) => {
  const { engine, line } = account;
  const operId = send(engine);
  const message = await line.receive(TranOrdersChange);
  // The lists must match in length as well, so an empty leg is still sent. The oco flag is
  // expected to be true for each kind of change, also for a pending order.
  expect(message).toMatchObject({ operId, curId: 6, oco: true, orders: legs, delOrders: deleted });
  // NONE says nothing about the price, so an empty leg is checked here for a null rate.
  for (const [i, leg] of legs.entries())
    if (leg === NONE) expect(rateIs_NL(message.orders[i].priceABS)).toBe(true);
  // A change is registered as eMakeOrder, like a new order; only the kind tells them apart.
  expect(engine.getRequest(operId)).toMatchObject({ Type: ClOperType.eMakeOrder, Reserved2: kind });
});

test("the answer to a new price names the offer, and the request stays open for its result", async () => {
  const { engine, line } = account;
  const deal = engine.requestDeal({ ...order, byAnyPrice: false, deviation: 0 });
  // The call returns a later id than the deal's, yet the message it sends carries the deal's own
  // id, as the loop below checks.
  expect(engine.confirmBrokerPrice(EURUSD, deal, offer)).toBeGreaterThan(deal);
  engine.rejectBrokerPrice(EURUSD, deal, offer);
  // The answers arrive in the order of the calls: 20 for the confirmation, then 21 for the
  // rejection, both with the offer as their parameter.
  for (const cmd of [20, 21]) {
    expect(await line.receive(TranCmd64)).toMatchObject({ cmd, operId: deal, param: offer });
  }
  expect(engine.getRequest(deal).Type).toBe(ClOperType.eMakeDeal);
});

test("one specification at a time, and nothing at all without a login", async () => {
  const { engine, line } = account;
  expect(engine.requestInstrumentInfo(EURUSD)).toBeGreaterThan(0);
  // Refused with 0 because the first specification is still awaited. Cancelling frees the place,
  // so the next call is sent.
  expect(engine.requestInstrumentInfo(EURUSD)).toBe(0);
  engine.cancelInstrumentInfo();
  engine.requestInstrumentInfo(EURUSD);
  engine.changePassword("old");
  engine.requestAccountInfo();
  const commands = [];
  // Four messages come from six calls: neither the refused request nor the cancellation sends one.
  // Had the refused one gone out, a third 43 would stand where 7 is expected.
  for (let i = 0; i < 4; i++) commands.push(await line.receive(TranCmd32Ex));
  expect(commands.map(({ cmd, param, text }) => [cmd, param, text])).toEqual([
    [43, 6, ""],
    [43, 6, ""],
    [7, 0, "old"],
    [6, 0, ""],
  ]);
  expect(engine.toOrderState(8)).toBe("Del. by user");

  engine.disconnect();
  // Each sender from both tables runs once more without a connection. The set folds equal ids
  // together, so a single 0 proves that all of them were refused.
  const sent = [...requests.map(([, send]) => send(engine)), ...changes.map(([, send]) => send(engine))];
  expect(new Set(sent)).toEqual(new Set([0]));
  // A refused request must not be registered either, or it would wait for an answer that cannot
  // come.
  expect(engine.registry.requests.size).toBe(0);
});
