import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { getDomain } from "tldts";
import { Cookie, CookieJar, MemoryCookieStore } from "tough-cookie";

/** Who asks, as `SameSite` sees it. "navigation": another site leads the view's own frame here by a GET. */
export type Asker = "same-site" | "navigation" | "cross-site" | "script";

const LONGEST_COOKIE = 4096;
const LONGEST_LIFE_MS = 400 * 86_400_000;
const MOST_OF_A_SITE = 180;
/** A page can use any number of sites. */
const MOST = 2000;
/** Far beyond any real site's. The trading connection runs on the thread that reads them. */
const MOST_OF_AN_ANSWER = 50;
const TIDY_AFTER_MS = 500;

export const siteOf = (host: string): string => getDomain(host, { allowPrivateDomains: true }) ?? host;

export const isSameSite = (one: URL, other: URL): boolean =>
  one.protocol === other.protocol && siteOf(one.hostname) === siteOf(other.hostname);

/** As in browsers, a cookie that does not say counts as lax. */
function isFor({ sameSite }: Cookie, asker: Asker): boolean {
  if (asker === "cross-site") return sameSite === "none";
  return asker !== "navigation" || sameSite !== "strict";
}

/** The sites' cookies for one browser. It cannot keep them itself: to it all relayed names are one site. */
export class Cookies {
  private readonly store = new MemoryCookieStore();
  private readonly jar = new CookieJar(this.store, { looseMode: true });
  private timer: NodeJS.Timeout | undefined;

  /** Lasting cookies are kept in the file, if there is one. */
  constructor(private readonly file?: string) {
    try {
      for (const saved of file ? JSON.parse(readFileSync(file, "utf8")) : []) {
        const cookie = Cookie.fromJSON(saved);
        if (cookie) void this.store.putCookie(cookie);
      }
    } catch {
      // None yet, or damaged: the user logs in again.
    }
  }

  header(url: URL, asker: Asker): { cookie?: string } {
    const cookies = this.jar.getCookiesSync(url.href, { http: asker !== "script", sort: true });
    const cookie = cookies.flatMap((one) => (isFor(one, asker) ? one.cookieString() : [])).join("; ");
    return cookie ? { cookie } : {};
  }

  take(url: URL, lines: readonly string[] = [], asker: Asker): void {
    for (const line of lines.slice(0, MOST_OF_AN_ANSWER)) {
      const cookie = line.length <= LONGEST_COOKIE && Cookie.parse(line, { loose: true });
      if (!cookie || (cookie.secure && url.protocol !== "https:")) continue;
      if (asker === "cross-site" && !isFor(cookie, asker)) continue;
      if (typeof cookie.maxAge === "number") {
        // The jar would count the age from the last use.
        cookie.expires = new Date(Date.now() + Math.max(-1, Math.min(cookie.maxAge * 1000, LONGEST_LIFE_MS)));
        cookie.maxAge = null;
      }
      this.jar.setCookieSync(cookie, url.href, { http: asker !== "script", ignoreError: true });
      this.save();
    }
  }

  save(): void {
    this.timer ??= setTimeout(() => this.tidy(), TIDY_AFTER_MS);
  }

  async close(): Promise<void> {
    if (this.timer) await this.tidy();
  }

  /** Drops the oldest of a site that has too many, and of all, and saves. */
  private async tidy(): Promise<void> {
    clearTimeout(this.timer);
    this.timer = undefined;
    const counts = new Map<string, number>();
    const lasting: Cookie[] = [];
    let kept = 0;
    for (const cookie of (await this.store.getAllCookies()).reverse()) {
      const { domain, path, key } = cookie;
      const site = siteOf(domain ?? "");
      const count = (counts.get(site) ?? 0) + 1;
      if (kept === MOST || count > MOST_OF_A_SITE || cookie.TTL() <= 0) {
        void this.store.removeCookie(domain ?? "", path ?? "", key);
      } else {
        kept++;
        counts.set(site, count);
        if (cookie.isPersistent()) lasting.unshift(cookie);
      }
    }
    if (!this.file) return;
    try {
      // The file's name is as good as a password: whose requests bring it get the cookies.
      mkdirSync(dirname(this.file), { recursive: true, mode: 0o700 });
      writeFileSync(`${this.file}.new`, JSON.stringify(lasting), { mode: 0o600 });
      renameSync(`${this.file}.new`, this.file);
    } catch (fault) {
      console.warn(`The web pages' cookies were not saved: ${(fault as Error).message}`);
    }
  }
}
