import type { IncomingHttpHeaders, IncomingMessage, OutgoingHttpHeaders } from "node:http";
import { buffer } from "node:stream/consumers";
import { parseAddress, type RelayedNames, withRealAddresses } from "#/platform/relayedNames";
import type { Outside } from "../outside";
import { type Asker, type Cookies, isSameSite } from "./cookies";
import type { Posts } from "./Posts";
import { framingPolicy, relayPolicy, translatePolicies } from "./policy";
import type { Load, View } from "./View";

const SMALL_BODY = 1 << 16;
const OF_ONE_HOP = /^(connection|keep-alive|proxy-.*|te|trailer|transfer-encoding|upgrade|expect)$/;
const NOT_FOR_SITE = /^(cookie|origin|referer|sec-fetch-storage-access)$/;
const FOR_PARTS = /^(if-.*|range)$/;
/** They would bind the relayed origin, or are given anew. */
const NOT_FOR_BROWSER =
  /^(set-cookie2?|strict-transport-security|alt-svc|clear-site-data|report-to|reporting-endpoints|nel|expect-ct|x-frame-options|content-security-policy.*|location)$/;

function without(headers: IncomingHttpHeaders, ...patterns: RegExp[]): OutgoingHttpHeaders {
  return Object.fromEntries(
    Object.entries(headers).filter(([name]) => !patterns.some((pattern) => pattern.test(name))),
  );
}

interface Surroundings {
  readonly outside: Outside;
  /** Undefined for a request without credentials. */
  readonly cookies: Cookies | undefined;
  readonly posts: Posts | undefined;
  readonly view: View;
  readonly names: RelayedNames;
}

/** One request of the browser's on its way to the real site, and the answer's head on its way back. */
export class Exchange {
  readonly names: RelayedNames;
  /** Another one once a page had to wait for its line. */
  view: View;
  readonly cookies: Cookies | undefined;
  /** Set for a page, once the filter has let it pass. */
  load: Load | undefined;

  constructor(
    private readonly around: Surroundings,
    readonly request: IncomingMessage,
    readonly relayed: URL,
    /** The real address. */
    readonly url: URL,
  ) {
    this.names = around.names;
    this.view = around.view;
    this.cookies = around.cookies;
  }

  hasCookie(cookie: string): boolean {
    return this.request.headers.cookie?.split("; ").includes(cookie) ?? false;
  }

  get referrer(): URL | undefined {
    const page = this.names.toReal(this.request.headers.referer);
    return page?.protocol === "https:" && this.url.protocol === "http:" ? undefined : page;
  }

  get isMixedContent(): boolean {
    return this.url.protocol === "http:" && !this.fillsView && this.initiator?.protocol === "https:";
  }

  get fillsView(): boolean {
    return this.load !== undefined && this.load !== "frame";
  }

  async send(signal: AbortSignal): Promise<IncomingMessage> {
    const { around, cookies } = this;
    const { method, headers: given } = this.request;
    const headers = { ...this.headersForSite(), ...cookies?.header(this.url, this.asker) };

    const small = !given["transfer-encoding"] && Number(given["content-length"] ?? 0) <= SMALL_BODY;
    let body = small ? await buffer(this.request) : undefined;
    if (body?.length && /urlencoded|json/i.test(given["content-type"] ?? "")) {
      body = Buffer.from(withRealAddresses(body.toString("latin1")), "latin1");
      Object.assign(headers, { "content-length": body.length });
    }
    const ask = (signal: AbortSignal) =>
      around.outside.request(this.url, { method, headers, body: body ?? this.request, signal });
    // A script that asks again wants to know what has changed.
    const answer =
      method === "POST" && body && this.load && around.posts
        ? await around.posts.send(`${this.url.href}\n${body.toString("latin1")}`, signal, ask)
        : await ask(signal);
    cookies?.take(this.url, answer.headers["set-cookie"], this.fillsView ? "navigation" : this.asker);
    return answer;
  }

  /** `nonce` is the page script's. */
  headersForBrowser(given: IncomingHttpHeaders, nonce?: string): OutgoingHttpHeaders {
    const headers = without(given, OF_ONE_HOP, NOT_FOR_BROWSER);
    const location = this.names.toRelayed(parseAddress(given.location, this.url));
    if (location) headers.location = location.href;
    const allowed = this.names.toRelayed(given["access-control-allow-origin"]);
    if (allowed) headers["access-control-allow-origin"] = allowed.origin;

    // For anything else it has no meaning, but costs the browser's thread that also carries the trading connection.
    const isGoverned = this.load || /worker/.test(String(this.request.headers["sec-fetch-dest"]));
    const own = String((isGoverned && given["content-security-policy"]) || "");
    const framing = !/frame-ancestors/i.test(own) && framingPolicy(String(given["x-frame-options"]));
    headers["content-security-policy"] = [
      ...[own, framing].flatMap((policy) => (policy ? translatePolicies(policy, this, nonce) : [])),
      relayPolicy(this),
    ].join(", ");
    headers["origin-agent-cluster"] = "?1";
    // The browser takes all relayed names for one site, and sees none of their cookies.
    if (given["cross-origin-resource-policy"] === "same-site" && this.relation === "cross-site") {
      headers["cross-origin-resource-policy"] = "same-origin";
    }
    if (this.load || /cookie/i.test(given.vary ?? "")) headers["cache-control"] = "no-store";
    // What a script has fetched must not come from the cache as a page, past the filter.
    headers.vary = [given.vary ?? [], "sec-fetch-dest"].flat().join(", ");
    return headers;
  }

  private headersForSite(): OutgoingHttpHeaders {
    const given = this.request.headers;
    const headers = without(given, OF_ONE_HOP, NOT_FOR_SITE, ...(this.load ? [FOR_PARTS] : []));
    headers["user-agent"] = `${given["user-agent"] ?? ""}${this.view.userAgentSuffix}`;
    if (given.origin) headers.origin = this.names.toReal(given.origin)?.origin ?? "null";
    if (this.referrer) headers.referer = this.referrer.href;
    if (given.upgrade) Object.assign(headers, { connection: "Upgrade", upgrade: given.upgrade });
    else headers["sec-fetch-site"] = this.relation;
    if (this.load) headers["accept-encoding"] = "gzip, br";
    if (this.fillsView) headers["sec-fetch-dest"] = "document";
    return headers;
  }

  /** The real page that asks. It can hide, but cannot pass for another. */
  private get initiator(): URL | undefined {
    const { origin, referer, "sec-fetch-site": site } = this.request.headers;
    if (site === "same-origin") return this.url;
    // A referrer may be another site's style sheet or script, so an origin counts first, even a hidden one.
    return this.names.toReal(origin && (origin !== "null" || !this.load) ? origin : referer);
  }

  /** `Sec-Fetch-Site`, by the real sites. */
  private get relation(): string {
    if (this.load === "app") return "none";
    const from = this.load === "step" ? undefined : this.initiator;
    if (!from || !isSameSite(from, this.url)) return "cross-site";
    return from.origin === this.url.origin ? "same-origin" : "same-site";
  }

  private get asker(): Asker {
    if (this.relation !== "cross-site") return "same-site";
    return this.fillsView && this.request.method === "GET" ? "navigation" : "cross-site";
  }
}
