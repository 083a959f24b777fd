import type { TcpSocket, UdpSocket } from "../platform";
import { pack, type ToHost, type ToPage, unpack } from "../relayMessages";
import { giveUp, openHostSocket } from "./hostSocket";

type Listener = (event: ToPage["on"], bytes: Uint8Array) => void;

/** The page's line to its device host, which opens the real sockets. It is opened when first needed, and again after a loss. */
export class Relay {
  readonly #address: string;
  #line: WebSocket | undefined;
  /** What was said before the line stood. */
  #waiting: Uint8Array<ArrayBuffer>[] = [];
  #listeners = new Map<number, Listener>();
  #lastId = 0;

  constructor(address: string) {
    this.#address = address;
  }

  listen(listener: Listener): number {
    // What was said for sockets that are gone may hang on the way. The new line keeps it from arriving.
    if (this.#listeners.size === 0) this.close();
    const id = ++this.#lastId;
    this.#listeners.set(id, listener);
    return id;
  }

  tell(note: ToHost, bytes?: Uint8Array): void {
    const line = this.#line ?? this.#open();
    const message = pack(note, bytes);
    if (line.readyState === WebSocket.OPEN) line.send(message);
    else this.#waiting.push(message);
  }

  /** Ends a socket of which nothing more is to be heard. Without a line the host has ended it already. */
  drop(id: number, way: "end" | "destroy"): void {
    this.#listeners.delete(id);
    if (this.#line) this.tell({ do: way, id });
  }

  /** The host drops every socket of this page. */
  close(): void {
    if (this.#line) giveUp(this.#line);
  }

  #open(): WebSocket {
    const line = openHostSocket(this.#address);
    this.#line = line;
    line.binaryType = "arraybuffer";
    line.onopen = () => {
      for (const message of this.#waiting.splice(0)) line.send(message);
    };
    line.onmessage = (message: MessageEvent<ArrayBuffer>) => {
      const { note, bytes } = unpack<ToPage>(new Uint8Array(message.data));
      const listener = this.#listeners.get(note.id);
      if (note.on === "close") this.#listeners.delete(note.id);
      listener?.(note.on, bytes);
    };
    line.onclose = () => {
      this.#line = undefined;
      this.#waiting = [];
      const cutOff = [...this.#listeners.values()];
      this.#listeners.clear();
      for (const listener of cutOff) {
        listener("error", new Uint8Array());
        listener("close", new Uint8Array());
      }
    };
    return line;
  }
}

const noop = () => {};

export class RelayedTcpSocket implements TcpSocket {
  onConnect = noop;
  onData: (bytes: Uint8Array) => void = noop;
  onError = noop;
  onClose = noop;
  onTimeout = noop;
  readonly #relay: Relay;
  readonly #id: number;
  #idleMilliseconds = 0;
  #connecting = false;
  #closed = false;

  constructor(relay: Relay) {
    this.#relay = relay;
    this.#id = relay.listen((event, bytes) => {
      if (event === "connect") this.onConnect();
      else if (event === "data") this.onData(bytes);
      else if (event === "timeout") this.onTimeout();
      else if (event === "error") this.onError();
      else if (event === "close") this.#close();
    });
  }

  setTimeout(milliseconds: number) {
    this.#idleMilliseconds = milliseconds;
    if (this.#connecting && !this.#closed) this.#relay.tell({ do: "setTimeout", id: this.#id, milliseconds });
  }

  connect(host: string, port: number) {
    this.#connecting = true;
    this.#relay.tell({ do: "connect", id: this.#id, host, port, idleMilliseconds: this.#idleMilliseconds });
  }

  write(bytes: Uint8Array) {
    if (this.#closed || !this.#connecting) throw new Error("The socket is closed");
    this.#relay.tell({ do: "write", id: this.#id }, bytes);
  }

  end() {
    this.#leave("end");
  }

  destroy() {
    this.#leave("destroy");
  }

  #leave(way: "end" | "destroy") {
    this.#relay.drop(this.#id, way);
    // Not left to the host's word: the close must come even when the line to the host is gone.
    queueMicrotask(() => this.#close());
  }

  #close() {
    if (this.#closed) return;
    this.#closed = true;
    this.onClose();
  }
}

export class RelayedUdpSocket implements UdpSocket {
  onMessage: (bytes: Uint8Array) => void = noop;
  readonly #relay: Relay;
  readonly #id: number;
  #bound = noop;
  #failed: (fault: Error) => void = noop;

  constructor(relay: Relay) {
    this.#relay = relay;
    this.#id = relay.listen((event, bytes) => {
      if (event === "bound") this.#bound();
      else if (event === "data") this.onMessage(bytes);
      else if (event === "error") this.#failed(new Error("The socket could not be bound"));
    });
  }

  bind(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#bound = resolve;
      this.#failed = reject;
      this.#relay.tell({ do: "bind", id: this.#id });
    });
  }

  send(bytes: Uint8Array, host: string, port: number) {
    this.#relay.tell({ do: "send", id: this.#id, host, port }, bytes);
  }

  async close() {
    this.#relay.drop(this.#id, "destroy");
  }
}
