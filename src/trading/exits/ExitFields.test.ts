/*
 * Checks the exit rules first as plain functions on fixed terms, then the fields built on them.
 * The fields keep their text, switch and unit, while prices, hints and errors are worked out from
 * the host's terms at each reading. So a test moves the market by replacing `host.now` and reads
 * the same row again. With 5 decimals a point is 0.00001, and the host starts at 1.1 on the buy
 * side with a smallest distance of 10 points.
 */
import { afterEach, expect, test } from "vitest";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import {
  dealExits,
  ExitFields,
  type ExitHost,
  type ExitPolicy,
  focusEnum,
  orderExits,
  positionExits,
} from "./ExitFields";
import { checkExit, type ExitKind, type ExitTerms, exitPoints, exitPrice, exitTerms } from "./exitRules";

/**
 * `Math.fround` gives the base the error of a 32-bit float: 1.1 becomes about 1.10000002, and the
 * bounds must still come out as whole points.
 */
const terms = (base: number, sell: boolean, minDistance: number): ExitTerms => ({
  base: Math.fround(base),
  sell,
  decimals: 5,
  minDistance,
});

// With a distance the bound itself is allowed: 1.1 less 10 points is 1.0999, and one point nearer
// is wrong. With distance 0 the base itself is wrong, and the first good price is one point away.
test.each<[ExitKind, boolean, number, string, number, number]>([
  ["stopLoss", false, 10, "Must be <= 1.09990", 1.0999, 1.09991],
  ["takeProfit", false, 10, "Must be >= 1.10010", 1.1001, 1.10009],
  ["stopLoss", true, 10, "Must be >= 1.10010", 1.1001, 1.10009],
  ["takeProfit", true, 10, "Must be <= 1.09990", 1.0999, 1.09991],
  ["stopLoss", false, 0, "Must be < 1.10000", 1.09999, 1.1],
  ["takeProfit", true, 0, "Must be < 1.10000", 1.09999, 1.1],
  ["stopLoss", true, 0, "Must be > 1.10000", 1.10001, 1.1],
])("%s of a sell %s with distance %d: %s", (kind, sell, minDistance, hint, good, bad) => {
  const at = terms(1.1, sell, minDistance);
  expect(checkExit(kind, good, false, at)).toEqual({ hint, error: false });
  expect(checkExit(kind, bad, false, at)).toEqual({ hint, error: true });
  expect(checkExit(kind, Number.NaN, false, at).error).toBe(true);
});

test("the price that the hint names is taken, whatever its binary fraction", () => {
  for (let i = 0; i < 2000; i++) {
    const at = terms(1 + i / 100000, i % 2 === 0, 10);
    const bound = Number(checkExit("stopLoss", 1, false, at).hint.split(" ").at(-1));
    expect(checkExit("stopLoss", bound, false, at).error, String(bound)).toBe(false);
  }
});

test("points and prices say the same on both sides", () => {
  for (const sell of [false, true]) {
    const at = terms(1.1, sell, 0);
    expect(exitPrice("stopLoss", 100, at)).toBe(sell ? 1.101 : 1.099);
    expect(exitPrice("takeProfit", 100, at)).toBe(sell ? 1.099 : 1.101);
    expect(exitPoints("stopLoss", exitPrice("stopLoss", 100, at), at)).toBe(100);
    expect(exitPoints("takeProfit", exitPrice("stopLoss", 100, at), at)).toBe(-100);
  }
});

test("a server without a smallest distance means none", () => {
  for (const minOrderDist of [-1, _LONG_NULL_, -5]) {
    expect(exitTerms({ decDigCount: 5, minOrderDist }, 1, false).minDistance).toBe(0);
  }
});

/**
 * The take profit's 5 and the trailing 8 lie below the host's smallest distance of 10, so
 * `setDefault` raises both to 10.
 */
const defaults = {
  stoploss_distance: 100,
  takeprofit_distance: 5,
  stoploss_in_pips: true,
  takeprofit_in_pips: false,
  tsd_start: 8,
  price_step: 5,
};

function open(policy: ExitPolicy = dealExits) {
  const host: ExitHost & { now: ExitTerms; processing: boolean } = {
    now: terms(1.1, false, 10),
    processing: false,
    focus: focusEnum.nothing,
    // Already called by the `ExitFields` constructor, which fills in the trailing distance, so
    // `now` has to be set before the fields are made.
    exitTerms: () => host.now,
    exitsChanged() {},
    redraw() {},
  };
  return { host, fields: new ExitFields(host, defaults, policy) };
}

afterEach(dismissTopDialog);

const refusal = (): string | undefined =>
  openDialogs().map((dialog) => (dialog.kind === "message" ? dialog.text : ""))[0];

