/** More than a socket's request has beyond a plain one. */
const PADDING = "x".repeat(1000);

/**
 * A site can flood the app's name with cookies until the host refuses every request. The refusal tells the browser
 * to drop them, which it heeds only for a plain request: so one follows a socket that fails.
 */
export function openHostSocket(address: string): WebSocket {
  const socket = new WebSocket(address);
  socket.onerror = () => {
    fetch(address.replace("ws:", "http:"), { cache: "no-store", headers: { padding: PADDING } }).catch(
      () => {},
    );
  };
  return socket;
}
