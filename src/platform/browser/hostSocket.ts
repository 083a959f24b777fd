import { KEPT_OUT_MS, SILENCE_MS } from "../patience";

/** More than a socket's request has beyond a plain one. */
const PADDING = "x".repeat(1000);

/** The host refuses at once. */
const REFUSAL_MS = 5000;

const LIFE_SIGN_MS = 4000;
/** The window's event when the pages in the web views leave the app no socket to the host. */
export const KEPT_OUT = "keptout";

/** On a way this short no socket takes so long to open by itself. */
const SHORT_WAY_MS = 2000;
/** When the host last answered a sign of life so soon, on any socket. */
let soonAt = 0;

/** Over plain http browsers have no `randomUUID`. */
const pageId = crypto.getRandomValues(new Uint32Array(4)).join("-");

/** Rises over restarts too, which is why it begins with the time. */
let lastLine = 0;

export function openHostSocket(address: string): WebSocket {
  const url = new URL(address);
  lastLine = Math.max(lastLine + 1, Date.now());
  url.searchParams.set("browser", browserId());
  url.searchParams.set("line", String(lastLine));
  const socket = new WebSocket(url);
  socket.onerror = () => void renewCookies();
  closeWhenSilent(socket);
  tellWhenKeptOut(socket);
  return socket;
}

/**
 * The browser opens one socket to the host at a time, and a few hundred in all, so web pages can keep the app out for
 * ever. When the host answers soon in another way meanwhile, it is they and not the line.
 */
function tellWhenKeptOut(socket: WebSocket): void {
  const since = performance.now();
  const waits = () => socket.readyState === WebSocket.CONNECTING;
  async function answersSoon() {
    const askedAt = performance.now();
    return (await renewCookies()) && performance.now() - askedAt < SHORT_WAY_MS;
  }
  setTimeout(async () => {
    if (waits() && (soonAt > since || (await answersSoon())) && waits()) {
      window.dispatchEvent(new Event(KEPT_OUT));
    }
  }, KEPT_OUT_MS.page);
}

/**
 * A site can flood the app's name with cookies until the host refuses every request. The refusal tells the browser
 * to drop them, which it heeds only for a plain request: so one follows a socket that fails. Any other answer brings
 * back the cookie by which the host knows this browser. Tells whether there was an answer.
 */
export function renewCookies(): Promise<boolean> {
  const query = new URLSearchParams({ browser: browserId() });
  // Without its end, one that hangs would keep a connection from the page for good.
  const late = new AbortController();
  setTimeout(() => late.abort(), REFUSAL_MS);
  const request = { cache: "no-store", headers: { padding: PADDING }, signal: late.signal } as const;
  return fetch(`/webview?${query}`, request).then(
    () => true,
    () => false,
  );
}

/**
 * By it and the number the host knows a browser's newest line, and ends the one before. It outlives the page: who has
 * confirmed a deal on a line that hangs may load the terminal anew and deal again.
 */
function browserId(): string {
  try {
    localStorage.browser ??= pageId;
    return localStorage.browser;
  } catch {
    // It keeps no site data.
    return pageId;
  }
}

/** Closes it at once. The browser would wait another minute for the host's word. */
export function giveUp(socket: WebSocket): void {
  socket.onerror = null;
  socket.close();
  socket.dispatchEvent(new CloseEvent("close"));
  socket.onclose = null;
}

/**
 * A forwarder can leave a connection hanging, of which the browser learns nothing. So the page gives signs of life,
 * empty messages that the host answers, and a socket on which nothing comes any more closes.
 */
function closeWhenSilent(socket: WebSocket): void {
  let silence = setTimeout(giveUp, SILENCE_MS.page, socket);
  let next: ReturnType<typeof setTimeout> | undefined;
  let due = 0;
  const unanswered: number[] = [];

  /** Waits for nothing from the host: on a slow way, a single message of its may take longer than its patience. */
  function giveSign() {
    const now = performance.now();
    if (socket.readyState === WebSocket.OPEN) socket.send("");
    unanswered.push(now);
    due = now + LIFE_SIGN_MS;
    awaitNext();
  }

  function awaitNext() {
    clearTimeout(next);
    next = setTimeout(giveSign, due - performance.now());
  }

  socket.addEventListener("open", giveSign);
  socket.addEventListener("message", (message) => {
    clearTimeout(silence);
    silence = setTimeout(giveUp, SILENCE_MS.page, socket);
    // In a hidden page the browser slows down a timer that only ever starts itself again.
    awaitNext();
    if (message.data !== "") return;
    const signedAt = unanswered.shift() ?? 0;
    if (performance.now() - signedAt < SHORT_WAY_MS) soonAt = performance.now();
    message.stopImmediatePropagation();
  });
  socket.addEventListener("close", () => {
    clearTimeout(silence);
    clearTimeout(next);
  });
}
