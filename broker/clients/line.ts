import type { Socket } from "node:net";
import { FrameReader, HEADER_SIZE, type Transaction } from "#/protocol/frame";
import type { Faults } from "../interface";

/** A client that does not read must not fill the memory. */
const LONGEST_QUEUE = 16 * 1024 * 1024;

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds));

/** The connection of one client, with the faults that a test wants. */
export class Line {
  private readonly reader = new FrameReader();
  /** What goes out byte by byte does so in order. */
  private dripping: Promise<void> = Promise.resolve();

  constructor(
    private readonly socket: Socket,
    private readonly faults: Faults,
    onFrame: (type: number, body: Uint8Array) => void,
    onClose: () => void,
  ) {
    socket.setNoDelay(true);
    socket.on("error", () => {});
    socket.on("close", onClose);
    socket.on("data", (chunk) => {
      this.reader.push(chunk);
      for (let frame = this.reader.next(); frame; frame = this.reader.next()) {
        if (!frame.intact) return this.cut();
        onFrame(frame.type, frame.body.array());
      }
    });
  }

  private get isOpen(): boolean {
    return this.socket.writable;
  }

  send(message: Transaction): void {
    if (!message.prepareSend()) throw new Error(`A message of type ${message.hdr.type} is too long`);
    this.write(message.getData().array());
  }

  write(bytes: Uint8Array): void {
    if (this.faults.silence || !this.isOpen) return;
    let sent = bytes;
    if (this.faults.damageNextFrame && bytes.length > HEADER_SIZE) {
      this.faults.damageNextFrame = false;
      sent = bytes.slice();
      sent[sent.length - 1] ^= 0xff;
    }
    if (this.faults.cutAfter <= sent.length) {
      this.socket.write(sent.subarray(0, this.faults.cutAfter));
      this.socket.destroySoon();
      this.faults.cutAfter = Number.POSITIVE_INFINITY;
      return;
    }
    this.faults.cutAfter -= sent.length;
    if (this.faults.singleBytes) this.dripping = this.dripping.then(() => this.drip(sent));
    else this.socket.write(sent);
    if (this.socket.writableLength > LONGEST_QUEUE) this.cut();
  }

  private async drip(bytes: Uint8Array): Promise<void> {
    for (let i = 0; i < bytes.length && this.isOpen; i++) {
      this.socket.write(bytes.subarray(i, i + 1));
      await new Promise(setImmediate);
    }
  }

  /** Waits as long as a slow server lets its dictionaries wait. */
  async loadDelay(): Promise<void> {
    if (this.faults.loadDelay > 0) await pause(this.faults.loadDelay);
  }

  end(): void {
    this.socket.end();
  }

  cut(): void {
    this.socket.destroy();
  }
}
