import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { Root, TabProps } from "#/app/kit/root";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import type { ObjectKind } from "#/chart/objects/kinds";
import { ClOperType, ePreSubscribe } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { composeBigID } from "#/core/nulls";
import { loadString } from "#/core/strings";
import { failureText } from "#/trading/texts";
import type { BridgeOwner, StockChartScreen } from "./bridge/StockChartScreen";
import { ChartDialogs } from "./ChartDialogs";
import { ChartLoader } from "./ChartLoader";
import { ChartMenus } from "./ChartMenus";
import type { Chart } from "./model/Chart";

/** Why there are no bars to show, and what the user can do about it. */
export interface NoChart {
  readonly text: string;
  readonly button: string;
  readonly onPress: () => void;
}

/** The chart tab: it hears the connection's events and passes them on to its parts. */
export class ChartView extends ListeningScreen<TabProps> implements BridgeOwner {
  readonly loader: ChartLoader = new ChartLoader(this.root, () => this.onLoaderChange());
  readonly menus: ChartMenus = new ChartMenus(this);
  /** Those of the open chart. */
  dialogs: ChartDialogs | undefined;
  bridge: StockChartScreen | undefined;
  /** The instrument that was asked for before its quotes had come. */
  private awaited: InstrumentId | undefined;

  get root(): Root {
    return this.owner.root;
  }

  get chart(): Chart | undefined {
    return this.loader.chart;
  }

  /** The chart while commands can act on it. */
  get readyChart(): Chart | undefined {
    return this.kernel.isConnected() && !this.loader.loading ? this.chart : undefined;
  }

  /** The chart while it has bars to show. */
  get drawnChart(): Chart | undefined {
    return this.readyChart && this.readyChart.bar_chart.getLastIndex() > 0 ? this.chart : undefined;
  }

  /** Set when no bars are shown and none are on their way. */
  get noChart(): NoChart | undefined {
    const { awaited, loader, root } = this;
    if (this.drawnChart || !root.kernel.isConnected()) return undefined;
    if (this.readyChart) {
      const { refusal } = loader;
      return {
        text:
          refusal === undefined
            ? loadString("IDS_NO_RECORDS")
            : failureText(loadString("IDS_ERROR"), refusal),
        button: loadString("IDS_REFRESH"),
        onPress: () => loader.loadChart(),
      };
    }
    if (awaited === undefined || loader.charts_inited) return undefined;
    if (root.kernel.getCurrency(awaited).subscrState === ePreSubscribe) return undefined;
    return {
      text: loadString("IDS_INSTRUMENT_NOT_FOUND"),
      button: loadString("IDS_CHART_INSTRUMENTS"),
      onPress: () => root.selectCurrency(),
    };
  }

  override shown(): void {
    super.shown();
    // The tab's code may arrive after the user has turned to it.
    if (this.owner.active) this.setCurrency(this.root.askedChart);
  }

  override removed(): void {
    super.removed();
    this.loader.leave();
  }

  override onProcess(event: AppEvent): boolean | Promise<boolean> {
    const { loader } = this;
    const isCharted = event.objectId === loader.currency;
    switch (event.code) {
      case ClOperType.eQuote:
        if (isCharted) this.bridge?.onQuote();
        break;
      case ClOperType.eBar:
        if (isCharted) this.onReceiveNewBar(event);
        return true;
      case ClOperType.eGraphHistory:
        // A refusal has the instrument where a packet says whether it is the last one.
        if (isCharted && event.error !== 0) loader.endLoading(event.text2);
        else if (isCharted && event.extra === 1) loader.endLoading();
        break;
      case ClOperType.eOrders:
      case ClOperType.eMakeOrder:
      case ClOperType.eSetOrder:
      case ClOperType.eChangeOrder:
      case ClOperType.eChangeTSOrder:
      case ClOperType.eDeleteOrder:
      case ClOperType.eOpenPositions:
      case ClOperType.eDeletePosition:
        this.bridge?.updateLevels();
        break;
      case ClOperType.eSetCurrency:
        this.setCurrency(event.objectId as InstrumentId);
        break;
      case ClOperType.eQuoteSubscribe:
        if (event.error === 0) this.onSubscribed(event.objectId as InstrumentId);
        else this.redraw();
        break;
      case ClOperType.eChartSchema:
        if (loader.takeSettings()) this.bridge?.updateColors();
        if (event.error === 1) loader.reloadChart();
        this.redraw();
        break;
      case ClOperType.eAuthorized:
        return this.onAuthorized().then(() => false);
      case ClOperType.eDisconnected:
        this.onDisconnected();
        break;
      case ClOperType.eTotalDisconnected:
        return this.onTotalDisconnected().then(() => false);
    }
    return false;
  }

  // commands that concern the login as well

  createGObject(kind: ObjectKind): void {
    const chart = this.readyChart;
    if (!chart?.stockChartRef) return;
    this.showGObjects(true);
    chart.createGObject(kind);
  }

  showGObjects(shown: boolean): void {
    const { kernel } = this;
    if (kernel.show_gobjects === shown) return;
    kernel.show_gobjects = shown;
    this.chart?.stockChartRef?.showGoObjects(shown);
    void kernel.saveCommonSettings();
  }

  setGOLongPressMenu(gobject: IGraphObject): void {
    this.menus.setGOLongPressMenu(gobject);
  }

  // events

  private setCurrency(currency: InstrumentId): void {
    this.chart?.removeGoSelection();
    const isSubscribed = this.kernel.getCurrency(currency).isSubscribed();
    this.awaited = isSubscribed ? undefined : currency;
    if (isSubscribed) this.loader.setCurrency(currency);
    else this.redraw();
  }

  /** The instrument's quotes begin, or begin again after a gap. */
  private onSubscribed(currency: InstrumentId): void {
    const { loader } = this;
    loader.checkLogin();
    if (currency === this.awaited) this.setCurrency(currency);
    else if (currency !== loader.currency) return;
    else if (this.owner.active) loader.loadChart();
    else loader.charts_inited = false;
  }

  private onReceiveNewBar({ objectId, error }: AppEvent): void {
    const chart = this.readyChart;
    if (!chart || error !== composeBigID(objectId, chart.interval)) return;
    // The view tells where its bars stand only after a gesture; the next one must show the same bars.
    const { axis, first_visible_index } = chart.time;
    if (!chart.switches.autoscroll || first_visible_index > 0) axis.scroll += axis.pitch;
    if (chart.stockChartRef) this.bridge?.onNewBar();
    // It may be the second bar, with which there is something to show.
    else this.redraw();
  }

  private async onAuthorized(): Promise<void> {
    this.loader.checkLogin();
    if (this.owner.active && !this.loader.charts_inited) await this.root.openChart();
  }

  private onDisconnected(): void {
    this.awaited = undefined;
    this.loader.lostBars();
    this.dialogs?.closeLists();
    this.menus.menu.close();
  }

  private async onTotalDisconnected(): Promise<void> {
    const { chart } = this;
    if (chart) chart.switches.autoscroll = true;
    chart?.removeGoSelection();
    this.awaited = undefined;
    this.loader.leave();
    await this.loader.done;
  }

  private onLoaderChange(): void {
    const { chart } = this;
    if (chart !== this.dialogs?.chart) {
      this.dialogs = chart && new ChartDialogs(chart, this.root, () => this.redraw());
      this.bridge = undefined;
      this.menus.menu.close();
    }
    this.redraw();
  }
}
