/*
 * Drives the dialogs for a deal, a close, a position's orders and an unlock as a user and a server
 * would. Each test puts positions and orders on a Desk, shows a dialog, changes its fields and
 * commits; desk.sent then holds the requests, desk.log what the dialog and the root reported, and
 * desk.raise tells by true or false whether an event was taken. The cases share some rules: one
 * request at a time, an answer counts only with the dialog's own request id, and a refusal frees
 * the dialog with its input kept. Where a test sets no quote, EURUSD stands at 1.10000 to 1.10020.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { ClOperType, TInstrumentTradeState } from "#/core/enums";
import { type DealKey, Int64, type OperId, type OrderKey } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { Desk, EURUSD, XAUUSD } from "#/trading/testing";
import { ClosePosition } from "./ClosePosition";
import { MakeDeal } from "./MakeDeal";
import { PositionOrders } from "./PositionOrders";
import { UnlockPositions } from "./UnlockPositions";

const { itsTradeSessionStarted, itsCloseOnly } = TInstrumentTradeState;
/**
 * A failed answer to the given request: any error other than 0 means failure, and the text is the
 * reason shown to the user.
 */
const refusal = (operId: OperId) => ({ operId, error: 12, text2: "No money" });

function deal(currency = EURUSD) {
  const desk = new Desk();
  const dialog = new MakeDeal({ ...desk.props, currency });
  dialog.shown();
  return { desk, dialog };
}

/** `deal` is what the menu named; it may have gone since. */
function position(Kind: typeof ClosePosition | typeof PositionOrders, desk: Desk, deal = 501) {
  const dialog = new Kind({ ...desk.props, currency: EURUSD, position: deal as DealKey });
  dialog.shown();
  return dialog;
}

test("a deal goes out once, as the dialog shows it, and its outcome frees or closes the dialog", () => {
  const { desk, dialog } = deal();
  dialog.changeDirection(false);
  dialog.exits.stopLoss.setOn(true);
  dialog.typeVolume("1234.5");
  dialog.commit();
  // The second commit finds the first request still under way and must send nothing.
  dialog.commit();
  expect(desk.sent).toHaveLength(1);
  // A sell goes out at the bid, 1.1, but its stop loss counts from the ask, at which it would be
  // closed: 1.1002 + 100 points of 0.00001 = 1.1012. The exits that are off travel as nulls.
  expect(desk.sent[0]).toMatchObject({
    curId: EURUSD,
    vol1ABS: 1234.5,
    priceABS: 1.1,
    buy: false,
    lock: true,
    slOrderPrice: 1.1012,
    tpOrderPrice: _TRATE_NULL_,
    trlStopDist: _LONG_NULL_,
    byAnyPrice: true,
    maxDeviation: 5,
  });
  expect(desk.raise(ClOperType.eIsDisabled)).toBe(true);

  expect(desk.raise(ClOperType.eMakeDeal, refusal(dialog.requestID))).toBe(true);
  // The refusal frees the dialog without clearing what was typed, so the next commit can repeat
  // the deal.
  expect([dialog.processing, dialog.volume, dialog.exits.stopLoss.text]).toEqual([false, "1234.5", "100"]);
  dialog.commit();
  expect(desk.raise(ClOperType.eMakeDeal, { operId: dialog.requestID, text2: "Sold\n" })).toBe(true);
  expect(desk.log).toEqual(["error: Deal error.\nThe reason is:\nNo money", "closed", "deal: Sold"]);
});

test("the refusal of an earlier deal does not free the dialog for a second tap", () => {
  const { desk, dialog } = deal();
  dialog.commit();
  const first = dialog.requestID;
  desk.offer(first, "1.10030", "1.10010");
  dialog.offerRefused();
  dialog.commit();
  // The refused offer and the new commit gave the dialog another request id. Were this late
  // refusal taken, processing would end and the commit below would send a third message.
  expect(desk.raise(ClOperType.eMakeDeal, refusal(first))).toBe(false);
  dialog.commit();
  expect(desk.sent).toHaveLength(2);
});

