/*
 * Checks the helpers behind the trading lists and, beside them, the quote colours and digits and
 * the deviation stepper. The classes are driven through their public methods without rendering,
 * with empty redraw callbacks, and only the quote marks need a faked clock.
 */
import { expect, test, vi } from "vitest";
import { QM } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import { Deviation } from "../dialog/Deviation";
import { buyColor, grayColor, quoteColor, quoteParts, sellColor, textColor } from "../prices/prices";
import { matchesName } from "./nameFilter";
import { PageMenu, PageQuestion } from "./PageMenu";
import { QuoteMarks } from "./QuoteMarks";
import { byOrder, readOrder, writeOrder } from "./quotesOrder";
import { sorted } from "./sorting";

const ids = (...numbers: number[]) => numbers as InstrumentId[];

// The target is stored by open(), so clearing `page.selected` changes nothing. The second command
// 4 finds the menu closed, -1 closes without running, and closeIf() closes only when its test
// matches the stored target.
test("a menu acts on what it was opened for, once, though the page has moved on", () => {
  const done: string[] = [];
  const page = { selected: "EURUSD" };
  const menu = new PageMenu<string>(
    () => {},
    (command, target) => done.push(`${command} ${target}`),
  );
  menu.open(page.selected, []);
  page.selected = "";
  menu.onCommand(4);
  menu.onCommand(4);
  menu.open("GBPUSD", []);
  menu.onCommand(-1);
  menu.open("USDJPY", []);
  menu.closeIf((target) => target === "GBPUSD");
  expect(menu.visible).toBe(true);
  menu.closeIf((target) => target === "USDJPY");
  menu.onCommand(4);
  expect(done).toEqual(["4 EURUSD"]);
});

// Closing drops the callback, so a late yes does nothing. answerYes() also closes before it calls,
// which is why the second one finds nothing to run.
test("a question is answered once", () => {
  const yes = vi.fn();
  const question = new PageQuestion(() => {});
  question.ask("Close all?", yes);
  question.close();
  question.answerYes();
  expect(yes).not.toHaveBeenCalled();
  question.ask("Close all?", yes);
  question.answerYes();
  question.answerYes();
  expect(yes).toHaveBeenCalledTimes(1);
});

test("the stored order places what it holds, and each list its own way what it does not", () => {
  // The empty piece and "x" parse to NaN and are dropped, while the repeated 5 stays.
  const order = readOrder("5;3;;x;5;9");
  expect([order, writeOrder(order)]).toEqual([[5, 3, 5, 9], "5;3;5;9"]);
  const rows = ids(1, 9, 5, 2, 3).map((id) => ({ id }));
  // For "last", 5 counts at place 2 and unknown ids at -1, so 1 and 2 lead and 3 precedes 5. For
  // "first", 5 counts at 0 and unknown ids at 4, behind the rest. 1 and 2 tie and keep their input
  // order.
  const place = (counted: "last" | "first") => [...rows].sort(byOrder(order, counted)).map((row) => row.id);
  expect([place("last"), place("first")]).toEqual([
    [1, 2, 3, 5, 9],
    [5, 3, 9, 1, 2],
  ]);
});

// The digits tell equal keys apart: descending must give b1 before b2, which reversing the
// ascending result would break.
test("sorts both ways without touching equal rows", () => {
  const rows = ["b1", "a1", "b2", "a2"];
  const key = (row: string) => row[0] as string;
  expect(sorted(rows, key, false)).toEqual(["a1", "a2", "b1", "b2"]);
  expect(sorted(rows, key, true)).toEqual(["b1", "b2", "a1", "a2"]);
  const instrument = { name: "US500", fullname: "Büyük ABD İndeksi" };
  for (const filter of ["bü", "500", "٥٠٠", "ＵＳ", "\u200eus", "indeks", "İNDEKS", "ındeks"])
    expect(matchesName(instrument, filter), filter).toBe(true);
  expect(matchesName(instrument, "eur")).toBe(false);
});

test("applies marked quotes once a second, later while paused", () => {
  vi.useFakeTimers();
  const applied: InstrumentId[][] = [];
  const marks = new QuoteMarks();
  // The set must be copied here, because QuoteMarks clears that same set as soon as this callback
  // returns.
  marks.start((marked) => applied.push([...marked]));
  for (const id of [1, 1, 2]) marks.mark(id);
  marks.paused = true;
  // Two ticks pass while paused and keep the marks. After the pause the first tick applies 1 and 2
  // once, and the second finds the set empty.
  vi.advanceTimersByTime(2000);
  marks.paused = false;
  vi.advanceTimersByTime(2000);
  marks.stop();
  marks.mark(3);
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  expect(applied).toEqual([[1, 2]]);
});

// In state 8 a bid that rose wins over an ask that fell, and a mark for the high alone leaves the
// text colour. State 1 is grey even with a rising bid.
test.each([
  [8, QM.BID_UP | QM.ASK_DN, buyColor],
  [8, QM.ASK_DN, sellColor],
  [8, QM.HIGH_UP, textColor],
  [1, QM.BID_UP, grayColor],
])("trade state %d with marks %d", (tradeState, marks, color) => {
  expect(quoteColor(tradeState, marks)).toBe(color);
});

test("digits of a price without a big figure stand in the first size", () => {
  expect(quoteParts(112.345, { decDigCount: 3, smallDigCount: 1, bigDigCount: 0 })).toEqual([
    "112.34",
    "",
    "5",
  ]);
  expect(quoteParts(12, { decDigCount: 0, smallDigCount: 1, bigDigCount: 2 })).toEqual(["", "1", "2"]);
});

test("the deviation runs from any over none to numbers, and goes out as flag and number", () => {
  const deviation = new Deviation(2);
  // From 2 the steps down pass 1 and none and end at any; the steps up return the same way.
  const seen = [-1, -1, -1, 1, 1].map((direction) => {
    deviation.step(direction as 1 | -1);
    return deviation.text;
  });
  expect(seen).toEqual(["1", "0 (None)", "Any", "0 (None)", "1"]);
  // With `true` as second argument the steps stop at none: from 1, the second step no longer
  // reaches any.
  deviation.step(-1, true);
  deviation.step(-1, true);
  expect(deviation.text).toBe("0 (None)");
  const requests = [_LONG_NULL_, 0, 7].map((value) => new Deviation(value).request);
  expect(requests).toEqual([
    { byAnyPrice: true, deviation: 0 },
    { byAnyPrice: false, deviation: 0 },
    { byAnyPrice: true, deviation: 7 },
  ]);
  // A step up at the largest signed 32-bit number stays there instead of overflowing, and a number
  // beyond it fails the check.
  const largest = new Deviation(2147483647);
  largest.step(1);
  expect([largest.text, largest.check()]).toEqual(["2147483647", true]);
  expect(new Deviation(3_000_000_000).check()).toBe(false);
});
