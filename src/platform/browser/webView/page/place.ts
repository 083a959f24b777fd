import { parseAddress, RelayedNames } from "#/platform/relayedNames";
import type { FromPage } from "#/platform/webViewMessages";

export const names = RelayedNames.around(location.host) as RelayedNames;

/** False for a frame inside the page on show. */
export const fillsView = window.parent === window.top;

const { protocol } = names.toReal(location.origin) as URL;
const cookie = Object.getOwnPropertyDescriptor(Document.prototype, "cookie");

export function tellApp(message: FromPage): void {
  window.top?.postMessage(message, `http://${names.app}`);
}

/** "//name" would take the relayed page's scheme. */
export const withScheme = (address: string): string =>
  address.startsWith("//") ? protocol + address : address;

/** What has no relayed form stays as it is. */
export function relayed(address: string | URL): string {
  const url = parseAddress(withScheme(String(address)), document.baseURI);
  const turned = names.toRelayed(url);
  return turned && turned.href !== url?.href ? turned.href : String(address);
}

/** A cookie for the host, not for the site. */
export function setBrowserCookie(line: string): void {
  cookie?.set?.call(document, line);
  // Reading waits until it is stored.
  cookie?.get?.call(document);
}

export function replaceGetter<Owner extends object, Key extends keyof Owner>(
  prototype: Owner,
  key: Key,
  turn: (value: Owner[Key], owner: Owner) => unknown,
): void {
  const { get } = Object.getOwnPropertyDescriptor(prototype, key) ?? {};
  Object.defineProperty(prototype, key, {
    get() {
      return turn(get?.call(this), this);
    },
  });
}
