import type { Platform } from "./platform";

export type * from "./platform";

/** The device that the app runs on. Set once at start, before anything else runs; tests set their own. */
export let platform: Platform;

export function setPlatform(device: Platform): void {
  platform = device;
}
