import type { ServerResponse } from "node:http";
import { type Duplex, finished } from "node:stream";

const LINGER_MS = 1000;

/** A relayed page can frame any answer at its own name, and would send through one that had no policy. */
export const INERT_POLICY = "default-src 'none'";

/** A page that is asked for again. */
export const TRY_AGAIN = '<meta http-equiv="refresh" content="1">';

export function refuse(response: ServerResponse, status: number, reason: string): void {
  response.writeHead(status, { "content-type": "text/plain" }).end(`${reason}\n`);
}

/** The browser leaves the page on show as it is, provided that its upload is through. */
export function stay(response: ServerResponse): void {
  finished(response.req.unpipe().resume(), () =>
    response.writeHead(204, { "cache-control": "no-store" }).end(),
  );
}

/** For a request that has no response object. */
export function refuseSocket(socket: Duplex, status: string, headers: string[] = [], body = ""): void {
  socket.on("error", () => socket.destroy());
  const head = [`HTTP/1.1 ${status}`, "Connection: close", `Content-Length: ${body.length}`, ...headers];
  socket.end(`${head.join("\r\n")}\r\n\r\n${body}`);
  // Cut while it is still sending, the other side would miss the answer; but it may keep its end open for ever.
  socket.resume();
  setTimeout(() => socket.destroy(), LINGER_MS).unref();
}

/** A relayed page can flood the name that it shares with the app with cookies, until no request gets through. */
export function refuseUnreadable(fault: NodeJS.ErrnoException, socket: Duplex): void {
  if (socket.writableEnded) return;
  if (fault.code !== "HPE_HEADER_OVERFLOW") return void socket.destroy();
  const headers = [
    'Clear-Site-Data: "cookies"',
    "Origin-Agent-Cluster: ?1",
    `Content-Security-Policy: ${INERT_POLICY}`,
    "Content-Type: text/html",
  ];
  refuseSocket(socket, "431 Request Header Fields Too Large", headers, TRY_AGAIN);
}
