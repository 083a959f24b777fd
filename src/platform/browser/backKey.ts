import { listen } from "./window";

const GUARD = "quilo-back-key";

/**
 * The browser's back button and the Escape key. One extra entry in the history stands guard: going back
 * lands on the entry below it, and the guard is put up again.
 */
export function onBackKey(handler: () => void): () => void {
  const standGuard = () => {
    if (history.state !== GUARD) history.pushState(GUARD, "");
  };
  const stops = [
    listen(window, "popstate", () => {
      if (history.state === GUARD) return;
      standGuard();
      handler();
    }),
    listen(window, "keydown", (event) => {
      const { key, isComposing, defaultPrevented } = event as KeyboardEvent;
      if (key === "Escape" && !isComposing && !defaultPrevented) handler();
    }),
  ];
  standGuard();
  return () => {
    for (const stop of stops) stop();
  };
}
