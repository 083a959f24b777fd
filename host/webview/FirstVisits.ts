import { randomUUID } from "node:crypto";
import type { ServerResponse } from "node:http";
import { HOST_PATH, WORKER_COOKIE } from "#/platform/webViewMessages";
import type { Exchange } from "./Exchange";
import type { View } from "./View";

const MOST_HELD = 32;
/** The phone may sleep meanwhile. */
const HELD_MS = 600_000;
/** Comes back from every browser that keeps cookies in frames. For any other each visit would be a first one, for ever. */
const PROBE_COOKIE = "quilo-probe=1";

/** The view may have a new line by then. */
type Show = (response: ServerResponse, view: View) => Promise<void>;

interface Held {
  readonly address: string;
  readonly show: Show;
  /** For a browser that cannot come back for the page. */
  readonly giveUp: Show;
}

/**
 * A site's first page waits here while a tiny one installs the service worker and comes back for it. The site has
 * answered by then: a form is posted once, and a redirect or a download leaves the page on show alone.
 */
export class FirstVisits {
  private readonly held = new Map<string, Held>();

  isFirst(exchange: Exchange): boolean {
    return !exchange.hasCookie(`${WORKER_COOKIE}=1`);
  }

  /** Answers with the tiny page. Without a worker it comes back all the same. */
  hold(exchange: Exchange, response: ServerResponse, page: Omit<Held, "address">): void {
    const token = randomUUID();
    this.held.set(token, { address: exchange.relayed.href, ...page });
    setTimeout(() => this.held.delete(token), HELD_MS).unref();
    if (this.held.size > MOST_HELD) this.held.delete([...this.held.keys()][0]);
    response.appendHeader("set-cookie", `${PROBE_COOKIE}; Path=${HOST_PATH}; HttpOnly`);
    response.writeHead(200, exchange.headersForBrowser({ "content-type": "text/html; charset=utf-8" }));
    response.end(`<!doctype html><script>
(async () => {
  await navigator.serviceWorker.register("${HOST_PATH}worker.js", { scope: "/" });
  await navigator.serviceWorker.ready;
})().catch(() => {}).then(() => location.replace("${HOST_PATH}resume?token=${token}" + location.hash));
</script>`);
  }

  /** The way back leads over a redirect: by itself a page cannot load an address with a fragment anew. */
  async resume(exchange: Exchange, response: ServerResponse): Promise<void> {
    const token = exchange.relayed.searchParams.get("token") ?? "";
    const held = this.held.get(token);
    if (held && !exchange.hasCookie(PROBE_COOKIE)) {
      this.held.delete(token);
      return held.giveUp(response, exchange.view);
    }
    const location = held?.address;
    const cookies = [`${WORKER_COOKIE}=1; Path=/`, `quilo-held=${token}; Path=/; Max-Age=5; HttpOnly`];
    if (location) response.writeHead(303, { location, "set-cookie": cookies, "cache-control": "no-store" });
    else response.writeHead(204);
    response.end();
  }

  /** The page for which that request has come back, if it is one. */
  take(exchange: Exchange): Show | undefined {
    for (const [token, { address, show }] of this.held) {
      if (address !== exchange.relayed.href || !exchange.hasCookie(`quilo-held=${token}`)) continue;
      this.held.delete(token);
      return show;
    }
    return undefined;
  }
}
