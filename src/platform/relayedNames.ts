import type { WebViewName } from "./platform";

const RELAYED_HOST = /^([\w.-]+)\.([sh])(\d*)\.(account|browser)\.(quilo\.localhost(?::\d+)?)$/;
/** As it stands, escaped in JSON, or encoded once or twice. */
const RELAYED_IN_TEXT =
  /(http|ws)(:|%3A|%253A)(\/\/|\\\/\\\/|%2F%2F|%252F%252F)([\w.-]{1,253})\.([sh])(\d*)\.(?:account|browser)\.quilo\.localhost(?:\2\d+)?/gi;

export function parseAddress(address: string | URL | undefined, base?: string | URL): URL | undefined {
  return address !== undefined && URL.canParse(address, base) ? new URL(address, base) : undefined;
}

/**
 * A web view shows each site at an origin of its own beneath the app's name:
 * https://my.site.example:8443/a is http://my.site.example.s8443.account.quilo.localhost:4400/a.
 */
export class RelayedNames {
  constructor(
    /** The app's host, with its port. */
    readonly app: string,
    readonly view: WebViewName,
  ) {}

  /** The names among which that host is one. */
  static around(host: string): RelayedNames | undefined {
    const [, , , , view, app] = RELAYED_HOST.exec(host) ?? [];
    return app ? new RelayedNames(app, view as WebViewName) : undefined;
  }

  /** Of cookies that all these names and the app share. */
  get domain(): string {
    return this.app.split(":")[0];
  }

  /** How all these names end. */
  get ending(): string {
    return `.${this.view}.${this.app}`;
  }

  /** An address that is relayed already stays. Undefined for what is not on the web, or has no name. */
  toRelayed(address: string | URL | undefined): URL | undefined {
    const url = parseAddress(address);
    const [, scheme, secure] = /^(http|ws)(s?):$/.exec(url?.protocol ?? "") ?? [];
    if (!url || !scheme || !/^[\w-]+(\.[\w-]+)*$/.test(url.hostname)) return undefined;
    if (url.host.endsWith(this.ending)) return url;
    const host = `${url.hostname}.${secure || "h"}${url.port}${this.ending}`;
    return parseAddress(`${scheme}://${host}${url.href.slice(url.href.indexOf("/", scheme.length + 4))}`);
  }

  /** Undefined for any address but a relayed one. */
  toReal(address: string | URL | undefined): URL | undefined {
    const url = parseAddress(address);
    const [, name, scheme, port] = RELAYED_HOST.exec(url?.host ?? "") ?? [];
    if (url?.protocol !== "http:" || !name) return undefined;
    const origin = `${scheme === "s" ? "https" : "http"}://${name}:${port}`;
    const real = parseAddress(`${origin}${url.pathname}${withRealAddresses(url.search)}${url.hash}`);
    // One site, one origin: other spellings of its name or port are none of ours.
    return this.toRelayed(real)?.host === url.host ? real : undefined;
  }
}

/** Scripts build addresses from `location` and send them to their site, which knows only the real ones. */
export function withRealAddresses(text: string): string {
  return text.replace(
    RELAYED_IN_TEXT,
    (_, scheme, colon, slashes, name, secure, port) =>
      `${scheme}${secure === "s" ? "s" : ""}${colon}${slashes}${name}${port && colon + port}`,
  );
}
