import { listen } from "./window";

/** So many presses in a row reach the app, in Firefox as many as there were taps. */
const STOCK = 8;
/** Firefox's button passes over every entry in which nobody has tapped. */
const AT_ONCE = /\bFirefox\//.test(navigator.userAgent) ? 1 : STOCK;
/** The browser does not tell when only a frame has gone back. */
const LONGEST_STEP_MS = 1000;

/**
 * Numbered entries in the tab's history, so that the browser's back button has somewhere to go within the app.
 * They are added only when the user has tapped since the last press: after one that is added otherwise,
 * Chromium's button skips all of the page's entries.
 */
class Guards {
  private number = 0;
  /** How many lie right below the current entry, with no entry of a frame between. */
  private stock = 0;
  private tapped = false;
  private standing = false;

  stand(onBack: () => void): () => void {
    const read = (): number => history.state?.guard ?? 0;
    this.number = read();
    this.standing = true;
    const stops = [
      listen(window, "popstate", () => {
        const steps = read() - this.number;
        this.number += steps;
        this.stock = Math.max(0, this.stock + steps);
        this.tapped = false;
        if (steps < 0 && this.standing) onBack();
      }),
      // These come after the browser has counted the tap or key, and no control keeps them from the window.
      listen(window, "pointerup", () => this.fill(), true),
      listen(window, "keydown", (event) => isTyping(event as KeyboardEvent) && this.fill(), true),
      listen(window, "click", () => this.fill(), true),
      () => {
        this.standing = false;
      },
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }

  /** To the entry with which the app began: from a later one the button would only open it again. */
  async leave(): Promise<void> {
    this.standing = false;
    // A frame's entries may lie between, and of a long way the browser has forgotten the beginning.
    for (let below = history.length - 1; this.number > 0 && below > 0; ) {
      const steps = Math.min(this.number, below);
      below -= steps;
      history.go(-steps);
      await new Promise((resolve) => {
        window.addEventListener("popstate", resolve, { once: true });
        setTimeout(resolve, LONGEST_STEP_MS);
      });
    }
  }

  /** On a tap, here or in a web view. */
  fill(): void {
    this.tapped ||= hasTapped() ?? true;
    if (!this.tapped || !this.standing) return;
    const wanted = Math.min(this.stock + AT_ONCE, STOCK);
    for (; this.stock < wanted; this.stock++) history.pushState({ guard: ++this.number }, "");
  }

  /** A frame may have added an entry, at which the button would turn its pages and never reach the app. */
  cover(): void {
    this.stock = 0;
    if (this.tapped) this.fill();
  }
}

/** Escape and the browser's own shortcuts, its key for going back among them, count as no tap. */
const isTyping = ({ key, altKey, ctrlKey, metaKey }: KeyboardEvent) =>
  !(altKey || ctrlKey || metaKey || key === "Escape" || key === "BrowserBack");

/** Just now. Undefined in browsers that do not tell. */
export const hasTapped = (): boolean | undefined =>
  (navigator.userActivation as UserActivation | undefined)?.isActive;

export const guards = new Guards();

/** The browser's back button and the Escape key. */
export function onBackKey(handler: () => void): () => void {
  const dismiss = guards.stand(handler);
  const stopKeys = listen(window, "keydown", (event) => {
    const { key, isComposing, defaultPrevented } = event as KeyboardEvent;
    if (key === "Escape" && !isComposing && !defaultPrevented) handler();
  });
  return () => {
    dismiss();
    stopKeys();
  };
}
