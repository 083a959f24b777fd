import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";

const root = fileURLToPath(new URL("../..", import.meta.url));

/** The app as it is now, in a folder of its own: runs and builds at the same time do not meet. */
export async function buildApp(): Promise<{ directory: string; remove: () => void }> {
  const directory = mkdtempSync(join(tmpdir(), "quilo-"));
  await build({ root, logLevel: "warn", build: { outDir: directory, emptyOutDir: true } });
  return { directory, remove: () => rmSync(directory, { recursive: true, force: true }) };
}
