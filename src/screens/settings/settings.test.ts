/*
 * Tests the settings forms without drawing them: each test makes a screen on a fake desk, calls
 * the methods that the view would call, and looks at the messages, the calls to the root and the
 * desk's log. An empty log means that the form is still open, and "closed" that it has asked to be
 * closed.
 */
import { expect, test, vi } from "vitest";
import { NetState } from "#/connection/Connection";
import { openDialogs, type QuestionDialog } from "#/core/dialogs";
import { ClOperType, TOrdDuration } from "#/core/enums";
import { _LONG_NULL_ } from "#/core/nulls";
import { Desk } from "#/trading/testing";
import { ChangePassword } from "./ChangePasswordView";
import { ChartSettings } from "./ChartSettingsView";
import { TradeSettings } from "./TradeSettings";

/**
 * One mock stands for both apply calls, as no test here commits both forms. It must be in place
 * before a commit.
 */
function setUp() {
  const desk = new Desk();
  const applied = vi.fn();
  const { props } = desk;
  Object.assign(props.root, { applyTradeSettings: applied, applyChartSettings: applied });
  return { desk, props, applied };
}

const empty = (label: string) => `${label}: Required field is empty`;
const bad = (label: string) => `${label} field has bad format. Please correct to continue.`;

// Cases with two faults fix the order of the checks: the trailing-stop distance is reported before
// the empty price step, which comes last in the list.
test.each([
  [{ volume_start: "", tsd_start: "" }, empty("Default volume")],
  [{ volume_start: "0.00" }, bad("Default volume")],
  [{ tsd_start: "1000000000", price_step: "" }, bad("Default trailing-stop distance")],
  [{ stoploss_distance: "0", takeprofit_distance: "" }, bad("DEFAULTS FOR STOP LOSS")],
  [{ takeprofit_distance: "", volume_step: "" }, empty("DEFAULTS FOR TAKE PROFIT")],
  [{ volume_step: "0.50" }, bad("Volume spin step")],
  [{ price_step: "2147483647" }, bad("Price spin step")],
])("the trade form with %o names its first fault and keeps what was typed", async (typed, message) => {
  const { desk, props, applied } = setUp();
  const form = new TradeSettings(props);
  form.change(typed);
  await form.commit();
  // Nothing was applied and the form did not close.
  expect([desk.message, desk.log, applied.mock.calls]).toEqual([message, [], []]);
  expect(form.values).toMatchObject(typed);
});

test("the trade form applies the numbers that it shows", async () => {
  const { desk, props, applied } = setUp();
  // Set before the form is made, since it copies the kernel's values in its constructor.
  Object.assign(desk.kernel, { duration: _LONG_NULL_, volume_step: 500 });
  const form = new TradeSettings(props);
  form.change({ volume_step: "" });
  // An empty step is no number, so the saved 500 counts.
  expect(form.volumeStep).toBe(500);
  form.change({ volume_step: "1.50", volume_start: "12.55", tsd_start: "40" });
  form.deviation.number = "";
  await form.commit();
  expect(desk.message).toBe(empty("Default deviation"));

  // More than a signed 32-bit number can hold.
  form.deviation.set(3_000_000_000);
  await form.commit();
  expect(desk.message).toMatch(/^Default deviation .*bad format/);

  // The null value is a legal deviation and is passed on as it is.
  form.deviation.set(_LONG_NULL_);
  await form.commit();
  // Exactly once, so the two refused commits applied nothing. The duration was null in the kernel
  // and comes out as GTC.
  expect(applied).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      volume_start: 12.55,
      volume_step: 1.5,
      tsd_start: 40,
      deviation: _LONG_NULL_,
      duration: TOrdDuration.odGTC,
    }),
  );
  expect(desk.log).toEqual(["closed"]);
});

// The depth is applied with either answer; only the other two arguments depend on it.
test.each([
  ["answerYes", [2000, "White", 1]],
  ["answerNo", [2000, "Dark blue", 5]],
] as const)("another colour scheme is asked about: %s", async (answer, expected) => {
  const { desk, props, applied } = setUp();
  const form = new ChartSettings(props);
  form.change({ scheme: 1, depth: 2000, perInstrument: true });
  await form.commit();
  // Before the answer nothing has changed, not even the flag in the kernel.
  expect([applied.mock.calls, desk.kernel.chart_interval_per_cur]).toEqual([[], false]);
  (openDialogs()[0] as QuestionDialog)[answer]();
  expect([applied.mock.calls, desk.kernel.chart_interval_per_cur]).toEqual([[expected], true]);
});

test("a lost line closes the chart form together with its question", async () => {
  const { desk, props, applied } = setUp();
  const form = new ChartSettings(props);
  form.shown();
  form.change({ scheme: 1 });
  await form.commit();
  // False, because the form closes but leaves the event to other listeners.
  expect(desk.raise(ClOperType.eDisconnected)).toBe(false);
  // The desk only logs the wish to close, so the removal, which takes the question away, is done
  // by hand.
  form.removed();
  expect([desk.log, openDialogs(), applied.mock.calls]).toEqual([["closed"], [], []]);
});

test("a password dialog stays until its request has gone out, and sends it once", () => {
  const { desk, props } = setUp();
  const dialog = new ChangePassword({ ...props, kind: "phone" });
  dialog.commit();
  expect(desk.message).toMatch(/^Phone password required/);

  dialog.type(" 1111");
  // With the connection closed the request cannot go out: there is an error and the dialog stays.
  desk.kernel.state = NetState.stClosed;
  dialog.commit();
  expect([desk.message, desk.log]).toEqual(["Change phone password error", []]);

  desk.kernel.state = NetState.stLogged;
  dialog.commit();
  // The second commit must add nothing to what was sent.
  dialog.commit();
  // The leading space is part of the password and is kept.
  expect([desk.sent, desk.log]).toMatchObject([[{ cmd: 8, text: " 1111" }], ["closed"]]);
});
