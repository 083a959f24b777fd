import "#/platform/browser/install";
import { type Platform, platform } from "#/platform";

declare global {
  /** The device as the app has it, for tests that run in the page. */
  var device: Platform;
}

globalThis.device = platform;
