// Runs in every relayed site. It sends the page's requests for real addresses to the relayed ones,
// between which the browser's own cross-origin rules hold.
import { RelayedNames } from "#/platform/relayedNames";

interface FetchEvent extends Event {
  readonly request: Request;
  respondWith(answer: Response | Promise<Response>): void;
}

const names = RelayedNames.around(location.host);

addEventListener("install", () => (self as unknown as { skipWaiting(): void }).skipWaiting());

addEventListener("fetch", (event) => {
  const { request } = event as FetchEvent;
  const relayed = names?.toRelayed(request.url);
  if (relayed?.href === request.url || !request.url.startsWith("http")) return;
  // What has no relayed name, as "[::1]", must not go out directly.
  (event as FetchEvent).respondWith(relayed ? send(request, relayed) : Response.error());
});

async function send(request: Request, to: URL): Promise<Response> {
  const { method, headers, mode, credentials, cache, redirect, referrer, referrerPolicy, signal } = request;
  const body = method === "GET" || method === "HEAD" ? undefined : await request.blob();
  // The referrer of a request that another site's style sheet makes is not ours to give.
  const own = referrer === "" || referrer.startsWith(`${location.origin}/`);
  const from = { referrer: own ? referrer : `${location.origin}/`, referrerPolicy };
  return fetch(to, { method, headers, body, mode, credentials, cache, redirect, signal, ...from });
}
