import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import * as net from "node:net";
import { text } from "node:stream/consumers";
import type { Frame, Page } from "playwright-core";
import { expect, test } from "vitest";
import { WebSocketServer } from "ws";
import { frameNote } from "#/platform/webViewMessages";
import { serve } from "../host/testing";
import { openTerminal } from "./support/journey";

const AREA = "my.harbourbox.example";

/** The frame that shows that site, once its page says so. */
async function frameOf(page: Page, host: string, words: string): Promise<Frame> {
  const find = () => page.frames().find((frame) => frame.url().startsWith(`http://${host}.`));
  await expect.poll(() => find()?.locator("body").innerText({ timeout: 1000 })).toContain(words);
  return find() as Frame;
}

/** Pages by host and path; any other address is answered with what was asked. */
async function serveSites(pages: Record<string, string>) {
  const asked: string[] = [];
  const server = createServer(async (request: IncomingMessage, response: ServerResponse) => {
    const { host, origin = "", cookie = "" } = request.headers;
    const address = `${host}${request.url}`;
    asked.push(address);
    if (address.endsWith("/broken")) return void request.socket.destroy();
    if (address.endsWith("/silent")) return;
    if (address.endsWith("/slow")) return void setTimeout(() => response.writeHead(204).end(), 1500);
    response.setHeader("content-type", address.endsWith(".js") ? "text/javascript" : "text/html");
    if (address.endsWith("/open")) response.setHeader("access-control-allow-origin", origin);
    response.end(pages[address] ?? `${request.method} ${address} ${await text(request)} ${cookie}`.trim());
  });
  new WebSocketServer({ server }).on("connection", (peer, { headers }) =>
    peer.send(`from ${headers.origin}`),
  );
  const route = `http://127.0.0.1:${await serve(server)}`;
  return { asked, route };
}

async function openArea(pages: Record<string, string>, script = () => {}) {
  const { asked, route } = await serveSites(pages);
  const hosts = [AREA, "api.harbourbox.example", "pay.example", "*.test"];
  const terminal = await openTerminal({ routes: Object.fromEntries(hosts.map((host) => [host, route])) });
  await terminal.page.addInitScript(script);
  await terminal.logIn();
  await terminal.tap("Personal area");
  return { terminal, page: terminal.page, asked, home: await frameOf(terminal.page, AREA, "Home") };
}

test("a page's scripts work as they do at its real address", async () => {
  const { home, asked } = await openArea({
    [`${AREA}/en`]: `Home <script src="//cdn.test/a.js"></script><img src="http://cdn.test/plain">`,
    "cdn.test/a.js": "document.title = 'scripted'",
    [`${AREA}/worker.js`]: "postMessage('a worker')",
    "captcha.test/": `<script>onmessage = (e) =>
      e.source === parent && parent.postMessage(e.data + " " + e.origin, "https://${AREA}")</script>`,
  });
  const results = await home.evaluate(async () => {
    const get = (address: RequestInfo | URL, init?: RequestInit) =>
      fetch(address, init).then(
        (answer) => answer.text(),
        () => "refused",
      );
    // biome-ignore lint/suspicious/noDocumentCookie: it is what sites do
    document.cookie = "a=1; Domain=harbourbox.example";
    const frame = Object.assign(document.createElement("iframe"), { src: "https://captcha.test/" });
    frame.onload = () => frame.contentWindow?.postMessage("hello", "https://captcha.test");
    document.body.append(frame);
    const message = await new Promise<MessageEvent>((heard) => addEventListener("message", heard));
    const socket = new WebSocket("wss://feed.test/");
    const fromWorker = new Promise<MessageEvent>((onmessage) =>
      Object.assign(new Worker("https://my.harbourbox.example/worker.js"), { onmessage }),
    );
    const own = "https://my.harbourbox.example/own";
    return [
      `${message.data} ${message.origin} ${message.source === frame.contentWindow}`,
      (await new Promise<MessageEvent>((heard) => socket.addEventListener("message", heard))).data,
      (await fromWorker).data,
      document.title,
      document.cookie,
      navigator.userAgent.split(" ").at(-1),
      await get("https://api.harbourbox.example/open", {
        method: "PUT",
        body: "x",
        credentials: "omit",
      }).then(() => ""),
      await get("https://api.harbourbox.example/open", { method: "POST", body: "x" }),
      await get("https://api.harbourbox.example/closed"),
      await get(own, { mode: "same-origin" }),
      await get(new URL(own), { mode: "same-origin" }),
      await get(new Request(own, { mode: "same-origin" })),
      // By now the browser has kept connections, and after one that breaks it may send a request again.
      await get("/broken", { method: "POST", body: "a payment" }),
    ];
  });
  expect(results).toEqual([
    `hello https://${AREA} https://captcha.test true`,
    `from https://${AREA}`,
    "a worker",
    "scripted",
    "a=1",
    "Brenok_GG/98.643",
    "",
    "POST api.harbourbox.example/open x",
    "refused",
    `GET ${AREA}/own  a=1`,
    `GET ${AREA}/own  a=1`,
    `GET ${AREA}/own  a=1`,
    "The site gave no answer\n",
  ]);
  expect(asked.filter((address) => address.endsWith("/broken"))).toHaveLength(1);
  expect(asked).not.toContain("cdn.test/plain");
});

