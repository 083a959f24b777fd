/*
 * Answers a request for a whole document, in a web view or in a frame inside one. In servePage a
 * page held from a first visit, or the view's refusal, can settle the request early; otherwise a
 * Page sends it to the site and sorts the answer into redirect, nothing to show, plain content or
 * HTML. HTML is buffered and rewritten, while other content streams through. The exchange is the
 * state they share: its load has to be set before a Page starts, and its view can be replaced
 * while a request waits for a line.
 */
import { randomUUID } from "node:crypto";
import type { IncomingHttpHeaders, IncomingMessage, ServerResponse } from "node:http";
import { buffer } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import { parseAddress } from "#/platform/relayedNames";
import { frameNote, frameNoteLine, type ToView } from "#/platform/webViewMessages";
import { isSafeToRepeat, redirectOf, unpacked, whileAwaited } from "../outside";
import { stay } from "../refusals";
import type { Exchange } from "./Exchange";
import type { FirstVisits } from "./FirstVisits";
import { oneByOne, pageScriptTag, rewritePage } from "./html";
import type { View } from "./View";

/**
 * Given to unpacked as the limit: 16 MiB for a page that fills the view, 2 MiB for one in a frame.
 */
const LONGEST_PAGE = 1 << 24;
/** Pages lie in memory whole, and one page can have hundreds of frames. */
const LONGEST_IN_FRAME = 1 << 21;
const HTML = { "content-type": "text/html; charset=utf-8" };
const STEP = { ...HTML, "referrer-policy": "no-referrer" };
/**
 * Anchored at the start only, so suffixes and parameters pass: "image/svg+xml" matches by its
 * "image/svg". A type that is neither here nor HTML, such as application/pdf, ends as a download.
 */
const SHOWN_AS_IT_IS =
  /^(image\/(png|jpeg|gif|webp|avif|svg)|video\/(mp4|webm)|audio\/|text\/(plain|xml)|application\/(json|xml|xhtml))/i;

/** The way of a page: the filter, the site, the service worker on a first visit, and the page script. */
export async function servePage(
  exchange: Exchange,
  visits: FirstVisits,
  response: ServerResponse,
  openView: (response: ServerResponse) => Promise<View>,
): Promise<void> {
  // Comes before admission: a held page has been let pass and fetched already, so neither the
  // view's filter nor the site is asked twice.
  const held = visits.take(exchange);
  const { view, names, url, relayed } = exchange;
  if (held) return held(response, view);
  const notes = [frameNote(names.view, relayed), frameNote(names.view)];
  const noted = notes.some((note) => exchange.hasCookie(note));
  const { method } = exchange.request;
  exchange.load = await view.admit(url, noted, method === "POST");
  // Frames inside the page do not wait: they would take all its connections, and what it pays by script goes out late.
  if (!view.isOpen && !exchange.load && noted && isSafeToRepeat(method)) {
    // Starts over, because the verdict has to come from the view that now has a line. An unsafe
    // method never waits here; without a verdict it goes on to stay.
    exchange.view = await openView(response);
    return servePage(exchange, visits, response, openView);
  }
  if (!exchange.load || exchange.isMixedContent) return stay(response);
  if (exchange.fillsView) view.expect(response);
  await new Page(exchange, visits, response).serve();
}

/**
 * After a redirect Firefox calls a request between two plain http names cross-site, which the host refuses, so a tiny
 * page takes the step. Only a GET can be made of it.
 */
