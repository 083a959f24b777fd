/*
 * Tests the chart tab as a whole, from menu presses and connection events to what the view shows,
 * what is stored and what is asked of the server. A `TestTab` is driven by hand: `tell` delivers
 * an event, `history` completes a load, and `saved` waits for pending saves. Its `stored` map
 * outlives it, so opening a second tab on the same map plays a restart of the app. Many tests
 * therefore compare a view before and after such a restart, or count the requests in `sent` and
 * the keys in `written`.
 */
import { describe, expect, test } from "vitest";
import { CrosshairMode, TChartType } from "#/chart/enums";
import { objectKinds } from "#/chart/objects/kinds";
import { ClOperType, ePreSubscribe, eSubscribed, eUnSubscribed, TOrdSubtype, TOrdType } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { composeBigID, rateSet_NL } from "#/core/nulls";
import { TBar } from "#/protocol/model/bars";
import { EURUSD, XAUUSD } from "#/trading/testing";
import { LOGIN, sectionOf, TestTab } from "./testing";

const { eMovingAverage, eBollinger, eRSI, eMACD, eATR } = TChartType;

/** A new start of the app, without any farewell of the old one. */
const restarted = async (tab: TestTab, currency = EURUSD) => {
  // Opening the next tab earlier would read a store that still lacks the last changes.
  await tab.saved();
  return TestTab.open(tab.stored, currency);
};

