/*
 * Joins the model of a chart to the view that draws it. Panes, time scale and switches hold the
 * state, and the view gets commands through `stockChartRef`, which are dropped while no view is
 * shown. `saveStates` only asks for a save, and the tool, the selection and the scroll to the
 * market change without asking. New objects need the pane sizes worked out before they can be
 * placed.
 */
import { type COLOR_INDEX, slotColors } from "#/chart/colors";
import { BAR_VIEW, CrosshairMode, Operation } from "#/chart/enums";
import type { ColorScheme, IChart } from "#/chart/indicators/IChart";
import { IGraphObject } from "#/chart/objects/IGraphObject";
import type { ObjectCommand, ObjectKind } from "#/chart/objects/kinds";
import type { ObjectPage, StyleSlot } from "#/chart/objects/providers";
import { SPoint } from "#/chart/objects/SPoint";
import type { ChartCommands } from "#/chart/view/commands";
import type { ObjectEntry } from "#/chart/view/inputs";
import { layOut } from "#/chart/view/model/layout";
import { TGraphInterval } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import type { BarChart } from "./BarChart";
import { BarFrame } from "./DrawFrame";
import { Panes } from "./Panes";
import { defaultSlots } from "./slots";
import { initialSwitches, type ViewSwitch, viewSwitches } from "./switches";
import { TimeScale } from "./TimeScale";
import { getChartIntervallabel } from "./timeframes";

/** The view's numbers for the ways to show prices. */
export const DRAW_TYPES = { [BAR_VIEW.eCandles]: 0, [BAR_VIEW.eBars]: 1, [BAR_VIEW.eLines]: 2 };

/**
 * Has no entry for `eNothing`, so `setTool` rules that value out before it looks up a command.
 */
const TOOL_COMMANDS = {
  [CrosshairMode.eCrosshair]: "addCrossHair",
  [CrosshairMode.eMeasurer]: "addMeasure",
} as const;

export type Tool = keyof typeof TOOL_COMMANDS;

export interface Charted {
  readonly id: InstrumentId;
  readonly name: string;
  readonly decDigCount: number;
}

/**
 * The chart of one instrument, from its load until the user leaves it. It outlives its views: each change goes into
 * the model, to the view if one is shown, and asks for a save.
 */
export class Chart implements ObjectPage {
  readonly currency: InstrumentId;
  readonly name: string;
  readonly decDigCount: number;
  interval = TGraphInterval.FixedGraphInterval_M1;

  /**
   * The caption is a function because this line runs before the constructor sets `name`, and
   * `interval` can change later.
   */
  readonly panes = new Panes(new BarFrame(() => `${this.name}, ${getChartIntervallabel(this.interval)}`));
  readonly time: TimeScale;
  readonly switches = initialSwitches();
  bar_view = BAR_VIEW.eCandles;
  crosshair = CrosshairMode.eNothing;
  /** The pane in which the view shows the tool. */
  crosshairModeTag = "";

  /** The view, while one is shown. */
  stockChartRef: ChartCommands | undefined;

  private readonly slots: StyleSlot[];
  private height = 0;

  constructor(
    instrument: Charted,
    readonly bar_chart: BarChart,
    private readonly scheme: ColorScheme,
    readonly saveStates: () => void,
  ) {
    this.currency = instrument.id;
    this.name = instrument.name;
    this.decDigCount = instrument.decDigCount;
    this.time = new TimeScale(bar_chart, () => this.interval);
    this.slots = defaultSlots(scheme);
  }

  // the look

  slot(index: COLOR_INDEX): StyleSlot {
    // Gives out the chart's own slot, not a copy, so a change made to it stays in the chart.
    return this.slots[index];
  }

  getDefaultColor(id: number): string {
    return this.scheme.getDefaultColor(id);
  }

  /** Everything takes the colours of the scheme, also what the user has coloured. */
  resetColors(): void {
    // `defaultSlots` builds the slots from `slotColors` in the same order, so the indexes match.
    // Width, style and levels stay as they are.
    for (const [index, id] of slotColors.entries()) this.slots[index].color = this.getDefaultColor(id);
    for (const one of [...this.panes.indicators, ...this.panes.gobjects]) one.resetColors();
    this.saveStates();
  }

  onSize(width: number, height: number): void {
    this.time.axis.width = Math.trunc(width);
    this.height = Math.trunc(height);
  }

  // switches

  setSwitch(name: ViewSwitch, on: boolean): void {
    this.switches[name] = on;
    // The table names the method to call: `show_grid` leads to `showGrid(on)`.
    this.stockChartRef?.[viewSwitches[name].command](on);
    this.saveStates();
  }

