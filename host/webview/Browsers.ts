import { createHash } from "node:crypto";
import { readdirSync, rmSync, statSync } from "node:fs";
import type { IncomingMessage } from "node:http";
import { basename, join } from "node:path";
import type { WebViewName } from "#/platform";
import { Cookies } from "./cookies";
import { Posts } from "./Posts";
import type { View } from "./View";

const KEPT_UNUSED_MS = 180 * 86_400_000;

/** One in which the terminal runs: its open web views, and what the sites know it by. */
export interface Browser {
  /** By name. One that has lost its line stays until the next one comes. */
  readonly views: Map<string, View>;
  readonly cookies: Cookies;
  readonly posts: Posts;
}

/**
 * The terminal tells its browser's id when it opens a line. From then on a cookie tells whose request it is, one that
 * no page can read; and one that a page makes up belongs to nobody.
 */
export class Browsers {
  private readonly known = new Map<string, Browser>();
  private readonly domain: string;
  private readonly cookieName: string;

  /** `app` is its host, with the port. Lasting cookies are kept in the folder, if there is one. */
  constructor(
    app: string,
    private readonly folder?: string,
  ) {
    const [domain, port] = app.split(":");
    this.domain = domain;
    // Browsers give a cookie to all ports, and a terminal at another port has an id of its own.
    this.cookieName = `quilo-browser-${port}`;
    try {
      // Once all browsers shared one set.
      if (folder) rmSync(`${folder}.json`, { force: true });
    } catch (fault) {
      console.warn(`The web pages' old cookies were not removed: ${(fault as Error).message}`);
    }
  }

  open(id: string): Browser {
    const key = keyOf(id);
    let browser = this.known.get(key);
    if (!browser) {
      this.dropUnused();
      const file = this.folder && join(this.folder, `${key}.json`);
      browser = { views: new Map(), cookies: new Cookies(file), posts: new Posts() };
      this.known.set(key, browser);
    }
    // Their age counts from here.
    browser.cookies.save();
    return browser;
  }

  /** Undefined for a request that may carry no credentials, or when the browser has lost the cookie. */
  of({ headers }: IncomingMessage): Browser | undefined {
    for (const cookie of headers.cookie?.split("; ") ?? []) {
      const [name, key] = cookie.split("=");
      const browser = name === this.cookieName ? this.known.get(key) : undefined;
      if (browser) return browser;
    }
    return undefined;
  }

  /** Any browser may have sent a request without credentials, so there an open view counts first. */
  viewOf(request: IncomingMessage, name: WebViewName): View | undefined {
    const browser = this.of(request);
    if (browser) return browser.views.get(name);
    const named = this.allViews().filter((view) => view.name === name);
    return named.findLast(({ isOpen }) => isOpen) ?? named.at(-1);
  }

  allViews(): View[] {
    return [...this.known.values()].flatMap(({ views }) => [...views.values()]);
  }

  /** The line that sets the cookie. All relayed names get it. */
  cookieFor(id: string): string {
    return `${this.cookieName}=${keyOf(id)}; Domain=${this.domain}; Path=/; HttpOnly; SameSite=None; Secure`;
  }

  async close(): Promise<void> {
    await Promise.all([...this.known.values()].map(({ cookies }) => cookies.close()));
  }

  private dropUnused(): void {
    if (!this.folder) return;
    try {
      for (const name of readdirSync(this.folder)) {
        const file = join(this.folder, name);
        const key = basename(name, ".json");
        const isOpen = [...(this.known.get(key)?.views.values() ?? [])].some((view) => view.isOpen);
        if (Date.now() - statSync(file).mtimeMs < KEPT_UNUSED_MS || isOpen) continue;
        this.known.delete(key);
        rmSync(file);
      }
    } catch {
      // There are none yet, or another host has been quicker.
    }
  }
}

const keyOf = (id: string): string => createHash("sha256").update(id).digest("hex");