describe("nothing that was drawn is lost", () => {
  test("objects of every kind, indicators and their panes come back after the app was ended", async () => {
    const tab = await TestTab.open();
    tab.add(eMovingAverage, eRSI, eMACD);
    tab.page.menus.setGObject();
    // Nothing is drawn yet, so the menu holds the tools alone. After the first object it would
    // also have the list and the hide row, which draw nothing; hence the labels are taken before
    // the loop.
    const tools = tab.page.menus.menu.items.map(({ label }) => label);
    tab.page.menus.menu.close();
    for (const tool of tools) tab.draw(tool);
    // Makes the second pane below the prices, the MACD one, active in the view itself, so that the
    // last line is drawn there and not among the prices.
    tab.view.state.active = tab.view.state.panes[2];
    tab.view.rest();
    tab.draw("Horizontal Line");

    const { shown } = tab;
    // Eleven types in the order of the menu, then a second 3 for the horizontal line in the lower
    // pane.
    expect(shown.objects.map(({ type }) => type)).toEqual([1, 2, 3, 8, 4, 5, 7, 6, 9, 10, 11, 3]);
    // The price pane has three times the height of a lower one: 0.6 against 0.2 with two of them,
    // and 0.75 for the prices with one, as the next test finds.
    expect(shown.panes.map(([share]) => share)).toEqual([0.6, 0.2, 0.2]);
    const next = await restarted(tab);
    expect(next.shown).toEqual(shown);
    // The active pane is checked on its own; its indicator tells it from the other lower pane.
    expect(next.view.state.active.indicators[0].type).toBe(eMACD);
  });

  test("the stored keys and forms", async () => {
    const tab = await TestTab.open();
    tab.add(eMovingAverage, eRSI);
    tab.draw("Trendline");
    tab.pick("Types", "Line");
    await tab.saved();
    // The id of the instrument appears as 6 in `chart_currency` and padded to six digits in the
    // section of its chart.
    const chart = "LOGIN_anna/CHART_000006";
    // `toMatchObject` lets other keys pass, so this fixes the listed ones and not the full set.
    // `FRAME_0` counts two indicators although one was added to it, and the moving average is at
    // index 1; a reader of these keys must allow for that.
    expect(Object.fromEntries(tab.stored)).toMatchObject({
      "LOGIN_anna/chart_currency": "6",
      "LOGIN_anna/bar_view": "2",
      "LOGIN_anna/bar_width": "8.4",
      "LOGIN_anna/indent_on": "1",
      "LOGIN_anna/show_ask_line": "0",
      "LOGIN_anna/scroll_time": "4294967295",
      [`${chart}/COMMON/frame_count`]: "2",
      [`${chart}/COMMON/chart_scheme`]: "Dark blue",
      [`${chart}/COMMON/currentFrameTag`]: "chartFrame",
      [`${chart}/FRAME_0/isChartFrame`]: "1",
      [`${chart}/FRAME_0/init_height`]: "0.75",
      [`${chart}/FRAME_0/GObjectCount`]: "1",
      [`${chart}/FRAME_0/GObject_0/type`]: "1",
      [`${chart}/FRAME_0/indicatorCount`]: "2",
      [`${chart}/FRAME_0/Indicator_1/chart_type`]: "1",
      [`${chart}/FRAME_1/indicatorCount`]: "1",
      [`${chart}/FRAME_1/Indicator_0/chart_type`]: "7",
    });
  });

  // Each case gives a name, a change, a look at the result and the value expected. The same look
  // serves the running view and the restarted one. In the case of the sorted panes, RSI, MACD and
  // ATR have the ids 1, 2 and 3; sorting by 3 and 1 swaps the outer two and leaves MACD in the
  // middle.
  test.each<[string, (tab: TestTab) => unknown, (tab: TestTab) => unknown, unknown]>([
    ["the grid", (tab) => tab.pick("Show grid"), ({ view }) => view.state.showGrid, false],
    ["the periods", (tab) => tab.pick("Show periods on X axis"), ({ view }) => view.state.showPeriods, false],
    ["the orders", (tab) => tab.pick("Show orders"), ({ view }) => view.state.showOrders, false],
    ["the positions", (tab) => tab.pick("Show positions"), ({ view }) => view.state.showPositions, false],
    ["the ask line", (tab) => tab.pick("Show Ask line"), ({ view }) => view.state.showAskLine, true],
    ["the indent", (tab) => tab.pick("Indent"), ({ view }) => view.state.axis.indent, false],
    ["autoscroll", (tab) => tab.pick("Autoscroll"), ({ view }) => view.state.autoScroll, false],
    ["bars", (tab) => tab.pick("Types", "Bars"), ({ view }) => view.state.drawType, 1],
    [
      "hidden objects",
      (tab) => tab.draw("Hide all graphical objects"),
      ({ view }) => view.state.showObjects,
      false,
    ],
    [
      "a deleted object",
      (tab) => tab.dialogs.deleteGObject(tab.chart.panes.gobjects[0]),
      ({ shown }) => shown.objects,
      [],
    ],
    [
      "the order of the panes, where an unlisted one keeps its place",
      (tab) => tab.dialogs.sortIndicatorsFrames([3, 1]),
      ({ view }) => view.state.panes.slice(1).map(({ indicators }) => indicators[0].type),
      [eATR, eMACD, eRSI],
    ],
    [
      "a deleted pane",
      (tab) => tab.dialogs.deleteIndicator(tab.chart.panes.indicators[0]),
      ({ shown }) => shown.panes.map(([share]) => share),
      [0.6, 0.2, 0.2],
    ],
    [
      "a chart zoomed far out",
      ({ view }) => {
        // Acts on the view and not through a command of the page, so this case tests the way from
        // the view back to the store.
        view.state.axis.zoom(0.3, 0, 0);
        view.rest();
      },
      ({ view }) => view.state.axis.barWidth.toFixed(1),
      "0.3",
    ],
  ])("in the view and the store at once: %s", async (_, change, look, expected) => {
    const tab = await TestTab.open();
    tab.add(eRSI, eMACD, eATR);
    tab.draw("Trendline");
    // The setup is stored first, so the change has to be noticed and saved by itself.
    await tab.saved();
    change(tab);
    // No wait stands between the change and this look: the view has to follow in the same call.
    expect(look(tab)).toEqual(expected);
    expect(look(await restarted(tab))).toEqual(expected);
  });

  test("the order over the prices and an edit are saved while no view is shown", async () => {
    const tab = await TestTab.open();
    tab.add(eMovingAverage, eBollinger, eRSI);
    // Takes the view away but keeps the chart and its dialogs, so the following changes have only
    // the model to work on.
    await tab.tell(ClOperType.eDisconnected);
    await tab.saved();
    tab.dialogs.sortIndicators([2, 1]);
    // The indicators over the prices come first in the list, so index 2 is the RSI whichever way
    // the other two are sorted.
    tab.dialogs.commitIndicator(eRSI, tab.chart.panes.indicators[2], (model) => model.set("period", 21));
    // The caption comes from the model, which has the new period while nothing is drawn.
    expect(tab.dialogs.draw_frames[1].getCaption()).toBe("RSI (21)");
    const { panes } = (await restarted(tab)).view.state;
    expect(panes[0].indicators.map(({ type }) => type)).toEqual([eBollinger, eMovingAverage]);
    expect(panes[1].indicators[0].name).toBe("RSI (21)");
  });

  test("of quick switches the newest wins, and a view that was left changes nothing", async () => {
    const tab = await TestTab.open(undefined, XAUUSD);
    tab.draw("Rectangle");
    const gold = tab.shown;
    await tab.choose(EURUSD);
    tab.add(eRSI);
    tab.draw("Trendline");
    const euro = tab.shown;
    // Keeps hold of the view of the first instrument, to act through it after the page has moved
    // on.
    const left = tab.view;
    tab.sent.length = 0;

    await tab.tell(ClOperType.eSetCurrency, { objectId: XAUUSD });
    // A crosshair, a new pane height and a report from a view that was left: none of them may
    // reach the chart being opened or the stored one of the old instrument.
    left.commands.addCrossHair({ show: true, switched: false });
    left.state.panes[0].share = 0.5;
    left.rest();
    // Lets the first switch get some way into its queued work before the next one overtakes it.
    await new Promise(setImmediate);
    await tab.tell(ClOperType.eSetCurrency, { objectId: EURUSD });
    await tab.choose(XAUUSD);
    // Arrays must match in length too, so the two overtaken switches have asked for no history;
    // the last one alone has.
    expect(tab.sent).toMatchObject([{ curID: XAUUSD }]);
    expect(tab.shown).toEqual(gold);
    // The restart opens EURUSD, whose stored panes must not have the 0.5 that the old view tried
    // to report.
    expect((await restarted(tab)).shown).toEqual(euro);
  });

  test("another user gets his own chart and leaves the first one's alone", async () => {
    const tab = await TestTab.open();
    tab.draw("Trendline");
    const { shown } = tab;
    tab.kernel.login.user = "boris";
    // The settings of the new login are read before the logon is announced, as the page compares
    // logins when that event comes.
    await tab.kernel.loadCommonSettings();
    await tab.tell(ClOperType.eAuthorized);
    await tab.history();
    expect(tab.shown.objects).toEqual([]);
    // The restarted tab logs on as the first user again and finds the drawing in that user's own
    // section.
    expect((await restarted(tab)).shown).toEqual(shown);
  });

  test("saves become one and write only what differs, also the first after a load", async () => {
    const first = await TestTab.open();
    first.add(eRSI, eMovingAverage);
    const tab = await restarted(first);
    // Loading a chart also asks for saves, but what they would write equals what was just read.
    // The filter passes over keys outside the chart sections.
    expect(tab.written.filter((key) => key.includes("/CHART_"))).toEqual([]);
    tab.written.length = 0;
    // The grid is switched twice and ends as it was stored, so of three changes one key is left to
    // write.
    for (const row of ["Show grid", "Show orders", "Show grid"]) tab.pick(row);
    await tab.saved();
    expect(tab.written).toEqual([`${LOGIN}/show_orders`]);
  });
});

