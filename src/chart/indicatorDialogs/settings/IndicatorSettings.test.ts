/*
 * Tests the settings dialog for the kinds in indicatorKinds: rows, first values, refusals, and
 * what one approved dialog hands to the next. A dialog is opened on a TestHost, its form is filled
 * and approved, and the result is read from host.models or from the settings. Dialogs on the same
 * host share their last-used values, while a new TestHost starts from the defaults.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import type { Form } from "#/chart/dialogs/form/Form";
import { isTyped, type TypedRow } from "#/chart/dialogs/form/rows";
import { TChartType } from "#/chart/enums";
import type { IChart } from "#/chart/indicators/IChart";
import { indicatorKinds } from "#/chart/indicators/kinds";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { loadString, setI18nConfig } from "#/core/strings";
import { TestHost } from "../testHost";
import { rowsOf, settingsDialogOf } from "./descriptions";
import { IndicatorSettings } from "./IndicatorSettings";

/**
 * A timer fires after the pending promise callbacks. The wait is needed because shown() does not
 * hand out the promise of its loading.
 */
const settled = () => new Promise((done) => setTimeout(done));

/**
 * Returns before the last-used values have arrived, for tests that act in between. No view mounts
 * the screen here, so shown() is called by hand.
 */
function opening(host: TestHost, kind: TChartType, indicator?: IChart, cancel = () => {}): Form {
  const dialog = new IndicatorSettings({ chartView: host.chartView, kind, indicator, cancel });
  dialog.shown();
  return dialog.form;
}

async function open(...given: Parameters<typeof opening>): Promise<Form> {
  const form = opening(...given);
  await settled();
  return form;
}

/**
 * Enters text by form.type, as typing does, unlike form.set. It searches the data rows only, and
 * the cast holds only if the fields named are typed ones.
 */
function type(form: Form, texts: Record<string, string>): void {
  for (const [field, text] of Object.entries(texts)) {
    form.type(form.owner.description.data.find((row) => row.field === field) as TypedRow, text);
  }
}

/**
 * The text of the first open dialog; undefined when none is open.
 */
const message = () => openDialogs().map((dialog) => ("text" in dialog ? dialog.text : ""))[0];

// A refusal leaves its message open, and the next test would take it for its own.
afterEach(() => dismissTopDialog());

// Runs once for each registered kind, so a newly registered one is tested without more code.
describe.each(Object.entries(indicatorKinds))("%s", (_, kind) => {
  const rows = rowsOf(settingsDialogOf(kind.type));

  it("has a row with a label for every field that the view is told", () => {
    // Sorted on both sides, because rows may stand in another order than the fields. A label or
    // title counts as missing if its string is empty.
    expect(rows.map(({ field }) => field).sort()).toEqual(Object.keys({ ...kind.view, ...kind.data }).sort());
    const keys = [settingsDialogOf(kind.type).title, ...rows.map(({ label }) => label)];
    expect(keys.filter((key) => loadString(key) === "")).toEqual([]);
  });

  it("applies every row, and offers the next one the same", async () => {
    const host = new TestHost();
    const form = await open(host, kind.type);
    // Each row gets a value of its own, such as rgb(1,2,0) or 31, so that mixed-up fields would
    // show. Typed rows take it as text, yet the model must end up with the number.
    const wanted = rows.map((row, k) => {
      const value = row.kind === "color" ? `rgb(1,2,${k})` : 30 + k;
      form.set(row.field, isTyped(row) ? String(value) : value);
      return value;
    });
    form.approve();
    expect(rows.map(({ field }) => host.models[0].get(field))).toEqual(wanted);

    // The Alligator's line styles are not remembered: the next dialog shows 0 again, whatever was
    // approved.
    const solid = kind.type === TChartType.eAlligator ? { styleBA: 0, styleRA: 0, styleGA: 0 } : {};
    expect((await open(host, kind.type)).values).toEqual({ ...form.values, ...solid });
    expect((await open(new TestHost(), kind.type)).values[rows[0].field]).not.toBe(
      form.values[rows[0].field],
    );
  });
});

