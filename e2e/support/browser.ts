/*
 * Settles, on import, which Chromium the tests start and with which flags.
 */
import type { LaunchOptions } from "playwright-core";
import { findChromium, installChromium } from "../../scripts/setup.mjs";

// Runs before the path below is looked up.
installChromium();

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