test.each([
  ["deal", ClOperType.eMakeDeal, (desk: Desk) => new MakeDeal({ ...desk.props, currency: EURUSD })],
  ["close", ClOperType.eClosePosition, (desk: Desk) => position(ClosePosition, desk)],
  ["position's orders", ClOperType.eMakeOrder, (desk: Desk) => position(PositionOrders, desk)],
])("%s: other results go to the root, and so does a price that it cannot show", (_, result, open) => {
  const desk = new Desk();
  desk.open(501, 1000);
  const dialog = open(desk);
  dialog.shown();
  // Two foreign ids, each with a success and a failure. They are tried before the commit as well,
  // when the dialog has no request out and an id of 0 must not pass for its own.
  const others = () =>
    [0, 999].flatMap((id) => [0, 12].map((error) => desk.raise(result, { operId: id as OperId, error })));
  expect(others()).not.toContain(true);
  dialog.commit();
  expect(others()).not.toContain(true);
  expect([desk.log, dialog.processing]).toEqual([[], true]);
  const isTaken = desk.offer(dialog.requestID, "1.10030", "1.10010");
  // The orders dialog has no way to show an offered price: it leaves the event to the root and is
  // free again, so it needs a new commit. The other two stay busy until the offer is answered.
  expect([isTaken, dialog.processing]).toEqual(
    dialog instanceof PositionOrders ? [false, false] : [true, true],
  );
  if (isTaken) dialog.offerAccepted();
  else dialog.commit();
  desk.raise(result, { operId: dialog.requestID });
  expect(desk.log[0]).toBe("closed");
});

test("the dialog's price stands still while its request is under way, and no longer", () => {
  const { desk, dialog } = deal(XAUUSD);
  // Without an instrument the quote is for EURUSD, so the gold dialog keeps its 1235.
  desk.quote(1300, 1301);
  expect(dialog.price).toBe(1235);
  desk.quote(1300, 1301, XAUUSD);
  dialog.commit();
  desk.quote(1400, 1401, XAUUSD);
  expect(dialog.price).toBe(1301);
  desk.offer(dialog.requestID, "1\u00a0400.50", "1\u00a0400.00");
  // The price asked for stays beside the offered one, which is read from a text with a no-break
  // space. The quote of 1401 that came in meanwhile counts only after the refusal, for the next
  // commit.
  expect([dialog.reqPrice, dialog.offer?.price]).toEqual([1301, 1400.5]);
  dialog.offerRefused();
  dialog.commit();
  expect(desk.sent[1]).toMatchObject({ priceABS: 1401 });
});

test.each([
  ["deal", (desk: Desk) => new MakeDeal({ ...desk.props, currency: EURUSD }), { priceABS: 1.2002 }],
  ["close", (desk: Desk) => position(ClosePosition, desk), { bidABS: 1.2 }],
])(
  "%s: what is asked for is the price that the finger met, not one that comes before it lifts",
  (_, open, asked) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const desk = new Desk();
    desk.open(501, 1000);
    const dialog = open(desk);
    dialog.shown();
    dialog.touched();
    desk.quote(1.15, 1.1502);
    vi.advanceTimersByTime(3000);
    dialog.touched();
    desk.quote(1.2, 1.2002);
    dialog.lifted();
    vi.advanceTimersByTime(400);
    // This touch meets 1.2 and 1.2002, not the price of the earlier touches, which were let go 400
    // ms before. The quote of 1.3 comes while the finger is down, so a buy asks for 1.2002 and a
    // close for a bid of 1.2.
    dialog.touched();
    desk.quote(1.3, 1.3002);
    vi.advanceTimersByTime(2000);
    dialog.lifted();
    vi.advanceTimersByTime(100);
    // The commit follows the lift by 100 ms, so the held price has to outlast the finger for a
    // moment.
    dialog.commit();
    expect(desk.sent).toMatchObject([asked]);
  },
);

test("a deal carries no lock where locks are not offered", () => {
  const { desk, dialog } = deal();
  // Switched off after the dialog was shown: the setting must be read when the deal is sent, not
  // when the dialog is made.
  desk.kernel.use_lock = false;
  dialog.commit();
  expect([dialog.locks, desk.sent[0]]).toMatchObject([false, { lock: false }]);
});