test("what is off goes as its null marker, what is on as price and distance", () => {
  const { fields } = open();
  expect(fields.values).toEqual({
    stopLoss: _TRATE_NULL_,
    takeProfit: _TRATE_NULL_,
    tsDistance: _LONG_NULL_,
  });
  for (const row of fields.rows) row.setOn(true);
  expect(fields.rows.map((row) => row.text)).toEqual(["100", "1.10010", "10"]);
  expect(fields.check()).toBe(true);
  expect(fields.values).toEqual({ stopLoss: 1.099, takeProfit: 1.1001, tsDistance: 10 });
});

test("the unit changes, the place stays", () => {
  const { fields } = open();
  const { stopLoss } = fields;
  stopLoss.setOn(true);
  stopLoss.setInPips(false);
  expect(stopLoss.text).toBe("1.09900");
  // One step is `price_step`, 5 points. Down in price it leads from 1.09900 to 1.09895, which is
  // 105 points from the base; up in points it leads further away, to 110 and 1.0989.
  stopLoss.step(-1);
  expect(stopLoss.text).toBe("1.09895");
  stopLoss.setInPips(true);
  expect(stopLoss.text).toBe("105");
  stopLoss.step(1);
  expect([stopLoss.text, stopLoss.price]).toEqual(["110", 1.0989]);
  stopLoss.edit("");
  stopLoss.setInPips(false);
  expect(stopLoss.text).toBe("");
  // This lies above the base of a buy: (1.1 - 1.2) / 0.00001 = -10000, which is shown as it is and
  // marked wrong.
  stopLoss.edit("1.2");
  stopLoss.setInPips(true);
  expect([stopLoss.text, stopLoss.error]).toEqual(["-10000", true]);
});

test("takes nothing while it is off or a request is under way", () => {
  const { fields, host } = open();
  const { takeProfit, stopLoss } = fields;
  stopLoss.edit("50");
  expect(stopLoss.text).toBe("");
  takeProfit.setOn(true);
  takeProfit.edit("1.23456");
  host.processing = true;
  takeProfit.edit("1");
  takeProfit.setOn(false);
  takeProfit.step(1);
  expect([takeProfit.on, takeProfit.text]).toEqual([true, "1.23456"]);
});

test("a moving price turns a typed one red without a key pressed", () => {
  const { fields, host } = open();
  fields.stopLoss.setOn(true);
  fields.stopLoss.setInPips(false);
  fields.stopLoss.edit("1.0999");
  expect(fields.stopLoss.error).toBe(false);
  // The bound moves to 1.09999 - 0.00010 = 1.09989, so the unchanged 1.0999 is now one point too
  // near.
  host.now = terms(1.09999, false, 10);
  expect([fields.stopLoss.error, fields.stopLoss.hint]).toEqual([true, "Must be <= 1.09989"]);
});

test("the other side drops typed prices and keeps distances", () => {
  const { fields, host } = open();
  fields.stopLoss.setOn(true);
  fields.takeProfit.setOn(true);
  fields.takeProfit.edit("1.2");
  fields.stopLoss.edit("70");
  // The new terms must stand before `sideChanged`, which refills the price from them: 10 points
  // below 1.1 for a sell.
  host.now = terms(1.1, true, 10);
  fields.sideChanged();
  expect([fields.stopLoss.text, fields.takeProfit.text]).toEqual(["70", "1.09990"]);
});

test("names the field and the reason when a request cannot go", () => {
  const { fields } = open();
  const { stopLoss, trailing } = fields;
  stopLoss.setOn(true);
  // The last text passes the distance rule, but its price, 1.1 - 9999.99999, is below zero.
  const cases = [
    ["", "Stop loss / Required field is empty"],
    ["9", "Stop loss / Must be >= 10 pips"],
    ["999999999", "Stop loss / Field has bad format"],
  ] as const;
  for (const [typed, message] of cases) {
    stopLoss.edit(typed);
    expect(fields.check()).toBe(false);
    expect(refusal()).toBe(message);
  }
  // Rows are checked in order and the first problem ends the check, so a stop loss left on would
  // hide the trailing one.
  stopLoss.setOn(false);
  trailing.setOn(true);
  for (const typed of ["", "9"]) {
    trailing.edit(typed);
    expect(fields.check()).toBe(false);
    expect(refusal()).toBe("Trailing-stop distance / Must be >= 10 pips");
  }
});

// Switching the stop loss off treats a typed 33 in three ways: a deal goes to the bare default 8,
// a position keeps 33, and an order starts again at max(8, 10) = 10.
test.each([
  ["a deal", dealExits, "10", true, "8"],
  ["a position", positionExits, "10", false, "33"],
  ["an order", orderExits, "10", false, "10"],
] as const)("the fields of %s keep their own habits", (_, policy, start, emptyIsError, afterStopLoss) => {
  const { fields } = open(policy);
  const { trailing, stopLoss } = fields;
  expect(trailing.text).toBe(start);
  trailing.setOn(true);
  trailing.edit("");
  expect(trailing.error).toBe(emptyIsError);
  trailing.edit("33");
  stopLoss.setOn(true);
  stopLoss.setOn(false);
  expect([trailing.on, trailing.text]).toEqual([true, afterStopLoss]);
});
