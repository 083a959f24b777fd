import { HOST_PATH } from "#/platform/webViewMessages";

/** `document.cookie`, from the host's jar. */
export function serveCookies(): void {
  // Pages wrap these, and their wrappers read cookies.
  const Request = XMLHttpRequest;
  const { open, send } = Request.prototype;
  let known: string | undefined;

  function exchange(written: string): string {
    const request = new Request();
    const query = new URLSearchParams({ path: location.pathname });
    try {
      open.call(request, "POST", `${location.origin}${HOST_PATH}cookie?${query}`, false);
      send.call(request, written);
    } catch {
      // No such request is allowed while the page is being left.
      if (written) navigator.sendBeacon(`${location.origin}${HOST_PATH}cookie?${query}`, written);
    }
    queueMicrotask(() => {
      known = undefined;
    });
    known = request.status === 200 ? request.responseText : "";
    return known;
  }

  Object.defineProperty(Document.prototype, "cookie", {
    get: () => known ?? exchange(""),
    set: (line) => exchange(String(line)),
  });
  Reflect.deleteProperty(window, "cookieStore");
}
