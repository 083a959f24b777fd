/*
 * Plays finger movements on a chart and checks two things: where the state stands afterwards, and
 * which messages the page has been sent. Tests open a chart, feed steps to its fingers through
 * play under a faked clock, and read the outcome from chart.state and chart.told(). The
 * expectations count on told() giving just what came since its previous call, so helpers call it
 * once to drop the messages of the setup. Where a movement runs on after the finger has left,
 * chart.rest() brings it to its end before the result is read.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { TChartType, TObjType_type } from "#/chart/enums";
import { shapeOf } from "../objects/hit";
import { chartInputs } from "../testing/inputs";
import { makeBars } from "../testing/market";
import { objects, objectText } from "../testing/settings";
import { TestChart } from "../testing/testChart";

// The clock has to be faked before a chart is opened, because play moves time on by hand and reads
// performance.now() for the speed of a finger.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The newest bar comes first. The array is shared by the tests, so open hands each chart a copy.
 */
const bars = makeBars(500, 1.07, 5);

/**
 * With the default scroll the chart stands back in the past; a test that needs it to follow the
 * newest bar passes 0.
 */
function open(scroll = 900) {
  const chart = new TestChart(
    chartInputs({
      bars: [...bars],
      minutes: 5,
      precision: 5,
      scheme: 5,
      scroll,
      indicators: [TChartType.eRSI, TChartType.eMACD],
    }),
  );
  chart.told();
  return chart;
}

/**
 * A lift ignores x and y, yet they must be filled in to reach the wait, as in ["up", 1, 0, 0,
 * 200].
 */
type Step = readonly [what: "down" | "move" | "up", finger: number, x?: number, y?: number, wait?: number];

/** Plays what fingers do, a step every 16 milliseconds unless it waits longer. */
function play({ fingers }: TestChart, steps: readonly Step[]): void {
  for (const [what, finger, x = 0, y = 0, wait = 16] of steps) {
    // The wait passes before the step, so it is the time the finger has rested in its former
    // place: a lift with 900 is a press of 900 milliseconds.
    vi.advanceTimersByTime(wait);
    const now = performance.now();
    if (what === "down") fingers.touch(finger, { x, y });
    else if (what === "move") fingers.move(finger, { x, y }, now);
    else fingers.release(finger, now);
  }
}

describe("the bar under a finger stays there", () => {
  // from holds the places of the checked fingers before the steps and to those of the same fingers
  // at the end. A finger that is lifted on the way is not listed: where the first of two leaves,
  // only the second is followed, from 200 to 220.
  const cases: Record<string, [steps: Step[], from: number[], to: number[]]> = {
    "one finger": [
      [
        ["down", 1, 100, 100],
        ["move", 1, 140, 130],
        ["move", 1, 180, 90],
      ],
      [100],
      [180],
    ],
    "a second one joins": [
      [
        ["down", 1, 100, 100],
        ["move", 1, 130, 100],
        ["down", 2, 230, 120],
        ["move", 2, 280, 120],
        ["move", 1, 90, 100],
      ],
      [100, 200],
      [90, 280],
    ],
    "one of two leaves": [
      [
        ["down", 1, 100, 100],
        ["down", 2, 200, 120],
        ["move", 2, 160, 120],
        ["up", 2],
        ["move", 1, 150, 100],
      ],
      [100],
      [150],
    ],
    "the first of two leaves and comes back": [
      [
        ["down", 1, 100, 100],
        ["down", 2, 200, 120],
        ["up", 1],
        ["move", 2, 220, 120],
        ["down", 3, 60, 120],
        ["move", 3, 40, 120],
      ],
      [200],
      [220],
    ],
    "on the time axis": [
      [
        ["down", 1, 200, 590],
        ["move", 1, 150, 590],
      ],
      [200],
      [150],
    ],
  };
  it.each(Object.entries(cases))("%s", (_, [steps, from, to]) => {
    const chart = open();
    const { axis } = chart.state;
    // Indices are fractions of a bar here, and they are read before the first step, while the axis
    // is still untouched.
    const held = from.map((x) => axis.indexAt(x));
    play(chart, steps);
    expect(to.map((x) => axis.indexAt(x))).toEqual(held.map((index) => expect.closeTo(index, 6)));
  });

  // The finger goes down at 140 and stays there while a quote and a new bar arrive. Only after it
  // is lifted may the axis move to the newest bar.
  it("also when quotes come and a bar opens, which the chart follows afterwards", () => {
    const chart = open(0);
    const { state, commands } = chart;
    commands.setIndent(false);
    const place = state.axis.x(state.axis.last);
    play(chart, [["down", 1, 140, 100]]);
    const held = state.axis.indexAt(140);
    const [newest] = bars;
    // Shift changes the date in place, so it works on a fresh one; otherwise the time of the
    // shared first bar would move for the other tests too. 300 seconds are the five minutes of one
    // bar.
    const date = new (newest.time.constructor as new (time: object) => typeof newest.time)(newest.time);
    date.Shift(300);
    commands.onQuote({ bid: newest.closePrice * 1.01, ask: newest.closePrice * 1.02 });
    commands.onNewBar({ ...newest, closePriceAsk: newest.closePrice, date });
    expect(state.bars.length).toBe(501);
    expect(state.axis.indexAt(140)).toBeCloseTo(held, 6);
    play(chart, [["up", 1]]);
    // Bar 500 is the one just opened, counted from 0, and must stand where bar 499 stood before
    // the touch.
    expect(state.axis.x(500)).toBeCloseTo(place, 6);
  });
});

