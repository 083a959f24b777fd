import type { IncomingMessage } from "node:http";

const MOST_HELD = 8;
/** A browser comes back at once. Later a user may mean it. */
const HELD_MS = 5000;

type Ask = (signal: AbortSignal) => Promise<IncomingMessage>;

interface Posted {
  readonly site: AbortController;
  readonly answer: Promise<IncomingMessage>;
}

/**
 * When its connection to the host breaks before the answer, a browser may by itself post the same form again. It then
 * gets the answer to the first one: a payment goes out once.
 */
export class Posts {
  /** By what was posted. */
  private readonly unheard = new Map<string, Posted>();

  /** `browser` is aborted when it no longer waits. */
  async send(content: string, browser: AbortSignal, ask: Ask): Promise<IncomingMessage> {
    browser.throwIfAborted();
    const posted = this.unheard.get(content) ?? begin(ask);
    this.unheard.delete(content);

    let heard = false;
    const left = new Promise<never>((_, reject) => {
      browser.addEventListener("abort", () => {
        if (heard) posted.site.abort();
        else this.hold(content, posted);
        reject(browser.reason);
      });
    });
    const answer = await Promise.race([posted.answer, left]);
    heard = true;
    return answer;
  }

  private hold(content: string, posted: Posted): void {
    this.unheard.get(content)?.site.abort();
    this.unheard.set(content, posted);
    const [[first, oldest]] = this.unheard;
    if (this.unheard.size > MOST_HELD) this.drop(first, oldest);
    setTimeout(() => this.drop(content, posted), HELD_MS).unref();
  }

  /** Unless the browser has come back for it. */
  private drop(content: string, posted: Posted): void {
    if (this.unheard.get(content) !== posted) return;
    this.unheard.delete(content);
    posted.site.abort();
  }
}

function begin(ask: Ask): Posted {
  const site = new AbortController();
  return { site, answer: ask(site.signal) };
}
