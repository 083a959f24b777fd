import type { Kernel } from "#/connection/Kernel";
import { isSolteApplication } from "#/core/resources";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { platform, type WebHosts } from "#/platform";
import { getHostName, isWebAddress } from "#/web/utilities";
import {
  fileKey,
  getObjectValue,
  hasOwn,
  isComplete,
  numberOf,
  type PageKey,
  pageOf,
  parseSettings,
  textsOf,
  type WebSettings,
} from "./format";
import { InitialWebSettings } from "./InitialWebSettings";

const FILE_TIMEOUT_MS = 10_000;

const savedCopy = () => `${platform.files.documents}/webSettings.dat`;

/** The setting that holds the hosts of the broker's file as they were when the copy was saved. */
const SAVED_HOSTS = ["COMMON", "webHosts"] as const;

/**
 * The broker's web settings: its pages by language, and the rules for addresses. All but `init` answers at once;
 * until the first one has loaded, and for a broker without a web area, there are no pages and no rules.
 */
export class LkSettings {
  private settings: WebSettings | undefined;
  private versionSupported = true;

  constructor(private readonly kernel: Pick<Kernel, "getLanguage" | "getLocale">) {}

  /** Takes the saved or the built-in settings, then the first remote file that is newer. Runs may overlap. */
  async init(): Promise<void> {
    const hosts = platform.resources.web;
    if (!hosts) return;
    this.versionSupported = true;
    await this.loadLocal(hosts);
    for (let number = 1; hasOwn(this.settings, fileKey(number)); number++) {
      const file = await fetchSettings(getObjectValue(this.settings, fileKey(number)));
      if (!file || !this._checkSettings(file)) continue;
      this.versionSupported = webVersion(this.settings) >= webVersion(file);
      await this.take(file, hosts);
      return;
    }
  }

  private async loadLocal(hosts: WebHosts): Promise<void> {
    const table = InitialWebSettings(hosts, await isSolteApplication(), platform.device.os);
    const sameHosts = (await getSettingValue(...SAVED_HOSTS, "")) === JSON.stringify(hosts);
    const saved = sameHosts && parseSettings(await platform.files.readText(savedCopy()).catch(() => ""));
    if (saved && !isNewer(table, saved)) this.settings = saved;
    else await this.take(table, hosts);
  }

  private _checkSettings(file: WebSettings): boolean {
    return isComplete(file) && (numberOf(this.settings, "Ver") === undefined || isNewer(file, this.settings));
  }

  private async take(settings: WebSettings, hosts: WebHosts): Promise<void> {
    this.settings = settings;
    try {
      await platform.files.writeText(savedCopy(), JSON.stringify(settings));
      await setSettingValue(...SAVED_HOSTS, JSON.stringify(hosts));
    } catch {
      platform.warn("The web settings were not saved");
    }
  }

  /** The version of the settings in use, 0 without any. */
  flVersion(): number {
    return numberOf(this.settings, "Ver") ?? 0;
  }

  /** False from taking a file that calls for a newer app until the next `init`. */
  isWebVerSupported(): boolean {
    return this.versionSupported;
  }

  // pages, in the user's language

  getHomeUrl(): string {
    return this.page("Home_URL");
  }

  realAccountUrl(): string {
    return this.page("OpenRealAcc_URL");
  }

  depositUrl(): string {
    return this.page("DepositReal_URL");
  }

  withDrawUrl(): string {
    return this.page("WithdrawReal_URL");
  }

  private page(key: PageKey): string {
    const { languageTag } = this.kernel.getLocale(this.kernel.getLanguage());
    return pageOf(this.settings, key, languageTag.replace("-r", "_"));
  }

  // rules for addresses

  isInnerDomain(url: string): boolean {
    const host = getHostName(url);
    return (
      host !== "" && textsOf(this.settings, "Internal_Domains").some((one) => one.toLowerCase() === host)
    );
  }

  /** A pattern that does not compile is skipped. */
  isExtBrowserUrl(url: string): boolean {
    return textsOf(this.settings, "ExtBrowser_URLs").some((pattern) => matches(pattern, url));
  }

  /** A pattern that does not compile ends the list. */
  isIgnoreUrl(url: string): boolean {
    for (const pattern of textsOf(this.settings, "Ignore_URLs")) {
      const match = matches(pattern, url);
      if (match !== false) return match ?? false;
    }
    return false;
  }

  /** Anywhere in the address: stores and messengers are often reached through a redirecting page. */
  checkForDeepLink(url: string): boolean {
    return platform.resources.web?.deep_links.some((host) => url.includes(host)) ?? false;
  }
}

const webVersion = (settings: WebSettings | undefined) => numberOf(settings, "Web_Support_Ver") ?? 1;

/** False when either has no version. */
const isNewer = (one: WebSettings, other: WebSettings | undefined) =>
  (numberOf(one, "Ver") ?? Number.NaN) > (numberOf(other, "Ver") ?? Number.NaN);

async function fetchSettings(address: unknown): Promise<WebSettings | undefined> {
  if (!isWebAddress(address)) return undefined;
  const text = await platform.httpGet(address, FILE_TIMEOUT_MS).catch(() => "");
  return parseSettings(text.replace(/\s/g, ""));
}

/** Patterns see only host and path. Undefined for one that does not compile. */
function matches(pattern: string, url: string): boolean | undefined {
  const [whole, afterScheme = whole] = url.split(/[?#]/)[0].split("://");
  try {
    return new RegExp(pattern).test(afterScheme);
  } catch {
    return undefined;
  }
}