describe("timeframes", () => {
  // With one timeframe for all, EURUSD takes over the 240 minutes chosen for gold; with one for
  // each, it returns to its own 60.
  test.each([
    [false, 240],
    [true, 60],
  ])("one for each instrument: %s", async (each, expected) => {
    const tab = await TestTab.open(new Map([[`${LOGIN}/chart_interval_per_cur`, each ? "1" : "0"]]));
    tab.draw("Trendline");
    tab.pick("Timeframes", "H1");
    await tab.history();
    expect(tab.view.state.caption).toBe("EURUSD, H1");
    // The object belongs to the instrument, not to the timeframe, and so outlives the change.
    expect(tab.shown.objects).toHaveLength(1);
    await tab.choose(XAUUSD);
    tab.pick("Timeframes", "H4");
    await tab.history();
    await tab.choose(EURUSD);
    expect(tab.sent.at(-1)).toMatchObject({ curID: EURUSD, interval: expected });
    // Reads the stored settings again, to show that the timeframe was saved and not merely held in
    // memory.
    await tab.kernel.loadCommonSettings();
    expect(tab.kernel.chart_interval).toBe(expected);
  });

  test("the same timeframe or instrument again loads nothing, and no command acts during a load", async () => {
    const tab = await TestTab.open();
    tab.pick("Timeframes", "M1");
    await tab.tell(ClOperType.eSetCurrency, { objectId: EURUSD });
    await tab.saved();
    // The one request is that of the opening: M1 and EURUSD were already chosen, so neither press
    // asked for more.
    expect(tab.sent).toHaveLength(1);

    // M5 starts a load, and the three presses after it come before the bars. D1 and the grid must
    // have no effect, which the last lines confirm.
    tab.pick("Timeframes", "M5");
    tab.pick("Timeframes", "D1");
    tab.pick("Show grid");
    tab.pick("Graphical objects");
    // Seventeen rows are the settings menu, opened again because the objects menu refuses during a
    // load; the tools alone would be eleven.
    expect(tab.page.menus.menu.items).toHaveLength(17);
    await tab.history();
    expect(tab.view.state).toMatchObject({ caption: "EURUSD, M5", showGrid: true });
  });
});

