/*
 * Checks `CachedStore` against a shelf held in memory. The shelf's map shows what was written, a
 * counter how many times, and a switch makes reading and writing fail. As settings reach the shelf
 * later than `set` resolves, the tests call `flush` before they look into the map.
 */
import { beforeEach, expect, test } from "vitest";
import type { Shelf } from "./shelf";
import { CachedStore } from "./store";

let kept: Map<string, string>;
let writes: number;
let broken: boolean;
const shelf = {
  async entries() {
    if (broken) throw new Error("No storage");
    return [...kept];
  },
  async setMany(values) {
    if (broken) throw new Error("Disk full");
    await new Promise((resolve) => setTimeout(resolve, 1));
    writes++;
    // A value of undefined is kept as an empty text here, not taken off.
    for (const [key, text] of values) kept.set(key, text ?? "");
  },
} as Shelf<string>;

beforeEach(() => {
  kept = new Map([["old", "text"]]);
  writes = 0;
  broken = false;
});

test("a chart's 900 settings, saved one after another, are written at one go", async () => {
  const store = new CachedStore(shelf);
  for (let i = 0; i < 900; i++) {
    await store.set(`key ${i}`, `${i}`);
    await store.set("last", `${i}`);
  }
  expect(await store.get("last")).toBe("899");
  await store.flush();
  // 900 numbered keys, "last", and "old" from the beginning.
  expect(kept.size).toBe(902);
  expect(kept.get("last")).toBe("899");
  expect(writes).toBe(1);
});

test("reads see the writes that were asked for before them, and no later ones", async () => {
  const store = new CachedStore(shelf);
  // Nothing is awaited in between, so the order of the calls alone decides what each read sees.
  const answers = [store.get("old"), store.set("old", "new"), store.get("old"), store.set("old", "newer")];
  expect(await Promise.all(answers)).toEqual(["text", undefined, "new", undefined]);
});

test("what could not be written is written with the next setting", async () => {
  const store = new CachedStore(shelf);
  // Reads the shelf while it still works, so that only the writing fails afterwards.
  await store.get("old");
  broken = true;
  await store.set("a", "1");
  await store.flush();
  broken = false;
  await store.set("b", "2");
  await store.flush();
  expect([kept.get("a"), kept.get("b")]).toEqual(["1", "2"]);
});

test("a stored value that is no text counts as missing", async () => {
  kept.set("damaged", 7 as unknown as string);
  const store = new CachedStore(shelf);
  expect([await store.get("damaged"), await store.get("old")]).toEqual([undefined, "text"]);
});

test("without storage all stays in memory, and what could not be read is not written over", async () => {
  const store = new CachedStore(shelf);
  // Broken before the first read, unlike above: the store never learns that "old" has a text, and
  // the shelf keeps it even once it works again.
  broken = true;
  expect(await store.get("old")).toBe(undefined);
  broken = false;
  await store.set("old", "new");
  await store.flush();
  expect(await store.get("old")).toBe("new");
  expect(kept.get("old")).toBe("text");
  expect(await store.unwritten()).toEqual([["old", "new"]]);
});