// The values are joined in row order, so this fixes the order of the rows too. For Bollinger they
// are period 20, offset 0, fluct 2.000, maType 1, calcType 0, then colour, style and width.
it.each([
  [TChartType.eMACD, "0 12 26 2 0 9 1 rgb(192,192,192) 2 0 1 rgb(232,86,65) 0 1"],
  [TChartType.eOsMA, "0 12 26 2 0 9 rgb(192,192,192) 2 0 1"],
  [TChartType.eBollinger, "20 0 2.000 1 0 rgb(128,64,64) 0 1"],
  [TChartType.eEnvelopes, "21 0 0.3 1 0 rgb(0,209,126) rgb(0,209,126) rgb(0,209,126) 0 1"],
  [TChartType.eParabolic, "0.02 2.00 0.02 rgb(232,86,65)"],
  [TChartType.eADX, "21 0 1 rgb(0,102,51) 0 1 rgb(232,86,65) 0 1 rgb(128,0,128) 0 2"],
])("a new one of kind %i shows %s", async (kind, shown) => {
  expect(Object.values((await open(new TestHost(), kind)).values).join(" ")).toBe(shown);
});

// The path is the section's ending and the key, with odd blanks that belong to the stored names;
// other spellings would not find what logins have saved. "08" is stored as typed, while 2.12345 is
// cut to 2.123. In the JSON form typed values are texts and choices are numbers.
it.each([
  [TChartType.eATR, { period: "08" }, "Average_True_Range /period", "08"],
  [TChartType.ePercentRange, {}, "Williams Percent Range/width", "1"],
  [TChartType.eFractals, {}, "Fractals_View/colorSell", "rgb(232,86,65)"],
  [
    TChartType.eBollinger,
    { fluct: "2.12345" },
    "Bollinger_Bands/data",
    '{"period":"20","offset":"0","fluct":"2.123","maType":1,"calcType":0,"color":"rgb(128,64,64)","style":0,"width":1}',
  ],
])("kind %i with %j stores %s", async (kind, texts, path, stored) => {
  const host = new TestHost();
  const form = await open(host, kind);
  type(form, texts);
  form.approve();
  const [word, key] = path.split("/");
  expect(await getSettingValue(`${host.section}_${word}`, key, "")).toBe(stored);
});

it("a new one takes the defaults of the present colour scheme, and the colours that were chosen", async () => {
  const host = new TestHost();
  const { kernel } = host.root;
  // Returns the colours seen on opening. The chosen ones are set afterwards, so they can only show
  // in the next call.
  const add = async (scheme: number, chosen: Record<string, string> = {}) => {
    kernel.chart_scheme_index = scheme;
    const form = await open(host, TChartType.eADX);
    const { adxColor, diplusColor, diminusColor } = form.values;
    for (const [field, color] of Object.entries(chosen)) form.set(field, color);
    form.approve();
    return [adxColor, diplusColor, diminusColor].join(" ");
  };
  expect(await add(5)).toBe("rgb(128,0,128) rgb(0,102,51) rgb(232,86,65)");
  // Green's default of +DI, and the default of -DI in every scheme but the one in which it is chosen.
  expect(await add(4)).toBe("rgb(128,0,128) rgb(202,255,14) rgb(255,0,0)");
  // Red is not the default of scheme 5, so it counts as chosen there, and the next call still
  // shows it. The other two colours were stored as well but dropped as defaults.
  expect(await add(5, { diminusColor: "rgb(255,0,0)" })).toBe("rgb(128,0,128) rgb(0,102,51) rgb(232,86,65)");
  expect(await add(5)).toBe("rgb(128,0,128) rgb(0,102,51) rgb(255,0,0)");
});

// With no scheme noted, a colour that is the default in any scheme counts as not chosen. Black is
// dropped for that reason, and the default of scheme 2 is shown.
it("black from before the scheme was noted gives way on a black chart", async () => {
  const host = new TestHost();
  host.root.kernel.chart_scheme_index = 2;
  await setSettingValue(`${host.section}_On_Balance_Volume`, "obvColor", "rgb(0,0,0)");
  expect((await open(host, TChartType.eOBV)).values.obvColor).toBe("rgb(255,255,255)");
});

it("shows an edited one as it is, and a new colour changes nothing else", async () => {
  const host = new TestHost();
  await setSettingValue(`${host.section}_Parabolic_View`, "acmax", "7");
  const model = host.add(TChartType.eParabolic);
  model.set("acbeg", 0.001);
  model.set("acstep", 0.025);
  const before = model.saveStates();
  const form = await open(host, TChartType.eParabolic, model);
  expect(form.values).toMatchObject({ acbeg: "0.001", acmax: "2.00", acstep: "0.025" });
  form.set("color", "rgb(1,2,3)");
  form.approve();
  expect(host.models.map((one) => one.saveStates())).toEqual([{ ...before, color: "rgb(1,2,3)" }]);

  // A new MACD opens with a signal period of 9; one on the chart shows the 14 it holds.
  const macd = host.add(TChartType.eMACD);
  expect((await open(host, TChartType.eMACD, macd)).values.periodSignal).toBe("14");
});

