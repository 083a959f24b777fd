import type { ServerResponse } from "node:http";
import type { WebSocket } from "ws";
import type { ToView, Verdict } from "#/platform/webViewMessages";
import type { AppFile } from "../files";

/** So long may a redirect take to the browser and back, on a slow line. */
const REDIRECT_MS = 60_000;
/** After one more the browser would show an error page of its own, from which nothing leads back. */
const MOST_REDIRECTS = 19;

/**
 * Whose page it is: the app's own load, another one for the view's frame, or one for a frame inside the page. "step" is
 * one for the view's frame that has lost who asked for it.
 */
export type Load = "app" | "view" | "step" | "frame";

/** One of the app's web views, at the other end of its socket. */
export class View {
  /** One after another, on the way of the view's latest page. */
  private redirects = 0;
  private lastId = 0;
  private readonly waiting = new Map<number, (verdict?: Verdict) => void>();
  private redirected: { href: string; load: Load; until: number } | undefined;
  private expected: ServerResponse | undefined;

  constructor(
    readonly name: string,
    private readonly socket: WebSocket,
    readonly userAgentSuffix: string,
    /** The page script and the service worker are built with the app. */
    readonly scripts: { readonly page?: AppFile; readonly worker?: AppFile },
  ) {
    socket.on("error", () => socket.terminate());
    socket.on("close", () => {
      for (const done of this.waiting.values()) done();
    });
    socket.on("message", (message) => {
      try {
        const { id, verdict } = JSON.parse(String(message));
        this.waiting.get(id)?.(verdict);
      } catch {
        // No message of ours.
      }
    });
  }

  /** Once its line is lost it stays so: the app's next line gets a view of its own. */
  get isOpen(): boolean {
    return this.socket.readyState === this.socket.OPEN;
  }

  /** Resolves when the app has heard it, or can no longer. */
  tell(note: ToView): Promise<Verdict | undefined> {
    const id = ++this.lastId;
    return new Promise((resolve) => {
      const done = (verdict?: Verdict) => {
        this.waiting.delete(id);
        resolve(verdict);
      };
      this.waiting.set(id, done);
      this.socket.send(JSON.stringify({ id, ...note }), (fault) => fault && done());
    });
  }

  /** Asks the app's filter; undefined when the page is not to be loaded. */
  async admit(url: URL, noted: boolean, posts: boolean): Promise<Load | undefined> {
    const { href, load, until = 0 } = this.redirected ?? {};
    const before = href === url.href && performance.now() < until ? load : undefined;
    if (before) this.redirected = undefined;
    const isNoted = noted || before !== undefined;
    const verdict = await this.tell({ on: "filter", url: url.href, noted: isNoted, posts });
    if (!verdict?.allowed) return undefined;
    if (verdict.byApp || (noted && !before)) this.redirects = 0;
    return verdict.byApp ? "app" : (before ?? (noted ? "view" : "frame"));
  }

  /** One page at a time: frames can pass for the view's own, and hundreds of long pages would fill the memory. */
  expect(page: ServerResponse): void {
    if (!this.expected?.headersSent) this.expected?.destroy();
    this.expected = page;
  }

  /** A load stays what it is along its redirects. Throws when they do not seem to end. */
  redirect(to: URL, load: Load): void {
    if (load === "frame") return;
    if (++this.redirects > MOST_REDIRECTS) throw new Error("Too many redirects");
    this.redirected = { href: to.href.split("#")[0], load, until: performance.now() + REDIRECT_MS };
  }
}
