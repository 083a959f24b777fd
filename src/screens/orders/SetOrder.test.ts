/*
 * Runs the order dialog on a test desk and checks the messages it sends, the texts its fields show
 * and what it logs. Most cases follow one path: build a desk, store orders if a change is tested,
 * open the dialog on a tab, enter something, then commit. Storage and events are driven by hand,
 * so a test decides when a change, a refusal or a subscription arrives. Expected prices follow
 * from the quote, spread and least distance set up in newDesk, unless a test brings another
 * instrument.
 */
import { describe, expect, test } from "vitest";
import { ClOperType, TInstrumentTradeState, TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import { Int64, type OperId, type OrderKey } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { TOrdersChangeSot } from "#/protocol/messages/orderChange";
import { TActOrders } from "#/protocol/messages/trade";
import { TOrder } from "#/protocol/model/positions";
import { Desk, EURUSD, XAUUSD } from "#/trading/testing";
import type { ActivationOrder } from "./ActivationOrder";
import type { OcoOrder } from "./OcoOrder";
import type { PendingOrder } from "./PendingOrder";
import { SetOrder } from "./SetOrder";

const { otPending, otOCO, otActivation } = TOrdType;
const { odDaily, odGTC } = TOrdDuration;
const { eChangeOrder, eDeleteOrder, eMakeOrder, eQuoteSubscribe } = ClOperType;
/**
 * Single precision cannot hold such prices exactly: fround(1.1) is about 1.1000000238. Test quotes
 * need this, or a comparison that forgot to round would pass unnoticed.
 */
const { fround } = Math;

const id = (key: number) => new Int64<OrderKey>(key, 0);
/**
 * Stands for an order that does not exist yet, and in delOrders for a place where nothing is
 * deleted.
 */
const NULL_ID = new Int64<OrderKey>();
/**
 * Matches a place in a change message that carries no order.
 */
const NO_LEG = { sot: TOrdersChangeSot.sot_NONE_ };

/** EURUSD at 1.10000 / 1.10020, as the wire gives it, with a least distance of 10 points. */
function newDesk(): Desk {
  const desk = new Desk();
  // The spread counts in the last digit, so 20 is 0.00020, the same as the ask less the bid.
  Object.assign(desk.eurusd, { bid: fround(1.1), ask: fround(1.1002), spread: 20 });
  return desk;
}

/**
 * Ties a tab to its form's class, so that a case's entries are type-checked against the right
 * form.
 */
interface Forms {
  [otPending]: PendingOrder;
  [otOCO]: OcoOrder;
  [otActivation]: ActivationOrder;
}

/** For a change the root's instrument is another one than the order's. */
function open<Type extends keyof Forms>(desk: Desk, type: Type, order?: TOrder) {
  const dialog = new SetOrder({ ...desk.props, currency: order ? XAUUSD : EURUSD, order });
  dialog.shown();
  // The form belongs to the selected tab, so it is read only after the selection.
  dialog.selectTab(type);
  return { dialog, form: dialog.form as Forms[Type] };
}

/** Orders 1, 2 and 3 of the account, each from its price and what else is said; the first names the others. */
function group(desk: Desk, type: TOrdType, ...orders: (Partial<TOrder> | undefined)[]): TOrder {
  const [first] = orders.map((order, i) => {
    // The first names orders 2 and 3 even if they are not stored, as real orders do; the form has
    // to drop the dead links. A case can still override them, since its own fields are spread
    // last.
    const links = i === 0 ? { idRefOrder1: id(2), idRefOrder2: id(3) } : { idRefOrder1: id(1) };
    const subType = i === 0 ? TOrdSubtype.osbtFirst : TOrdSubtype.osbtSecond;
    const common = { type, subType, duration: odDaily, vol1ABS: 5000, buy: true, ...links };
    // An undefined entry stores nothing but keeps its number: the one after it is still order 3.
    // An order given without a price gets the null marker.
    return (
      order && desk.order(i + 1, { ...common, ...order, priceABS: fround(order.priceABS ?? _TRATE_NULL_) })
    );
  });
  return new TOrder(first);
}

/**
 * For a buy at 1.09000 the exits count from 1.08980, the price less the spread. This stop loss is
 * therefore 857 pips away, and the take profit below 897.
 */
const stopLoss = { priceABS: 1.08123, stop: true };
const takeProfit = { priceABS: 1.09877 };

function wire<Type extends keyof Forms>(
  name: string,
  type: Type,
  held: ((desk: Desk) => TOrder) | undefined,
  enter: (form: Forms[Type]) => void,
  message: object,
  description?: string,
) {
  // The cast lets cases for different forms share one table. It holds because a case's type also
  // selects the tab that its form comes from.
  return { name, type, held, enter: enter as (form: Forms[keyof Forms]) => void, message, description };
}

/**
 * The orders are given when the table is built, but stored only when a test passes its own desk,
 * so that cases share no storage.
 */
const pending =
  (...legs: (Partial<TOrder> | undefined)[]) =>
  (desk: Desk) =>
    group(desk, otPending, { priceABS: 1.09, lock: true }, ...legs);
const activation =
  (...legs: (Partial<TOrder> | undefined)[]) =>
  (desk: Desk) =>
    group(desk, otActivation, { priceABS: 1.11, buy: false }, ...legs);
/** What the root makes of a second order whose first has gone. */
const remaining = (type: TOrdType, priceABS: number) => (desk: Desk) => {
  // Only order 2 is stored. What is returned has id 0 and a link to 2, so the form finds the real
  // order through the link.
  group(desk, type, undefined, { priceABS: 1.09 });
  const order = new TOrder(desk.kernel.storage.getOrder(id(2).get()));
  return Object.assign(order, { idOrder: id(0), idRefOrder1: id(2), priceABS });
};
const untouched = () => {};

// An expected message lists just the fields that matter to its case. The first shows the defaults:
// a buy at the ask of 1.10020 less the least distance of 0.00010 is 1.10010, and being below the
// ask it is a limit.
test.each([
  wire("a new pending order as it opens", otPending, undefined, untouched, {
    curId: EURUSD,
    duration: odGTC,
    priceABS: 1.1001,
    vol1ABS: 100_000,
    buy: true,
    limit: true,
    lock: true,
    slOrderPrice: _TRATE_NULL_,
    tpOrderPrice: _TRATE_NULL_,
    trlStopDist: _LONG_NULL_,
  }),
  wire("a buy exactly at the market is a stop", otPending, undefined, ({ leg }) => leg.price.edit("1.1002"), {
    limit: false,
  }),
  wire(
    "a sell stop, whose stops count from its price plus the spread",
    otPending,
    undefined,
    (form) => {
      // At 1.09000 the sell is not above the bid, hence a stop. Its exits count from 1.09020, and
      // rows switched on start at 100 pips: 1.09120 for the stop loss and 1.08920 for the take
      // profit.
      form.changeDirection(form.leg, false);
      form.leg.price.edit("1.09000");
      form.leg.toggleLock();
      for (const row of form.exits.rows) row.setOn(true);
    },
    {
      priceABS: 1.09,
      buy: false,
      limit: false,
      lock: false,
      slOrderPrice: 1.0912,
      tpOrderPrice: 1.0892,
      trlStopDist: 100,
    },
    "EURUSD, Sell Stop 100 000.00 at 1.09000 (no lock), SL 1.09120, TP 1.08920, T/S 100, GTC. ",
  ),
  wire(
    "a pending order confirmed untouched",
    otPending,
    pending(takeProfit, { ...stopLoss, tsDistance: 70 }),
    untouched,
    {
      curId: EURUSD,
      type: otPending,
      duration: odDaily,
      orders: [
        { idOrder: id(1), priceABS: 1.09, vol1ABS: 5000, buy: true, limit: true, lock: true },
        { idOrder: id(3), priceABS: 1.08123, trlStopDist: 70 },
        { idOrder: id(2), priceABS: 1.09877 },
      ],
      delOrders: [NULL_ID, NULL_ID, NULL_ID],
    },
  ),
  wire(
    "its stop loss deleted and a take profit added",
    otPending,
    pending(undefined, stopLoss),
    ({ exits }) => {
      // The stop loss is order 3 here, as number 2 was left out, so that id is the one deleted.
      // The take profit has no order yet and goes out with the null id, 100 pips above 1.08980.
      exits.stopLoss.setOn(false);
      exits.takeProfit.setOn(true);
    },
    { orders: [{}, NO_LEG, { idOrder: NULL_ID, priceABS: 1.0908 }], delOrders: [NULL_ID, id(3), NULL_ID] },
  ),
  wire(
    "its price moved, with the stop in pips, and its take profit deleted",
    otPending,
    pending(stopLoss, takeProfit),
    ({ exits, leg }) => {
      // The stop loss keeps its 857 pips: the exits now count from 1.09080, which gives 1.08223.
      leg.price.edit("1.091");
      exits.takeProfit.setOn(false);
    },
    {
      orders: [{ priceABS: 1.091 }, { idOrder: id(2), priceABS: 1.08223 }, NO_LEG],
      delOrders: [NULL_ID, NULL_ID, id(3)],
    },
  ),
  wire("a trailing stop without a stop loss", otPending, pending({ stop: true, tsDistance: 70 }), untouched, {
    orders: [{}, { idOrder: id(2), priceABS: _TRATE_NULL_, trlStopDist: 70 }, NO_LEG],
    delOrders: [NULL_ID, NULL_ID, NULL_ID],
  }),
  wire(
    "a new pair",
    otOCO,
    undefined,
    (form) => {
      // A buy at 1.11 is above the ask and so a stop, while a sell at 1.12 is above the bid and so
      // a limit.
      form.first.price.edit("1.11");
      form.changeDirection(form.second, false);
      form.second.price.edit("1.12");
      form.second.onVolumeInput("250.5");
      form.second.toggleLock();
    },
    {
      priceABS_1: 1.11,
      vol1ABS_1: 100_000,
      buy_1: true,
      limit_1: false,
      lock_1: true,
      priceABS_2: 1.12,
      vol1ABS_2: 250.5,
      buy_2: false,
      limit_2: true,
      lock_2: false,
    },
    "EURUSD, Buy Stop 100 000.00 at 1.11000 (lock), Sell Limit 250.50 at 1.12000 (no lock), GTC. ",
  ),
  wire(
    "a pair with one order moved",
    otOCO,
    (desk) => group(desk, otOCO, { priceABS: 1.09 }, undefined, { priceABS: 1.11, duration: odGTC }),
    ({ second }) => second.price.edit("1.12"),
    {
      type: otOCO,
      duration: odGTC,
      orders: [
        { idOrder: id(1), priceABS: 1.09, limit: true },
        { idOrder: id(3), priceABS: 1.12, limit: false },
        NO_LEG,
      ],
    },
  ),
  wire(
    "a pair whose first order has gone",
    otOCO,
    remaining(otOCO, 0),
    ({ first }) => first.price.edit("1.08"),
    {
      orders: [{ idOrder: id(0), priceABS: 1.08, limit: true }, { idOrder: id(2), priceABS: 1.09 }, NO_LEG],
    },
  ),
  wire(
    "a partner set anew below the market is a limit: as a stop it would be due at once",
    otOCO,
    (desk) => group(desk, otOCO, { priceABS: 1.11 }),
    (form) => {
      // The partner was never stored, so its leg was filled from an empty order and needs side,
      // price and volume. The null id in the message marks it as new.
      form.changeDirection(form.second, true);
      form.second.price.edit("1.08");
      form.second.onVolumeInput("5000");
    },
    { orders: [{ idOrder: id(1) }, { idOrder: NULL_ID, priceABS: 1.08, buy: true, limit: true }, NO_LEG] },
  ),
  wire(
    "a new activation with two orders, between the bid and the ask",
    otActivation,
    undefined,
    (form) => {
      // Only the main price is typed; the prices of both orders are the form's own. A sell at
      // 1.10010 lies above the bid of 1.10000, which makes the activation a limit.
      form.mainPrice.edit("1.1001");
      form.changeDirection(form.second, false);
      form.toggleOrder2();
      form.toggleOCO();
    },
    {
      priceABS: 1.1001,
      buy: false,
      limit: true,
      oco: true,
      optMask: TActOrders.first | TActOrders.second,
      priceABS_1: 1.1003,
      buy_1: true,
      priceABS_2: 1.1002,
      buy_2: false,
    },
  ),
  wire(
    "one whose order 2 was switched off again",
    otActivation,
    undefined,
    (form) => {
      // Exactly at the bid a sell is no limit. Switching order 2 off again leaves oco set, and
      // only optMask drops the second order.
      form.mainPrice.edit("1.1");
      form.toggleOrder2();
      form.toggleOCO();
      form.toggleOrder2();
    },
    { limit: false, oco: true, optMask: TActOrders.first },
  ),
  wire(
    "another price of an activation, whose orders stay a pair",
    otActivation,
    activation({ priceABS: 1.105, idRefOrder2: id(3) }, { priceABS: 1.12, idRefOrder2: id(2) }),
    (form) => form.mainPrice.edit("1.115"),
    { oco: true, orders: [{ idOrder: id(1), priceABS: 1.115 }, { idOrder: id(2) }, { idOrder: id(3) }] },
  ),
  wire(
    "an activation's order 2 deleted",
    otActivation,
    activation({ priceABS: 1.105, buy: false }, { priceABS: 1.12 }),
    (form) => form.toggleOrder2(),
    {
      type: otActivation,
      oco: false,
      orders: [
        { idOrder: id(1), priceABS: 1.11, buy: false, limit: true },
        { idOrder: id(2), priceABS: 1.105, limit: true },
        NO_LEG,
      ],
      delOrders: [NULL_ID, NULL_ID, id(3)],
    },
  ),
  wire(
    "an order added to an activation that has only its second",
    otActivation,
    activation(undefined, { priceABS: 1.12 }),
    (form) => {
      // Order 3 is the only one left and fills the first leg, so the order switched on here takes
      // the last place, with the null id.
      form.toggleOrder2();
      form.second.price.edit("1.09");
    },
    {
      orders: [
        { idOrder: id(1) },
        { idOrder: id(3), priceABS: 1.12 },
        { idOrder: NULL_ID, priceABS: 1.09, limit: false },
      ],
    },
  ),
  wire(
    "an order of an activation that has fired",
    otActivation,
    remaining(otActivation, _TRATE_NULL_),
    (form) => {
      // The main price is the null marker, so the activation itself has no place in the message.
      // Toggling order 2 adds nothing either: the last place stays empty.
      form.first.price.edit("1.08");
      form.toggleOrder2();
    },
    { orders: [NO_LEG, { idOrder: id(2), priceABS: 1.08, limit: true }, NO_LEG] },
    "Buy Limit 5 000.00 at 1.08000 (no lock), Daily.",
  ),
])("on the wire: $name", ({ type, held, enter, message, description }) => {
  const desk = newDesk();
  const { dialog, form } = open(desk, type, held?.(desk));
  // Had the form taken up the spread of 35, the stop loss that moves along with its price would
  // end at 1.08208 and not at 1.08223.
  if (held) {
    // No event alters what is being changed.
    desk.eurusd.spread = 35;
    // Both the order's instrument and the root's are announced, and then the root's is selected.
    // For a new order this would reset the price.
    for (const objectId of [EURUSD, XAUUSD]) desk.raise(eQuoteSubscribe, { objectId });
    dialog.setCurrency(XAUUSD);
  }
  enter(form);
  dialog.commit();
  // The second commit must send nothing: an array matches only at equal length, so one message is
  // all that may be there.
  dialog.commit();
  expect(desk.sent).toMatchObject([message]);
  if (!description) return;
  // The description groups digits with no-break spaces, which would be hard to tell apart in the
  // expected texts.
  expect(desk.kernel.getRequest(dialog.requestID).Description.replaceAll("\u00a0", " ")).toBe(description);
});

describe("a request under way", () => {
  test("blocks the form of another tab too, and its refusal names the kind that was sent", () => {
    const desk = newDesk();
    const { dialog } = open(desk, otOCO);
    dialog.commit();
    // The pending form has sent nothing itself, yet it must refuse entries, because processing
    // belongs to the dialog.
    dialog.selectTab(otPending);
    const { leg } = dialog.form as PendingOrder;
    leg.price.edit("1.05");
    desk.quote(1.2, 1.2002);
    dialog.commit();
    // One message went out, the price is still the default, and the quote shown stands still
    // although the market has moved to 1.2.
    expect([desk.sent.length, leg.price.text, dialog.quote.bid]).toEqual([1, "1.10010", fround(1.1)]);
    desk.raise(eMakeOrder, { operId: dialog.requestID, error: 6, text2: "Too near" });
    // The pending tab is in front, but the message speaks of the OCO order that was sent.
    expect(desk.log).toEqual(["error: Set OCO order error.\nThe reason is:\nToo near"]);
    // With the request over, the quote that was held back appears.
    expect([dialog.processing, dialog.quote.bid]).toEqual([false, 1.2]);
  });

  test.each([
    [1, ["closed", "order: Set"]],
    [0, ["closed"]],
  ])("ends only on its own result (orders in it: %i)", (extra, log) => {
    const desk = newDesk();
    const { dialog, form } = open(desk, otPending);
    form.leg.price.edit("1.05");
    dialog.commit();
    // False means that the dialog did not take the event: the operation id is not its own.
    expect(desk.raise(eMakeOrder, { operId: 999 as OperId, extra: 1 })).toBe(false);
    // A subscription would normally reset the price of a pending order; during a request the typed
    // 1.05 has to stay.
    desk.raise(eQuoteSubscribe, { objectId: EURUSD });
    expect([desk.log, form.leg.price.text]).toEqual([[], "1.05"]);
    expect(desk.raise(eMakeOrder, { operId: dialog.requestID, extra, text1: "Set" })).toBe(true);
    expect(desk.log).toEqual(log);
  });
});

describe("an order that another device changes", () => {
  /** Without values it goes. */
  const change = (desk: Desk, key: number, values?: Partial<TOrder>) => {
    // The storage is altered before the event is raised, since the form reads the linked orders
    // from it when it fills again.
    const { storage } = desk.kernel;
    if (values) Object.assign(storage.getOrder(id(key).get()), values);
    else storage.deleteOrder(id(key).get());
    desk.raise(values ? eChangeOrder : eDeleteOrder, { objectId: EURUSD });
  };

  // Changes are applied in turn, and a key without values deletes its order. In the first case the
  // stop loss moves to 1.075, which is 1480 pips below 1.08980. The typed price of 1.085 is then
  // put back, the exits count from 1.08480, and the stop loss goes out at 1.07.
  test.each([
    {
      ...wire(
        "twice, with its stops: all but the price that was entered",
        otPending,
        pending(takeProfit, stopLoss),
        ({ leg }) => leg.price.edit("1.085"),
        {
          orders: [{ priceABS: 1.085, vol1ABS: 2000 }, { idOrder: id(3), priceABS: 1.07 }, NO_LEG],
          delOrders: [NULL_ID, NULL_ID, NULL_ID],
        },
      ),
      changes: [[1, { vol1ABS: 3000 }], [3, { priceABS: 1.075 }], [2], [1, { vol1ABS: 2000 }]],
    },
    {
      ...wire(
        "with its stops: not those that were shown as prices, or that a change of side has reset",
        otPending,
        pending(takeProfit, stopLoss),
        (form) => {
          // The order of these steps matters. The take profit is shown as the price 1.09877 when
          // the side changes, and that price goes out as the stop loss. The take profit goes out
          // at 1.0892, which is 100 pips below 1.09020. The later changes to 1.12 and 1.07 must
          // not replace them.
          form.exits.takeProfit.setInPips(false);
          form.changeDirection(form.leg, false);
          form.exits.stopLoss.setInPips(false);
        },
        {
          orders: [
            { buy: false, vol1ABS: 3000 },
            { idOrder: id(3), priceABS: 1.09877 },
            { idOrder: id(2), priceABS: 1.0892 },
          ],
        },
      ),
      changes: [
        [1, { vol1ABS: 3000 }],
        [2, { priceABS: 1.12 }],
        [3, { priceABS: 1.07 }],
      ],
    },
    {
      ...wire(
        "with its partner: all but that one's price",
        otOCO,
        (desk) => group(desk, otOCO, { priceABS: 1.09 }, { priceABS: 1.11 }),
        ({ second }) => second.price.edit("1.12"),
        { orders: [{ priceABS: 1.08 }, { priceABS: 1.12, vol1ABS: 3000 }, NO_LEG] },
      ),
      changes: [
        [1, { priceABS: 1.08 }],
        [2, { priceABS: 1.115, vol1ABS: 3000 }],
      ],
    },
    {
      ...wire(
        "by losing one that it brings: what was entered for that one does not pass to the other",
        otActivation,
        activation({ priceABS: 1.105 }, { priceABS: 1.12 }),
        ({ first, second }) => {
          // Order 2 is in the first leg and order 3 in the second. Once order 2 is deleted, order
          // 3 moves to the first leg and takes its volume of 7 along, while the price of 1.2 goes
          // with the order it was typed for.
          first.price.edit("1.2");
          second.onVolumeInput("7");
        },
        {
          orders: [{ idOrder: id(1) }, { idOrder: id(3), priceABS: 1.12, vol1ABS: 7 }, NO_LEG],
          delOrders: [NULL_ID, NULL_ID, NULL_ID],
        },
      ),
      changes: [[2]],
    },
    {
      ...wire(
        "when it is all that remains of a group",
        otActivation,
        remaining(otActivation, _TRATE_NULL_),
        ({ first }) => first.price.edit("1.08"),
        { orders: [NO_LEG, { idOrder: id(2), priceABS: 1.08, vol1ABS: 3000 }, NO_LEG] },
      ),
      changes: [[2, { vol1ABS: 3000 }]],
    },
  ] as const)("is followed $name", ({ type, held, enter, changes, message }) => {
    const desk = newDesk();
    const { dialog, form } = open(desk, type, held?.(desk));
    // The stored orders are daily. The duration is picked before anything else is entered, so it
    // has to outlast every refill that follows, in all the cases.
    dialog.selectDuration();
    dialog.menu.onCommand(odGTC);
    enter(form);
    for (const [key, values] of changes) change(desk, key, values);
    dialog.commit();
    expect(desk.sent).toMatchObject([{ ...message, duration: odGTC }]);
  });

  test("is followed once the dialog's own request is refused, and takes the dialog along when it goes", () => {
    const desk = newDesk();
    const { dialog, form } = open(desk, otPending, pending()(desk));
    form.leg.price.edit("1.08");
    dialog.commit();
    change(desk, 1, { vol1ABS: 3000 });
    // The change has reached the storage but not the form, which shows what was sent until the
    // request is settled.
    expect(form.leg.volume).toBe("5000.00");
    desk.raise(eMakeOrder, { operId: dialog.requestID, error: 6 });
    // The refusal lets the form catch up: the volume is the new one, and the price typed by the
    // user stays.
    expect([form.leg.volume, form.leg.price.text]).toEqual(["3000.00", "1.08"]);

    dialog.commit();
    change(desk, 1);
    // The one entry is the first refusal. That the order has gone does not close the dialog while
    // its second request is still open.
    expect(desk.log).toHaveLength(1);
    desk.raise(eMakeOrder, { operId: dialog.requestID, error: 6 });
    expect(desk.log[1]).toBe("closed");
  });
});

describe("the instrument", () => {
  const withGold = () => {
    const desk = newDesk();
    // Gold has two decimals, so these are a spread of 0.50 and a least distance of 2.00.
    Object.assign(desk.kernel.getCurrency(XAUUSD), { spread: 50, minOrderDist: 200 });
    return desk;
  };

  test("of a pending order: its subscription resets price and stops, another one also the trailing distance", () => {
    const desk = withGold();
    const { dialog, form } = open(desk, otPending);
    const texts = () => [form.leg.price.text, form.exits.stopLoss.text, form.exits.trailing.text];
    // All rows get the same odd value, so that a reset shows up as a different text.
    for (const row of form.exits.rows) {
      row.setOn(true);
      row.edit("33");
    }
    form.leg.price.edit("1.05");
    desk.raise(eQuoteSubscribe, { objectId: EURUSD });
    // Only the trailing distance still has its 33; price and stop loss are back at their defaults.
    expect(texts()).toEqual(["1.10010", "100", "33"]);
    dialog.setCurrency(XAUUSD);
    // The price is the ask of 1235 less 2.00. The stops now start at 200, and this time the
    // trailing distance does too.
    expect([...texts(), dialog.quote.ask]).toEqual(["1233.00", "200", "200", 1235]);
    // The form of another tab has followed the change of instrument as well.
    dialog.selectTab(otOCO);
    dialog.commit();
    expect(desk.sent).toMatchObject([{ curId: XAUUSD, priceABS_1: 1233 }]);
  });

  test("of a pair: its subscription keeps the entries, another one prices the old sides and then buys", () => {
    const desk = withGold();
    const { dialog, form } = open(desk, otOCO);
    const { second } = form;
    form.changeDirection(second, false);
    second.onVolumeInput("7");
    desk.raise(eQuoteSubscribe, { objectId: EURUSD });
    // A subscription to the same instrument leaves a pair alone.
    expect([second.isBuy, second.volume]).toEqual([false, "7"]);
    dialog.setCurrency(XAUUSD);
    // The price still comes from the sell that the leg was: a bid of 1234.50 plus 2.00. Only the
    // side shown afterwards is a buy.
    expect([second.isBuy, second.volume, second.price.text]).toEqual([true, "100000.00", "1236.50"]);
  });

  test("of an activation: another one starts at its ask, with a sell below it", () => {
    const desk = withGold();
    const { dialog, form } = open(desk, otActivation);
    const texts = () => [form.mainPrice, form.first.price, form.second.price].map(({ text }) => text);
    form.changeDirection(form.first, false);
    form.mainPrice.edit("1.2");
    desk.raise(eQuoteSubscribe, { objectId: EURUSD });
    // The typed activation price outlasts the subscription. The second price is empty because
    // order 2 has not been switched on.
    expect(texts()).toEqual(["1.2", "1.10030", ""]);
    dialog.setCurrency(XAUUSD);
    // The activation price is the ask, and the first order lies the least distance of 2.00 below
    // it.
    expect(texts()).toEqual(["1235.00", "1233.00", ""]);
  });
});

test("a price too near is marked, by the market or by the activation price; its bounds are not", () => {
  const desk = newDesk();
  const { form: pair } = open(desk, otOCO);
  // The band runs from 1.10010 to 1.10030 around the ask, bounds excluded. An empty price is NaN,
  // which compares as false and so is not marked.
  const marks = ["1.1001", "1.10011", "1.10029", "1.1003", ""].map((text) => {
    pair.first.price.edit(text);
    return pair.band(pair.first)?.error;
  });
  expect(marks).toEqual([false, true, true, false, false]);

  const { form } = open(desk, otActivation);
  // The leg is measured from the activation price here: a buy from 1200 plus the spread,
  // 1200.00020, with 0.00010 to either side.
  form.mainPrice.edit("1200");
  form.first.price.edit("1200.0002");
  expect(form.band(form.first)).toEqual({ hint: "Must be <= 1200.00010 or >= 1200.00030", error: true });
  // Without an activation price there is nothing to measure from, so the band goes altogether.
  form.mainPrice.edit("");
  expect(form.band(form.first)).toBeUndefined();
});

test("the first empty or invalid field is named, and nothing is sent", () => {
  const desk = newDesk();
  const refusal = (dialog: SetOrder) => {
    dialog.commit();
    return desk.message;
  };
  const single = open(desk, otPending);
  const { leg, exits } = single.form;
  // The problems are made from the last check to the first. The earlier ones are left in place, so
  // a new message proves that its field is checked before them.
  leg.price.edit("1000000");
  expect(refusal(single.dialog)).toBe("Price field has bad format. Please correct to continue.");
  leg.price.edit("1.2");
  exits.trailing.setOn(true);
  exits.trailing.edit("");
  expect(refusal(single.dialog)).toBe("Trailing-stop distance / Must be >= 10 pips");
  leg.price.edit("");
  expect(refusal(single.dialog)).toBe("Price / Required field is empty");
  leg.onVolumeInput("");
  expect(refusal(single.dialog)).toBe("Volume / Required field is empty");

  // The same backwards order: the second order's volume, then the first order's price, then the
  // main price, which is checked before both.
  const { dialog, form } = open(desk, otActivation);
  form.toggleOrder2();
  form.second.onVolumeInput("0");
  expect(refusal(dialog)).toMatch(/^Second order volume/);
  form.first.price.edit("0");
  expect(refusal(dialog)).toMatch(/^First order price/);
  form.mainPrice.edit("");
  expect(refusal(dialog)).toMatch(/Main order price/);

  const pair = open(desk, otOCO);
  pair.form.second.onVolumeInput("");
  expect(refusal(pair.dialog)).toMatch(/^Second order volume/);

  // Every field of this new pair has its default, so only the added close-only state can stop the
  // commit.
  desk.eurusd.tradeState |= TInstrumentTradeState.itsCloseOnly;
  open(desk, otOCO).dialog.commit();
  // This covers all the dialogs above, since they share one desk.
  expect(desk.sent).toEqual([]);
});