test("what cannot be dealt is refused with its reason, and nothing is sent", () => {
  const { desk, dialog } = deal();
  const { stopLoss } = dialog.exits;
  // Commits and returns the last message. Each fault below is mended before the next is made, so
  // the message can come only from the new one.
  const refused = () => {
    dialog.commit();
    return desk.message;
  };
  dialog.typeVolume("");
  expect(refused()).toBe("Volume / Required field is empty");
  dialog.typeVolume("0.00");
  expect(refused()).toBe("Volume field has bad format. Please correct to continue.");
  dialog.typeVolume("100");
  stopLoss.setOn(true);
  stopLoss.edit("");
  expect(refused()).toBe("Stop loss / Required field is empty");
  stopLoss.setOn(false);
  dialog.deviation.number = "";
  expect(refused()).toBe("Deviation, pips:Field has bad format");

  // Makes the last bad field valid again, which leaves the trade state as the one reason why the
  // final commit sends nothing.
  dialog.deviation.set(0);
  desk.eurusd.tradeState = itsTradeSessionStarted | itsCloseOnly;
  desk.quote(1.2, 1.3);
  expect(dialog.market.parts[0]).toBe("Only closure");
  dialog.commit();
  expect(desk.sent).toEqual([]);
});

test("quotes that arrive after the dialog reset its fields once; a typed trailing distance each time", () => {
  const { desk, dialog } = deal();
  const { stopLoss, trailing } = dialog.exits;
  // The flag is also the expected outcome: in the first pass the event switches both rows off, in
  // the second they stay on. The typed 33 falls back to 100 in both.
  for (const on of [false, true]) {
    stopLoss.setOn(true);
    trailing.setOn(true);
    trailing.edit("33");
    desk.raise(ClOperType.eQuoteSubscribe, { objectId: EURUSD });
    expect([stopLoss.on, trailing.on, trailing.text]).toEqual([on, on, "100"]);
  }
});

test.each([
  ["buy", 100_000, 1.1, "501 EURUSD Sell 100\u00a0000.00 at 1.10000"],
  ["sell", -100_000, 1.1002, "501 EURUSD Buy 100\u00a0000.00 at 1.10020"],
])("closes a %s position by its id and at its price", (_, volume, price, description) => {
  const desk = new Desk();
  desk.open(501, volume);
  // A second position of the same volume, so that only the id can tell which one is closed.
  desk.open(502, volume);
  const dialog = position(ClosePosition, desk) as ClosePosition;
  dialog.commit();
  dialog.commit();
  expect(desk.sent).toHaveLength(1);
  // Both prices are sent whatever the side. The side shows in reqPrice: a buy closes by selling at
  // the bid, 1.1, a sell by buying at the ask, 1.1002. The offer below is split the same way.
  expect(desk.sent[0]).toMatchObject({
    dealId: new Int64(501, 0),
    curId: EURUSD,
    bidABS: 1.1,
    askABS: 1.1002,
  });
  expect([dialog.reqPrice, desk.kernel.getRequest(dialog.requestID).Description]).toEqual([
    price,
    description,
  ]);
  desk.offer(dialog.requestID, "1.20000", "1.10000");
  expect(dialog.offer?.price).toBe(volume > 0 ? 1.1 : 1.2);
});

test("a close-only instrument closes; one off the trade is asked without a price", () => {
  const desk = new Desk();
  desk.open(501, 1000);
  const dialog = position(ClosePosition, desk) as ClosePosition;
  // Close-only keeps a new deal from going out, but a close is still enabled and priced at the
  // bid.
  desk.eurusd.tradeState = itsTradeSessionStarted | itsCloseOnly;
  desk.quote(1.2, 1.3);
  expect([dialog.closing.enabled, dialog.closing.parts.join("")]).toEqual([true, "1.20000"]);
  desk.eurusd.tradeState = 0;
  desk.quote(1.2, 1.3);
  expect(dialog.closing.parts[0]).toBe("Off the trade");
  // Being off the trade does not hold the close back: the request goes out with null for both
  // prices.
  dialog.commit();
  expect(desk.sent[0]).toMatchObject({ bidABS: _TRATE_NULL_, askABS: _TRATE_NULL_ });
});

