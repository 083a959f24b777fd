/*
 * Runs the app's device layer in real Chromium pages, served by a local host that also relays
 * their TCP sockets. One build is read into memory and served by a shared host; tests that stop a
 * host or need other settings start their own. Pages reach the layer through the global device,
 * and the tests compare what the page saw with what a peer server, the storage or a second load
 * shows. Each opened page has a browser context of its own, so stored data and cookies do not pass
 * between tests.
 */
import * as http from "node:http";
import * as net from "node:net";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, onTestFinished, test } from "vitest";
import { type AppFiles, readAppFiles } from "../host/files";
import { type Host, startHost } from "../host/server";
import { serve } from "../host/testing";
import { BareChromium } from "./support/bareChromium";
import { buildApp } from "./support/build";
import { theBrowser } from "./support/journey";

const broker = { package_id: "quilo.test" };
let files: AppFiles;
// The build directory can go at once, because the hosts serve from the files already read.
beforeAll(async () => {
  const build = await buildApp("e2e/device");
  files = readAppFiles(build.directory);
  build.remove();
});

let host: Host;
// Needs the files from the hook above, so the two have to run in this order. Port 0 lets the
// system pick a free one.
beforeAll(async () => {
  host = await startHost({ files, broker, port: 0 });
});
afterAll(() => host.close());

/**
 * The closing is registered before the page is made, so the context also goes when loading fails.
 * It has to be called from within a running test.
 */
async function open(address = host.address): Promise<Page> {
  const context = await (await theBrowser()).newContext();
  onTestFinished(() => context.close());
  const page = await context.newPage();
  await page.goto(address);
  return page;
}

/** In the page: connects, sends a word and notes what the socket says. */
function connectFromPage(page: Page, port: number) {
  // The function runs in the page and cannot see variables of the test, so the port goes in as an
  // argument. It returns before the socket has connected, which is why callers poll. Each call
  // puts a new list in place of the old one, so what is heard belongs to the latest connection.
  return page.evaluate((to) => {
    const heard: string[] = [];
    Object.assign(globalThis, { heard });
    const socket = device.createTcpSocket();
    socket.onConnect = () => socket.write(new TextEncoder().encode("hello"));
    socket.onData = (bytes) => heard.push(new TextDecoder().decode(bytes));
    socket.onError = () => heard.push("error");
    socket.onClose = () => heard.push("close");
    socket.setTimeout(20_000);
    socket.connect("127.0.0.1", to);
  }, port);
}
const heard = (page: Page) => page.evaluate(() => (globalThis as unknown as { heard: string[] }).heard);

test("sockets end with a reload, and with the host; when it is back, they work again", async () => {
  // The far ends of the relayed sockets. Their number shows whether a connection has really ended,
  // which the page cannot tell after its reload.
  const peers = new Set<net.Socket>();
  const port = await serve(
    net.createServer((peer) => {
      peers.add(peer);
      peer.on("data", (bytes) => peer.write(`got ${bytes}`));
      // An error event without a listener would end the test process. The close event follows it
      // and takes the peer out of the set.
      peer.on("error", () => {}).on("close", () => peers.delete(peer));
    }),
  );
  // A host of its own, since the test closes it and others still need the shared one. The cleanup
  // reads the variable when the test ends, so it closes the host started last.
  let own = await startHost({ files, broker, port: 0 });
  onTestFinished(() => own.close());
  const page = await open(own.address);
  const browsers: (string | null)[] = [];
  // The listener stays on through a reload. The connections before and after it must carry the
  // same value, of at least 30 characters, so that the host can tell that they come from one
  // browser.
  page.on("websocket", (line) => browsers.push(new URL(line.url()).searchParams.get("browser")));

  await connectFromPage(page, port);
  await expect.poll(() => heard(page)).toEqual(["got hello"]);
  await page.reload();
  await expect.poll(() => peers.size).toBe(0);

  await connectFromPage(page, port);
  await expect.poll(() => heard(page)).toEqual(["got hello"]);
  // By it the host would have ended a line that hangs.
  expect(browsers).toEqual([expect.stringMatching(/.{30}/), browsers[0]]);
  await own.close();
  await expect.poll(() => heard(page)).toEqual(["got hello", "error", "close"]);
  // The page is still loaded, but its host is gone. The list starts anew, so an earlier greeting
  // would not show up here.
  await connectFromPage(page, port);
  await expect.poll(() => heard(page)).toEqual(["error", "close"]);

  // The same port again, because the page keeps using the address it was loaded from.
  own = await startHost({ files, broker, port: Number(new URL(own.address).port) });
  await connectFromPage(page, port);
  await expect.poll(() => heard(page)).toEqual(["got hello"]);
});

