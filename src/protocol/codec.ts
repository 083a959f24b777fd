/*
 * Lays numbers, 64-bit ids and UTF-16 text into bytes and reads them back. One cursor serves both
 * reading and writing, so a buffer that was just filled must be set back to 0 before it is read.
 * Reads by cursor first reserve their bytes through one bounds check, while writes leave that to
 * the DataView and the typed array, which throw.
 */
import { Int64 } from "#/core/ids";

const NO_BYTES = new Uint8Array(0);
/**
 * Works this early because function declarations are hoisted.
 */
const NO_VIEW = viewOf(NO_BYTES);

/**
 * A little-endian byte buffer of fixed size with a cursor. Reads past its end give zeros and leave the cursor,
 * so no message from outside can make a reader fail; writes past its end throw.
 */
export class ByteBuffer {
  private bytes: Uint8Array = NO_BYTES;
  private view = NO_VIEW;
  private cursor = 0;

  constructor(size = 0) {
    if (size > 0) this.use(new Uint8Array(size));
  }

  /** A buffer over these bytes themselves, not over a copy. */
  static over(bytes: Uint8Array): ByteBuffer {
    const buffer = new ByteBuffer();
    buffer.use(bytes);
    return buffer;
  }

  /**
   * The array and its view must cover the same bytes, so they are only ever replaced together
   * here. This also rewinds the cursor.
   */
  private use(bytes: Uint8Array): void {
    this.bytes = bytes;
    this.view = viewOf(bytes);
    this.cursor = 0;
  }

  initFrom(other: ByteBuffer): void {
    this.use(other.bytes.slice());
  }

  fromArray(bytes: ArrayLike<number>): void {
    this.use(Uint8Array.from(bytes));
  }

  clear(): void {
    this.use(NO_BYTES);
  }

  capacity(): number {
    return this.bytes.length;
  }

  array(): Uint8Array {
    return this.bytes;
  }

  /**
   * The offset is not checked: beyond the end, reads give zeros and `remain` turns negative.
   */
  position(offset?: number): number {
    if (offset !== undefined) this.cursor = offset;
    return this.cursor;
  }

  getPosition(): number {
    return this.cursor;
  }

  remain(): number {
    return this.bytes.length - this.cursor;
  }

  /**
   * Only the low eight bits are kept, so 300 is written as 44. A failed write throws before the
   * cursor moves.
   */
  putByte(value: number): void {
    this.view.setUint8(this.cursor, value);
    this.cursor += 1;
  }

  putShort(value: number): void {
    this.view.setUint16(this.cursor, value, true);
    this.cursor += 2;
  }

  putInt(value: number): void {
    this.view.setInt32(this.cursor, value, true);
    this.cursor += 4;
  }

  putUint(value: number): void {
    this.view.setUint32(this.cursor, value, true);
    this.cursor += 4;
  }

  putFloat(value: number): void {
    this.view.setFloat32(this.cursor, value, true);
    this.cursor += 4;
  }

  putDouble(value: number): void {
    this.view.setFloat64(this.cursor, value, true);
    this.cursor += 8;
  }

  /**
   * The left half takes the lower four bytes; `getLong` relies on the same order.
   */
  putLong(value: Int64): void {
    this.putUint(value.left);
    this.putUint(value.right);
  }

  putUint64(value: Int64): void {
    this.putLong(value);
  }

  /** The code units alone, without a count. */
  putString(text: string): void {
    for (let i = 0; i < text.length; i++) this.putShort(text.charCodeAt(i));
  }

  /**
   * Copies all bytes of the other buffer, wherever its cursor stands.
   */
  putArray(other: ByteBuffer): void {
    this.bytes.set(other.bytes, this.cursor);
    this.cursor += other.bytes.length;
  }

  /**
   * Reserves `width` bytes and returns where they start, or -1 with the cursor unmoved. With 3
   * bytes and the cursor at 1, a width of 4 would end at 5, so the answer is -1.
   */
  private take(width: number): number {
    const at = this.cursor;
    if (at + width > this.bytes.length) return -1;
    this.cursor = at + width;
    return at;
  }

  getByte(): number {
    const at = this.take(1);
    return at < 0 ? 0 : this.view.getUint8(at);
  }

  getShort(): number {
    const at = this.take(2);
    return at < 0 ? 0 : this.view.getUint16(at, true);
  }

  getInt(): number {
    const at = this.take(4);
    return at < 0 ? 0 : this.view.getInt32(at, true);
  }

  getFloat(): number {
    const at = this.take(4);
    return at < 0 ? 0 : this.view.getFloat32(at, true);
  }

  getDouble(): number {
    const at = this.take(8);
    return at < 0 ? 0 : this.view.getFloat64(at, true);
  }

  getLong(): Int64 {
    const at = this.take(8);
    return at < 0 ? new Int64(0, 0) : this.getUint64(at, true);
  }

  /**
   * Reads at a fixed offset and ignores the cursor. The byte order applies inside each half; the
   * left half comes first in either case.
   */
  getUint64(offset: number, littleEndian: boolean): Int64 {
    if (offset < 0 || offset + 8 > this.bytes.length) return new Int64(0, 0);
    return new Int64(
      this.view.getUint32(offset, littleEndian),
      this.view.getUint32(offset + 4, littleEndian),
    );
  }

  /**
   * All or nothing: if even one unit is lacking, the text is empty and nothing is consumed.
   */
  getString(units: number): string {
    const at = this.take(units * 2);
    if (at < 0) return "";
    let text = "";
    for (let i = 0; i < units; i++) text += String.fromCharCode(this.view.getUint16(at + 2 * i, true));
    return text;
  }
}

function viewOf(bytes: Uint8Array): DataView {
  // The bytes may be a window into a larger buffer; without the offset the view would start at
  // that buffer's beginning.
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}
