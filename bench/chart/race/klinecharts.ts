/*
 * Draws the shared bars, trend lines and orders with klinecharts, as the rival to the app's own
 * chart. The bars are converted once, when the module loads; `start` then hands them over through
 * a data loader and keeps the callback by which the library takes later changes of a bar.
 */
import { init, type KLineData } from "klinecharts";
import { bars, orders, type Racer, trendLines } from "./load";

/**
 * The shared bars run from newest to oldest and the library wants them by rising time in
 * milliseconds. A copy is reversed, since `reverse` would turn the shared array around.
 */
const data = [...bars].reverse().map(
  (bar): KLineData => ({
    timestamp: bar.time.ttime.toSeconds() * 1000,
    open: bar.openPrice,
    high: bar.highPrice,
    low: bar.lowPrice,
    close: bar.closePrice,
    volume: bar.volume,
  }),
);

export function start(host: HTMLElement): Racer {
  const chart = init(host, { timezone: "UTC" });
  if (!chart) throw new Error("no chart");
  // Does nothing until the library subscribes and gives its own callback.
  let update: (bar: KLineData) => void = () => {};
  chart.setSymbol({ ticker: "EURUSD", pricePrecision: 5 });
  chart.setPeriod({ type: "minute", span: 5 });
  chart.setDataLoader({
    getBars: ({ callback }) => callback(data, false),
    subscribeBar: ({ callback }) => {
      update = callback;
    },
  });
  const candles = "candle_pane";
  // `true` stacks the indicator on its pane; the Bollinger bands would otherwise take the place of
  // the averages.
  chart.createIndicator({ name: "MA", calcParams: [5, 10, 20, 50, 100], paneId: candles }, true);
  chart.createIndicator({ name: "BOLL", paneId: candles }, true);
  chart.createIndicator("MACD");
  chart.createIndicator({ name: "RSI", calcParams: [14] });
  chart.createIndicator("KDJ");
  chart.createIndicator({ name: "CCI", calcParams: [14] });
  chart.setBarSpace(9.45);
  for (const { from, to } of trendLines) {
    chart.createOverlay({
      name: "segment",
      points: [
        { timestamp: from.time.ttime.toSeconds() * 1000, value: from.lowPrice },
        { timestamp: to.time.ttime.toSeconds() * 1000, value: to.highPrice },
      ],
    });
  }
  for (const { price, text } of orders) {
    chart.createOverlay({ name: "simpleTag", extendData: text, points: [{ value: price }] });
  }
  const newest = data[data.length - 1];
  // The timestamp stays that of the newest bar, so a quote changes this bar and adds none.
  return { quote: (close) => update({ ...newest, close }) };
}