test("the outcome of a close: the root shows the success, and failures that only it can explain", () => {
  const desk = new Desk();
  desk.open(501, 1000);
  const dialog = position(ClosePosition, desk) as ClosePosition;
  dialog.commit();
  expect(desk.raise(ClOperType.eClosePosition, refusal(dialog.requestID))).toBe(true);
  dialog.commit();
  desk.quote(1.2, 1.3);
  // This error is passed on to the root by returning false, yet it still ends the request: the
  // dialog is free and its price follows the quotes again.
  expect(desk.raise(ClOperType.eClosePosition, { operId: dialog.requestID, error: 65536 })).toBe(false);
  expect([dialog.processing, dialog.closing.price]).toEqual([false, 1.2]);
  dialog.commit();
  // False here does not mean that the answer was ignored: the dialog has closed itself and leaves
  // the message to the root.
  expect(desk.raise(ClOperType.eClosePosition, { operId: dialog.requestID })).toBe(false);
  expect(desk.log).toEqual(["error: Deal error.\nThe reason is:\nNo money", "closed"]);
});

test.each([ClosePosition, PositionOrders])(
  "%o for a position that closed meanwhile touches nothing and leaves",
  (Kind) => {
    const desk = new Desk();
    desk.open(502, 1000);
    // The helper names position 501 while the desk holds 502, so the commit has nothing to work on
    // and must not fall back to the other one.
    position(Kind, desk).commit();
    expect([desk.sent, desk.log]).toEqual([[], ["closed"]]);
  },
);

test.each([ClosePosition, PositionOrders])(
  "%o leaves with its position, after the answer to its own request",
  (Kind) => {
    const desk = new Desk();
    const closeElsewhere = (deal: number) => {
      desk.eurusd.deletePosition(deal as DealKey);
      desk.raise(ClOperType.eDeletePosition, { objectId: EURUSD, extra: deal });
    };
    for (const deal of [501, 502, 503]) desk.open(deal, 1000);
    const idle = position(Kind, desk);
    closeElsewhere(503);
    expect(desk.log).toEqual([]);
    closeElsewhere(501);
    // The dialog has already left with its position. A commit or a removal after that must neither
    // send nor log a second closing; splice then empties the log for the busy case.
    idle.commit();
    idle.removed();
    expect([desk.sent, desk.log.splice(0)]).toEqual([[], ["closed"]]);

    const busy = position(Kind, desk, 502);
    busy.commit();
    // With a request out, the loss of the position does not close the dialog yet, as the answer
    // would then find nobody to show it. Once the refusal has come, both the message and the
    // closing follow, in either order.
    closeElsewhere(502);
    expect([desk.sent.length, desk.log]).toEqual([1, []]);
    const result = Kind === ClosePosition ? ClOperType.eClosePosition : ClOperType.eMakeOrder;
    desk.raise(result, refusal(busy.requestID));
    expect(desk.log).toEqual(expect.arrayContaining([expect.stringContaining("No money"), "closed"]));
  },
);

test("a position's orders are shown as they are and sent whole", () => {
  const desk = new Desk();
  const held = desk.open(501, -1000);
  // One order fills two rows: its price goes to the stop loss and its tsDistance to the trailing
  // distance.
  held.idOrder_StopLoss.copy(desk.order(71, { priceABS: 1.15, tsDistance: 30 }).idOrder);
  const dialog = position(PositionOrders, desk) as PositionOrders;
  const { stopLoss, takeProfit, trailing } = dialog.exits;
  expect([stopLoss, takeProfit, trailing].map(({ on, text }) => [on, text])).toEqual([
    [true, "1.15000"],
    [false, ""],
    [true, "30"],
  ]);
  takeProfit.setOn(true);
  dialog.commit();
  dialog.commit();
  expect(desk.sent).toHaveLength(1);
  // The stop loss and the distance were not touched but are sent along with the new take profit.
  // For a sell that one lies below the ask: 1.1002 - 100 points = 1.0992.
  expect(desk.sent[0]).toMatchObject({
    dealId: new Int64(501, 0),
    slOrderPriceABS: 1.15,
    tpOrderPriceABS: 1.0992,
    trlStopDist: 30,
  });
  expect(desk.raise(ClOperType.eMakeOrder, refusal(dialog.requestID))).toBe(true);
  dialog.commit();
  expect(desk.raise(ClOperType.eMakeOrder, { operId: dialog.requestID, text1: "Changed" })).toBe(true);
  expect(desk.log).toEqual([
    "error: Change Position order error.\nThe reason is:\nNo money",
    "closed",
    "order: Changed",
  ]);
});

