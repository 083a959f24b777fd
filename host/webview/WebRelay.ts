import { EventEmitter, once } from "node:events";
import type { IncomingMessage, ServerResponse } from "node:http";
import type { Duplex } from "node:stream";
import { text } from "node:stream/consumers";
import { pipeline } from "node:stream/promises";
import type { WebSocket } from "ws";
import { parseAddress, RelayedNames } from "#/platform/relayedNames";
import { HOST_PATH } from "#/platform/webViewMessages";
import type { AppFiles } from "../files";
import { isSafeToRepeat, type Outside, whileAwaited } from "../outside";
import { INERT_POLICY, refuse, refuseSocket, stay, TRY_AGAIN } from "../refusals";
import type { Browsers } from "./Browsers";
import { Exchange } from "./Exchange";
import { FirstVisits } from "./FirstVisits";
import { Handshakes } from "./Handshakes";
import { servePage } from "./pages";
import { relayPolicy } from "./policy";
import { View } from "./View";

const FRAMES = ["iframe", "frame", "embed", "object"];
const LONGEST_SCRIPT_COOKIE = 1 << 13;
const BRINGS_BACK_MS = 5000;
/** How a web socket ends that nobody has closed. */
const LINE_LOST = 1006;

/** Serves other sites to the app's web views, each at an origin of its own beneath the app's name. */
export class WebRelay {
  private readonly firstVisits = new FirstVisits();
  private readonly handshakes = new Handshakes();
  private readonly lines = new EventEmitter().setMaxListeners(0);
  /** That of the newest view; downloads go out with it too. */
  userAgentSuffix = "";
  private bringsBackAt = 0;

  constructor(
    private readonly app: string,
    private readonly files: AppFiles,
    private readonly outside: Outside,
    private readonly browsers: Browsers,
  ) {}

  /** Whether that is a relayed name. */
  serves(host = ""): boolean {
    const names = RelayedNames.around(host);
    return names?.app === this.app && names.toReal(`http://${host}`) !== undefined;
  }

  /** The socket of one of the app's views, which says in its query what it is. */
  attach(socket: WebSocket, query: URLSearchParams): void {
    const [name, suffix, page, worker] = ["name", "suffix", "page", "worker"].map(
      (key) => query.get(key) ?? "",
    );
    const view = new View(name, socket, suffix, {
      page: this.files.get(page),
      worker: this.files.get(worker),
    });
    const { views } = this.browsers.open(query.get("browser") ?? "");
    views.set(name, view);
    this.userAgentSuffix = suffix;
    socket.on("close", (code) => code !== LINE_LOST && views.get(name) === view && views.delete(name));
    this.lines.emit("open");
  }

