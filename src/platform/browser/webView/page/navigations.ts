import { frameNoteLine } from "#/platform/webViewMessages";
import { fillsView, names, relayed, setBrowserCookie, tellApp } from "./place";

const { submit } = HTMLFormElement.prototype;
const path = () => location.pathname + location.search + location.hash;
/** The navigation to come only repeats, at its relayed address, one of which the app knows. */
let repeating = false;
let pushing = false;

/** Keeps the frame on relayed addresses, and the app informed of where it is. */
export function followNavigations(): void {
  if (fillsView) setBrowserCookie(`quilo-${names.view}=; Domain=${names.domain}; Path=/; Max-Age=0`);
  // The first page of a frame inside the page adds nothing to the tab's history, and there may be dozens.
  const { navigationType, from } = window.navigation?.activation ?? {};
  if (fillsView || navigationType === "push" || from) tellApp({ on: "arrived", path: path() });
  for (const type of ["pointerup", "keyup"]) {
    addEventListener(type, ({ isTrusted }) => isTrusted && tellApp({ on: "tapped" }), true);
  }
  window.navigation?.addEventListener("navigate", onNavigate);
  // Firefox before 147 and Safari before 26.2 tell only that a page is being left, not for which.
  if (fillsView && !window.navigation) {
    addEventListener("beforeunload", () => {
      tellApp({ on: "leaving", replaces: false });
      noteFrame();
    });
  }
  window.navigation?.addEventListener("currententrychange", ({ navigationType }) =>
    tellApp({ on: "moved", path: path(), replaces: navigationType !== "push" && !pushing }),
  );
  handHistoryToApp();
  keepInView();
}

function onNavigate(event: NavigateEvent): void {
  if (event.destination.sameDocument) return;
  // Such as "http://": the page stays, as it does for any address that is not loaded.
  if (!URL.canParse(event.destination.url)) return void event.preventDefault();
  const url = new URL(event.destination.url);
  if (url.protocol === "mailto:" || url.protocol === "tel:") {
    event.preventDefault();
    tellApp({ on: "open", url: url.href });
    return;
  }
  const to = names.toRelayed(url);
  if (!to) {
    // The browser would put an error page of its own in this one's place, from which nothing leads back.
    if (event.downloadRequest === null && !loadsByItself(url)) event.preventDefault();
    return;
  }
  if (!repeating) tellApp({ on: "leaving", replaces: event.navigationType !== "push" });
  repeating = to.href !== url.href;
  if (repeating) {
    event.preventDefault();
    const { formData, sourceElement } = event;
    setTimeout(() => (formData ? post(to, formData, sourceElement) : location.replace(to)));
  } else if (fillsView) noteFrame(to);
}

function noteFrame(to?: URL): void {
  setBrowserCookie(frameNoteLine(names, to));
}

/** The app lets nothing but its sites into the view's own frame, save a blank page into the in-app browser. */
function loadsByItself({ protocol, href }: URL): boolean {
  if (fillsView) return names.view === "browser" && href === "about:blank";
  return /^(about|blob|data):$/.test(protocol);
}

function post(to: URL, fields: FormData, source: Element | null): void {
  const { formEnctype, form: around } = (source ?? {}) as Partial<HTMLButtonElement>;
  const enctype = formEnctype || (around ?? source)?.getAttribute("enctype") || "";
  const form = document.createElement("form");
  Object.assign(form, { method: "post", action: to.href, enctype, target: "_self", hidden: true });
  form.addEventListener("formdata", (event) => {
    event.stopPropagation();
    for (const [name, value] of fields) event.formData.append(name, value);
  });
  document.documentElement.append(form);
  submit.call(form);
}

/** The tab's history belongs to the app's back key; the view keeps a trail of its own. */
function handHistoryToApp(): void {
  const { replaceState } = History.prototype;
  History.prototype.replaceState = function (state, unused, address) {
    replaceState.call(this, state, unused, address && relayed(address));
  };
  const replace = History.prototype.replaceState;
  History.prototype.pushState = function (...entry) {
    pushing = true;
    try {
      replace.apply(this, entry);
    } finally {
      pushing = false;
    }
  };
  History.prototype.back = () => tellApp({ on: "back" });
  History.prototype.forward = () => {};
  History.prototype.go = (steps = 0) => {
    if (steps < 0) tellApp({ on: "back" });
    else if (steps === 0) location.reload();
  };
}

const namesFrame = (target: string) => !!document.querySelector(`iframe[name="${CSS.escape(target)}"]`);

/** There are no other windows: what asks for one opens here. A frame inside the page opens nothing. */
function keepInView(): void {
  function aim(element: Element | null, targetKey: string, addressKey: string): void {
    const target = element?.getAttribute(targetKey) ?? document.querySelector("base")?.target ?? "";
    const address = element?.getAttribute(addressKey);
    const opensFrame = namesFrame(target);
    // Nothing else turns the address in a browser that does not tell of navigations.
    if (address && (opensFrame || !window.navigation)) element?.setAttribute(addressKey, relayed(address));
    if (target && !opensFrame && fillsView) element?.setAttribute(targetKey, "_self");
  }

  const isLink = (one: unknown) => one instanceof HTMLAnchorElement || one instanceof HTMLAreaElement;
  addEventListener(
    "click",
    (event) => aim(event.composedPath().find(isLink) ?? null, "target", "href"),
    true,
  );
  addEventListener(
    "submit",
    ({ target, submitter }) => {
      aim(target as Element, "target", "action");
      if (submitter?.hasAttribute("formtarget")) aim(submitter, "formtarget", "formaction");
    },
    true,
  );
  HTMLAnchorElement.prototype.click = function () {
    aim(this, "target", "href");
    HTMLElement.prototype.click.call(this);
  };
  HTMLFormElement.prototype.submit = function () {
    aim(this, "target", "action");
    submit.call(this);
  };

  const { open } = window;
  window.open = (address, target = "") => {
    if (namesFrame(target)) return open(address && relayed(address), target);
    if (!fillsView) return null;
    if (address) location.assign(relayed(address));
    return window;
  };
}