it("swings on when the finger leaves in motion, and tells the page only when all rests", () => {
  const chart = open();
  play(chart, [
    ["down", 1, 100, 100],
    ["move", 1, 130, 100],
    ["move", 1, 160, 100],
    ["up", 1],
  ]);
  // This is read after the lift, so the 100 expected below come from the swing alone and not from
  // the 60 pixels of the drag.
  const { scroll } = chart.state.axis;
  expect(chart.told()).toEqual([]);
  chart.rest();
  expect(chart.state.axis.scroll).toBeGreaterThan(scroll + 100);
  expect(chart.told().map(({ command }) => command)).toEqual([4]);
});

it("is stopped by a touch, which is no tap", () => {
  const chart = open();
  const tap: Step[] = [
    ["down", 1, 100, 500],
    ["up", 1],
  ];
  // The tap follows the swing without a rest between them, so its touch lands on moving bars. That
  // ends the movement, which is told once, and must not also count as a tap on the pane.
  play(chart, [["down", 1, 100, 100], ["move", 1, 130, 100], ["move", 1, 160, 100], ["up", 1], ...tap]);
  expect(chart.told().map(({ command }) => command)).toEqual([4]);
  // The very same steps on a resting chart are a tap, which shows that the movement made the
  // difference above.
  play(chart, tap);
  expect(chart.told()).toMatchObject([{ command: 2, tag: chart.state.panes[2].tag }]);
});

it("gives way to a border, a scale and a double tap on it", () => {
  const chart = open();
  const { state } = chart;
  const [prices, rsi] = state.panes;
  const border = prices.bottom;
  // The finger lands 8 pixels below the border and still takes it. It then moves 40 down, and the
  // border must move by the same 40 without first jumping to the finger.
  play(chart, [
    ["down", 1, 100, border + 8],
    ["move", 1, 102, border + 48],
    ["up", 1, 0, 0, 200],
  ]);
  expect(prices.bottom).toBeCloseTo(border + 40, 0);
  // The page gets the shares as text with at most six decimals, so the expected ones are rounded
  // alike before they are joined.
  const shares = state.panes.map(({ share }) => Number(share.toFixed(6)));
  expect(chart.told()).toEqual([
    { action: "updateChartState", id: "", command: 0, initHeight: `[${shares.join(",")}]` },
  ]);

  // y grows downwards, so the lower value 30 has the greater y and the difference is positive.
  const height = rsi.y(30) - rsi.y(70);
  play(chart, [
    ["down", 1, 340, rsi.top + 50],
    ["move", 1, 340, rsi.top + 20],
    ["up", 1],
  ]);
  expect(rsi.y(30) - rsi.y(70)).toBeGreaterThan(height * 1.2);
  expect(chart.told()).toMatchObject([{ command: 1, tag: rsi.tag, enabled: false, scrollPos: 50 }]);

  // Two taps a pixel or two apart and 16 milliseconds after each other count as a double tap,
  // which turns back on what the drag of the scale turned off.
  play(chart, [
    ["down", 1, 340, rsi.top + 50],
    ["up", 1],
    ["down", 1, 341, rsi.top + 52],
    ["up", 1],
  ]);
  expect(chart.told()).toMatchObject([{ command: 1, tag: rsi.tag, enabled: true }]);
});

