/*
 * Fills the given element with the app's own chart under a heavy load, and returns a racer whose
 * quotes go straight to that chart. What the chart reports is dropped.
 */
import { TChartType } from "#/chart/enums";
import { openChart } from "#/chart/view/openChart";
import { chartInputs } from "#/chart/view/testing/inputs";
import { makeBars } from "#/chart/view/testing/market";
import type { Racer } from "./load";

/** As much as a chart may hold: 8000 bars and 15 indicators in 10 panes. */
export function start(host: HTMLElement): Racer {
  // The chart's absolutely placed parts need a positioned host, and without `touchAction` the
  // browser would take a finger's drag for scrolling.
  host.style.position = "relative";
  host.style.touchAction = "none";
  // Six of the indicators lie over the prices and nine take a pane each: 1 + 9 = 10 panes.
  const chart = openChart(
    host,
    chartInputs({
      bars: makeBars(8000, 1.07123, 5),
      minutes: 5,
      precision: 5,
      scheme: 5,
      orders: 5,
      positions: 5,
      indicators: [
        TChartType.eMovingAverage,
        TChartType.eBollinger,
        TChartType.eEnvelopes,
        TChartType.eAlligator,
        TChartType.eIchimoku,
        TChartType.eParabolic,
        TChartType.eMACD,
        TChartType.eRSI,
        TChartType.eStochastic,
        TChartType.eCCI,
        TChartType.eADX,
        TChartType.eAwesome,
        TChartType.eATR,
        TChartType.eMFI,
        TChartType.eVolumes,
      ],
    }),
    () => {},
  );
  return { quote: (bid) => chart.onQuote({ bid, ask: bid + 0.0001 }) };
}
