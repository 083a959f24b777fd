import { isRTL, loadString } from "#/core/strings";
import type { TVersion } from "#/core/version";

/** What failed and, when the server gave one, the reason. */
export const failureText = (header: string, reason: string): string =>
  reason === "" ? header : `${header}\n${loadString("IDS_REASON_IS")}\n${isolated(reason)}`;

/** "(active)" or "(not active)": the texts begin with a placeholder that nobody fills. */
export const trailingState = (active: boolean): string =>
  loadString(active ? "IDS_TRAILING_STOP_ACTIVE" : "IDS_TRAILING_STOP_NOTACTIVE").slice(3);

/** A name, a number or the server's own words, which keep their order when the text around runs from right to left. */
export const isolated = (piece: string): string => (isRTL() ? piece.replace(/.+/g, "\u2068$&\u2069") : piece);

/** Right to left, the numbers stand the other way round. */
export function versionLine(version: TVersion): string {
  const numbers = [version.nVer1, version.nVer2, version.nVer3];
  return loadString("IDS_VERSION") + (isRTL() ? numbers.reverse() : numbers).join(". ");
}
