import { lookup } from "node:dns";
import * as http from "node:http";
import * as https from "node:https";
import { BlockList, isIP, type LookupFunction } from "node:net";
import os from "node:os";
import { pipeline, Readable } from "node:stream";
import { createBrotliDecompress, createUnzip } from "node:zlib";
import type { Routes } from "#/platform/resources";

/** A site that says nothing for so long is given up. */
const SILENCE_MS = 60_000;

const LOCAL_V4 =
  "0.0.0.0/8 10.0.0.0/8 100.64.0.0/10 127.0.0.0/8 169.254.0.0/16 172.16.0.0/12 192.168.0.0/16 224.0.0.0/3";
const LOCAL_V6 = "::/96 ::ffff:0:0:0/96 64:ff9b:1::/48 2001::/32 fc00::/7 fe80::/9 ff00::/8";

function listOf(subnets: readonly string[]): BlockList {
  const list = new BlockList();
  for (const [address, length] of subnets.map((subnet) => subnet.split("/"))) {
    const bits = Number(length);
    if (isIP(address) === 6) {
      list.addSubnet(address, bits, "ipv6");
      continue;
    }
    // This covers ::ffff:a.b.c.d too; the other two are the forms of NAT64 and 6to4.
    list.addSubnet(address, bits, "ipv4");
    list.addSubnet(`64:ff9b::${address}`, 96 + bits, "ipv6");
    const [a, b, c, d] = address.split(".").map(Number);
    list.addSubnet(`2002:${(a * 256 + b).toString(16)}:${(c * 256 + d).toString(16)}::`, 16 + bits, "ipv6");
  }
  return list;
}

const local = listOf(`${LOCAL_V4} ${LOCAL_V6}`.split(" "));

/** A public address of this machine's is local too, and can change at any time. */
const own = () =>
  listOf(
    Object.values(os.networkInterfaces()).flatMap((all = []) =>
      all.map(({ address, family }) => `${address}/${family === "IPv6" ? 128 : 32}`),
    ),
  );

export function isLocalAddress(address: string): boolean {
  const family = isIP(address) === 6 ? "ipv6" : "ipv4";
  return local.check(address, family) || own().check(address, family);
}

const refusal = () => new Error("Addresses of this machine and its network are refused");

/** The connection's own lookup: a name that was checked beforehand could give another address the second time. */
const lookUpOutside: LookupFunction = (name, options, done) =>
  lookup(name, { ...options, all: true }, (fault, found) => {
    if (fault || found.some(({ address }) => isLocalAddress(address))) done(fault ?? refusal(), []);
    else if (options.all) done(null, found);
    else done(null, found[0].address, found[0].family);
  });

export interface Outgoing {
  readonly method?: string;
  readonly headers: http.OutgoingHttpHeaders;
  readonly body?: Buffer | Readable;
  readonly signal: AbortSignal;
}

/** By the browser and by the host: a site may have done what it was asked, though its answer got lost. */
export const isSafeToRepeat = (method = "GET"): boolean => /^(GET|HEAD|OPTIONS)$/.test(method);

/** The one way by which pages, downloads and the app's GETs leave the host. */
export class Outside {
  private readonly plain = new http.Agent({ keepAlive: true, timeout: SILENCE_MS });
  private readonly secure = new https.Agent({ keepAlive: true, timeout: SILENCE_MS });

  constructor(private readonly routes: Routes = {}) {}

  /** Follows no redirect. After status 101 the answer's `socket` is the caller's. */
  async request(url: URL, outgoing: Outgoing): Promise<http.IncomingMessage> {
    const { method = "GET", headers, body, signal } = outgoing;
    const route = this.routeOf(url.hostname);
    const { protocol, hostname, port } = route ?? url;
    const host = hostname.replace(/^\[|\]$/g, "");
    if (!/^https?:$/.test(url.protocol)) throw new Error("Neither http nor https");
    if (!route && isIP(host) && isLocalAddress(host)) throw refusal();

    const kept = protocol === "https:" ? this.secure : this.plain;
    const request = (protocol === "https:" ? https : http).request({
      host,
      port,
      method,
      path: url.pathname + url.search,
      headers: { ...headers, host: url.host },
      lookup: route ? undefined : lookUpOutside,
      // On a kept connection it can be lost unread, as the site closes it.
      agent: !route && isSafeToRepeat(method) && kept,
      timeout: SILENCE_MS,
      maxHeaderSize: 1 << 17,
      signal,
    });
    return new Promise((resolve, reject) => {
      let answered = false;
      request.on("timeout", () => request.destroy(new Error("The site does not answer")));
      request.on("response", (answer) => {
        answered = true;
        resolve(answer);
      });
      request.on("upgrade", (answer, socket, head) => {
        socket.on("error", () => socket.destroy()).setTimeout(0);
        socket.unshift(head);
        if (headers.upgrade) resolve(answer);
        else socket.destroy();
      });
      request.on("error", (fault: NodeJS.ErrnoException) => {
        // A site may close a connection that was kept open just as it is used again.
        const stale = !answered && request.reusedSocket && fault.code === "ECONNRESET";
        if (stale) resolve(this.request(url, outgoing));
        else reject(fault);
      });
      request.on("close", () => reject(new Error("The site gave no answer")));
      if (body instanceof Readable) body.pipe(request);
      else request.end(body);
    });
  }

  close(): void {
    this.plain.destroy();
    this.secure.destroy();
  }

  /** The name's own route, else that of the nearest name above it. */
  private routeOf(name: string): URL | undefined {
    const above = name.split(".").map((_, at, labels) => `*.${labels.slice(at + 1).join(".")}`);
    const key = [name, ...above].find((one) => Object.hasOwn(this.routes, one));
    return key ? new URL(this.routes[key]) : undefined;
  }
}

export const redirectOf = ({ statusCode = 0, headers }: http.IncomingMessage): string | undefined =>
  [301, 302, 303, 307, 308].includes(statusCode) ? headers.location : undefined;

/** Aborted when the browser no longer waits. */
export function whileAwaited(response: http.ServerResponse): AbortSignal {
  const left = new AbortController();
  response.on("close", () => response.writableFinished || left.abort());
  if (response.destroyed) left.abort();
  return left.signal;
}

/** An answer's body. The limit counts what comes out: a small packed one can unpack without end. */
export async function* unpacked(answer: http.IncomingMessage, longest: number): AsyncGenerator<Buffer> {
  const encoding = answer.headers["content-encoding"] ?? "";
  const unpack = /br/i.test(encoding)
    ? createBrotliDecompress({ chunkSize: 1 << 18 })
    : /gzip|deflate/i.test(encoding) && createUnzip({ chunkSize: 1 << 18 });
  let length = 0;
  // A fault of the pipeline reaches the loop through its last stream.
  for await (const part of unpack ? pipeline(answer, unpack, () => {}) : answer) {
    length += part.length;
    if (length > longest) throw new Error("The answer is too long");
    yield part;
  }
}
