import { fetchText } from "../fetchText";
import type { Platform } from "../platform";
import { type BrokerFile, brokerResources } from "../resources";
import { appVersion, buildVersion } from "../version";
import { onBackKey } from "./backKey";
import { download } from "./download";
import { createFileStore } from "./files";
import { createNotifications } from "./notifications";
import { Relay, RelayedTcpSocket, RelayedUdpSocket } from "./relay";
import { createSecretStore } from "./secrets";
import { createShelf } from "./shelf";
import { CachedStore } from "./store";
import { RelayedWebView } from "./webView";
import { createWindowFacts, listen } from "./window";

const SMALLEST_TABLET = 600;

/** The device as a page has it: the browser gives most of it, the device host that served the page the rest. */
export function createBrowserPlatform(broker: BrokerFile): Platform {
  const id = broker.package_id;
  const relay = new Relay(`ws://${location.host}/relay`);
  const store = new CachedStore(createShelf(`settings ${id}`));
  // The browser opens it while the rest of the app is still being read.
  store.get("").catch(() => {});
  const windowFacts = createWindowFacts();

  return {
    device: {
      os: "android",
      apiLevel: 35,
      isTablet: Math.min(screen.width, screen.height) >= SMALLEST_TABLET,
      appVersion,
      buildVersion,
      userAgent: navigator.userAgent,
      locales: navigator.languages.map((tag) => ({ languageCode: tag.split("-")[0], languageTag: tag })),
      isFolding: async () => false,
    },
    window: windowFacts,
    store,
    files: createFileStore(id),
    secrets: createSecretStore(createShelf(`secrets ${id}`)),
    resources: brokerResources(broker),
    notifications: createNotifications(),

    startInterval(milliseconds, callback) {
      // A page's own timers come once a minute when it has been hidden for a while; a worker's keep time.
      const worker = new Worker(new URL("./interval.worker.ts", import.meta.url), {
        type: "module",
        name: String(milliseconds),
      });
      worker.onmessage = callback;
      return () => worker.terminate();
    },
    createTcpSocket: () => new RelayedTcpSocket(relay),
    createUdpSocket: () => new RelayedUdpSocket(relay),
    httpGet: (address, timeoutMs) => fetchText(`/http?${new URLSearchParams({ address })}`, timeoutMs),
    download,
    createWebView: (holder, options, listener) => new RelayedWebView(holder, options, listener),
    async openUrl(address) {
      const { protocol, href } = new URL(address);
      if (protocol === "mailto:" || protocol === "tel:") location.assign(href);
      else if (protocol === "http:" || protocol === "https:")
        window.open(href, "_blank", "noopener,noreferrer");
      else throw new Error(`Not an address for the outside: ${protocol}`);
    },

    exitApp() {
      relay.close();
      store.flush().finally(() => {
        window.close();
        location.replace("/closed.html");
      });
    },
    restart() {
      store.flush().finally(() => location.reload());
    },
    invokeApp: () => window.focus(),
    setRightToLeft(on) {
      document.documentElement.dir = on ? "rtl" : "ltr";
    },
    onAppState: (handler) =>
      listen(document, "visibilitychange", () => handler(document.hidden ? "inactive" : "active")),
    onBackKey,
    warn: (message) => console.warn(message),
  };
}