test("a row that the user has not touched follows the position's order", () => {
  const desk = new Desk();
  const held = desk.open(501, 1000);
  // Rewrites order 71 and raises the event that tells the dialog about it; without the event the
  // row would have no cue to follow.
  const setStop = (priceABS: number, tsDistance: number) => {
    held.idOrder_StopLoss.copy(desk.order(71, { priceABS, tsDistance }).idOrder);
    desk.raise(ClOperType.eChangeTSOrder, { objectId: EURUSD, extra: 71 });
  };
  setStop(1.09, 500);
  const dialog = position(PositionOrders, desk) as PositionOrders;
  const { stopLoss, takeProfit } = dialog.exits;
  takeProfit.setOn(true);
  // Remembers the version so that the check below can tell that the change of the order also asked
  // for a redraw.
  const drawn = dialog.getVersion();
  setStop(1.095, 500);
  expect([stopLoss.text, dialog.getVersion() > drawn]).toEqual(["1.09500", true]);

  // A look at the other unit changes nothing: the row follows the order and the market in it.
  stopLoss.setInPips(true);
  setStop(1.0955, 500);
  desk.quote(1.1001, 1.1003);
  // The distance counts from the bid, at which a buy closes: 1.1001 - 1.0955 = 0.0046, or 460
  // points. The commit still sends the price of the order itself.
  expect(stopLoss.text).toBe("460");
  dialog.commit();
  expect(desk.sent[0]).toMatchObject({ slOrderPriceABS: 1.0955, tpOrderPriceABS: 1.1011, trlStopDist: 500 });

  desk.raise(ClOperType.eMakeOrder, refusal(dialog.requestID));
  stopLoss.setInPips(false);
  // Typing detaches this row alone: the request carries 1.08 and not 1.096, while the trailing
  // distance, left untouched, follows the order to 400.
  stopLoss.edit("1.08");
  setStop(1.096, 400);
  dialog.commit();
  expect(desk.sent[1]).toMatchObject({ slOrderPriceABS: 1.08, trlStopDist: 400 });
});

test("a stop loss that has not arrived since the logon cannot be deleted by setting a take profit", () => {
  const desk = new Desk();
  const held = desk.open(501, 1000);
  // The position names an order that storage does not hold yet, which is what isLoading reports.
  held.idOrder_StopLoss = new Int64<OrderKey>(71, 0);
  const dialog = position(PositionOrders, desk) as PositionOrders;
  dialog.exits.takeProfit.setOn(true);
  dialog.exits.takeProfit.edit("200");
  // Leaves the row off after two taps. If that counted as the user's wish, the order that arrives
  // later would be deleted; the request has to carry its 1.05 instead.
  for (const on of [true, false]) dialog.exits.stopLoss.setOn(on);
  dialog.commit();
  expect([dialog.isLoading, desk.sent]).toEqual([true, []]);

  desk.order(71, { priceABS: 1.05 });
  desk.raise(ClOperType.eOrders);
  dialog.commit();
  expect(desk.sent[0]).toMatchObject({ slOrderPriceABS: 1.05, tpOrderPriceABS: 1.102 });
});

test("an order that the complete list does not hold is gone: the dialog does not wait for it", () => {
  const desk = new Desk();
  // With the list complete, an id that is not found means that there is no such order. In the test
  // before, the same gap meant waiting.
  desk.kernel.storage.orders_complete = true;
  desk.open(501, 1000).idOrder_StopLoss = new Int64<OrderKey>(71, 0);
  const dialog = position(PositionOrders, desk) as PositionOrders;
  expect([dialog.isLoading, dialog.exits.stopLoss.on]).toEqual([false, false]);
});

