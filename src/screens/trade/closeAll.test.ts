/*
 * Runs CloseAllPositions on a Desk, which collects the requests in desk.sent and raises the events
 * that answer them. The run is a chain: one request is out at a time, and the answer with its id,
 * good or bad, adds to logText and brings on the next. The tests therefore read the id of the
 * current request again before each answer. The others interrupt the chain with a new price, a
 * break by the user or a lost line, and check that nothing more is sent than should be.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { ClOperType, TOrdSubtype, TOrdType } from "#/core/enums";
import type { DealKey, InstrumentId, OperId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import { Desk, EURUSD, XAUUSD } from "#/trading/testing";
import { CloseAllPositions, modalEnum } from "./CloseAllPositions";

const { eClosePosition, eMakeOrder, eDeleteOrder, eDisconnected, eAuthorized } = ClOperType;
/**
 * The null instrument makes the run cover the whole account instead of one instrument.
 */
const ALL = _LONG_NULL_ as InstrumentId;

/**
 * Showing the run already sends the first request, so the positions or orders must be on the desk
 * before this is called.
 */
function start(desk: Desk, { isClosingPositions = true, currency = ALL } = {}) {
  const run = new CloseAllPositions({ ...desk.props, isClosingPositions, currency });
  run.shown();
  return run;
}

/**
 * Falls back to 0 when the run has no current request. The id changes with every request, so a
 * value read earlier fits only the answer to that earlier one.
 */
const underWay = (run: CloseAllPositions): OperId => run.current?.requestID ?? (0 as OperId);

/** What a close asked for: the instrument and, as 1 or 0, the side. */
const asked = (desk: Desk) =>
  desk.sent.map((message) => (message as unknown as { param: { left: number; right: number } }).param);

/** Sides as their volumes: one buy and one sell in euros, one sell in gold. */
function account(): Desk {
  // 501 and 503 are both sells on EURUSD. Closing goes by instrument and side, so these four
  // positions make three requests.
  const desk = new Desk();
  desk.open(501, -1000);
  desk.open(502, 2000);
  desk.open(503, -500);
  desk.open(504, -10, XAUUSD);
  return desk;
}

test("closes one instrument and side after the other, each asked for once, and adds up what it brought", () => {
  const desk = account();
  const run = start(desk);
  // Hiding and showing the dialog must not start the run a second time: one message is still all
  // that went out.
  run.removed();
  run.shown();
  expect(desk.sent).toHaveLength(1);
  expect(run.description).toBe("Closing positions sell on EURUSD...");

  // An answer with a foreign id is not taken and does not move the chain on.
  expect(desk.raise(eClosePosition, { operId: 999 as OperId })).toBe(false);
  expect(desk.raise(eClosePosition, { operId: underWay(run), text2: "Closed", text3: "1\u00a0000.00" })).toBe(
    true,
  );
  desk.raise(eClosePosition, { operId: underWay(run), error: 12, text2: "No price" });
  desk.raise(eClosePosition, { operId: underWay(run), text2: "Closed too", text3: "-12.50" });

  // The refusal in the middle did not stop the run: the gold request still followed it. The sum in
  // the log is 1000.00 - 12.50 = +987.50, read from texts in which a no-break space parts the
  // thousands.
  expect(asked(desk)).toMatchObject([
    { left: 0, right: EURUSD },
    { left: 1, right: EURUSD },
    { left: 0, right: XAUUSD },
  ]);
  expect(run.logText).toBe(
    "\nClosed" +
      "\n\nFollowing operations were performed on EURUSD:\nPosition closure error.\nThe reason is:\nNo price" +
      "\n\nClosed too" +
      "\n\nTotal:\nBalance operation(s) sum: +987.50 \nErrors: 1",
  );
  expect([run.processed, run.count, run.description]).toEqual([3, 3, "Operation finished"]);
  expect(desk.message).toContain("there were errors");
  run.onCancel();
  expect(desk.log).toEqual(["closed"]);
});

test("closes only the instrument that was named, and skips what was closed elsewhere", () => {
  const desk = account();
  const run = start(desk, { currency: EURUSD });
  // The buy side is emptied while the sell request is out. Its turn counts as processed, which
  // makes 2, but sends nothing, so one message remains.
  desk.eurusd.deletePosition(502 as DealKey);
  desk.raise(eClosePosition, { operId: underWay(run) });
  expect([desk.sent.length, run.processed, run.finished]).toEqual([1, 2, true]);
  expect(run.title).toBe("Closing positions on EURUSD");
});

test("nothing to do: the end is there at once", () => {
  const run = start(new Desk());
  expect([run.logText, run.finished]).toEqual(["\n\nTotal:\nErrors: 0", true]);
});

test("a new price can be taken; a refused one asks whether to go on", () => {
  const desk = account();
  const run = start(desk);
  const first = underWay(run);
  desk.offer(first, "1.20000", "1.10000");
  expect([run.modal, run.offer?.price]).toEqual([modalEnum.broker_price, 1.2]);
  // Should the app be lost now, the next logon tells that the run was.
  expect(desk.kernel.registry.waiting()).toEqual([eClosePosition]);
  // Closing the sells 501 and 503 means buying 1000 + 500, hence the volume of 1500 and the first
  // of the two offered prices, 1.20000.
  expect(run.logText).toBe(
    "\nDeal request: EURUSD buy 1\u00a0500.00 at 1.10020 - new price offered: 1.20000",
  );
  run.offerAccepted();
  // Accepting keeps the request and its id: the run goes on waiting for the same answer and starts
  // no new close.
  expect([run.modal, underWay(run), desk.sent.length]).toEqual([modalEnum.nothing, first, 1]);

  desk.offer(first, "1.30000", "1.10000");
  run.offerRefused(true);
  expect([run.modal, desk.sent.length]).toEqual([modalEnum.continue_proc, 1]);
  run.goOn();
  // With the question already answered, a second goOn must not skip ahead: the count stays at 2
  // and not 3.
  run.goOn();
  expect([run.modal, desk.sent.length]).toEqual([modalEnum.nothing, 2]);

  desk.offer(underWay(run), "1.30000", "1.10000");
  run.offerRefused(false);
  run.stop();
  expect([run.finished, run.description, desk.sent.length]).toEqual([true, "Operation stopped", 2]);
  expect(desk.kernel.registry.running).toBe(false);
  expect(run.logText).toMatch(/\nPrice has expired\n.*\n\nOperation stopped by user\.\n$/s);
});

