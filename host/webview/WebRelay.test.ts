/*
 * Tests the host's web relay over real sockets, from who may use it to how pages, payments, web
 * sockets and cookies pass through. A test calls setUp, sends requests with its helpers, and
 * checks the answer, the notes that the view heard and often the number of connections that
 * reached the site. Host, site and view run in one process, so fake timers move the host's clock
 * too. A browser is imitated by headers alone: following a redirect, keeping a cookie or opening a
 * resume address is done by hand. The view answers by itself, so its verdict must be set before
 * the request it is meant for.
 */
import { once } from "node:events";
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, utimesSync } from "node:fs";
import * as http from "node:http";
import * as net from "node:net";
import os, { tmpdir } from "node:os";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { gzipSync } from "node:zlib";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket, WebSocketServer } from "ws";
import { RelayedNames } from "#/platform/relayedNames";
import { frameNote, type ToView, type Verdict } from "#/platform/webViewMessages";
import { isLocalAddress } from "../outside";
import { TRY_AGAIN } from "../refusals";
import { startHost } from "../server";
import { askHost, serve } from "../testing";

const files = new Map([["/index.html", { type: "text/html", body: Buffer.from("the app"), caching: "" }]]);
const BANK = "https://my.bank.example";
const EVIL = "https://evil.example";

/** Answers with what it was asked, and with the status and headers that the query names. */
async function mirror(request: http.IncomingMessage, response: http.ServerResponse) {
  // The URL of a request is only a path, so a dummy base completes it for parsing. Apart from
  // status, the parameters become response headers: ?status=302&location=/next answers with a
  // redirect to /next.
  const { status = 200, ...headers } = Object.fromEntries(new URL(`http://a${request.url}`).searchParams);
  // The body is read to its end before the answer starts, and the request headers come back as
  // JSON, so a test can compare what really arrived at the site.
  const asked = JSON.stringify({ ...request.headers, url: request.url, body: await text(request) });
  response.writeHead(Number(status), { "content-type": "application/json", ...headers }).end(asked);
}

/** A host with all of .example routed to one server, and the test in the place of the app and the browser. */
async function setUp(sites: net.Server = http.createServer(mirror), dataDir?: string) {
  // Counts connections, not requests, so 0 shows that the site was not even dialled. The exact
  // counts in the tests expect a fresh connection for each relayed request.
  let reached = 0;
  const sitePort = await serve(sites.on("connection", () => reached++));
  // The route leads to plain HTTP on the loopback address, so https addresses under .example work
  // here without certificates or name lookup.
  const web = { domains: [], routes: { "*.example": `http://127.0.0.1:${sitePort}` } };
  // Port 0 lets the system pick a free port, so the real one has to be read back from the host's
  // address below.
  const host = await startHost({ files, broker: { package_id: "quilo.test", web }, port: 0, dataDir });
  onTestFinished(host.close);
  const app = new URL(host.address);
  const port = Number(app.port);
  // Relayed addresses are computed here with the same app host and the same account name that the
  // view's socket passes to the host. If the two differed, the requests would be refused as
  // foreign.
  const names = new RelayedNames(app.host, "account");
  const relayed = (address: string) => names.toRelayed(address) as URL;
  // Dials the loopback address and gives the relayed name only in the Host header, so no name has
  // to resolve. An undefined origin sends no Origin header.
  const socketTo = (to: URL, origin?: string) =>
    new WebSocket(`ws://127.0.0.1:${port}${to.pathname}${to.search}`, { origin, headers: { host: to.host } });

  /** With the terminal open in it, and one web view. */
  async function openBrowser(id: string) {
    // Both fields are read when a message arrives. A test may change the verdict between two
    // requests, and undefined makes the view break its line instead of answering.
    const view = {
      heard: [] as ToView[],
      verdict: { allowed: true, byApp: false } as Verdict | undefined,
      socket: socketTo(new URL(`/webview?name=account&suffix=+Suffix&browser=${id}`, app), app.origin),
    };
    // The id is sent back so that the host can match the answer to its question, and is left out
    // of heard so that tests can compare plain notes. Reports such as shown get a verdict as well.
    view.socket.on("message", (message) => {
      const { id, ...note } = JSON.parse(String(message));
      view.heard.push(note);
      if (view.verdict) view.socket.send(JSON.stringify({ id, verdict: view.verdict }));
      else view.socket.terminate();
    });
    // The browser's cookie comes with the handshake's answer, which ws hands out only in this
    // event. The message listener is already attached, so a note that follows at once is not lost.
    const [answer] = await once(view.socket, "upgrade");
    const own = `${kept(answer.headers)}`;

    // Asks for a relayed address as a page asks for its images or scripts. The headers given come
    // last and replace the usual ones, so a test can spoil a single header and leave the rest
    // valid.
    function part(address: string, headers: http.OutgoingHttpHeaders = {}, body?: string) {
      const { host, pathname, search } = relayed(address);
      const usual = { host, "sec-fetch-site": "same-site", cookie: own };
      return askHost(port, pathname + search, { ...usual, ...headers }, body);
    }
    // Loads an address as the view's frame does, with the service worker in place and the frame
    // noted as the view's own. A cookie in headers replaces all three parts, which is how tests
    // leave out the worker, the note or the browser itself.
    function page(address: string, headers: http.OutgoingHttpHeaders = {}, body?: string) {
      const cookie = `${own}; quilo-worker=1; ${frameNote("account", relayed(address))}`;
      return part(address, { "sec-fetch-dest": "iframe", cookie, ...headers }, body);
    }
    // Calls an endpoint of the app, with the real address in the query instead of a relayed host
    // name. The site argument imitates callers other than the app's own page.
    function forApp(path: string, address: string, site = "same-origin") {
      const headers = { host: app.host, "sec-fetch-site": site, cookie: own };
      return askHost(port, `${path}?${new URLSearchParams({ address })}`, headers);
    }
    return { own, view, part, page, forApp };
  }
  const browser = await openBrowser("a");
  // The helpers of browser a are spread into the result, so a bare page or view means that
  // browser. The count is given as a function, since a plain number would stay at its value from
  // now.
  return { host, app, port, sitePort, relayed, socketTo, ...browser, openBrowser, reached: () => reached };
}

