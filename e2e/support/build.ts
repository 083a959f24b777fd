import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { build } from "vite";

const root = fileURLToPath(new URL("../..", import.meta.url));

/** The app as it is now, or another page, in a folder of its own: runs and builds at the same time do not meet. */
export async function buildApp(page = ""): Promise<{ directory: string; remove: () => void }> {
  const directory = mkdtempSync(join(tmpdir(), "quilo-"));
  await build({
    root: join(root, page),
    configFile: join(root, "vite.config.ts"),
    publicDir: join(root, "public"),
    logLevel: "error",
    build: { outDir: directory, emptyOutDir: true },
  });
  return { directory, remove: () => rmSync(directory, { recursive: true, force: true }) };
}