describe("the connection's events", () => {
  test("a tab that arrives late, and before the quotes, still gets its chart", async () => {
    const tab = new TestTab();
    // The tab is shown before the quotes are subscribed. It must wait without a request, then
    // start by itself when the subscription is reported.
    tab.eurusd.subscrState = ePreSubscribe;
    tab.page.shown();
    await tab.saved();
    expect(tab.sent).toEqual([]);
    tab.eurusd.subscrState = eSubscribed;
    await tab.tell(ClOperType.eQuoteSubscribe, { objectId: EURUSD });
    await tab.history();
    expect(tab.view.state.caption).toBe("EURUSD, M1");
  });

  test("a refused history ends the loading, and can be asked for again", async () => {
    const tab = await TestTab.open();
    tab.pick("Timeframes", "H1");
    await tab.tell(ClOperType.eGraphHistory, { objectId: EURUSD, error: 57, extra: EURUSD, text2: "Busy" });
    // A refusal ends the loading, so the chart counts as ready although it has no bars and no
    // view.
    expect(tab.page.readyChart).toBeDefined();
    expect(tab.page.noChart?.text).toContain("Busy");
    // There is no view to place the object in, so the press leaves no half-made object behind.
    tab.draw("Trendline");
    expect(tab.chart.panes.gobjects).toEqual([]);
    await tab.choose(EURUSD);
    // The opening, the refused H1 and the new try make three. The same instrument can be chosen
    // again because a refusal clears the loader's mark that the history was asked for.
    expect(tab.sent).toHaveLength(3);
  });

  test("the page says that it is loading only while something is on its way", async () => {
    const tab = new TestTab();
    tab.eurusd.subscrState = ePreSubscribe;
    tab.page.shown();
    // Without a reason the page shows its loading text, which is right while the subscription is
    // on its way.
    expect(tab.page.noChart).toBeUndefined();
    tab.eurusd.subscrState = eUnSubscribed;
    const drawings = tab.page.getVersion();
    await tab.tell(ClOperType.eQuoteSubscribe, { objectId: EURUSD, error: 57 });
    // The state alone is not enough; the page must also have been redrawn, or the user would go on
    // seeing the loading text.
    expect(tab.page.getVersion()).toBeGreaterThan(drawings);
    expect(tab.page.noChart).toMatchObject({ button: "Instruments" });

    await tab.tell(ClOperType.eSetCurrency, { objectId: XAUUSD });
    await tab.saved();
    expect(tab.page.noChart).toBeUndefined();
    // A history that brought no bars is an answer, not a wait, and so gets a text of its own.
    await tab.tell(ClOperType.eGraphHistory, { objectId: XAUUSD, extra: 1 });
    expect(tab.page.noChart).toMatchObject({ text: "No records" });
    tab.page.noChart?.onPress();
    // The button asks again: the notice gives way to the loading text, and the second request
    // follows the first one for gold. EURUSD, never subscribed, had caused none.
    expect([tab.page.noChart, tab.sent.length]).toEqual([undefined, 2]);
  });

  test("after a reconnection only the whole history is shown, and a dialog stays with its object", async () => {
    const tab = await TestTab.open();
    tab.draw("Trendline");
    const [line] = tab.chart.panes.gobjects;
    tab.dialogs.editGObject(line);
    await tab.tell(ClOperType.eDisconnected);
    // The quotes come back before the logon is confirmed. Both events can call for a load, yet
    // together they may cause one request.
    await tab.tell(ClOperType.eQuoteSubscribe, { objectId: EURUSD });
    await tab.tell(ClOperType.eAuthorized);
    // Five bars and an answer that does not complete the history: the page must go on waiting and
    // not draw a fragment.
    for (let k = 0; k < 5; k++) tab.kernel.storage.setGraphBar(new TBar(), false);
    await tab.tell(ClOperType.eGraphHistory, { objectId: EURUSD });
    expect(tab.page.drawnChart).toBeUndefined();
    await tab.history();
    // One request from the opening and one from the reconnection.
    expect(tab.sent).toHaveLength(2);
    expect(tab.dialogs.modal).toEqual({ screen: "gobject", gobject: line });
    // `toBe` asks for the very same object. The open dialog holds it, so a copy loaded in its
    // place would lose the edits.
    expect(tab.chart.panes.gobjects[0]).toBe(line);
  });

  test("a chart of the past stays there when the line breaks; another timeframe starts at the newest bar", async () => {
    const tab = await TestTab.open();
    // Moves the view into the past, then lets it report, so that the model knows the place before
    // the line breaks.
    tab.view.state.axis.moveBy(500);
    tab.view.rest();
    await tab.tell(ClOperType.eDisconnected);
    await tab.tell(ClOperType.eQuoteSubscribe, { objectId: EURUSD });
    await tab.history();
    // A reconnection loads the bars again without going to the market. A change of timeframe does
    // go there, and with it the offset returns to 0.
    expect(tab.view.state.axis.scroll).toBe(500);
    tab.pick("Timeframes", "M5");
    await tab.history();
    expect(tab.view.state.axis.scroll).toBe(0);
  });

  test("a hidden tab loads its bars after a gap only when it is turned to", async () => {
    const tab = await TestTab.open();
    // The owner is replaced by a copy that says the tab is not the active one.
    tab.page.owner = { ...tab.page.owner, active: false };
    await tab.tell(ClOperType.eQuoteSubscribe, { objectId: EURUSD });
    await tab.tell(ClOperType.eAuthorized);
    await tab.saved();
    // Still the request of the opening; the events have told the tab of the gap but started no
    // load.
    expect(tab.sent).toHaveLength(1);
    await tab.choose(EURUSD);
    expect(tab.sent).toHaveLength(2);
  });

  test("after a total disconnection autoscroll is on and nothing is selected", async () => {
    const tab = await TestTab.open();
    tab.draw("Trendline");
    tab.pick("Autoscroll");
    await tab.tell(ClOperType.eTotalDisconnected);
    // Opens on the store without waiting for saves, unlike `restarted`: all that matters has to be
    // stored by the time the event has been handled.
    const { state } = (await TestTab.open(tab.stored)).view;
    expect([state.autoScroll, state.objects[0].selected]).toEqual([true, false]);
  });

  test("a new bid moves the lines without a drawing of the page; a quote without one does not", async () => {
    const tab = await TestTab.open();
    const drawings = tab.page.getVersion();
    // The first quote has a new bid and moves both lines. The second changes the ask alone and the
    // third has no prices, so the view must keep 1.2 and 1.2002.
    for (const [bid, ask] of [
      [1.2, 1.2002],
      [1.2, 1.2005],
      [rateSet_NL(), rateSet_NL()],
    ]) {
      Object.assign(tab.eurusd, { bid, ask });
      await tab.tell(ClOperType.eQuote, { objectId: EURUSD });
      expect(tab.view.state).toMatchObject({ bid: 1.2, ask: 1.2002 });
    }
    // The lines go straight to the view; redrawing the page for each quote would be needless work.
    expect(tab.page.getVersion()).toBe(drawings);
  });

  test("a new bar moves the lines, also of an instrument with a large id", async () => {
    const tab = new TestTab();
    // The id is above 65,535, the largest number that sixteen bits hold, so it shows whether the
    // event's combined id keeps the instrument whole.
    const id = 70_000 as InstrumentId;
    const { storage } = tab.kernel;
    storage.currencies.set(id, Object.assign(tab.eurusd, { id, ask: 1.31 }));
    await tab.choose(id);
    const bar = Object.assign(new TBar(storage.graph_bars[0]), { closePrice: 1.3 });
    // One minute further in seconds, and the timeframe is M1, so this is a bar of its own and not
    // an update of the copied one.
    bar.time.Shift(60);
    storage.setCurrentBar(bar);
    // A bar of another instrument is answered with true, yet the 200 bars in the view stay as they
    // are.
    expect(await tab.tell(ClOperType.eBar, { objectId: EURUSD, error: composeBigID(EURUSD, 1) })).toBe(true);
    expect(tab.view.state.bars.length).toBe(200);
    await tab.tell(ClOperType.eBar, { objectId: id, error: composeBigID(id, 1) });
    // The bid is the close of the new bar, the ask that of the instrument, and 200 bars have
    // become 201.
    expect(tab.view.state).toMatchObject({ bid: 1.3, ask: 1.31, bars: { length: 201 } });
  });

  test("the instrument's active orders and its positions have lines with their labels", async () => {
    const tab = await TestTab.open();
    const { otPending, otActivation, otOCO, otPosition } = TOrdType;
    const { osbtFirst, osbtSecond } = TOrdSubtype;
    // The first five each lead to a different label. The last three must have no line: one is
    // inactive, one has no price and one is for another instrument.
    const orders = [
      { type: otPending, subType: osbtFirst, buy: true, stop: true },
      { type: otPending, subType: osbtSecond },
      { type: otPosition, stop: true },
      { type: otActivation, subType: osbtFirst },
      { type: otOCO, subType: osbtSecond },
      { active: false },
      { priceABS: rateSet_NL() },
      { idCurrency: XAUUSD },
    ];
    // The spread comes last, so an entry can override the defaults; ids count from 1 and match
    // those in the labels.
    for (const [k, order] of orders.entries()) tab.order(k + 1, { active: true, priceABS: 1.1, ...order });
    // A negative volume is a sale. The second position is in gold and must not show on this chart.
    tab.open(77, -1000);
    tab.open(78, 1000, XAUUSD);
    await tab.tell(ClOperType.eOpenPositions);
    const { state } = tab.view;
    expect([...state.orders, ...state.positions].map(({ description }) => description)).toEqual([
      "ID 1 Buy Stop",
      "ID 2 Take profit",
      "ID 3 Stop loss",
      "ID 4 activation level",
      "ID 5 Sell Limit",
      "ID 77 Sell",
    ]);

    // Index 2 is the order with id 3, and the third price alone changes below. `state` was taken
    // before the event, so the running view is updated and not replaced.
    [...tab.kernel.storage.orders.values()][2].priceABS = 1.15;
    await tab.tell(ClOperType.eChangeTSOrder);
    expect(state.orders.map(({ priceABS }) => priceABS)).toEqual([1.1, 1.1, 1.15, 1.1, 1.1]);
  });

  test("only another scheme replaces the user's colours; a new depth reloads", async () => {
    const tab = await TestTab.open();
    tab.draw("Trendline");
    const [line] = tab.chart.panes.gobjects;
    line.color = "rgb(1,2,3)";
    line.applyChanges();
    // This event leaves the scheme index alone. The bars are asked for again, but the colour that
    // the user chose stays stored.
    await tab.tell(ClOperType.eChartSchema, { error: 1 });
    await tab.history();
    expect(tab.sent).toHaveLength(2);
    const key = sectionOf(EURUSD, "FRAME_0/GObject_0/color");
    expect(tab.stored.get(key)).toBe("rgb(1,2,3)");

    const { color } = tab.view.state.objects[0];
    // Now the scheme itself differs, so the stored colour of the line is replaced along with those
    // of the view.
    tab.kernel.chart_scheme_index = 1;
    await tab.tell(ClOperType.eChartSchema);
    await tab.saved();
    expect(tab.stored.get(key)).toBe("rgb(0,0,0)");
    expect(tab.view.state.colors.backGroundColor).toBe(-1);
    expect(tab.view.state.objects[0].color).not.toBe(color);
  });
});