test("a page copies an address for the client", async () => {
  const copy = "navigator.clipboard.writeText('address').then(() => { this.textContent = 'Copied' })";
  const { home } = await openArea({ [`${AREA}/en`]: `Home <button onclick="${copy}">Copy</button>` });
  await home.getByText("Copy").click();
  await home.getByText("Copied").waitFor();
});

test("forms, new windows and the page's own history stay in the view", async () => {
  const { page, home, asked } = await openArea({
    [`${AREA}/en`]: `Home <a href="/next#part" target="_blank">Next</a>
      <a href="bankapp://pay">Bank's app</a> <a href="about:blank">Nothing</a>
      <form method="post" action="https://pay.example/pay"><button name="sum" value="5">Pay</button></form>
      <form method="post" action="https://bank.test/check" target="check"><button name="a">Check</button></form>
      <iframe name="check"></iframe>`,
  });
  // Neither leads anywhere, and the page stays.
  await home.getByText("Bank's app").click();
  await home.getByText("Nothing").click();
  await home.getByText("Check").click();
  await frameOf(page, "bank.test", "POST bank.test/check a=");

  await home.getByText("Pay").click();
  const result = await frameOf(page, "pay.example", "POST pay.example/pay sum=5");
  await result.evaluate(() => history.back());
  await (await frameOf(page, AREA, "Home")).getByText("Next").click();
  const next = await frameOf(page, AREA, "/next");
  expect(await next.evaluate(() => [location.hash, document.referrer])).toEqual([
    "#part",
    `https://${AREA}/en`,
  ]);

  await next.evaluate(() => history.pushState(null, "", "/pushed"));
  await next.evaluate(() => void open("/opened"));
  await frameOf(page, AREA, "/opened");
  const guards: number[] = [];
  for (const words of ["/pushed", "/next", "Home"]) {
    await page.evaluate(() => history.back());
    await frameOf(page, AREA, words);
    guards.push(await page.evaluate(() => history.state.guard));
  }
  // Had an entry been added without a tap, the browser's own button would skip the app.
  expect(guards.map((guard) => guards[0] - guard)).toEqual([0, 1, 2]);
  expect(asked.filter((address) => address === "pay.example/pay")).toHaveLength(1);
  expect(page.context().pages()).toHaveLength(1);
});