test("a page gives its signs of life also while nothing gets through to it", async () => {
  const page = await open();
  let signs = 0;
  // The route never connects to the server, so whatever the page sends ends here and nothing comes
  // back. Empty messages are the signs of life.
  await page.routeWebSocket("**/relay?*", (line) =>
    line.onMessage((message) => {
      if (message.length === 0) signs++;
    }),
  );
  // Only sockets made after the route was set are caught, so the page starts again. Port 1 is
  // never reached.
  await page.reload();
  await connectFromPage(page, 1);
  await expect.poll(() => signs, { timeout: 10_000 }).toBe(3);
});

test("settings, files and passwords are there after a restart, and no password lies in the clear", async () => {
  const page = await open();
  // The first read is started before the second write and must still give the old value. The
  // second read must give the new one, though nobody waited for that write.
  const busy = await page.evaluate(async () => {
    await device.store.set("order", "first");
    const before = device.store.get("order");
    device.store.set("order", "second");
    if ((await before) !== "first" || (await device.store.get("order")) !== "second")
      throw new Error("Order");
    const start = performance.now();
    // 900 writes in under 50 milliseconds leave about 0.055 for each, so a caller that waits for a
    // setting is hardly held up.
    for (let i = 0; i < 900; i++) await device.store.set(`chart/${i}`, "x".repeat(40));
    const milliseconds = performance.now() - start;
    // The last of the three writes must win, though two are not awaited. It is also the shortest,
    // so a file not cut to its new length would show a tail of the old text, and its accent checks
    // the encoding.
    await device.files.writeText("/documents/demo/a.dat", "old and longer");
    device.files.writeText("/documents/demo/a.dat", "older");
    device.files.writeText("/documents/demo/a.dat", "né");
    await device.files.readText("/documents/demo/a.dat");
    await device.secrets.put("demo", "open sesame");
    await device.secrets.put("gone", "open sesame");
    await device.secrets.remove("gone");
    return milliseconds;
  });
  expect(busy).toBeLessThan(50);
  // The wait for the load starts together with the restart; started afterwards, it could miss the
  // event.
  await Promise.all([page.waitForEvent("load"), page.evaluate(() => device.restart())]);

  // Reads back the last of the 900 settings, one that was never set, a file that was never written
  // and a password that was removed, to tell kept values from absent ones.
  const kept = await page.evaluate(async () => ({
    settings: [
      await device.store.get("order"),
      await device.store.get("chart/899"),
      await device.store.get("other"),
    ],
    file: await device.files.readText("/documents/demo/a.dat"),
    noFile: await device.files.readText("/documents/demo/b.dat").catch(() => "none"),
    exists: [await device.files.exists("/documents/demo"), await device.files.exists("/documents/else")],
    passwords: [await device.secrets.get("demo"), await device.secrets.get("gone")],
  }));
  expect(kept).toEqual({
    settings: ["second", "x".repeat(40), undefined],
    file: "né",
    noFile: "none",
    exists: [true, false],
    passwords: ["open sesame", undefined],
  });

  // Goes around the device layer and collects the raw contents of localStorage and of the
  // IndexedDB stores as text.
  const everything = await page.evaluate(async () => {
    const found: string[] = Object.values(localStorage);
    for (const { name = "" } of await indexedDB.databases()) {
      const open = indexedDB.open(name);
      const all = await new Promise<IDBRequest<unknown[]>>((resolve) => {
        open.onsuccess = () => {
          const request = open.result.transaction("values").objectStore("values").getAll();
          request.onsuccess = () => resolve(request);
        };
      });
      for (const value of all.result) {
        // Records are opened one level deep and byte buffers decoded, so a password stored as
        // plain bytes would be found too. A key shows no fields, hence the separate line for it.
        const parts = typeof value === "object" && value ? Object.values(value) : [value];
        for (const part of parts) {
          const bytes = part instanceof ArrayBuffer || ArrayBuffer.isView(part);
          found.push(bytes ? new TextDecoder().decode(part as ArrayBuffer) : String(part));
        }
        if (value instanceof CryptoKey) found.push(`key that can be taken out: ${value.extractable}`);
      }
    }
    return found.join("\n");
  });
  // Proves that the search does reach the stored values; with nothing found, the last check would
  // pass for no reason.
  expect(everything).toContain("second");
  expect(everything).toContain("key that can be taken out: false");
  expect(everything).not.toContain("sesame");
});

