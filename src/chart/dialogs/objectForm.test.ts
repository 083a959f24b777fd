/*
 * Tests the forms of graphic objects from opening to approval, on real objects over a test page.
 * `open` places an object, opens its form and returns the means to type into a price row, read the
 * price texts and see what reached the page. The tests cover an untouched approval, a change of
 * each row, a refusal, the precision of prices and the price that a channel derives.
 */
import { afterEach, expect, test, vi } from "vitest";
import { IGraphObject } from "#/chart/objects/IGraphObject";
import { type ObjectKind, objectKinds } from "#/chart/objects/kinds";
import { saveObject } from "#/chart/objects/record";
import { SPoint } from "#/chart/objects/SPoint";
import { TestPage, testPane } from "#/chart/objects/testPage";
import { openDialogs } from "#/core/dialogs";
import { toDateTimeS } from "#/core/format";
import { loadString } from "#/core/strings";
import { CTTime, TTime } from "#/core/time";
import { ChannelMode } from "./channel";
import type { Form } from "./form/Form";
import { isTyped, type TypedRow } from "./form/rows";
import { objectForm } from "./objectForm";

// The test over the kinds sets a time zone; without this the tests after it would run in that zone
// too.
afterEach(() => void vi.unstubAllEnvs());

/** Its anchors lie a day apart, from 31 March 2024 at 02:30 on: a time that Berlin's clocks skip. */
function open(kind: ObjectKind, prices = [1.1, 1.105, 1.09, 1.085], pane = "chartFrame") {
  const page = new TestPage();
  const gobject = new IGraphObject(kind, page, testPane(pane));
  let anchor = 0;
  gobject.place(() => {
    const tm = new CTTime();
    // Anchors 1 and 2 fall on day 32 of March, which has to carry over to 1 April. Anchors 0 and 3
    // share a time and so do 1 and 2, just as a channel's dialog pairs them.
    tm.ttime.gmtime(TTime.mkGmtTime(2024, 3, 31 + [0, 1, 1, 0][anchor], 2, 30, 0));
    return new SPoint(tm, prices[anchor++]);
  });
  const done = vi.fn();
  // The cast holds for kinds that have a dialog; for others `objectForm` gives undefined.
  const form = objectForm(gobject, done) as Form;
  const rates = form.owner.description.data.filter(isTyped);
  // Rows are found by their loaded text, so a label given to `type` must match the strings
  // exactly.
  const type = (label: string, text: string) =>
    form.type(rates.find((row) => loadString(row.label) === label) as TypedRow, text);
  return {
    page,
    gobject,
    form,
    done,
    rates,
    type,
    texts: () => rates.map(({ field }) => form.values[field]),
  };
}

test.each(Object.entries(objectKinds))("%s: every row has a text and changes what it names", (_, kind) => {
  vi.stubEnv("TZ", "Europe/Berlin");
  // Prices above a thousand get grouped texts in most dialogs, so the approval must read back the
  // blanks that the form itself put in.
  const untouched = open(kind, [1234.5, 1235, 1233, 1232.5]);
  const before = saveObject(untouched.gobject);
  untouched.form.approve();
  expect(saveObject(untouched.gobject)).toEqual(before);
  // Even an untouched approval sends, saves and calls `done` once.
  expect([untouched.page.sent.length, untouched.page.saves, untouched.done.mock.calls.length]).toEqual([
    1, 1, 1,
  ]);

  const { title, data, view } = untouched.form.owner.description;
  expect(loadString(title)).not.toBe("");
  // `mode` is left out because it is never written to the object, so no change could be seen
  // there.
  for (const row of [...data, ...view].filter(({ field }) => field !== "mode")) {
    expect(loadString(row.label)).not.toBe("");
    // A fresh object for each row, so that a difference can come from that row alone.
    const { form, gobject } = open(kind);
    const shown = gobject.getParams();
    const others = {
      price: "2",
      time: { year: 2033, month: 12, day: 31, hour: 23, minute: 59 },
      color: "rgb(1,2,3)",
      choice: 1,
      switch: !form.values[row.field],
      levels: new Map([[0.25, 1]]),
    };
    form.set(row.field, others[row.kind as keyof typeof others]);
    // Setting a value must leave the object as it was until the approval.
    expect(gobject.getParams()).toBe(shown);
    form.approve();
    expect(gobject.getParams(), row.label).not.toBe(shown);
  }
});

