/*
 * Pins down what an indicator model tells the view and what it keeps in the settings. A table
 * takes each kind through the parameter text of its defaults and through a round trip to the
 * store; the tests after it cover the stored keys, damaged values, numbers without a model and a
 * change of colour scheme. Whatever is read back goes through `restored`, which gives each reading
 * its own section.
 */
import { describe, expect, it } from "vitest";
import { TChartType } from "#/chart/enums";
import { TestPage } from "#/chart/objects/testPage";
import type { StoredValues } from "#/chart/stored";
import { setSettingValue } from "#/core/settings";
import { IChart } from "./IChart";
import { type FieldName, type IndicatorKind, indicatorKindOf, indicatorKinds } from "./kinds";

const page = new TestPage();
/**
 * Numbers the sections, so that a key left by one test is not found by the next, which would hide
 * the default it expects.
 */
let sections = 0;

/**
 * Writes the texts as they are, without a model in between, so a test can store damaged ones. Each
 * write is awaited before the model is loaded. The result is undefined where chart_type names no
 * model.
 */
async function restored(values: StoredValues): Promise<IChart | undefined> {
  const section = `Indicator_${sections++}`;
  for (const [key, text] of Object.entries(values)) await setSettingValue(section, key, text);
  return IChart.load(section, page);
}

/** In place of its id, the number of the scheme's colour shows in the blue part. */
const numbered = { getDefaultColor: (id: number) => `rgb(0,0,${id - 39})` };
/**
 * Shortens a record to one line in the order of its members, so a comparison also fixes that
 * order. A member whose name begins with "color" is cut to its lowest byte, the blue part: id 45
 * becomes rgb(0,0,6) through `numbered` and shows as #6.
 */
