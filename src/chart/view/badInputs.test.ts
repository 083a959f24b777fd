/*
 * Feeds damaged settings, extreme numbers and random gestures to a whole chart and checks that it
 * neither throws, nor loses its finite numbers, nor draws or computes far too much. Each case
 * builds its inputs from seeded dice, draws once, carries out 150 deeds picked from gestures,
 * commands, timers and drawings, and then looks at the axis and the panes. Painting goes to a fake
 * canvas context, whose counter is shared by the cases and therefore set back in each.
 */
import { afterAll, beforeAll, expect, it, vi } from "vitest";
import { CTTime } from "#/core/time";
import type { ChartCommands } from "./commands";
import type { ChartInputs, IndicatorEntry } from "./inputs";
import { Brush } from "./paint/Brush";
import { legendOf } from "./paint/legend";
import { paintPane } from "./paint/panes";
import { paintPriceMargin } from "./paint/priceMargin";
import { paintTimeMargin } from "./paint/timeMargin";
import { paintTools } from "./paint/tools";
import { chartInputs } from "./testing/inputs";
import { dice, makeBars } from "./testing/market";
import { indicatorText, indicatorTypes, type ObjectType, objects, objectText } from "./testing/settings";
import { TestChart } from "./testing/testChart";

let strokes = 0;

/** Takes whatever is drawn and counts it; like a real one it refuses a gradient without a place. */
const context = new Proxy({ canvas: { width: 900, height: 1600 } } as Record<string, unknown>, {
  // Just reading is trapped: what a painter assigns, such as a fill style, lands on the target and
  // is read back from there. A name that is not found becomes a method that raises the count.
  get(target, name: string) {
    if (name in target) return target[name];
    return (...values: unknown[]) => {
      strokes++;
      if (name === "measureText") return { width: String(values[0]).length * 12 };
      if (name !== "createLinearGradient") return undefined;
      // A real canvas throws on NaN or Infinity here, so the drawing fails at the same place.
      expect(values.every(Number.isFinite)).toBe(true);
      return { addColorStop() {} };
    };
  },
}) as unknown as CanvasRenderingContext2D;

beforeAll(() => {
  // Long presses wait on these timers, which the test winds forward; `performance` stays real, for
  // gesture times and the time limit use it.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // A canvas made through `document` shares the one context, so its strokes count as well.
  vi.stubGlobal("document", { createElement: () => ({ getContext: () => context }) });
});
afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * The plain numbers are all finite, as JSON would turn NaN and Infinity into null; some lie beyond
 * the signed 32-bit range.
 */
const WILD = [
  0,
  -1,
  1,
  0.5,
  5,
  14,
  700,
  65535,
  2147483646,
  -2147483648,
  4294967295,
  3.0625411194e38,
  1e300,
  true,
  null,
  "",
  "12\u00a0345.6",
  "abc",
  "1:1;;x:2;1e999:1",
  [],
  {},
];

/** The text with some of its members lost or replaced by anything. */
function spoilt(text: string, random: () => number): string {
  if (random() < 0.02) return ["", "null", "7", "{", '{"view":3}'][Math.floor(random() * 5)];
  const params = JSON.parse(text);
  for (const part of [params.view, params.data]) {
    for (const key of Object.keys(part)) {
      // One draw decides: below 0.1 the member goes, from there to 0.3 it is replaced, above that
      // it stays. `tag` is left alone, and `type` can be lost but not altered.
      const chance = random();
      if (chance < 0.1 && key !== "tag") delete part[key];
      else if (chance < 0.3 && key !== "tag" && key !== "type") {
        part[key] = WILD[Math.floor(random() * WILD.length)];
      }
    }
  }
  return JSON.stringify(params);
}

function draw({ state }: TestChart): void {
  const brush = new Brush(context);
  brush.resize(900, 1600, 2.6);
  state.placeTool();
  for (const pane of state.panes) {
    paintPane(brush, state, pane, legendOf(brush, state, pane));
    paintPriceMargin(brush, state, pane);
  }
  paintTimeMargin(brush, state);
  paintTools(brush, state);
}

