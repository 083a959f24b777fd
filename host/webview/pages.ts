import { randomUUID } from "node:crypto";
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from "node:http";
import { PassThrough } from "node:stream";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { createBrotliDecompress, createUnzip } from "node:zlib";
import { parseAddress } from "#/platform/relayedNames";
import { frameNote, HOST_PATH, type ToView, WORKER_COOKIE } from "#/platform/webViewMessages";
import { atMost, redirectOf, whileAwaited } from "../outside";
import type { Exchange } from "./Exchange";
import { pageScriptTag, rewritePage } from "./html";

const LONGEST_PAGE = 1 << 24;
/** Pages lie in memory whole, and one page can have hundreds of frames. */
const LONGEST_IN_FRAME = 1 << 21;
const LONGEST_HELD_BODY = 1 << 22;
const MOST_HELD = 32;
const HELD_MS = 30_000;
const HTML = { "content-type": "text/html; charset=utf-8" };
const SHOWN_AS_IT_IS =
  /^(image\/(png|jpeg|gif|webp|avif|svg)|video\/(mp4|webm)|audio\/|text\/(plain|xml)|application\/(json|xml|xhtml))/i;

/** The way of a page: the filter, the service worker on a site's first visit, the site, and the page script. */
export class Pages {
  /** By relayed address: requests that wait for their site's service worker, a posted form with its body. */
  private readonly held = new Map<string, { exchange: Exchange; token: string; until: number }>();

  async serve(asked: Exchange, relayed: URL, response: ServerResponse): Promise<void> {
    const { view, names, url } = asked;
    const held = this.held.get(relayed.href);
    this.held.delete(relayed.href);
    const resumed = held && held.until > Date.now() && asked.hasCookie(`quilo-held=${held.token}`);
    if (resumed && held.exchange.view === view) return new Page(held.exchange, response).serve();

    asked.load = await view.admit(url, asked.hasCookie(frameNote(names.view, relayed)));
    if (!asked.load || asked.isMixedContent) return stay(response);
    if (asked.hasCookie(`${WORKER_COOKIE}=1`) || !(await asked.keepBody(LONGEST_HELD_BODY))) {
      return new Page(asked, response).serve();
    }

    const token = randomUUID();
    this.held.set(relayed.href, { exchange: asked, token, until: Date.now() + HELD_MS });
    if (this.held.size > MOST_HELD) this.held.delete([...this.held.keys()][0]);
    response.writeHead(200, asked.headersForBrowser(HTML)).end(installingPage(token));
  }

  /** Where the installing page goes when it is done: by itself it cannot load an address with a fragment anew. */
  resume(token: string | null, response: ServerResponse): void {
    const [location] = [...this.held].find(([, held]) => held.token === token) ?? [];
    if (location) {
      const cookies = [`${WORKER_COOKIE}=1; Path=/`, `quilo-held=${token}; Path=/; Max-Age=5; HttpOnly`];
      response.writeHead(303, { location, "set-cookie": cookies, "cache-control": "no-store" }).end();
    } else stay(response);
  }
}

/** Without a worker the page is shown all the same. */
const installingPage = (token: string) => `<!doctype html><script>
(async () => {
  await navigator.serviceWorker.register("${HOST_PATH}worker.js", { scope: "/" });
  await navigator.serviceWorker.ready;
})().catch(() => {}).then(() => location.replace("${HOST_PATH}resume?token=${token}" + location.hash));
</script>`;

/** The browser leaves the page on show as it is. */
function stay(response: ServerResponse): void {
  response.writeHead(204, { "cache-control": "no-store" }).end();
}

/** A page that the filter has let pass. */
class Page {
  private readonly nonce = randomUUID();
  private readonly url: string;

  constructor(
    private readonly exchange: Exchange,
    private readonly response: ServerResponse,
  ) {
    this.url = exchange.url.href;
  }

  async serve(): Promise<void> {
    const { url, response } = this;
    const signal = whileAwaited(response);
    let answer: IncomingMessage | undefined;
    try {
      answer = await this.exchange.send(signal);
      await this.pass(answer);
    } catch (fault) {
      if (response.headersSent) return void response.destroy();
      if (signal.aborted) return this.report({ on: "stayed", url });
      const { code, message } = fault as NodeJS.ErrnoException;
      await this.report({ on: "failed", url, reason: code ?? message });
      await this.show(200, HTML, Buffer.from("<!doctype html>"));
    } finally {
      answer?.destroy();
    }
  }

  private async pass(answer: IncomingMessage): Promise<void> {
    const { exchange, response, url } = this;
    const { statusCode: status = 0, headers } = answer;
    if (status < 200) throw new Error("The answer has no valid status");
    const redirect = redirectOf(answer);
    const next = exchange.names.toRelayed(parseAddress(redirect, url));
    const real = exchange.names.toReal(next);
    if (real && exchange.load) {
      exchange.view.redirect(real, exchange.load);
      const forBrowser = exchange.headersForBrowser({ ...headers, "content-length": "0" });
      return void response.writeHead(status, forBrowser).end();
    }

    const untyped = headers["x-content-type-options"] ? "text/plain" : "text/html";
    const type = headers["content-type"] || untyped;
    const isHtml = /^text\/html/i.test(type);
    const isEmpty = redirect !== undefined || status === 204 || status === 205;
    const isFile = /^attachment/i.test(headers["content-disposition"] ?? "");
    if (isEmpty || isFile || !(isHtml || SHOWN_AS_IT_IS.test(type))) {
      await this.report({ on: isEmpty ? "stayed" : "download", url });
      return stay(response);
    }

    const { "content-encoding": encoding, "content-length": _, ...rest } = headers;
    const page =
      isHtml && (await readPage(answer, exchange.fillsView ? LONGEST_PAGE : LONGEST_IN_FRAME, encoding));
    await this.report({ on: "shown", url, status });
    if (page) await this.show(status, { ...rest, "content-type": type }, page);
    else await pipeline(answer, response.writeHead(status, exchange.headersForBrowser(headers)));
  }

  private async show(status: number, headers: IncomingHttpHeaders, page: Buffer): Promise<void> {
    const { exchange, nonce } = this;
    const script = pageScriptTag(nonce, exchange.view.userAgentSuffix, exchange.referrer?.href);
    const body = await rewritePage(page, script, exchange);
    this.response.writeHead(status, exchange.headersForBrowser(headers, nonce)).end(body);
  }

  /** Frames inside a page are none of the app's business. */
  private async report(note: ToView): Promise<void> {
    if (this.exchange.fillsView) await this.exchange.view.tell(note);
  }
}

function readPage(answer: IncomingMessage, longest: number, encoding = ""): Promise<Buffer> {
  const packed = /gzip|deflate/i.test(encoding);
  const unpack = /br/i.test(encoding) ? createBrotliDecompress() : packed ? createUnzip() : new PassThrough();
  return pipeline(answer, unpack, (parts) => buffer(atMost(longest)(parts)));
}
