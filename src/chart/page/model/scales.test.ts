/*
 * Checks the conversions from places to bars, times and prices, and how the value cache grows and
 * shifts. Each test uses small made-up data, so the expected numbers can be worked out by hand.
 */
import { expect, test } from "vitest";
import { makeBars } from "#/chart/view/testing/market";
import { CTTime } from "#/core/time";
import { BarChart } from "./BarChart";
import { DrawFrame } from "./DrawFrame";
import { TimeScale } from "./TimeScale";
import { DEF_VALUE_EMPTY, ValueCache } from "./ValueCache";

test("a place becomes the nearer bar, and beyond the bars the times go on", () => {
  const bars = makeBars(2, 1, 15);
  const scale = new TimeScale(new BarChart(() => bars), () => 15);
  scale.axis.width = 400;
  expect([283, 279, 278, 288, 293, 303].map((x) => scale.getIndex(x) + 0)).toEqual([0, 0, 1, 0, -1, -2]);
  const minutesAfter = (index: number, bar: number) =>
    CTTime.GetDiff_Slow(scale.getTimeByIndex(index), bars[bar].time) / 60;
  // Index 4 lies three slots past the last bar, 1, hence 3 * 15 = 45 minutes earlier.
  expect([minutesAfter(-2, 0), minutesAfter(1, 1), minutesAfter(4, 1)]).toEqual([30, 0, -45]);
});

test("a height becomes a price on both kinds of scale", () => {
  const pane = Object.assign(new DrawFrame(), { top: 0, bottom: 239 });
  // Equal limits are spread by 0.5 percent: 100 * 0.005 = 0.5 each way.
  pane.recalcMaxMin({ max: 100, min: 100 });
  expect([pane.getValue(234), pane.getValue(34)]).toEqual([99.5, 100.5]);
  Object.assign(pane, { autoscale: false, scroll_pos: 100, scroll_height: 10, scale_factor: 2 });
  // The upper edge is half a span above the middle: 100 + 0.5 * 10 / 2 = 102.5.
  expect([pane.getValue(134), pane.getValue(34)]).toEqual([100, 102.5]);
});

test("the value cache grows with what is asked for and follows the bars", () => {
  const prices = Array.from({ length: 100 }, (_, k) => 1000 - k);
  const chart = { getFirstIndex: () => 0, getLastIndex: () => prices.length - 1 };
  const cache = new ValueCache({ chart, period: 10, offset: 0, calculateUnit: (index) => prices[index] });
  expect(cache.getMaxMinValue(5, 20)).toEqual({ max: 995, min: 980 });
  // The cache runs from 5 to 20 + 50 = 70, so 4 and 71 are empty.
  expect([4, 70, 71].map((index) => cache.getValue(index))).toEqual([DEF_VALUE_EMPTY, 930, DEF_VALUE_EMPTY]);
  expect(cache.onQuote()).toBe(false);

  // The period keeps the last 10 bars out: 99 - 10 = 89.
  expect([cache.moveChart(0, 99), cache.moveChart(0, 99), cache.lastIndex]).toEqual([true, false, 89]);
  prices.unshift(7);
  cache.addBar();
  prices[0] = 8;
  cache.onQuote();
  expect([0, 1, 90].map((index) => cache.getValue(index))).toEqual([8, 1000, 911]);
});
