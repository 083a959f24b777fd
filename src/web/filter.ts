import type { WebViewName } from "#/platform";
import type { LkSettings } from "./settings/LkSettings";
import { isWebAddress } from "./utilities";

/** "here" is the view that asks; "system" and "app" are outside the terminal, a browser and a store or messenger. */
export type Destination = "here" | "nowhere" | "system" | "app" | WebViewName;

/** Where an address goes that one of the two views, or a frame inside its page, is about to load. */
export function destinationOf(url: string, settings: LkSettings, view: WebViewName | "frame"): Destination {
  const outside = (destination: Destination) => (view === "frame" ? "nowhere" : destination);
  if (url === "about:blank" || url === "about:srcdoc") return view === "account" ? "nowhere" : "here";
  if (settings.isIgnoreUrl(url)) return "nowhere";
  if (settings.isExtBrowserUrl(url)) return outside("system");
  if (settings.checkForDeepLink(url)) return outside("app");
  if (!isWebAddress(url)) return "nowhere";
  const home = settings.isInnerDomain(url) ? "account" : "browser";
  return view === home || view === "frame" ? "here" : home;
}