  setBarView(view: BAR_VIEW): void {
    this.bar_view = view;
    this.stockChartRef?.setDrawType(DRAW_TYPES[view]);
    this.saveStates();
  }

  setPriceAutoscale(on: boolean): void {
    this.panes.current_frame.autoscale = on;
    this.stockChartRef?.setAutoScale(on);
    this.saveStates();
  }

  /** The crosshair and the measurer take each other's place. */
  setTool(tool: Tool, show: boolean): void {
    const before = this.crosshair;
    // True only when one tool replaces the other. With the crosshair on, asking for the measurer
    // sends `addCrossHair` with show false, then `addMeasure` with show true, both marked as
    // switched.
    const switched = show && before !== CrosshairMode.eNothing && before !== tool;
    this.crosshair = show ? tool : CrosshairMode.eNothing;
    if (switched) this.stockChartRef?.[TOOL_COMMANDS[before]]({ show: false, switched });
    this.stockChartRef?.[TOOL_COMMANDS[tool]]({ show, switched });
  }

  scrollToMarket(): void {
    this.time.axis.scroll = 0;
    this.time.recalcTimeScale();
    this.stockChartRef?.scrollToMarket();
  }

  // objects

  sendObject(command: ObjectCommand, entry: ObjectEntry): void {
    this.stockChartRef?.[command](entry);
  }

  /** Only the view knows the scale of a pane: it reports the true anchors before its command returns. */
  createGObject(kind: ObjectKind): void {
    const pane = this.panes.current_frame;
    const gobject = new IGraphObject(kind, this, pane);
    pane.gobject_list.push(gobject);
    // Must come before `place`, which reads the pane's top, bottom and price range.
    this.recalcDrawFrameSizes();
    const { left, right } = this.time.axis;
    // `across` and `up` are fractions of the pane, `up` counting from its bottom. In a pane from 0
    // to 240, an `up` of 0.25 gives the height 240 - 60 = 180.
    gobject.place(
      (across, up) =>
        new SPoint(
          this.time.getTime(left + across * (right - left)),
          pane.getValue(pane.bottom - up * (pane.bottom - pane.top)),
        ),
    );
    gobject.send(Operation.add);
    this.saveStates();
  }

  deleteGObject(gobject: IGraphObject): void {
    gobject.send(Operation.delete);
    this.panes.deleteGObject(gobject);
    this.saveStates();
  }

  removeGoSelection(): void {
    for (const gobject of this.panes.gobjects) gobject.setSelected(false);
  }

  private recalcDrawFrameSizes(): void {
    const { time, panes } = this;
    time.axis.indent = this.switches.indent_on;
    layOut(panes.draw_frames, this.height);
    const prices = this.bar_chart.getMaxMinValue(time.first_visible_index, time.last_visible_index);
    // Panes below get undefined, so `recalcMaxMin` falls back to 0 to 1. The price pane ends there
    // too, as `BarChart` has no formula and its range is empty.
    for (const pane of panes.draw_frames) pane.recalcMaxMin(pane.isChartFrame ? prices : undefined);
  }

  // indicators

  addIndicator(indicator: IChart): void {
    // Taken before the indicator joins the panes, so that its old id does not count. Ids 1 and 4
    // give 5; once 4 is deleted, the next is 2.
    indicator.id = this.panes.getIndicatorsNextId();
    this.panes.addIndicator(indicator);
    this.setIndicator(Operation.add, indicator);
  }

  deleteIndicator(indicator: IChart): void {
    // This already asks for the save, while the indicator is still in its pane. It works because
    // `ChartQueue` reads the values at its turn, after this method has ended.
    this.setIndicator(Operation.delete, indicator);
    this.panes.deleteIndicator(indicator);
  }

  setIndicator(operation: Operation, indicator: IChart): void {
    const chartType = indicator.getChartType();
    this.stockChartRef?.addIndicator({ operation, chartType, params: indicator.getParams() });
    this.saveStates();
  }

  sortIndicators(ids: readonly number[]): void {
    this.panes.sortIndicators(ids);
    this.saveStates();
  }

  sortIndicatorsFrames(ids: readonly number[]): void {
    this.panes.sortIndicatorsFrames(ids);
    const [, ...below] = this.panes.draw_frames;
    // Each pane below the prices is made with one indicator, whose id stands for the pane. The
    // view gets the full resulting order, even if `ids` left some out.
    this.stockChartRef?.sortIndicatorFrames(below.map(({ indicators }) => indicators[0].id));
    this.saveStates();
  }
}
