/*
 * Draws the crosshair at the first tool point. The upright line crosses all panes and ends at the
 * bottom of the last, while the level one appears only when the point lies within `toolPane`.
 */
import { cssColor } from "../color";
import type { ChartState } from "../model/ChartState";
import type { Brush } from "./Brush";
import { paintToolLabels } from "./toolLabels";

export function paintCrosshair(brush: Brush, state: ChartState): void {
  const { axis, colors, panes, toolPane, toolPoints } = state;
  const { x, y } = state.toolPlace(toolPoints[0]);
  brush.inside(axis.left, 0, axis.right, panes[panes.length - 1].bottom, () => {
    brush.context.fillStyle = cssColor(colors.crossHairColor) ?? "";
    brush.vertical(x, 0, state.height);
    if (y >= toolPane.top && y <= toolPane.bottom) brush.horizontal(y, axis.left, axis.right);
  });
  paintToolLabels(brush, state);
}
