import { Change, type ChartState } from "../model/ChartState";
import { moveBorder } from "../model/layout";
import type { Pane } from "../model/pane";
import type { Point } from "../objects/geometry";
import type { Drag } from "./Fingers";

/** Half of the height in which a border between panes is caught. */
const BORDER_REACH = 12;

/** The number of the pane above the border at that height; -1 where there is none. */
export function borderAt(panes: readonly Pane[], y: number): number {
  return panes.slice(0, -1).findIndex((pane) => Math.abs(pane.bottom - y) <= BORDER_REACH);
}

export function dragBorder(state: ChartState, start: Point, border: number): Drag {
  const { panes } = state;
  const grip = start.y - panes[border].bottom;
  const move = (at: Point) => {
    moveBorder(panes, border, at.y - grip - panes[border].bottom);
    state.layOut();
    state.changed();
  };
  return { move, end() {}, cancel: () => move(start) };
}

/** In the margin of prices: down makes the bars flatter, up makes them taller. */
export function dragScale(state: ChartState, start: Point): Drag {
  const pane = state.paneAt(start.y);
  const { autoscale } = pane;
  if (autoscale) pane.holdScale();
  const factor = pane.scaleFactor;
  const height = Math.max(pane.bottom - pane.top, 100);
  return {
    move(at) {
      pane.scaleTo(factor * Math.exp((2 * (start.y - at.y)) / height));
      state.changed();
    },
    end() {},
    cancel() {
      pane.scaleTo(factor);
      pane.autoscale = autoscale;
      state.changed();
    },
  };
}

/** In the margin of times: the bar above the finger stays there, and so does the newest one or what is at the right edge. */
export function dragTimes(state: ChartState, start: Point): Drag {
  const { axis } = state;
  const { pitch } = axis;
  const right = Math.min(axis.x(axis.last), axis.right);
  const index = axis.indexAt(right);
  const reach = Math.max(right - start.x, 40);
  const move = (at: Point) => {
    axis.zoom((pitch * Math.max(reach + start.x - at.x, 1)) / reach, index, right);
    state.changed(Change.place);
  };
  return { move, end() {}, cancel: () => move(start) };
}
