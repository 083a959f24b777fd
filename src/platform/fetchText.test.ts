/*
 * Runs fetchText against a local HTTP server with its timer under the test's control, once for a
 * late body and once for silence.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { expect, onTestFinished, test, vi } from "vitest";
import { fetchText } from "./fetchText";

test("the time runs out for an answer that does not begin, not for one that is slow to end", async () => {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const fetching = vi.spyOn(globalThis, "fetch");
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  onTestFinished(() => {
    vi.useRealTimers();
    server.close().closeAllConnections();
  });

  const slow = fetchText(address, 1000);
  const [, response] = await once(server, "request");
  response.write("begun ");
  // fetch settles on the headers, and fetchText then clears its timer; without this wait the 2000
  // ms could abort it.
  await fetching.mock.results[0].value;
  await vi.advanceTimersByTimeAsync(2000);
  response.end("and ended");
  expect(await slow).toBe("begun and ended");

  // Awaited only later, but attached now, so the rejection never goes unhandled.
  const silent = expect(fetchText(address, 1000)).rejects.toThrow("aborted");
  await vi.advanceTimersByTimeAsync(1000);
  await silent;
});
