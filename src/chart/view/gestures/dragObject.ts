/*
 * Drags a selected object, either by one handle or as a whole. The object itself stays as it was:
 * each movement builds a moved copy in `state.dragged`, `end` puts that in its place and reports
 * it, and `cancel` just drops it.
 */
import { Change, type ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { GraphObject } from "../objects/GraphObject";
import { distance, type Point } from "../objects/geometry";
import { type Hit, shapeOf } from "../objects/hit";
import type { Anchor } from "../objects/kinds";
import type { Reports } from "../reports";
import type { Drag } from "./Fingers";

/** How near a handle must come to a bar's price to stick to it. */
const SNAP = 5;

/** The object moves as far as the finger does, so the finger need not cover it. */
export function dragObject(state: ChartState, reports: Reports, start: Point, { object, handle }: Hit): Drag {
  const { axis, bars } = state;
  const pane = state.paneOf(object);
  const handlesOf = (shown: GraphObject) => shapeOf(shown, state.plane(pane))?.handles ?? [];
  // The body has no handle of its own, so the finger's starting point serves instead.
  const grip = handlesOf(object)[handle] ?? start;
  const from = axis.indexAt(grip.x);
  const decimals = state.decimals(pane);
  const round = (price: number) => Number(price.toFixed(decimals));

  const moved = (at: Point): Anchor[] => {
    // Whole bars only: a finger that has gone 2.6 bars moves the object by 3.
    const slots = Math.round(axis.indexAt(grip.x + at.x - start.x) - from);
    const y = grip.y + at.y - start.y;
    if (handle >= 0 && handle !== object.kind.center) {
      const index = Math.round(from) + slots;
      const to = { time: bars.timeAt(index), price: round(snap(state, pane, index, y)) };
      return object.kind.drag(object.anchors, handle, to);
    }
    const rise = pane.price(y) - pane.price(grip.y);
    // Without a sideways step the times stay exactly as they are, rather than going through a bar
    // index and back.
    return object.anchors.map(({ time, price }) => ({
      time: slots === 0 ? time : bars.timeAt(bars.indexAt(time) + slots),
      price: round(price + rise),
    }));
  };

  const settle = () => {
    state.dragged = undefined;
    state.changed();
  };
  state.dragged = object;
  state.changed();
  return {
    move(at) {
      state.dragged = object.moved(moved(at), pane.tag);
      state.changed(Change.tools);
    },
    hasFollowed() {
      const before = handlesOf(object);
      // One pixel at any handle is enough for `Fingers` to rule out a tap, which would undo the
      // drag.
      return handlesOf(state.dragged ?? object).some((now, k) => distance(now, before[k]) >= 1);
    },
    end() {
      if (state.dragged) {
        state.replaceObject(state.dragged);
        reports.object(state.dragged);
      }
      settle();
    },
    cancel: settle,
  };
}

/** The price at that height, or one of the bar's own when it is near. */
function snap({ bars }: ChartState, pane: Pane, index: number, y: number): number {
  // Snapping needs a bar of the price pane. With the high 3 pixels away and the close 4, the high
  // is taken; at 6 pixels from the nearest, the price under the handle stays.
  const price = pane.price(y);
  if (!pane.isPrice || index < 0 || index > bars.last) return price;
  const own = [bars.high, bars.low, bars.open, bars.close].map((column) => column[index]);
  const away = own.map((value) => Math.abs(pane.y(value) - y));
  const nearest = Math.min(...away);
  return nearest <= SNAP ? own[away.indexOf(nearest)] : price;
}