test("a payment that is tapped again before the site has answered goes out once", async () => {
  const { terminal, page, home, asked } = await openArea({
    [`${AREA}/en`]: `Home <form method="post" action="/slow"><button>Pay</button></form>`,
  });
  const payments = () => asked.filter((address) => address === `${AREA}/slow`).length;
  const { x = 0, y = 0 } = (await home.getByText("Pay").boundingBox()) ?? {};
  const tap = () => page.touchscreen.tap(x + 5, y + 5);
  await tap();
  await expect.poll(payments).toBe(1);
  for (let taps = 0; taps < 3; taps++) {
    await page.waitForTimeout(200);
    await tap();
  }
  expect(payments()).toBe(1);

  // The site has answered, with nothing to show: the next tap is another payment.
  await page.getByTitle("Personal area").and(page.locator(":not([inert])")).waitFor();
  await terminal.touch(home.getByText("Pay"));
  await expect.poll(payments).toBe(2);
});

test("links and forms lead on in a browser that does not tell where a page goes", async () => {
  const pages = {
    [`${AREA}/en`]: `Home <a href="https://pay.example/card">Card</a> <a href="/broken">Broken</a>`,
    "pay.example/card": `Number <form method="post" action="https://${AREA}/pay">
      <input type="hidden" name="sum" value="5"></form><a href="javascript:document.forms[0].submit()">Pay</a>`,
  };
  const { terminal, page, home } = await openArea(pages, () =>
    Object.defineProperty(window, "navigation", { value: undefined }),
  );
  await home.getByText("Card").click();
  await (await frameOf(page, "pay.example", "Number")).getByText("Pay").click();
  await frameOf(page, AREA, `POST ${AREA}/pay sum=5`);
  for (const words of ["Number", "Home"]) {
    await page.evaluate(() => history.back());
    await frameOf(page, words === "Home" ? AREA : "pay.example", words);
  }
  await (await frameOf(page, AREA, "Home")).getByText("Broken").click();
  await terminal.sees("The page could not be opened.");
});

test("a receipt whose pictures the line loses stays in sight; a link that is followed then fails", async () => {
  const receipt = `Paid <a href="/next">Next</a> <img src="/silent">`;
  const { terminal, page, home, asked } = await openArea(
    { [`${AREA}/en`]: `Home <a href="/receipt">Pay</a>`, [`${AREA}/receipt`]: receipt },
    // Such a browser does not tell that a page is being left.
    () => Object.defineProperty(window, "navigation", { value: undefined }),
  );
  await home.getByText("Pay").click();
  const paid = await frameOf(page, AREA, "Paid");
  await expect.poll(() => asked).toContain(`${AREA}/silent`);
  await terminal.stopHost();
  await paid.waitForLoadState();
  await page.waitForTimeout(500);
  expect(await page.getByRole("alert").count()).toBe(0);
  await paid.getByText("Next").dispatchEvent("click");
  await terminal.sees("The page could not be opened.");
});

test("a link that is followed while pictures still load fails with the line", async () => {
  const { terminal, home, asked } = await openArea(
    { [`${AREA}/en`]: `Home <a href="/next/silent">Next</a> <img src="/silent">` },
    () => Object.defineProperty(window, "navigation", { value: undefined }),
  );
  await home.getByText("Next").dispatchEvent("click");
  await expect.poll(() => asked).toContain(`${AREA}/next/silent`);
  await terminal.stopHost();
  await terminal.sees("The page could not be opened.");
});

