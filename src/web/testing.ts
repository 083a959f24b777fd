/*
 * Builds the device that the web tests run on: hosts for four domains, a remote file that passes
 * the checks, and settings wired to a fake network. Tests steer it through `sites` and read back
 * what was fetched or opened.
 */
import { getLocale } from "#/connection/settings/language";
import { LANG_ENGLISH } from "#/core/enums";
import { setPlatform } from "#/platform";
import { createNodePlatform, type NodePlatformOptions } from "#/platform/node";
import { LkSettings } from "./settings/LkSettings";

export const web = {
  domains: [1, 2, 3, 4].map((n) => ({ site: `d${n}.test`, area: `my.d${n}.test`, chat: `chat.d${n}.test` })),
  services: ["pay.test"],
  deep_links: ["talk.test"],
};

/** A remote file that is taken. */
export const remoteFile = (change: object = {}): string =>
  JSON.stringify({
    Ver: 30000,
    Settings_File_URL: "https://new.test/file",
    Home_URL: "https://new.test/",
    OpenRealAcc_URL: "https://new.test/real",
    DepositReal_URL: "https://new.test/in",
    WithdrawReal_URL: "https://new.test/out",
    Internal_Domains: ["NEW.test"],
    ...change,
  });

/** Web settings on a new device, whose sites answer with the `sites` of their name. */
export function newSettings(device: NodePlatformOptions = {}, language = LANG_ENGLISH) {
  // Looked up by host at each request, so a test may fill it after this call; a promise holds an
  // answer back.
  const sites: Record<string, string | Promise<string>> = {};
  const fetched: string[] = [];
  const opened: string[] = [];
  // The test's options come after the defaults and replace them. `resources` is merged apart, so
  // `web` stays unless the test names it, even as undefined.
  setPlatform(
    createNodePlatform({
      async httpGet(address) {
        fetched.push(address);
        return sites[new URL(address).host] ?? Promise.reject(new Error("No answer"));
      },
      openUrl: async (address) => void opened.push(address),
      warn() {},
      ...device,
      resources: { web, ...device.resources },
    }),
  );
  return { settings: new LkSettings({ getLanguage: () => language, getLocale }), sites, fetched, opened };
}