function needsStep({ load, request, relayed }: Exchange, status: number, next: URL): boolean {
  // A POST answered by 302 becomes a GET, so the tiny page can take it to another origin. A 307
  // would repeat the POST, which a script's navigation cannot, so that one stays a plain redirect
  // unless the app began the load.
  const { "user-agent": agent = "", "sec-fetch-site": site } = request.headers;
  if (load === "frame" || !/\bFirefox\//.test(agent)) return false;
  if (load === "app") return true;
  const staysAtSite = site === "same-origin" && next.origin === relayed.origin;
  return !staysAtSite && (request.method === "GET" || status < 304);
}

/**
 * Escaping "<" keeps a "</script>" in the address from ending the script. If the address has no
 * fragment, the current one is appended, as a browser does when it follows a redirect.
 */
function stepTo({ href, hash }: URL): string {
  const address = JSON.stringify(href).replaceAll("<", "\\u003c");
  return `<!doctype html><script>location.replace(${address}${hash ? "" : " + location.hash"})</script>`;
}

/** A page that the filter has let pass. */
class Page {
  /**
   * The script tag and the policy header have to carry the same nonce, so it is made once for each
   * Page, even if the page is shown later to another request.
   */
  private readonly nonce = randomUUID();
  private readonly url: string;

  constructor(
    private readonly exchange: Exchange,
    private readonly visits: FirstVisits,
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
      // Part of an answer is out already, so no blank page can follow; the connection is cut
      // instead.
      if (response.headersSent) return void response.destroy();
      if (signal.aborted) return this.report({ on: "stayed", url });
      const { code, message } = fault as NodeJS.ErrnoException;
      await this.report({ on: "failed", url, reason: code ?? message });
      // Goes through write, so even the blank page gets the page script.
      await this.write(response, 200, HTML, Buffer.from("<!doctype html>"));
    } finally {
      // Runs after pass has finished any streaming. For redirects and downloads it drops a body
      // that nobody reads.
      answer?.destroy();
    }
  }

  private async pass(answer: IncomingMessage): Promise<void> {
    const { exchange, response, url } = this;
    const { statusCode: status = 0, headers } = answer;
    if (status < 200) throw new Error("The answer has no valid status");
    const redirect = redirectOf(answer);
    // If the target has no relayed name, this branch is skipped and isEmpty below catches it:
    // reported as stayed, with nothing new to show.
    const next = exchange.names.toRelayed(parseAddress(redirect, url));
    const real = exchange.names.toReal(next);
    if (next && real && exchange.load) {
      const byStep = needsStep(exchange, status, next);
      const filter: ToView = { on: "filter", url: real.href.split("#")[0], noted: true, posts: false };
      // Asked after the step, an address for another place would leave the tiny page on show.
      if (byStep && !(await exchange.view.tell(filter))?.allowed) return stay(response);
      exchange.view.redirect(real, byStep && exchange.load === "view" ? "step" : exchange.load);
      // A phone that sleeps follows it on the view's next line, which knows nothing of it.
      if (exchange.fillsView) response.appendHeader("set-cookie", frameNoteLine(exchange.names, next));
      if (byStep) {
        return void response.writeHead(200, exchange.headersForBrowser(STEP)).end(stepTo(next));
      }
      const forBrowser = exchange.headersForBrowser({ ...headers, "content-length": "0" });
      return void response.writeHead(status, forBrowser).end();
    }

    // A site that forbids sniffing gets its untyped answer shown as text, never run as HTML.
    const untyped = headers["x-content-type-options"] ? "text/plain" : "text/html";
    const type = headers["content-type"] || untyped;
    const isHtml = /^text\/html/i.test(type);
    const isEmpty = redirect !== undefined || status === 204 || status === 205;
    const isFile = /^attachment/i.test(headers["content-disposition"] ?? "");
    if (isEmpty || isFile || !(isHtml || SHOWN_AS_IT_IS.test(type))) {
      await this.report({ on: isEmpty ? "stayed" : "download", url });
      return stay(response);
    }

    if (!isHtml) {
      await this.report({ on: "shown", url, status });
      response.writeHead(status, exchange.headersForBrowser(headers)).flushHeaders();
      return pipeline(answer, response);
    }

    // The body is unpacked and then grows by the script, so the site's encoding and length no
    // longer fit it.
    const { "content-encoding": _encoding, "content-length": _length, ...rest } = headers;
    const page = await buffer(unpacked(answer, exchange.fillsView ? LONGEST_PAGE : LONGEST_IN_FRAME));
    // Response and view are parameters because a held page is shown on a later request, when those
    // of this one may be gone.
    const show = async (to: ServerResponse, view: View) => {
      await this.report({ on: "shown", url, status }, view);
      await this.write(to, status, { ...rest, "content-type": type }, page);
    };
    if (!this.visits.isFirst(exchange)) return show(response, exchange.view);
    const giveUp = async (to: ServerResponse, view: View) => {
      await this.report({ on: "failed", url, reason: "The browser keeps no cookies in frames" }, view);
      to.writeHead(200, { ...HTML, "cache-control": "no-store" }).end("<!doctype html>");
    };
    this.visits.hold(exchange, response, { show, giveUp });
  }

  private async write(to: ServerResponse, status: number, headers: IncomingHttpHeaders, page: Buffer) {
    const { exchange, nonce } = this;
    const script = pageScriptTag(nonce, exchange.view.userAgentSuffix, exchange.referrer?.href);
    const rewrite = () => rewritePage(page, script, exchange, whileAwaited(to));
    // Pages that fill the view start at once; those in frames queue, so a page with hundreds of
    // them does not delay the next navigation. The wait is tied to the response being written, not
    // to the one that fetched the page.
    const body = await (exchange.fillsView ? rewrite() : oneByOne(rewrite));
    to.writeHead(status, exchange.headersForBrowser(headers, nonce)).end(body);
  }

  /** Frames inside a page are none of the app's business. */
  private async report(note: ToView, view = this.exchange.view): Promise<void> {
    // Callers need not check for frames: for those this resolves with nothing sent. The default
    // view is read at each call, after servePage may have replaced it.
    if (this.exchange.fillsView) await view.tell(note);
  }
}
