/*
 * Translates finger gestures into changes of the chart's state. `take` decides from the starting
 * point what a drag will do and returns handlers that remember the start, so that a cancel can go
 * back to it. Changes are announced by state.changed, narrowed to Change.place for scrolling and
 * zooming and to Change.tools while a tool's point or an object is dragged. Finished edits of
 * objects go to the reports, and `release` reports that the chart has settled unless a swing has
 * just begun.
 */
import { CrosshairMode } from "#/chart/enums";
import { Change, type ChartState, type ToolPoint } from "./ChartState";
import type { Drag, Hands, Pinch } from "./Fingers";
import { moveBorder } from "./layout";
import type { Point } from "./objects/geometry";
import { findObject, type Hit, shapeOf } from "./objects/hit";
import type { Anchor } from "./objects/kinds";
import type { Pane } from "./pane";
import type { Reports } from "./reports";
import type { Motion } from "./Stage";

/** Half of the height in which a border between panes is caught. */
const BORDER_REACH = 12;
const ICON_REACH = 32;
const TOOL_REACH = 36;
/** How near a dragged handle must come to a bar's price to stick to it. */
const SNAP = 8;

/** The speed falls to a third in this time. */
const SWING_TIME = 325;
/**
 * In pixels per millisecond. A swing needs five times this, 0.1, to start, and slowing from 0.1 to
 * 0.02 takes about 523 milliseconds.
 */
const SLOWEST = 0.02;

/** What fingers do to the chart. */
export class ChartHands implements Hands {
  constructor(
    private readonly state: ChartState,
    private readonly reports: Reports,
    private readonly move: (motion: Motion | undefined) => void,
  ) {}

  touch(): void {
    this.move(undefined);
  }

  /**
   * `swing` sets the flag in a drag's `end`, so `end` has to run before this; otherwise the chart
   * would be reported as settled while it still moves.
   */
  release(): void {
    if (!this.isSwinging) this.reports.settle();
    this.isSwinging = false;
  }
  private isSwinging = false;

  /**
   * The order of the checks is the order of precedence: a border, the price scale, a tool, a
   * selected object, and at last the chart itself. The last pane's bottom is no border, as no pane
   * lies below it.
   */
  take(at: Point, upright: boolean): Drag {
    const { state } = this;
    const border = state.panes.findIndex((pane) => Math.abs(pane.bottom - at.y) <= BORDER_REACH);
    if (upright && border >= 0 && border < state.panes.length - 1) return this.dragBorder(at, border);
    const pane = state.paneAt(at.y);
    if (at.x > state.axis.right) return this.dragScale(at, pane);
    if (state.tool === CrosshairMode.eCrosshair) return this.dragTool(at, 0);
    if (state.tool === CrosshairMode.eMeasurer) return this.dragMeasurer(at, pane);
    const hit = this.find(at);
    return hit?.object.selected ? this.dragObject(at, pane, hit) : this.hold(at);
  }

  /**
   * Sideways, the bar index first touched is put back under the finger at each move. Up and down,
   * the pane scrolls by the step since the last move, so `y` has to follow the finger. Moving back
   * to `at` undoes both.
   */
  hold(at: Point): Drag {
    const { state } = this;
    const { axis } = state;
    const index = axis.indexAt(at.x);
    const pane = state.paneAt(at.y);
    let y = at.y;
    const move = (to: Point) => {
      axis.hold(index, to.x);
      if (!pane.autoscale) pane.scrollBy(to.y - y);
      y = to.y;
      state.changed(Change.place);
    };
    return { move, end: (speed) => this.swing(speed), cancel: () => move(at) };
  }

  private swing(speed: number): void {
    if (Math.abs(speed) < SLOWEST * 5) return;
    const { state } = this;
    let rest = speed;
    this.isSwinging = true;
    this.move((milliseconds) => {
      const way = rest * milliseconds;
      // The decay depends on the time passed and not on the number of frames: two steps of 8
      // milliseconds slow as much as one of 16.
      rest *= Math.exp(-milliseconds / SWING_TIME);
      // The swing also stops once the axis moves by another distance than was asked.
      const isFree = Math.abs(state.axis.moveBy(way) - way) < 0.01;
      state.changed(Change.place);
      return isFree && Math.abs(rest) > SLOWEST;
    });
  }

