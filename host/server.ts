import * as http from "node:http";
import { type AddressInfo, setDefaultAutoSelectFamilyAttemptTimeout } from "node:net";
import { join } from "node:path";
import type { Duplex } from "node:stream";
import { WebSocketServer } from "ws";
import type { BrokerFile } from "#/platform/resources";
import { DOWNLOAD, fetchForApp, TEXT } from "./fetches";
import { type AppFiles, pageWithBroker } from "./files";
import { NewestLines, watchLine } from "./lines";
import { Outside } from "./outside";
import { refuse, refuseSocket, refuseUnreadable } from "./refusals";
import { relay } from "./relay";
import { Browsers } from "./webview/Browsers";
import { WebRelay } from "./webview/WebRelay";

/** For each address of a name. In Node's own 250 ms no broker or site that is far away would ever answer. */
setDefaultAutoSelectFamilyAttemptTimeout(2500);

interface HostOptions {
  readonly files: AppFiles;
  readonly broker: BrokerFile;
  /** A loopback address. */
  readonly host?: string;
  /** 0 takes any free port. */
  readonly port: number;
  /** Where the web pages' lasting cookies are kept; without it they end with the host. */
  readonly dataDir?: string;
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
export async function startHost(options: HostOptions): Promise<Host> {
  const { files, broker, host = "127.0.0.1", dataDir } = options;
  const server = http.createServer();
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject);
    server.listen(options.port, host, resolve);
  });
  const { port } = server.address() as AddressInfo;

  const origin = new URL(addressAt(port));
  const plainOrigin = new URL(`http://localhost:${port}`);
  const pages = new Map(files);
  pages.set("/", pageWithBroker(files, broker));
  pages.delete("/index.html");
  // On a slow line prices take a third of the time, and a broker's instruments an eighth: small messages are alike.
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 1 << 20, perMessageDeflate: true });
  const outside = new Outside(broker.web?.routes);
  const browsers = new Browsers(origin.host, dataDir && join(dataDir, `cookies-${broker.package_id}`));
  const web = new WebRelay(origin.host, files, outside, browsers);
  const newestLines = new NewestLines();
  const upgraded = new Set<Duplex>();

  server.on("clientError", refuseUnreadable);

  sockets.on("headers", (headers, { url }) => {
    headers.push(`Set-Cookie: ${browsers.cookieFor(split(url)[1].get("browser") ?? "")}`);
  });

  server.on("request", (request, response) => {
    if (web.serves(request.headers.host)) return web.answer(request, response);
    for (const [name, value] of Object.entries(securityHeaders(origin))) response.setHeader(name, value);

    if (request.headers.host === plainOrigin.host) {
      return response.writeHead(302, { location: origin.href }).end();
    }
    if (request.headers.host !== origin.host) return refuse(response, 403, `Quilo is at ${origin.href}`);
    if (request.method !== "GET") return refuse(response, 405, "Only GET is answered here");

    const [path, query] = split(request.url);
    const file = pages.get(path);
    const site = request.headers["sec-fetch-site"];
    const opensPage = site === "none" && file?.type.startsWith("text/html");
    if (site !== "same-origin" && !opensPage) {
      return refuse(response, 403, `Open ${origin.href} from the address bar: no other site may lead here`);
    }
    if (path === "/webview") {
      return response.writeHead(204, { "set-cookie": browsers.cookieFor(query.get("browser") ?? "") }).end();
    }
    const address = query.get("address") ?? "";
    const agent = request.headers["user-agent"] ?? "";
    if (path === "/http") return fetchForApp(outside, address, agent, TEXT, response);
    if (path === "/download") {
      const download = { ...DOWNLOAD, cookies: browsers.of(request)?.cookies };
      return fetchForApp(outside, address, agent + web.userAgentSuffix, download, response);
    }
    if (!file) return refuse(response, 404, "No such file");
    response.writeHead(200, { "content-type": file.type, "cache-control": file.caching }).end(file.body);
  });

  server.on("upgrade", (request: http.IncomingMessage, socket: Duplex, head: Buffer) => {
    const { host, origin: asking } = request.headers;
    upgraded.add(socket.on("close", () => upgraded.delete(socket)));
    if (web.serves(host)) return web.upgrade(request, socket, head);
    const [path, query] = split(request.url);
    const isLine = (path === "/relay" || path === "/webview") && query.get("browser");
    if (host !== origin.host || asking !== origin.origin || !isLine) {
      return refuseSocket(socket, "403 Forbidden");
    }
    sockets.handleUpgrade(request, socket, head, (line) => {
      watchLine(line);
      if (!newestLines.admit(line, `${path} ${query.get("name")}`, query)) return;
      if (path === "/relay") relay(line);
      else web.attach(line, query);
    });
  });

  return {
    address: origin.href,
    async close() {
      for (const socket of upgraded) socket.destroy();
      server.closeAllConnections();
      outside.close();
      await Promise.all([new Promise((resolve) => server.close(resolve)), browsers.close()]);
    },
  };
}

function split(address = "/"): [path: string, query: URLSearchParams] {
  const [path, query] = address.split("?", 2);
  return [path, new URLSearchParams(query)];
}

function securityHeaders(origin: URL): Record<string, string> {
  return {
    "origin-agent-cluster": "?1",
    "content-security-policy": [
      "default-src 'self'",
      `connect-src 'self' ws://${origin.host}`,
      "img-src 'self' data: blob:",
      "style-src 'self' 'unsafe-inline'",
      `frame-src http://*.account.${origin.host} http://*.browser.${origin.host}`,
      "frame-ancestors 'none'",
      "base-uri 'none'",
    ].join("; "),
    "x-content-type-options": "nosniff",
    "referrer-policy": "no-referrer",
  };
}
