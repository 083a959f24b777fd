import { relayed, withScheme } from "./place";

/** The attribute that holds an element's address, and what becomes of it. */
const ADDRESSES = [
  [HTMLIFrameElement, "src", relayed],
  [HTMLScriptElement, "src", withScheme],
  [HTMLImageElement, "src", withScheme],
  [HTMLLinkElement, "href", withScheme],
] as const;

/** Turns what the service worker does not see, or sees too late. */
export function turnRequests(): void {
  window.WebSocket = new Proxy(WebSocket, {
    construct: (Socket, [address, ...rest], kind) =>
      Reflect.construct(Socket, [relayed(address), ...rest], kind),
  });
  XMLHttpRequest.prototype.open = new Proxy(XMLHttpRequest.prototype.open, {
    apply: (open, request, [method, address, ...rest]) =>
      Reflect.apply(open, request, [method, relayed(address), ...rest]),
  });
  window.fetch = new Proxy(fetch, {
    apply: (send, _, [what, ...rest]) => send(typeof what === "string" ? relayed(what) : what, ...rest),
  });

  // Only texts: a trusted address has to stay the object that it is.
  for (const [{ prototype }, attribute, turn] of ADDRESSES) {
    const { set } = Object.getOwnPropertyDescriptor(prototype, attribute) ?? {};
    const turned = (value: unknown) => (typeof value === "string" ? turn(value) : value);
    Object.defineProperty(prototype, attribute, {
      set(value) {
        set?.call(this, turned(value));
      },
    });
    prototype.setAttribute = function (name, value) {
      Element.prototype.setAttribute.call(this, name, (name === attribute ? turned(value) : value) as string);
    };
  }

  // Frames that come as markup are stopped by the browser first, and then load at their relayed address.
  const frames = document.getElementsByTagName("iframe");
  new MutationObserver(() => {
    for (const frame of frames) {
      const address = frame.getAttribute("src") ?? "";
      if (relayed(address) !== address) frame.src = address;
    }
  }).observe(document, { childList: true, subtree: true });
}
