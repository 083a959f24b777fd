import type { LaunchOptions } from "playwright-core";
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
    // As on a phone.
    "--pull-to-refresh=1",
  ],
};
