import styles from "./taps.module.css";

/** No eye reads, and no finger heeds, what has changed in less. */
const SEEN_MS = 350;
/** How often a changing page is looked at. */
const LOOK_MS = 50;
/** What moves by less is still what the finger meant. */
const TREMBLE = 8;
/** A finger that lifts no further away presses where it came down: so does the browser. */
const ROLL = 12;
/** Taps that follow each other sooner and nearer than this all mean what the first one met. */
const HURRY = { ms: 450, way: 40 };

/** What acts on a tap. The last one is what surrounds a dialog, and may close it. */
const CONTROLS = "label:not([for]), button, a, input, textarea, select, iframe, [data-place]";

/** What takes no taps might as well not be there. */
const DEAF = "[inert], :disabled, [aria-disabled=true]";

interface Control {
  /** A button that says something else is another one. Numbers may change on it. */
  readonly name: string;
  /** When it came up, into sight, out from under a dialog, or to life. */
  readonly since: number;
  readonly place: DOMRect;
  readonly inSight: boolean;
  /** Where it has lain before, and until when. */
  readonly left: readonly { place: DOMRect; until: number }[];
}

/** What can be tapped now. */
let controls = new Map<Element, Control>();
/** The last touch, or press of the mouse. */
const finger = { x: 0, y: 0, first: 0, down: 0, up: 0, touched: null as Element | null, stopsList: false };
/** Lists that the user moves, and when they last did: the finger knows where their rows have gone. */
const scrolled = new Map<Node, number>();
let lookedAt = 0;

const nameOf = (element: Element): string =>
  element.matches("button, a")
    ? `${element.getAttribute("aria-label")}${element.textContent}`.replace(/\P{L}/gu, "")
    : "";

const controlOf = (element: EventTarget | null): Element | null =>
  element instanceof Element ? element.closest(CONTROLS) : null;

const away = ({ left, top, right, bottom }: DOMRect, x: number, y: number): number =>
  Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom));

/** What takes the taps for a control that shows, looked for once. A button may take those of its whole row. */
const areas = new WeakMap<Element, Element>();

function areaOf(element: Element): Element {
  let area = areas.get(element);
  if (area) return area;
  const takesRow = getComputedStyle(element).getPropertyValue("--takesRow") !== "";
  area = (takesRow && (element as HTMLElement).offsetParent) || element;
  areas.set(element, area);
  return area;
}

/** What scrolls a control, looked for once. */
const scrollers = new WeakMap<Element, Element>();

function scrollerOf(element: Element): Element {
  let scroller = scrollers.get(element);
  if (scroller) return scroller;
  scroller = element.parentElement ?? element;
  while (scroller.parentElement && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) {
    scroller = scroller.parentElement;
  }
  scrollers.set(element, scroller);
  return scroller;
}

/** Whether it shows there, and is not scrolled away. */
function isInSight(element: Element, { top, bottom }: DOMRect): boolean {
  const frame = scrollerOf(element).getBoundingClientRect();
  const middle = (top + bottom) / 2;
  return frame.top < middle && middle < frame.bottom;
}

/** Notes what lies where. Tells whether something is moving. */
function look(): boolean {
  const now = performance.now();
  const changed = now - LOOK_MS;
  const isDown = finger.up < finger.down;
  // The click comes a moment after the finger has gone.
  const needed = (isDown || now - finger.up < 1000 ? finger.down : now) - SEEN_MS;
  // A busy page looks late, and still finds the rows moved.
  for (const [list, time] of scrolled) {
    if (now - time > 2 * LOOK_MS && time < lookedAt) scrolled.delete(list);
  }
  lookedAt = now;

  const seen = new Map<Element, Control>();
  let isMoving = false;
  for (const element of document.querySelectorAll(CONTROLS)) {
    if (element.getBoundingClientRect().width === 0 || element.closest(DEAF)) continue;
    const place = areaOf(element).getBoundingClientRect();
    const name = nameOf(element);
    const before = controls.get(element);
    const isScrolled = scrolled.size > 0 && [...scrolled.keys()].some((list) => list.contains(element));
    const inSight = isInSight(element, place);
    if (before?.name !== name || (inSight && !before.inSight)) {
      seen.set(element, { name, since: isScrolled ? 0 : changed, place, inSight, left: [] });
      continue;
    }
    const hasMoved = before.place.x !== place.x || before.place.y !== place.y;
    isMoving ||= hasMoved;
    const left = isScrolled ? [] : before.left.filter(({ until }) => until > needed);
    if (hasMoved && !isScrolled) left.push({ place: before.place, until: changed });
    seen.set(element, { name, since: before.since, place, inSight, left });
  }
  controls = seen;
  return isMoving;
}