it.each(Array.from({ length: 40 }, (_, k) => k + 1))("bears any input and any gesture: %i", (seed) => {
  const random = dice(seed * 7919);
  const pick = <T>(values: readonly T[]): T => values[Math.floor(random() * values.length)];
  const wild = () => pick(WILD.filter((value) => typeof value === "number"));
  const count = pick([0, 1, 2, 3, 50, 700]);
  const bars = count > 0 ? makeBars(count, pick([0.00001234, 1.07, 98765.4]), 60, seed) : [];
  const indicator = (operation: number): IndicatorEntry => {
    const chartType = random() < 0.05 ? pick([0, 28, 37, -1]) : pick(indicatorTypes);
    const text = indicatorText(
      chartType in [0] ? 1 : indicatorTypes.includes(chartType) ? chartType : 1,
      5,
      Math.floor(random() * 12),
    );
    return {
      operation,
      chartType,
      params: spoilt(text, random),
      frameParams: pick(["", "{}", '{"data":{"autoscale":false,"scrollheight":-3}}']),
    };
  };
  const object = (operation: number) => {
    const type = Number(pick(Object.keys(objects))) as ObjectType;
    // Without bars the index is 0 and finds nothing, so the time becomes 0.
    const time = () => (random() < 0.7 ? (bars[Math.floor(random() * count)]?.time.get() ?? 0) : wild());
    const anchors = Object.fromEntries(
      [0, 1, 2, 3].flatMap((k) => [
        [`time${k}`, time()],
        [`rate${k}`, pick(["1.07", "", "0", "98765.4"])],
      ]),
    );
    // Nine ids serve all objects, so additions meet ids in use, and updates and deletions often
    // find their object.
    const id = `object ${Math.floor(random() * 9)}`;
    return {
      command: objects[type].command,
      entry: { operation, params: spoilt(objectText(type, 5, id, anchors), random) },
    };
  };
  // Even a chart without bars gets two here; the list that may be empty takes their place in
  // `inputs`.
  const normal = chartInputs({
    bars: count > 0 ? bars : makeBars(2, 1, 60),
    minutes: 60,
    precision: pick([0, 5, 8, -1, 255]),
    scheme: 5,
    orders: 3,
    positions: 2,
  });
  const [prices] = normal.data.candleData.dataSets;
  const inputs: ChartInputs = {
    ...normal,
    data: { candleData: { dataSets: [{ ...prices, values: bars, drawType: pick([0, 1, 2, 7]) }] } },
    addIndicators: Array.from({ length: 8 }, () => indicator(3)),
    graphObjects: Array.from({ length: 8 }, () => object(3).entry),
    frameHeights: Array.from({ length: 5 }, () => ({ initHeight: wild() })),
    chartFrameParams: {
      ...normal.chartFrameParams,
      barWidth: wild(),
      barSpace: wild(),
      chartScrollPos: wild(),
      scrollheight: wild(),
      scrollpos: wild(),
      scalefactor: wild(),
      autoscale: random() < 0.5,
      crosshairMode: pick([0, 1, 2]),
    },
  };

  const started = performance.now();
  strokes = 0;
  const chart = new TestChart(inputs, pick([40, 360, 820]), pick([20, 600, 1100]));
  const { commands, fingers, state } = chart;
  draw(chart);
  const point = () => ({ x: random() * 400 - 20, y: random() * 700 - 20 });
  // Moving is listed twice, so it comes up twice as often. There are three finger ids while
  // `Fingers` holds two, so some touches are refused and some moves and releases belong to no
  // finger. The timers advance by up to 600 milliseconds, enough for a long press at 450.
  const deeds: (() => void)[] = [
    () => fingers.touch(Math.floor(random() * 3), point()),
    () => fingers.move(Math.floor(random() * 3), point(), performance.now()),
    () => fingers.move(Math.floor(random() * 3), point(), performance.now()),
    () => fingers.release(Math.floor(random() * 3), performance.now(), random() < 0.1),
    () => vi.advanceTimersByTime(random() * 600),
    () => commands.onQuote({ bid: pick([1.07, wild()]), ask: wild() }),
    () => {
      // The shift counts from the first bar, so nothing keeps the new bar later than the newest
      // one.
      const date = new CTTime(random() < 0.1 ? undefined : bars[0]?.time);
      date.Shift(Math.floor(random() * 30) * 600);
      const bar = makeBars(1, 1.07, 60)[0];
      commands.onNewBar({
        ...bar,
        highPrice: pick([1.08, wild()]),
        volume: wild(),
        closePriceAsk: wild(),
        date,
      });
    },
    () => commands.addIndicator(indicator(Math.floor(random() * 3))),
    () => {
      const { command, entry } = object(Math.floor(random() * 3));
      (commands[command] as ChartCommands["addTrendLine"])(entry);
    },
    () => commands.setAutoScale(random() < 0.5),
    () => commands.sortIndicatorFrames([3, 1, 2]),
    () => commands.addCrossHair({ show: random() < 0.6, switched: false }),
    () => commands.addMeasure({ show: random() < 0.6, switched: false }),
    () => state.resize(pick([40, 360, 820]), pick([20, 600, 1100])),
    () => commands.scrollToMarket(),
    () => chart.rest(),
    () => draw(chart),
  ];
  for (let k = 0; k < 150; k++) pick(deeds)();
  chart.rest();
  draw(chart);

  const { axis, panes } = state;
  // `y(1)` brings in the conversion from price to height, which could fail although both bounds
  // are finite.
  expect([
    axis.pitch,
    axis.scroll,
    ...panes.flatMap((pane) => [pane.share, pane.low, pane.high, pane.y(1)]),
  ]).toSatisfy((values: number[]) => values.every(Number.isFinite));
  // A painting loop whose length comes from a wild number would show up here or in the time below.
  expect(strokes).toBeLessThan(1e6);
  expect(performance.now() - started).toBeLessThan(2000);
});
