export enum VER {
  NONE = 0,
  INIT = 1,
}

/**
 * Keeps the low byte: "300" gives 44, and text without a leading number gives 0, since NaN & 255
 * is 0.
 */
const leadingNumber = (text: string): number => Number.parseInt(text, 10) & 255;

/** A version of four bytes. 0.0.0.0 says that there is no version, so nothing is cached. */
export class TVersion {
  nVer1: number;
  nVer2: number;
  nVer3: number;
  nVer4: number;

  /**
   * With another version given, the four numbers after it are ignored.
   */
  constructor(other?: TVersion, ver1 = 0, ver2 = 0, ver3 = 0, ver4: number = VER.INIT) {
    this.nVer1 = other ? other.nVer1 : ver1;
    this.nVer2 = other ? other.nVer2 : ver2;
    this.nVer3 = other ? other.nVer3 : ver3;
    this.nVer4 = other ? other.nVer4 : ver4;
  }

  static create(ver1 = 0, ver2 = 0, ver3 = 0, ver4: number = VER.INIT): TVersion {
    return new TVersion(undefined, ver1, ver2, ver3, ver4);
  }

  static createNone(): TVersion {
    return TVersion.create(0, 0, 0, VER.NONE);
  }

  static createCopy(other: TVersion): TVersion {
    return new TVersion(other);
  }

  /** Reads the app's own version, four numbers joined by points. */
  static fromPointString(text: string): TVersion {
    const parts = text.split(".");
    return parts.length > 3
      ? TVersion.create(...(parts.slice(0, 4).map(leadingNumber) as [number, number, number, number]))
      : new TVersion();
  }

  /** The packed value, unsigned. */
  get(): number {
    return ((this.nVer1 << 24) | (this.nVer2 << 16) | (this.nVer3 << 8) | this.nVer4) >>> 0;
  }

  getInt(): number {
    return this.get();
  }

  /**
   * Takes signed numbers too: -1 gives 255 four times.
   */
  put(packed: number): void {
    this.nVer1 = packed >>> 24;
    this.nVer2 = (packed >>> 16) & 255;
    this.nVer3 = (packed >>> 8) & 255;
    this.nVer4 = packed & 255;
  }

  initFromInt(packed: number): void {
    this.put(packed);
  }

  putNone(): void {
    this.put(0);
  }

  isNone(): boolean {
    return this.get() === 0;
  }

  less(other: TVersion): boolean {
    return this.get() < other.get();
  }

  more(other: TVersion): boolean {
    return this.get() > other.get();
  }

  /** Texts cached in another language do not count as cached. */
  getVerForLCID(cachedLanguage: number, wantedLanguage: number): TVersion {
    return cachedLanguage === wantedLanguage ? new TVersion(this) : TVersion.createNone();
  }

  getVerForLCID2(packed: number): TVersion {
    // The shift makes a signed argument comparable, as get() is never negative.
    return this.get() === packed >>> 0 ? new TVersion(this) : TVersion.createNone();
  }

  /** The form that the cache files begin with. */
  toString(firstThree = false): string {
    const parts = [this.nVer1, this.nVer2, this.nVer3];
    if (!firstThree) parts.push(this.nVer4);
    return parts.join(", ");
  }

  toString1(): string {
    return `${this.nVer1}.${this.nVer2}.${this.nVer3}`;
  }

  /**
   * Reads what toString writes, blank after the comma included. Fewer than three parts change
   * nothing, and exactly three leave the fourth number as it was.
   */
  fromString(text: string): void {
    const parts = text.split(", ").map(leadingNumber);
    if (parts.length < 3) return;
    [this.nVer1, this.nVer2, this.nVer3] = parts;
    if (parts.length > 3) this.nVer4 = parts[3];
  }
}
