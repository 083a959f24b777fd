import * as dgram from "node:dgram";
import * as net from "node:net";
import { fetchText } from "./fetchText";
import type {
  DeviceFacts,
  FileStore,
  Platform,
  SecretStore,
  TcpSocket,
  TextStore,
  UdpSocket,
  WindowFacts,
} from "./platform";
import { type BrokerFile, brokerResources } from "./resources";
import { appVersion, buildVersion } from "./version";

export interface NodePlatformOptions extends Partial<Omit<Platform, "device" | "window" | "resources">> {
  device?: Partial<DeviceFacts>;
  window?: Partial<WindowFacts>;
  resources?: Partial<BrokerFile>;
}

/**
 * The device for tests and tools: real sockets, everything else in memory. Any part can be replaced;
 * an app that starts again on the same device is handed the `store`, `files` and `secrets` of the first.
 */
export function createNodePlatform(options: NodePlatformOptions = {}): Platform {
  const { device, window, resources, ...parts } = options;
  return {
    device: {
      os: "android",
      apiLevel: 35,
      isTablet: false,
      appVersion,
      buildVersion,
      userAgent: "Quilo",
      locales: [{ languageCode: "en", languageTag: "en-US" }],
      isFolding: async () => false,
      ...device,
    },
    window: {
      width: 360,
      height: 740,
      fontScale: 1,
      insets: async () => ({ top: 0, right: 0, bottom: 0, left: 0 }),
      onChange: () => noop,
      onKeyboard: () => noop,
      dismissKeyboard: noop,
      ...window,
    },
    resources: brokerResources({ package_id: "quilo.test", ...resources }),
    store: createMemoryStore(),
    files: createMemoryFiles(),
    secrets: createMemorySecrets(),
    notifications: {
      requestPermission: async () => {},
      show: async () => {},
      cancel: async () => {},
      cancelAll: async () => {},
      onPress: () => noop,
    },
    startInterval(milliseconds, callback) {
      const timer = setInterval(callback, milliseconds);
      return () => clearInterval(timer);
    },
    createTcpSocket: () => new NodeTcpSocket(),
    createUdpSocket: () => new NodeUdpSocket(),
    httpGet: fetchText,
    download: () => Promise.reject(new Error("This device has no downloads")),
    loadWebView: () => Promise.reject(new Error("This device shows no pages")),
    openUrl: async () => {},
    claimStorage: async () => {},
    protectStorage: noop,
    askBeforeLeaving: () => noop,
    exitApp: noop,
    restart: noop,
    invokeApp: noop,
    setRightToLeft: noop,
    onAppState: () => noop,
    onBackKey: () => noop,
    warn: (message) => console.warn(message),
    ...parts,
  };
}

function noop() {}

function createMemoryStore(): TextStore {
  const texts = new Map<string, string>();
  return {
    get: async (key) => texts.get(key),
    async set(key, text) {
      texts.set(key, text);
    },
  };
}

function createMemorySecrets(): SecretStore {
  const passwords = new Map<string, string>();
  return {
    get: async (user) => passwords.get(user),
    async put(user, password) {
      passwords.set(user, password);
    },
    async remove(user) {
      passwords.delete(user);
    },
  };
}

function createMemoryFiles(): FileStore {
  const files = new Map<string, string>();
  const directories = new Set<string>();
  return {
    documents: "/documents",
    async makeDirectory(path) {
      directories.add(path);
    },
    async readText(path) {
      const text = files.get(path);
      if (text === undefined) throw new Error(`No file ${path}`);
      return text;
    },
    async writeText(path, text) {
      files.set(path, text);
    },
    exists: async (path) => files.has(path) || directories.has(path),
    async remove(path) {
      files.delete(path);
      directories.delete(path);
    },
  };
}

export class NodeTcpSocket implements TcpSocket {
  onConnect = noop;
  onData: (bytes: Uint8Array) => void = noop;
  onError = noop;
  onClose = noop;
  onTimeout = noop;
  readonly #socket = new net.Socket();

  constructor() {
    this.#socket.setNoDelay(true);
    this.#socket.on("connect", () => this.onConnect());
    this.#socket.on("data", (bytes) => this.onData(bytes));
    this.#socket.on("error", () => this.onError());
    this.#socket.on("timeout", () => this.onTimeout());
    this.#socket.on("close", () => this.onClose());
  }

  setTimeout(milliseconds: number) {
    this.#socket.setTimeout(milliseconds);
  }

  connect(host: string, port: number) {
    // Node would take an empty host for this machine, and throw on a port that cannot be one.
    if (host === "" || !(Number.isInteger(port) && port >= 1 && port <= 65535)) {
      this.#socket.destroy(new Error("No such address"));
    } else {
      this.#socket.connect(port, host);
    }
  }

  write(bytes: Uint8Array) {
    if (this.#socket.destroyed || !this.#socket.writable) throw new Error("The socket is closed");
    this.#socket.write(bytes);
  }

  /** Sends what is still waiting, then closes without waiting for the other side to do the same. */
  end() {
    if (this.#socket.connecting) this.#socket.destroy();
    else this.#socket.destroySoon();
  }

  /** What the other side has not received yet goes nowhere; the system would go on sending it for minutes. */
  destroy() {
    if (this.#socket.pending || !this.#socket.writable) this.#socket.destroy();
    else this.#socket.resetAndDestroy();
  }

  /** While paused nothing is read, so the other side has to wait. */
  setPaused(on: boolean) {
    if (on) this.#socket.pause();
    else this.#socket.resume();
  }

  /** Bytes written that the system has not taken yet. */
  get unsent(): number {
    return this.#socket.writableLength;
  }
}

export class NodeUdpSocket implements UdpSocket {
  onMessage: (bytes: Uint8Array) => void = noop;
  readonly #socket = dgram.createSocket("udp4");
  #closed: Promise<void> | undefined;

  constructor() {
    this.#socket.on("error", noop);
    this.#socket.on("message", (bytes) => this.onMessage(bytes));
  }

  bind(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#socket.once("error", reject);
      this.#socket.bind(0, () => {
        this.#socket.off("error", reject);
        resolve();
      });
    });
  }

  send(bytes: Uint8Array, host: string, port: number) {
    // Node would take an empty host for this machine.
    if (host === "") return;
    try {
      this.#socket.send(bytes, port, host, noop);
    } catch {
      // A port that cannot be one, or a socket already closed: like any other lost datagram.
    }
  }

  close(): Promise<void> {
    this.#closed ??= new Promise((resolve) => this.#socket.close(() => resolve()));
    return this.#closed;
  }
}
