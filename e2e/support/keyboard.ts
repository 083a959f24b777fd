import type { BrowserContext, Page } from "playwright-core";

/** A desktop browser has no on-screen keyboard. This one is a grey box that follows the focus as a phone's does. */
export async function addKeyboard(context: BrowserContext, height: number): Promise<void> {
  await context.addInitScript((full) => {
    // Each frame speaks for its own fields. A tap on the one that has the focus brings back a keyboard that was put away.
    let timer = 0;
    for (const event of ["focusin", "focusout", "click"]) {
      window.addEventListener(
        event,
        () => {
          clearTimeout(timer);
          timer = window.setTimeout(() => {
            const focused = document.activeElement;
            if (!document.hasFocus() || focused?.tagName === "IFRAME") return;
            const field = focused?.closest<HTMLInputElement>("input, textarea");
            const types = /^(text|textarea|password|search|email|tel|url|number)$/;
            const opens = field && types.test(field.type) && field.inputMode !== "none" && !field.readOnly;
            window.top?.postMessage({ keyboard: !!opens }, "*");
          }, 200);
        },
        true,
      );
    }
    if (window !== window.top) return;

    const box = document.createElement("div");
    box.ariaHidden = "true";
    // Its keys take no focus from the field.
    box.addEventListener("mousedown", (event) => event.preventDefault());

    // Methods alone: tsx wraps a named function in a helper that the page does not have.
    const keyboard = Object.assign(new EventTarget(), {
      overlaysContent: false,
      boundingRect: new DOMRect(),
      full,
      stand(height: number): void {
        if (height === this.boundingRect.height) return;
        this.boundingRect = height ? new DOMRect(0, innerHeight - height, innerWidth, height) : new DOMRect();
        box.style.cssText = `position: fixed; z-index: 2147483647; inset: auto 0 0; height: ${height}px; background: #888`;
        document.documentElement.append(box);
        keyboard.dispatchEvent(new Event("geometrychange"));
      },
    });
    Object.defineProperty(navigator, "virtualKeyboard", { value: keyboard });
    window.addEventListener("message", ({ data }) => {
      if (data?.keyboard !== undefined) keyboard.stand(data.keyboard ? keyboard.full : 0);
    });
  }, height);
}

/** Gives the keyboard another height, as its row of suggestions does. 0 puts it away, and the focus stays. */
export async function resizeKeyboard(page: Page, height: number): Promise<void> {
  await page.evaluate((height) => {
    const { virtualKeyboard } = navigator as unknown as {
      virtualKeyboard: { full: number; stand(height: number): void };
    };
    if (height) virtualKeyboard.full = height;
    virtualKeyboard.stand(height);
  }, height);
}
