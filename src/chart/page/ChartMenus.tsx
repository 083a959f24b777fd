/*
 * Builds the popup menus of the chart tab, from the full settings down to the two entries for a
 * single drawn object. An opening method makes fresh rows from the present state of the chart and
 * hands them to the private `open`, which numbers them for the one shared `PageMenu`. Choosing an
 * item brings its number back to the callback in the constructor, which runs that row and redraws
 * the page. Ticks and labels are those of the moment of opening, while many rows look the chart up
 * again when they run, as a load may have begun in between.
 */
import type { ReactElement, ReactNode } from "react";
import { Icon, type IconName } from "#/app/kit/look/Icon";
import type { MenuItem } from "#/app/kit/overlays/PopupMenu";
import type { Root } from "#/app/kit/root";
import { BAR_VIEW, CrosshairMode } from "#/chart/enums";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { type ObjectKind, objectKinds } from "#/chart/objects/kinds";
import { TIMEFRAMES } from "#/core/enums";
import { loadString } from "#/core/strings";
import { PageMenu } from "#/trading/lists/PageMenu";
import type { ChartDialogs } from "./ChartDialogs";
import type { ChartLoader } from "./ChartLoader";
import styles from "./ChartPage.module.css";
import type { Chart, Tool } from "./model/Chart";
import { type ViewSwitch, viewSwitches } from "./model/switches";
import { getChartIntervallabel } from "./model/timeframes";

interface MenuOwner {
  readonly root: Root;
  readonly loader: ChartLoader;
  readonly chart: Chart | undefined;
  /**
   * Undefined while the bars are loading, when `chart` can already be there. Commands that need a
   * settled chart test this one; icons and ticks read `chart` and so keep their state during a
   * load.
   */
  readonly readyChart: Chart | undefined;
  readonly dialogs: ChartDialogs | undefined;
  createGObject(kind: ObjectKind): void;
  showGObjects(shown: boolean): void;
  redraw(): void;
}

/** A row carries what it does, and so what it was opened for. */
interface Row extends MenuItem {
  readonly run: () => void;
}

/**
 * The record has to name each `BAR_VIEW`, so a new view does not compile until it has a label and
 * an icon.
 */
const chartTypes: Record<BAR_VIEW, { label: string; icon: IconName }> = {
  [BAR_VIEW.eBars]: { label: "IDS_CHART_TYPE_BARS", icon: "bar_chart" },
  [BAR_VIEW.eCandles]: { label: "IDS_CHART_TYPE_CANDLES", icon: "candlestick_chart" },
  [BAR_VIEW.eLines]: { label: "IDS_CHART_TYPE_LINES", icon: "show_chart" },
};

/**
 * The order here is the order of the rows in the menu. A test draws with each tool in turn and
 * expects the object types in this order.
 */
const drawingTools: readonly ObjectKind[] = [
  objectKinds.TrendlineObject,
  objectKinds.TrendlineRayObject,
  objectKinds.HorzlineObject,
  objectKinds.VertlineObject,
  objectKinds.ChannelObject,
  objectKinds.ChannelRayObject,
  objectKinds.FibonacciObject,
  objectKinds.FibonacciExtObject,
  objectKinds.RectangleObject,
  objectKinds.TriangleObject,
  objectKinds.OvalObject,
];

const icon = (name: IconName) => <Icon name={name} />;
/**
 * `label` is a key for `loadString`, not the text that the user reads.
 */
const row = (label: string, run: () => void, picture?: ReactNode): Row => ({
  label: loadString(label),
  run,
  icon: picture,
});
/**
 * `checked` is fixed when the menu is built, and `set` gets its opposite: a row built as checked
 * calls `set(false)`, whatever has happened to the chart since.
 */
const check = (label: string, checked: boolean, set: (on: boolean) => void): Row => ({
  ...row(label, () => set(!checked), icon(checked ? "checked" : "unchecked")),
  checked,
});

/** The menus of the chart tab, one at a time. No row is ever disabled: a command that cannot act does nothing. */
export class ChartMenus {
  readonly menu: PageMenu<readonly Row[]>;

  constructor(private readonly page: MenuOwner) {
    this.menu = new PageMenu(
      () => page.redraw(),
      (command, rows) => {
        // `command` is the index of the row in the list that `open` passed along. The redraw comes
        // after the run, so that it shows what the row has changed, be it the chart, a dialog or a
        // further menu.
        rows[command].run();
        page.redraw();
      },
    );
  }

  get typeIcon(): IconName {
    return chartTypes[this.page.chart?.bar_view ?? BAR_VIEW.eCandles].icon;
  }

  get intervalLabel(): string {
    // Without a chart the kernel's timeframe stands in; the loader sets that one to the chart's
    // own at each load.
    return getChartIntervallabel(this.page.chart?.interval ?? this.page.root.kernel.chart_interval);
  }

  get intervalIcon(): ReactElement {
    return (
      <span className={styles.timeframe} aria-hidden>
        {this.intervalLabel}
      </span>
    );
  }

  isOn(name: ViewSwitch): boolean {
    return this.page.chart?.switches[name] ?? viewSwitches[name].initial;
  }

  readonly setIndicators = (): void => {
    if (this.page.readyChart) this.page.dialogs?.setIndicators();
  };