  /** The bars under both fingers stay there. */
  pinch(a: Point, b: Point): Pinch {
    const { state } = this;
    const { axis } = state;
    // Fingers that begin 5 pixels apart count as 20, so spreading them to 40 asks for twice the
    // pitch and not eight times.
    const width = Math.max(Math.hypot(a.x - b.x, a.y - b.y), 20);
    const { pitch } = axis;
    const index = axis.indexAt((a.x + b.x) / 2);
    const pane = state.paneAt((a.y + b.y) / 2);
    let y = (a.y + b.y) / 2;
    return {
      move(a, b) {
        axis.zoom((pitch * Math.hypot(a.x - b.x, a.y - b.y)) / width, index, (a.x + b.x) / 2);
        if (!pane.autoscale) pane.scrollBy((a.y + b.y) / 2 - y);
        y = (a.y + b.y) / 2;
        state.changed(Change.place);
      },
    };
  }

  tap(at: Point, isDouble: boolean): void {
    const { state, reports } = this;
    const { axis } = state;
    const pane = state.paneAt(at.y);
    if (at.x > axis.right) {
      if (!isDouble) return;
      pane.autoscale = true;
      state.changed();
      return;
    }
    if (state.hasIcon && at.x < ICON_REACH && at.y < ICON_REACH) {
      reports.openInstrument();
      return;
    }
    state.active = pane;
    if (state.tool === CrosshairMode.eCrosshair) {
      state.toolPane = pane;
      state.toolPoints = [state.toolPoint(at)];
    } else this.select(this.find(at));
    state.changed();
  }

  /** One object at a time; a tap beside it, or once more on it, lets go. */
  private select(hit: Hit | undefined): void {
    // Undefined when nothing was hit or the object was already selected; then no id matches and
    // whatever is selected is let go. The loop passes over objects that already are as wanted, so
    // only real changes are reported.
    const chosen = hit?.object.selected ? undefined : hit?.object.id;
    for (const object of this.state.objects) {
      if (object.selected === (object.id === chosen)) continue;
      const changed = object.chosen(object.id === chosen);
      this.state.replaceObject(changed);
      this.reports.object(changed);
    }
  }

  press(at: Point): boolean {
    const hit = this.find(at);
    if (!hit) return false;
    this.state.replaceObject(hit.object.chosen(true));
    this.state.changed();
    this.reports.longPress(hit.object);
    return true;
  }

  /**
   * Hidden objects cannot be hit, so drags and taps go through to the chart.
   */
  private find(at: Point): Hit | undefined {
    const { state } = this;
    if (!state.showObjects) return undefined;
    const pane = state.paneAt(at.y);
    return findObject(state.objectsOf(pane), state.plane(pane), at);
  }

  private dragBorder(start: Point, border: number): Drag {
    const { state } = this;
    // The finger may land up to 12 pixels off the border, and keeping that distance stops a jump.
    // With the border at 300 and the finger at 305, a move to 325 shifts it by 20.
    const grip = start.y - state.panes[border].bottom;
    const move = (at: Point) => {
      moveBorder(state.panes, border, at.y - grip - state.panes[border].bottom);
      state.layOut();
      state.changed();
    };
    return { move, end: () => {}, cancel: () => move(start) };
  }

