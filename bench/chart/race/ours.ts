/*
 * Draws the shared bars, trend lines and orders with the app's own chart, set up to match the
 * klinecharts racer. `chartInputs` makes the inputs, the orders are then put into the price data
 * set, and `openChart` builds the chart that takes the quotes.
 */
import { TChartType, TObjType_type } from "#/chart/enums";
import { openChart } from "#/chart/view/openChart";
import { chartInputs } from "#/chart/view/testing/inputs";
import { objectText } from "#/chart/view/testing/settings";
import { bars, orders, type Racer, trendLines } from "./load";

/**
 * An indicator with settings of its own is a pair of type and settings; a bare type takes the
 * defaults. The five periods must match those of the rival, or the two charts do unequal work.
 */
const average = (period: number) => [TChartType.eMovingAverage, { period }] as const;

export function start(host: HTMLElement): Racer {
  host.style.position = "relative";
  host.style.touchAction = "none";
  const inputs = chartInputs({
    bars,
    minutes: 5,
    precision: 5,
    scheme: 5,
    indicators: [
      ...[5, 10, 20, 50, 100].map(average),
      TChartType.eBollinger,
      TChartType.eMACD,
      TChartType.eRSI,
      TChartType.eStochastic,
      TChartType.eCCI,
    ],
    objects: trendLines.map(({ from, to }, k) => ({
      operation: 3,
      params: objectText(
        TObjType_type.eTrendline,
        5,
        `line ${k}`,
        {
          time0: from.time.get(),
          rate0: from.lowPrice.toFixed(5),
          time1: to.time.get(),
          rate1: to.highPrice.toFixed(5),
        },
        false,
      ),
    })),
  });
  const [prices] = inputs.data.candleData.dataSets;
  // Buy orders take the colour of rising bars and the others that of falling ones: ID 100 is a
  // buy, ID 101 is not.
  const levels = orders.map(({ price, text, buy }) => ({
    priceABS: price,
    description: text,
    buy,
    color: buy ? prices.config.increasingColor : prices.config.decreasingColor,
  }));
  const chart = openChart(
    host,
    { ...inputs, data: { candleData: { dataSets: [{ ...prices, orders: levels }] } } },
    () => {},
  );
  return { quote: (bid) => chart.onQuote({ bid, ask: bid + 0.0001 }) };
}
