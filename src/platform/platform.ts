/**
 * Everything that the app takes from its device. The browser and Node each implement this once;
 * nothing else in the app touches sockets, storage, files or the window for such things.
 */
export interface Platform {
  readonly device: DeviceFacts;
  readonly store: TextStore;
  readonly files: FileStore;
  readonly secrets: SecretStore;
  readonly resources: BrokerResources;
  readonly notifications: Notifications;
  readonly window: WindowFacts;
  /** The one-second tick and everything else that must go on while the app is hidden. Returns the stop function. */
  startInterval(milliseconds: number, callback: () => void): () => void;
  createTcpSocket(): TcpSocket;
  createUdpSocket(): UdpSocket;
  /** An uncached GET; rejects when the answer has not begun in that time, or is no 2xx. */
  httpGet(address: string, timeoutMs: number): Promise<string>;
  /**
   * Fetches a file with the web views' cookies and hands it, once it is whole, to the device's downloads.
   * False when the status is not 200; rejects on any other failure. Either way nothing is saved then.
   */
  download(address: string, fileName: string): Promise<boolean>;
  /** The first page needs none, so web views are loaded apart from it. */
  loadWebView(): Promise<DeviceWebViewClass>;
  /** Hands an address to the system. Rejects when the address is not one for the outside (http, https, mailto, tel). */
  openUrl(address: string): Promise<void>;
  /**
   * One app at a time works on `store`, `files` and `secrets`: each writes whole lists from its memory. Resolves when
   * this one has them. While another has, `beforeWaiting` runs first; it may read the store, but not write it.
   */
  claimStorage(beforeWaiting: () => Promise<void>): Promise<void>;
  /** Asks the device not to clear them when it is short of space. It may refuse. */
  protectStorage(): void;
  /** Until the returned function is called, the user is asked before the app is left or loaded anew. */
  askBeforeLeaving(): () => void;
  /** Ends the app; the socket must be gone afterwards. A page that cannot close shows the line, which leads back in. */
  exitApp(line: string): void;
  /** Starts the app anew, as after a change of language. */
  restart(): void;
  /** Brings the app to the front. */
  invokeApp(): void;
  /** Mirrors the layout; takes effect before the next drawing. */
  setRightToLeft(on: boolean): void;
  /** Called when the app goes to the background ("inactive") and comes back ("active"). Returns the unsubscribe function. */
  onAppState(handler: (state: "active" | "inactive") => void): () => void;
  /** The device's back key. The handler is asked each time. Returns the unsubscribe function. */
  onBackKey(handler: () => void): () => void;
  /** The diagnostic log. Never hand it frames, events or settings: they hold passwords. */
  warn(message: string): void;
}

export interface DeviceFacts {
  readonly os: "android" | "ios";
  readonly apiLevel: number;
  readonly isTablet: boolean;
  /** Four numbers joined by points. */
  readonly appVersion: string;
  readonly buildVersion: string;
  readonly userAgent: string;
  /** The preferred locales, first choice first. */
  readonly locales: readonly { readonly languageCode: string; readonly languageTag: string }[];
  isFolding(): Promise<boolean>;
}

export interface Insets {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
}

export interface WindowFacts {
  readonly width: number;
  readonly height: number;
  readonly fontScale: number;
  insets(): Promise<Insets>;
  /** Size or orientation changed; the on-screen keyboard does not count. */
  onChange(handler: () => void): () => void;
  /** Height of the on-screen keyboard, 0 when hidden. */
  onKeyboard(handler: (height: number) => void): () => void;
  dismissKeyboard(): void;
}

/**
 * Texts by key. Calls are answered in the order in which they were made: a read sees every earlier write, also when
 * the device can store nothing. A text may reach the disk a moment after its `set` has resolved; `restart` and
 * `exitApp` wait for that.
 */
export interface TextStore {
  get(key: string): Promise<string | undefined>;
  set(key: string, text: string): Promise<void>;
}

/**
 * Whole text files below `documents`. A replacement is atomic; writes of one path happen in call order. What the device
 * cannot store is kept until the app ends.
 */
