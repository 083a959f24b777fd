import type { Page } from "playwright-core";

export interface TraceEvent {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  /** Microseconds of processor time, so that other programs on the machine do not count. */
  tdur?: number;
  args: { name?: string; frame_reporter?: FrameReport };
}

/** What became of one frame, or of the page's own share in it. */
interface FrameReport {
  frame_sequence: number;
  state: string;
  /** A part of the page had not been drawn yet. */
  has_missing_content: boolean;
}

const CATEGORIES = ["disabled-by-default-devtools.timeline", "cc", "benchmark", "__metadata"];

/** What the browser did meanwhile. */
export async function record(page: Page, meanwhile: () => Promise<unknown>): Promise<TraceEvent[]> {
  const browser = page.context().browser();
  if (!browser) throw new Error("A page without a browser");
  await browser.startTracing(page, { categories: CATEGORIES });
  await meanwhile();
  return JSON.parse(String(await browser.stopTracing())).traceEvents;
}

/** The lengths in milliseconds of the tasks on the page's main thread. */
export function tasks(events: readonly TraceEvent[]): number[] {
  const threads = new Map<string, number[]>();
  for (const { name, pid, tid, args } of events) {
    if (name === "thread_name" && args.name === "CrRendererMain") threads.set(`${pid} ${tid}`, []);
  }
  for (const { name, pid, tid, tdur = 0 } of events) {
    if (name === "RunTask") threads.get(`${pid} ${tid}`)?.push(tdur / 1000);
  }
  return [...threads.values()].reduce((busiest, one) => (one.length > busiest.length ? one : busiest), []);
}

/** The frames in which something was to move, those that never came, and those with a part of the page missing. */
export function frames(events: readonly TraceEvent[]): { due: number; dropped: number; incomplete: number } {
  const reports = events.flatMap(({ name, ph, args }) =>
    name === "PipelineReporter" && ph === "b" ? (args.frame_reporter ?? []) : [],
  );
  const numbers = (wanted: (report: FrameReport) => boolean) =>
    new Set(reports.filter(wanted).map((report) => report.frame_sequence));
  const due = numbers(({ state }) => state !== "STATE_NO_UPDATE_DESIRED");
  const shown = numbers(({ state }) => state.startsWith("STATE_PRESENTED"));
  const incomplete = numbers((report) => report.has_missing_content);
  return { due: due.size, dropped: due.size - shown.size, incomplete: incomplete.size };
}
