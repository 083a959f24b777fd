/*
 * Checks that bars grown quote by quote equal those drawn later, and that a day agrees with its
 * quarter hours.
 */
import { expect, test } from "vitest";
import { TIMEFRAMES } from "#/core/enums";
import { Bars } from "./bars";
import { makeInstruments } from "./instruments";
import { PricePath } from "./path";

const [euro] = makeInstruments();
const SOME_TUESDAY = 1_790_000_000;

test("bars that grew with the quotes are those that are drawn afterwards", () => {
  const path = new PricePath(euro, 7);
  const live = new Bars(path, SOME_TUESDAY);
  // Nine days cross a week's boundary, and the odd 47 seconds end inside a minute, so forming bars
  // are compared too.
  const later = SOME_TUESDAY + 9 * 86_400 + 47;
  for (let second = SOME_TUESDAY + 1; second <= later; second++) {
    const bid = path.quoteAt(second);
    if (bid !== undefined) live.onQuote(second, bid);
  }
  const drawn = new Bars(new PricePath(euro, 7), later);
  for (const minutes of TIMEFRAMES) {
    expect(live.history(minutes, 0, later, 300)).toEqual(drawn.history(minutes, 0, later, 300));
  }
});

test("a long bar holds its short ones", () => {
  const bars = new Bars(new PricePath(euro, 7), SOME_TUESDAY);
  // The newest bar still grows, so the whole day before it is taken.
  const [, day] = bars.history(1440, 0, SOME_TUESDAY, 2);
  const quarters = bars.history(15, day.time, day.time + 86_400 - 1, 100);
  expect(quarters).toHaveLength(96);
  expect(Math.max(...quarters.map((bar) => bar.high))).toBe(day.high);
  expect(Math.min(...quarters.map((bar) => bar.low))).toBe(day.low);
  // Newest comes first: index 95 opens the day, index 0 closes it.
  expect([quarters[95].open, quarters[0].close]).toEqual([day.open, day.close]);
});
