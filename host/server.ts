import * as http from "node:http";
import type { AddressInfo } from "node:net";
import type { Duplex } from "node:stream";
import { WebSocketServer } from "ws";
import type { BrokerFile } from "#/platform/resources";
import { type AppFiles, pageWithBroker } from "./files";
import { fetchForPage } from "./outside";
import { relay } from "./relay";

export interface HostOptions {
  readonly files: AppFiles;
  readonly broker: BrokerFile;
  /** A loopback address. */
  readonly host?: string;
  /** 0 takes any free port. */
  readonly port: number;
}

export interface Host {
  /** Where to open the app. */
  readonly address: string;
  close(): Promise<void>;
}

/** A name of its own, so that other sites can be shown beneath it and still count as sites of their own. */
export const addressAt = (port: number): string => new URL(`http://quilo.localhost:${port}`).href;

/**
 * The host opens any connection for whoever may talk to it, so it talks to nobody but the page that it served:
 * the browser says in `Host`, `Origin` and `Sec-Fetch-Site` who is asking, and no page can forge these.
 */
export async function startHost({ files, broker, host = "127.0.0.1", port }: HostOptions): Promise<Host> {
  const server = http.createServer();
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, host, resolve);
  });
  port = (server.address() as AddressInfo).port;

  const origin = new URL(addressAt(port));
  const plainOrigin = new URL(`http://localhost:${port}`);
  const pages = new Map(files);
  pages.set("/", pageWithBroker(files, broker));
  pages.delete("/index.html");
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1 << 20 });

  server.on("request", (request, response) => {
    for (const [name, value] of Object.entries(securityHeaders(origin))) response.setHeader(name, value);
    const refuse = (status: number, reason: string) =>
      response.writeHead(status, { "content-type": "text/plain" }).end(`${reason}\n`);

    if (request.headers.host === plainOrigin.host) {
      return response.writeHead(302, { location: origin.href }).end();
    }
    if (request.headers.host !== origin.host) return refuse(403, `Quilo is at ${origin.href}`);
    if (request.method !== "GET") return refuse(405, "Only GET is answered here");

    const [path, query] = (request.url ?? "/").split("?", 2);
    const file = pages.get(path);
    const site = request.headers["sec-fetch-site"];
    const opensPage = site === "none" && file?.type.startsWith("text/html");
    if (site !== "same-origin" && !opensPage) {
      return refuse(403, `Open ${origin.href} from the address bar: no other site may lead here`);
    }
    if (path === "/http") return fetchForPage(new URLSearchParams(query).get("address") ?? "", response);
    if (!file) return refuse(404, "No such file");
    response.writeHead(200, { "content-type": file.type, "cache-control": file.caching }).end(file.body);
  });

  server.on("upgrade", (request: http.IncomingMessage, socket: Duplex, head: Buffer) => {
    const { host, origin: asking } = request.headers;
    if (host !== origin.host || asking !== origin.origin || request.url !== "/relay") {
      socket.on("error", () => socket.destroy());
      // Whoever asks may keep its own end open for ever.
      socket.end("HTTP/1.1 403 Forbidden\r\nConnection: close\r\nContent-Length: 0\r\n\r\n", () =>
        socket.destroy(),
      );
      return;
    }
    sockets.handleUpgrade(request, socket, head, relay);
  });

  return {
    address: origin.href,
    close() {
      for (const page of sockets.clients) page.terminate();
      server.closeAllConnections();
      return new Promise((resolve) => server.close(() => resolve()));
    },
  };
}

function securityHeaders(origin: URL): Record<string, string> {
  return {
    "origin-agent-cluster": "?1",
    "content-security-policy": [
      "default-src 'self'",
      `connect-src 'self' ws://${origin.host}`,
      "img-src 'self' data: blob:",
      "style-src 'self' 'unsafe-inline'",
      "frame-ancestors 'none'",
      "base-uri 'none'",
    ].join("; "),
    "x-content-type-options": "nosniff",
    "referrer-policy": "no-referrer",
  };
}
