/*
 * Follows parameter texts through GraphObject.read and back out through report. A table drives one
 * case per kind; the later cases leave values out, first with no earlier object and then with one
 * to fall back on. Times and prices are shared, and a kind takes as many of them as it has
 * anchors.
 */
import { describe, expect, it } from "vitest";
import { TObjType_type } from "#/chart/enums";
import { CTTime } from "#/core/time";
import { readParams } from "../params";
import { type ObjectType, objects, objectText } from "../testing/settings";
import { GraphObject } from "./GraphObject";

const time = (hour: number) => {
  const moment = new CTTime();
  moment.ttime.gmtime(1_700_000_000 + hour * 3600);
  return moment.get();
};
const times = { time0: time(0), time1: time(1), time2: time(2), time3: time(3) };
const rates = { rate0: "1.10000", rate1: "1.20001", rate2: "1.30002", rate3: "1.40003" };

const read = (text: string, before?: GraphObject) =>
  GraphObject.read(readParams(text), before) as GraphObject;

/** How many anchors a kind has, and the names under which their prices are told. */
const anchors: Record<ObjectType, string[]> = {
  [TObjType_type.eTrendline]: ["rate0", "rate1"],
  [TObjType_type.eTrendlineRay]: ["rate0", "rate1"],
  [TObjType_type.eHorizontalLevel]: ["rate0"],
  [TObjType_type.eVerticalLevel]: ["rate0"],
  [TObjType_type.eChannel]: ["rate0", "rate1", "rate2", "rate3"],
  [TObjType_type.eChannelRay]: ["rate0", "rate1", "rate2", "rate3"],
  [TObjType_type.eFibonacci]: ["rate0", "rate1"],
  [TObjType_type.eFibonacciExt]: ["rate0", "rate1", "rate2"],
  [TObjType_type.eRectangle]: ["UpperRate", "LowerRate"],
  [TObjType_type.eTriangle]: ["rate0", "rate1", "rate2"],
  [TObjType_type.eEllipse]: ["CenterRate", "FirstRate", "SecondRate"],
};

describe("tells what its parameter text said", () => {
  it.each(Object.keys(objects).map((type) => Number(type) as ObjectType))("kind %i", (type) => {
    const text = objectText(type, 5, "some-id", { ...times, ...rates });
    const expected: Record<string, unknown> = { id: "some-id", frameTag: "", selected: true };
    // All four times and prices are offered to objectText, and toEqual rejects surplus keys, so a
    // kind that told one anchor too many would fail.
    anchors[type].forEach((name, k) => {
      expected[`time${k}`] = Object.values(times)[k];
      expected[name] = Number(Object.values(rates)[k]);
    });
    expect(read(text).report()).toEqual(expected);
  });
});

it("reads grouped prices, and tells the markers of what is missing", () => {
  const text = objectText(TObjType_type.eVerticalLevel, 5, "a", {
    time0: 4294967295,
    rate0: "12\u00a0345.60",
  });
  // The no-break space groups the thousands, so the price becomes 12345.6. The time 4294967295
  // comes back unchanged.
  expect(read(text).report()).toMatchObject({ time0: 4294967295, rate0: 12345.6 });
  const empty = objectText(TObjType_type.eHorizontalLevel, 5, "a", { rate0: "" });
  expect(read(empty).report()).toMatchObject({ time0: 4294967295, rate0: 3.0625411194e38 });
});

it("keeps what an update leaves out", () => {
  // After moved the anchors say 0.4567 and 0.5 while data still holds 1.10000 and 1.20001, so the
  // two sources can be told apart below.
  const before = read(objectText(TObjType_type.eTrendline, 5, "a", { ...times, ...rates })).moved(
    [
      { time: 1, price: 0.4567 },
      { time: 2, price: 0.5 },
    ],
    "macd",
  );
  const after = read('{"view":{"selected":false},"data":{"rate1":"0.61","ray":true}}', before);
  // The update names only rate1, so that price becomes 0.61; the rest comes from the moved
  // anchors, not from the first text.
  expect(after.anchors).toEqual([
    { time: 1, price: 0.4567 },
    { time: 2, price: 0.61 },
  ]);
  expect(after).toMatchObject({ tag: "macd", selected: false, ray: true, color: before.color });
});
