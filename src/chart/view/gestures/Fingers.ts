import { distance, type Point } from "../objects/geometry";

/** Something that a finger has taken hold of. */
export interface Drag {
  move(at: Point): void;
  /** What is placed with care tells that it has visibly moved: then this is no tap or press, however short the way. */
  hasFollowed?(): boolean;
  /** `speed` is in pixels per millisecond along the time axis. */
  end(speed: number): void;
  /** It was a tap or a long press after all: everything goes back. */
  cancel(): void;
}

export interface Pinch {
  move(a: Point, b: Point): void;
}

/** What the fingers can do to the chart. */
export interface Hands {
  /** A finger touches the chart: what moves by itself stops. Returns whether it swung, for then that was no tap. */
  touch(): boolean;
  /** `upright` tells the direction in which the finger sets out. */
  take(at: Point, upright: boolean): Drag;
  /** One of two fingers stays. */
  hold(at: Point): Drag;
  pinch(a: Point, b: Point): Pinch;
  tap(at: Point, isDouble: boolean): void;
  /** Returns whether there was something to press. */
  press(at: Point): boolean;
  /** The last finger has gone. */
  release(): void;
}

const PRESS_TIME = 450;
const DOUBLE_TIME = 300;
/** A tap or a press may tremble that far. */
const SLOP = 8;
/** A drag follows much earlier, so that the chart sticks to the finger; a tap may take it back. */
const START = 3;
/** The last movement that counts for the speed, in milliseconds. */
const SWING = 80;

/** Tells taps, presses, drags and pinches apart. A second finger may join or leave at any time. */
export class Fingers {
  private readonly down = new Map<number, Point>();
  private start: Point = { x: 0, y: 0 };
  private mayTap = false;
  /** The press was answered: this finger does nothing more. */
  private isDone = false;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private drag: Drag | undefined;
  private pinch: Pinch | undefined;
  private trail: { x: number; time: number }[] = [];
  private lastTap = { at: this.start, time: Number.NEGATIVE_INFINITY };

  constructor(private readonly hands: Hands) {}

  touch(id: number, at: Point): void {
    if (this.down.size === 2) return;
    const hasStopped = this.hands.touch();
    this.down.set(id, at);
    clearTimeout(this.timer);
    if (this.down.size === 2) {
      this.endDrag(0);
      this.mayTap = false;
      this.isDone = false;
      const [a, b] = this.down.values();
      this.pinch = this.hands.pinch(a, b);
      return;
    }
    this.start = at;
    this.mayTap = !hasStopped;
    this.isDone = false;
    this.trail = [];
    this.timer = setTimeout(() => this.press(), PRESS_TIME);
  }

  move(id: number, at: Point, time: number): void {
    if (!this.down.has(id) || this.isDone) return;
    this.down.set(id, at);
    if (this.pinch) {
      const [a, b] = this.down.values();
      this.pinch.move(a, b);
      return;
    }
    const way = distance(at, this.start);
    if (way >= START) {
      this.drag ??= this.hands.take(
        this.start,
        Math.abs(at.y - this.start.y) > Math.abs(at.x - this.start.x),
      );
    }
    this.drag?.move(at);
    if (way > SLOP || this.drag?.hasFollowed?.()) {
      this.mayTap = false;
      clearTimeout(this.timer);
    }
    this.trail.push({ x: at.x, time });
  }

  /** `isLost` when the system has taken the finger away. */
  release(id: number, time: number, isLost = false): void {
    const at = this.down.get(id);
    if (!at) return;
    this.down.delete(id);
    clearTimeout(this.timer);
    const [rest] = this.down.values();
    if (rest) {
      this.pinch = undefined;
      this.start = rest;
      this.trail = [];
      this.drag = this.hands.hold(rest);
      return;
    }
    this.pinch = undefined;
    if (this.mayTap && !isLost) this.tap(time);
    else this.endDrag(isLost ? 0 : this.speed(time));
    this.hands.release();
  }

  private endDrag(speed: number): void {
    const { drag } = this;
    this.drag = undefined;
    drag?.end(speed);
  }

  private cancelDrag(): void {
    const { drag } = this;
    this.drag = undefined;
    drag?.cancel();
  }

  private tap(time: number): void {
    this.cancelDrag();
    const { lastTap, start } = this;
    const isDouble = time - lastTap.time < DOUBLE_TIME && distance(start, lastTap.at) < 3 * SLOP;
    this.lastTap = { at: start, time: isDouble ? Number.NEGATIVE_INFINITY : time };
    this.hands.tap(start, isDouble);
  }

  /** Whoever rests that long does not tap any more, but may still move something by a little. */
  private press(): void {
    this.mayTap = false;
    if (!this.hands.press(this.start)) return;
    this.cancelDrag();
    this.isDone = true;
  }

  /** What the fingers hold is taken from them; they must be lifted to begin anew. */
  drop(): void {
    clearTimeout(this.timer);
    if (this.down.size === 0) return;
    this.endDrag(0);
    this.pinch = undefined;
    this.mayTap = false;
    this.isDone = true;
    this.hands.release();
  }

  private speed(time: number): number {
    const recent = this.trail.filter((point) => time - point.time < SWING);
    const [first] = recent;
    const last = recent.at(-1);
    return last && last.time > first.time ? (last.x - first.x) / (last.time - first.time) : 0;
  }
}

/** Hands the browser's pointer events over. Returns how to end that. */
export function listen(host: HTMLElement, fingers: Fingers): () => void {
  let corner: Point = { x: 0, y: 0 };
  const at = (event: PointerEvent): Point => ({
    x: event.clientX - corner.x,
    y: event.clientY - corner.y,
  });
  const controller = new AbortController();
  const on = (name: string, handler: (event: PointerEvent) => void) =>
    host.addEventListener(name, handler as EventListener, { signal: controller.signal });
  on("pointerdown", (event) => {
    if (event.pointerType === "mouse" && event.button !== 0) return;
    host.setPointerCapture(event.pointerId);
    corner = host.getBoundingClientRect();
    fingers.touch(event.pointerId, at(event));
  });
  on("pointermove", (event) => fingers.move(event.pointerId, at(event), event.timeStamp));
  on("pointerup", (event) => {
    // What the finger touched may lie beneath a dialog by now.
    const isLost = host.closest("[inert]") !== null;
    fingers.release(event.pointerId, event.timeStamp, isLost);
  });
  on("pointercancel", (event) => fingers.release(event.pointerId, event.timeStamp, true));
  // A long press is ours, not the browser's.
  on("contextmenu", (event) => event.preventDefault());
  // Its own may take longer, and until then the lifted finger would tap the menu that has come up beneath it.
  on("touchend", (event) => event.cancelable && event.preventDefault());
  // Once the phone was turned, other things lie under the fingers than what they hold.
  window.addEventListener("resize", () => fingers.drop(), { signal: controller.signal });
  return () => {
    controller.abort();
    fingers.drop();
  };
}
