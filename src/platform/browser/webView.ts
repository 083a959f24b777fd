import type { DeviceWebView, WebViewListener, WebViewOptions } from "../platform";

/** Stays empty until the host relays pages. */
export class RelayedWebView implements DeviceWebView {
  constructor(
    readonly holder: HTMLElement,
    readonly options: WebViewOptions,
    readonly listener: WebViewListener,
  ) {}

  load() {}
  back() {}
  reload() {}
  close() {}
}
