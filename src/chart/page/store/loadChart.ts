/*
 * Rebuilds a chart from its stored sections, replacing damaged values by defaults and leaving out
 * what cannot be used. The view's settings come first, then the panes one by one, each with its
 * objects and indicators. Shares and names are mended after the last pane is in, because both
 * depend on all panes together, and the current pane is looked up by its tag at the end.
 */
import { BAR_VIEW } from "#/chart/enums";
import { generateUuid } from "#/chart/generateUuid";
import { IChart } from "#/chart/indicators/IChart";
import { loadObject } from "#/chart/objects/record";
import { storedFloat, storedInt } from "#/chart/stored";
import { shareWithNew } from "#/chart/view/model/layout";
import { TGraphInterval } from "#/core/enums";
import { getSettingBool, getSettingValue } from "#/core/settings";
import { CTTime } from "#/core/time";
import type { Chart } from "../model/Chart";
import { DrawFrame } from "../model/DrawFrame";
import type { Panes } from "../model/Panes";
import { SWITCHES } from "../model/switches";
import { type ChartSections, indicatorSections, objectSections, storedSections } from "./sections";

/**
 * In seconds, the unit that Shift counts in.
 */
const WEEK = TGraphInterval.FixedGraphInterval_W1 * 60;

/** Fills a new chart with whatever can be saved of the stored one. Objects older than `weeks` are left out. */
export async function loadChart(chart: Chart, sections: ChartSections, weeks: number): Promise<void> {
  await loadView(chart, sections.login);

  const cutOff = new CTTime();
  cutOff.GetLocalTTime();
  cutOff.Shift(-weeks * WEEK);
  const { panes } = chart;
  const stored = await storedSections(sections.frames, [sections.common, "frame_count"], "indicatorCount");
  // The price pane is always there, whatever its section lacks.
  const price = `${sections.frames}0`;
  // The set puts the price pane first and loads it once, whether or not its section was found.
  // Each pane is awaited before the next, so they are taken in stored order.
  for (const section of new Set([price, ...stored])) {
    const pane = section === price ? panes.chart_frame : new DrawFrame();
    await loadPane(chart, pane, section, cutOff);
  }
  mendShares(panes.draw_frames);
  mendNames(panes);
  const tag = await getSettingValue(sections.common, "currentFrameTag", "");
  panes.current_frame = panes.byTag(tag) ?? panes.chart_frame;
}

async function loadView(chart: Chart, section: string): Promise<void> {
  const { switches, time } = chart;
  for (const name of SWITCHES) switches[name] = await getSettingBool(section, name, switches[name]);
  const view = await storedInt(section, "bar_view", chart.bar_view);
  // A numeric enum has its values as keys too, so `in` asks whether a member has this number.
  chart.bar_view = view in BAR_VIEW ? view : BAR_VIEW.eBars;
  time.bar_step = await storedInt(section, "bar_step", time.bar_step);
  const width = await storedFloat(section, "bar_width", 0);
  // 8.4 becomes 8, but 0.6 would be cut to 0 and so stays 0.6. Zero stands for a missing width and
  // leaves the chart's own.
  if (width > 0) time.setBarWidth(Math.trunc(width) || width);
}

/** The view makes its panes from the indicators' kinds, so these decide where they go, not the section. */
async function loadPane(chart: Chart, pane: DrawFrame, section: string, cutOff: CTTime): Promise<void> {
  pane.share = await storedFloat(section, "init_height", 0.3);
  pane.autoscale = await getSettingBool(section, "autoscale", true);
  pane.scale_factor = await storedFloat(section, "scale_factor", 1);
  pane.scroll_pos = await storedFloat(section, "scroll_pos", 0);
  pane.scroll_height = await storedFloat(section, "scroll_height", 0);

  for (const one of await storedSections(objectSections(section), [section, "GObjectCount"], "type")) {
    const gobject = await loadObject(one, chart, pane, cutOff);
    if (gobject) pane.gobject_list.push(gobject);
  }

  const stored = await storedSections(indicatorSections(section), [section, "indicatorCount"], "chart_type");
  for (const one of stored) {
    const indicator = await IChart.load(one, chart);
    if (!indicator) continue;
    // The first indicator with a window claims the pane and brings it into the chart; a pane that
    // gets none never joins. The others go through addIndicator, so an average stored in a lower
    // pane moves to the price pane.
    if (indicator.isHasWindow() && !pane.isChartFrame && pane.indicators.length === 0) {
      pane.indicators.push(indicator);
      chart.panes.draw_frames.push(pane);
    } else chart.panes.addIndicator(indicator);
  }
}

/** The last pane takes what the others leave, and there must be something. */
function mendShares(panes: readonly DrawFrame[]): void {
  // With 0.5 and 0.1 stored, the last pane gets 1 - 0.5 = 0.5.
  const rest = panes.slice(0, -1).reduce((left, { share }) => left - share, 1);
  // If nothing is left, as with 1 and 0.3, or a share is not positive, the panes get shares as if
  // they were added one after another.
  if (rest > 0 && panes.every(({ share }) => share > 0)) panes[panes.length - 1].share = rest;
  else for (const k of panes.keys()) shareWithNew(panes.slice(0, k + 1));
}

/** The lists and the view tell objects and indicators apart by these. */
function mendNames(panes: Panes): void {
  const taken = new Set<string | number>([panes.chart_frame.getTag()]);
  // The first holder keeps a repeated name and later ones get another. Ids and tags share one set,
  // so an id cannot equal a tag either.
  const unique = <Name extends string | number>(name: Name, another: () => Name): Name => {
    const free = taken.has(name) ? another() : name;
    taken.add(free);
    return free;
  };
  for (const gobject of panes.gobjects) gobject.id = unique(gobject.id, generateUuid);
  for (const indicator of panes.indicators) {
    indicator.tag = unique(indicator.tag, generateUuid);
    indicator.id = unique(indicator.id, () => panes.getIndicatorsNextId());
  }
}
