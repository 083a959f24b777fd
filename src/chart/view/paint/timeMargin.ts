/*
 * Lays out and paints the margin under the last pane: times along the axis, labels for objects
 * marked by time, and labels for a tool's points. placeLabels gives the spans, timeMargin leaves
 * out the times they touch, and the two exported painters draw the result. paintTimeLabels paints
 * over a margin that is already there, so it works out that layout again to learn what its own
 * labels would cut.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import { fullTime, labelGap, periodGap } from "../model/timeLabels";
import { apart, around, type Span, touches } from "./apart";
import type { Brush } from "./Brush";
import { markOf } from "./priceMargin";

const TEXT = 11;
/** Beside the text of a label. */
const PADDING = 7;

interface Mark {
  readonly time: number;
  readonly back: string;
  readonly color: string;
}

type Label = Mark & Span & { readonly text: string };

/**
 * The margin begins where the lowest pane ends, so there has to be at least one pane.
 */
const topOf = ({ panes }: ChartState) => panes[panes.length - 1].bottom;

/** Labels for these moments, beside each other where they would overlap. */
function placeLabels(brush: Brush, { axis, bars }: ChartState, marks: readonly Mark[]): Label[] {
  // Set before any width is measured. It stays in force for the times as well, so this has to run
  // even without marks.
  brush.font(TEXT);
  const seen = marks
    .map((mark) => ({ ...mark, x: axis.x(bars.indexAt(mark.time)), text: fullTime(mark.time, bars.slot) }))
    .filter(({ x }) => x >= axis.left && x <= axis.right);
  // All labels get the width of the widest text, and the 0 keeps an empty list from giving
  // -Infinity. A text of 60 gives 74, and apart is asked for 76, which leaves a gap of 2.
  const width = Math.max(0, ...seen.map(({ text }) => brush.widthOf(text))) + 2 * PADDING;
  const lines = seen.map(({ x }) => x);
  // A label may reach as far as axis.width, under the price margin, though its time has to lie
  // between left and right.
  return apart(lines, width + 2, { from: axis.left, to: axis.width }).flatMap((x, k) =>
    x === undefined ? [] : { ...seen[k], ...around(x, width) },
  );
}

function paintLabels(brush: Brush, state: ChartState, labels: readonly Label[]): void {
  const top = topOf(state) + 4;
  for (const { text, back, color, from, to } of labels) {
    brush.context.fillStyle = back;
    brush.box(from, top, to, top + 20);
    brush.context.fillStyle = color;
    brush.text(text, from + PADDING, top + 10.5);
  }
}

/** Labels of what moves with a finger. What they touch in the margin beneath is hidden whole. */
export function paintTimeLabels(brush: Brush, state: ChartState, marks: readonly Mark[]): void {
  const own = placeLabels(brush, state, marks);
  const { labels, times } = timeMargin(brush, state);
  brush.context.fillStyle = cssColor(state.colors.backGroundColor) ?? "";
  for (const span of [...labels, ...times]) {
    // Begins 4 below the panes, so the strip of the periods stays.
    if (touches(span, own)) brush.box(span.from, topOf(state) + 4, span.to, state.height);
  }
  paintLabels(brush, state, own);
}

/** What stands in the margin under the panes. */
function timeMargin(brush: Brush, state: ChartState) {
  const { axis, panes } = state;
  const marks = panes
    .flatMap((pane) => state.restingObjects(pane))
    .filter(({ kind }) => kind.marked === "time")
    .map((object) => ({ time: object.anchors[0].time, ...markOf(object, state) }));
  const labels = placeLabels(brush, state, marks);
  const times: (Span & { text: string; strong: boolean })[] = [];
  for (const index of state.labels.select(labelGap(axis.pitch))) {
    const x = axis.x(index);
    if (x < axis.left || x > axis.right) continue;
    const { text, strong } = state.labels.text(index);
    // This leaves 1 free on either side of the text, which is why it is painted at from + 1.
    const span = around(x, brush.widthOf(text) + 2);
    if (span.from >= 0 && !touches(span, labels)) times.push({ text, strong, ...span });
  }
  return { labels, times };
}

export function paintTimeMargin(brush: Brush, state: ChartState): void {
  const { context } = brush;
  const { axis, colors, height } = state;
  const top = topOf(state);
  context.fillStyle = cssColor(colors.backGroundColor) ?? "";
  brush.box(0, top, axis.width, height);
  if (state.showPeriods) paintPeriods(brush, state, top);

  const { labels, times } = timeMargin(brush, state);
  paintLabels(brush, state, labels);
  for (const { text, strong, from } of times) {
    context.fillStyle = cssColor(colors.textColor, strong ? 1 : 0.7) ?? "";
    brush.text(text, from + 1, top + 15);
  }
}

/** A strip in two colours that change with each period. */
function paintPeriods(brush: Brush, state: ChartState, top: number): void {
  const { axis, colors, labels } = state;
  const starts = labels.separators(periodGap(axis.pitch));
  brush.context.fillStyle = cssColor(colors.periodActiveColor, 0.8) ?? "";
  // Every second period is painted and the others keep the background. With three starts, one
  // strip runs from the first to the second and another from the third to axis.last.
  for (let k = 0; k < starts.length; k += 2) {
    const from = axis.x(starts[k]);
    const to = k + 1 < starts.length ? axis.x(starts[k + 1]) : axis.x(axis.last);
    if (to > axis.left && from < axis.right) {
      brush.box(Math.max(from, axis.left), top + 2, Math.min(to, axis.right), top + 4);
    }
  }
}
