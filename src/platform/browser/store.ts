import type { TextStore } from "../platform";
import type { Shelf } from "./shelf";

/**
 * The settings, all in memory and written behind: a caller that saves hundreds of them one after another never
 * waits for the disk, and they go there in one transaction. What cannot be written stays in memory.
 */
export class CachedStore implements TextStore {
  readonly #shelf: Shelf<string>;
  #texts: Promise<Map<string, string>> | undefined;
  #readable = true;
  readonly #unwritten = new Set<string>();
  #gathering = false;
  #written: Promise<void> | undefined;

  constructor(shelf: Shelf<string>) {
    this.#shelf = shelf;
  }

  async get(key: string) {
    return (await this.#load()).get(key);
  }

  async set(key: string, text: string) {
    const texts = await this.#load();
    texts.set(key, text);
    this.#unwritten.add(key);
    if (!this.#gathering && this.#readable) this.#written = this.#write(texts);
  }

  /** Resolves when everything set so far is on the disk, or could not be written. */
  async flush(): Promise<void> {
    await this.#texts;
    await this.#written;
  }

  /** What the browser has not taken. */
  async unwritten(): Promise<[string, string][]> {
    await this.flush();
    const texts = await this.#load();
    return [...this.#unwritten].map((key) => [key, texts.get(key) ?? ""]);
  }

  /** Another page has written meanwhile. */
  forget(): void {
    this.#texts = undefined;
    this.#readable = true;
  }

  #load(): Promise<Map<string, string>> {
    this.#texts ??= this.#shelf.entries().then(
      // What is damaged, and no text, counts as missing.
      (entries) => new Map(entries.filter(([, text]) => typeof text === "string")),
      () => {
        // Nothing is written then: what could not be read may be there all the same, and is worth more.
        this.#readable = false;
        return new Map();
      },
    );
    return this.#texts;
  }

  async #write(texts: Map<string, string>) {
    this.#gathering = true;
    // A page that is being left runs what is promised already, but no further task. So no timer gathers the
    // settings: the write waits until a hundred turns of the promises have brought no new one.
    for (let gathered = 0; gathered < this.#unwritten.size; ) {
      gathered = this.#unwritten.size;
      for (let turn = 0; turn < 100; turn++) await undefined;
    }
    this.#gathering = false;
    const keys = [...this.#unwritten];
    this.#unwritten.clear();
    try {
      await this.#shelf.setMany(keys.map((key) => [key, texts.get(key) ?? ""]));
    } catch {
      // Tried again together with the next setting.
      for (const key of keys) this.#unwritten.add(key);
    }
  }
}
