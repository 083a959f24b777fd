import { fromRate } from "#/core/format";
import type { ChartState } from "../ChartState";
import { cssColor } from "../color";
import type { GraphObject } from "../objects/GraphObject";
import { clip, type Segment } from "../objects/geometry";
import { shapeOf } from "../objects/hit";
import type { Pane } from "../pane";
import type { Brush } from "./Brush";

const HANDLE = 5;

/** An object within its pane; the caller has clipped to it. */
export function paintObject(brush: Brush, state: ChartState, pane: Pane, object: GraphObject): void {
  const plane = state.plane(pane);
  const shape = shapeOf(object, plane);
  if (!shape) return;
  const { context, ratio } = brush;

  if (shape.area) {
    context.fillStyle = cssColor(object.secondColor, 0.2) ?? "transparent";
    context.beginPath();
    for (const corner of shape.area) brush.lineTo(corner);
    context.fill();
  }
  if (shape.guides) {
    brush.pen({ color: object.color, width: 1, dashed: true });
    context.globalAlpha = 0.5;
    stroke(brush, shape.guides, plane.area);
    context.globalAlpha = 1;
  }
  brush.pen({ color: object.color, width: object.width, dashed: object.dashed });
  stroke(brush, shape.lines, plane.area);

  if (shape.labels) {
    brush.font(10);
    context.fillStyle = object.color;
    context.textBaseline = "bottom";
    for (const { at, text, price } of shape.labels) {
      const value =
        object.showValue && price !== undefined ? `  ${fromRate(price, state.decimals(pane))}` : "";
      brush.text(text + value, Math.max(at.x, plane.area.left) + 4, at.y - 1);
    }
    context.textBaseline = "middle";
  }
  if (!object.selected) return;
  for (const handle of shape.handles) {
    context.fillStyle = object.handleColor;
    brush.disc(handle, HANDLE);
    context.fillStyle = cssColor(state.colors.backGroundColor) ?? "";
    brush.disc(handle, HANDLE - 2 / Math.max(ratio, 1) - 1);
  }
}

/** Only what is in the pane is drawn: a line may begin years away. */
function stroke(brush: Brush, lines: readonly Segment[], area: Parameters<typeof clip>[1]): void {
  const margin = 20;
  const wide = {
    left: area.left - margin,
    top: area.top - margin,
    right: area.right + margin,
    bottom: area.bottom + margin,
  };
  brush.strokeAll(lines.flatMap((line) => clip(line, wide) ?? []));
}
