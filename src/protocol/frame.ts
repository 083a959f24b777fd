import { ByteBuffer } from "./codec";
import { trt } from "./types";

export const HEADER_SIZE = 8;
export const MAX_BODY = 65535;

const CRC_OFFSET = 4;

/** The header of a frame. */
export class TRAN_HDR {
  len = 0;
  type: number = trt.trt_NONE_;
  crc = 0;
}

let crcTable: Int32Array | undefined;

function tableOfCrc(): Int32Array {
  if (!crcTable) {
    crcTable = new Int32Array(256);
    for (let i = 0; i < 256; i++) {
      let entry = i;
      for (let bit = 0; bit < 8; bit++) entry = entry & 1 ? (entry >>> 1) ^ 0xedb88320 : entry >>> 1;
      crcTable[i] = entry;
    }
  }
  return crcTable;
}

/** CRC-32 as in zlib, over `bytes` from `start` up to `end`. */
export function crc32(bytes: Uint8Array, start = 0, end = bytes.length): number {
  const table = crcTable ?? tableOfCrc();
  let register = -1;
  for (let i = start; i < end; i++) register = (register >>> 8) ^ table[(register ^ bytes[i]) & 255];
  return ~register >>> 0;
}

export interface Frame {
  readonly type: number;
  readonly body: ByteBuffer;
  /** False when the body is not what was sent. */
  readonly intact: boolean;
}

/** Cuts a byte stream into frames, whatever the pieces in which it arrives. */
export class FrameReader {
  private pieces: Uint8Array[] = [];
  /** What has been read of the first piece. */
  private at = 0;
  private remain = 0;
  /** Nothing can be read before this many bytes are there. */
  private wanted = HEADER_SIZE;

  /** A part of the next frame is here. */
  get isInside(): boolean {
    return this.remain > 0;
  }

  /** Takes the next piece. The frames share its memory, so it must not change afterwards. */
  push(piece: Uint8Array): void {
    if (this.remain === 0) {
      this.pieces = [];
      this.at = 0;
    }
    this.pieces.push(piece);
    this.remain += piece.length;
  }

  /** The next frame that is whole. */
  next(): Frame | undefined {
    if (this.remain < this.wanted) return undefined;
    if (this.pieces.length > 1) this.join();
    const { at } = this;
    const bytes = this.pieces[0];
    const size = HEADER_SIZE + (bytes[at] | (bytes[at + 1] << 8));
    if (this.remain < size) {
      this.wanted = size;
      return undefined;
    }
    this.wanted = HEADER_SIZE;
    this.at += size;
    this.remain -= size;
    const crc = bytes[at + 4] | (bytes[at + 5] << 8) | (bytes[at + 6] << 16) | (bytes[at + 7] << 24);
    return {
      type: bytes[at + 2] | (bytes[at + 3] << 8),
      body: ByteBuffer.over(bytes.subarray(at + HEADER_SIZE, at + size)),
      intact: size === HEADER_SIZE || crc32(bytes, at + HEADER_SIZE, at + size) === crc >>> 0,
    };
  }

  private join(): void {
    const bytes = new Uint8Array(this.remain);
    let end = 0;
    for (const [i, piece] of this.pieces.entries()) {
      const rest = i === 0 ? piece.subarray(this.at) : piece;
      bytes.set(rest, end);
      end += rest.length;
    }
    this.pieces = [bytes];
    this.at = 0;
  }
}

/** The base of everything that travels in a frame, and of the records inside record packets. */
export class Transaction {
  hdr = new TRAN_HDR();
  /** After `prepareSend` the whole frame, ready to be written. */
  data = new ByteBuffer();

  constructor(type: number = trt.trt_NONE_) {
    this.hdr.type = type;
  }

  initWithSize(size: number): void {
    this.putHdr({ len: size, type: trt.trt_NONE_, crc: 0 });
    this.data = new ByteBuffer(size);
  }

  initFromTransaction(other: Transaction): void {
    this.putHdr(other.hdr);
    this.data.initFrom(other.data);
  }

  getHdr(): TRAN_HDR {
    return this.hdr;
  }

  putHdr(header: TRAN_HDR): void {
    this.hdr.len = header.len;
    this.hdr.type = header.type;
    this.hdr.crc = header.crc;
  }

  getData(): ByteBuffer {
    return this.data;
  }

  /** Reads the body from the buffer's cursor on. */
  parseRecv(_body: ByteBuffer): boolean {
    return true;
  }

  /** Builds the frame in `data`. False when the body is longer than a frame can say. */
  prepareSend(): boolean {
    const size = this.getSendDataSize();
    if (size - HEADER_SIZE > MAX_BODY) return false;
    this.hdr.len = size - HEADER_SIZE;
    this.data = new ByteBuffer(size);
    this.data.putShort(this.hdr.len);
    this.data.putShort(this.hdr.type);
    this.data.putUint(0);
    this.writeBody(this.data);
    this.setSendCRC();
    return true;
  }

  /** The size of the whole frame. */
  getSendDataSize(): number {
    return HEADER_SIZE + this.bodySize();
  }

  bodySize(): number {
    return 0;
  }

  writeBody(_buffer: ByteBuffer): void {}

  setSendCRC(): void {
    this.hdr.crc = crc32(this.data.array(), HEADER_SIZE);
    const cursor = this.data.getPosition();
    this.data.position(CRC_OFFSET);
    this.data.putUint(this.hdr.crc);
    this.data.position(cursor);
  }

  static reflect(value: number, bits: number): number {
    let reflected = 0;
    for (let i = 0; i < bits; i++) if (value & (1 << i)) reflected |= 1 << (bits - 1 - i);
    return reflected >>> 0;
  }

  static initCRC32(): void {
    tableOfCrc();
  }

  static isInitCRC32(): boolean {
    return crcTable !== undefined;
  }

  static calcCRC(bytes: Uint8Array, count: number): number {
    return crc32(bytes, 0, count);
  }

  static checkCRC(crc: number, body: ByteBuffer): boolean {
    return crc32(body.array()) === crc >>> 0;
  }
}
