import type { LaunchOptions } from "playwright-core";
// @ts-expect-error: plain JavaScript, since it also runs before anything is installed
import { findChromium } from "../../scripts/setup.mjs";

export const LAUNCH_OPTIONS: LaunchOptions = {
  executablePath: findChromium(),
  args: [
    "--disable-gpu",
    "--disable-quic",
    "--no-first-run",
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-sync",
  ],
};
