/** The second half of a double press comes sooner; no ear has heard what has changed in less. */
const COVERED_MS = 350;

const coveredUntil = new WeakMap<EventTarget, number>();

/** For a moment Enter and Space press nothing there. */
export function coverKeys(place: Element): void {
  coveredUntil.set(place, performance.now() + COVERED_MS);
}

export const isCovered = (place: Element): boolean => performance.now() < (coveredUntil.get(place) ?? 0);

/** In these Space is a letter. */
const TEXTS = "textarea, input:not([type=checkbox], [type=radio])";

/**
 * Enter and Space press what has the focus when they go down. While they are held, the focus may move on to a question
 * that nobody has read: there they press nothing before they come down anew. The app root calls it once.
 */
export function keepKeysInPlace(): () => void {
  let pressed: EventTarget | null = null;

  const onKey = (event: KeyboardEvent) => {
    const { type, key, target, repeat } = event;
    if (key !== "Enter" && (key !== " " || (target as Element).matches(TEXTS))) return;
    if (type === "keydown" && !repeat) {
      const isCovered = event
        .composedPath()
        .some((place) => event.timeStamp < (coveredUntil.get(place) ?? 0));
      pressed = isCovered ? null : target;
    }
    if (target === pressed) return;
    event.preventDefault();
    event.stopPropagation();
  };

  // A browser presses buttons at the second of these, which goes to where the first has moved the focus.
  const types = ["keydown", "keypress"] as const;
  for (const type of types) document.addEventListener(type, onKey, true);
  return () => {
    for (const type of types) document.removeEventListener(type, onKey, true);
  };
}
