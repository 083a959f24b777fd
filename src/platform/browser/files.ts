import type { FileStore } from "../platform";
import { createPatience } from "./asking";

/**
 * Text files in the browser's own file system, below a directory of the broker's. One thing happens at a time,
 * in the order asked for. A file is swapped in whole when its writer closes, so a reader never sees half of it.
 */
export function createFileStore(broker: string): FileStore {
  const patiently = createPatience();
  /** What the browser would not take. */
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

  return {
    documents: "/documents",
    makeDirectory: (path) =>
      inOrder(async () => {
        await patiently(() => directory(split(path), true));
      }),
    readText: (path) => inOrder(async () => unwritten.get(path) ?? patiently(() => read(path))),
    writeText: (path, text) =>
      inOrder(async () => {
        try {
          await patiently(() => write(path, text));
          unwritten.delete(path);
        } catch {
          unwritten.set(path, text);
        }
      }),
    exists: (path) =>
      inOrder(async () => {
        if (unwritten.has(path)) return true;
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
        const wasUnwritten = unwritten.delete(path);
        try {
          const { parent, name } = await patiently(() => place(path, false));
          await parent.removeEntry(name, { recursive: true });
        } catch (fault) {
          if (!wasUnwritten) throw fault;
        }
      }),
  };
}

function split(path: string): string[] {
  return path.split("/").filter((part) => part !== "");
}
