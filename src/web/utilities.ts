import { messageBox } from "#/core/dialogs";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";

function parsed(url: string): URL | undefined {
  try {
    return new URL(url);
  } catch {
    return undefined;
  }
}

/** In lower case; "" for an address without a host, and for what is no address. */
export const getHostName = (url: string): string => parsed(url)?.hostname.toLowerCase() ?? "";

export const isWebAddress = (url: unknown): url is string =>
  typeof url === "string" && /^https?:$/.test(parsed(url)?.protocol ?? "");

/** Whatever their case and accents. The locale is fixed: a Thai device's would pass over punctuation. */
export const equalsIgnoringCase = (one: string, other: string): boolean =>
  one.localeCompare(other, "en", { sensitivity: "base" }) === 0;

export const checkMimeExtension = (url: string): boolean => /\.(pdf|doc|zip|apk)/.test(url);

/** 0: saved; 1: the server did not answer 200; -1: any other failure. */
export async function webDownloadFile(url: string, fileName: string): Promise<0 | 1 | -1> {
  if (/^\.{0,2}$|[/\\\p{Cc}]/u.test(fileName)) return -1;
  try {
    return (await platform.download(url, fileName)) ? 0 : 1;
  } catch {
    return -1;
  }
}

/** Saves the file under the last part of its address, or tells the user that it could not. */
export async function saveFile(url: string): Promise<boolean> {
  const fileName = url.slice(url.lastIndexOf("/") + 1);
  const saved = (await webDownloadFile(url, fileName)) === 0;
  if (!saved) messageBox(sprintf(loadString("IDS_DOWNLOAD_ERROR"), fileName));
  return saved;
}