test("a refused approve names the first bad row and changes nothing", () => {
  const { page, gobject, form, done, type } = open(objectKinds.FibonacciExtObject);
  const before = saveObject(gobject);
  // A good value ahead of the bad ones: it must not reach the object either.
  type("Start rate", "1.2");
  type("End rate", "");
  // Bad as well, but its row comes after the end rate, so no second message is expected.
  type("Base rate", "-");
  form.set("color", "rgb(1,2,3)");
  form.approve();
  expect(openDialogs()).toMatchObject([{ text: expect.stringMatching(/^Range end rate .*is empty/) }]);
  expect([saveObject(gobject), page.sent, page.saves, done.mock.calls]).toEqual([before, [], 0, []]);
});

test("over the prices, those finer than the instrument's are rounded, or cut when typed; an indicator's pane takes them", () => {
  // Over the prices, -0.0001234 is rounded to five decimals, while the indicator's pane keeps
  // seven. The typed 1.123456 tells cutting from rounding: cut it is 1.12345, rounded it would be
  // 1.12346.
  for (const [pane, text, typed] of [
    ["chartFrame", "-0.00012", 1.12345],
    ["macd", "-0.0001234", 1.123456],
  ] as const) {
    const { gobject, form, texts } = open(objectKinds.HorzlineObject, [-0.0001234], pane);
    form.approve();
    expect([...texts(), gobject.points[0].value]).toEqual([text, Number(text)]);

    const second = open(objectKinds.HorzlineObject, [-0.00012], pane);
    second.type("Start rate", "1.123456");
    second.form.approve();
    expect(second.gobject.points[0].value).toBe(typed);
  }
});

test.each([
  [ChannelMode.eFirstStartFirstEndSecondStart, "1-st line. Start rate", "1.2 1.10500 1.09000 1.18500"],
  [ChannelMode.eFirstStartFirstEndSecondEnd, "1-st line. End rate", "1.10000 1.2 1.18500 1.08500"],
  [ChannelMode.eSecondStartSecondEndFirstStart, "2-nd line. End rate", "1.10000 0.99000 1.09000 1.2"],
  [ChannelMode.eSecondStartSecondEndFirstEnd, "2-nd line. Start rate", "0.99000 1.10500 1.2 1.08500"],
])("a channel in mode %i stays parallel when its %s is typed", (mode, label, prices) => {
  const { form, rates, type, texts } = open(objectKinds.ChannelObject);
  form.set("mode", mode);
  type(label, "1.2");
  // The typed text stays "1.2", while the derived price is written with five decimals.
  expect(texts().join(" ")).toBe(prices);

  // From a text that is no number nothing can be derived, so the disabled row must go blank and
  // not keep its last price.
  type(label, "1.2x");
  const disabled = rates.filter((row) => !row.enabled?.(form.values));
  expect(disabled.map(({ field }) => form.values[field])).toEqual([""]);
});

test("a channel in an indicator's pane derives without noise, and its second line takes the first one's times", () => {
  const { gobject, form, type, texts } = open(objectKinds.ChannelObject, [0.1, 0.3, 0.2, 0], "macd");
  type("2-nd line. Start rate", "0.0000007");
  // 0.0000007 + 0.1 - 0.3 is -0.1999993; plain binary sums could leave a tail of stray digits.
  expect(texts()[3]).toBe("-0.1999993");
  // Sets one field, yet anchors 1 and 2 must both end up with this time.
  form.set("time1", { year: 2024, month: 2, day: 29, hour: 0, minute: 5 });
  form.approve();
  expect(gobject.points.map(({ tm, value }) => `${toDateTimeS(tm)} ${value}`)).toEqual([
    "2024-03-31 02:30:00 0.1",
    "2024-02-29 00:05:00 0.3",
    "2024-02-29 00:05:00 7e-7",
    "2024-03-31 02:30:00 -0.1999993",
  ]);
});