test("a trailing stop that does not trail yet has no price: its stop loss shows off, its distance stays", () => {
  const desk = new Desk();
  const held = desk.open(501, 1000);
  // Given a distance but no price. The stop loss goes out as null, and the 40 must not be dropped
  // along with it.
  held.idOrder_StopLoss.copy(desk.order(71, { tsDistance: 40 }).idOrder);
  const dialog = position(PositionOrders, desk) as PositionOrders;
  dialog.commit();
  expect(desk.sent[0]).toMatchObject({ slOrderPriceABS: _TRATE_NULL_, trlStopDist: 40 });
});

test("off the trade a stop loss stays as it is: there is no price to count points from", () => {
  const desk = new Desk();
  const held = desk.open(501, -1000);
  held.idOrder_StopLoss.copy(desk.order(71, { priceABS: 1.15 }).idOrder);
  desk.eurusd.tradeState = 0;
  const dialog = position(PositionOrders, desk) as PositionOrders;
  const { stopLoss, takeProfit } = dialog.exits;
  const shown = () => [stopLoss.text, stopLoss.inPips, stopLoss.error, stopLoss.hint];
  expect(shown()).toEqual(["1.15000", false, false, ""]);
  // Turning a price into points needs a quote, so the switch of unit is refused and the row keeps
  // its text. The take profit below is refused the other way round and stays at 100 points.
  stopLoss.setInPips(true);
  expect(shown()).toEqual(["1.15000", false, false, ""]);
  takeProfit.setOn(true);
  takeProfit.setInPips(false);
  expect([takeProfit.text, takeProfit.inPips]).toEqual(["100", true]);

  desk.eurusd.tradeState = itsTradeSessionStarted;
  desk.quote(1.1, 1.1002);
  stopLoss.setInPips(true);
  // A sell counts from the ask: 1.15 - 1.1002 = 0.0498, which makes 4980 points.
  expect(stopLoss.text).toBe("4980");
});

test("unlocks exactly one buy and one sell, in the order of the list", () => {
  const desk = new Desk();
  for (const [deal, volume] of [
    [501, 1000],
    [502, 1000],
    [503, -1000],
  ] as const) {
    desk.open(deal, volume);
  }
  const dialog = new UnlockPositions({ ...desk.props, currency: EURUSD });
  dialog.shown();
  // The marks carry over from case to case. First 503 alone, one too few; then all three, one too
  // many; then 503 is taken off again, which leaves two buys and the other message.
  const cases: [number[], string][] = [
    [[503], "For unlocking select two positions only"],
    [[501, 502], "For unlocking select two positions only"],
    [[503], "For unlocking positions must have different directions"],
  ];
  for (const [deals, message] of cases) {
    for (const one of deals) dialog.toggle(one as DealKey);
    dialog.commit();
    expect(desk.message).toBe(message);
  }
  // Takes the mark off 501 and puts it back on 503, so 502 and 503 remain: a buy and a sell.
  dialog.toggle(501 as DealKey);
  dialog.toggle(503 as DealKey);
  dialog.commit();
  dialog.commit();
  expect(desk.sent).toHaveLength(1);
  expect(desk.sent[0]).toMatchObject({
    dealId1: new Int64(502, 0),
    dealId2: new Int64(503, 0),
    curId: EURUSD,
  });
});

test("the unlock dialog outlives a lost line and then shows the account as it came back", () => {
  const desk = new Desk();
  desk.open(501, 1000);
  desk.open(502, -1000);
  const dialog = new UnlockPositions({ ...desk.props, currency: EURUSD });
  dialog.shown();
  dialog.toggle(501 as DealKey);
  dialog.toggle(502 as DealKey);
  desk.raise(ClOperType.eDisconnected);
  // The dialog is busy but can be left: it waits for the line instead of closing.
  expect([dialog.processing, dialog.cancelable, desk.log]).toEqual([true, true, []]);
  desk.eurusd.deletePosition(502 as DealKey);
  desk.raise(ClOperType.eAuthorized);
  // The logon lists the positions again. 502 was deleted in between and loses its mark, while 501
  // is still there and keeps its own.
  expect([dialog.processing, dialog.positions.length, [...dialog.marked]]).toEqual([false, 1, [501]]);
});
