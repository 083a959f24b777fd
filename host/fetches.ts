import type { IncomingMessage, OutgoingHttpHeaders, ServerResponse } from "node:http";
import { pipeline } from "node:stream/promises";
import { type Outside, redirectOf, unpacked, whileAwaited } from "./outside";
import type { Cookies } from "./webview/cookies";

const MOST_REDIRECTS = 20;

interface Fetch {
  readonly headers: OutgoingHttpHeaders;
  readonly cookies?: Cookies;
  /** Ours, whatever the site calls it: never a page of the app's. */
  readonly type: string;
  readonly longest: number;
  /** What the app is told for the site's status. */
  status(status: number): number;
}

export const TEXT: Fetch = {
  headers: { accept: "*/*" },
  type: "text/plain; charset=utf-8",
  longest: 1 << 23,
  status: (status) => status,
};

export const DOWNLOAD: Fetch = {
  headers: { accept: "application/pdf", "content-type": "application/pdf" },
  type: "application/octet-stream",
  longest: 1 << 29,
  status: (status) => (status === 200 ? 200 : 404),
};

/** Gets from another site what it would not give to a page. An answer that breaks off breaks off for the app too. */
export async function fetchForApp(
  outside: Outside,
  address: string,
  userAgent: string,
  fetch: Fetch,
  response: ServerResponse,
): Promise<void> {
  const signal = whileAwaited(response);

  async function follow(url: URL, redirects: number): Promise<IncomingMessage> {
    const headers = { ...fetch.headers, "user-agent": userAgent, "cache-control": "no-cache" };
    const answer = await outside.request(url, {
      headers: { ...headers, ...fetch.cookies?.header(url, "same-site") },
      signal,
    });
    fetch.cookies?.take(url, answer.headers["set-cookie"], "same-site");
    const next = redirectOf(answer);
    if (next === undefined) return answer;
    answer.destroy();
    if (redirects === MOST_REDIRECTS) throw new Error("Too many redirects");
    return follow(new URL(next, url), redirects + 1);
  }

  try {
    const answer = await follow(new URL(address), 0);
    response.writeHead(fetch.status(answer.statusCode ?? 502), {
      "content-type": fetch.type,
      "cache-control": "no-store",
    });
    // The app's patience ends when the answer begins.
    response.flushHeaders();
    await pipeline(unpacked(answer, fetch.longest), response);
  } catch {
    if (response.headersSent) response.destroy();
    else response.writeHead(502).end();
  }
}
