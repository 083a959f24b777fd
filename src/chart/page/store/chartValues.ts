/*
 * Flattens a chart into pairs of a section name and its texts, ready for the settings store. The
 * view's settings go under the login, the number of panes and the current pane's tag under the
 * chart's common section, and each pane brings its own section followed by those of its objects
 * and indicators. Sections are numbered by position, so loadChart finds them by counting up.
 */
import { saveObject } from "#/chart/objects/record";
import type { StoredValues } from "#/chart/stored";
import { _TTIME_UNDEF_ } from "#/core/nulls";
import type { Chart } from "../model/Chart";
import type { DrawFrame } from "../model/DrawFrame";
import { type ChartSections, indicatorSections, objectSections } from "./sections";

/** A section may stand more than once. */
export type SectionValues = readonly [section: string, values: StoredValues];

/**
 * true becomes "1" and false "0"; a number such as 0.5 becomes "0.5".
 */
export const asTexts = (values: Readonly<Record<string, string | number | boolean>>): StoredValues =>
  Object.fromEntries(
    Object.entries(values).map(([key, value]) => [key, String(typeof value === "boolean" ? +value : value)]),
  );

/** Everything that the store is to hold of the chart at this moment. */
export function chartValues(chart: Chart, sections: ChartSections): SectionValues[] {
  const { draw_frames, current_frame } = chart.panes;
  const view = {
    ...chart.switches,
    bar_view: chart.bar_view,
    bar_step: chart.time.bar_step,
    bar_width: chart.time.axis.barWidth,
    scroll_time: _TTIME_UNDEF_,
  };
  return [
    [sections.login, asTexts(view)],
    [sections.common, asTexts({ frame_count: draw_frames.length, currentFrameTag: current_frame.getTag() })],
    ...draw_frames.flatMap((pane, k) => paneValues(pane, sections.frames + k)),
  ];
}

function paneValues(pane: DrawFrame, section: string): SectionValues[] {
  // The price series counts as the first of its pane, though it stores nothing.
  const first = pane.isChartFrame ? 1 : 0;
  const own = asTexts({
    isChartFrame: pane.isChartFrame,
    init_height: pane.share,
    autoscale: pane.autoscale,
    scale_factor: pane.scale_factor,
    scroll_pos: pane.scroll_pos,
    scroll_height: pane.scroll_height,
    caption: pane.getCaption(),
    GObjectCount: pane.gobject_list.length,
    indicatorCount: first + pane.indicators.length,
  });
  // A price pane with two indicators stores a count of 3 and the sections Indicator_1 and
  // Indicator_2. Indicator_0 stays unwritten, and storedSections passes over it as a gap.
  return [
    [section, own],
    ...pane.gobject_list.map((one, k): SectionValues => [objectSections(section) + k, saveObject(one)]),
    ...pane.indicators.map(
      (one, k): SectionValues => [indicatorSections(section) + (first + k), one.saveStates()],
    ),
  ];
}
