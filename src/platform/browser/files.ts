import type { FileStore } from "../platform";
import { createPatience } from "./asking";
import type { Shelf } from "./shelf";

/**
 * Text files in the browser's own file system, below a directory of the broker's. One thing happens at a time,
 * in the order asked for. A file is swapped in whole when its writer closes, so a reader never sees half of it.
 */
export function createFileStore(broker: string, shelf: Shelf<string>): FileStore {
  const patiently = createPatience();
  /** What the browser would not take, for when the shelf does not either. */
  const unwritten = new Map<string, string>();
  let last: Promise<unknown> = Promise.resolve();

  function inOrder<Result>(work: () => Promise<Result>): Promise<Result> {
    const result = last.then(work);
    last = result.catch(() => {});
    return result;
  }

  async function directory(parts: string[], create: boolean): Promise<FileSystemDirectoryHandle> {
    let handle = await navigator.storage.getDirectory();
    for (const part of [broker, ...parts]) handle = await handle.getDirectoryHandle(part, { create });
    return handle;
  }

  /** The directory that holds the entry, and the entry's name in it. */
  async function place(path: string, create: boolean) {
    const parts = split(path);
    const name = parts.pop() ?? "";
    return { parent: await directory(parts, create), name };
  }

  async function read(path: string): Promise<string> {
    const { parent, name } = await place(path, false);
    return (await (await parent.getFileHandle(name)).getFile()).text();
  }

  async function write(path: string, text: string): Promise<void> {
    const { parent, name } = await place(path, true);
    const writer = await (await parent.getFileHandle(name, { create: true })).createWritable();
    await writer.write(text);
    await writer.close();
  }

  /** Some browsers only read files, Safari before 26 among them. What they would not write lies on the shelf. */
  const shelved = async (path: string) =>
    unwritten.get(path) ?? (await shelf.get(path).catch(() => undefined));

  async function putOnShelf(path: string, text: string): Promise<void> {
    unwritten.set(path, text);
    await shelf.setMany([[path, text]]).catch(() => {});
  }

  /** False when it was not there. */
  async function takeOffShelf(path: string): Promise<boolean> {
    if ((await shelved(path)) === undefined) return false;
    unwritten.delete(path);
    await shelf.setMany([[path, undefined]]).catch(() => {});
    return true;
  }

  return {
    documents: "/documents",
    makeDirectory: (path) =>
      inOrder(async () => {
        await patiently(() => directory(split(path), true));
      }),
    readText: (path) => inOrder(async () => (await shelved(path)) ?? patiently(() => read(path))),
    writeText: (path, text) =>
      inOrder(async () => {
        try {
          await patiently(() => write(path, text));
          await takeOffShelf(path);
        } catch {
          await putOnShelf(path, text);
        }
      }),
    exists: (path) =>
      inOrder(async () => {
        if ((await shelved(path)) !== undefined) return true;
        try {
          const { parent, name } = await patiently(() => place(path, false));
          for await (const entry of parent.keys()) if (entry === name) return true;
          return false;
        } catch {
          return false;
        }
      }),
    remove: (path) =>
      inOrder(async () => {
        const wasShelved = await takeOffShelf(path);
        try {
          const { parent, name } = await patiently(() => place(path, false));
          await parent.removeEntry(name, { recursive: true });
        } catch (fault) {
          if (!wasShelved) throw fault;
        }
      }),
  };
}

function split(path: string): string[] {
  return path.split("/").filter((part) => part !== "");
}
