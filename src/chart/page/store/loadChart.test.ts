/*
 * Opens charts from stores filled by hand, many of them damaged, and checks what the loader keeps.
 * Each test describes panes as plain keys, `open` writes them under the section names that the
 * loader reads, and the resulting tab is compared through the view's state, the model's panes or
 * the texts saved back.
 */
import { expect, test } from "vitest";
import { CTTime } from "#/core/time";
import { EURUSD } from "#/trading/testing";
import { LOGIN, sectionOf, TestTab } from "../testing";

const [AVERAGE, MACD, RSI] = [1, 2, 7];
const PACKED_1980 = 10 * 2 ** 26;

type Keys = Record<string, string | number>;

interface StoredPane {
  keys?: Keys;
  objects?: Keys[];
  indicators?: (number | Keys)[];
}

/**
 * `frameCount` can be given apart from the panes, to store a count that does not match them.
 */
function open(panes: StoredPane[], login: Keys = {}, frameCount: number = panes.length) {
  const stored = new Map<string, string>();
  const put = (section: string, keys: Keys) => {
    for (const key in keys) stored.set(`${section}/${key}`, String(keys[key]));
  };
  put(LOGIN, login);
  put(sectionOf(EURUSD, "COMMON"), { frame_count: frameCount });
  for (const [k, { keys, objects = [], indicators = [] }] of panes.entries()) {
    const section = sectionOf(EURUSD, `FRAME_${k}`);
    // `keys` is spread last so that a test can overwrite both counts.
    put(section, { GObjectCount: objects.length, indicatorCount: indicators.length, ...keys });
    for (const [n, object] of objects.entries()) put(`${section}/GObject_${n}`, object);
    for (const [n, one] of indicators.entries()) {
      // A bare number stands for an indicator of that kind, with an id that differs between panes:
      // the second one of pane 1 gets 11.
      put(`${section}/Indicator_${n}`, typeof one === "number" ? { chart_type: one, id: k * 10 + n } : one);
    }
  }
  return TestTab.open(stored);
}

const share = (init_height: number | string) => ({ init_height });

// In the second case RSI stands in the price pane and is given a pane of its own, which leaves
// shares of 0.5625 and 0.25. The last pane then takes 1 - 0.5625 - 0.25 = 0.1875 instead of its
// stored 0.25.
test.each<[string, StoredPane[], number[][]]>([
  [
    "the last pane takes what is left",
    [{ keys: share(0.5) }, { keys: share(0.1), indicators: [RSI] }],
    [[0.5], [0.5, RSI]],
  ],
  [
    "indicators in the wrong panes",
    [
      { keys: share(0.75), indicators: [0, RSI] },
      { keys: share(0.25), indicators: [AVERAGE, MACD] },
    ],
    [
      [0.5625, AVERAGE],
      [0.25, RSI],
      [0.1875, MACD],
    ],
  ],
  [
    "a pane without a known indicator",
    [{ keys: share(0.6) }, { indicators: [30] }, { indicators: [MACD] }],
    [[0.6], [0.4, MACD]],
  ],
  ["no room for the last", [{ keys: share(1) }, { indicators: [RSI] }], [[0.75], [0.25, RSI]]],
  [
    "a share below nothing",
    [{ keys: share(0.5) }, { keys: share(-1), indicators: [RSI] }, { indicators: [MACD] }],
    [[0.6], [0.2, RSI], [0.2, MACD]],
  ],
  ["a share that is no number", [{ keys: share("1e999") }, { indicators: [RSI] }], [[0.3], [0.7, RSI]]],
])("panes: %s", async (_, panes, expected) => {
  const { view, chart } = await open(panes);
  expect(
    view.state.panes.map((pane) => [+pane.share.toFixed(4), ...pane.indicators.map(({ type }) => type)]),
  ).toEqual(expected);
  expect(chart.panes.draw_frames.map((pane) => pane.getTag())).toEqual(
    view.state.panes.map(({ tag }) => tag),
  );
});

test("counts of billions, unknown kinds and old objects leave what can be saved", async () => {
  const old = { point0tm: PACKED_1980, point0v: 1.1 };
  // The 25 old lines are more than the 20 gaps that end a search, yet they have a type and so
  // count as found; the object behind them is still reached.
  const objects = [{ type: 12 }, {}, ...Array(25).fill({ type: 1, ...old }), { type: 3, ...old }];
  const tab = await open([{ keys: { GObjectCount: 4e9, indicatorCount: 4e9 }, objects }], {}, 4e9);
  expect(tab.shown.objects).toMatchObject([{ type: 3 }]);
  expect(tab.stored.get(sectionOf(EURUSD, "FRAME_0/GObjectCount"))).toBe("1");
});

test.each<[string, Keys, Keys]>([
  ["a depth of no bars", { chart_maximum: 0 }, {}],
  ["a depth below nothing", { chart_maximum: -1 }, {}],
  ["a price pane without its count of indicators", {}, { indicatorCount: "" }],
])("%s costs no drawing", async (_, login, keys) => {
  // The depth, 1000 at first, counts in weeks for drawings.
  const time = new CTTime();
  time.GetLocalTTime();
  // One week inside a cut-off of 1000 weeks. A depth of 0 taken literally would put the cut-off at
  // the present and drop the line.
  time.Shift(-999 * 7 * 24 * 60 * 60);
  const line = { type: 1, point0tm: time.get(), point0v: 1.1 };
  const tab = await open([{ keys, objects: [line] }], login);
  expect(tab.shown.objects).toMatchObject([{ type: 1 }]);
});

test("ids and tags that repeat get new ones, and an object belongs to the pane that holds it", async () => {
  const twin = { chart_type: RSI, id: 1, tag: "twin" };
  const line = { type: 3, id: "same", frameTag: "elsewhere" };
  const pane = { indicators: [twin], objects: [line] };
  const { view, shown } = await open([{}, pane, pane]);
  const [, ...below] = view.state.panes;
  expect(below.map(({ indicators }) => indicators[0].id)).toEqual([1, 2]);
  expect(shown.objects.map(({ tag }) => tag)).toEqual(below.map(({ tag }) => tag));
  // Two ids and two tags make four names if none repeats.
  expect(new Set(shown.objects.flatMap(({ id, tag }) => [id, tag])).size).toBe(4);
});

// A stored width of 8.4 is cut to 8, while -3 is refused and leaves the 8.4 that the chart begins
// with.
test.each<[Keys, object]>([
  [{}, { drawType: 0, caption: "EURUSD, M1", axis: { barWidth: 8.4, barSpace: 1.05 } }],
  [{ bar_width: 8.4 }, { axis: { barWidth: 8, barSpace: 1.05 } }],
  [{ bar_width: 21 }, { axis: { barWidth: 21, barSpace: 4.2 } }],
  [{ bar_width: -3 }, { axis: { barWidth: 8.4 } }],
  [{ bar_view: 7 }, { drawType: 1 }],
  [{ chart_interval: 8 }, { caption: "EURUSD, M1" }],
])("the login's %o", async (keys, expected) => {
  expect((await open([], keys)).view.state).toMatchObject(expected);
});