test("a browser that writes no files keeps them all the same, until it writes them", async () => {
  const page = await open();
  const write = (text: string) =>
    page.evaluate((text) => device.files.writeText("/documents/demo/a.dat", text), text);
  const readAnew = async () => {
    await page.reload();
    return page.evaluate(() => device.files.readText("/documents/demo/a.dat"));
  };
  await write("old");
  // Takes away the method that writes files, but only until the next reload. So "newer" is saved
  // without it and read with it back in place, and "newest" is then written normally and must win
  // over the copy kept meanwhile.
  await page.evaluate(() => Object.assign(FileSystemFileHandle.prototype, { createWritable: undefined }));
  await write("newer");
  expect(await readAnew()).toBe("newer");
  await write("newest");
  expect(await readAnew()).toBe("newest");
});

test("what a browser calls a language, and is none, does not reach the app", async () => {
  const page = await open();
  const names = ["C", "en-US@posix", "de", "zh-Hant-TW"];
  // Runs ahead of the page's own scripts on the next load, so the app sees these names from its
  // start. Of the four, "C" is dropped and "en-US@posix" is cut to "en-US".
  await page.addInitScript(
    (languages) => Object.defineProperty(navigator, "languages", { value: languages }),
    names,
  );
  await page.reload();
  const tags = await page.evaluate(() => device.device.locales.map(({ languageTag }) => languageTag));
  expect(tags).toEqual(["en-US", "de", "zh-Hant-TW"]);
});

test("what is saved while the page is being left is there when it comes back", async () => {
  const page = await open();
  await page.evaluate(async () => {
    await device.store.set("first", "");
    // Leaving the page sets off this callback. Its saves follow one another, so finding the last
    // one, left/29, means that the whole row got through.
    device.onAppState(async () => {
      for (let i = 0; i < 30; i++) await device.store.set(`left/${i}`, "saved");
    });
  });
  await page.waitForTimeout(200);
  await page.reload();
  expect(await page.evaluate(() => device.store.get("left/29"))).toBe("saved");
});

test("a hidden page keeps its tick, when its own timers have long been slowed down", async () => {
  // The browser waits five minutes before it slows them down to one a minute.
  const browser = await BareChromium.launch(
    "--enable-features=IntensiveWakeUpThrottling:grace_period_seconds/1",
  );
  onTestFinished(() => browser.close());
  const page = await browser.open(host.address);
  // The app sets the global when it has started, and the next step needs it.
  await expect.poll(() => browser.ask(page, () => typeof device)).toBe("object");
  await browser.ask(page, () => {
    const ticks = { device: 0, page: 0 };
    Object.assign(globalThis, { ticks });
    device.startInterval(250, () => ticks.device++);
    setInterval(() => ticks.page++, 250);
  });
  // A new page in front hides the first one.
  await browser.open("about:blank");
  await new Promise((resolve) => setTimeout(resolve, 6000));
  const ticks = await browser.ask(
    page,
    () => (globalThis as unknown as { ticks: Record<string, number> }).ticks,
  );
  // Six seconds hold 24 ticks of 250 milliseconds. The low count of the page's own timer proves
  // that the browser did slow it down, without which the device's count would say nothing.
  expect(ticks.page).toBeLessThan(10);
  expect(ticks.device).toBeGreaterThan(20);
});

test("a notification shows, is replaced by the next of its id, and goes when cancelled", async () => {
  const page = await open();
  // A new context has no permission yet, so showing must reject.
  const refused = await page.evaluate(() =>
    device.notifications.show({ id: "system", channel: "", title: "", body: "" }).catch(() => "refused"),
  );
  await page.context().grantPermissions(["notifications"]);
  const seen = await page.evaluate(async () => {
    const texts = async () => {
      const worker = await navigator.serviceWorker.ready;
      return (await worker.getNotifications()).map(({ body }) => body);
    };
    await device.notifications.show({ id: "system", channel: "", title: "", body: "one" });
    await device.notifications.show({ id: "system", channel: "", title: "", body: "two" });
    const shown = await texts();
    // Cancelling an id that was never shown must leave the other notification alone.
    await device.notifications.cancel("other");
    const still = await texts();
    await device.notifications.cancel("system");
    return [shown, still, await texts()];
  });
  expect([refused, seen]).toEqual(["refused", [["two"], ["two"], []]]);
});

