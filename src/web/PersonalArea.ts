import { Screen } from "#/app/kit/Screen";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { OpenURLFunc } from "#/core/resources";
import type { WebViewState } from "#/platform";
import { destinationOf } from "./filter";
import type { LkSettings } from "./settings/LkSettings";
import type { WebViewHandle } from "./WebView";

interface Owner {
  readonly lkSettings: LkSettings;
  webBrowser(address: string): void;
}

/** The client's pages on the broker's site: one for the app's life, shown by the account tab or the real-account page. */
export class PersonalArea extends Screen<Owner> {
  /** Between a logon, or the opening of the real-account page, and the disconnection. */
  ready = false;
  versionSupported = true;
  /** The page last asked for or reached, which a new web view opens with. */
  url = "";
  error = false;
  canGoBack = false;
  private view: WebViewHandle | null = null;
  private initialising: Promise<void> | undefined;

  override onProcess({ code }: AppEvent): boolean {
    if (code === ClOperType.eAuthorized) void this.initLkSettings();
    if (code === ClOperType.eTotalDisconnected) this.rezetSettings();
    return false;
  }

  /** Opens the home page, unless another is on show or was asked for meanwhile. */
  async initLkSettings(): Promise<void> {
    const { lkSettings } = this.owner;
    const run = lkSettings.init();
    this.initialising = run;
    this.ready = true;
    this.redraw();
    await run;
    if (this.initialising !== run) return;
    this.initialising = undefined;
    this.versionSupported = lkSettings.isWebVerSupported();
    if (this.url === "") this.home();
    this.redraw();
  }

  /** No page is known before the settings are. */
  get waiting(): boolean {
    return this.url === "" && this.initialising !== undefined;
  }

  rezetSettings(): void {
    this.initialising = undefined;
    this.ready = false;
    this.versionSupported = true;
    this.url = "";
    this.attach(null);
  }

  /** By the rules of a link: a broker may have its deposit page opened by the system's browser. */
  updatePageState(url: string): void {
    if (this.onFilterRequest(url)) this.load(url);
  }

  home(): void {
    this.load(this.owner.lkSettings.getHomeUrl());
  }

  private load(url: string): void {
    this.url = url;
    this.view?.load(url);
  }

  reload(): void {
    this.view?.reload();
  }

  onBackPressed(): boolean {
    if (this.canGoBack) this.view?.back();
    return this.canGoBack;
  }

  // the web view

  /** One has come or gone; a new one has no history. */
  readonly attach = (view: WebViewHandle | null): void => {
    this.view = view;
    this.error = false;
    this.canGoBack = false;
    this.redraw();
  };

  onFilterRequest(url: string): boolean {
    const destination = destinationOf(url, this.owner.lkSettings, "account");
    if (destination === "system" || destination === "app") void OpenURLFunc(url);
    if (destination === "browser") this.owner.webBrowser(url);
    return destination === "here";
  }

  onStateChanged({ url, loading, failed, canGoBack }: WebViewState): void {
    if (!this.view) return;
    if (!loading && this.owner.lkSettings.isInnerDomain(url)) this.url = url;
    this.error = failed && !loading;
    this.canGoBack = canGoBack;
    this.redraw();
  }
}
