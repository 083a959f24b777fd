import type { ReactNode } from "react";
import { platform } from "#/platform";

/** From this version on the system draws its keyboard over the app instead of making the app smaller. */
const KEYBOARD_COVERS_APP = 35;

/** Keeps a form clear of the on-screen keyboard. */
export function KeyboardAvoidingViewWR(props: { className?: string; children: ReactNode }) {
  const { os, apiLevel } = platform.device;
  const covered = os === "android" && apiLevel >= KEYBOARD_COVERS_APP;
  return (
    <div className={props.className} style={{ paddingBlockEnd: covered ? "var(--keyboard, 0px)" : 0 }}>
      {props.children}
    </div>
  );
}
