import type { DeviceWebView, WebViewListener, WebViewOptions } from "#/platform";
import { parseAddress, RelayedNames } from "#/platform/relayedNames";
import { type FromPage, frameNoteLine, type ToView, type Verdict } from "#/platform/webViewMessages";
import { guards, hasTapped } from "../backKey";
import { KEPT_OUT, renewCookies } from "../hostSocket";
import { openUrl } from "../openUrl";
import { listen } from "../window";
import { ViewLine } from "./line";

/** Neither popups nor top navigation: a page cannot lead the app away. */
const SANDBOX = "allow-scripts allow-same-origin allow-forms allow-modals allow-downloads";
const LONGEST_TRAIL = 100;
/** A load that has not reached the host by then was stopped, as by a page that asks before it is left. */
const ON_ITS_WAY_MS = 1000;
/** In a second. The app trades on the thread that hears of them. */
const MOST_EVENTS = 1000;
/** So many does one count for that may add to the tab's history. */
const ENTRY = 5;

const withoutFragment = (url: string) => url.split("#")[0];

function hostAndPath(url: string): string {
  const { host, pathname } = new URL(url);
  return host + pathname;
}

/** A web view in a page: an iframe to which the device host serves the sites, asking here before every page. */
export class RelayedWebView implements DeviceWebView {
  private readonly names: RelayedNames;
  private readonly line: ViewLine;
  private readonly stops = [
    listen(window, "message", (event) => this.hearPage(event as MessageEvent)),
    listen(window, KEPT_OUT, () => this.dropPage()),
  ];
  private frame: HTMLIFrameElement | undefined;
  /** The addresses that led to the page on show, which is the last. */
  private readonly trail: string[] = [];
  /** The next page takes the place of the last one in the trail. */
  private replaces = false;
  /** What the app has asked for, until the host asks about it. */
  private wanted: string | undefined;
  private wantedAt = 0;
  /** What the filter has let pass, until the site has answered. */
  private awaited: string | undefined;
  /** The site before the one on show, whose last messages may still be on their way. */
  private leftSite: string | undefined;
  /** The site that last spoke from the view's own frame. To the host, a frame inside the page can pass for that one. */
  private heardSite: string | undefined;
  /** The page in the frame has begun, and the frame's next load event is its own. */
  private arrived = false;
  private loading = false;
  private failed = false;
  private events = 0;
  private countedFrom = 0;

  constructor(
    private readonly holder: HTMLElement,
    private readonly options: WebViewOptions,
    private readonly listener: WebViewListener,
  ) {
    this.names = new RelayedNames(location.host, options.name);
    this.line = new ViewLine(
      options,
      (note) => this.hearHost(note),
      () => this.stopWaiting(),
    );
  }

  load(address: string): void {
    const url = parseAddress(address)?.href;
    if (!url || (url === this.wanted && performance.now() - this.wantedAt < ON_ITS_WAY_MS)) return;
    if (url !== this.trail.at(-1)) this.go(url, false);
    else if (this.failed) this.reload();
  }

  back(): void {
    if (this.trail.length < 2) return;
    this.trail.pop();
    this.reload();
  }

  reload(): void {
    const url = this.trail.at(-1);
    if (url) this.go(url, true);
  }

  close(): void {
    for (const stop of this.stops) stop();
    this.line.close();
    this.frame?.remove();
    guards.cover();
  }

  /**
   * `anew` takes a new frame. The tab's history remembers the old one's pages, and the next press of the
   * browser's back button would bring them back.
   */
  private go(url: string, anew: boolean): void {
    const relayed = this.names.toRelayed(url);
    if (!relayed) return;
    this.wanted = url;
    this.wantedAt = performance.now();
    this.replaces = anew;
    this.line.whenOpen((open) => {
      if (this.wanted !== url) return;
      if (!open) return this.fail(url);
      this.arrived = false;
      // Should the line be lost now, the host asks again about it on the next one, when it is no longer wanted.
      // biome-ignore lint/suspicious/noDocumentCookie: the page is asked for at once
      document.cookie = frameNoteLine(this.names, relayed);
      if (anew || !this.frame?.contentWindow) this.createFrame(url, relayed);
      else this.frame.contentWindow.location.replace(relayed);
    });
  }

  private createFrame(url: string, relayed: URL): void {
    const frame = document.createElement("iframe");
    frame.title = this.options.label;
    frame.setAttribute("sandbox", SANDBOX);
    frame.allow = "clipboard-write *; geolocation *; payment *";
    frame.src = relayed.href;
    frame.onload = () => {
      if (this.isFlooded(ENTRY)) return this.dropPage();
      guards.cover();
      // A link that was followed while the host is away has led to the browser's own error page.
      if (!this.line.isOpen && !this.arrived) this.fail(this.trail.at(-1) ?? url);
      else if (!this.awaited) this.setLoading(false);
      this.arrived = false;
    };
    this.frame = frame;
    this.events = 0;
    this.holder.replaceChildren(frame);
  }