describe("an object", () => {
  function withLine(pane = 0) {
    const chart = open();
    const { state, commands } = chart;
    // The pane must be active before the line is added, since the new object goes there.
    state.active = state.panes[pane];
    commands.addTrendLine({ operation: 0, params: objectText(TObjType_type.eTrendline, 5, "line") });
    const [a, b] = shapeOf(state.objects[0], state.plane(state.active))?.handles ?? [];
    chart.rest();
    chart.told();
    return { chart, state, a, b };
  }

  it("is placed by the view and told with its true anchors", () => {
    const { state, a, b } = withLine();
    const { axis, panes } = state;
    const width = axis.right - axis.left;
    const height = panes[0].bottom - panes[0].top;
    // An anchor sits on a bar, so its x may miss the quarter of the width by up to one bar.
    expect(Math.abs(a.x - axis.left - width / 4)).toBeLessThan(axis.pitch);
    expect(b.y).toBeCloseTo(panes[0].bottom - (3 / 4) * height, 0);
    expect(state.objects[0].tag).toBe("chartFrame");
  });

  it.each(Object.values(objects))("starts with every anchor at its place: $label", ({ type, command }) => {
    const { state, commands } = open();
    const { axis, active, bars } = state;
    commands[command]({ operation: 0, params: objectText(type, 5, "new") });
    const [{ kind, anchors }] = state.objects;
    // Anchors are kept as time and price. They are turned back into parts of the pane, from the
    // left and from the bottom, to be compared with the places that the kind names.
    const places = anchors.map(({ time, price }) => [
      (axis.x(bars.indexAt(time)) - axis.left) / (axis.right - axis.left),
      (active.bottom - active.y(price)) / (active.bottom - active.top),
    ]);
    expect(places).toEqual(kind.places.map((place) => place.map((part) => expect.closeTo(part, 1))));
  });

  it("lets go of the one before it", () => {
    const { chart } = withLine();
    chart.commands.addOval({ operation: 0, params: objectText(TObjType_type.eEllipse, 5, "oval") });
    // The order matters: the page hears that the old object is let go before it hears of the new
    // one.
    expect(chart.told()).toMatchObject([
      { id: "line", selected: false },
      { id: "oval", selected: true },
    ]);
  });

  it("is let go by a tap beside it and taken by one within a finger's width", () => {
    const { chart, a, b } = withLine();
    play(chart, [
      ["down", 1, 20, 200],
      ["up", 1],
    ]);
    expect(chart.told()).toMatchObject([{ action: "graphObjectEvent", id: "line", selected: false }]);
    // 14 pixels to the right and 5 down from the middle of the line is beside it, but near enough
    // to take it.
    play(chart, [
      ["down", 1, (a.x + b.x) / 2 + 14, (a.y + b.y) / 2 + 5],
      ["up", 1],
    ]);
    expect(chart.told()).toMatchObject([{ action: "graphObjectEvent", id: "line", selected: true }]);
  });

  it("follows by a handle as far as the finger moves, also by a little", () => {
    // Among prices it would stick to those of a bar.
    const { chart, state, a, b } = withLine(1);
    // The finger takes the handle 15 pixels beside and 10 above it and ends at 6 above, so the
    // handle must end 4 lower than it began. Were the offset lost, it would jump to the finger.
    play(chart, [
      ["down", 1, b.x + 15, b.y - 10],
      ["move", 1, b.x + 15, b.y - 5, 20],
      ["move", 1, b.x + 15, b.y - 30],
      ["move", 1, b.x + 15, b.y - 6],
      ["up", 1],
    ]);
    const [first, second] = shapeOf(state.objects[0], state.plane(state.active))?.handles ?? [];
    expect(first).toEqual(a);
    expect(second.x).toBe(b.x);
    expect(second.y).toBeCloseTo(b.y + 4, 0);
    expect(chart.told()).toHaveLength(1);
  });

  it.each([
    ["quickly", 16],
    ["slowly", 130],
  ])("stays selected where it was moved by a few pixels %s", (_, wait) => {
    const { chart, state, a, b } = withLine(1);
    const [x, y] = [(a.x + b.x) / 2, (a.y + b.y) / 2];
    // Seven steps of one pixel: at 130 milliseconds each the finger is down for over 900, longer
    // than the long press below needs, yet the line must follow and no long press be told.
    const moves = [1, 2, 3, 4, 5, 6, 7].map((way): Step => ["move", 1, x, y + way, wait]);
    play(chart, [["down", 1, x, y], ...moves, ["up", 1]]);
    expect(shapeOf(state.objects[0], state.plane(state.active))?.handles[0].y).toBeCloseTo(a.y + 7, 0);
    expect(chart.told()).toMatchObject([{ action: "graphObjectEvent", selected: true }]);
  });

  it("keeps its shape when it is an ellipse held by its centre", () => {
    const chart = open();
    const { state, commands } = chart;
    commands.addOval({ operation: 0, params: objectText(TObjType_type.eEllipse, 5, "oval") });
    const handles = () => shapeOf(state.objects[0], state.plane(state.active))?.handles ?? [];
    const before = handles();
    const [{ x, y }] = before;
    // A whole number of bars, so that the anchors' hold on bars takes nothing from the way.
    const way = 6 * state.axis.pitch;
    play(chart, [
      ["down", 1, x, y],
      ["move", 1, x + way, y + 30],
      ["up", 1],
    ]);
    expect(handles()).toEqual(
      before.map((point) => ({ x: expect.closeTo(point.x + way, 3), y: expect.closeTo(point.y + 30, 0) })),
    );
  });

  it("tells a long press, and the finger then does nothing more", () => {
    const { chart, state, a } = withLine();
    const { scroll } = state.axis;
    // Two pixels of trembling do not prevent the long press. It falls within the 500 milliseconds
    // before the last move, so those 80 pixels must neither scroll the chart nor drag the line.
    play(chart, [
      ["down", 1, a.x, a.y],
      ["move", 1, a.x + 2, a.y + 2],
      ["move", 1, a.x + 80, a.y, 500],
      ["up", 1],
    ]);
    expect(chart.told()).toEqual([{ action: "graphObjectLongPressEvent", id: "line" }]);
    expect(state.axis.scroll).toBe(scroll);
  });

  it("keeps quiet under a finger that rests with the crosshair", () => {
    const { chart, a } = withLine();
    chart.commands.addCrossHair({ show: true, switched: false });
    chart.told();
    play(chart, [
      ["down", 1, a.x, a.y],
      ["up", 1, 0, 0, 900],
    ]);
    expect(chart.told()).toEqual([]);
  });

  it("slips from the finger when the page deletes it", () => {
    const { chart, state, b } = withLine();
    play(chart, [
      ["down", 1, b.x, b.y],
      ["move", 1, b.x, b.y - 30],
    ]);
    // The line vanishes while the finger still holds it. The later move and lift must neither fail
    // nor bring it back.
    chart.commands.addTrendLine({ operation: 2, params: '{"data":{"id":"line"}}' });
    play(chart, [
      ["move", 1, b.x, b.y - 60],
      ["up", 1],
    ]);
    expect(state.objects).toEqual([]);
    expect(state.dragged).toBeUndefined();
  });
});

