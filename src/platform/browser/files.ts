import type { FileStore } from "../platform";

/**
 * Text files in the browser's own file system, below a directory of the broker's. One thing happens at a time,
 * in the order asked for. A file is swapped in whole when its writer closes, so a reader never sees half of it.
 */
export function createFileStore(broker: string): FileStore {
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

  return {
    documents: "/documents",
    makeDirectory: (path) =>
      inOrder(async () => {
        await directory(split(path), true);
      }),
    readText: (path) =>
      inOrder(async () => {
        const { parent, name } = await place(path, false);
        return (await (await parent.getFileHandle(name)).getFile()).text();
      }),
    writeText: (path, text) =>
      inOrder(async () => {
        const { parent, name } = await place(path, true);
        const writer = await (await parent.getFileHandle(name, { create: true })).createWritable();
        await writer.write(text);
        await writer.close();
      }),
    exists: (path) =>
      inOrder(async () => {
        try {
          const { parent, name } = await place(path, false);
          for await (const entry of parent.keys()) if (entry === name) return true;
          return false;
        } catch {
          return false;
        }
      }),
    remove: (path) =>
      inOrder(async () => {
        const { parent, name } = await place(path, false);
        await parent.removeEntry(name, { recursive: true });
      }),
  };
}

function split(path: string): string[] {
  return path.split("/").filter((part) => part !== "");
}
