/*
 * Draws the dragged object first, then the crosshair or the measurer, whichever tool is on. The
 * object is drawn within the clip of its pane, and its label after that, as the margins lie
 * outside the clip.
 */
import { CrosshairMode } from "#/chart/enums";
import type { ChartState } from "../model/ChartState";
import type { Brush } from "./Brush";
import { paintCrosshair } from "./crosshair";
import { paintMeasurer } from "./measurer";
import { paintObject } from "./objects";
import { markOf, paintPriceLabels } from "./priceMargin";
import { Tags } from "./Tags";
import { paintTimeLabels } from "./timeMargin";

/** What moves with a finger, above everything else. */
export function paintTools(brush: Brush, state: ChartState): void {
  paintDragged(brush, state);
  if (state.tool === CrosshairMode.eCrosshair) paintCrosshair(brush, state);
  if (state.tool === CrosshairMode.eMeasurer) paintMeasurer(brush, state);
}

function paintDragged(brush: Brush, state: ChartState): void {
  const { axis, dragged } = state;
  if (!dragged) return;
  const pane = state.paneOf(dragged);
  brush.inside(axis.left, pane.top, axis.right, pane.bottom, () =>
    paintObject(brush, state, pane, dragged, new Tags(brush, state, [])),
  );
  // The first anchor gives both time and price; kind.marked decides which margin tells it, and
  // with any other value neither does.
  const mark = { ...dragged.anchors[0], ...markOf(dragged, state) };
  if (dragged.kind.marked === "price") paintPriceLabels(brush, state, pane, [mark]);
  if (dragged.kind.marked === "time") paintTimeLabels(brush, state, [mark]);
}
