import { randomUUID } from "node:crypto";
import type { ServerResponse } from "node:http";
import { HOST_PATH, WORKER_COOKIE } from "#/platform/webViewMessages";
import type { Exchange } from "./Exchange";

const MOST_HELD = 32;
const HELD_MS = 30_000;

type Show = (response: ServerResponse) => Promise<void>;

/**
 * A site's first page waits here while a tiny one installs the service worker and comes back for it. The site has
 * answered by then: a form is posted once, and a redirect or a download leaves the page on show alone.
 */
export class FirstVisits {
  private readonly held = new Map<string, { address: string; show: Show }>();

  isFirst(exchange: Exchange): boolean {
    return !exchange.hasCookie(`${WORKER_COOKIE}=1`);
  }

  /** Answers with the tiny page. Without a worker it comes back all the same. */
  hold(relayed: URL, show: Show): string {
    const token = randomUUID();
    this.held.set(token, { address: relayed.href, show });
    setTimeout(() => this.held.delete(token), HELD_MS).unref();
    if (this.held.size > MOST_HELD) this.held.delete([...this.held.keys()][0]);
    return `<!doctype html><script>
(async () => {
  await navigator.serviceWorker.register("${HOST_PATH}worker.js", { scope: "/" });
  await navigator.serviceWorker.ready;
})().catch(() => {}).then(() => location.replace("${HOST_PATH}resume?token=${token}" + location.hash));
</script>`;
  }

  /** The way back leads over a redirect: by itself a page cannot load an address with a fragment anew. */
  resume(token: string, response: ServerResponse): void {
    const location = this.held.get(token)?.address;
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
