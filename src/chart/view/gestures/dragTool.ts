import { CrosshairMode } from "#/chart/enums";
import { Change, type ChartState } from "../model/ChartState";
import { distance, type Point } from "../objects/geometry";
import type { Drag } from "./Fingers";

/** How near a finger must come to an end of the measurer. */
const REACH = 36;

export function dragTool(state: ChartState, start: Point): Drag {
  state.placeTool();
  const before = { toolPoints: state.toolPoints, toolPane: state.toolPane };
  const k = state.tool === CrosshairMode.eCrosshair ? 0 : endOfMeasurer(state, start);
  const first = state.toolPoints[k];
  const from = state.toolPlace(first);
  return {
    /** The point moves as far as the finger does, so that the finger need not cover it. */
    move(at) {
      const to = { x: from.x + at.x - start.x, y: from.y + at.y - start.y };
      if (state.tool === CrosshairMode.eCrosshair) state.toolPane = state.paneAt(to.y);
      state.toolPoints = state.toolPoints.map((point, j) => (j === k ? state.toolPoint(to) : point));
      state.changed(Change.tools);
    },
    hasFollowed: () => distance(state.toolPlace(state.toolPoints[k] ?? first), from) >= 1,
    end() {},
    cancel() {
      Object.assign(state, before);
      state.changed(Change.tools);
    },
  };
}

/** The end near the finger; anywhere else a new measurement begins. */
function endOfMeasurer(state: ChartState, at: Point): number {
  const away = state.toolPoints.map((point) => distance(state.toolPlace(point), at));
  const nearest = Math.min(...away);
  if (nearest <= REACH) return away.indexOf(nearest);
  state.toolPane = state.paneAt(at.y);
  const point = state.toolPoint(at);
  state.toolPoints = [point, point];
  return 1;
}
