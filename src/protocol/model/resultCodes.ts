import { LANG_ENGLISH } from "#/core/enums";
import { TVersion } from "#/core/version";
import { escapeText, readFields, readRecords, writeRecords } from "./cache";

const FILE_FORMAT = "1";

type Texts = Pick<TTResults, "dv" | "LCID" | "keys">;

/** The server's texts for its result codes, in one language. Answers to requests carry the codes alone. */
export class TTResults {
  dv = new TVersion();
  LCID = LANG_ENGLISH;
  keys = new Map<number, string>();

  constructor(other?: Texts) {
    if (other) this.set(other);
  }

  set(other: Texts): void {
    this.dv = TVersion.createCopy(other.dv);
    this.LCID = other.LCID;
    this.keys = new Map(other.keys);
  }

  getResultStr(code: number): string | undefined {
    return this.keys.get(code);
  }

  /** The version held for that language; none when the texts are in another. 0 asks for the version whatever the language. */
  getVer(language: number): TVersion {
    return language === 0 ? this.dv : this.getVerForLCID(language);
  }

  getVerForLCID(language: number): TVersion {
    return this.dv.getVerForLCID(this.LCID, language);
  }

  getLCID(): number {
    return this.LCID;
  }

  clear(): void {
    this.set(new TTResults());
  }

  async load(path: string): Promise<void> {
    this.keys.clear();
    this.dv.putNone();
    const [, version, language, ...texts] = await readRecords(path);
    if (language === undefined) return;
    this.dv.fromString(version);
    this.LCID = Number.parseInt(language, 10);
    for (const record of texts) {
      const [code, text] = readFields(record);
      const id = Number.parseInt(code, 10);
      if (text !== undefined && !Number.isNaN(id)) this.keys.set(id, text);
    }
  }

  async save(path: string): Promise<void> {
    const texts = [...this.keys].map(([code, text]) => `${code};${escapeText(text)}`);
    await writeRecords(path, [FILE_FORMAT, this.dv.toString(), String(this.LCID), ...texts]);
  }
}
