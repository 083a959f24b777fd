import type { WebViewName } from "./platform";
import type { RelayedNames } from "./relayedNames";

/** What the host asks and tells a web view over its socket. It waits for an answer to each, so nothing overtakes them. */
export type ToView =
  /** `noted`: the view's own frame has said that it goes there. `posts`: it sends a form. */
  | { on: "filter"; url: string; noted: boolean; posts: boolean }
  | { on: "shown"; url: string; status: number }
  | { on: "failed"; url: string; reason: string }
  | { on: "download" | "stayed"; url: string }
  /** A page was asked for without the cookie by which the host knows its browser. */
  | { on: "unknown" };

export interface Verdict {
  readonly allowed: boolean;
  /** The app itself asked for the page. */
  readonly byApp: boolean;
}

/** What the page script tells the app. Any page can say any of it. */
export type FromPage =
  | { on: "arrived"; path: string }
  | { on: "moved"; path: string; replaces: boolean }
  | { on: "leaving"; replaces: boolean }
  | { on: "open"; url: string }
  | { on: "back" | "tapped" };

/** Below this path of every relayed site the host itself answers. */
export const HOST_PATH = "/.quilo/";

/** The cookie that says that a relayed site has its service worker. */
export const WORKER_COOKIE = "quilo-worker";

/**
 * The cookie by which a view's own frame says where it goes: no header tells it from a frame inside the page.
 * All sites can read it, so it holds a mere digest of the address. Left out, the address is not known.
 */
export function frameNote(view: WebViewName, to?: URL): string {
  if (!to) return `quilo-${view}=any`;
  let digest = 0;
  for (const letter of to.host + to.pathname + to.search)
    digest = (Math.imul(digest, 31) + letter.charCodeAt(0)) >>> 0;
  return `quilo-${view}=${digest}`;
}

/** Sets that cookie. Whoever leads the frame there does: the page, the app, or the host with a redirect. */
export const frameNoteLine = ({ domain, view }: RelayedNames, to?: URL): string =>
  `${frameNote(view, to)}; Domain=${domain}; Path=/; Max-Age=5`;
