import { measureChartTaps } from "./support/chartTaps";

// A chart of 1,000 bars is filled with indicators on a slow phone: from each finger that leaves the screen to the
// picture of what it has asked for.

/** Those over the prices first: the chart has room for their names only while the price pane is high. */
const KINDS = [
  "Ichimoku",
  "Alligator",
  "Bollinger Bands",
  "Parabolic",
  "MACD",
  "ADX",
  "Stochastic",
  "CCI",
  "RSI",
];

await measureChartTaps(async (terminal, measure) => {
  const catalogue = { element: "[role=dialog] input[type=search]" };
  for (const [k, kind] of KINDS.entries()) {
    if (k > 0) await measure("tap to the list", "Indicators", { element: "[aria-label^='↕']" });
    await measure("tap to the catalogue", k > 0 ? "Add" : "Indicators", catalogue);
    await measure("tap to the dialog", kind, { element: "[aria-label=OK]" });
    await measure("approve to the drawn indicator", "OK", { text: kind });
    await terminal.tap("Back");
  }
});