/**
 * Builds an address whose query tells mirror how to answer. With an empty address only the path
 * and query remain, as in /?to=x, which is what the site sees as its URL.
 */
const withQuery = (address: string, query: Record<string, string>) =>
  `${address}/?${new URLSearchParams(query)}`;
const seen = async (answer: Promise<{ text: string }>) => JSON.parse((await answer).text);
/**
 * Cuts off the attributes as a browser does when it sends a cookie back: a=1; Path=/ becomes a=1.
 * Without a Set-Cookie header the result is undefined.
 */
const kept = (headers: http.IncomingHttpHeaders) =>
  headers["set-cookie"]?.map((line) => line.split(";")[0]).join("; ");
/**
 * When a handshake is answered with a status other than 101, ws emits an error whose message
 * contains that status; a connection that just breaks gives "socket hang up".
 */
const refusalOf = async (socket: WebSocket) => (await once(socket, "error"))[0].message;

describe("who is answered", () => {
  test("a relayed page gets none of the app's endpoints and sockets", async () => {
    const { app, forApp, socketTo, relayed, reached } = await setUp();
    for (const path of ["/http", "/download"]) {
      // These are the values of Sec-Fetch-Site other than same-origin, so a relayed page fails
      // here although it shares the site with the app.
      for (const site of ["same-site", "cross-site", "none"]) {
        expect((await forApp(path, BANK, site)).status).toBe(403);
      }
    }
    for (const path of ["/relay", "/webview?name=account"]) {
      expect(await refusalOf(socketTo(new URL(path, app), relayed(EVIL).origin))).toContain("403");
    }
    // The status alone would not show whether the site had been contacted before the refusal.
    expect(reached()).toBe(0);
  });

  test("no other website can use the host as a proxy", async () => {
    const { app, port, part, socketTo, relayed, reached } = await setUp();
    // Each entry changes one header of a request that is otherwise valid, so each stands for a
    // check of its own. The last three are relayed names with a wrong account, a wrong port, and a
    // name that is not relayed at all.
    for (const headers of [
      { "sec-fetch-site": "cross-site" },
      { "sec-fetch-site": "none" },
      { "sec-fetch-site": "" },
      { "sec-fetch-dest": "document" },
      { "service-worker": "script" },
      { host: `bank.example.s.other.${app.host}` },
      { host: `bank.example.s.account.quilo.localhost:${port + 1}` },
      { host: "bank.example" },
    ]) {
      expect((await part(BANK, headers)).status, JSON.stringify(headers)).toBe(403);
    }
    // Only the origin of a relayed page would do: the real address of a site, the app itself, an
    // opaque origin and a missing one are all turned away.
    for (const origin of [EVIL, app.origin, "null", undefined]) {
      expect(await refusalOf(socketTo(relayed(BANK), origin))).toContain("403");
    }
    expect(reached()).toBe(0);
  });

  test("nothing reaches this machine, by address, name or redirect", async () => {
    const { part, page, forApp, socketTo, relayed, view } = await setUp();
    // Counts connections to a second server, which stands for a service on this machine. It is
    // separate from the routed site, which may be reached on the loopback address because a route
    // names it.
    let reached = 0;
    const admin = await serve(http.createServer(mirror).on("connection", () => reached++));
    const named = ["127.0.0.1", "0x7f.1", "0.0.0.0", "localhost"].map((host) => `http://${host}:${admin}/`);
    for (const address of named) {
      // A part has nobody to read an explanation, so its connection just breaks, while a page
      // reports the reason to the view.
      await expect(part(address)).rejects.toThrow();
      await page(address);
      expect(view.heard.at(-1)).toMatchObject({ on: "failed", reason: expect.stringContaining("refused") });
      await refusalOf(socketTo(relayed(address), relayed("http://evil.example").origin));
    }
    for (const address of [
      ...named,
      `http://[::ffff:127.0.0.1]:${admin}/`,
      "file:///etc/passwd",
      "nonsense",
    ]) {
      // As a redirect target, "nonsense" would be a valid relative address and lead to a page of
      // EVIL. "//" has no host and cannot be resolved, so it keeps the case a broken one.
      const redirect = withQuery(EVIL, { status: "302", location: address.replace("nonsense", "//") });
      for (const path of ["/http", "/download"]) {
        expect([(await forApp(path, address)).status, (await forApp(path, redirect)).status]).toEqual([
          502, 502,
        ]);
      }
    }
    expect(reached).toBe(0);
  });

  test("which addresses are local", () => {
    const local = `10.1.2.3 172.31.0.1 192.168.1.1 169.254.169.254 100.64.0.1 127.8.8.8 :: ::1 fe80::1 fd00::1
      ::ffff:10.0.0.1 ::ffff:7f00:1 ::127.0.0.1 64:ff9b::a00:1 2002:c0a8:101::1`.split(/\s+/);
    const outside = "8.8.8.8 172.32.0.1 2606:4700::1 ::ffff:8.8.8.8 64:ff9b::808:808 2002:808:808::1".split(
      " ",
    );
    // The filter keeps the order, so one comparison shows both that no local address is missed and
    // that no outside one is taken.
    expect([...local, ...outside].filter(isLocalAddress)).toEqual(local);
    const own = "8.8.8.8 2606:4700::1 ::ffff:8.8.8.8 64:ff9b::808:808 2002:808:808::1".split(" ");
    const [v4, v6] = own.map((address) => ({ address, family: address.includes(":") ? "IPv6" : "IPv4" }));
    // The interfaces change between the two checks, so a list that was read once and kept would
    // fail here. The spy sits on the default export of node:os and works only for code that calls
    // through that object.
    const networkInterfaces = vi.spyOn(os, "networkInterfaces");
    onTestFinished(() => networkInterfaces.mockRestore());
    networkInterfaces.mockReturnValue({ eth0: [v4, v6] as os.NetworkInterfaceInfo[] });
    expect([...own, "172.32.0.1"].filter(isLocalAddress)).toEqual(own);
  });

  test("a flood of cookies is answered with the order to drop them", async () => {
    const { port, app } = await setUp();
    // The cookie is far beyond Node's default limit for headers. With the bare error the browser
    // would send the same cookies again and be stuck; Clear-Site-Data lets it start afresh. The
    // inner quotes belong to that header's syntax.
    const { status, headers } = await askHost(port, "/", { host: app.host, cookie: "x".repeat(300_000) });
    expect([status, headers["clear-site-data"]]).toEqual([431, '"cookies"']);
  });
});