  async answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    response.setHeader("origin-agent-cluster", "?1").setHeader("content-security-policy", INERT_POLICY);
    // When a kept connection breaks, the browser sends a payment again.
    response.setHeader("connection", "close");
    const { "sec-fetch-site": site, "sec-fetch-dest": destination = "" } = request.headers;
    if ((site !== "same-origin" && site !== "same-site") || destination === "document") {
      return refuse(response, 403, "This address is for the terminal's web view alone");
    }
    const isPage = FRAMES.includes(destination);
    const exchange = this.exchangeFor(request);
    if (!exchange?.view.isOpen && isPage && request.url?.startsWith(`${HOST_PATH}resume?`)) {
      // A page waits here until the view's line is back. A mere refresh does not load an address with a fragment anew.
      const policy = `${INERT_POLICY}; script-src 'unsafe-inline'`;
      response.writeHead(200, { "content-type": "text/html", "content-security-policy": policy });
      return void response.end("<script>setTimeout(() => location.reload(), 1000)</script>");
    }
    if (!exchange) return isPage ? stay(response) : refuse(response, 403, "No web view is open");
    try {
      if (exchange.relayed.pathname.startsWith(HOST_PATH)) await this.answerItself(exchange, response);
      else if (request.headers["service-worker"]) refuse(response, 403, "No service workers of a site's own");
      else if (isPage && !exchange.cookies && !isSafeToRepeat(request.method)) {
        // Without its session a payment is lost, and the view may be another browser's. The page stays.
        this.bringBackCookie();
        stay(response);
      } else if (isPage && !exchange.cookies && this.bringBackCookie()) {
        response.writeHead(200, { "content-type": "text/html" }).end(TRY_AGAIN);
      } else if (isPage) await servePage(exchange, this.firstVisits, response, this.openView);
      else if (exchange.isMixedContent) refuse(response, 403, "No plain http inside an https page");
      else if (!exchange.view.isOpen && !isSafeToRepeat(request.method)) {
        // As it wakes, a browser sends a payment again whose connection has ended meanwhile.
        refuse(response, 403, "The web view has lost its line");
      } else await passPart(exchange, response);
    } catch {
      // As the site's own failure would look to the page.
      if (response.headersSent || isSafeToRepeat(request.method)) return void response.destroy();
      // Without an answer the browser would send a payment again, and it reads none before its upload is through.
      request.resume();
      refuse(response, 502, "The site gave no answer");
    }
  }

  async upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void> {
    const origin = parseAddress(request.headers.origin);
    const exchange = origin?.protocol === "http:" && this.serves(origin.host) && this.exchangeFor(request);
    if (!exchange || exchange.isMixedContent || !exchange.view.isOpen) {
      return refuseSocket(socket, "403 Forbidden");
    }
    const answered = this.handshakes.begin(exchange.url.host, () => socket.destroy());
    if (!answered) return refuseSocket(socket, "503 Service Unavailable");
    const left = new AbortController();
    socket.on("error", () => socket.destroy()).on("close", () => left.abort());
    try {
      const answer = await exchange.send(left.signal).finally(answered);
      const site = answer.socket;
      if (answer.statusCode !== 101) {
        answer.destroy();
        return refuseSocket(socket, "502 Bad Gateway");
      }
      const lines = Object.entries(answer.headers)
        .filter(([name]) => /^(upgrade|connection|sec-websocket-.*)$/.test(name))
        .map(([name, value]) => `${name}: ${value}\r\n`);
      socket.write(`HTTP/1.1 101 Switching Protocols\r\n${lines.join("")}\r\n`);
      site.write(head);
      await Promise.race([pipeline(socket, site), pipeline(site, socket)]).finally(() => site.destroy());
    } catch {
      // The page sees its socket close.
    }
    socket.destroy();
  }

  /**
   * A hostile page can crowd out the cookie by which the host knows the browser, so the terminal brings it back.
   * False when it just has: then the browser keeps none in frames, and waiting would help nobody.
   */
  private bringBackCookie(): boolean {
    if (performance.now() < this.bringsBackAt) return false;
    this.bringsBackAt = performance.now() + BRINGS_BACK_MS;
    for (const view of this.browsers.allViews()) void view.tell({ on: "unknown" });
    return true;
  }

  /** Resolves when the page's view has a line again. Rejects when nobody waits for the page any longer. */
  private readonly openView = async (response: ServerResponse): Promise<View> => {
    const signal = whileAwaited(response);
    for (;;) {
      const view = this.exchangeFor(response.req)?.view;
      if (view?.isOpen) return view;
      await once(this.lines, "open", { signal });
    }
  };

  private exchangeFor(request: IncomingMessage): Exchange | undefined {
    const { host = "" } = request.headers;
    const names = RelayedNames.around(host);
    const browser = this.browsers.of(request);
    const view = names && this.browsers.viewOf(request, names.view);
    const relayed = request.url?.startsWith("/") ? parseAddress(`http://${host}${request.url}`) : undefined;
    const url = names?.toReal(relayed);
    if (!names || !view || !relayed || !url) return undefined;
    const around = { outside: this.outside, cookies: browser?.cookies, posts: browser?.posts, view, names };
    return new Exchange(around, request, relayed, url);
  }

  /** What the page script and the service worker need, for their own site alone. */
  private async answerItself(exchange: Exchange, response: ServerResponse) {
    const { request, view, url, relayed } = exchange;
    if (request.headers["sec-fetch-site"] !== "same-origin") return refuse(response, 403, "Not your site");
    const name = relayed.pathname.slice(HOST_PATH.length);
    const script = name === "page.js" ? view.scripts.page : name === "worker.js" && view.scripts.worker;
    if (script) {
      response.writeHead(200, {
        "content-type": script.type,
        "cache-control": "no-cache",
        "content-security-policy": relayPolicy(exchange),
        "service-worker-allowed": "/",
      });
      response.end(script.body);
    } else if (name === "resume") {
      await this.firstVisits.resume(exchange, response);
    } else if (name === "cookie" && Number(request.headers["content-length"]) < LONGEST_SCRIPT_COOKIE) {
      const page = Object.assign(new URL(url.origin), { pathname: relayed.searchParams.get("path") ?? "/" });
      // Header lines are bytes to Node.
      const written = Buffer.from(await text(request)).toString("latin1");
      if (written) exchange.cookies?.take(page, [written], "script");
      response
        .writeHead(200, { "content-type": "text/plain; charset=utf-8", "cache-control": "no-store" })
        .end(exchange.cookies?.header(page, "script").cookie ?? "", "latin1");
    } else refuse(response, 404, "No such file");
  }
}

/** Anything but a page goes through as it comes. */
async function passPart(exchange: Exchange, response: ServerResponse): Promise<void> {
  const answer = await exchange.send(whileAwaited(response));
  // A stream of events may be silent for as long as it likes.
  answer.socket?.setTimeout(0);
  response.writeHead(answer.statusCode ?? 502, exchange.headersForBrowser(answer.headers)).flushHeaders();
  await pipeline(answer, response);
}
