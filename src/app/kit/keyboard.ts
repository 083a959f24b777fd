import { useEffect, useState } from "react";
import { platform } from "#/platform";

/** Height of the on-screen keyboard, 0 while it is hidden. */
export function useKeyboardHeight(): number {
  const [height, setHeight] = useState(0);
  useEffect(() => platform.window.onKeyboard(setHeight), []);
  return height;
}

/** Lets every dialog stand above the on-screen keyboard, with what one types in sight. The app root calls it once. */
export const keepDialogsAboveKeyboard = (): (() => void) =>
  platform.window.onKeyboard((height) => {
    document.documentElement.style.setProperty("--keyboard", `${height}px`);
    if (height > 0) document.activeElement?.scrollIntoView({ block: "nearest" });
  });