describe("pages", () => {
  test("nothing goes out on a no; when the view's line ends without an answer, a payment stays and a page is asked about on the next one", async () => {
    const { app, page, view, own, socketTo, reached, openBrowser } = await setUp();
    const question = { on: "filter", url: `${BANK}/a?b`, noted: true, posts: false };
    view.verdict = { allowed: false, byApp: false };
    // A browser keeps the page on show when a navigation is answered with 204, so that status
    // stands for "stay" throughout these tests.
    expect((await page(`${BANK}/a?b`)).status).toBe(204);
    view.verdict = undefined;
    // Not awaited, since the view ends its line instead of answering and the request stays open
    // until the same browser has a new line.
    const waiting = page(`${BANK}/a?b`);
    await once(view.socket, "close");
    expect(view.heard).toEqual([question, question]);
    // Unlike the waiting GET, a post is not held back for later. It gets its 204 at once, whether
    // or not its browser can be told from the cookie.
    for (const cookie of [own, ""]) expect((await page(BANK, { cookie }, "amount=5")).status).toBe(204);
    expect(reached()).toBe(0);

    // Another browser's view has nothing to say about it.
    const others = (await openBrowser("b")).view;
    const next = await openBrowser("a");
    expect((await waiting).text).toContain("/a?b");
    // The question is put again on the new line, whose view allows it. One connection in all means
    // that neither the refused page nor the payments went out.
    expect([others.heard, next.view.heard[0], reached()]).toEqual([[], question, 1]);

    // Nor does a line that was long on its way take anything over from the browser's newer one.
    const open = (line: number) =>
      socketTo(new URL(`/webview?name=account&browser=a&line=${line}`, app), app.origin);
    const newer = open(2);
    await once(newer, "open");
    await once(open(1), "close");
    expect(newer.readyState).toBe(WebSocket.OPEN);
  });

  test("on a slow line a payment waits for the filter, and its receipt is still the view's own page", async () => {
    const { page, view, own, reached } = await setUp();
    // Only these clocks are faked; the sockets need the rest of the event loop to run as usual.
    // The host reads them too, so advancing them makes time pass for the host.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
    onTestFinished(() => void vi.useRealTimers());
    // Takes away the automatic answer, so that the test decides when the verdict is sent.
    view.socket.removeAllListeners("message");
    const payment = page(withQuery(BANK, { status: "303", location: "/receipt" }), {}, "amount=5");
    const [question] = await once(view.socket, "message");
    vi.advanceTimersByTime(10_000);
    view.socket.send(JSON.stringify({ id: JSON.parse(question).id, verdict: view.verdict }));
    expect([(await payment).status, reached()]).toEqual([303, 1]);

    // The receipt comes 30 s later and without the frame's note in its cookie. It still counts as
    // noted, so the host itself must remember where the payment's redirect led.
    vi.advanceTimersByTime(30_000);
    // No verdict is sent for this one, so it cannot finish before the host closes; the empty catch
    // takes the error that may follow.
    void page(`${BANK}/receipt`, { cookie: own }).catch(() => {});
    expect(JSON.parse((await once(view.socket, "message"))[0])).toMatchObject({ on: "filter", noted: true });
  });

  test("a page stays once its upload is through: a browser that is answered before shows an error", async () => {
    const site = http.createServer((_, response) => response.writeHead(204).end());
    const { port, page, view, relayed, own } = await setUp(site);
    // The 204 comes from the filter's no in the first round and from the site in the second. Both
    // must wait for the upload.
    for (const allowed of [false, true]) {
      view.verdict = { allowed, byApp: false };
      const headers = { host: relayed(BANK).host, "sec-fetch-site": "same-site", "sec-fetch-dest": "iframe" };
      const upload = http.request({ port, method: "POST", headers: { ...headers, cookie: own } });
      const answer = once(upload, "response");
      const answered = vi.fn();
      upload.on("response", answered).write("one half");
      // Shows that the filter has been asked while half of the body is still missing. Taking the
      // notes out leaves the list empty for the check.
      await vi.waitFor(() => expect(view.heard.splice(0)).toHaveLength(1));
      // By then the site has answered the first one too.
      await page(BANK);
      expect(answered).not.toHaveBeenCalled();
      upload.end("the other");
      expect((await answer)[0].statusCode).toBe(204);
    }
  });

  test("a site's first page waits for the service worker, and is asked about and posted to once", async () => {
    const { page, part, view, own, reached } = await setUp();
    // An answer that is no page needs no service worker, so it is settled at once although the
    // cookie lacks the worker's mark.
    const file = await page(withQuery(BANK, { "content-type": "application/zip" }), { cookie: own });
    expect(file.status).toBe(204);

    const first = await page(withQuery(BANK, { "content-type": "text/html" }), { cookie: own }, "amount=5");
    expect(first.headers["origin-agent-cluster"]).toBe("?1");
    // The first answer is only a step that brings in the worker. The site's real page is held by
    // the host and fetched through the address found here, which runs up to the closing quote.
    const [resume] = /\/\.quilo\/resume[^"]+/.exec(first.text) ?? [];
    const { headers } = await part(BANK + resume, {
      "sec-fetch-site": "same-origin",
      cookie: `${own}; ${kept(first.headers)}`,
    });
    // The resume step sets a cookie and redirects; only with both does the held answer come out,
    // with the posted amount in it.
    expect((await page(headers.location ?? "", { cookie: `${own}; ${kept(headers)}` })).text).toContain(
      "amount=5",
    );
    // Two notes and two connections for two pages: neither the resume step nor the load after it
    // went to the site again.
    expect([view.heard.length, reached()]).toEqual([2, 2]);
  });

  test("a receipt that comes while the phone sleeps is whole, but nothing is posted before the view's next line", async () => {
    const { page, part, view, relayed, socketTo, reached } = await setUp();
    // Breaks the line just when the receipt is reported as shown, while still answering the
    // filter's question before it.
    view.socket.removeAllListeners("message").on("message", (message) => {
      const { id, on } = JSON.parse(String(message));
      if (on === "shown") view.socket.terminate();
      else view.socket.send(JSON.stringify({ id, verdict: view.verdict }));
    });
    expect((await page(withQuery(BANK, { "content-type": "text/html" }), {}, "amount=5")).text).toContain(
      "5",
    );
    const parts = [
      part(BANK),
      part(BANK, { cookie: "" }),
      part(BANK, {}, "amount=5"),
      page(BANK, {}, "amount=5"),
    ];
    // In the order above: reading parts works without a line and even without the browser's
    // cookie, a posted part is refused, and a posted page stays where it is.
    expect((await Promise.all(parts)).map(({ status }) => status)).toEqual([200, 200, 403, 204]);
    expect(await refusalOf(socketTo(relayed(BANK), relayed(BANK).origin))).toContain("403");
    // The first payment and the two reading parts, so the refused posts and the socket never
    // reached the site.
    expect(reached()).toBe(3);
  });

  test("a redirect that is followed on the view's next line still fills the view", async () => {
    const { own, page, part, view, openBrowser } = await setUp();
    const payment = await page(withQuery(BANK, { status: "303", location: "/receipt" }), {}, "amount=5");
    view.socket.terminate();
    // The frame's note is not made up here as page would do; it can come only from the cookies
    // that the redirect has set.
    const headers = {
      "sec-fetch-dest": "iframe",
      cookie: `${own}; quilo-worker=1; ${kept(payment.headers)}`,
    };
    const receipt = part(`${BANK}/receipt`, headers);
    const next = await openBrowser("a");
    await receipt;
    // The new view is asked about the receipt and then told that it is shown, though the payment
    // began on the earlier line.
    expect(next.view.heard.map(({ on }) => on)).toEqual(["filter", "shown"]);
  });

  test("a site's first page that comes while the phone sleeps is shown on the view's next line", async () => {
    const { page, part, view, own, openBrowser } = await setUp();
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    const cookie = `${own}; ${frameNote("account")}`;
    const first = await page(withQuery(BANK, { "content-type": "text/html" }), { cookie }, "amount=5");
    const [path] = /\/\.quilo\/resume[^"]+/.exec(first.text) ?? [];
    const headers = { "sec-fetch-site": "same-origin", "sec-fetch-dest": "iframe" };
    const resume = () => part(BANK + path, { ...headers, cookie: `${own}; ${kept(first.headers)}` });
    view.socket.terminate();
    // Polled because the host learns of the broken line only after a while. Without a line the
    // resume address gives a page that reloads itself, and the site's answer stays in the host.
    await vi.waitFor(async () => expect((await resume()).text).toContain("location.reload()"));

    // More than eight minutes without a line must not make the host drop the held answer, since
    // the payment behind it cannot be repeated.
    vi.advanceTimersByTime(500_000);
    const next = await openBrowser("a");
    const back = await resume();
    const shown = await page(back.headers.location ?? "", { cookie: `${own}; ${kept(back.headers)}` });
    expect(shown.text).toContain("amount=5");
    // A match on arrays also compares their length, so the new view hears this note alone and is
    // not asked about the payment a second time.
    expect(next.view.heard).toMatchObject([{ on: "shown" }]);
  });

  test("a browser that keeps no cookies is told of a failure, not sent to the site again and again", async () => {
    const { page, part, view } = await setUp();
    view.verdict = { allowed: true, byApp: true };
    const visit = () => page(withQuery(BANK, { "content-type": "text/html" }), { cookie: "" });
    // The cookie may just be lost.
    expect((await visit()).text).toBe(TRY_AGAIN);
    // Without a cookie the host cannot tell whose page this is, so it lets the view know. The note
    // may arrive later than the answer, hence the polling.
    await expect.poll(() => view.heard).toEqual([{ on: "unknown" }]);
    const first = await visit();
    const [resume] = /\/\.quilo\/resume[^"]+/.exec(first.text) ?? [];
    const { headers } = await part(BANK + resume, { "sec-fetch-site": "same-origin", cookie: "" });
    // The resume step finds that its cookie was not kept. A redirect from here would lead to the
    // same step again, so the view is told of a failure and no location is given.
    expect([headers.location, view.heard.at(-1)?.on]).toEqual([undefined, "failed"]);
  });

  test("after a restart, a payment waits until its browser is back, and is none of another one's business", async () => {
    const { page, view, reached } = await setUp();
    expect((await page(BANK, { cookie: "" }, "amount=5")).status).toBe(204);
    await expect.poll(() => view.heard).toEqual([{ on: "unknown" }]);
    expect(reached()).toBe(0);
  });

  test("redirects without end are a failure, before the browser gives them up at 20", async () => {
    const { page, view } = await setUp();
    // "#again" resolves to the very same address, so each visit leads back to itself.
    const circle = withQuery(BANK, { status: "302", location: "#again" });
    // An earlier way counts for nothing.
    await page(withQuery(EVIL, { status: "302", location: BANK }));
    await page(BANK);
    // Nineteen redirects go through as they are, and the twentieth visit gets a page of its own
    // with status 200, just before the browser would stop with its own error.
    for (let redirect = 1; redirect < 20; redirect++) expect((await page(circle)).status).toBe(302);
    expect((await page(circle)).status).toBe(200);
    expect(view.heard.at(-1)).toMatchObject({ on: "failed", url: circle });
  });

  describe("in Firefox", () => {
    const firefox = { "user-agent": "Gecko/20100101 Firefox/140.0" };
    const moved = (from: string, status = "302") => withQuery(from, { status, location: `${BANK}/next` });

    test("a redirect is followed by a step, unless it stays at its site or repeats a payment", async () => {
      const { page, relayed, view } = await setUp();
      // Instead of a redirect the browser gets a small page whose script moves on to the relayed
      // address.
      const step = `location.replace("${relayed(`${BANK}/next`)}"`;
      expect((await page(moved(EVIL), firefox)).text).toContain(step);
      expect((await page(moved(EVIL, "303"), firefox, "sum=5")).text).toContain(step);
      // A 307 repeats the method and the body, which a script's change of location cannot do, so
      // the redirect is passed on as it is. A 303 turns the post into a GET, and the step is
      // enough.
      expect((await page(moved(EVIL, "307"), firefox, "sum=5")).status).toBe(307);
      const own = { ...firefox, "sec-fetch-site": "same-origin" };
      expect((await page(moved(BANK), own)).status).toBe(302);
      view.verdict = { allowed: true, byApp: true };
      // The same redirect within one site, but now for a visit that the app began, gets the step
      // after all.
      expect((await page(moved(BANK), own)).text).toContain(step);
    });

    test("a site does not take for its own what another one has led to it", async () => {
      const { page } = await setUp();
      await page(moved(EVIL), firefox);
      const own = { ...firefox, "sec-fetch-site": "same-origin" };
      // The browser claims same-origin both times. The host remembers that EVIL led here and
      // corrects the first visit; that memory is then used up, so the order of these two lines
      // matters.
      expect(await seen(page(`${BANK}/next`, own))).toMatchObject({ "sec-fetch-site": "cross-site" });
      expect(await seen(page(`${BANK}/next`, own))).toMatchObject({ "sec-fetch-site": "same-origin" });
    });

    test("a redirect that the view does not follow leaves the page on show", async () => {
      const { page, view } = await setUp();
      view.socket.removeAllListeners("message").on("message", (message) => {
        const { id, url } = JSON.parse(String(message));
        view.socket.send(JSON.stringify({ id, verdict: { allowed: !url.startsWith(BANK), byApp: false } }));
      });
      // The target of the redirect has to be asked about before the step is sent: the step is a
      // page itself and would already have replaced the one on show.
      expect((await page(moved(EVIL), firefox)).status).toBe(204);
    });
  });

  test("the site sees real addresses, the browser relayed ones", async () => {
    const { page, part, relayed, view, own } = await setUp();
    const from = relayed(`${BANK}/from`);
    const request = { origin: from.origin, referer: from.href, "user-agent": "Agent", "if-none-match": "x" };
    const json = { "content-type": "application/json" };
    // Relayed addresses are put into the headers, the query and the JSON body at once; the site
    // must find its real ones in all three places.
    const asked = await seen(page(withQuery(BANK, { to: from.href }), { ...request, ...json }, `"${from}"`));
    expect(asked).toMatchObject({
      host: "my.bank.example",
      origin: BANK,
      referer: `${BANK}/from`,
      "user-agent": "Agent Suffix",
      url: withQuery("", { to: `${BANK}/from` }),
      body: `"${BANK}/from"`,
    });
    expect(asked).not.toHaveProperty("if-none-match");

    const given = { "access-control-allow-origin": BANK, "alt-svc": "h3", "clear-site-data": '"*"' };
    const { headers } = await part(withQuery(BANK, { ...given, "set-cookie": "a=1" }));
    expect(headers["access-control-allow-origin"]).toBe(from.origin);
    // Cookies stay in the host. The other two would act on the relay's own address: Alt-Svc offers
    // the browser another service for it, and Clear-Site-Data makes it wipe what is stored there.
    for (const name of ["alt-svc", "clear-site-data", "set-cookie"]) expect(headers).not.toHaveProperty(name);

    const redirect = await page(withQuery(BANK, { status: "302", location: `${EVIL}/next` }));
    expect(redirect.headers.location).toBe(relayed(`${EVIL}/next`).href);
    await page(`${EVIL}/next`, { cookie: `${own}; quilo-worker=1` });
    // The note after the question tells how the page came out, so the question is the last but
    // one. It counts as noted although the cookie had no note, because the redirect above led
    // there.
    expect(view.heard.at(-2)).toEqual({ on: "filter", url: `${EVIL}/next`, noted: true, posts: false });
    // A page with an https address asks for an http part, which is mixed content. The browser sees
    // only the relay's addresses, so the host has to refuse it.
    expect((await part("http://plain.example", { referer: from.href })).status).toBe(403);
  });

  test("pages and workers keep the site's policy; for all else it would only keep the browser busy", async () => {
    const { page, part } = await setUp();
    const address = withQuery(BANK, { "content-security-policy": "img-src 'none'" });
    const answers = [page(address), part(address, { "sec-fetch-dest": "worker" }), part(address)];
    const policies = (await Promise.all(answers)).map(({ headers }) => headers["content-security-policy"]);
    // A missing header would give undefined and fail against false, so the plain part still has a
    // policy, only without the site's own rule.
    expect(policies.map((policy) => policy?.includes("img-src"))).toEqual([true, true, false]);
  });

  const head = (...lines: string[]) =>
    `${["HTTP/1.1 200 OK", "Connection: close", ...lines].join("\r\n")}\r\n\r\n`;
  const packed = (bytes: Buffer) =>
    Buffer.concat([Buffer.from(head("Content-Encoding: gzip")), gzipSync(bytes)]);
  // Each row has the raw bytes of the site's answer, the view's last report and what the browser
  // gets. An empty text means that the page on show stays; page.js is found both in real pages and
  // in those that tell of a failure.
  test.each([
    ["a packed page", packed(Buffer.from("hello")), "shown", /page\.js.*hello/],
    ["an attachment", head("Content-Disposition: attachment", "Content-Type: text/html"), "download", /^$/],
    ["a type that is no page", head("Content-Type: application/pdf"), "download", /^$/],
    ["no content", "HTTP/1.1 204 No\r\n\r\n", "stayed", /^$/],
    ["no answer", "", "failed", /page\.js/],
    ["no HTTP", "hello\r\n\r\n", "failed", /page\.js/],
    ["a status that is none", "HTTP/1.1 012 What\r\n\r\n", "failed", /page\.js/],
    [
      "a change of protocol",
      "HTTP/1.1 101 Go\r\nConnection: upgrade\r\nUpgrade: x\r\n\r\n",
      "failed",
      /page\.js/,
    ],
    ["half a page", `${head("Content-Length: 99")}half`, "failed", /page\.js/],
    ["bad packing", `${head("Content-Encoding: br")}no such thing`, "failed", /page\.js/],
    ["policies without end", head(`Content-Security-Policy: ${",".repeat(99_999)}`), "failed", /page\.js/],
    ["a page that unpacks without end", packed(Buffer.alloc(1 << 25)), "failed", /page\.js/],
  ])("%s", async (_, bytes, report, shown) => {
    // A bare socket server, since an HTTP server would not send most of these broken answers. It
    // waits for the request first, and the error listener keeps a broken connection from ending
    // the test run.
    const site = net.createServer((peer) => peer.on("error", () => {}).once("data", () => peer.end(bytes)));
    const { page, part, view } = await setUp(site);
    const { text, headers } = await page(BANK);
    expect([view.heard.at(-1)?.on, headers["origin-agent-cluster"]]).toEqual([report, "?1"]);
    expect(text).toMatch(shown);
    // As a part of a page it may fail, but it must end.
    await part(BANK).catch(() => {});
  });

  test("a payment is answered though the site breaks off: the browser would send it again", async () => {
    // Promises 99 bytes and sends none, so the site breaks off after its answer has begun.
    const begun = head("Content-Type: text/plain", "Content-Length: 99");
    const site = net.createServer((peer) =>
      peer
        .on("error", () => {})
        .once("data", (asked) => peer.end(`${asked}`.includes("/begun") ? begun : "")),
    );
    const { part, page } = await setUp(site);
    const { status, headers } = await part(BANK, { connection: "keep-alive" }, "amount=5");
    // Browsers may repeat a request when a kept connection breaks without an answer. A post
    // therefore gets a real 502 and the connection is closed in an orderly way, while the GET
    // below may simply break.
    expect([status, headers.connection]).toEqual([502, "close"]);
    await expect(part(BANK)).rejects.toThrow("hang up");
    // Here the status has already been passed on and cannot be turned into a 502, so breaking off
    // is the only way left to show that the answer is incomplete.
    for (const ask of [part, page])
      await expect(ask(`${BANK}/begun`, {}, "amount=5")).rejects.toThrow("aborted");
  });

  test("a form goes out once, though the browser repeats it when its connection breaks; a script's request is a new one", async () => {
    const posted: string[] = [];
    const site = http.createServer(async (request, response) => {
      // The new length of the list is the number of this post, starting at 1, and it goes into the
      // answer. The answers are held until the test emits "answer", so the posts overlap.
      const number = posted.push(await text(request));
      site.once("answer", () => response.end(`answer ${number}`));
    });
    const { port, relayed, own, openBrowser } = await setUp(site);
    const form = { "sec-fetch-dest": "iframe", cookie: `${own}; quilo-worker=1` };
    const script = { "sec-fetch-dest": "empty" };
    for (const [kind, sum] of [
      [form, "amount=5"],
      [script, "balance"],
    ] as const) {
      const headers = { host: relayed(BANK).host, "sec-fetch-site": "same-site", cookie: own, ...kind };
      const broken = http.request({ port, method: "POST", headers }).on("error", () => {});
      broken.end(sum);
      // The connection may be broken only after the site has the post; otherwise there would be
      // nothing that could go out twice.
      await vi.waitFor(() => expect(posted).toContain(sum));
      broken.destroy();
    }

    // The view's line has broken too.
    const { part } = await openBrowser("a");
    const answers = [
      part(BANK, form, "amount=5"),
      part(BANK, form, "amount=6"),
      part(BANK, script, "balance"),
    ];
    // Two posts before the break and two after it: the other amount and the script's second
    // balance. The repeated amount=5 is not among them.
    await vi.waitFor(() => expect(posted).toHaveLength(4));
    expect(posted.toSorted()).toEqual(["amount=5", "amount=6", "balance", "balance"]);
    site.emit("answer");
    const numbers = (await Promise.all(answers)).map(({ text }) => Number(text.split("answer ")[1]));
    // The repeated form gets answer 1, the one to the post whose connection broke. The other two
    // get the answers to their own posts, wherever these stand in the order of arrival.
    expect(numbers).toEqual([1, posted.indexOf("amount=6") + 1, posted.lastIndexOf("balance") + 1]);
    // Meant, since the first one was answered.
    void part(BANK, form, "amount=5").catch(() => {});
    await vi.waitFor(() => expect(posted).toHaveLength(5));
  });

  test("a view's next page ends the one that it still waits for", async () => {
    // For /slow the left side is true and the response is never ended, so that request hangs.
    const site = http.createServer((request, response) => request.url === "/slow" || response.end("next"));
    const { page } = await setUp(site);
    const slow = page(`${BANK}/slow`).catch(() => "ended");
    // Makes sure that the slow page is really under way before the next one is asked for.
    await once(site, "request");
    expect((await page(BANK)).text).toContain("next");
    expect(await slow).toBe("ended");
  });

  test("a web socket carries both ways, from the real origin", async () => {
    const server = http.createServer();
    new WebSocketServer({ server }).on("connection", (peer, { headers }) =>
      peer.on("message", (word) => peer.send(`${word} ${headers.origin} ${headers.host}`)),
    );
    const { socketTo, relayed } = await setUp(server);
    // A page of one site opens a socket to another one, so the echo can tell whether origin and
    // host are each turned back into the right real name.
    const socket = socketTo(relayed("https://feed.example"), relayed(BANK).origin);
    await once(socket, "open");
    socket.send("hello");
    expect(String((await once(socket, "message"))[0])).toBe(`hello ${BANK} feed.example`);
    socket.close();
  });

  test("sites that never answer hold up the next web socket for 5 s in all; then those that answer come first", async () => {
    const site = http.createServer();
    const feed = new WebSocketServer({ noServer: true });
    // For hosts other than feed.example nothing is done, so their handshake stays open without an
    // answer.
    site.on("upgrade", (request, peer, head) => {
      if (request.headers.host === "feed.example") feed.handleUpgrade(request, peer, head, () => {});
    });
    const { socketTo, relayed } = await setUp(site);
    const open = (name: string) => socketTo(relayed(`https://${name}.example`), relayed(BANK).origin);
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout", "performance"] });
    onTestFinished(() => void vi.useRealTimers());

    const refusal = refusalOf(open("chat"));
    // The clock may be moved only once the handshake has reached the site, when the host is
    // already waiting for its answer.
    await once(site, "upgrade");
    vi.advanceTimersByTime(5000);
    expect(await refusal).toContain("hang up");
    // The 5 s were used up by chat, and a different silent site is turned away at once instead of
    // getting 5 s of its own.
    expect(await refusalOf(open("other"))).toContain("503");
    vi.advanceTimersByTime(2500);
    expect(await refusalOf(open("chat"))).toContain("503");
    // At the same moment at which chat is still refused, a site that has not failed yet gets its
    // try and opens.
    await once(open("feed"), "open");
  });
});

describe("cookies", () => {
  // One cookie for each SameSite rule, and each with one more role: strict is open to scripts, lax
  // is hidden from them, and only none has a lifetime and can outlast the host.
  const LINES = ["strict=1; SameSite=Strict", "lax=1; HttpOnly", "none=1; SameSite=None; Secure; Max-Age=99"];
  async function loggedIn(dataDir?: string) {
    const world = await setUp(undefined, dataDir);
    for (const line of LINES) await world.page(withQuery(BANK, { "set-cookie": line }));
    return world;
  }
  // The names alone remain, as in "lax; none". When the site got no Cookie header the result is
  // undefined.
  const sent = async (answer: Promise<{ text: string }>) => (await seen(answer)).cookie?.replaceAll("=1", "");

  test("go where the real sites allow it", async () => {
    const { page, part, forApp, relayed, view, own } = await loggedIn();
    const [sister, evil] = ["https://bank.example", EVIL].map((site) => ({ referer: relayed(site).href }));
    // bank.example and my.bank.example are one site, so all three go along. Without a referer, as
    // two lines further on, the host assumes a foreign page and sends only the one that allows it.
    expect(await sent(part(BANK, sister))).toBe("strict; lax; none");
    expect(await sent(part(BANK, { ...sister, cookie: "" }))).toBeUndefined();
    expect(await sent(part(BANK, evil))).toBe("none");
    expect(await sent(part(BANK))).toBe("none");
    expect(await sent(part(EVIL, evil))).toBeUndefined();
    // A page that is opened from another site may have the lax one too, but only with a GET: the
    // post on the next line loses it.
    expect(await sent(page(BANK, evil))).toBe("lax; none");
    expect(await sent(page(BANK, evil, "posted"))).toBe("none");
    // Without the note this is not known as the view's own page. It counts as a frame within
    // another site, where lax cookies do not go.
    expect(await sent(page(BANK, { ...evil, cookie: `${own}; quilo-worker=1` }))).toBe("none");
    // A download acts for the user and has all of the site's cookies, while the app's plain GET
    // below has none.
    expect(await sent(forApp("/download", BANK))).toBe("strict; lax; none");
    expect(await sent(forApp("/http", BANK))).toBeUndefined();
    view.verdict = { allowed: true, byApp: true };
    expect(await sent(page(BANK))).toBe("strict; lax; none");
  });

  test("a script has its own site's, without those kept from scripts", async () => {
    const { part } = await loggedIn();
    // Sends one cookie line as a page's script would set it; the answer lists what the script may
    // read afterwards.
    const write = (site: string, line: string, from = "same-origin") =>
      part(`${site}/.quilo/cookie?path=/`, { "sec-fetch-site": from }, line);
    expect((await write(BANK, "", "same-site")).status).toBe(403);
    expect((await write(EVIL, "planted=1; Domain=bank.example")).text).toBe("");
    // The lax cookie is HttpOnly, so the script neither sees it nor replaces it; the new value is
    // dropped without an error.
    expect((await write(BANK, "lax=2")).text).toBe("strict=1; none=1");
    expect((await write(BANK, "strict=; Max-Age=0")).text).toBe("none=1");
    expect((await write(BANK, "name=Zoë")).text).toBe("none=1; name=Zoë");
  });

  test("an answer with a thousand leaves fifty, and any number of sites two thousand", async () => {
    // The lifetime is needed for the last check, because only lasting cookies are written to the
    // file.
    const lines = Array.from({ length: 1000 }, (_, i) => `n${i}=1; Max-Age=99`);
    const site = http.createServer((request, response) =>
      response.writeHead(200, { "set-cookie": lines }).end(request.headers.cookie),
    );
    const dataDir = mkdtempSync(join(tmpdir(), "quilo-"));
    onTestFinished(() => rmSync(dataDir, { recursive: true }));
    const { host, part } = await setUp(site, dataDir);
    const own = { "sec-fetch-site": "same-origin" };
    await part(BANK, own);
    // The first request filled the store and the second one shows what is left of it: n0 to n49,
    // in the order in which they were set.
    expect((await part(BANK, own)).text).toBe(lines.slice(0, 50).join("; ").replaceAll("; Max-Age=99", ""));

    // Together with BANK these are 41 sites with 50 cookies each, or 2050, just enough to go over
    // the limit of 2000.
    for (let i = 0; i < 40; i++) await part(`https://site${i}.example`, own);
    // The file is read only after closing, when the host has written out what it holds.
    await host.close();
    const [file] = readdirSync(dataDir, { recursive: true }).filter((name) => `${name}`.endsWith(".json"));
    expect(JSON.parse(readFileSync(join(dataDir, `${file}`), "utf8"))).toHaveLength(2000);
  });

  test("the lasting ones outlive the host, in a file for the user alone, while they are used", async () => {
    const dataDir = mkdtempSync(join(tmpdir(), "quilo-"));
    onTestFinished(() => rmSync(dataDir, { recursive: true }));
    await (await loggedIn(dataDir)).host.close();
    const folder = join(dataDir, "cookies-quilo.test");
    const [file] = readdirSync(folder).map((name) => join(folder, name));
    // The mask leaves only the permission bits, without those for the kind of file: the folder and
    // the file are open to their owner and to nobody else.
    expect([folder, file].map((one) => statSync(one).mode & 0o777)).toEqual([0o700, 0o600]);
    // What an early version has left there and cannot be removed.
    mkdirSync(`${folder}.json`);
    const next = await setUp(undefined, dataDir);
    expect(await sent(next.forApp("/download", BANK))).toBe("none");
    await next.host.close();
    // In seconds, as utimes expects, and 200 days back. The cookie's own 99 s have not passed yet,
    // so it is the age of the file that makes the host ignore it.
    const lastYear = Date.now() / 1000 - 200 * 86_400;
    utimesSync(file, lastYear, lastYear);
    const late = await setUp(undefined, dataDir);
    expect(await sent(late.forApp("/download", BANK))).toBeUndefined();
  });

  test("are each browser's own, and nobody's without its cookie or with one that was made up", async () => {
    const { openBrowser, part, page, own } = await loggedIn();
    const other = await openBrowser("b");
    const sameSite = { "sec-fetch-site": "same-origin" };
    expect(await sent(other.page(BANK))).toBeUndefined();
    expect(await sent(other.forApp("/download", BANK))).toBeUndefined();
    expect((await other.part(`${BANK}/.quilo/cookie?path=/`, sameSite, "its=own")).text).toBe("its=own");
    const [name] = own.split("=");
    // A missing identity and an invented one are treated alike: the request goes through, but
    // without the stored cookies.
    for (const cookie of ["", `${name}=a`]) {
      expect(await sent(part(BANK, { ...sameSite, cookie }))).toBeUndefined();
    }
    // A page can put one of its making before the real one.
    expect(await sent(part(BANK, { ...sameSite, cookie: `${name}=a; ${own}` }))).toBe("strict; lax; none");
    expect(await sent(page(BANK, {}, "a payment"))).toBe("none");
  });
});

describe("GETs for the app", () => {
  test("follow redirects and give the site's text, but never as a page of the app's", async () => {
    const { forApp } = await setUp();
    const location = withQuery(EVIL, { "content-type": "text/html" });
    const { status, headers, text } = await forApp("/http", withQuery(BANK, { status: "301", location }));
    // The site sent HTML, but the answer comes from the app's own origin, where HTML could run
    // with the app's rights if it were opened. As plain text it cannot.
    expect([status, headers["content-type"]]).toEqual([200, "text/plain; charset=utf-8"]);
    expect(JSON.parse(text).host).toBe("evil.example");
    expect((await forApp("/http", withQuery(BANK, { status: "403" }))).status).toBe(403);
  });

  test("are unpacked by the host, up to a limit: the app's page could not bear what unpacks without end", async () => {
    // The number in the path is the size after unpacking: /3 gives "xxx", and the large one below
    // gives 16 MiB from a small packed answer.
    const site = http.createServer(({ url = "" }, response) =>
      response.writeHead(200, { "content-encoding": "gzip" }).end(gzipSync("x".repeat(+url.slice(1)))),
    );
    const { forApp } = await setUp(site);
    expect((await forApp("/http", `${BANK}/3`)).text).toBe("xxx");
    // The request fails instead of giving the first part, so the app cannot take a cut text for a
    // whole one.
    await expect(forApp("/http", `${BANK}/${1 << 24}`)).rejects.toThrow();
  });

  test("a download is whole and has status 200, or it fails", async () => {
    const { forApp } = await setUp();
    expect((await forApp("/download", withQuery(BANK, { status: "206" }))).status).toBe(404);
    // The body is much shorter than the promised 9999 bytes. Closing the connection ends the wait
    // for the rest, so the gap shows up as a failure.
    const half = withQuery(BANK, { "content-length": "9999", connection: "close" });
    await expect(forApp("/download", half)).rejects.toThrow();
  });
});
