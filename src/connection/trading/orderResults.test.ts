/*
 * Feeds hand-built order results to an open test account and checks the events raised, the orders
 * left in storage and the links that a position keeps to its stop loss and take profit. The
 * helpers block and result build the message, request registers something for it to answer, and
 * account.tell delivers it and gives back the events. Each test opens its own account, so orders
 * placed in one are not seen by the next.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { TOrdDuration, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import type { InstrumentId, OperId } from "#/core/ids";
import {
  TOperType,
  TOrdFlds,
  TOrdNum,
  TranOrderRes,
  TSimpleOrderOperType,
} from "#/protocol/messages/orderResult";
import { TPosition } from "#/protocol/model/positions";
import { at, brief, dealId, EURUSD, orderId, TestAccount } from "../testing/testAccount";

let account: TestAccount;
// Deal 41 has to be there first, because a result links orders only to a position that the
// currency already holds.
beforeEach(async () => {
  account = await TestAccount.open();
  const position = new TPosition();
  position.idDeal.copy(dealId(41));
  position.vol1 = 1000;
  position.vol2 = -1250;
  position.openTime = at("2024-03-14T00:00:00");
  account.engine.getCurrency(EURUSD).addPosition(position);
});
afterEach(() => account.close());

const { sotAddOrder, sotExecOrder, sotDeleteOrder, sotActivateOrder } = TSimpleOrderOperType;

/**
 * An added order waits by default, and one with another operation is completed. The set time is a
 * day before the close time, so the date in a text shows which of the two was used.
 */
const block = (id: number, SimpleOperType = sotAddOrder, more: Partial<TranOrderRes.TOrder> = {}) =>
  new TranOrderRes.TOrder({
    Id: orderId(id),
    SimpleOperType,
    PriceABS: 1.25,
    Vol1ABS: 1000,
    Buy: true,
    State: SimpleOperType === sotAddOrder ? TOrdState.osWait : TOrdState.osCompleted,
    optMask: TOrdFlds.ofTtmSet | TOrdFlds.ofTtmClose,
    ttmSet: at("2024-03-15T10:30:45"),
    ttmClose: at("2024-03-16T10:30:45"),
    ...more,
  });

/**
 * The mask gets one bit for each block, counted up from OrdNum0: two blocks give OrdNum0 | OrdNum0
 * << 1, none give 0. An operId of 0 makes a result that nobody asked for.
 */
function result(operType: TOperType, type: TOrdType, operId: number, ...blocks: TranOrderRes.TOrder[]) {
  const [order0, order1, order2] = blocks;
  const ordersMask = blocks.reduce((mask, _, i) => mask | (TOrdNum.OrdNum0 << i), 0);
  const head = { operId: operId as OperId, curId: EURUSD, duration: TOrdDuration.odGTC, strLogin: "1001" };
  return new TranOrderRes({ ...head, operType, type, ordersMask, order0, order1, order2 });
}

/**
 * A deletion serves as the request for each kind of result, since the handler uses its id and
 * description but not its type.
 */
const request = () => account.engine.deleteOrder(EURUSD, orderId(1), "What was asked.");
const heldOrders = () => [...account.engine.storage.orders.keys()];

test("new orders are told one by one and then as the answer to their request", async () => {
  const operId = request();
  const blocks = [block(1), block(2), block(3)];
  const events = await account.tell(result(TOperType.optSetOrder, TOrdType.otPending, operId, ...blocks));
  // The extra of eSetOrder is an order id, while the 1 of eMakeOrder only says that some order was
  // handled.
  expect(events.map(brief)).toEqual([
    ...[1, 2, 3].map((id) => `eSetOrder operId ${operId} objectId 6 extra ${id}`),
    `eMakeOrder operId ${operId} objectId 6 extra 1`,
  ]);
  expect(events.at(-1)?.text1).toBe("2024-03-15 10:30:45\nSet Pending order success. What was asked.");
  expect(account.engine.storage.getOrder(orderId(2).get())).toMatchObject({
    type: TOrdType.otPending,
    duration: TOrdDuration.odGTC,
    pszLogin: "1001",
    idCurrency: 6,
    stop: true,
  });
});

/**
 * Events are written as a name and an extra, with 0 where the event shows no extra. Leaving the
 * text out skips its check; an empty string demands an empty text.
 */
type Case = [
  name: string,
  result: [TOperType, TOrdType, ...TranOrderRes.TOrder[]],
  requested: boolean,
  events: string[],
  held: number[],
  text?: string,
];
/**
 * Orders 1 and 2 are held when a case begins. The expired pair loses both but raises one event,
 * for the last. The activation removes its trigger 1 and stores order 3, which leaves 2 and 3.
 */
