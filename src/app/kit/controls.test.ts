/*
 * Tests the parts of the kit that take input or run on time: the held spin button, number fields,
 * the deviation dialog, menu keys and the reconnect banner. They are driven as plain functions and
 * objects, without drawing a view. Where time matters, fake timers are moved by hand, so the
 * expected counts are exact. Number parsing is checked with tables of typed text against the
 * expected result for a language.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { DEVIATION_VALUE_NONE } from "#/core/enums";
import { _LONG_NULL_ } from "#/core/nulls";
import { DeviationScreen } from "./inputs/DeviationView";
import { stepNumber, stepVolume } from "./inputs/NumberFields";
import { HeldButton } from "./inputs/Spinner";
import { fromKeys, typedNumber } from "./inputs/typedNumber";
import { type MenuItem, nextRow } from "./overlays/PopupMenu";
import { ToolViewComponent } from "./overlays/ToolView";

describe("a spin button", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  test("steps on while it is held, until the finger leaves or the press no longer counts", () => {
    const step = vi.fn();
    const button = new HeldButton(step);
    let counts = true;
    button.press(() => counts);
    vi.advanceTimersByTime(1100);
    expect(step).toHaveBeenCalledTimes(4);
    button.leave();
    // Long enough for further steps if leaving did not stop the hold.
    vi.advanceTimersByTime(1000);
    expect(step).toHaveBeenCalledTimes(4);

    // The lift of the held finger, and a tap.
    button.click();
    button.press(() => counts);
    vi.advanceTimersByTime(100);
    button.leave();
    button.click();
    // Puts the arguments of all calls so far in one row, so an extra step shows as well as a
    // changed flag.
    expect(step.mock.calls.flat()).toEqual([true, true, true, true, true, false]);
    step.mockClear();

    button.press(() => counts);
    vi.advanceTimersByTime(500);
    counts = false;
    vi.advanceTimersByTime(300);
    // Counting again must not revive the hold: the total stays at one step over 1800 ms, where the
    // first press made four in 1100.
    counts = true;
    vi.advanceTimersByTime(1000);
    expect(step).toHaveBeenCalledTimes(1);
  });
});

test("numbers in fields step within their bounds", () => {
  // An empty field and one without a number count as 0. A step that would leave the range keeps
  // the value at its bound, and the result has two decimals and no grouping.
  const volumes = [
    ["", 0.01, "0.01"],
    ["0.00", -0.01, "0.00"],
    ["9999999999999.99", 1, "9999999999999.99"],
    ["1\u00a0000.50", 1000, "2000.50"],
    ["abc", 0.1, "0.10"],
  ] as const;
  for (const [value, step, result] of volumes) expect(stepVolume(value, step), value).toBe(result);

  // Whole numbers stop at 0 below and at 2147483647, the largest signed 32-bit number, above.
  const numbers = [
    ["0", -1, "0"],
    ["", 1, "1"],
    ["2147483647", 1, "2147483647"],
  ] as const;
  for (const [value, step, result] of numbers) expect(stepNumber(value, step), value).toBe(result);
});

test("typed text is the one number that it can mean, or none", () => {
  // Read with two decimals. "1.2300" passes because the surplus digits are zeros, while "1.239"
  // would lose something and is refused. A single separator before three digits is refused where
  // it is not the language's own grouping, and in German even where it is: "10.000" may mean ten
  // or ten thousand. Two groups, as in "1.950.000", leave no doubt.
  const volumes = {
    "en-US": {
      ".5": "0.5",
      "1\u00a0234.5": "1234.5",
      "00 000.00": "0.00",
      "12.": "12",
      "-5": "",
      "1.239": "",
      "1.2399": "",
      "1.2300": "1.23",
      "１５００．５": "1500.5",
      "\u200e1500\u202c": "1500",
      "10²": "",
      "0.500": "0.50",
      "10,000": "10000",
      "12,34,567.89": "1234567.89",
      "0,500": "",
      "1,950.50": "1950.50",
      "10.000": "",
      // A thousand from which a digit was deleted.
      "10,00": "",
      "1500,5": "",
      "1.950,50": "",
      "1.2.3": "",
      "12x": "",
      "1e5": "",
      "1234567890123456": "",
      "5-3": "",
      ".": "",
      "": "",
    },
    "de-DE": {
      "1500,5": "1500.5",
      "1500.5": "1500.5",
      "1.950,50": "1950.50",
      "1.950.000": "1950000",
      "10.000": "",
      "10,000": "",
    },
    "ar-EG": { "١٢٫٥": "12.5", "١٬٠٠٠": "1000" },
  };
  for (const [language, table] of Object.entries(volumes)) {
    // The whole table is read and compared at once, so a failure shows all the wrong entries of a
    // language together.
    const read = Object.keys(table).map((text) => [text, typedNumber(text, 2, language)]);
    expect(Object.fromEntries(read), language).toEqual(table);
  }

  // Three decimals are a price's own where it has as many.
  expect(["1.105", "1,105", "1.1054399", "1.1054300"].map((text) => typedNumber(text, 5, "en-US"))).toEqual([
    "1.105",
    "",
    "",
    "1.10543",
  ]);
  // The comma is the German decimal sign and the price has room for three decimals, so the text
  // refused in English is a number here.
  expect(typedNumber("1,105", 5, "de-DE")).toBe("1.105");
  // Without a number of decimals a whole number is read: "250.0" loses nothing and passes, "250.5"
  // is refused. Leading zeros go, and one above 2147483647 is too large.
  expect(
    ["250.5", "250.0", "1,000", "007", "2147483647", "2147483648"].map((text) =>
      typedNumber(text, undefined, "en-US"),
    ),
  ).toEqual(["", "250", "1000", "7", "2147483647", ""]);
});

test("of a price the decimals beyond its own are cut", () => {
  // Cut, not rounded: 1.270567 with five decimals gives 1.27056, where rounding would give
  // 1.27057. Cutting does not make doubtful text acceptable, so "1.950" with two decimals is still
  // refused.
  const prices = [
    ["4500.25", 1, "en-US", "4500.2"],
    ["1.270567", 5, "en-US", "1.27056"],
    ["37780.9", 0, "en-US", "37780"],
    // A thousand, or no telling: a stop loss of 1.95 for gold would protect nothing.
    ["1,950", 2, "en-US", "1950"],
    ["1.950", 2, "en-US", ""],
    ["1,2700", 5, "en-US", ""],
    // A thousand with a digit too few or too many, or without its comma.
    ["37.78", 0, "en-US", ""],
    ["37,7805", 0, "de-DE", ""],
    ["2.03450", 2, "de-DE", ""],
    ["2.034,505", 2, "de-DE", "2034.50"],
    ["1.270567", 5, "de-DE", "1.27056"],
  ] as const;
  for (const [text, decimals, language, price] of prices)
    expect(typedNumber(text, decimals, language, true), `${text} in ${language}`).toBe(price);
});

test("numbers are read as the device's language writes them", () => {
  // The language's decimal comma becomes a point and its digits become 0 to 9. In English the
  // comma is no decimal sign and stays as typed.
  const typed = [
    ["ru-RU", "1,5", "1.5"],
    ["pt-BR", "1.5", "1.5"],
    ["en-US", "1,5", "1,5"],
    ["fa-IR", "۱۲٫۵", "12.5"],
    ["ar-EG", "٩٠", "90"],
  ] as const;
  for (const [language, text, result] of typed) expect(fromKeys(text, language), language).toBe(result);
});

describe("the deviation dialog", () => {
  const open = (deviation: number) => {
    const setDeviation = vi.fn();
    const screen = new DeviationScreen({ deviation, setDeviation, cancel() {} });
    // Confirms the dialog and returns what it handed over last, or undefined if it has not handed
    // over anything.
    const result = () => {
      screen.ok();
      return setDeviation.mock.lastCall?.[0];
    };
    return { screen, result };
  };

  test("opens on what it is given and hands it back", () => {
    // The pips field holds 5 when the given value is no number of pips. DEVIATION_VALUE_NONE is
    // the one case that comes back changed: it opens as "atMost" and returns 5.
    const cases = [
      [DEVIATION_VALUE_NONE, "atMost", "5", 5],
      [0, "none", "5", 0],
      [7, "atMost", "7", 7],
      [_LONG_NULL_, "any", "5", _LONG_NULL_],
    ] as const;
    for (const [deviation, choice, pips, result] of cases) {
      const dialog = open(deviation);
      // The order in the array matters: the choice and the pips are read before result() confirms
      // the dialog.
      expect([dialog.screen.choice, dialog.screen.pips, dialog.result()]).toEqual([choice, pips, result]);
    }
  });

  test("coming back to a number of pips starts from the owner's, not from the last typed", () => {
    for (const [deviation, pips] of [
      [7, "7"],
      [0, "5"],
      [_LONG_NULL_, "5"],
    ] as const) {
      const { screen } = open(deviation);
      screen.choose("atMost");
      // Must be forgotten on the way through the other choices: a dialog opened with 7 is back at
      // "7", and one opened with 0 at the default "5".
      screen.type("12");
      screen.choose("none");
      screen.choose("any");
      screen.choose("atMost");
      expect(screen.pips).toBe(pips);
    }
  });

  test("steps stay at 1 or above", () => {
    const { screen } = open(1);
    screen.step(-1);
    expect(screen.pips).toBe("1");
  });

  test("an empty field is refused, and a step fills it", () => {
    const { screen, result } = open(3);
    screen.type("");
    expect(result()).toBeUndefined();
    // The refusal opens a dialog of its own. It is dismissed below because the list of open
    // dialogs is shared and would keep it.
    expect(openDialogs()).toHaveLength(1);
    dismissTopDialog();
    screen.step(1);
    expect(result()).toBe(1);
  });
});

test("keys move through a menu past its headings and disabled rows, letters to the next name", () => {
  const items: MenuItem[] = [
    { label: "EURUSD", title: true, disabled: true },
    { label: "Chart" },
    { label: "Close", disabled: true },
    { label: "Deal" },
    { label: "Change" },
  ];
  // Row, key and expected row; -1 means that no row is chosen yet. Down from 1 passes the disabled
  // row 2 and reaches 3, and down from 4 wraps past the heading to 1. The letter "c" on Chart
  // looks beyond it, skips Close and finds Change. Keys that the menu does not use give undefined.
  const cases = [
    [-1, "ArrowDown", 1],
    [1, "ArrowDown", 3],
    [4, "ArrowDown", 1],
    [1, "ArrowUp", 4],
    [3, "Home", 1],
    [1, "End", 4],
    [1, "c", 4],
    [4, "C", 1],
    [1, "z", undefined],
    [1, " ", undefined],
    [1, "Tab", undefined],
  ] as const;
  for (const [from, key, row] of cases) expect(nextRow(items, from, key), `${key} from ${from}`).toBe(row);
});

test("the reconnect banner hides three seconds after its first start, also when it was folded or started again", () => {
  vi.useFakeTimers();
  const hidden = vi.fn();
  const banner = new ToolViewComponent({ onToolActivationEvent: hidden });
  banner.showToolView();
  vi.advanceTimersByTime(1000);
  // Folding is not hiding: the owner is not told, and the time runs on.
  banner.fold();
  expect(hidden).not.toHaveBeenCalled();
  banner.showToolView();
  expect(banner.folded).toBe(false);
  // 1000 and 1999 make 2999 ms since the first start, so the banner still stands. The next
  // millisecond hides it; had the second start begun the time anew, it would stay until 4000.
  vi.advanceTimersByTime(1999);
  expect(banner.toolActive).toBe(true);
  vi.advanceTimersByTime(1);
  expect(banner.toolActive).toBe(false);
  expect(hidden).toHaveBeenCalledTimes(1);
  vi.useRealTimers();
});
