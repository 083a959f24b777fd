import type { TextStore } from "../platform";
import type { Shelf } from "./shelf";

/**
 * The settings, all in memory, and written behind: while one transaction is under way, every further
 * write waits for the next. A caller that saves hundreds of settings one after another never waits for the disk.
 */
export class CachedStore implements TextStore {
  readonly #shelf: Shelf<string>;
  #texts: Promise<Map<string, string>> | undefined;
  #unwritten = new Map<string, string>();
  #writing: Promise<void> | undefined;

  constructor(shelf: Shelf<string>) {
    this.#shelf = shelf;
  }

  async get(key: string) {
    return (await this.#load()).get(key);
  }

  async set(key: string, text: string) {
    (await this.#load()).set(key, text);
    this.#unwritten.set(key, text);
    this.#writing ??= this.#write();
  }

  /** Resolves when everything set so far is on the disk, or could not be written. */
  async flush(): Promise<void> {
    await this.#texts;
    await this.#writing;
  }

  #load(): Promise<Map<string, string>> {
    this.#texts ??= this.#shelf.entries().then(
      (entries) => new Map(entries),
      (fault) => {
        this.#texts = undefined;
        throw fault;
      },
    );
    return this.#texts;
  }

  async #write() {
    try {
      while (this.#unwritten.size > 0) {
        const batch = this.#unwritten;
        this.#unwritten = new Map();
        try {
          await this.#shelf.setMany([...batch]);
        } catch {
          // Tried again together with the next write.
          this.#unwritten = new Map([...batch, ...this.#unwritten]);
          return;
        }
      }
    } finally {
      this.#writing = undefined;
    }
  }
}
