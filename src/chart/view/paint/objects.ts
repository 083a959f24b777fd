/*
 * Paints one object from the shape that `shapeOf` finds for it: filling, guides, lines, texts and,
 * if it is selected, handles, each over the one before. Texts go through the `Tags` passed in, so
 * they give way to what was written there earlier. Without a shape nothing is painted and no place
 * is taken.
 */
import { TObjType_type } from "#/chart/enums";
import { fromRate } from "#/core/format";
import { cssColor } from "../color";
import type { Pen } from "../indicators/plot";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { GraphObject } from "../objects/GraphObject";
import { type Area, clip, type Segment } from "../objects/geometry";
import { shapeOf } from "../objects/hit";
import type { Brush } from "./Brush";
import type { Tags } from "./Tags";

const HANDLE = 5;

/** An object within its pane; the caller has clipped to it. */
export function paintObject(
  brush: Brush,
  state: ChartState,
  pane: Pane,
  object: GraphObject,
  tags: Tags,
): void {
  const plane = state.plane(pane);
  const shape = shapeOf(object, plane);
  if (!shape) return;
  const { context } = brush;

  if (shape.area) {
    context.fillStyle = cssColor(object.secondColor, 0.2) ?? "transparent";
    brush.polygon(shape.area);
  }
  if (shape.guides) {
    context.globalAlpha = 0.5;
    stroke(brush, { color: object.color, width: 1, dashed: true }, shape.guides, plane.area);
    // The context keeps its alpha, so without this the lines and handles would be faint as well.
    context.globalAlpha = 1;
  }
  stroke(brush, object, shape.lines, plane.area);

  for (const { at, text, price } of shape.labels ?? []) {
    const value = object.showValue && price !== undefined ? `  ${fromRate(price, state.decimals(pane))}` : "";
    // Where the label's point lies left of the pane, the text starts 4 pixels inside it and stays
    // readable.
    tags.write(text + value, Math.max(at.x, plane.area.left) + 4, at.y - 1, object.color);
  }
  if (!object.selected) return;
  const color =
    object.type === TObjType_type.eEllipse ? cssColor(state.colors.ellipseSelColor) : object.handleColor;
  for (const handle of shape.handles) {
    context.fillStyle = color ?? object.handleColor;
    brush.disc(handle, HANDLE);
    context.fillStyle = cssColor(state.colors.backGroundColor) ?? "";
    brush.disc(handle, HANDLE - 1.75);
  }
}

/** Only what is in the pane is drawn: a line may begin years away. */
function stroke(brush: Brush, pen: Pen, lines: readonly Segment[], { left, top, right, bottom }: Area): void {
  // Lines are cut 20 pixels outside the pane, so that their cut ends do not show at its border.
  // Those entirely outside drop out.
  const margin = 20;
  const wide = { left: left - margin, top: top - margin, right: right + margin, bottom: bottom + margin };
  brush.segments(
    pen,
    lines.flatMap((line) => clip(line, wide) ?? []),
  );
}
