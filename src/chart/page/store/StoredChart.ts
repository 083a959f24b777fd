import { storedInt } from "#/chart/stored";
import type { Kernel } from "#/connection/Kernel";
import { TIMEFRAMES } from "#/core/enums";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { BarChart } from "../model/BarChart";
import { Chart } from "../model/Chart";
import type { ChartQueue } from "./ChartQueue";
import { asTexts, chartValues } from "./chartValues";
import { loadChart } from "./loadChart";
import type { ChartSections } from "./sections";

/** No setting holds this. */
const ABSENT = "\0";

/**
 * A chart with its place in the store. That is fixed when it is made, from the connection's login and chart
 * instrument: whatever those become, it is saved only there.
 */
export class StoredChart {
  readonly chart: Chart;
  readonly sections: ChartSections;
  /** The scheme that its colours come from. The login may have chosen another while the chart was not open. */
  private scheme: { readonly index: number; readonly name: string };
  private intervalSection: string;
  /** What the store is known to hold, by section and key. */
  private readonly known = new Map<string, Record<string, string>>();

  constructor(
    private readonly kernel: Kernel,
    queue: ChartQueue,
  ) {
    this.sections = {
      login: kernel.getLoginPreferences(),
      common: kernel.getChartPreferences("COMMON"),
      frames: kernel.getChartPreferences("FRAME_"),
    };
    this.scheme = this.chosenScheme;
    this.intervalSection = this.chosenIntervalSection;
    const { name, decDigCount } = kernel.getCurrency(kernel.chart_currency);
    this.chart = new Chart(
      { id: kernel.chart_currency, name, decDigCount },
      new BarChart(() => kernel.storage.graph_bars),
      kernel,
      () => queue.save(this),
    );
  }

  private get chosenScheme() {
    return { index: this.kernel.chart_scheme_index, name: this.kernel.chart_scheme };
  }

  private get chosenIntervalSection(): string {
    return this.kernel.chart_interval_per_cur ? this.sections.common : this.sections.login;
  }

  /** Follows the login's chart settings; true when the scheme is another one. */
  takeSettings(): boolean {
    const before = this.scheme;
    this.scheme = this.chosenScheme;
    this.intervalSection = this.chosenIntervalSection;
    return this.scheme.index !== before.index;
  }

  async load(): Promise<void> {
    const { chart, kernel } = this;
    const stored = await storedInt(this.intervalSection, "chart_interval", kernel.chart_interval);
    chart.interval =
      [stored, kernel.chart_interval].find((one) => TIMEFRAMES.includes(one)) ?? chart.interval;
    const index = await storedInt(this.sections.common, "chart_scheme_index", this.scheme.index);
    this.scheme = { ...this.scheme, index };
    await loadChart(chart, this.sections, kernel.chart_depths);
  }

  /** Takes all values in one step and writes together those that differ: a full chart has a thousand. */
  async save(): Promise<void> {
    const values = chartValues(this.chart, this.sections);
    values.push(
      [this.intervalSection, asTexts({ chart_interval: this.chart.interval })],
      [
        this.sections.common,
        asTexts({ chart_scheme: this.scheme.name, chart_scheme_index: this.scheme.index }),
      ],
    );
    const news: [section: string, key: string, text: string][] = [];
    for (const [section, texts] of values) {
      const known = this.known.get(section) ?? {};
      for (const key in texts) if (known[key] !== texts[key]) news.push([section, key, texts[key]]);
      this.known.set(section, Object.assign(known, texts));
    }
    // At the first save all are news, though most were just loaded.
    const stored = await Promise.all(news.map(([section, key]) => getSettingValue(section, key, ABSENT)));
    await Promise.all(news.map((one, k) => stored[k] !== one[2] && setSettingValue(...one)));
  }
}
