import { relayed, withScheme } from "./place";

/** The attribute that holds an element's address, and what becomes of it. */
const ADDRESSES = [
  [HTMLIFrameElement, "src", relayed],
  [HTMLScriptElement, "src", withScheme],
  [HTMLImageElement, "src", withScheme],
  [HTMLLinkElement, "href", withScheme],
] as const;

/** A trusted address has to stay the object that it is. */
const turned = (address: unknown, turn: (text: string) => string = relayed) =>
  typeof address === "string" || address instanceof URL ? turn(String(address)) : address;

type Kind = new (...given: never[]) => object;

/** Whatever is made from an address gets the relayed one. */
const turning = <Made extends Kind>(kind: Made, when = (_options?: RequestInit) => true): Made =>
  new Proxy(kind, {
    construct: (made, [address, ...rest], newTarget) =>
      Reflect.construct(made, [when(...rest) ? turned(address) : address, ...rest], newTarget),
  });

/** Turns what the service worker does not see, or sees too late. */
export function turnRequests(): void {
  window.WebSocket = turning(WebSocket);
  window.Worker = turning(Worker);
  // Not every phone has them.
  if (window.SharedWorker) window.SharedWorker = turning(SharedWorker);
  // With another mode it works as it is, and the page can read its real address.
  window.Request = turning(Request, (options) => options?.mode === "same-origin");
  XMLHttpRequest.prototype.open = new Proxy(XMLHttpRequest.prototype.open, {
    apply: (open, request, [method, address, ...rest]) =>
      Reflect.apply(open, request, [method, relayed(address), ...rest]),
  });
  window.fetch = new Proxy(fetch, {
    apply: (send, _, [what, ...rest]) => send(turned(what) as RequestInfo, ...rest),
  });

  for (const [{ prototype }, attribute, turn] of ADDRESSES) {
    const { set } = Object.getOwnPropertyDescriptor(prototype, attribute) ?? {};
    Object.defineProperty(prototype, attribute, {
      set(value) {
        set?.call(this, turned(value, turn));
      },
    });
    prototype.setAttribute = function (name, value) {
      const given = name === attribute ? turned(value, turn) : value;
      Element.prototype.setAttribute.call(this, name, given as string);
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
