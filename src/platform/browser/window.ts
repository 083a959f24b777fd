import type { Insets, WindowFacts } from "../platform";

interface VirtualKeyboard extends EventTarget {
  overlaysContent: boolean;
  readonly boundingRect: DOMRect;
}

export function createWindowFacts(): WindowFacts {
  const keyboard = (navigator as { virtualKeyboard?: VirtualKeyboard }).virtualKeyboard;
  // The keyboard then lies over the page, which keeps its size: the app alone decides what moves.
  if (keyboard) keyboard.overlaysContent = true;
  const seen = window.visualViewport;
  seen?.addEventListener("resize", () =>
    document.documentElement.toggleAttribute("data-zoomed", seen.scale > 1),
  );

  return {
    get width() {
      return window.innerWidth;
    },
    get height() {
      return window.innerHeight;
    },
    // The size that the user chose for text, of which 16 px is the usual one.
    fontScale: Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16,
    insets: async () => measureInsets(),
    onChange: (handler) => listen(window, "resize", handler),
    onKeyboard(handler) {
      let last = 0;
      const report = (height: number) => {
        if (height !== last) handler(height);
        last = height;
      };
      if (keyboard) {
        return listen(keyboard, "geometrychange", () => report(keyboard.boundingRect.height));
      }
      if (!seen) return () => {};
      return listen(seen, "resize", () =>
        report(Math.max(0, Math.round(window.innerHeight - seen.height * seen.scale))),
      );
    },
    dismissKeyboard() {
      if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    },
  };
}

/** Only a style can read the insets, so an element has to wear them. */
function measureInsets(): Insets {
  const probe = document.createElement("div");
  probe.style.cssText = "position: fixed; visibility: hidden";
  const sides = ["top", "right", "bottom", "left"] as const;
  for (const side of sides) probe.style.setProperty(`padding-${side}`, `env(safe-area-inset-${side}, 0px)`);
  document.body.append(probe);
  const style = getComputedStyle(probe);
  const [top, right, bottom, left] = sides.map((side) =>
    Number.parseFloat(style.getPropertyValue(`padding-${side}`)),
  );
  probe.remove();
  return { top, right, bottom, left };
}

export function listen(
  target: EventTarget,
  event: string,
  handler: (event: Event) => void,
  capture = false,
): () => void {
  target.addEventListener(event, handler, capture);
  return () => target.removeEventListener(event, handler, capture);
}