/** Whether that point of the element was there to be seen before the finger came, and ever since. */
function wasMeant(element: EventTarget | null, x: number, y: number): boolean {
  const tapped = controlOf(element);
  if (!tapped) return true;
  // A browser helps a finger that came down beside a button, but not one that touched another.
  if (finger.touched && !finger.touched.contains(tapped)) return false;
  look();
  const control = controls.get(tapped);
  if (!control || control.since > Math.min(finger.first - LOOK_MS, finger.down - SEEN_MS)) return false;
  const now = away(control.place, x, y);
  return control.left.every(({ place }) => away(place, x, y) < now + TREMBLE);
}

/** For what acts while the finger rests: whether that is meant for the element. */
export const isHeld = (element: Element): boolean =>
  !finger.stopsList && wasMeant(element, finger.x, finger.y);

/**
 * A tap counts for what lay under the finger when it came down, if that had lain there long enough to be seen, and
 * still does when the finger lifts: whatever has moved it, and however long the finger rests. The app root calls it once.
 */
export function keepTapsTrue(): () => void {
  const controller = new AbortController();
  const on = <Name extends keyof DocumentEventMap>(
    name: Name,
    heed: (event: DocumentEventMap[Name]) => void,
  ) => document.addEventListener(name, heed, { capture: true, signal: controller.signal });

  let timer: ReturnType<typeof setTimeout> | undefined;
  const lookSoon = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      if (look()) lookSoon();
    }, LOOK_MS);
  };
  const observer = new MutationObserver(lookSoon);
  observer.observe(document, { attributes: true, characterData: true, childList: true, subtree: true });
  window.addEventListener("resize", lookSoon, { signal: controller.signal });
  for (const name of ["transitionrun", "transitionend", "animationstart", "animationend"] as const) {
    on(name, lookSoon);
  }

  /** Whether the last touch, or the wheel, moves a list. */
  let isScrolling = false;
  on("wheel", () => {
    isScrolling = true;
  });
  on("scroll", ({ target }) => {
    if (isScrolling) scrolled.set(target as Node, performance.now());
    lookSoon();
  });
  on("scrollend", () => {
    isScrolling = false;
  });

  const lift = (event: TouchEvent) => {
    const [{ clientX, clientY }] = event.changedTouches;
    const isNear = Math.hypot(clientX - finger.x, clientY - finger.y) <= ROLL;
    const [x, y] = isNear ? [finger.x, finger.y] : [clientX, clientY];
    const beneath = controlOf(document.elementFromPoint(x, y));
    // The finger may lie a little beside what it touched: the browser has helped it.
    const lifted = beneath?.contains(finger.touched) ? finger.touched : beneath;
    const isMeant = wasMeant(lifted, x, y);
    // Neither a click nor the focus, nor a tap in the page of a frame.
    if (!isMeant && event.cancelable) event.preventDefault();
  };
  const begin = ({ clientX: x, clientY: y, timeStamp: down, target }: MouseEvent) => {
    isScrolling = false;
    const stopsList = [...scrolled].some(
      ([list, time]) => down - time < 2 * LOOK_MS && list.contains(target as Node),
    );
    const hurries = down - finger.up < HURRY.ms && Math.hypot(x - finger.x, y - finger.y) < HURRY.way;
    const first = hurries ? finger.first : down;
    Object.assign(finger, { x, y, first, down, touched: controlOf(target), stopsList });
  };
  on("pointerdown", (event) => {
    if (event.isPrimary) begin(event);
  });
  on("pointerup", (event) => {
    finger.up = event.timeStamp;
  });
  on("pointercancel", (event) => {
    isScrolling = true;
    finger.up = event.timeStamp;
  });
  // The touched element hears it even when it has gone meanwhile.
  on("touchstart", ({ target }) =>
    target?.addEventListener("touchend", lift as EventListener, { once: true }),
  );
  on("click", (event) => {
    const fromKeyboard = event.detail === 0;
    // Some screen readers press without a finger.
    const fromNowhere = finger.up >= finger.down && event.timeStamp - finger.up > SEEN_MS;
    if (fromNowhere) begin(event);
    if (fromKeyboard || wasMeant(event.target, event.clientX, event.clientY)) return;
    event.preventDefault();
    event.stopPropagation();
  });

  return () => {
    controller.abort();
    observer.disconnect();
    clearTimeout(timer);
  };
}

/** For a moment nothing lies beneath the finger: neither a chart that it moves, nor another site's page in its frame. */
export function coverTaps(style: Partial<CSSStyleDeclaration>, className = ""): void {
  const cover = document.createElement("div");
  cover.className = `${styles.cover ?? ""} ${className}`;
  Object.assign(cover.style, style);
  document.body.append(cover);
  setTimeout(() => cover.remove(), SEEN_MS);
}
