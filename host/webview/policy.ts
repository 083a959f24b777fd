import type { RelayedNames } from "#/platform/relayedNames";
import { HOST_PATH } from "#/platform/webViewMessages";

/** Where a document is shown. */
export interface Place {
  readonly names: RelayedNames;
  readonly url: URL;
}

/** They report to the site about relayed addresses, or would turn those into https. */
const DROPPED = ["report-uri", "report-to", "upgrade-insecure-requests", "block-all-mixed-content"];
const HOST_SOURCE = /^(?:(http|ws)(s?):\/\/)?(\*|(?:\*\.)?[\w.-]+)(?::(\d+|\*))?(\/.*)?$/i;
const TAKES_ADDRESSES = /-src(-elem)?$|^(base-uri|form-action|frame-ancestors)$/;

/** Far beyond any real site's. The trading connection runs on the thread that translates them. */
export const LONGEST_POLICIES = 1 << 15;
const MOST_POLICIES = 16;
const MOST_WORDS = 1000;

/**
 * Holds for every relayed document besides the site's own policy. Frames get relayed names only. Other requests name
 * real addresses until the service worker turns them, but a page can get round that, so plain http, which is
 * what this machine and its network speak, is closed to it.
 */
export function relayPolicy({ names, url }: Place): string {
  const relayed = `http://*${names.ending}`;
  const real = url.protocol === "http:" ? `https: ${url.origin}` : "https:";
  return [
    `default-src ${relayed} ws://*${names.ending} ${real} data: blob: 'unsafe-inline' 'unsafe-eval'`,
    `frame-src ${relayed} data: blob:`,
    `object-src ${relayed} data: blob:`,
  ].join("; ");
}

/** The site's policies, kept in force at its relayed origin. */
export function translatePolicies(policies: string, place: Place, nonce?: string): string {
  const each = policies.split(",");
  const words = policies.split(/[\s;]+/).length;
  if (policies.length > LONGEST_POLICIES || each.length > MOST_POLICIES || words > MOST_WORDS) {
    throw new Error("The content policy is too long");
  }
  return each.map((policy) => translate(policy, place, nonce)).join(", ");
}

/** What `X-Frame-Options` says, as a policy: the header itself cannot name the app. */
export function framingPolicy(options: string): string | undefined {
  if (/deny/i.test(options)) return "frame-ancestors 'none'";
  return /sameorigin/i.test(options) ? "frame-ancestors 'self'" : undefined;
}

function translate(policy: string, place: Place, nonce?: string): string {
  const directives = new Map<string, string[]>();
  for (const directive of policy.split(";")) {
    const [written, ...sources] = directive.trim().split(/\s+/);
    const name = written.toLowerCase();
    if (!name || directives.has(name) || DROPPED.includes(name)) continue;
    const twins = TAKES_ADDRESSES.test(name) ? sources.flatMap((source) => twinsOf(source, place)) : [];
    directives.set(name, [...sources, ...twins]);
  }

  const allow = (name: string, sources: string[] | undefined, source: string) =>
    sources && directives.set(name, [...sources.filter((one) => one.toLowerCase() !== "'none'"), source]);
  const governing = (name: string) => directives.get(name) ?? directives.get("default-src");
  const hostPath = `${place.names.toRelayed(place.url)?.origin}${HOST_PATH}`;

  allow("frame-ancestors", directives.get("frame-ancestors"), `http://${place.names.app}`);
  allow("connect-src", governing("connect-src"), hostPath);
  const name = directives.has("script-src-elem") ? "script-src-elem" : "script-src";
  const scripts = governing(name);
  // A nonce would switch 'unsafe-inline' off, and the site's own scripts with it.
  const inline =
    /'unsafe-inline'/i.test(`${scripts}`) && !/'(nonce-|sha\d|strict-dynamic)/i.test(`${scripts}`);
  if (nonce) allow(name, scripts, inline ? hostPath : `'nonce-${nonce}'`);

  return [...directives].map((directive) => directive.flat().join(" ")).join("; ");
}

/** The other addresses that a source stands for. */
function twinsOf(source: string, { names, url }: Place): string[] {
  if (source.toLowerCase() === "'self'") return [url.origin];
  const match = HOST_SOURCE.exec(source.replace(/^(https?|wss?):$/i, "$&//*"));
  if (!match || source === "*") return [];
  const [, scheme = "http", secure = url.protocol === "https:" ? "s" : "", host, port = "", path = ""] =
    match;
  const ownPort = ["*", secure ? "443" : "80"].includes(port) ? "" : port;
  // A plain source allows the secure form as well.
  return (secure ? ["s"] : ["h", "s"]).map(
    (letter) => `${scheme}://${host}.${letter}${ownPort}${names.ending}${path}`,
  );
}
