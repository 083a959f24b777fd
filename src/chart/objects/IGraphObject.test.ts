/*
 * Takes graph objects from creation to storage and back against an in-memory chart page. Objects
 * come from drawn and are then edited, moved or selected; the results show in the messages and
 * save count noted by the page, in the parameter text as the view's own readers take it, and in
 * the record from saveObject. The way back goes through restored, which writes a record to
 * settings and loads it on a fresh page. Tests about inherited looks draw several objects on one
 * page, because the style slots live there.
 */
import { describe, expect, it } from "vitest";
import { Operation } from "#/chart/enums";
import type { StoredValues } from "#/chart/stored";
import { GraphObject } from "#/chart/view/objects/GraphObject";
import { readParams } from "#/chart/view/params";
import { setSettingValue } from "#/core/settings";
import { CTTime } from "#/core/time";
import { IGraphObject } from "./IGraphObject";
import { type ObjectKind, objectKindOf, objectKinds } from "./kinds";
import { composeLevels, parseLevels } from "./levels";
import { loadObject, saveObject } from "./record";
import { SPoint } from "./SPoint";
import { TestPage, testPane } from "./testPage";

const prices = testPane("chartFrame");

/** That many seconds after 14:30 on 5 March 2024. */
function moment(seconds = 0): CTTime {
  const time = new CTTime();
  time.ttime.gmtime(Date.UTC(2024, 2, 5, 14, 30) / 1000 + seconds);
  return time;
}

function drawn(kind: ObjectKind, page = new TestPage(), pane = prices): IGraphObject {
  const object = new IGraphObject(kind, page, pane);
  let k = 0;
  // The callback ignores the suggested place. Its first argument reads k before k++ advances it,
  // so the anchors are 14:30 at 1.1, 15:30 at 2.1, 16:30 at 3.1 and so on.
  object.place(() => new SPoint(moment(3600 * k), 1.1 + k++));
  return object;
}

/**
 * A new section for each restored call keeps keys that one record lacks from being found in an
 * earlier one.
 */
let sections = 0;

/**
 * The default cut-off equals the time of the first anchor from drawn, which still counts as young
 * enough.
 */
async function restored(values: StoredValues, cutOff = moment(), pane = prices) {
  const section = `GObject_${sections++}`;
  for (const [key, text] of Object.entries(values)) await setSettingValue(section, key, text);
  return loadObject(section, new TestPage(), pane, cutOff);
}

/**
 * Reduces each message to command, operation number and the type inside its data; the command and
 * that type can differ.
 */
const told = (page: TestPage) =>
  page.sent.map(([command, { operation, params }]) => [command, operation, readParams(params).data.type]);

const two = "time0 time1 rate0 rate1 id frameTag";
const three = "time0 time1 time2 rate0 rate1 rate2 id frameTag";
const four = "time0 time1 time2 time3 rate0 rate1 rate2 rate3 id frameTag";

