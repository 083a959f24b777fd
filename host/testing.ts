import { once } from "node:events";
import * as http from "node:http";
import type { AddressInfo, Server } from "node:net";
import { text } from "node:stream/consumers";
import { onTestFinished } from "vitest";

/** Listens on a free port until the test ends. */
export async function serve(server: Server): Promise<number> {
  await once(server.listen(0, "127.0.0.1"), "listening");
  onTestFinished(() => void server.close());
  return (server.address() as AddressInfo).port;
}

/** Node does not resolve the host's names, so they go in `headers.host`. Rejects when the answer breaks off. */
export async function askHost(
  port: number,
  path: string,
  headers: http.OutgoingHttpHeaders,
  body?: string,
): Promise<{ status?: number; headers: http.IncomingHttpHeaders; text: string }> {
  const method = body === undefined ? "GET" : "POST";
  const request = http.request({ host: "127.0.0.1", port, path, headers, method, agent: false }).end(body);
  const [answer] = (await once(request, "response")) as [http.IncomingMessage];
  return { status: answer.statusCode, headers: answer.headers, text: await text(answer) };
}
