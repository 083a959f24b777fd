/*
 * Tests how typed texts become the numbers that a form or the levels editor commits. Most tests
 * build a form of two rows with `formOf`, type into it, approve, and then look at the commit mock
 * and at the open dialogs, where refusals appear. Platform and dialogs are shared by the whole
 * module, so they are set afresh before each test. The last test drives `LevelsEditor` in the same
 * way.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { dismissTopDialog, onDialogs, openDialogs } from "#/core/dialogs";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { Form } from "./Form";
import { LevelsEditor, toLevels } from "./levels";
import type { TypedRow } from "./rows";

function useDevice(os: "android" | "ios", languageTag = "en-US"): void {
  const locales = [{ languageCode: languageTag.slice(0, 2), languageTag }];
  setPlatform(createNodePlatform({ device: { os, locales } }));
}

beforeEach(() => {
  useDevice("android");
  // A dialog left by an earlier test would otherwise turn up in `messages`.
  while (openDialogs().length > 0) dismissTopDialog();
});

/**
 * A dialog without a text counts as an empty one, so that an unexpected dialog still breaks the
 * comparison.
 */
const messages = () => openDialogs().map((dialog) => ("text" in dialog ? dialog.text : ""));

/**
 * The period is the row under test. The offset starts with a fit "0", so a refusal can only come
 * from the period unless a test changes the offset.
 */
function formOf(kind: TypedRow["kind"], checkedFirst?: string[]) {
  const period: TypedRow = { kind, field: "period", label: "IDS_PERIOD" };
  const offset: TypedRow = { kind: "integer", field: "offset", label: "IDS_OFFSET" };
  const commit = vi.fn();
  const description = { title: "", data: [period, offset], view: [], checkedFirst };
  const form = new Form({ description, values: { period: "7", offset: "0" }, commit });
  return { form, period, offset, commit };
}

test.each([
  ["price", "en-US", "1\u00a0234.5", 1234.5],
  ["price", "en-US", "-0.5", -0.5],
  ["price", "ru-RU", "1,0850", 1.085],
  ["price", "ar-EG", "١٫٠٨", 1.08],
  ["price", "en-US", "1,0850", "bad format"],
  ["price", "en-US", "-", "bad format"],
  ["price", "en-US", " ", "bad format"],
  ["price", "en-US", "0x10", "bad format"],
  ["price", "en-US", "9".repeat(40), "bad format"],
  ["price", "en-US", "", "is empty"],
  ["integer", "en-US", "1 2", 12],
  ["integer", "en-US", "-1", -1],
  ["integer", "en-US", "12.5", "bad format"],
  ["integer", "en-US", "1e21", "bad format"],
  ["digits", "en-US", "0", 0],
  ["digits", "en-US", "2147483647", "bad format"],
  ["decimal", "en-US", "0.001", 0.001],
  ["decimal", "en-US", "0", "bad format"],
  ["decimal", "en-US", "1000000", "bad format"],
] as const)("a %s row on a device in %s, approved with %j: %s", (kind, language, typed, outcome) => {
  // The decimal sign depends on the language: "1,0850" is 1.085 on a Russian device and refused on
  // an American one.
  useDevice("android", language);
  const { form, period, commit } = formOf(kind);
  form.type(period, typed);
  form.approve();
  if (typeof outcome === "number") {
    // The first argument has numbers, the second the texts as they stand in the form.
    expect(commit).toHaveBeenCalledWith({ period: outcome, offset: 0 }, form.values);
    expect(messages()).toEqual([]);
  } else {
    expect(commit).not.toHaveBeenCalled();
    expect(messages()).toEqual([expect.stringMatching(`^Period .*${outcome}`)]);
  }
});

test.each([
  ["ios", "price", "1,5", "1.5"],
  ["ios", "price", "1\u00a0000.5", "1000.5"],
  ["ios", "price", "-05", "-5"],
  ["ios", "price", "-0.5", "-0.5"],
  ["ios", "price", "005", "7"],
  ["ios", "price", "1.2.3", "7"],
  ["ios", "integer", "12.5", "12"],
  ["ios", "integer", "-0", "-"],
  ["ios", "integer", "a1", "7"],
  ["android", "price", "1.2.3", "1.2.3"],
  ["android", "digits", "۱۴", "14"],
] as const)("on %s a %s row that showed 7 shows %j as %j", (os, kind, typed, shown) => {
  useDevice(os);
  const { form, period } = formOf(kind);
  form.type(period, typed);
  expect(form.values.period).toBe(shown);
});

