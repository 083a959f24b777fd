/*
 * Turns the gestures that `Fingers` has recognised into changes of the chart state: scrolling,
 * zooming, selecting, and dragging margins, borders, tools or objects. A drag or pinch remembers
 * where it began and answers each movement from there. `isSwinging` links the calls: a fast drag
 * sets it as it ends, `release` then holds back its report, and the next `touch` stops the motion.
 */
import { CrosshairMode } from "#/chart/enums";
import { Change, type ChartState } from "../model/ChartState";
import type { Point } from "../objects/geometry";
import { findObject, type Hit } from "../objects/hit";
import type { Motion } from "../paint/Stage";
import type { Reports } from "../reports";
import { borderAt, dragBorder, dragScale, dragTimes } from "./dragAxes";
import { dragObject } from "./dragObject";
import { dragTool } from "./dragTool";
import type { Drag, Hands, Pinch } from "./Fingers";

const ICON_REACH = 44;

/** The speed falls to a third in this time. */
const SWING_TIME = 325;
/**
 * In pixels per millisecond.
 */
const SLOWEST = 0.02;
/** Fingers that are nearer would tear the bars apart at the slightest movement. */
const NARROWEST = 20;

/** What fingers do to the chart. */
export class ChartHands implements Hands {
  private isSwinging = false;

  constructor(
    private readonly state: ChartState,
    private readonly reports: Reports,
    private readonly move: (motion: Motion | undefined) => void,
  ) {}

  touch(): boolean {
    // Read before it is cleared: `Fingers` must learn that this touch stopped a swing, or it would
    // count as a tap.
    const hasStopped = this.isSwinging;
    this.state.isHeld = true;
    this.isSwinging = false;
    this.move(undefined);
    return hasStopped;
  }

  release(): void {
    this.state.letGo();
    // `Fingers` ends the drag before it calls this, so a swing that has just begun is already
    // known here.
    if (!this.isSwinging) this.reports.settle();
  }

  /**
   * The order decides who gets the finger: the margins, then an active tool, then a border, then a
   * selected object, and last the chart itself. A border wins over the body of a selected object
   * but not over its handles, and only if the finger sets out vertically. An object that is not
   * selected does not move; the chart scrolls instead.
   */
  take(at: Point, upright: boolean): Drag {
    const { state, reports } = this;
    const { axis, panes } = state;
    if (at.y > panes[panes.length - 1].bottom) return dragTimes(state, at);
    if (at.x > axis.right) return dragScale(state, at);
    if (state.tool !== CrosshairMode.eNothing) return dragTool(state, at);
    const hit = this.find(at);
    const held = hit?.object.selected ? hit : undefined;
    const border = upright ? borderAt(panes, at.y) : -1;
    if (border >= 0 && !(held && held.handle >= 0)) return dragBorder(state, at, border);
    return held ? dragObject(state, reports, at, held) : this.hold(at);
  }

  /** The bar under the finger stays there. */
  hold(at: Point): Drag {
    const { state } = this;
    const { axis } = state;
    // Taken once, so that small errors do not add up over many movements. Heights go step by step
    // instead, through `y`.
    const index = axis.indexAt(at.x);
    const pane = state.paneAt(at.y);
    let { y } = at;
    return {
      move(to) {
        axis.hold(index, to.x);
        if (!pane.autoscale) pane.scrollBy(to.y - y);
        y = to.y;
        state.changed(Change.place);
      },
      end: (speed) => this.swing(speed),
      // A tap that trembled may have moved the chart a little: it need not jump back.
      cancel() {},
    };
  }

  private swing(speed: number): void {
    // Starting takes 0.1 but going on only 0.02, so a slow release does not swing. From a speed of
    // 1 the swing lasts about 1.3 seconds, as 325 × ln 50 is roughly 1270.
    if (Math.abs(speed) < SLOWEST * 5) return;
    const { state } = this;
    let rest = speed;
    this.isSwinging = true;
    this.move((milliseconds) => {
      const way = rest * milliseconds;
      rest *= Math.exp(-milliseconds / SWING_TIME);
      // `moveBy` tells how far the axis really went: less than asked means that it has reached its
      // end, and the swing is over.
      const isFree = Math.abs(state.axis.moveBy(way) - way) < 0.01;
      state.changed(Change.place);
      this.isSwinging = isFree && Math.abs(rest) > SLOWEST;
      return this.isSwinging;
    });
  }

  /** The bars under both fingers stay there; fingers one above the other change the width by their distance. */
  pinch(a: Point, b: Point): Pinch {
    const { state } = this;
    const { axis } = state;
    // Decided once, at the start: changing the measure halfway would make the bars jump.
    const isFlat = Math.abs(a.x - b.x) >= Math.abs(a.y - b.y);
    const spread = (a: Point, b: Point) =>
      Math.max(isFlat ? Math.abs(a.x - b.x) : Math.hypot(a.x - b.x, a.y - b.y), NARROWEST);
    const width = spread(a, b);
    const { pitch } = axis;
    const index = axis.indexAt((a.x + b.x) / 2);
    const pane = state.paneAt((a.y + b.y) / 2);
    let y = (a.y + b.y) / 2;
    return {
      move(a, b) {
        // Measured against the start: with a pitch of 8, fingers that go from 100 to 150 pixels
        // apart give 12.
        axis.zoom((pitch * spread(a, b)) / width, index, (a.x + b.x) / 2);
        const middle = (a.y + b.y) / 2;
        if (!pane.autoscale) pane.scrollBy(middle - y);
        y = middle;
        state.changed(Change.place);
      },
    };
  }

  tap(at: Point, isDouble: boolean): void {
    const { state, reports } = this;
    const { axis, panes } = state;
    if (at.y > panes[panes.length - 1].bottom) return;
    const pane = state.paneAt(at.y);
    if (at.x > axis.right) {
      if (isDouble) pane.autoscale = true;
    } else if (state.hasIcon && pane.isPrice && at.x < ICON_REACH && at.y < ICON_REACH) {
      reports.openInstrument();
    } else {
      state.active = pane;
      if (state.tool === CrosshairMode.eCrosshair) {
        state.toolPane = pane;
        state.toolPoints = [state.toolPoint(at)];
      } else {
        const hit = this.find(at);
        // A tap on the selected object deselects it, and so does one on an empty place.
        this.choose(hit?.object.selected ? undefined : hit);
      }
    }
    state.changed();
  }

  /**
   * True makes `Fingers` undo its drag and ignore the finger until it is lifted. Unlike a tap, a
   * press on a selected object leaves it selected.
   */
  press(at: Point): boolean {
    // A finger that rests to read the crosshair asks for no menu.
    const hit = this.state.tool === CrosshairMode.eNothing ? this.find(at) : undefined;
    if (!hit) return false;
    this.choose(hit);
    this.state.changed();
    this.reports.longPress(hit.object);
    return true;
  }

  private choose(hit: Hit | undefined): void {
    // Both the object that loses the selection and the one that gets it may have changed, so each
    // is reported.
    for (const changed of this.state.select(hit?.object.id)) this.reports.object(changed);
  }

  private find(at: Point): Hit | undefined {
    const { state } = this;
    if (!state.showObjects) return undefined;
    return findObject(state.objects, (object) => state.plane(state.paneOf(object)), at);
  }
}
