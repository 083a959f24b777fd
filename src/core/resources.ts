import { platform } from "#/platform";
import { messageBox } from "./dialogs";

/** The id under which the broker's own build is packed. */
const BROKER_PACKAGE = { android: "com.quilo.terminal", ios: "com.quilo.terminal.ios" };

/** iOS packages name these languages differently. */
const IOS_TAGS: Readonly<Record<string, string>> = { pt: "pt-PT", "zh-rCN": "zh-Hans", "zh-rTW": "zh-Hant" };

/** What the app package says about its broker; rejects when it does not hold the key. */
export function loadCompany(key: string, languageTag: string): Promise<string> {
  const tag = platform.device.os === "ios" ? (IOS_TAGS[languageTag] ?? languageTag) : languageTag;
  return platform.resources.get(key, tag);
}

export const getPackageName = (): Promise<string> => platform.resources.packageName().catch(() => "");

/** The broker's own build reads its web pages from other addresses than the builds for partners. */
export const isSolteApplication = async (): Promise<boolean> =>
  (await getPackageName()) === BROKER_PACKAGE[platform.device.os];

const open = (address: string, named: string): Promise<void> =>
  platform.openUrl(address).catch(() => messageBox(`Don't know how to open this URL: ${named}`));

/** Opens the address outside the app, or says that it cannot. */
export const OpenURLFunc = (address: string): Promise<void> => open(address, address);

/** Begins a letter to the mail address. */
export const OpenEmaiFunc = (address: string): Promise<void> => open(`mailto:${address}`, address);

export const timeout = (milliseconds: number): Promise<void> =>
  new Promise((resolve) => setTimeout(resolve, milliseconds));
