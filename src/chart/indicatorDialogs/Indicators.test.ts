/*
 * Tests the indicator list, its two stored orders and the catalogue search. TestHost stands for
 * the chart page and records in `asked` what the screen asks of it. The list tests fill a host
 * with chartOf, open a screen on it and compare row ids, stored texts or recorded calls. Stored
 * orders outlive a screen, so a second one on the same host shows what the first has saved.
 */
import { expect, it } from "vitest";
import { TChartType } from "#/chart/enums";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { platform, setPlatform } from "#/platform";
import { buildItems } from "./catalogue";
import { Indicators } from "./Indicators";
import type { OrderedList } from "./OrderedList";
import { TestHost } from "./testHost";

const { eMovingAverage, eRSI } = TChartType;
const ids = (list: OrderedList) => list.rows.map(({ id }) => id);

/**
 * Calls can be nested to mix kinds: the inner one runs first, so its indicators come first in the
 * chart.
 */
function chartOf(kind: TChartType, given: number[], host = new TestHost()): TestHost {
  for (const id of given) host.add(kind, id);
  return host;
}

/**
 * Waits for the stored orders; before that the rows are empty and saving does nothing.
 */
async function open(host: TestHost): Promise<Indicators> {
  const screen = new Indicators({ chartView: host.chartView, cancel: () => host.asked.push(["cancel"]) });
  await screen.shown();
  return screen;
}

/**
 * "none" tells a key that was never written from one that holds an empty order.
 */
const stored = (host: TestHost) =>
  Promise.all(
    ["INDICATORS_ORDER", "FRAME_INDICATORS_ORDER"].map((key) => getSettingValue(host.section, key, "none")),
  );

// An empty order falls back to ascending ids. Of ";3;;x;9;1;" the blanks and x are dropped and 9
// has no model, so 3 and 1 lead and the unlisted 4 and 2 follow in chart order. In "1;3;1" the
// last 1 counts, which puts 3 first.
it.each([
  ["", [1, 2, 3, 4]],
  ["3;1;2;4", [3, 1, 2, 4]],
  [";3;;x;9;1;", [3, 1, 4, 2]],
  ["1;3;1", [3, 1, 4, 2]],
])("with the stored order %j shows %j", async (order, shown) => {
  const host = chartOf(eMovingAverage, [4, 2, 3, 1]);
  await setSettingValue(host.section, "INDICATORS_ORDER", order);
  expect(ids((await open(host)).overPrices)).toEqual(shown);
});

it("keeps a dragged order of either list without the back arrow", async () => {
  const host = chartOf(eRSI, [3, 4, 5], chartOf(eMovingAverage, [1, 2]));
  const screen = await open(host);
  screen.onDragEnd(screen.overPrices.rows.reverse());
  screen.onFrameDragEnd(screen.inPanes.rows.reverse());
  screen.editIndicator(screen.inPanes.rows[0]);
  expect(host.asked).toEqual([
    ["sortIndicators", [2, 1]],
    ["sortIndicatorsFrames", [5, 4, 3]],
    ["addIndicator", eRSI, host.models[4]],
  ]);
  expect(await stored(host)).toEqual(["2;1", "5;4;3"]);
  expect(ids((await open(host)).inPanes)).toEqual([5, 4, 3]);
});

// The drag stores 3;2;1 and the deletion 2;1. Without that second save the new 3 would take the
// old first place.
it("puts a new one last, also when it has the id of a deleted one", async () => {
  const host = chartOf(eRSI, [1, 2, 3]);
  const screen = await open(host);
  screen.onFrameDragEnd(screen.inPanes.rows.reverse());
  screen.deleteIndicator(screen.inPanes.rows[0]);
  host.add(eRSI, 3);
  expect(ids((await open(host)).inPanes)).toEqual([2, 1, 3]);
});

// The first screen is never shown, so its orders are unread and must not overwrite the store. The
// second has nothing over the prices, hence the empty text.
it("stores both orders at the back arrow, but none that it has not read yet", async () => {
  const host = chartOf(eRSI, [2, 1]);
  new Indicators({ chartView: host.chartView, cancel() {} }).commit();
  expect(await stored(host)).toEqual(["none", "none"]);
  (await open(host)).commit();
  expect([await stored(host), host.asked]).toEqual([["", "1;2"], [["cancel"]]]);
});

it("tells twins apart", async () => {
  const screen = await open(chartOf(eRSI, [2, 3], chartOf(eMovingAverage, [1])));
  expect([...screen.overPrices.rows, ...screen.inPanes.rows].map((row) => screen.nameOf(row))).toEqual([
    "Moving Average (14)",
    "RSI (14) 1",
    "RSI (14) 2",
  ]);
});

// 14 over the prices and one RSI make 15 in all, yet the pick goes through, because only the first
// list counts here.
it("refuses a pick itself only at 15 indicators over the prices", async () => {
  const host = chartOf(eRSI, [20], chartOf(eMovingAverage, [...Array(14).keys()]));
  const screen = await open(host);
  screen.addIndicator(eRSI);
  host.add(eMovingAverage, 21);
  screen.addIndicator(eRSI);
  expect(host.asked).toEqual([["addIndicator", eRSI]]);
  expect(openDialogs()).toMatchObject([{ text: "Too many indicators" }]);
  dismissTopDialog();
});

// Case is ignored but blanks count, and group headings are not searched.
it.each([
  ["vOl", ["Volumes: On Balance Volume (OBV), Volumes"]],
  [" of ", ["Trends: Moving Average of Oscillator (OsMA)"]],
  ["rsi ", []],
  ["Trends", []],
])("the catalogue finds %j", (filter, found) => {
  const groups = buildItems(filter).map(
    ({ label, members }) => `${label}: ${members.map((one) => one.label).join(", ")}`,
  );
  expect(groups).toEqual(found);
});

it("the catalogue has every kind, on iOS but for the accelerator", () => {
  const kinds = () => buildItems("").map(({ members }) => members.map(({ id }) => id));
  expect(kinds()).toEqual([
    [13, 15, 12, 14, 16, 17],
    [18, 3, 6, 19, 4, 25, 11, 2, 5, 9, 20, 7, 8, 21],
    [10, 1, 22],
    [23, 24, 26, 27],
  ]);
  setPlatform({ ...platform, device: { ...platform.device, os: "ios" } });
  expect(kinds()[0]).toEqual([15, 12, 14, 16, 17]);
});
