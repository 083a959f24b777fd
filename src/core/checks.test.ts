/*
 * Tests the form checks, the keystroke filter and the step functions. A refusal shows itself
 * twice, as false and as an open message box, so the tests read the dialogs as well as the
 * results.
 */
import { afterEach, expect, test } from "vitest";
import {
  changeFloat,
  changeInt,
  checkTextField,
  DDV_IsIntValid,
  DDV_IsLongValid,
  DDV_IsLongValidMax,
  DDV_IsRateNotEmpty,
  DDV_IsRateValid,
  DDV_IsVolumeValid,
  isEmailEditValid,
  isStringEditLimited,
  isVolumeFieldValid,
} from "./checks";
import { hideGlobalModal, openDialogs } from "./dialogs";
import { VOLUME_MAX } from "./nulls";

// Dialogs are shared state: one left open would spoil the next test's expectation of no message.
afterEach(() => hideGlobalModal("error-modal"));

/**
 * Empty when no dialog is open; several texts are joined, so a leftover would show.
 */
const message = (): string =>
  openDialogs()
    .map((dialog) => (dialog.kind === "message" ? dialog.text : ""))
    .join("|");

// Rows hold a check, then texts it takes and texts it refuses. `12abc` passes because only the
// leading number counts; `VOLUME_MAX` passes one volume check and fails the other, whose bound is
// exclusive.
test.each([
  [DDV_IsIntValid, ["12abc", "-2147483647", "1 000", "0"], ["-2147483648", "2147483647", "abc", " ", "."]],
  [DDV_IsLongValid, ["1", "12.7", "1e5"], ["0", "-1", "2147483647"]],
  [DDV_IsLongValidMax, ["999999999"], ["1000000000", "0"]],
  [DDV_IsRateValid, ["999999", ".5", "5.", "1,5", "1\u00a0000.5"], ["0", "999999.0001", "1e999", "-1"]],
  [DDV_IsVolumeValid, [String(VOLUME_MAX)], ["0", "1e14"]],
  [isVolumeFieldValid, ["0.01"], [String(VOLUME_MAX), "x"]],
])("%o takes good numbers and refuses bad ones", (check, good, bad) => {
  for (const text of good) expect(check(text, "IDS_VOLUME"), text).toBe(true);
  // Must come before the bad texts, whose message stays open.
  expect(message()).toBe("");
  for (const text of bad) {
    expect(check(text, "IDS_VOLUME"), text).toBe(false);
    expect(message()).toMatch(/ field has bad format\./);
  }
  expect(check("", "IDS_VOLUME")).toBe(false);
  expect(message()).toMatch(/ required field is empty\./);
});

test("names the field in its message, from a key or as given", () => {
  DDV_IsRateNotEmpty("", "IDS_VOLUME");
  expect(message()).toBe("IDS_VOLUME required field is empty. Please correct to continue.");
  isVolumeFieldValid("", "IDS_VOLUME");
  expect(message()).toBe("Volume required field is empty. Please correct to continue.");
  // The limit is inclusive: 20 characters pass, 21 do not.
  expect(isStringEditLimited("x".repeat(20), "IDS_VOLUME", 20)).toBe(true);
  isStringEditLimited("x".repeat(21), "IDS_VOLUME", 20);
  expect(message()).toMatch(/^Volume .* 20 /);
});

test("knows an e-mail address", () => {
  // Letters outside ASCII are accepted before the @ but not in the domain, whose last part needs
  // two letters.
  const good = ["a@b.co", "иван.п@mail.example.com", '"a b@c"@x-y.org', "a@[1.2.3.4]"];
  const bad = ["", "a@b", "a@b.c", "a@b.co ", "a..b@c.de", ".a@b.co", "a@почта.рф", "a b@c.de", "a@b.co\n"];
  expect(good.filter((text) => !isEmailEditValid(text, "IDS_EMAIL_FIELD"))).toEqual([]);
  expect(bad.filter((text) => isEmailEditValid(text, "IDS_EMAIL_FIELD"))).toEqual([]);
});

test("lets only fitting keystrokes through", () => {
  expect(checkTextField(`aZ9_ @'"-$%/#,+*.&=:;`)).toBe(true);
  expect(["é", "ж", "(", "?"].some(checkTextField)).toBe(false);
});

test("steps stay within their bounds and begin at 0", () => {
  // An empty text counts as 0, and 0 - 1 is raised to 0; `x` also counts as 0, giving 2.
  expect([changeInt("", -1), changeInt("5", 3), changeInt("x", 2)]).toEqual([0, 8, 2]);
  expect([changeFloat("1\u00a0000", 0.5), changeFloat("1", -5), changeFloat("9e15", 1)]).toEqual([
    1000.5,
    0,
    VOLUME_MAX,
  ]);
});
