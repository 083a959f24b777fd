import { fetchText } from "../fetchText";
import type { Platform } from "../platform";
import { type BrokerFile, brokerResources } from "../resources";
import { appVersion, buildVersion } from "../version";
import { ifGranted } from "./asking";
import { guards, onBackKey } from "./backKey";
import { download } from "./download";
import { createFileStore } from "./files";
import { startInterval } from "./interval";
import { createNotifications } from "./notifications";
import { openUrl } from "./openUrl";
import { Relay, RelayedTcpSocket, RelayedUdpSocket } from "./relay";
import { createSecretStore } from "./secrets";
import { createShelf } from "./shelf";
import { CachedStore } from "./store";
import { createWindowFacts, listen } from "./window";

const SMALLEST_TABLET = 600;

/** The device as a page has it: the browser gives most of it, the device host that served the page the rest. */
export function createBrowserPlatform(broker: BrokerFile): Platform {
  const id = broker.package_id;
  const relay = new Relay(`ws://${location.host}/relay`);
  const store = new CachedStore(createShelf(`settings ${id}`));
  const isFirst = holdLock(id, { ifAvailable: true });
  void isFirst.then((first) => {
    // The browser opens it while the rest of the app is still being read.
    void store.get("");
    if (first) for (const [key, text] of broughtAlong()) void store.set(key, text);
  });
  const windowFacts = createWindowFacts();

  return {
    device: {
      os: "android",
      apiLevel: 35,
      isTablet: Math.min(screen.width, screen.height) >= SMALLEST_TABLET,
      appVersion,
      buildVersion,
      userAgent: navigator.userAgent,
      locales: languageTags().map((tag) => ({ languageCode: tag.split("-")[0], languageTag: tag })),
      isFolding: async () => false,
    },
    window: windowFacts,
    store,
    files: createFileStore(id, createShelf(`files ${id}`)),
    secrets: createSecretStore(createShelf(`secrets ${id}`)),
    resources: brokerResources(broker),
    notifications: createNotifications(),

    startInterval,
    createTcpSocket: () => new RelayedTcpSocket(relay),
    createUdpSocket: () => new RelayedUdpSocket(relay),
    httpGet: (address, timeoutMs) => fetchText(`/http?${new URLSearchParams({ address })}`, timeoutMs),
    download,
    loadWebView: async () => (await import("./webView")).RelayedWebView,
    openUrl,

    async claimStorage(beforeWaiting) {
      if (await isFirst) return;
      await beforeWaiting();
      await holdLock(id);
      store.forget();
    },
    protectStorage: () => void ifGranted(() => navigator.storage.persist()),
    askBeforeLeaving: () => listen(window, "beforeunload", (event) => event.preventDefault()),
    exitApp(line) {
      relay.close();
      store.flush().finally(async () => {
        window.close();
        await guards.leave();
        location.replace(
          `/closed.html#${new URLSearchParams({ line, lang: document.documentElement.lang })}`,
        );
      });
    },
    restart() {
      store
        .unwritten()
        .then(bringAlong)
        .finally(() => location.reload());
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

/** On Linux some browsers hand on the system's own names, as "C" or "en-US@posix", at which `Intl` throws. */
const languageTags = (): string[] =>
  navigator.languages.flatMap((name) => name.match(/^[a-z]{2,3}(-[a-z\d]+)*/i)?.[0] ?? []);

/** A browser that stores nothing keeps a page's state all the same while that is loaded anew: a chosen language lasts. */
const bringAlong = (settings: [string, string][]) => history.replaceState({ ...history.state, settings }, "");

function broughtAlong(): [string, string][] {
  const { settings = [], ...state } = history.state ?? {};
  history.replaceState(state, "");
  return settings;
}

/** False when another page has it. The browser takes it back when the page goes. */
const holdLock = (name: string, options: LockOptions = {}): Promise<boolean> =>
  new Promise((resolve) => {
    const request = ifGranted(() =>
      navigator.locks.request(name, options, (lock) => {
        resolve(lock !== null);
        return lock && new Promise(() => {});
      }),
    );
    // A browser that is set to keep no site data has no locks either, nor anything that they would guard.
    void request.then(() => resolve(true));
  });
