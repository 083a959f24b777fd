import type { ChartEvent } from "#/chart/view/inputs";
import type { Chart } from "../model/Chart";

/** Copies members of the report into the fields that `names` gives them. One that is missing or unfit keeps its value. */
function take<Target>(
  target: Target,
  report: ChartEvent,
  names: Readonly<Record<string, keyof Target>>,
): void {
  for (const [member, field] of Object.entries(names)) {
    const value = report[member];
    if (typeof value !== typeof target[field]) continue;
    if (typeof value !== "number" || Number.isFinite(value)) target[field] = value as Target[keyof Target];
  }
}

/** `scroll` names the member that tells how far the bars are scrolled. */
function takePlace({ time }: Chart, report: ChartEvent, scroll: string): void {
  take(time.axis, report, { [scroll]: "scroll", barWidth: "barWidth", barSpace: "barSpace" });
  take(time, report, {
    niceIndex: "nice_index",
    firstVisibleIndex: "first_visible_index",
    lastVisibleIndex: "last_visible_index",
  });
}

/** By the report's `command`. */
const commands: readonly ((chart: Chart, report: ChartEvent) => void)[] = [
  function heights({ panes }, { initHeight }) {
    const shares = String(initHeight).replace(/[[\]]/g, "").split(",").map(Number);
    for (const [k, pane] of panes.draw_frames.entries()) if (shares[k] > 0) pane.share = shares[k];
  },
  function scale(chart, report) {
    takePlace(chart, report, "chartScrollPos");
    take(chart, report, { crosshairMode: "crosshair", crosshairModeTag: "crosshairModeTag" });
    take(chart.switches, report, { showOrders: "show_orders", showPositions: "show_positions" });
    const pane = chart.panes.byTag(report.tag);
    if (!pane) return;
    take(pane, report, {
      enabled: "autoscale",
      scaleFactor: "scale_factor",
      scrollPos: "scroll_pos",
      scrollHeight: "scroll_height",
    });
  },
  function currentPane({ panes }, { tag }) {
    panes.current_frame = panes.byTag(tag) ?? panes.current_frame;
  },
  function step({ time }, report) {
    take(time, report, { step: "bar_step" });
  },
  function place(chart, report) {
    takePlace(chart, report, "scrollPos");
  },
];

/** Takes what the user's fingers have changed in the view. */
export function updateChartState(chart: Chart, report: ChartEvent): void {
  const command = commands[Number(report.command)];
  if (!command) return;
  command(chart, report);
  chart.saveStates();
}
