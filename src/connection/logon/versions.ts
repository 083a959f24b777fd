import { piTT_Android, piTT_iOS } from "#/core/enums";
import { TVersion } from "#/core/version";
import { platform } from "#/platform";

/** The app's own version, as the server is told it. */
export function initAppVersion(): TVersion {
  const { os, appVersion, buildVersion } = platform.device;
  return TVersion.fromPointString(os === "android" ? appVersion : buildVersion);
}

export function initProtocolVersion(): TVersion {
  return TVersion.create(1, 2, platform.device.os === "android" ? piTT_Android : piTT_iOS, 17);
}