// The last column is the ray member, undefined where the kind does not send it. Kind 7 has no
// variants, so its type never equals a line variant and its flag starts as true; kinds 1 and 4 are
// their own line variant and start as false.
describe.each([
  [1, "addTrendLine", "Trendline (2024-03-05 14:30)", `${two} type ray`, false],
  [2, "addTrendLineRay", "Trendline (ray) (2024-03-05 14:30)", `${two} type ray`, true],
  [3, "addHorzline", "Horizontal Line (1.10000)", "time0 rate0 id frameTag type", undefined],
  [4, "addChannel", "Channel (2024-03-05 14:30)", `${four} ray showValue levels type`, false],
  [5, "addChannelRay", "Channel (ray) (2024-03-05 14:30)", `${four} ray showValue levels type`, true],
  [
    6,
    "addFibonacciExt",
    "Fibonacci Extension (2024-03-05 14:30)",
    `${three} type showValue levels`,
    undefined,
  ],
  [7, "addFibonacci", "Fibonacci Retracement (2024-03-05 14:30)", `${two} type ray showValue levels`, true],
  [8, "addVerticalLine", "Vertical Line (2024-03-05 14:30)", "time0 rate0 id frameTag type", undefined],
  [9, "addRectangle", "Rectangle (2024-03-05 14:30)", `${two} type`, undefined],
  [10, "addTriangle", "Triangle (2024-03-05 14:30)", `${three} type`, undefined],
  [11, "addOval", "Oval (2024-03-05 14:30)", `${three} type`, undefined],
])("kind %i", (type, command, name, members, ray) => {
  const kind = objectKindOf(type) as ObjectKind;

  it("has its name, its command and its members", () => {
    const page = new TestPage();
    const object = drawn(kind, page);
    object.send(Operation.add);
    const { data } = readParams(object.getParams());
    expect([object.getName(), Object.keys(data).join(" "), data.ray]).toEqual([name, members, ray]);
    expect(told(page)).toEqual([[command, 0, type]]);
  });

  it("follows a move in the view, and comes back there from the store", async () => {
    const page = new TestPage();
    // Values unlike the defaults, so that a field lost on the way through the store would show in
    // the comparison below.
    const object = Object.assign(drawn(kind, page), { color: "rgb(1,2,3)", width: 3, style: 1 });
    const shown = GraphObject.read(readParams(object.getParams())) as GraphObject;
    const moved = shown
      .chosen(false)
      .moved(shown.anchors.map(({ time }, k) => ({ time: time + 60, price: 7 - k })));
    object.setParams(object.id, moved.report());
    // A report from the view is saved but not sent back, since the view already shows the move.
    expect([page.saves, page.sent]).toEqual([1, []]);

    // The moved anchors lie a minute after their old times, so the default cut-off does not drop
    // them.
    const back = (await restored(saveObject(object))) as IGraphObject;
    expect(back.getParams()).toBe(object.getParams());
    expect(GraphObject.read(readParams(back.getParams()))?.report()).toEqual(moved.report());
  });
});

it("writes a channel's whole text", () => {
  // The generated id has to be replaced for the text to be predictable. The level 0.5 is written
  // with at least three decimals, as 0.500.
  const object = Object.assign(drawn(objectKinds.ChannelObject), { id: "a", levels: parseLevels("0.5:1") });
  const [t0, t1, t2, t3] = [0, 1, 2, 3].map((hours) => moment(3600 * hours).get());
  expect(object.getParams()).toBe(
    '{"view":{"bcolor":-21157,"fcolor":-21157,"pcolor":-256,"style":0,"bwidth":1.3,"selected":true,"levels":"0.500:1"},' +
      `"data":{"time0":${t0},"time1":${t1},"time2":${t2},"time3":${t3},` +
      '"rate0":"1.10000","rate1":"2.10000","rate2":"3.10000","rate3":"4.10000",' +
      '"id":"a","frameTag":"chartFrame","ray":false,"showValue":true,"levels":"0.500:1","type":4}}',
  );
});

// The price pane uses the instrument's 5 decimals for both text and name. Elsewhere the text gets
// as many more as the price needs, 8 for 0.00000535, while the name gets none, so -70.6 reads -71.
// Thousands are grouped in the name only.
it.each([
  ["chartFrame", 0.00000535, "0.00001", "Horizontal Line (0.00001)"],
  ["chartFrame", 1234.5, "1234.50000", "Horizontal Line (1\u00a0234.50000)"],
  ["a pane", 0.00000535, "0.00000535", "Horizontal Line (0)"],
  ["a pane", -70.6, "-70.60000", "Horizontal Line (-71)"],
])("in %s the price %d is sent as %s", (tag, price, text, name) => {
  const object = drawn(objectKinds.HorzlineObject, new TestPage(), testPane(tag));
  object.setPointValue(0, price);
  expect([readParams(object.getParams()).data.rate0, object.getName()]).toEqual([text, name]);
});

// The last two columns are the expected update and deletion. A trendline keeps its own command and
// type in both. A channel updates as the ray channel, but is deleted by the command it was added
// with, although its data already says 5.
it.each([
  [
    objectKinds.TrendlineObject,
    objectKinds.TrendlineRayObject,
    ["addTrendLine", 1, 1],
    ["addTrendLine", 2, 1],
  ],
  [objectKinds.ChannelObject, objectKinds.ChannelRayObject, ["addChannelRay", 1, 5], ["addChannel", 2, 5]],
])("a line that was made a ray looks like one and stays of its kind: %#", (line, ray, update, deletion) => {
  const page = new TestPage();
  const object = Object.assign(drawn(line, page), { endless: true, width: 3 });
  object.applyChanges();
  object.send(Operation.delete);
  expect(told(page)).toEqual([update, deletion]);
  expect(object.getName()).toContain("(ray)");
  expect(saveObject(object)).toMatchObject({ type: String(line.type), endless: "1" });
  // The edit went into the slot of the ray kind, so a new plain line keeps the default width and a
  // new ray gets 3.
  expect([drawn(line, page).width, drawn(ray, page).width]).toEqual([1.3, 3]);
});

