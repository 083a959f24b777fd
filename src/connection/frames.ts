import { HEADER_SIZE } from "#/protocol/frame";

export interface Frame {
  readonly type: number;
  readonly crc: number;
  readonly body: Uint8Array;
}

const NOTHING: Uint8Array = new Uint8Array(0);

const frameSize = (bytes: Uint8Array, at: number): number => HEADER_SIZE + (bytes[at] | (bytes[at + 1] << 8));

function frameAt(bytes: Uint8Array, at: number): Frame {
  const crc = bytes[at + 4] | (bytes[at + 5] << 8) | (bytes[at + 6] << 16) | (bytes[at + 7] << 24);
  return {
    type: bytes[at + 2] | (bytes[at + 3] << 8),
    crc: crc >>> 0,
    body: bytes.subarray(at + HEADER_SIZE, at + frameSize(bytes, at)),
  };
}

/** Cuts what a socket delivers into frames, however the bytes are spread over the chunks. */
export class FrameReader {
  private chunk = NOTHING;
  private at = 0;
  /** A frame that began in an earlier chunk, at first its header alone. */
  private part = new Uint8Array(HEADER_SIZE);
  private filled = 0;

  /** Gives the next chunk; the one before must be used up. */
  take(chunk: Uint8Array): void {
    this.chunk = chunk;
    this.at = 0;
  }

  /** The next whole frame; undefined when the chunk is used up. */
  next(): Frame | undefined {
    const { chunk } = this;
    const start = this.at;
    const left = chunk.length - start;
    if (this.filled === 0 && left >= HEADER_SIZE && left >= frameSize(chunk, start)) {
      this.at += frameSize(chunk, start);
      return frameAt(chunk, start);
    }
    while (this.at < chunk.length) {
      const bytes = chunk.subarray(this.at, this.at + this.part.length - this.filled);
      this.part.set(bytes, this.filled);
      this.filled += bytes.length;
      this.at += bytes.length;
      if (this.filled < this.part.length) return undefined;
      const { part } = this;
      if (part.length === frameSize(part, 0)) {
        this.part = new Uint8Array(HEADER_SIZE);
        this.filled = 0;
        return frameAt(part, 0);
      }
      this.part = new Uint8Array(frameSize(part, 0));
      this.part.set(part);
    }
    return undefined;
  }
}
