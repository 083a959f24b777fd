import { setImmediate } from "node:timers/promises";
import { get_default_color } from "#/chart/colors";
import type { TChartType } from "#/chart/enums";
import { makeBars } from "#/chart/view/testing/market";
import { TestChart } from "#/chart/view/testing/testChart";
import { ClOperType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { TBar } from "#/protocol/model/bars";
import { Desk, EURUSD } from "#/trading/testing";
import { StockChartScreen } from "./bridge/StockChartScreen";
import type { ChartDialogs } from "./ChartDialogs";
import { ChartView } from "./ChartView";
import type { Chart } from "./model/Chart";

export const LOGIN = "LOGIN_anna";
export const sectionOf = (currency: number, name: string) =>
  `${LOGIN}/CHART_${String(currency).padStart(6, "0")}/${name}`;

/** The chart tab of a logged-in user, with the real view but for its drawing. An app that starts with the same `stored` continues there. */
export class TestTab extends Desk {
  private static last: TestTab | undefined;
  readonly page: ChartView;
  /** The keys that were written, in order. */
  readonly written: string[] = [];
  view!: TestChart;

  constructor(readonly stored = new Map<string, string>()) {
    super();
    TestTab.last = this;
    // A slow store lets other things happen between any two keys.
    const store = {
      get: (key: string) => setImmediate().then(() => stored.get(key)),
      set: async (key: string, text: string) => {
        this.written.push(key);
        stored.set(key, text);
      },
    };
    const device = createNodePlatform();
    setPlatform({ ...device, store: { ...device.store, ...store } });
    const { kernel } = this;
    kernel.getDefaultColor = (id) => get_default_color(kernel.chart_scheme_index, id);
    kernel.login.user = kernel.settingsOwner = "anna";
    const root = Object.assign(this.props.root, {
      askedChart: EURUSD,
      updateCurrency() {},
      openChart: async () => void (await this.tell(ClOperType.eSetCurrency, { objectId: EURUSD })),
      showInstrumentInfo: (currency: number) => this.log.push(`specification ${currency}`),
    });
    this.page = new ChartView({ root, active: true });
  }

  static async open(stored?: Map<string, string>, currency = EURUSD): Promise<TestTab> {
    // What an earlier test still saves would land in this one's store.
    await TestTab.last?.saved();
    const tab = new TestTab(stored);
    await tab.kernel.loadCommonSettings();
    await tab.choose(currency);
    return tab;
  }

  get chart(): Chart {
    return this.page.chart as Chart;
  }

  get dialogs(): ChartDialogs {
    return this.page.dialogs as ChartDialogs;
  }

  async tell(code: ClOperType, values: Partial<AppEvent> = {}): Promise<boolean> {
    return this.page.onProcess(appEvent(code, values));
  }

  /** Until nothing is left in the queue. */
  async saved(): Promise<void> {
    for (let done: unknown; done !== this.page.loader.done; await done) done = this.page.loader.done;
  }

  async choose(currency: InstrumentId): Promise<void> {
    await this.tell(ClOperType.eSetCurrency, { objectId: currency });
    await this.history();
  }

  /** The last packet of the history that was asked for arrives, and the page shows its view. */
  async history(): Promise<void> {
    await this.saved();
    const { chart_currency: idCurrency, chart_interval: interval, storage } = this.kernel;
    for (const bar of makeBars(200, storage.getCurrency(idCurrency).bid, interval)) {
      storage.setGraphBar(Object.assign(new TBar(), bar, { idCurrency, interval }), false);
    }
    await this.tell(ClOperType.eGraphHistory, { objectId: idCurrency, extra: 1 });
    this.show();
    await this.saved();
  }

  show(): void {
    const bridge = new StockChartScreen(this.page.drawnChart as Chart, this.page);
    this.view = new TestChart(bridge.inputs, 360, 600, bridge.handleChange);
    bridge.setStockChartRef(this.view.commands);
  }

  /** Taps rows of the menus, beginning in the chart's settings unless a menu is open. */
  pick(...labels: string[]): void {
    const { menus } = this.page;
    if (!menus.menu.visible) menus.openSettings();
    for (const label of labels) {
      const row = menus.menu.items.find((item) => item.label === label);
      if (row?.command === undefined) throw new Error(`No row "${label}"`);
      menus.menu.onCommand(row.command);
    }
  }

  draw(tool: string): void {
    this.pick("Graphical objects", tool);
  }

  add(...kinds: TChartType[]): void {
    for (const kind of kinds) this.dialogs.commitIndicator(kind, undefined, () => {});
    this.view.rest();
  }

  /** What the view shows, in a form that can be compared. */
  get shown() {
    const { panes, objects } = this.view.state;
    return {
      panes: panes.map(({ share, indicators }) => [+share.toFixed(4), ...indicators.map(({ name }) => name)]),
      objects: objects.map(({ id, type, tag, anchors }) => ({ id, type, tag, anchors })),
    };
  }
}