it("leaves the crosshair where it was stepped to", () => {
  const chart = open();
  const { state } = chart;
  chart.commands.addCrossHair({ show: true, switched: false });
  state.placeTool();
  const before = state.crosshairBar ?? 0;
  // Six pixels carry the crosshair to the next bar, and the quick lift after them must not undo
  // this step.
  play(chart, [
    ["down", 1, 50, 300],
    ["move", 1, 56, 300],
    ["up", 1],
  ]);
  expect(state.crosshairBar).toBe(before + 1);
});

it("moves the crosshair with one finger and the bars with two", () => {
  const chart = open();
  const { state, commands } = chart;
  commands.addCrossHair({ show: true, switched: false });
  expect(chart.told()).toMatchObject([{ command: 1, crosshairMode: 1, crosshairModeTag: "chartFrame" }]);
  // The crosshair needs a place before its point can be read; a drag calls this itself when it
  // starts.
  state.placeTool();
  const { scroll } = state.axis;
  const before = state.toolPlace(state.toolPoints[0]);
  // The finger starts anywhere, not at the crosshair, which must move by the same way: three bars
  // to the right and 20 pixels up.
  play(chart, [
    ["down", 1, 50, 300],
    ["move", 1, 50 + 3 * state.axis.pitch, 280],
  ]);
  const after = state.toolPlace(state.toolPoints[0]);
  expect(after.x - before.x).toBeCloseTo(3 * state.axis.pitch, 6);
  expect(after.y - before.y).toBeCloseTo(-20, 6);
  expect(state.axis.scroll).toBe(scroll);
  play(chart, [
    ["down", 2, 150, 280],
    ["move", 2, 200, 280],
  ]);
  expect(state.axis.scroll).not.toBe(scroll);
});
