/*
 * Starts a real host on a free port for each test and talks to it as a browser would: by plain
 * requests with chosen headers, and by WebSocket lines that play the page. Small TCP servers in
 * the same process stand for the brokers' side. `openPage` turns whatever the host says into short
 * strings in `heard`, and since all of it comes in its own time, the tests poll that list, or what
 * a server got, until it is as expected.
 */
import { randomBytes, randomUUID } from "node:crypto";
import * as net from "node:net";
import os from "node:os";
import { afterEach, beforeEach, describe, expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { pack, type ToHost, type ToPage, unpack } from "#/platform/relayMessages";
import type { AppFiles } from "./files";
import { type Host, startHost } from "./server";
import { askHost, serve } from "./testing";

const file = (type: string, text: string) => ({ type, body: Buffer.from(text), caching: "no-cache" });
const files: AppFiles = new Map([
  ["/index.html", file("text/html", "<head></head>the app")],
  ["/app.js", file("text/javascript", "code")],
]);
/**
 * Written into the page as it is, this name would close the script element that holds the JSON.
 */
const broker = { package_id: "quilo.test", company_name: "</script><script>alert(1)</script>" };

let host: Host;
/**
 * With the port, as the `Host` header has it.
 */
let name: string;
let port: number;
beforeEach(async () => {
  // Port 0 takes any free one, so the real one has to be read from the address afterwards.
  host = await startHost({ files, broker, port: 0 });
  name = new URL(host.address).host;
  port = Number(new URL(host.address).port);
});
// Tests may leave their lines open, for closing the host destroys every upgraded socket.
afterEach(() => host.close());

const ask = (path: string, headers: Record<string, string>) => askHost(port, path, headers);

describe("who is answered", () => {
  test.each([
    ["the address bar", "/", {}, "none", 200],
    ["the page's own parts", "/app.js", {}, "same-origin", 200],
    ["a link on another site", "/", {}, "cross-site", 403],
    ["a site beneath the same name", "/", {}, "same-site", 403],
    ["a script tag on another site", "/app.js", {}, "cross-site", 403],
    ["what is no browser", "/", {}, undefined, 403],
    ["the relay of GETs from the address bar", "/http?address=http://127.0.0.1/", {}, "none", 403],
    ["another name for this machine", "/", { host: "127.0.0.1:4400" }, "none", 403],
    ["a site that points its name here", "/", { host: "rebound.example" }, "same-origin", 403],
    ["a name beneath the app's", "/", { host: "broker.quilo.localhost" }, "same-origin", 403],
    ["a path that is none", "//[", {}, "same-origin", 404],
  ])("%s", async (_, path, headers, site, status) => {
    // For `undefined` the header is left out altogether, which differs from sending "none".
    const from: Record<string, string> = site ? { "sec-fetch-site": site } : {};
    // A row's own `host` comes after `name` and so replaces it.
    const answer = await ask(path, { host: name, ...headers, ...from });
    expect(answer.status).toBe(status);
    // Refusals must carry it as well as pages do.
    expect(answer.headers["origin-agent-cluster"]).toBe("?1");
  });

  test("plain localhost leads to the app's own name", async () => {
    const answer = await ask("/", { host: `localhost:${port}`, "sec-fetch-site": "none" });
    expect([answer.status, answer.headers.location]).toEqual([302, host.address]);
  });

  test("the page carries the broker's file, which cannot break out of its place", async () => {
    const { text } = await ask("/", { host: name, "sec-fetch-site": "none" });
    // The match stops at the first closing tag. Were the company name not escaped, the JSON would
    // be cut in the middle of it and `JSON.parse` would throw.
    const json = /<script type="application\/json" id="broker">(.*?)<\/script>/.exec(text)?.[1];
    expect(JSON.parse(json ?? "")).toEqual(broker);
  });

  test.each([
    ["another site", "http://evil.example", undefined],
    ["plain localhost", "http://localhost:4400", undefined],
    ["no page at all", undefined, undefined],
    ["the right page by another name", "", "localhost"],
  ])("sockets are refused to %s", async (_, origin, hostName) => {
    // The table is built before any host has started, so "" stands for the right origin, which is
    // known only now.
    const asking = origin === "" ? `http://${name}` : origin;
    const socket = new WebSocket(`ws://127.0.0.1:${port}/relay`, {
      origin: asking,
      headers: { host: hostName ?? name },
    });
    // A handshake answered with anything but 101 comes as an error, whose message holds the
    // status.
    const fault = await new Promise<Error>((resolve) => socket.on("error", resolve));
    expect(fault.message).toContain("403");
  });
});

/** A page's line, with everything that the host said, as "event number text". */
async function openPage(query = `browser=${randomUUID()}`, perMessageDeflate = true) {
  // Made here and not by the WebSocket, so that `carried` can count the bytes on the wire,
  // compressed and with their frames.
  const socket = net.connect(port, "127.0.0.1");
  const line = new WebSocket(`ws://127.0.0.1:${port}/relay?${query}`, {
    origin: `http://${name}`,
    headers: { host: name },
    createConnection: () => socket,
    perMessageDeflate,
  });
  const heard: string[] = [];
  let received = 0;
  line.on("message", (message: Buffer) => {
    // An empty message answers a sign of life and has no note to unpack.
    if (message.length === 0) return heard.push("answer");
    const { note, bytes } = unpack<ToPage>(message);
    received += bytes.length;
    // Twenty bytes are enough to tell messages apart. Without bytes the trailing space is trimmed:
    // "connect 1".
    heard.push(`${note.on} ${note.id} ${Buffer.from(bytes.subarray(0, 20))}`.trim());
  });
  await new Promise((resolve) => line.on("open", resolve));
  return {
    line,
    heard,
    received: () => received,
    /** What the line itself has carried. */
    carried: () => socket.bytesRead,
    tell: (note: ToHost, text = "") => line.send(pack(note, Buffer.from(text))),
    connect: (id: number, to: number, at = "127.0.0.1") =>
      line.send(pack({ do: "connect", id, host: at, port: to, idleMilliseconds: 0 })),
  };
}

describe("the relay", () => {
  test("keeps the sockets of a page apart and reports each close once", async () => {
    const echo = await serve(
      net.createServer((peer) => peer.on("data", (bytes) => peer.write(bytes)).on("error", () => {})),
    );
    const page = await openPage();
    page.connect(1, echo);
    page.connect(2, echo);
    page.tell({ do: "write", id: 1 }, "one");
    page.tell({ do: "write", id: 2 }, "two");
    // Sorted, because the two connections may be made in either order.
    await expect
      .poll(() => page.heard.toSorted())
      .toEqual(["connect 1", "connect 2", "data 1 one", "data 2 two"]);
    page.tell({ do: "destroy", id: 1 });
    // By now the socket may be closing or gone. Neither this nor the late write may bring a second
    // "close 1" or any error.
    page.tell({ do: "destroy", id: 1 });
    page.tell({ do: "write", id: 1 }, "late");
    page.tell({ do: "write", id: 2 }, "still here");
    await expect.poll(() => page.heard.slice(4).toSorted()).toEqual(["close 1", "data 2 still here"]);
  });

  test.each([
    ["no host", "", 4410],
    ["port 0", "127.0.0.1", 0],
    ["port 65536", "127.0.0.1", 65536],
    ["a port that was no number", "127.0.0.1", Number.NaN],
  ])("refuses %s", async (_, at, to) => {
    const page = await openPage();
    page.connect(7, to, at);
    await expect.poll(() => page.heard).toEqual(["error 7", "close 7"]);
  });

  test("survives what is no message", async () => {
    const page = await openPage();
    // An exact list is expected below, so junk must bring no answer, and the line must still work
    // after it.
    for (const junk of ["x", "\x00\x05{}", "\x00\x02{}", "\x00\x04null"]) page.line.send(Buffer.from(junk));
    page.connect(1, 0);
    await expect.poll(() => page.heard).toEqual(["error 1", "close 1"]);
  });

  test("a page that goes away takes its sockets with it", async () => {
    // The servers' ends of the connections that are still open.
    const peers = new Set<net.Socket>();
    const server = net.createServer((peer) => {
      peers.add(peer);
      peer.on("error", () => {}).on("close", () => peers.delete(peer));
    });
    const to = await serve(server);
    const page = await openPage();
    page.connect(1, to);
    page.connect(2, to);
    // A second socket under the same number would hide the first.
    page.connect(2, to);
    // The second "connect 2" gets an error without a close, since the first socket keeps the
    // number and stays open.
    await expect.poll(() => page.heard.toSorted()).toEqual(["connect 1", "connect 2", "error 2"]);
    await expect.poll(() => peers.size).toBe(2);
    page.line.terminate();
    await expect.poll(() => peers.size).toBe(0);
  });

  describe("a line that is lost", () => {
    async function openServer() {
      const arrived: string[] = [];
      // An "error" here means that the connection was cut, not ended in the usual way.
      const server = net.createServer((peer) =>
        peer.on("data", (bytes) => arrived.push(`${bytes}`)).on("error", () => arrived.push("cut")),
      );
      return { arrived, to: await serve(server) };
    }

    test("ends when its page opens another, and no other page's line does", async () => {
      const { arrived, to } = await openServer();
      const [old, other] = [await openPage("browser=a&line=1"), await openPage("browser=b&line=1")];
      for (const page of [old, other]) page.connect(2, to);
      await expect.poll(() => [old.heard, other.heard]).toEqual([["connect 2"], ["connect 2"]]);
      const next = await openPage("browser=a&line=3");
      old.tell({ do: "write", id: 2 }, "a late order");
      await expect.poll(() => arrived).toEqual(["cut"]);
      // The page had given this one up before it stood.
      const late = await openPage("browser=a&line=2");
      await expect.poll(() => late.line.readyState).toBe(WebSocket.CLOSED);
      next.connect(4, to);
      await expect.poll(() => next.heard).toEqual(["connect 4"]);
      other.tell({ do: "write", id: 2 }, "an order");
      await expect.poll(() => arrived).toEqual(["cut", "an order"]);
    });

    test("carries nothing more once its page has long given no sign of life, whatever the clock says", async () => {
      // Only the date is faked: the host's check each second and the polling here need real
      // timers.
      vi.useFakeTimers({ toFake: ["Date"] });
      // The host runs in this process, so it reads this uptime too.
      const uptime = vi.spyOn(os, "uptime").mockReturnValue(1000);
      onTestFinished(() => {
        vi.useRealTimers();
        uptime.mockRestore();
      });
      const { arrived, to } = await openServer();
      const page = await openPage();
      page.connect(1, to);
      // The silence is counted from the first sign, here at 1000. Before it no line is ever too
      // silent.
      page.line.send("");
      await expect.poll(() => page.heard.toSorted()).toEqual(["answer", "connect 1"]);
      vi.setSystemTime(Date.now() + 3600_000);
      // 14 seconds of silence are allowed and 16 are not, so the test holds only while the host's
      // limit is at least 14 and below 16.
      uptime.mockReturnValue(1014);
      page.tell({ do: "write", id: 1 }, "an order");
      await expect.poll(() => arrived).toEqual(["an order"]);
      uptime.mockReturnValue(1016);
      // The watch listens before the relay does: it ends the line on this very message if its
      // timer has not yet done so, and the relay then finds the line no longer open.
      page.tell({ do: "write", id: 1 }, "a late order");
      await expect.poll(() => arrived).toEqual(["an order", "cut"]);
    });
  });

  test("a page gone wild gets five hundred sockets and no more", async () => {
    const to = await serve(net.createServer((peer) => peer.on("error", () => {})));
    const page = await openPage();
    for (let id = 1; id <= 600; id++) page.connect(id, to);
    const count = (event: string) => page.heard.filter((one) => one.startsWith(event)).length;
    // Each of the 100 beyond the limit gets both an error and a close.
    await expect
      .poll(() => [count("connect"), count("error"), count("close")], { timeout: 10_000 })
      .toEqual([500, 100, 100]);
    page.tell({ do: "destroy", id: 1 });
    // The place is free only once the socket has closed, so the next connect must wait for this.
    await expect.poll(() => page.heard.at(-1)).toBe("close 1");
    page.connect(601, to);
    await expect.poll(() => page.heard.at(-1)).toBe("connect 601");
  });

  test("a fast market comes in few messages, the last of them before the close", async () => {
    const quotes = Array.from({ length: 150 }, (_, i) => `${i};`);
    // Without `noDelay` the system could join the small writes itself, and the test would say
    // nothing of the host's gathering.
    const to = await serve(
      net.createServer({ noDelay: true }, async (peer) => {
        for (const quote of quotes) {
          peer.write(quote);
          await new Promise((resolve) => setTimeout(resolve, 1));
        }
        peer.end();
      }),
    );
    const page = await openPage();
    page.connect(1, to);
    await expect.poll(() => page.heard.at(-1)).toBe("close 1");
    // 490 bytes: 10 quotes of two, 90 of three and 50 of four.
    expect(page.received()).toBe(quotes.join("").length);
    expect(page.heard[1]).toMatch(/^data 1 0;/);
    // Fewer than 30 for 150 quotes, with "connect" and "close" among them.
    expect(page.heard.length).toBeLessThan(quotes.length / 5);
  });

  test("prices, which are much alike, cost a slow line little", async () => {
    const to = await serve(
      net.createServer((peer) => {
        peer.on("error", () => {}).on("data", () => peer.write(`EURUSD 1.0862${randomBytes(1)[0]}`));
      }),
    );
    const page = await openPage();
    page.connect(1, to);
    await expect.poll(() => page.heard).toEqual(["connect 1"]);
    // Leaves out the handshake and the "connect" message.
    const before = page.carried();
    for (let quotes = 1; quotes <= 20; quotes++) {
      page.tell({ do: "write", id: 1 }, "next");
      // Waiting for each quote keeps them in messages of their own; gathered into one they would
      // be cheap anyway.
      await expect.poll(() => page.heard.length).toBe(quotes + 1);
    }
    // The left side includes frames and notes, the right side only the quotes, so compression has
    // to make up for more than the overhead.
    expect(page.carried() - before).toBeLessThan(page.received());
  });

  test("much at once comes in small messages, so that a slow line is never silent for long", async () => {
    const to = await serve(net.createServer((peer) => peer.end(Buffer.alloc(300_000))));
    const page = await openPage();
    const sizes: number[] = [];
    page.line.on("message", (message: Buffer) => sizes.push(message.length));
    page.connect(1, to);
    await expect.poll(() => page.heard.at(-1)).toBe("close 1");
    expect(page.received()).toBe(300_000);
    // Counted with the note, so the 300,000 bytes take at least 61 messages.
    expect(Math.max(...sizes)).toBeLessThan(5000);
  });

  test("a slow page makes its server wait, and misses nothing", async () => {
    const all = 200 << 20;
    let sent = 0;
    const to = await serve(
      net.createServer(async (peer) => {
        peer.on("error", () => {});
        const part = Buffer.alloc(1 << 16);
        while (sent < all && !peer.destroyed) {
          sent += part.length;
          // `write` gives false when its buffer is full. From then on `sent` stands still until
          // the host reads again.
          if (!peer.write(part)) await new Promise((resolve) => peer.once("drain", resolve));
        }
      }),
    );
    // Uncompressed, since these zeros would shrink to almost nothing and never fill the line.
    const page = await openPage(undefined, false);
    page.line.pause();
    page.connect(1, to);
    // Two unequal values to start with. The server counts as waiting once two readings, 200 ms
    // apart, are the same.
    const seen = [-1, 0];
    await expect
      .poll(() => seen.push(sent) && sent > 0 && seen.at(-2) === sent, { interval: 200, timeout: 10_000 })
      .toBe(true);
    // A quarter is 50 MiB, which leaves room for what the host and the system buffer on the way.
    expect(sent).toBeLessThan(all / 4);
    page.line.resume();
    // 200 MiB are exactly 3200 parts of 64 KiB, so the total is met to the byte.
    await expect.poll(page.received, { timeout: 15_000 }).toBe(all);
  });
});