const cases: Case[] = [
  [
    "a cancelled order",
    [TOperType.optCancelOrder, TOrdType.otPending, block(1, sotDeleteOrder)],
    true,
    ["eDeleteOrder 1", "eMakeOrder 1"],
    [2],
    "2024-03-16 10:30:45\nOrder deletion success. What was asked.",
  ],
  [
    "a change without an order",
    [TOperType.optChangeOrder, TOrdType.otOCO],
    true,
    ["eMakeOrder 0"],
    [1, 2],
    "\nChange OCO order success. What was asked.",
  ],
  [
    "a pair that has expired",
    [TOperType.optDeleteOrder_ByTimeout, TOrdType.otOCO, block(1, sotDeleteOrder), block(2, sotDeleteOrder)],
    false,
    ["eDeleteOrder 2"],
    [],
  ],
  [
    "an order deleted by the user",
    [TOperType.optDeleteOrder_ByUser, TOrdType.otPending, block(2, sotDeleteOrder)],
    true,
    ["eDeleteOrder 2", "eMakeOrder 1"],
    [1],
    "",
  ],
  [
    "a triggered order",
    [TOperType.optExecOrder, TOrdType.otPending, block(1, sotExecOrder)],
    false,
    ["eDeleteOrder 1", "eExecuteOrder 0"],
    [2],
    "Order #1 executed. INSTR6, Buy 1\u00a0000.00 at 1.25000 (no lock). ",
  ],
  [
    "an activation that fires",
    [
      TOperType.optExecOrder,
      TOrdType.otActivation,
      block(1, sotExecOrder, { SubType: TOrdSubtype.osbtFirst }),
      block(3, sotActivateOrder, { SubType: TOrdSubtype.osbtSecond }),
    ],
    false,
    ["eDeleteOrder 1", "eDeleteOrder 3"],
    [2, 3],
  ],
];

test.each(cases)("%s", async (_, [operType, type, ...blocks], requested, expected, held, text) => {
  await account.tell(result(TOperType.optSetOrder, type, 0, block(1), block(2)));
  const operId = requested ? request() : 0;
  const events = await account.tell(result(operType, type, operId, ...blocks));
  // With operId 12, "eMakeOrder 1" becomes "eMakeOrder operId 12 objectId 6 extra 1"; without a
  // request the operId part drops out.
  const told = expected.map((event) => {
    const [name, extra] = event.split(" ");
    const answers = operId ? ` operId ${operId}` : "";
    return `${name}${answers} objectId 6${extra === "0" ? "" : ` extra ${extra}`}`;
  });
  expect(events.map(brief)).toEqual(told);
  expect(heldOrders()).toEqual(held);
  if (text !== undefined) expect(events.at(-1)?.text1).toBe(text);
});

test("a position knows its stop loss and take profit as long as they wait", async () => {
  const { engine } = account;
  const position = engine.storage.getPosition(EURUSD, dealId(41).get());
  const bound = { BoundDealId: dealId(41) };
  const placed = result(
    TOperType.optSetOrder,
    TOrdType.otPosition,
    0,
    block(7, sotAddOrder, { ...bound, Limit: true }),
    block(8, sotAddOrder, bound),
  );
  const events = await account.tell(placed);
  // Two eSetOrder events come first and no eMakeOrder, as nothing was requested, so the position's
  // event is the third.
  expect(brief(events[2])).toBe("eOpenPositions objectId 6 extra 41");
  expect([position.idOrder_TakeProfit, position.idOrder_StopLoss]).toEqual([orderId(7), orderId(8)]);

  const done = block(7, sotExecOrder, { ...bound, Limit: true });
  await account.tell(result(TOperType.optExecOrder, TOrdType.otPosition, 0, done));
  expect([position.idOrder_TakeProfit.valid(), position.idOrder_StopLoss.valid()]).toEqual([false, true]);
  expect(position.openTime.get()).toBe(at("2024-03-14T00:00:00").get());

  // Order 10 takes the link before the deletion of 8 is read. By then the link holds 10, so the
  // deletion must leave it alone.
  const replaced = [block(10, sotAddOrder, bound), block(8, sotDeleteOrder, bound)];
  await account.tell(result(TOperType.optChangeOrder, TOrdType.otPosition, 0, ...replaced));
  expect(position.idOrder_StopLoss).toEqual(orderId(10));

  // A second flag beside osWait is enough to make the order count as no longer waiting.
  const State = TOrdState.osWait | TOrdState.osCancelled;
  const cancelled = block(10, sotDeleteOrder, { ...bound, State });
  await account.tell(result(TOperType.optCancelOrder, TOrdType.otPosition, 0, cancelled));
  expect(position.idOrder_StopLoss.valid()).toBe(false);

  // Neither result finds a position: EURUSD does not hold deal 99, and instrument 99 does not hold
  // deal 41. The orders are still announced, but no eOpenPositions follows.
  const elsewhere = result(
    TOperType.optSetOrder,
    TOrdType.otPosition,
    0,
    block(9, sotAddOrder, { BoundDealId: dealId(99) }),
  );
  const other = result(TOperType.optSetOrder, TOrdType.otPosition, 0, block(9, sotAddOrder, bound));
  other.curId = 99 as InstrumentId;
  expect((await account.tell(elsewhere, other)).map(brief)).toEqual([
    "eSetOrder objectId 6 extra 9",
    "eSetOrder objectId 99 extra 9",
  ]);
  expect(engine.getCurrency(EURUSD).positions.size).toBe(1);
});