// With several bad fields only one is reported, and not by row order: MACD names the signal period
// before the offset, and the offset before the quick period.
it.each([
  [TChartType.eMACD, { offset: "", periodQuick: "", periodSignal: "" }, "Signal period required"],
  [TChartType.eMACD, { offset: "", periodQuick: "" }, "Offset required"],
  [TChartType.eOsMA, { periodSlow: "" }, "Main slow period required"],
  [TChartType.eStochastic, { periodBase: "", periodSlow: "" }, "Period base required"],
  [TChartType.eRSI, { period: "2147483647", offset: "-" }, "Period field has bad format"],
  [TChartType.eRSI, { offset: "1.5" }, "Offset field has bad format"],
  [TChartType.eBollinger, { fluct: "0.0004" }, "Fluctuation field has bad format"],
  [TChartType.eEnvelopes, { deviation: "1000000" }, "Deviation field has bad format"],
])("kind %i refuses %j and changes nothing", async (kind, texts, refusal) => {
  const host = new TestHost();
  const cancel = vi.fn();
  const form = await open(host, kind, undefined, cancel);
  const defaults = form.values;
  type(form, texts);
  form.approve();
  expect(message()).toMatch(new RegExp(`^${refusal}`));
  expect([host.models, cancel.mock.calls]).toEqual([[], []]);
  // Values are stored on commit only, so a refused dialog leaves nothing for the next one.
  expect((await open(host, kind)).values).toEqual(defaults);
});

// The period typed as 0 stands against the stored 21, while the untouched offset takes the stored
// -3. The second approval must not add a second model.
it("adds one indicator for two taps, and keeps what was typed before the last-used values came", async () => {
  const host = new TestHost();
  await setSettingValue(`${host.section}_RSI`, "period", "21");
  await setSettingValue(`${host.section}_RSI`, "offset", "-3");
  const form = opening(host, TChartType.eRSI);
  type(form, { period: "0" });
  await settled();
  form.approve();
  form.approve();
  expect(host.models.map((model) => [model.get("period"), model.get("offset")])).toEqual([[0, -3]]);
});

// Each field is judged alone, so a sound width survives four damaged neighbours. In JSON the type
// counts too: period 5 should be a text and width "3" a number, so both are dropped. Broken JSON
// and a bare null give the defaults.
it.each([
  [
    TChartType.eRSI,
    "RSI",
    { period: "1.5", offset: "x", calcType: "", color: "red", width: "7" },
    { width: 7 },
  ],
  [
    TChartType.eBollinger,
    "Bollinger_Bands",
    { data: '{"period":5,"fluct":"2.5","width":"3"}' },
    { fluct: "2.5" },
  ],
  [TChartType.eBollinger, "Bollinger_Bands", { data: "{" }, {}],
  [TChartType.eBW_MFI, "Market_Facilitation_Index", { data: "null" }, {}],
])("kind %i takes only what is sound of %s %j", async (kind, word, stored, taken) => {
  const host = new TestHost();
  const defaults = (await open(host, kind)).values;
  for (const [key, text] of Object.entries(stored))
    await setSettingValue(`${host.section}_${word}`, key, text);
  expect((await open(host, kind)).values).toEqual({ ...defaults, ...taken });
});

// Row 3 is the averaging method in both dialogs. Moving the abbreviation leaves the blank that
// followed it at the front, hence the leading blank in MACD's label.
it("moves the abbreviation to the end of MACD's labels in Farsi only", async () => {
  const label = (kind: TChartType) => {
    const row = settingsDialogOf(kind).data[3];
    return (row.adjustLabel ?? String)(loadString(row.label));
  };
  await setI18nConfig({ languageTag: "fa", isRTL: true }, true);
  expect([label(TChartType.eMACD), label(TChartType.eOsMA)]).toEqual([" روش اصلی MA", "MA روش اصلی"]);
  // Back to English, which the other tests' messages rely on.
  await setI18nConfig({ languageTag: "en", isRTL: false }, true);
  expect(label(TChartType.eMACD)).toBe("Main method MA");
});