export interface FileStore {
  readonly documents: string;
  makeDirectory(path: string): Promise<void>;
  readText(path: string): Promise<string>;
  writeText(path: string, text: string): Promise<void>;
  exists(path: string): Promise<boolean>;
  remove(path: string): Promise<void>;
}

/** Remembered passwords, never kept in the clear. */
export interface SecretStore {
  put(user: string, password: string): Promise<void>;
  get(user: string): Promise<string | undefined>;
  remove(user: string): Promise<void>;
}

/** What the broker's app package carries. */
export interface BrokerResources {
  /** The resource's text in the language of that tag; rejects when there is none. */
  get(key: string, languageTag: string): Promise<string>;
  packageName(): Promise<string>;
  /** What hides the login password on its way; the broker's server holds the same four numbers. */
  readonly passwordConstants: readonly [seed: number, factor: number, increment: number, mask: number];
  /** Undefined for a broker without a web area. */
  readonly web: WebHosts | undefined;
}

/** The hosts of the broker's web area, in lower case. */
export interface WebHosts {
  /** One to four; a missing one stands for the first. */
  readonly domains: readonly { readonly site: string; readonly area: string; readonly chat: string }[];
  /** Hosts of other firms whose pages belong to the personal area. */
  readonly services: readonly string[];
  /** Hosts whose addresses are for another app. */
  readonly deep_links: readonly string[];
}

export type WebViewName = "account" | "browser";

export interface WebViewOptions {
  readonly name: WebViewName;
  /** What a screen reader calls it. */
  readonly label: string;
  /** Follows the device's own user agent as it stands, so it begins with a space. */
  readonly userAgentSuffix: string;
}

export interface WebViewState {
  readonly url: string;
  /** The page on show is known to be of that address's site. Only then may the user be told so. */
  readonly certain: boolean;
  readonly loading: boolean;
  /** The page could not be reached; the view is empty. */
  readonly failed: boolean;
  readonly canGoBack: boolean;
}

/** Failures name the `page` by host and path alone, fit for the log: a query may hold a session. */
export interface WebViewListener {
  /** Whether to load a page, asked before each one, redirects too. `inFrame`: it is for a frame inside the page on show. */
  onFilter(url: string, inFrame: boolean): boolean;
  onState?(state: WebViewState): void;
  onError?(failure: { page: string; reason: string }): void;
  onHttpError?(failure: { page: string; status: number }): void;
  /** The address is a file, not a page. Nothing is saved yet, and the page on show stays. */
  onDownload?(url: string): void;
}

/** Fills the holder with a view for other sites' pages. It takes the place of an earlier view of that name. */
type DeviceWebViewClass = new (
  holder: HTMLElement,
  options: WebViewOptions,
  listener: WebViewListener,
) => DeviceWebView;

export interface DeviceWebView {
  /** Leaves the page alone when it is that one already, unless it has failed. "" and what is no address load nothing. */
  load(url: string): void;
  back(): void;
  reload(): void;
  close(): void;
}

export interface Notifications {
  /** Asks the user once; call it from a tap. */
  requestPermission(): Promise<void>;
  /** Rejects when the device does not show it. */
  show(notification: { id: string; channel: string; title: string; body: string }): Promise<void>;
  cancel(id: string): Promise<void>;
  cancelAll(): Promise<void>;
  onPress(handler: (id: string) => void): () => void;
}

/** One TCP connection. After an error, an end or a loss `onClose` is called exactly once, never within the call that caused it. */
export interface TcpSocket {
  onConnect: () => void;
  onData: (bytes: Uint8Array) => void;
  onError: () => void;
  onClose: () => void;
  onTimeout: () => void;
  /** `onTimeout` fires after this time without traffic in either direction, also while connecting. */
  setTimeout(milliseconds: number): void;
  connect(host: string, port: number): void;
  /** Hands the bytes over without waiting. Throws when the socket is no longer there. */
  write(bytes: Uint8Array): void;
  end(): void;
  destroy(): void;
}

export interface UdpSocket {
  onMessage: (bytes: Uint8Array) => void;
  /** Binds to any free port. */
  bind(): Promise<void>;
  /** A failure is not reported. */
  send(bytes: Uint8Array, host: string, port: number): void;
  close(): Promise<void>;
}
