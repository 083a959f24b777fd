import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import { fullTime, labelGap, periodGap } from "../model/timeLabels";
import { apart } from "./apart";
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

/** Labels for these moments, beside each other where they would overlap. Returns what they cover. */
export function paintTimeLabels(
  brush: Brush,
  { axis, bars, panes }: ChartState,
  marks: readonly Mark[],
): readonly (readonly [left: number, right: number])[] {
  const { context } = brush;
  const top = panes[panes.length - 1].bottom + 4;
  brush.font(TEXT);
  const seen = marks
    .map((mark) => ({ ...mark, x: axis.x(bars.indexAt(mark.time)), text: fullTime(mark.time, bars.slot) }))
    .filter(({ x }) => x >= axis.left && x <= axis.right);
  const width = Math.max(0, ...seen.map(({ text }) => brush.widthOf(text))) + 2 * PADDING;
  const inside = (x: number) => Math.min(Math.max(x, axis.left + width / 2), axis.width - width / 2);
  const places = apart(
    seen.map(({ x }) => ({ at: inside(x), weight: 1 })),
    width + 2,
  );
  return seen.map(({ text, back, color }, k) => {
    const left = places[k] - width / 2;
    context.fillStyle = back;
    brush.box(left, top, left + width, top + 20);
    context.fillStyle = color;
    brush.text(text, left + PADDING, top + 10.5);
    return [left, left + width];
  });
}

/** The margin under the panes. */
export function paintTimeMargin(brush: Brush, state: ChartState): void {
  const { context } = brush;
  const { axis, colors, height, labels, panes } = state;
  const top = panes[panes.length - 1].bottom;
  context.fillStyle = cssColor(colors.backGroundColor) ?? "";
  brush.box(0, top, axis.width, height);
  if (state.showPeriods) paintPeriods(brush, state, top);

  const covered = paintTimeLabels(
    brush,
    state,
    panes
      .flatMap((pane) => state.restingObjects(pane))
      .filter(({ kind }) => kind.marked === "time")
      .map((object) => ({ time: object.anchors[0].time, ...markOf(object, state) })),
  );
  brush.font(TEXT);
  for (const index of labels.select(labelGap(axis.pitch))) {
    const x = axis.x(index);
    if (x < axis.left || x > axis.right) continue;
    const { text, strong } = labels.text(index);
    const left = x - brush.widthOf(text) / 2;
    const right = 2 * x - left;
    if (left < 0 || covered.some(([from, to]) => right > from && left < to)) continue;
    context.fillStyle = cssColor(colors.textColor, strong ? 1 : 0.7) ?? "";
    brush.text(text, left, top + 15);
  }
}

/** A strip in two colours that change with each period. */
function paintPeriods(brush: Brush, state: ChartState, top: number): void {
  const { axis, colors, labels } = state;
  const starts = labels.separators(periodGap(axis.pitch));
  brush.context.fillStyle = cssColor(colors.periodActiveColor, 0.8) ?? "";
  for (let k = 0; k < starts.length; k += 2) {
    const from = axis.x(starts[k]);
    const to = k + 1 < starts.length ? axis.x(starts[k + 1]) : axis.x(axis.last);
    if (to > axis.left && from < axis.right) {
      brush.box(Math.max(from, axis.left), top + 2, Math.min(to, axis.right), top + 4);
    }
  }
}