test("a break lets the request under way end, and nothing follows it", () => {
  const desk = account();
  const run = start(desk);
  run.onCancel();
  // While a request is out, a repeated cancel neither ends the run nor closes the dialog, since
  // the answer still has to be logged.
  run.onCancel();
  expect([run.finished, desk.log]).toEqual([false, []]);
  desk.raise(eClosePosition, { operId: underWay(run), text2: "Closed" });
  expect([run.logText, desk.sent.length]).toEqual(["\nClosed\n\nOperation stopped by user.\n", 1]);
});

test.each([
  ["before", 5000],
  ["after", 40_000],
])("a break %s half a minute ends a run that is not answered; a late answer is still told", (_, pressed) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const desk = account();
  const run = start(desk);
  const operId = underWay(run);
  vi.advanceTimersByTime(pressed);
  expect(run.finished).toBe(false);
  run.onCancel();
  // Pressed at 5 seconds, the break still waits for the answer; pressed at 40, it ends the run at
  // once. By 35 seconds the first case has ended too, without an answer.
  expect(run.finished).toBe(pressed > 30_000);
  vi.advanceTimersByTime(30_000);
  expect([run.finished, run.logText]).toEqual([true, "\n\nOperation stopped by user.\n"]);
  // The late answer is added to the log but brings on no further request. It needs the id that was
  // saved before the break.
  desk.raise(eClosePosition, { operId, text2: "Closed" });
  expect([run.logText, desk.sent.length]).toEqual(["\n\nOperation stopped by user.\n\n\nClosed", 1]);
  run.onCancel();
  expect(desk.log).toEqual(["closed"]);
});

test("a lost line ends the run for good and is told again after the logon", () => {
  const desk = account();
  const run = start(desk);
  desk.offer(underWay(run), "1.20000", "1.10000");
  desk.raise(eDisconnected);
  // A second loss of the line must not write the abort text again: the pattern below lets it stand
  // once, right after the offered price.
  desk.raise(eDisconnected);
  expect([run.finished, run.offer]).toEqual([true, undefined]);
  expect(run.logText).toMatch(/1\.20000\n\nOperation aborted due to network error\.\n$/);
  desk.raise(eAuthorized);
  // The logon brings up the notice and does not resume the run, so the count of messages stays at
  // 1. Once closed, the notice does not return with the next logon.
  expect([run.modal, desk.sent.length]).toEqual([modalEnum.network_error, 1]);
  run.closeNotice();
  desk.raise(eAuthorized);
  expect(run.modal).toBe(modalEnum.nothing);
});

test("a run that has ended is not called aborted when the line is lost later", () => {
  const desk = new Desk();
  const run = start(desk);
  desk.raise(eDisconnected);
  desk.raise(eAuthorized);
  expect([run.logText, run.modal]).toEqual(["\n\nTotal:\nErrors: 0", modalEnum.nothing]);
});

test("deletes an order with its exits by one request, and goes on after every kind of refusal", () => {
  const desk = new Desk();
  const leg = { type: TOrdType.otPending, subType: TOrdSubtype.osbtSecond };
  const main = { type: TOrdType.otPending, subType: TOrdSubtype.osbtFirst };
  const [stop, profit] = [desk.order(71, leg), desk.order(72, leg)].map(({ idOrder }) =>
    desk.kernel.storage.getOrder(idOrder.get()),
  );
  const order = desk.order(73, { ...main, idRefOrder1: stop?.idOrder, idRefOrder2: profit?.idOrder });
  // The links go both ways: 73 names 71 and 72 as its exits, and both name 73. That makes the
  // three one group for the run.
  for (const one of [stop, profit]) one?.idRefOrder1.copy(order.idOrder);
  desk.order(74, main);
  desk.order(75, main);

  const run = start(desk, { isClosingPositions: false });
  expect(run.description).toBe("Deleting orders 73, 71, 72...");
  const first = underWay(run);
  // An order with exits is answered by eMakeOrder with extra 1, as raised below. The plain delete
  // event is not taken for it, even with the right id, and the run stays where it is.
  expect(desk.raise(eDeleteOrder, { operId: first })).toBe(false);
  expect(desk.sent).toHaveLength(1);
  desk.raise(eMakeOrder, { operId: first, extra: 1 });
  desk.raise(eDeleteOrder, { operId: underWay(run), error: 12, text2: "Too late" });
  // This error counts in the total but adds no line of its own to the log, while the one before
  // adds its reason. The 3 deleted orders are the main one and its two exits.
  desk.raise(eDeleteOrder, { operId: underWay(run), error: 65537 });
  expect(run.logText).toBe(
    "\nOrders 73, 71, 72 deleted\nCouldn't delete orders: 74 : \nToo late\n\nTotal:\nOrders deleted: 3\nErrors: 2",
  );
});
