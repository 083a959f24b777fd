import type { ServerResponse } from "node:http";

const LONGEST_ANSWER = 1 << 23;

/** Gets a text from another site, which would not give it to a page. Stops when the page no longer waits. */
export async function fetchForPage(address: string, response: ServerResponse): Promise<void> {
  const pageLeft = new AbortController();
  response.on("close", () => pageLeft.abort());
  try {
    const { protocol } = new URL(address);
    if (protocol !== "http:" && protocol !== "https:") throw new Error("Neither http nor https");
    const answer = await fetch(address, { cache: "no-store", signal: pageLeft.signal });
    const parts: Uint8Array[] = [];
    let length = 0;
    for await (const part of answer.body ?? []) {
      parts.push(part);
      length += part.length;
      if (length > LONGEST_ANSWER) throw new Error("The answer is too long");
    }
    // Never as a page of ours, whatever the other site calls it.
    response.writeHead(answer.status, {
      "content-type": "text/plain; charset=utf-8",
      "cache-control": "no-store",
    });
    response.end(Buffer.concat(parts));
  } catch {
    if (!response.destroyed) response.writeHead(502).end();
  }
}
