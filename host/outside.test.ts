import * as http from "node:http";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test, vi } from "vitest";
import { Outside } from "./outside";
import { serve } from "./testing";

// So that a server of the test's passes for one outside.
vi.mock("node:net", async (original) => {
  const BlockList = class {
    addSubnet() {}
    check = () => false;
  };
  return { ...(await original<typeof import("node:net")>()), BlockList };
});

test("connections are kept, but none carries what is not safe to repeat: the site may just be closing it", async () => {
  let connections = 0;
  const site = http.createServer(({ socket }, response) => response.end(String(socket.remotePort)));
  const url = new URL(`http://localhost:${await serve(site.on("connection", () => connections++))}`);
  const outside = new Outside();
  onTestFinished(() => outside.close());
  const ask = async (method: string) =>
    text(await outside.request(url, { method, headers: {}, signal: new AbortController().signal }));

  const used = [await ask("GET")];
  // It is free again a moment after the answer.
  await expect.poll(async () => used.push(await ask("GET")) && used.at(-1) === used.at(-2)).toBe(true);
  const before = connections;
  for (const method of ["POST", "DELETE"]) expect(used).not.toContain(await ask(method));
  expect(connections).toBe(before + 2);
});