const brief = (members: object) =>
  Object.entries(members)
    .map(([name, value]) => `${name} ${name.startsWith("color") ? `#${value & 255}` : value}`)
    .join(", ");

/**
 * Expected of both kind 15 and kind 16, which share one record of data fields. The last two
 * numbers are the typical price and the smoothed method.
 */
const jaws = "offsetBA 8, offsetRA 5, offsetGA 3, periodBA 13, periodRA 8, periodGA 5, calcType 5, maType 4";

// biome-ignore format: a table
const texts: [type: number, ownPane: boolean, name: string, view: string, data: string][] = [
  [1, false, "Moving Average (14)", "color #6, style 0, width 1", "period 14, offset 0, method 1, applyTo 0"],
  [2, true, "MACD (12, 26, 14)", "colorMain #12, styleMain 0, widthMain 1, colorSignal #2, styleSignal 0, widthSignal 1, drawType 2", "offset 0, calcType 0, maTypeMain 2, periodQuick 12, periodSlow 26, maTypeSignal 1, periodSignal 14"],
  [3, false, "Bollinger Bands (20, 2.000)", "color #7, style 0, width 1", "period 20, offset 0, fluctuation 2, maType 1, calcType 0"],
  [4, false, "Envelopes (21, 0.3)", "colorMA #1, colorUpper #1, colorLower #1, style 0, width 1", "period 21, offset 0, deviation 0.3, maType 1, calcType 0"],
  [5, true, "Momentum (14)", "color #2, style 0, width 1", "offset 0, period 14, calcType 0"],
  [6, true, "CCI (14)", "color #2, style 0, width 1", "offset 0, period 14, calcType 5, maType 1"],
  [7, true, "RSI (14)", "color #2, style 0, width 1", "offset 0, period 14, calcType 0"],
  [8, true, "Stochastic (3, 5, 3)", "styleQuick 0, styleSlow 1, colorQuick #12, colorSlow #2, widthQuick 1, widthSlow 1", "offset 0, maType 1, periodQuick 5, periodSlow 3, periodBase 3"],
  [9, false, "Parabolic (0.02, 2.00, 0.02)", "color #2", "acbeg 0.02, acmax 2, acstep 0.02"],
  [10, true, "ADX (21)", "colorADX #11, styleADX 0, widthADX 2, colorDIp #10, styleDIp 0, widthDIp 1, colorDIm #2, styleDIm 0, widthDIm 1", "period 21, offset 0, maType 1"],
  [11, false, "Ichimoku (9, 26, 52)", "colorTS #2, colorKS #3, colorCS #1, colorHUK #8, colorHDK #9, styleTS 0, styleKS 0, styleCS 0, styleHUK 1, styleHDK 1, widthTS 1, widthKS 1, widthCS 1, widthHUK 1, widthHDK 1", "periodTS 9, periodKS 26, periodSSB 52"],
  [12, true, "Awesome Oscillator (AO)", "colorUp #1, colorDn #2", "offset 0, maType 1"],
  [13, true, "Accelerator/Decelerator Oscillator (AC)", "colorUp #1, colorDn #2", "offset 0, maType 1"],
  [14, false, "Fractals (5)", "colorBuy #1, colorSell #2", "type 5"],
  [15, false, "Alligator (13, 8, 5)", "colorBA #3, widthBA 1, styleBA 0, colorRA #2, widthRA 1, styleRA 0, colorGA #1, widthGA 1, styleGA 0", jaws],
  [16, true, "Gator Oscillator (GO)(13, 8, 5)", "colorUp #1, widthUp 1, colorDn #2, widthDn 1", jaws],
  [17, true, "Market Facilitation Index (BW MFI)", "colorUpVolUp #1, colorDnVolDn #2, colorUpVolDn #4, colorDnVolUp #5, widthUpVolUp 1, widthDnVolDn 1, widthUpVolDn 1, widthDnVolUp 1", ""],
  [18, true, "Average True Range (ATR)(14)", "color #6, style 0, width 1", "offset 0, period 14"],
  [19, true, "DeMarker (DeM)(14)", "color #6, style 0, width 1", "offset 0, period 14"],
  [20, true, "Relative Vigor Index (RVI)(10)", "color #1, style 0, width 1, colorSignal #2, styleSignal 0, widthSignal 1", "period 10"],
  [21, true, "Williams' Percent Range (%R) (14)", "color #6, style 0, width 1", "period 14"],
  [22, true, "Moving Average of Oscillator (OsMA) (12, 26, 14)", "colorMain #12, drawType 2, styleMain 0, widthMain 1", "offset 0, periodQuick 12, periodSlow 26, maTypeMain 2, calcType 0, periodSignal 14"],
  [23, true, "Accumulation/Distribution (A/D) (14)", "colorAD #6, styleAD 0, widthAD 1", "offset 0"],
  [24, true, "Money Flow Index (MFI)(14)", "colorMFI #6, styleMFI 0, widthMFI 1", "period 14"],
  [25, true, "Force Index (FRC)(14)", "color #6, style 0, width 1", "period 14, calcType 0, maType 1"],
  [26, true, "On Balance Volume (OBV)(14)", "colorOBV #6, styleOBV 0, widthOBV 1", "calcType 0"],
  [27, true, "Volumes", "colorUp #1, colorDn #2, widthUp 1, widthDn 1", ""],
];

// One suite runs for each row of the table. A number without a kind would pass the cast as
// undefined and then fail in the constructor.
describe.each(texts)("kind %i", (type, ownPane, name, view, data) => {
  const kind = indicatorKindOf(type) as IndicatorKind;

  it("tells the view of its defaults", () => {
    const model = new IChart(kind, numbered);
    const text = JSON.parse(model.getParams());
    // The name stands last because getParams adds it after the members of the view.
    expect(brief(text.view)).toBe(`${view}, chartName ${name}`);
    // The tag is generated for each model, so it is taken from the model itself. The comma is left
    // out for kinds 17 and 27, whose data has no fields beyond id and tag.
    expect(brief(text.data)).toBe(`id 1, tag ${model.tag}${data && ", "}${data}`);
    expect(model.isHasWindow()).toBe(ownPane);
  });

  it("comes back from the store with every value", async () => {
    const model = new IChart(kind, page);
    model.id = 7;
    // Each field gets a value made from its position, for example rgb(1,2,0), 101 or 2.025, so two
    // fields that were swapped or stored under one key would come back different.
    Object.entries(model.fields).forEach(([field, { type }], k) => {
      model.set(field as FieldName, { color: `rgb(1,2,${k})`, int: 100 + k, real: k + 0.025 }[type]);
    });
    // Were no model restored, the left side would be undefined and the comparison would fail with
    // both values shown instead of a type error.
    expect((await restored(model.saveStates()))?.getParams()).toBe(model.getParams());
  });
});

it.each([
  [indicatorKinds.MovingAverage, "period offset maType calcType color style width"],
  [indicatorKinds.BollingerBands, "period offset maType calcType fluct color style width"],
  [indicatorKinds.Fractals, "type colorBuy colorSell"],
  [indicatorKinds.OBV, "calcType obvColor obvStyle obvWidth"],
  [
    indicatorKinds.OsMA,
    "periodQuick periodSlow periodSignal offset drawType maTypeMain maTypeSignal calcType colorMain colorSignal styleMain styleSignal widthMain widthSignal",
  ],
])("stores under keys that are not the members of the text: %#", (kind, keys) => {
  // Both lists are sorted, since which keys are stored matters here and their order does not. The
  // first three stand beside the fields for every kind.
  expect(Object.keys(new IChart(kind, page).saveStates()).sort()).toEqual(
    `chart_type id tag ${keys}`.split(" ").sort(),
  );
});

it("takes the default for whatever is damaged, and keeps the rest", async () => {
  // Each text tries another case: no number, an empty tag, 400 digits, a real beyond the range of
  // a double and a colour part above 255. The offset -3 and the method 7 are whole numbers and are
  // to survive, so no range is imposed on either.
  const model = await restored({
    chart_type: String(TChartType.eBollinger),
    id: "x",
    tag: "",
    period: "9".repeat(400),
    offset: "-3",
    fluct: "1e999",
    maType: "7",
    color: "rgb(300,0,0)",
  });
  // Keys not named here are left unchecked. The empty tag gives way to a generated one, of which
  // only the pattern can be known.
  expect(model?.saveStates()).toMatchObject({
    id: "1",
    tag: expect.stringMatching(/^[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{3}-[0-9a-f]{4}$/),
    period: "20",
    offset: "-3",
    fluct: "2",
    maType: "7",
    color: "rgb(128,64,64)",
  });
});

// 0 is also what load falls back to, which is where the word "RSI" ends up; 28 comes right after
// the last number of the table.
it.each(["0", "28", "38", "-1", "RSI"])("makes no model of the stored kind %s", async (chart_type) => {
  expect(await restored({ chart_type })).toBeUndefined();
});

it("gives up only its colours for another scheme", () => {
  const scheme = new TestPage(5);
  const model = new IChart(indicatorKinds.OsMA, scheme);
  model.set("colorMain", "rgb(1,2,3)");
  model.set("widthMain", 3);
  scheme.scheme = 3;
  // The model holds copies of the scheme's colours, so the new scheme number has no effect before
  // this call. It replaces even the colour set by hand, leaves the width at 3, and leaves
  // colorSignal empty because that field of OsMA has no id in the scheme.
  model.resetColors();
  expect(model.saveStates()).toMatchObject({
    colorMain: "rgb(128,128,128)",
    widthMain: "3",
    colorSignal: "",
  });
});
