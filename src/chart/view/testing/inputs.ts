/*
 * Turns a short list of wishes into the inputs the chart view takes from its page. A page chart is
 * built over the given bars and set up first, then `viewInputs` reads it together with made-up
 * orders and positions. Objects and indicators bypass that chart: their entries are laid over the
 * result as texts. Colours alone need no bars, so they come from a chart without them.
 */
import { get_default_color } from "#/chart/colors";
import { BAR_VIEW } from "#/chart/enums";
import { chartColors } from "#/chart/page/bridge/colors";
import { viewInputs } from "#/chart/page/bridge/inputs";
import { BarChart } from "#/chart/page/model/BarChart";
import { Chart } from "#/chart/page/model/Chart";
import { type InstrumentId, Int64 } from "#/core/ids";
import { TOrder, TPosition } from "#/protocol/model/positions";
import type { ChartColors, ChartInputs, ObjectEntry } from "../inputs";
import type { ModelBar } from "../model/bars";
import { indicatorText } from "./settings";

export interface Wishes {
  readonly bars: readonly ModelBar[];
  readonly minutes: number;
  readonly precision: number;
  readonly scheme: number;
  /**
   * A bare number is a type with its default settings; a pair also replaces members of its "data",
   * even the id and tag.
   */
  readonly indicators?: readonly (number | readonly [type: number, change: object])[];
  readonly objects?: readonly ObjectEntry[];
  readonly orders?: number;
  readonly positions?: number;
  /** The view's number. */
  readonly drawType?: number;
  readonly barWidth?: number;
  readonly scroll?: number;
}

const newChart = (scheme: number, decDigCount = 5, bars: readonly ModelBar[] = []) =>
  new Chart(
    { id: 6 as InstrumentId, name: "EURUSD", decDigCount },
    new BarChart(() => bars),
    { getDefaultColor: (id) => get_default_color(scheme, id) },
    () => {},
  );

export const schemeColors = (scheme: number): ChartColors => chartColors(newChart(scheme));

/** What the chart page gives the view. Indicators and objects come as texts, so that they can be such as no model would send. */
export function chartInputs(wishes: Wishes): ChartInputs {
  const { bars, scheme, indicators = [] } = wishes;
  const chart = newChart(scheme, wishes.precision, bars);
  chart.interval = wishes.minutes;
  // 0, the default, gives candles, 1 bars and 2 lines.
  chart.bar_view = [BAR_VIEW.eCandles, BAR_VIEW.eBars, BAR_VIEW.eLines][wishes.drawType ?? 0];
  // A width of 0 counts as not given.
  if (wishes.barWidth) chart.time.setBarWidth(wishes.barWidth);
  chart.time.axis.scroll = wishes.scroll ?? 0;

  // Bars stand newest first, and at least one is needed.
  const newest = bars[0].closePrice;
  // Even k lies below the newest price, odd k above, each further out: at 1.0000, k = 0 gives
  // 0.9994 and k = 1 gives 1.0012.
  const near = (k: number) => newest * (1 + (k % 2 ? 1 : -1) * 0.0006 * (k + 1));
  const orders = Array.from({ length: wishes.orders ?? 0 }, (_, k) => {
    const buy = k % 2 === 0;
    const idOrder = new Int64(123 + k, 0);
    return Object.assign(new TOrder(), { idOrder, priceABS: near(k), buy, stop: buy, active: true });
  });
  // Starting at k + 2 keeps the first position off the prices of the first two orders.
  const positions = Array.from({ length: wishes.positions ?? 0 }, (_, k) =>
    Object.assign(new TPosition(), {
      idDeal: new Int64(77 + k, 0),
      openRate: near(k + 2),
      vol1: k % 2 ? -1 : 1,
    }),
  );
  return {
    ...viewInputs(chart, { ask: newest * 1.0001, orders, positions }),
    graphObjects: wishes.objects ?? [],
    addIndicators: indicators.map((wish, k) => {
      const [type, change] = typeof wish === "number" ? [wish, {}] : wish;
      return { operation: 3, chartType: type, params: indicatorText(type, scheme, k + 1, change) };
    }),
    frameHeights: [],
  };
}
