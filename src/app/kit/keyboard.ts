import { platform } from "#/platform";

/**
 * Tells the styles how high the on-screen keyboard is, so that dialogs and forms stand above it, and keeps
 * what one types in sight. The app root calls it once.
 */
export const keepDialogsAboveKeyboard = (): (() => void) =>
  platform.window.onKeyboard((height) => {
    document.documentElement.style.setProperty("--keyboard", `${height}px`);
    if (height > 0) document.activeElement?.scrollIntoView({ block: "nearest" });
  });
