import { createStore, entries, get, promisifyRequest, update } from "idb-keyval";
import { createPatience } from "./asking";

/** Where the browser keeps values by key, over a restart. All of it rejects when the browser stores nothing. */
export interface Shelf<Value> {
  entries(): Promise<[string, Value][]>;
  get(key: string): Promise<Value | undefined>;
  /** All of them in one transaction. What has no value is taken off. */
  setMany(values: [string, Value | undefined][]): Promise<void>;
  /** Keeps what is there already; answers with what is there afterwards. */
  setIfMissing(key: string, value: Value): Promise<Value>;
}

const patiently = createPatience();

export function createShelf<Value>(name: string): Shelf<Value> {
  const open = createStore(name, "values");
  const store: typeof open = (mode, use) => patiently(async () => open(mode, use));
  return {
    entries: () => entries<string, Value>(store),
    get: (key) => get<Value>(key, store),
    setMany: (values) =>
      store("readwrite", (shelf) => {
        for (const [key, value] of values) {
          if (value === undefined) shelf.delete(key);
          else shelf.put(value, key);
        }
        // Without this word the transaction of a page that is being left is given up.
        shelf.transaction.commit();
        return promisifyRequest(shelf.transaction);
      }),
    async setIfMissing(key, value) {
      await update<Value>(key, (old) => old ?? value, store);
      return (await get<Value>(key, store)) ?? value;
    },
  };
}