  private fail(url: string, reason = "The device host does not answer"): void {
    this.wanted = undefined;
    this.hearHost({ on: "failed", url, reason });
    this.setLoading(false);
  }

  private isFlooded(events: number): boolean {
    if (performance.now() - this.countedFrom > 1000) {
      this.countedFrom = performance.now();
      this.events = 0;
    }
    this.events += events;
    return this.events > MOST_EVENTS;
  }

  /** For one that leaves the app no way to trade. */
  private dropPage(): void {
    if (!this.frame?.isConnected) return;
    this.frame.remove();
    const url = this.trail.at(-1);
    if (url) this.fail(url, "The page was in the app's way");
  }

  private hearHost(note: ToView): Verdict | undefined {
    if (note.on === "unknown") return void renewCookies();
    const { url } = note;
    if (note.on === "filter") return this.filter(url, note.noted, note.posts);
    if (note.on === "shown" || note.on === "failed") {
      this.awaited = undefined;
      this.failed = note.on === "failed";
      this.loading = true;
      this.leftSite = this.site;
      this.reach(url, this.replaces);
      this.replaces = false;
    } else if (url === this.awaited) {
      this.stopWaiting();
    }
    if (note.on === "download") this.listener.onDownload?.(url);
    if (note.on === "failed") this.listener.onError?.({ page: hostAndPath(url), reason: note.reason });
    if (note.on === "shown" && note.status >= 400) {
      this.listener.onHttpError?.({ page: hostAndPath(url), status: note.status });
    }
  }

  private stopWaiting(): void {
    this.awaited = undefined;
    this.setLoading(false);
  }

  private filter(url: string, noted: boolean, posts: boolean): Verdict {
    const wanted = this.names.toReal(this.names.toRelayed(this.wanted));
    const byApp = wanted !== undefined && withoutFragment(wanted.href) === url;
    if (byApp) this.wanted = undefined;
    const inFrame = !byApp && !noted;
    const allowed = this.listener.onFilter(url, inFrame);
    if (!inFrame) {
      this.awaited = allowed ? url : undefined;
      this.setLoading(allowed);
      // Tapped again while the site takes its time, a payment would go out twice.
      if (allowed && posts) this.setInert(true);
    }
    return { allowed, byApp };
  }

  private hearPage({ origin, source, data }: MessageEvent<FromPage | undefined>): void {
    const isEntry = data?.on === "arrived" || data?.on === "moved";
    if (this.isFlooded(isEntry ? ENTRY : 1)) return void this.dropPage();
    const site = this.names.toReal(origin)?.origin;
    if (!site || !data) return;
    // Frames inside the page take taps and enter the tab's history as well.
    if (data.on === "tapped") guards.fill();
    if (data.on === "arrived" || (data.on === "moved" && !data.replaces)) guards.cover();
    if (source !== this.frame?.contentWindow) return;

    this.heardSite = site;
    if (data.on === "arrived") {
      this.arrived = true;
      this.setInert(false);
    }
    if (data.on === "back") this.back();
    else if (data.on === "leaving") {
      this.arrived = false;
      this.replaces = data.replaces === true;
    } else if (data.on === "open") {
      if (hasTapped() && /^(mailto|tel):/.test(data.url)) openUrl(data.url).catch(() => {});
    } else if (data.on === "arrived" || data.on === "moved") {
      const url = /^\//.test(data.path) && this.names.toReal(origin + data.path)?.href;
      if (!url) return;
      if (site === this.site) {
        // A fragment that the app asked for is reached without the host.
        if (url === this.wanted && data.on === "moved") this.wanted = undefined;
        this.reach(url, data.on === "arrived" || data.replaces);
      } else if (data.on === "arrived" && !(this.loading && site === this.leftSite)) {
        // It came as if it were a frame inside the page.
        if (this.listener.onFilter(url, false)) this.reach(url, false);
        else this.reload();
      }
    }
  }

  private get site(): string | undefined {
    return parseAddress(this.trail.at(-1))?.origin;
  }

  private reach(url: string, replaces: boolean): void {
    if (replaces || url === this.trail.at(-1)) this.trail.pop();
    if (this.trail.push(url) > LONGEST_TRAIL) this.trail.shift();
    this.setLoading(this.loading);
  }

  private setInert(inert: boolean): void {
    if (this.frame) this.frame.inert = inert;
  }

  private setLoading(loading: boolean): void {
    this.loading = loading;
    if (!loading) this.setInert(false);
    const { trail, failed } = this;
    const certain = this.heardSite === this.site;
    this.listener.onState?.({
      url: trail.at(-1) ?? "",
      certain,
      loading,
      failed,
      canGoBack: trail.length > 1,
    });
  }
}
