import type { ReactNode } from "react";
import { platform } from "#/platform";

/** From this version on the system draws its keyboard over the app instead of making the app smaller. */
const KEYBOARD_COVERS_APP = 35;

const room = "max(0px, var(--keyboard, 0px) - var(--beneath, 0px))";

/** Keeps a form clear of the on-screen keyboard. `--beneath` says how much of the app lies below the form. */
export function KeyboardAvoidingViewWR(props: { className?: string; children: ReactNode }) {
  const { os, apiLevel } = platform.device;
  const covered = os === "android" && apiLevel >= KEYBOARD_COVERS_APP;
  return (
    <div className={props.className} style={{ paddingBlockEnd: covered ? room : 0 }}>
      {props.children}
    </div>
  );
}
