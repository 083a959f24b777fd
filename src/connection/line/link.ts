import { platform } from "#/platform";
import type { ByteBuffer } from "#/protocol/codec";
import { FrameReader, type Transaction } from "#/protocol/frame";
import { GivenUp } from "./funnel";

const IDLE_TIMEOUT = 20000;

/** Whom a link tells what happens on it. */
interface LinkOwner {
  onConnect(): void;
  /** Bytes have come, or a frame is handled: the server is not silent. */
  onLife(): void;
  /** The next frame waits for a promise that this gives. */
  onFrame(type: number, body: ByteBuffer): unknown;
  /** Nothing has moved on the socket for long. */
  onIdle(): void;
  /** The socket has closed, and all that it brought is handled. */
  onEnd(): void;
}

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
    private readonly owner: LinkOwner,
    host: string,
    port: number,
  ) {
    const { socket } = this;
    socket.onConnect = () => {
      if (this.deaf) return;
      this.connectedAt = Date.now();
      owner.onConnect();
    };
    socket.onData = (bytes) => {
      if (this.deaf) return;
      this.chunks.push(bytes);
      void this.onReadyRead();
    };
    socket.onError = () => socket.destroy();
    socket.onTimeout = () => owner.onIdle();
    socket.onClose = () => {
      this.closed = true;
      if (!this.handling || this.deaf) this.owner.onEnd();
    };
    socket.setTimeout(IDLE_TIMEOUT);
    socket.connect(host, port);
  }

  get alive(): boolean {
    return !this.deaf && !this.closed;
  }

  /** A message is on its way: the next bytes belong to it. */
  get receives(): boolean {
    return this.frames.isInside;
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

  /** Closes for a fault; the owner then hears of the close as of any other. */
  drop(): void {
    this.deaf = true;
    this.chunks = [];
    if (this.closed) this.owner.onEnd();
    else this.socket.destroy();
  }

  private async onReadyRead(): Promise<void> {
    this.owner.onLife();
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
    if (this.closed) this.owner.onEnd();
  }

  private async onProcessRead(chunk: Uint8Array): Promise<void> {
    const { owner, frames } = this;
    frames.push(chunk);
    for (let frame = frames.next(); frame && !this.deaf; frame = frames.next()) {
      if (!frame.intact) {
        platform.warn(`CRC error. Transaction type: ${frame.type}`);
        this.drop();
        return;
      }
      const wait = owner.onFrame(frame.type, frame.body);
      if (wait instanceof Promise) await wait;
      owner.onLife();
    }
  }
}
