const GATHER_MS = 40;
const LARGE = 1 << 14;

/**
 * What one server sends, in few messages: each costs the page far more than the bytes in it, and a fast market sends
 * hundreds of tiny pieces a second. What comes after a pause goes out at once; the next message then gathers for a while.
 */
export class Gathered {
  private pieces: Uint8Array[] = [];
  private size = 0;
  private timer: NodeJS.Timeout | undefined;

  constructor(private readonly send: (bytes: Uint8Array) => void) {}

  add(bytes: Uint8Array): void {
    this.pieces.push(bytes);
    this.size += bytes.length;
    if (!this.timer || this.size >= LARGE) this.flush();
  }

  flush(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (this.size === 0) return;
    this.send(Buffer.concat(this.pieces));
    this.pieces = [];
    this.size = 0;
    this.timer = setTimeout(() => this.flush(), GATHER_MS);
  }
}