test("a scheme reaches a chart that was not open when it was chosen, and only once", async () => {
  const tab = await TestTab.open();
  tab.draw("Trendline");
  await tab.choose(XAUUSD);
  tab.kernel.chart_scheme_index = 1;
  // Gold is open when the scheme changes, so the EURUSD chart has to notice the difference when it
  // is next loaded.
  await tab.tell(ClOperType.eChartSchema);
  await tab.choose(EURUSD);
  const [line] = tab.chart.panes.gobjects;
  expect(line.color).toBe("rgb(0,0,0)");

  line.color = "rgb(1,2,3)";
  line.applyChanges();
  // The scheme was already applied to this chart, so the next load must leave the user's later
  // colour alone.
  expect((await restarted(tab)).chart.panes.gobjects).toMatchObject([{ color: "rgb(1,2,3)" }]);
});

describe("commands", () => {
  test.each(Object.values(objectKinds))("a new $label stands at the places of its kind", async (kind) => {
    const tab = await TestTab.open();
    tab.page.createGObject(kind);
    const { state } = tab.view;
    const [drawn] = state.objects;
    const { area, x, y } = state.plane(state.active);
    // Turns each anchor into fractions of the plot, from the left and from the bottom. Screen y
    // grows downwards, so the height is taken as bottom minus y.
    const places = drawn.anchors.map(({ time, price }) => [
      (x(time) - area.left) / (area.right - area.left),
      (area.bottom - y(price)) / (area.bottom - area.top),
    ]);
    // A precision of 1 allows a difference below 0.05, which leaves room for anchors that do not
    // fall exactly on the wanted place.
    expect(places).toEqual(drawn.kind.places.map((place) => place.map((part) => expect.closeTo(part, 1))));
  });

  test("a long press opens a menu for that object only, and a switch closes it", async () => {
    const tab = await TestTab.open();
    tab.draw("Trendline");
    tab.draw("Oval");
    const [line, oval] = tab.chart.panes.gobjects;
    const press = (id: string) => tab.page.bridge?.handleChange({ action: "graphObjectLongPressEvent", id });
    // An id that the chart does not know must open nothing, as there is no object for the rows to
    // act on.
    press("unknown");
    expect(tab.page.menus.menu.visible).toBe(false);
    press(line.id);
    tab.pick("Properties");
    expect(tab.dialogs.modal).toEqual({ screen: "gobject", gobject: line });
    // Cancelled without a commit, the dialog goes back to the list of objects, even though a long
    // press had opened it from the chart.
    tab.dialogs.cancel();
    expect(tab.dialogs.modal).toEqual({ screen: "gobjects" });
    press(oval.id);
    tab.pick("Delete");
    expect(tab.shown.objects).toMatchObject([{ id: line.id }]);
    // Leaves a menu open for an object of the chart that is about to go; its rows would act on the
    // wrong chart.
    press(line.id);
    await tab.choose(XAUUSD);
    expect([tab.page.menus.menu.visible, tab.dialogs.modal]).toEqual([false, undefined]);
  });

  test("the two tools take each other's place, outlast a timeframe and end with the instrument", async () => {
    const tab = await TestTab.open();
    tab.pick("Crosshair");
    // Choosing the second tool must switch the first one off, since the chart holds one tool at a
    // time.
    tab.pick("Measurer");
    tab.pick("Timeframes", "H1");
    await tab.history();
    expect(tab.view.state.tool).toBe(CrosshairMode.eMeasurer);
    await tab.choose(XAUUSD);
    expect(tab.view.state.tool).toBe(CrosshairMode.eNothing);
  });

  test("a manual scale outlasts a hidden tab, but not a timeframe", async () => {
    const tab = await TestTab.open();
    tab.pick("Automatic price scale");
    const { low, high } = tab.view.state.panes[0];
    // Shows the tab anew; the fixed range has to come from the model and be equal to the one noted
    // before.
    tab.show();
    expect(tab.view.state.panes[0]).toMatchObject({ autoscale: false, low, high });
    tab.pick("Timeframes", "H1");
    await tab.history();
    // A new timeframe sets each pane back to automatic scaling, as the old range need not suit the
    // new bars.
    expect(tab.view.state.panes[0].autoscale).toBe(true);
  });

  test("the limits hold for new indicators only", async () => {
    const tab = await TestTab.open();
    const { dialogs } = tab;
    // Gives the message when a limit stopped the wish, otherwise the name of the screen that
    // opened.
    const opens = (...wish: Parameters<typeof dialogs.addIndicator>) => {
      dialogs.addIndicator(...wish);
      return dialogs.modal?.screen === "too_many" ? dialogs.modal.message : dialogs.modal?.screen;
    };
    // Eight RSI panes and the price pane make nine, so a tenth is still allowed.
    tab.add(...Array(8).fill(eRSI));
    expect(opens(eRSI)).toBe("indicator");
    // Now there are ten panes and 9 + 5 = 14 indicators. Another RSI would need an eleventh pane,
    // while a moving average goes over the prices and may be the fifteenth.
    tab.add(eRSI, ...Array(5).fill(eMovingAverage));
    expect([opens(eRSI), opens(eMovingAverage)]).toEqual(["IDS_TOO_MANY_DET_INDICATORS", "indicator"]);
    tab.add(eMovingAverage);
    expect(opens(eMovingAverage)).toBe("IDS_TOO_MANY_INDICATORS");
    // Index 14 is the last of fifteen. Both limits are reached, but editing an existing indicator
    // adds nothing and so must open its dialog.
    expect(opens(eRSI, tab.chart.panes.indicators[14])).toBe("indicator");
  });

  test("a report changes only what it can be trusted with", async () => {
    const tab = await TestTab.open();
    tab.add(eRSI);
    await tab.saved();
    tab.written.length = 0;
    // Unknown tags and ids, a width that is not a number, a text where a number belongs, and
    // commands with missing fields. None of them may change the stored chart.
    for (const report of [
      { command: 0, initHeight: "[x]" },
      { command: 1, tag: "unknown", enabled: false },
      { command: 1, tag: "chartFrame", barWidth: Number.NaN, scaleFactor: "2" },
      { command: 2, tag: "unknown" },
      { command: 5 },
      { action: "graphObjectEvent", id: "unknown", time0: 5 },
      { action: "graphObjectEvent", id: "-2" },
    ]) {
      // The spread comes last, so the two reports with an `action` of their own replace the
      // default one.
      tab.page.bridge?.handleChange({ action: "updateChartState", id: "", ...report });
    }
    await tab.saved();
    // No key was written, and the seven reports left exactly one entry in the log.
    expect([tab.written, tab.log]).toEqual([[], ["specification 6"]]);
  });
});
