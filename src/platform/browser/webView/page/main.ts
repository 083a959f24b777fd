// The page script: the first thing that runs in every relayed page, so that the page works at its relayed address.
// It is no guard, a page can undo all of it; the host and the browser hold the rules.
import { WORKER_COOKIE } from "#/platform/webViewMessages";
import { serveCookies } from "./cookies";
import { keepFieldInSight } from "./keyboard";
import { showRealOrigins } from "./messages";
import { followNavigations } from "./navigations";
import { replaceGetter, setBrowserCookie } from "./place";
import { turnRequests } from "./requests";

const { suffix = "", referrer = "" } = document.currentScript?.dataset ?? {};
document.currentScript?.remove();

replaceGetter(Navigator.prototype, "userAgent", (agent) => agent + suffix);
replaceGetter(Document.prototype, "referrer", () => referrer);
followNavigations();
keepFieldInSight();
turnRequests();
serveCookies();
showRealOrigins();

// The next page installs a lost worker again. The site is not to find ours, let alone remove it.
if (!navigator.serviceWorker?.controller) setBrowserCookie(`${WORKER_COOKIE}=; Path=/; Max-Age=0`);
Reflect.deleteProperty(Navigator.prototype, "serviceWorker");
