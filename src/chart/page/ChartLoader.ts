import type { Root } from "#/app/kit/root";
import type { TGraphInterval } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import type { Chart } from "./model/Chart";
import { ChartQueue } from "./store/ChartQueue";
import { StoredChart } from "./store/StoredChart";

/** Which chart is open, and its way there: the old one saved, the new one loaded, then its history. */
export class ChartLoader {
  /** The instrument of the newest switch, also while that is under way. */
  currency: InstrumentId | undefined;
  /** The bars are not all there. */
  loading = true;
  /** The history has been asked for, and the quotes have not stopped since. */
  charts_inited = false;
  /** Counts the histories that have arrived: a view reads its bars once. */
  history = 0;
  /** The server's reason, when it has refused the last one. */
  refusal: string | undefined;

  private stored: StoredChart | undefined;
  private readonly queue = new ChartQueue();
  /** Counts the switches; only the newest one opens its chart. */
  private turn = 0;

  constructor(
    private readonly root: Root,
    /** Another chart or none is open, or the loading has begun or ended. */
    private readonly onChange: () => void,
  ) {}

  get chart(): Chart | undefined {
    return this.stored?.chart;
  }

  /** Resolves when every switch and save asked for so far is done. */
  get done(): Promise<void> {
    return this.queue.done;
  }

  setCurrency(currency: InstrumentId): void {
    if (currency === this.currency && this.charts_inited) return;
    this.leave();
    this.currency = currency;
    this.charts_inited = true;
    const { turn } = this;
    const { kernel } = this.root;
    this.queue.run(async () => {
      if (turn !== this.turn) return;
      kernel.chart_currency = currency;
      const stored = new StoredChart(kernel, this.queue);
      await stored.load();
      if (turn !== this.turn) return;
      this.stored = stored;
      this.takeSettings();
      this.startAtMarket(stored.chart);
      this.root.updateCurrency();
    });
  }

  reloadChart(): void {
    this.charts_inited = false;
    if (this.currency !== undefined) this.setCurrency(this.currency);
  }

  setInterval(interval: TGraphInterval): void {
    const { chart } = this;
    if (!chart || chart.interval === interval) return;
    chart.interval = interval;
    this.startAtMarket(chart);
  }

  /** Saves the chart for the last time; nothing changes it afterwards. */
  leave(): void {
    this.chart?.saveStates();
    this.lostBars();
    this.stored = this.currency = undefined;
    this.turn++;
    this.onChange();
  }

  /** A logon may be another user's. */
  checkLogin(): void {
    if (this.stored && this.stored.sections.login !== this.root.kernel.getLoginPreferences()) this.leave();
  }

  /** Follows the login's chart settings; true when the colours have changed. */
  takeSettings(): boolean {
    const isNewScheme = this.stored?.takeSettings() ?? false;
    if (isNewScheme) this.chart?.resetColors();
    else this.chart?.saveStates();
    return isNewScheme;
  }

  loadChart(): void {
    const { chart } = this;
    if (!chart) return;
    const { kernel } = this.root;
    this.lostBars();
    kernel.chart_interval = chart.interval;
    this.charts_inited = kernel.loadChart(chart.currency) !== 0;
    this.onChange();
  }

  /** The bars are out of date, and the view that shows them is done with. */
  lostBars(): void {
    this.loading = true;
    this.charts_inited = false;
    if (this.chart) this.chart.stockChartRef = undefined;
    this.root.kernel.stopLoadingChart();
    this.root.kernel.clearGraphBars();
  }

  /** After a refusal, choosing the instrument again is another try. */
  endLoading(refusal?: string): void {
    if (!this.chart) return;
    this.loading = false;
    this.refusal = refusal;
    if (refusal !== undefined) this.charts_inited = false;
    this.history++;
    this.onChange();
  }

  private startAtMarket(chart: Chart): void {
    for (const pane of chart.panes.draw_frames) pane.autoscale = true;
    chart.saveStates();
    this.loadChart();
    chart.scrollToMarket();
    // Every logon reads the instrument and the timeframe again.
    void this.root.kernel.saveCommonSettings();
  }
}