test("sockets work again after a site has flooded the app's name with cookies", async () => {
  const port = await serve(net.createServer((peer) => peer.on("error", () => {}).end("here")));
  const page = await open();
  // 40 cookies of 3000 characters make some 120,000 characters, which the browser sends along with
  // requests to any host under this domain.
  const flood = { value: "x".repeat(3000), domain: ".quilo.localhost", path: "/" };
  await page.context().addCookies(Array.from({ length: 40 }, (_, i) => ({ name: `c${i}`, ...flood })));
  await connectFromPage(page, port);
  await expect.poll(() => heard(page)).toEqual(["error", "close"]);
  // The failed attempt must lead to the cookies being cleared; only then can the second one get
  // through.
  await expect.poll(() => page.context().cookies()).toHaveLength(0);
  await connectFromPage(page, port);
  await expect.poll(() => heard(page)).toContain("here");
});

test("a web view never loads the page on show again, unless it has failed", async () => {
  const asked: (string | undefined)[] = [];
  const port = await serve(
    http.createServer((request, answer) => {
      // The push returns the new length, so just the first request is cut off without an answer.
      if (asked.push(request.url) === 1) answer.destroy();
      else answer.setHeader("content-type", "text/html").end("A page");
    }),
  );
  const web = { domains: [], routes: { "site.test": `http://127.0.0.1:${port}` } };
  const own = await startHost({ files, broker: { ...broker, web }, port: 0 });
  onTestFinished(own.close);
  const page = await open(own.address);
  const failures = await page.evaluate(async () => {
    const failures: string[] = [];
    let loaded = () => {};
    const View = await device.loadWebView();
    const view = new View(
      document.body,
      { name: "account", label: "Site", userAgentSuffix: "" },
      {
        onFilter: () => true,
        // Called when loading ends, after a failure as well, and settles the load that is waiting.
        onState: ({ loading }) => loading || loaded(),
        onError: (failure) => failures.push(failure.page),
      },
    );
    const load = (path: string) =>
      new Promise<void>((resolve) => {
        loaded = resolve;
        view.load(`https://site.test${path}`);
      });
    await load("/a?token=1");
    await load("/a?token=1");
    // This address is already on show, so no loading may start and the promise may never settle;
    // the timer ends the wait. In all, /a is asked for twice, once failing and once shown, and /b
    // once. The failure names the page without its query.
    await Promise.race([load("/a?token=1"), new Promise((resolve) => setTimeout(resolve, 300))]);
    await load("/b");
    return failures;
  });
  expect([asked, failures]).toEqual([["/a?token=1", "/a?token=1", "/b"], ["site.test/a"]]);
});

test("another site's page gets neither the app, nor a GET, nor a socket", async () => {
  const asked: (string | undefined)[] = [];
  const port = await serve(
    http.createServer((request, answer) => {
      asked.push(request.url);
      answer.setHeader("content-type", "text/html").end("<title>Elsewhere</title>");
    }),
  );
  // A script that really is in the build, so a refusal cannot come from a wrong path.
  const code = [...files.keys()].find((path) => path.endsWith(".js")) ?? "";
  const addresses = [host.address, new URL(code, host.address).href];
  // The second lies beneath the app's own name, so browsers count it as the same site.
  for (const site of [`http://127.0.0.1:${port}`, `http://web.quilo.localhost:${port}`]) {
    const page = await open(`${site}/`);
    const got = await page.evaluate(async ([app, code]) => {
      const outcome = (start: (done: () => void, failed: () => void) => void) =>
        new Promise((resolve) =>
          start(
            () => resolve("reached"),
            () => resolve("refused"),
          ),
        );
      // In this mode the page cannot read the answer, so the outcome is judged at the other
      // server: it must never see the path that the host was asked to fetch.
      await fetch(`${app}http?address=${location.origin}/through-the-host`, { mode: "no-cors" });
      return Promise.all([
        outcome((onopen, onerror) => {
          Object.assign(new WebSocket(`${app.replace("http", "ws")}relay`), { onopen, onerror });
        }),
        outcome((onload, onerror) => {
          // Browsers load scripts across sites without asking, so the refusal has to come from the
          // host.
          const script = Object.assign(document.createElement("script"), { onload, onerror });
          script.src = code;
          document.body.append(script);
        }),
      ]);
    }, addresses);
    expect(got).toEqual(["refused", "refused"]);
  }
  expect(asked).not.toContain("/through-the-host");
});
