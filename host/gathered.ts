const GATHER_MS = 40;
/** A page hears nothing until a whole message is there, and gives up a line that is silent for long. */
const LARGEST = 1 << 12;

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
    if (!this.timer || this.size >= LARGEST) this.flush();
  }

  flush(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (this.size === 0) return;
    const bytes = Buffer.concat(this.pieces);
    for (let at = 0; at < bytes.length; at += LARGEST) this.send(bytes.subarray(at, at + LARGEST));
    this.pieces = [];
    this.size = 0;
    this.timer = setTimeout(() => this.flush(), GATHER_MS);
  }
}