it("hands its look on to the next of its kind, but not the ray flag", () => {
  const page = new TestPage();
  const look = { color: "rgb(1,2,3)", style: 1, width: 2 };
  const levels = { show_value: true, levels: parseLevels("2:1;1:0") };
  Object.assign(drawn(objectKinds.FibonacciObject, page), look, levels, { endless: false }).applyChanges();
  Object.assign(drawn(objectKinds.TriangleObject, page), look, { text_color: "rgb(4,5,6)" }).applyChanges();
  expect(page.saves).toBe(2);
  // Slots have no ray flag, so the new object starts with true again, although the edited one had
  // false.
  expect(drawn(objectKinds.FibonacciObject, page)).toMatchObject({ ...look, ...levels, endless: true });
  expect(drawn(objectKinds.TriangleObject, page)).toMatchObject({ ...look, text_color: "rgb(4,5,6)" });
  // A related kind has its own slot and sees nothing of the edit.
  expect(drawn(objectKinds.FibonacciExtObject, page)).toMatchObject({ width: 1.3, show_value: false });
});

it("tells of its selection only when that changes", () => {
  const page = new TestPage();
  const object = drawn(objectKinds.OvalObject, page);
  // A new object is already selected, so the first call does nothing, the second sends and saves,
  // and the third does nothing again.
  for (const selected of [true, false, false]) object.setSelected(selected);
  expect([told(page), page.saves]).toEqual([[["addOval", 1, 11]], 1]);
});

it("takes nothing from another's report, and keeps what its own lacks", () => {
  const object = drawn(objectKinds.RectangleObject);
  const before = saveObject(object);
  object.setParams("another", { UpperRate: 5, selected: false });
  // Only LowerRate is taken, as the price of the second anchor. A rectangle's prices do not come
  // under rate0, NaN is not finite, and -7 differs from its unsigned 32-bit form.
  object.setParams(object.id, { rate0: 5, UpperRate: Number.NaN, time0: -7, LowerRate: 9 });
  expect(saveObject(object)).toEqual({ ...before, point1v: "9" });
});

// The cut-off is in seconds after the first anchor. At 0 they are equal and the line stays; at 1
// it goes, even though its second anchor is an hour younger.
it.each([
  [objectKinds.TrendlineObject, 0, true],
  [objectKinds.TrendlineObject, 1, false],
  [objectKinds.VertlineObject, 1, false],
  [objectKinds.HorzlineObject, 1, true],
])("is dropped for its age, unless it is a price level: %#", async (kind, cutOff, kept) => {
  expect((await restored(saveObject(drawn(kind)), moment(cutOff))) !== undefined).toBe(kept);
});

it("opens with what can be saved of a damaged record", async () => {
  // The tag "gone" has no effect, because the object takes its tag from the pane it is loaded
  // into.
  const values = { type: "7", id: "", frameTag: "gone", color: "red", width: "1.3", style: "x" };
  const object = await restored({ ...values, point0tm: "9".repeat(20), point0v: "1e999" });
  expect(saveObject(object as IGraphObject)).toMatchObject({
    id: expect.stringMatching(/^[0-9a-f-]{18}$/),
    frameTag: "chartFrame",
    color: "rgb(232,86,65)",
    width: "1",
    style: "0",
    point0tm: "4294967295",
    point0v: "3.0625411194e+38",
    levels: "",
  });
  // The kinds have the numbers 1 to 11, so none of these finds one.
  for (const type of ["0", "12", "13", "x"]) expect(await restored({ type })).toBeUndefined();
});

// A repeated level keeps its first position but takes the last flag, so 0.5 ends up first with 0.
// Fields after the second are ignored, and a part with an unreadable value or flag is dropped.
it.each([
  ["", ""],
  ["0.5:1;;abc;1000:1;0.5:0", "0.500:0;1000.000:1"],
  ["1.5:1:7;x:1;2:y;-0.25:0", "1.500:1;-0.250:0"],
  ["0.6185:1", "0.6185:1"],
])("reads the levels %j as %j", (text, levels) => {
  expect(composeLevels(parseLevels(text))).toBe(levels);
});