  /** False while the chart is not ready. */
  readonly setGObject = (): boolean => {
    const { page } = this;
    // `openSettings` opens itself again on this false, so a press during a load leaves the user in
    // the settings menu.
    if (!page.readyChart) return false;
    const tools = drawingTools.map((kind) => row(kind.label, () => page.createGObject(kind)));
    const list = row(
      "IDS_CHART_GOBJECT_LIST",
      () => page.dialogs?.show({ screen: "gobjects" }),
      icon("objects"),
    );
    // The row speaks of hiding and the kernel of showing, so the value is turned round twice: with
    // objects shown it is unchecked, and pressing it passes `on` as true and calls
    // `showGObjects(false)`.
    const hide = check("IDS_CHART_GOBJECT_HIDE", !page.root.kernel.show_gobjects, (on) =>
      page.showGObjects(!on),
    );
    // With nothing drawn there is nothing to list or hide, so the tools stand alone.
    this.open(page.readyChart.panes.gobjects.length > 0 ? [[list], [hide], tools] : [tools]);
    return true;
  };

  readonly setMeasure = (): void => this.open([this.toolRows()]);

  readonly setChartType = (): void => {
    // Object keys come back as strings, hence the `Number(view)` before the chart gets the value.
    const rows = Object.entries(chartTypes).map(([view, type]) =>
      row(type.label, () => this.page.readyChart?.setBarView(Number(view)), icon(type.icon)),
    );
    this.open([rows], "IDS_CHART_TYPES");
  };

  readonly setChartAutoscroll = (): void => {
    this.page.readyChart?.setSwitch("autoscroll", !this.isOn("autoscroll"));
    // The toolbar calls this directly, without a menu whose callback would redraw the page.
    this.page.redraw();
  };

  readonly setChartInterval = (): void => {
    const rows = TIMEFRAMES.map((minutes) =>
      row(`IDS_CHART_INTERVAL_${getChartIntervallabel(minutes)}`, () => {
        // `setInterval` of the loader asks only for a chart, not for a ready one. Without this
        // test a second choice would replace a load that is still under way.
        if (this.page.readyChart) this.page.loader.setInterval(minutes);
      }),
    );
    this.open([rows], "IDS_CHART_INTERVALS");
  };

  readonly openSettings = (): void => {
    const { page } = this;
    // Panes scale separately; the tick shows the current one's state.
    const autoscale = page.chart?.panes.current_frame.autoscale ?? true;
    const toggle = (label: string, name: ViewSwitch) =>
      check(label, this.isOn(name), (on) => page.readyChart?.setSwitch(name, on));
    // The groups have 1 + 2 + 2 + 2 + 4 + 5 + 1 = 17 rows, a sum that a test relies on to
    // recognise this menu.
    this.open([
      [row("IDS_CHART_INSTRUMENTS", () => page.root.selectCurrency(), icon("instruments"))],
      [
        row("IDS_CHART_INDICATORS", this.setIndicators, icon("indicators")),
        row("IDS_CHART_GOBJECTS", () => this.setGObject() || this.openSettings(), icon("chart_instruments")),
      ],
      [
        row("IDS_CHART_INTERVALS", this.setChartInterval, this.intervalIcon),
        row("IDS_CHART_TYPES", this.setChartType, icon(this.typeIcon)),
      ],
      this.toolRows(),
      [
        toggle("IDS_CHART_INDENT", "indent_on"),
        toggle("IDS_CHART_AUTOSCROLL", "autoscroll"),
        row("IDS_CHART_SCROLLTOMARKET", () => page.chart?.scrollToMarket(), icon("none")),
        check("IDS_CHART_AUTOPRICESCALE", autoscale, (on) => page.chart?.setPriceAutoscale(on)),
      ],
      [
        check("IDS_SHOW_ASK_LINE", this.isOn("show_ask_line"), (on) =>
          page.chart?.setSwitch("show_ask_line", on),
        ),
        toggle("IDS_CHART_SHOW_POSITIONS", "show_positions"),
        toggle("IDS_CHART_SHOW_ORDERS", "show_orders"),
        toggle("IDS_CHART_SHOW_GRID", "show_grid"),
        toggle("IDS_CHART_SHOW_PERIODS", "show_periods"),
      ],
      [row("IDS_OTHER_SETTINGS", () => page.root.chartSettings(), icon("configurations"))],
    ]);
  };

  setGOLongPressMenu(gobject: IGraphObject): void {
    const { dialogs } = this.page;
    this.open([
      [
        row("IDS_PROPERTY", () => dialogs?.editGObject(gobject)),
        row("IDS_DELETE", () => dialogs?.deleteGObject(gobject)),
      ],
    ]);
  }

  private toolRows(): Row[] {
    const { page } = this;
    // Both rows compare with the one `crosshair` value, so at most one of them is checked.
    const toolRow = (label: string, tool: Tool) =>
      check(label, page.chart?.crosshair === tool, (on) => page.readyChart?.setTool(tool, on));
    return [
      toolRow("IDS_CHART_CROSSHAIR", CrosshairMode.eCrosshair),
      toolRow("IDS_CHART_MEASURER", CrosshairMode.eMeasurer),
    ];
  }

  /** A line parts each group from the next. */
  private open(groups: readonly (readonly Row[])[], title?: string): void {
    const rows = groups.flat();
    // The last group gets no line below it. For `[[list], [hide], tools]` the lines follow
    // commands 0 and 1, and the first tool is command 2.
    const ends = groups.slice(0, -1).map((group) => group.at(-1));
    // `includes` compares by identity, which works because `flat` keeps the same row objects;
    // copying rows before this step would lose the separators.
    const items = rows.map((one, command) => ({ ...one, command, separator: ends.includes(one) }));
    this.menu.open(rows, items, title && loadString(title));
  }
}
