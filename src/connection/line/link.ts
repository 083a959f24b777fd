import { platform } from "#/platform";
import { FrameReader, type Transaction } from "#/protocol/frame";
import type { Engine } from "../Engine";
import { startAuthorization } from "../logon/logon";
import { GivenUp } from "./funnel";
import { handlers } from "./handlers";
import { onReconnect } from "./reconnection";

const IDLE_TIMEOUT = 20000;

/**
 * One TCP connection. Every attempt makes its own, so that nothing which an earlier socket still delivers can
 * reach a later one.
 */
export class Link {
  /** When the socket connected. */
  connectedAt = 0;

  private readonly socket = platform.createTcpSocket();
  private readonly frames = new FrameReader();
  /** Received and waiting: frames are handled one after another, also while a handler waits. */
  private chunks: Uint8Array[] = [];
  private handling = false;
  /** What arrives no longer counts. */
  private deaf = false;
  private closed = false;

  constructor(
    private readonly engine: Engine,
    host: string,
    port: number,
  ) {
    const { socket } = this;
    socket.onConnect = () => {
      if (this.deaf) return;
      this.connectedAt = Date.now();
      void startAuthorization(engine);
    };
    socket.onData = (bytes) => {
      if (this.deaf) return;
      this.chunks.push(bytes);
      void this.onReadyRead();
    };
    socket.onError = () => socket.destroy();
    socket.onTimeout = () => {
      if (!engine.ignoreTimeoutEvent) this.drop();
    };
    socket.onClose = () => {
      this.closed = true;
      if (!this.handling || this.deaf) this.end();
    };
    socket.setTimeout(IDLE_TIMEOUT);
    socket.connect(host, port);
  }

  get alive(): boolean {
    return !this.deaf && !this.closed;
  }

  /**
   * False when the message cannot be built. A line that breaks under it is no failure here:
   * the close that follows decides what happens next.
   */
  send(message: Transaction): boolean {
    if (!message.prepareSend()) return false;
    if (!this.alive) return true;
    try {
      this.socket.write(message.getData().array());
    } catch {
      this.drop();
    }
    return true;
  }

  /** Closes for a fault; the engine then hears of the close as of any other. */
  drop(): void {
    this.deaf = true;
    this.chunks = [];
    if (this.closed) this.end();
    else this.socket.destroy();
  }

  /** Closes, and the engine hears nothing more. */
  retire(): void {
    if (this.engine.link === this) this.engine.link = undefined;
    this.drop();
  }

  private end(): void {
    if (this.engine.link === this) void onReconnect(this.engine);
  }

  private async onReadyRead(): Promise<void> {
    this.engine.ping_time_recv = Date.now();
    if (this.handling) return;
    this.handling = true;
    try {
      for (let chunk = this.chunks.shift(); chunk; chunk = this.chunks.shift())
        await this.onProcessRead(chunk);
    } catch (error) {
      if (!(error instanceof GivenUp))
        platform.warn(`A message from the server could not be handled: ${error}`);
      this.drop();
    }
    this.handling = false;
    // What the server said before it closed counts: the reason of a refusal comes this way.
    if (this.closed) this.end();
  }

  private async onProcessRead(chunk: Uint8Array): Promise<void> {
    const { engine, frames } = this;
    frames.push(chunk);
    for (let frame = frames.next(); frame && !this.deaf; frame = frames.next()) {
      if (!frame.intact) {
        platform.warn(`CRC error. Transaction type: ${frame.type}`);
        this.drop();
        return;
      }
      const wait = handlers.get(frame.type)?.(engine, frame.body);
      if (wait instanceof Promise) await wait;
      engine.ping_time_recv = Date.now();
    }
  }
}