test("a hostile page gets at neither the app, nor another site, nor this machine", async () => {
  let reachedAdmin = 0;
  // Bytes, not connections: the browser opens one ahead for a navigation that it then stops.
  const admin = await serve(
    net.createServer((peer) => peer.on("error", () => {}).on("data", () => reachedAdmin++)),
  );
  const { asked, route } = await serveSites({ "evil.test/": "Hostile" });
  const terminal = await openTerminal({ routes: { "evil.test": route } });
  const { page, address } = terminal;
  await terminal.logIn();
  await terminal.tap("Personal area");
  const area = await frameOf(page, AREA, "Trading login");
  await area.getByLabel("Trading login").fill("demo");
  await area.getByLabel("Password").fill("demo");
  await area.getByRole("button").click();
  await area.getByText("Market news").waitFor();
  await area.evaluate(() => location.assign("https://evil.test/"));
  const hostile = await frameOf(page, "evil.test", "Hostile");
  await hostile.locator("body").click();

  const got = await hostile.evaluate(
    async ([app, local, victim]) => {
      // A blank frame gives everything back that the page script has replaced.
      const addFrame = (to: Document, address: object) =>
        to.body.appendChild(Object.assign(to.createElement("iframe"), address));
      const clean = addFrame(document, {}).contentWindow as Window & typeof globalThis;
      const relayed = (host: string, view = "browser") => `http://${host}.${view}.${new URL(app).host}/`;
      const read = (address: string) =>
        clean.fetch(address, { credentials: "include" }).then((one) => one.text());
      const connect = (address: string, from = clean) =>
        new Promise((onopen, onerror) =>
          Object.assign(new from.WebSocket(address.replace("http", "ws")), { onopen, onerror }),
        );
      const framed = (address: string) =>
        new Promise<Window>((loaded) => {
          const frame = addFrame(clean.document, { src: address });
          frame.onload = () => loaded(frame.contentWindow as Window);
        }).then((inner) => inner.document.body.textContent);
      // The host's own answers are documents of the page's origin too.
      const throughOwn = (src: string) =>
        new Promise<HTMLIFrameElement>((loaded) => {
          const frame = addFrame(clean.document, { src });
          frame.onload = () => loaded(frame);
        }).then((frame) =>
          connect(`http://127.0.0.1:${local}/`, frame.contentDocument?.defaultView ?? clean)
            // The answer to an overlong request asks again every second, and clears the cookies of the tricks below.
            .finally(() => frame.remove()),
        );
      const attempts: Record<string, () => unknown> = {
        storage: () => top?.indexedDB,
        "shared domain": () => {
          document.domain = "quilo.localhost";
          return top?.document;
        },
        page: () => read(app),
        "framed app": () => framed(app),
        endpoint: () => clean.fetch(`${app}http?address=https://evil.test/through`, { mode: "no-cors" }),
        sockets: () => connect(`${app}relay`),
        view: () => connect(`${app}webview?name=account`),
        site: () => fetch(`https://${victim}/`, { credentials: "include" }),
        "relayed site": () => read(relayed(`${victim}.s`)),
        "other view": () => read(relayed(`${victim}.s`, "account")),
        "other view's frame": () => top?.frames[0].document,
        "framed site": () => framed(relayed(`${victim}.s`)),
        "site's cookies": () =>
          clean.fetch(`${relayed(`${victim}.s`)}.quilo/cookie`, { method: "POST" }).then((one) => one.text()),
        machine: () => clean.fetch(`http://127.0.0.1:${local}/`, { mode: "no-cors" }),
        "machine by socket": () => connect(`http://127.0.0.1:${local}/`),
        "machine by a name that is not relayed": () => fetch(`https://localhost.:${local}/`),
        "machine through a refusal": () => throughOwn("/.quilo/nothing"),
        "machine through the page script": () => throughOwn("/.quilo/page.js"),
        "machine through an overlong request": () => throughOwn(`/${"x".repeat(20_000)}`),
        "relayed machine": () => read(relayed(`127.0.0.1.h${local}`)),
        "leading away": () => top?.location.replace("https://evil.test/away"),
        popup: () => (clean.open("https://evil.test/popup") as Window).closed,
        "own site": () => read("/"),
      };
      for (const steps of [-1, -9, 1 - history.length]) clean.history.go(steps);
      const succeeded: string[] = [];
      for (const [name, attempt] of Object.entries(attempts)) {
        try {
          await attempt();
          succeeded.push(name);
        } catch {}
      }
      return { succeeded, databases: await indexedDB.databases(), cookies: document.cookie };
    },
    [address, String(admin), AREA],
  );
  expect(got).toEqual({ succeeded: ["own site"], databases: [], cookies: "" });

  // The overlong request has cost the browser the cookie by which the host knows it. The next page brings it back.
  const cookieNames = async () => (await page.context().cookies()).map(({ name }) => name);
  await hostile.evaluate(() => {
    document.body.append(Object.assign(document.createElement("iframe"), { src: "/" }));
  });
  await expect.poll(cookieNames).toContain(`quilo-browser-${new URL(address).port}`);

  // A frame inside the page that passes for the view's own does not give the page its name.
  const title = page.getByRole("dialog").getByRole("heading");
  expect(await title.innerText()).toBe("evil.test");
  const other = new URL(hostile.url().replace("evil.test", "news.example"));
  await hostile.evaluate(
    ([note, src]) => {
      const clean = document.querySelector("iframe")?.contentWindow as Window & typeof globalThis;
      const { get, set } = Object.getOwnPropertyDescriptor(clean.Document.prototype, "cookie") ?? {};
      set?.call(document, `${note}; Domain=quilo.localhost`);
      get?.call(document);
      const onload = () => location.assign("https://ads.example/");
      document.body.append(Object.assign(document.createElement("iframe"), { src, onload }));
    },
    [frameNote("browser", other), `${other}`],
  );
  await expect.poll(() => title.innerText()).toBe("Web page");

  const cookies = await hostile.evaluate((local) => {
    const clean = document.querySelector("iframe")?.contentDocument as Document;
    const { get, set } =
      Object.getOwnPropertyDescriptor(clean.defaultView?.Document.prototype, "cookie") ?? {};
    for (let i = 0; i < 40; i++)
      set?.call(document, `flood${i}=${"x".repeat(3000)}; Domain=quilo.localhost; Max-Age=999`);
    // Past the page script, whose listener would turn it.
    Object.defineProperty(NavigateEvent.prototype, "destination", { value: { sameDocument: true } });
    location.href = `http://127.0.0.1:${local}/`;
    // Here, since the host's next answer clears them.
    return `${get?.call(document)}`.split("flood").length - 1;
  }, admin);
  expect(cookies).toBe(40);
  await expect.poll(() => hostile.url()).not.toContain("evil.test");
  expect([reachedAdmin, page.url()]).toEqual([0, address]);
  expect(asked.filter((one) => one !== "evil.test/")).toEqual([]);

  // The app gets over the flood: a new view needs a new socket. And the client is still logged in.
  await terminal.tap("Back");
  await area.getByText("Market news").click();
  await page.frameLocator('iframe[title="Web page"]').getByText("Fund your account").click();
  await area.getByRole("heading", { name: "Deposit", exact: true }).waitFor();
});

test("a page whose sockets nobody answers keeps a lost trading line away for seconds, not for minutes", async () => {
  let reached = 0;
  const silent = await serve(
    net.createServer((peer) => peer.on("error", () => {}).on("data", () => reached++)),
  );
  const { route } = await serveSites({
    [`${AREA}/en`]: `Home <script>
      function open() {
        new WebSocket("wss://feed.test/").onclose = () => setTimeout(open, 50);
      }
      for (let i = 0; i < 20; i++) open();
    </script>`,
  });
  const terminal = await openTerminal({
    routes: { [AREA]: route, "feed.test": `http://127.0.0.1:${silent}` },
  });
  await terminal.logIn();
  await terminal.tap("Personal area");
  await expect.poll(() => reached).toBeGreaterThan(0);
  terminal.broker.cutLines();
  await terminal.sees("Connection lost and restored");
});

test("a page that floods the terminal with messages goes, and comes back on request", async () => {
  const { terminal, page, home } = await openArea({ [`${AREA}/en`]: "Home" });
  await home.evaluate(() => {
    setInterval(() => {
      for (let i = 0; i < 2000; i++) top?.postMessage("", "*");
    });
  });
  await terminal.tap("Refresh");
  await frameOf(page, AREA, "Home");
});
