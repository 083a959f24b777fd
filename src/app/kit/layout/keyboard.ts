import { platform } from "#/platform";

let height = 0;

export const isKeyboardShown = (): boolean => height > 0;

const showFocused = () =>
  document.querySelector(":is(input, textarea):focus")?.scrollIntoView({ block: "nearest" });

/**
 * Tells the styles how high the on-screen keyboard is, so that dialogs and forms stand above it, and keeps
 * what one types in sight, also when the device is turned. The app root calls it once.
 */
export function keepDialogsAboveKeyboard(): () => void {
  const stops = [
    platform.window.onKeyboard((newHeight) => {
      height = newHeight;
      document.documentElement.style.setProperty("--keyboard", `${height}px`);
      showFocused();
    }),
    platform.window.onChange(showFocused),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}

/** The on-screen keyboard's "done". With keys of its own a device keeps the field in focus. */
export function finishTyping(): void {
  if (height > 0) platform.window.dismissKeyboard();
}
