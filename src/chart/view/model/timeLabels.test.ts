/*
 * Builds bars of eight lengths and checks that their time labels keep their distance, exist even
 * for a single bar, and take in bars added later.
 */
import { describe, expect, it } from "vitest";
import { makeBars } from "../testing/market";
import { Bars } from "./bars";
import { labelGap, TimeLabels } from "./timeLabels";

const WIDTH = 300;

describe.each([1, 5, 15, 30, 60, 240, 1440, 10080])("bars of %i minutes", (minutes) => {
  const bars = new Bars(makeBars(1300, 1.07, minutes), minutes * 60);
  const labels = new TimeLabels(bars);

  it.each([0.3, 0.7, 2, 5, 9.45, 20, 45, 150])("%f pixels apart have a few times below them", (pitch) => {
    const gap = labelGap(pitch);
    const chosen = labels.select(gap);
    const near = chosen.filter((index, k) => k > 0 && index - chosen[k - 1] < gap);
    expect(near).toEqual([]);
    // At 150 pixels a bar the gap is 1 and only the two newest bars lie within 300 pixels, so both
    // need a label.
    const seen = chosen.filter((index) => (bars.last - index) * pitch < WIDTH);
    expect(seen.length).toBeGreaterThanOrEqual(2);
  });

  it("have a time below them, however few there are", () => {
    for (const count of [1, 2, 3, 8]) {
      const few = new TimeLabels(new Bars(makeBars(count, 1.07, minutes), minutes * 60));
      expect(few.select(labelGap(9.45))).not.toEqual([]);
    }
  });
});

it("names a new bar as well", () => {
  const all = makeBars(30, 1.07, 1440);
  const bars = new Bars(all.slice(10), 86_400);
  const labels = new TimeLabels(bars);
  const before = labels.select(1).length;
  // The list is newest first but `add` appends, hence the reversal.
  for (const bar of all.slice(0, 10).reverse()) bars.add(bar);
  // The gap is unchanged, so this relies on the new length discarding the remembered choice.
  expect(labels.select(1).length).toBe(before + 10);
});