  /** Down makes the bars flatter, up makes them taller. */
  private dragScale(start: Point, pane: Pane): Drag {
    const { state } = this;
    const { autoscale } = pane;
    if (autoscale) pane.holdScale();
    const factor = pane.scaleFactor;
    const height = Math.max(pane.bottom - pane.top, 100);
    return {
      move(at) {
        // Exponential, so that equal ways up and down cancel out. In a pane 200 pixels high, 100
        // pixels up multiply the factor by e, about 2.72, and 100 down divide it by as much.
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

  /** The object moves as far as the finger does, so the finger need not cover it. */
  private dragObject(start: Point, pane: Pane, { object, handle }: Hit): Drag {
    const { state, reports } = this;
    const { axis, bars } = state;
    // A negative handle means the object's body: the lookup gives undefined and the finger's own
    // position serves. For a handle its exact place is used, so it does not jump to the finger.
    const grip = shapeOf(object, state.plane(pane))?.handles[handle] ?? start;
    const from = axis.indexAt(grip.x);
    const decimals = state.decimals(pane);
    const round = (price: number) => Number(price.toFixed(decimals));

    const moved = (at: Point): Anchor[] => {
      const slots = Math.round(axis.indexAt(grip.x + at.x - start.x) - from);
      const y = grip.y + at.y - start.y;
      // A drag that is less than half a bar sideways leaves the times exactly as they were.
      const shifted = (time: number) => (slots === 0 ? time : bars.timeAt(bars.indexAt(time) + slots));
      if (handle >= 0) {
        const index = Math.round(from) + slots;
        return object.kind.drag(object.anchors, handle, {
          time: bars.timeAt(index),
          price: round(this.snap(pane, index, y)),
        });
      }
      const rise = pane.price(y) - pane.price(grip.y);
      return object.anchors.map(({ time, price }) => ({ time: shifted(time), price: round(price + rise) }));
    };

    state.dragged = object;
    state.changed();
    const settle = () => {
      state.dragged = undefined;
      state.changed();
    };
    return {
      move(at) {
        // Worked out anew from the untouched original, so rounding to bars and decimals does not
        // add up over the moves, and a cancel merely drops the copy.
        state.dragged = object.moved(moved(at), pane.tag);
        state.changed(Change.tools);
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

  private snap(pane: Pane, index: number, y: number): number {
    const { bars } = this.state;
    const price = pane.price(y);
    if (!pane.isPrice || index < 0 || index > bars.last) return price;
    const near = [bars.high, bars.low, bars.open, bars.close]
      .map((column) => column[index])
      .filter((value) => Math.abs(pane.y(value) - y) <= SNAP);
    // The start must be one of the candidates: the finger's own price has distance zero and would
    // win against them. It serves only if none is near.
    return near.reduce(
      (best, value) => (Math.abs(value - price) < Math.abs(best - price) ? value : best),
      near[0] ?? price,
    );
  }

  private screenPoint({ time, price }: ToolPoint): Point {
    const { axis, bars, toolPane } = this.state;
    return { x: axis.x(bars.indexAt(time)), y: toolPane.y(price) };
  }

  /** Moves one point of the tool as far as the finger moves. */
  private dragTool(start: Point, k: number): Drag {
    const { state } = this;
    // Moves replace the array and never change it, so the old one is still whole for a cancel.
    const before = { points: state.toolPoints, pane: state.toolPane };
    const from = this.screenPoint(state.toolPoints[k]);
    return {
      move: (at) => {
        const to = { x: from.x + at.x - start.x, y: from.y + at.y - start.y };
        // The crosshair may cross into another pane; a measurement stays in the pane where it
        // began.
        if (state.tool === CrosshairMode.eCrosshair) state.toolPane = state.paneAt(to.y);
        state.toolPoints = state.toolPoints.map((point, j) => (j === k ? state.toolPoint(to) : point));
        state.changed(Change.tools);
      },
      end: () => {},
      cancel: () => {
        state.toolPoints = before.points;
        state.toolPane = before.pane;
        state.changed(Change.tools);
      },
    };
  }

  /** Near one of its ends that end moves; anywhere else a new measurement begins. */
  private dragMeasurer(start: Point, pane: Pane): Drag {
    const { state } = this;
    const away = state.toolPoints.map((point) => {
      const { x, y } = this.screenPoint(point);
      return Math.hypot(x - start.x, y - start.y);
    });
    // Without points the minimum is Infinity and the index -1, so the comparison with undefined is
    // false and a new measurement begins.
    const nearest = away.indexOf(Math.min(...away));
    if (away[nearest] <= TOOL_REACH) return this.dragTool(start, nearest);
    state.toolPane = pane;
    const point = state.toolPoint(start);
    state.toolPoints = [point, point];
    return this.dragTool(start, 1);
  }
}