test("what an input method works on is taken as it is, and judged when it is complete", () => {
  const { form, period, commit } = formOf("digits");
  // The third argument marks text still being composed: full-width digits become plain ones, but
  // the letters stay and no message is given.
  for (const text of ["２", "２１", "２１にち"]) form.type(period, text, true);
  expect([form.values.period, messages()]).toEqual(["21にち", []]);
  form.approve();
  expect(messages()).toEqual([expect.stringMatching(/^Period .*bad format/)]);
  form.type(period, "２１");
  form.approve();
  expect(commit).toHaveBeenCalledWith({ period: 21, offset: 0 }, { period: "21", offset: "0" });
});

test("500 letters in a period give one message and leave its digits", () => {
  const { form, period } = formOf("digits");
  const posted = vi.fn();
  const stop = onDialogs(posted);
  form.type(period, `1${"a".repeat(500)}2`);
  stop();
  // The letters are dropped and the digits on both sides of them close up: "1", 500 letters and
  // "2" leave "12".
  expect([form.values.period, messages()]).toEqual(["12", ["please enter numbers only"]]);
  expect(posted).toHaveBeenCalledOnce();
});

test("rows are checked in the dialog's order, and once mended are committed once", () => {
  const { form, period, offset, commit } = formOf("digits", ["offset"]);
  form.type(period, "");
  form.type(offset, "");
  // An approval stops at the first unfit row. The offset is named first, though second in the
  // data, because `checkedFirst` lists it; once it is mended, the period's turn comes.
  for (const [row, name] of [
    [offset, "Offset"],
    [period, "Period"],
  ] as const) {
    form.approve();
    expect(messages()).toEqual([expect.stringContaining(name)]);
    form.type(row, "3");
  }
  form.approve();
  // The second approval must do nothing, as the form has already committed.
  form.approve();
  expect(commit.mock.calls).toEqual([
    [
      { period: 3, offset: 3 },
      { period: "3", offset: "3" },
    ],
  ]);
});

test("values that come late leave what was typed", () => {
  const { form, period } = formOf("digits");
  form.type(period, "21");
  // The period was typed, so its late value is dropped; the offset was not touched and takes "-2".
  form.offer({ period: "50", offset: "-2" });
  expect(form.values).toEqual({ period: "21", offset: "-2" });
});

test("levels come back in order, those of one value as one; a text that is no number is refused", () => {
  const commit = vi.fn();
  const levels = new Map([
    [1.618, 0],
    [10, 1],
    [0.236, 1],
    [1, 0],
    [0.5, 1],
    [0.764, 1],
  ]);
  const editor = new LevelsEditor({ levels, commit, cancel() {} });
  // The keys are ratios, the texts percent: 0.236 shows as 23.60. Levels with a 1 come first, then
  // those with a 0, both in rising order, which is why 1000.00 stands before 100.00.
  expect(editor.rows.map(({ text }) => text).join(" ")).toBe("23.60 50.00 76.40 1000.00 100.00 161.80");

  const [, half, deleted, , , golden] = editor.rows;
  editor.deleteLevel(deleted);
  editor.changeActive(golden);
  editor.addLevel();
  editor.addLevel();
  editor.editLevel(editor.rows[6], "");
  editor.editLevel(half, "-");
  editor.commit();
  // Rows are counted from 1 in the message, so the row at index 1 is "Levels 2".
  expect(messages()).toEqual([expect.stringMatching(/^Levels 2 .*bad format/)]);
  expect(commit).not.toHaveBeenCalled();

  editor.editLevel(half, "-61.803");
  editor.commit();
  const [[result]] = commit.mock.calls;
  // The result is sorted by value alone. The added rows and the emptied text come back as a single
  // level 0, and 161.80 now has a 1.
  expect([...result].join(" ")).toBe("-0.61803,1 0,1 0.236,1 1,0 1.618,1 10,1");
  // The level 1 is missing from this text because its flag is 0. The others are cut to two
  // decimals, with a no-break space between the thousands.
  expect(toLevels(result, true)).toBe("-61.80; 0.00; 23.60; 161.80; 1\u00a0000.00");
  expect(levels.size).toBe(6);
});
