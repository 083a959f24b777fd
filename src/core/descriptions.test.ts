/*
 * Pins the exact wording of the texts built in descriptions.ts, including commas, trailing spaces
 * and no-break spaces in grouped numbers. The expected strings are English, and nothing here
 * selects a language. Most tests run several calls and compare the results as one array, so the
 * order of the calls must match the order of the expected entries.
 */
import { expect, test } from "vitest";
import {
  checkPosition,
  toActivationOrderDescription,
  toClosePositionDescription,
  toCrossTimeLabel,
  toDealRequestDescription,
  toOCO,
  toOcoOrderDescription,
  toOrderErrorDescription,
  toPendingOrderDescription,
  toPositionOrderDescription,
  toReference,
} from "./descriptions";
import { TGraphInterval, TOrdSubtype, TOrdType } from "./enums";
import { _INT64_NULL_, _LONG_NULL_, _TRATE_NULL_ } from "./nulls";
import { CTTime } from "./time";

/**
 * Marks a rate that a case leaves out, which drops its whole piece, label included.
 */
const NONE = _TRATE_NULL_;

// The endings differ on purpose: deal, pending and OCO texts end with a point and a space, the
// position text with a point alone, the closing text with neither. A trailing distance of -1 or
// _LONG_NULL_ leaves out the T/S piece.
test("describes every request in one line", () => {
  expect([
    toDealRequestDescription("EURUSD", 5, 1, 1.23456, true, false, 1.22, 1.25, -1),
    toDealRequestDescription("EURUSD", 5, 1000, 1.23456, false, true, NONE, NONE, 50),
    toPendingOrderDescription(true, false, true, "EURUSD", 5, 1, 1.23, 1.22, NONE, 50, true),
    toOcoOrderDescription("EURUSD", 5, true, true, false, 1, 1.23, false, false, true, 1, 1.24, false),
    toPositionOrderDescription("EURUSD", 5, 77, 1.22, NONE, _LONG_NULL_),
    toClosePositionDescription(12345, "EURUSD", 5, 1, 1.23456, false),
    toClosePositionDescription(_INT64_NULL_, "EURUSD", 5, 1, 1.23456, false),
  ]).toEqual([
    "EURUSD, Buy 1.00 at 1.23456 (no lock), SL1.22000, TP1.25000. ",
    "EURUSD, Sell 1\u00a0000.00 at 1.23456 (lock), T/S50. ",
    "EURUSD, Buy Limit 1.00 at 1.23000 (no lock), SL 1.22000, T/S 50, GTC. ",
    "EURUSD, Buy Limit 1.00 at 1.23000 (no lock), Sell Stop 1.00 at 1.24000 (lock), Daily. ",
    "EURUSD, SL1.22000, pos:77.",
    "12345 EURUSD Sell 1.00 at 1.23456",
    "Close all EURUSD positions",
  ]);
});

test("describes activation orders with what they bring", () => {
  // Keeps both legs fixed, so the cases vary only in activation price, legs present and the OCO
  // mark.
  const describe = (price: number, first: boolean, second: boolean, oco: boolean) =>
    toActivationOrderDescription(
      "EURUSD",
      5,
      price,
      first,
      true,
      true,
      false,
      1,
      1.23,
      second,
      false,
      false,
      true,
      1,
      1.24,
      true,
      oco,
    );
  expect([
    describe(1.23456, true, true, true),
    describe(Number.NaN, true, false, false),
    describe(Number.NaN, false, false, false),
  ]).toEqual([
    "EURUSD, activate at 1.23456, Buy Limit 1.00 at 1.23000 (no lock), Sell Stop 1.00 at 1.24000 (lock), GTC, OCO.",
    "Buy Limit 1.00 at 1.23000 (no lock), GTC.",
    ", GTC.",
  ]);
});

// Code 20 is 16 + 4: a change of kind 4, Position. Codes 32 and 33 give the same words because the
// deletion text takes no kind. 48 matches no operation, and a reason without a description is
// dropped.
test.each([
  [1, "x", "y", "Set Pending order error. x. The reason is:\ny"],
  [20, "x", "", "Change Position order error. x"],
  [32, "", "y", "Order deletion error."],
  [33, "x", "", "Order deletion error. x"],
  [48, "", "", ""],
])("order operation %d failed", (code, description, reason, text) => {
  expect(toOrderErrorDescription(code, description, reason)).toBe(text);
});

test("refers to linked orders", () => {
  const { osbtFirst, osbtSecond } = TOrdSubtype;
  const none = _INT64_NULL_;
  expect([
    toReference(TOrdType.otPending, osbtFirst, 1, 2),
    toReference(TOrdType.otPending, osbtFirst, none, 2),
    toReference(TOrdType.otPending, osbtFirst, none, none),
    toReference(TOrdType.otPending, osbtSecond, 1, none),
    toReference(TOrdType.otActivation, osbtFirst, 1, 2),
    toReference(TOrdType.otActivation, osbtSecond, 1, 2),
    toReference(TOrdType.otOCO, osbtFirst, 1, 2),
  ]).toEqual(["#1, #2 ->", "#2 ->", "", "<- #1", "1, 2 ->", "<- 1", ""]);
  // A first-leg pending order gives nothing although its second link is 2: that link is an order
  // it brings, which toReference shows.
  expect([
    toOCO(TOrdType.otOCO, osbtFirst, 1, 2),
    toOCO(TOrdType.otOCO, osbtSecond, 1, 2),
    toOCO(TOrdType.otPending, osbtSecond, 1, 2),
    toOCO(TOrdType.otPending, osbtFirst, 1, 2),
    toOCO(TOrdType.otPosition, osbtFirst, 1, none),
  ]).toEqual(["#2", "", "#2", "", ""]);
});

test("labels the crosshair by the period", () => {
  const time = new CTTime();
  // Date.UTC counts months from 0, so 2 is March and prints as 03; gmtime takes seconds, hence the
  // division.
  time.ttime.gmtime(Date.UTC(2024, 2, 5, 14, 7) / 1000);
  expect(
    [TGraphInterval.FixedGraphInterval_H1, TGraphInterval.FixedGraphInterval_D1, 3].map((period) =>
      toCrossTimeLabel(time, period),
    ),
  ).toEqual(["05 03 14:07", "05 03 2024", ""]);
});

test("offers to unlock only positions against each other", () => {
  // The index serves as the key, so equal volumes would still be separate positions.
  const held = (...volumes: number[]) => ({ positions: new Map(volumes.map((vol1, id) => [id, { vol1 }])) });
  expect([held(1, -1), held(1, 0), held(1, 2), held(-1), held()].map(checkPosition)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});
