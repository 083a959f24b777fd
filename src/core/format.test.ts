import { expect, test } from "vitest";
import {
  currencyFormat,
  fromNumber,
  fromNumber1,
  fromRate,
  fromVolume,
  fromVolumeInt,
  normalizeLaverage,
  sprintf,
  toDate,
  toDateTimeS,
  toPointsH2,
  toPrice,
  toPrice2,
  toRate,
  toSwapPrice,
  toTime,
} from "./format";
import { _LONG_NULL_, _TRATE_NULL_, _TVOLUME_NULL_ } from "./nulls";
import { pow01i, round } from "./numbers";
import { CTTime } from "./time";

// Width counts the sign, so -42 in %06d gives -00042, while 1234 outgrows %03d uncut. %d drops the
// fraction of 2024.9. The last row shows that inserted values are not read again as placeholders
// or replacement patterns.
test.each([
  ["%s of %s", ["1", "2"], "1 of 2"],
  ["%2$s, then %1$s", ["a", "b"], "b, then a"],
  ["(%%R) (%s)", ["14"], "(%R) (14)"],
  ["%02d:%04d|%06d|%03d", [7, 2024.9, -42, 1234], "07:2024|-00042|1234"],
  ["%.0f %.2f %f %.5f", [2.6, -1.005, 0.5, 1.1], "3 -1.00 0.500000 1.10000"],
  ["100% sure, %s%s", ["yes"], "100% sure, yes"],
  ["%s", ["$& %s %1$s"], "$& %s %1$s"],
])("fills %j", (format, values, text) => {
  expect(sprintf(format, ...values)).toBe(text);
});

test("writes numbers with a point, groups parted by no-break spaces, and nothing for a missing one", () => {
  // The volume functions are wrapped in arrows because map also passes the index, which fromVolume
  // would take for its grouping flag.
  const texts = {
    volume: [1234567.891, -1234.5, -123.45, 0, _TVOLUME_NULL_, Number.NaN, -1 / 0].map((value) =>
      fromVolume(value),
    ),
    plainVolume: fromVolume(1234567.891, false),
    wholeVolume: [2.6, 1000, _TVOLUME_NULL_].map((value) => fromVolumeInt(value)),
    rate: [fromRate(1.23456, 5), fromRate(12345.6, 1), fromRate(_TRATE_NULL_, 5), fromRate(undefined, 5)],
    rateWithoutInstrument: fromRate(1.5, _LONG_NULL_),
    number: [fromNumber(1234567), fromNumber(-1), fromNumber1(42), fromNumber1(_LONG_NULL_)],
    swap: [0.5, 2, 0, 10, 1.1234567, -3.25].map(toSwapPrice),
    currency: [2.3456, "", 1234.5, 0.0045, "12\u00a0345,678"].map(currencyFormat),
  };
  expect(texts).toEqual({
    volume: ["1\u00a0234\u00a0567.89", "-1\u00a0234.50", "-123.45", "0.00", "", "", ""],
    plainVolume: "1234567.89",
    wholeVolume: ["3", "1\u00a0000", ""],
    rate: ["1.23456", "12\u00a0345.6", "", ""],
    rateWithoutInstrument: "1.50000",
    number: ["1234567", "", "#42", ""],
    swap: ["0.5", "2", "0", "10", "1.123457", "-3.25"],
    currency: ["2.35", "0.00", "1234.50", "0.01", "12345.68"],
  });
});

// Parts are counted from the right, and the point is not counted as a digit: 12.34 with tail 1 and
// figure 2 gives "1", "2.3", "4". When digits run short, as with 7, the tail is filled first.
test.each([
  [1.23456, 5, 1, 2, ["1.23", "45", "6"]],
  [1.23456, 5, 0, 2, ["1.234", "56", ""]],
  [1.23456, 5, 1, 0, ["", "1.2345", "6"]],
  [1.23456, 5, 0, 0, ["1.23456", "", ""]],
  [123.456, 3, 1, 2, ["123.", "45", "6"]],
  [12.34, 2, 1, 2, ["1", "2.3", "4"]],
  [7, 0, 1, 2, ["", "", "7"]],
  [-5, 0, 2, 1, ["", "-5", ""]],
  [_TRATE_NULL_, 5, 1, 2, ["", "", ""]],
])(
  "splits the price %d with %d decimals into tail %d and figure %d",
  (price, decimals, small, big, parts) => {
    expect(toPrice(price, decimals, small, big)).toEqual(parts);
  },
);

test("splits distances in points, filled with zeros", () => {
  expect(toPrice2(1.234, 3, 1)).toEqual(["1.23", "4"]);
  // The sign stays with the left part even when that is zero, so -1 point becomes "-0" and "1".
  expect([5, -123, -1].map((points) => toPointsH2(points, 1))).toEqual([
    ["0", "5"],
    ["-12", "3"],
    ["-0", "1"],
  ]);
  expect(toPointsH2(7, 2)).toEqual(["0", "07"]);
  expect(toPointsH2(123, 0)).toEqual(["123", ""]);
  // A missing distance reads as zero here, unlike the empty text that fromRate gives.
  expect(toPointsH2(_LONG_NULL_, 1)).toEqual(["0", "0"]);
});

test("reads a number with parted thousands", () => {
  expect(toRate("12\u00a0345.5")).toBe(12345.5);
  expect(toRate("x")).toBeNaN();
});

test("rounds halves up, also those stored just below the half", () => {
  // 1.005 * 100 is 100.49999999999999 in floating point, so plain scaling and rounding would give
  // 1 instead of 1.01. Negative halves go up towards zero: -2.5 becomes -2.
  expect([round(1.005, 2), round(-1.005, 2), round(2.5, 0), round(-2.5, 0)]).toEqual([1.01, -1, 3, -2]);
  // The product 0.1 * 0.1 has this same floating-point value, and toBe allows no tolerance.
  expect(pow01i(2)).toBe(0.010000000000000002);
  expect([normalizeLaverage(33.333), normalizeLaverage(100)]).toEqual([33.33, 100]);
});

test("writes dates and times, and nothing for no time", () => {
  const time = new CTTime();
  expect([toDate(time), toTime(time), toDateTimeS(time)]).toEqual(["", "", ""]);
  // Until this call the time is unset, which is why the three texts above are empty.
  time.ttime.gmtime(Date.UTC(2024, 2, 5, 9, 7, 30) / 1000);
  expect([toDate(time), toTime(time, true), toDateTimeS(time)]).toEqual([
    "2024-03-05",
    "09:07",
    "2024-03-05 09:07:30",
  ]);
});
