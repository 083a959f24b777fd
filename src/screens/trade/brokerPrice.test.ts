/*
 * Checks how long an offered price lives and that it is answered once. The helper offered shows a
 * BrokerPrice on a Desk; the tests then move the fake clock and compare desk.sent, the messages
 * that went out, with desk.log, what the accept and cancel callbacks were told. The fake timers
 * have to be in place before the screen is shown, as its countdown runs on them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { ClOperType, NS_TsTTCmds } from "#/core/enums";
import { Int64, type OperId } from "#/core/ids";
import { Desk, EURUSD } from "#/trading/testing";
import { BrokerPrice } from "./BrokerPrice";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The low half is the largest 32-bit value and the high half is not zero, so an id cut to 32 bits
 * or read as signed would not match.
 */
const req = new Int64(4294967295, 7);

function offered(timeout: number) {
  const desk = new Desk();
  const screen = new BrokerPrice({
    root: desk.props.root,
    isClose: false,
    currency: EURUSD,
    buy: true,
    volume: 1.5,
    reqPrice: 1.1,
    offer: { price: 1.2, oper: 99 as OperId, req, timeout },
    accept: () => desk.log.push("accepted"),
    cancel: (expired) => desk.log.push(expired ? "expired" : "rejected"),
  });
  screen.shown();
  return { desk, screen };
}

test("counts down to 1 and then takes no price any more", () => {
  const { desk, screen } = offered(3);
  const seen = [screen.secondsToExpire];
  while (!screen.expired) {
    vi.advanceTimersByTime(1000);
    // The tick that ends the offer is kept out of seen: from 3 seconds the list is 3, 2, 1.
    if (!screen.expired) seen.push(screen.secondsToExpire);
  }
  screen.accept();
  screen.cancel();
  expect([seen, desk.sent, desk.log]).toEqual([[3, 2, 1], [], ["expired"]]);
});

test("speaks of the time that is left now and then, and of its end", () => {
  const { screen } = offered(25);
  expect(screen.isTimeToSpeak).toBe(false);
  // Puts every look half a second past a tick. Looks at 0.5, 5.5, 15.5 and 20.5 seconds find 25,
  // 20, 10 and 5 left, and the last one, at 25.5, finds the end.
  vi.advanceTimersByTime(500);
  const told: (number | string)[] = [];
  for (let second = 0; second <= 25; second++) {
    if (screen.isTimeToSpeak) told.push(screen.expired ? "expired" : screen.secondsToExpire);
    vi.advanceTimersByTime(1000);
  }
  expect(told).toEqual([25, 20, 10, 5, "expired"]);
});

test("an offer that lasts no second shows 0 until the first tick", () => {
  const { screen } = offered(0);
  expect([screen.secondsToExpire, screen.expired]).toEqual([0, false]);
  vi.advanceTimersByTime(1000);
  expect(screen.expired).toBe(true);
});

test.each([
  ["while the device sleeps", 60_000, 500],
  ["when the clock is set back", -60_000, 5000],
])("dies in time %s", (_, jump, awake) => {
  const { desk, screen } = offered(5);
  // Only the clock jumps here, not the timers. Forward, the deadline has passed after 500 ms of
  // running time; backward, the clock alone would grant another minute, yet 5000 ms must be
  // enough. The empty log shows that expiry by itself calls neither callback.
  vi.setSystemTime(Date.now() + jump);
  vi.advanceTimersByTime(awake);
  screen.accept();
  expect([desk.sent, desk.log, screen.expired]).toEqual([[], [], true]);
});

test.each([
  ["accept", "accepted", NS_TsTTCmds.cmdAcceptBrokerPrice],
  ["cancel", "rejected", NS_TsTTCmds.cmdRejectBrokerPrice],
] as const)("%s answers once, with the ids of the offer", (answer, told, cmd) => {
  const { desk, screen } = offered(5);
  // The second half of the double tap that sent the request.
  screen.accept();
  vi.advanceTimersByTime(500);
  screen[answer]();
  screen.accept();
  screen.cancel();
  expect([desk.log, desk.sent]).toMatchObject([[told], [{ cmd, operId: 99, param: req }]]);
  expect(desk.raise(ClOperType.eIsMineRequest, { operId: screen.requestID })).toBe(true);
});
