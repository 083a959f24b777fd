import { readdirSync, readFileSync } from "node:fs";
import { extname, join, relative, sep } from "node:path";
import type { BrokerFile } from "#/platform/resources";

export interface AppFile {
  readonly body: Buffer;
  readonly type: string;
  readonly caching: string;
}

/** The built app by path, as in "/assets/index.js". */
export type AppFiles = ReadonlyMap<string, AppFile>;

const TYPES: Record<string, string> = {
  ".css": "text/css; charset=utf-8",
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".json": "application/json",
  ".png": "image/png",
  ".svg": "image/svg+xml",
  ".webmanifest": "application/manifest+json",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
};

/** Read once: a build that replaces the files later does not pull them from under an open page. */
export function readAppFiles(directory: string): AppFiles {
  const files = new Map<string, AppFile>();
  for (const entry of readdirSync(directory, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue;
    const file = join(entry.parentPath, entry.name);
    const path = `/${relative(directory, file).split(sep).join("/")}`;
    files.set(path, {
      body: readFileSync(file),
      type: TYPES[extname(entry.name)] ?? "application/octet-stream",
      // Names below assets/ change with their content.
      caching: path.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-cache",
    });
  }
  return files;
}

/** The broker's file travels inside the page: the app reads it before it draws anything. */
export function pageWithBroker(files: AppFiles, broker: BrokerFile): AppFile {
  const page = files.get("/index.html");
  if (!page) throw new Error("The app is not built: index.html is missing");
  const json = JSON.stringify(broker).replaceAll("<", "\\u003c");
  const data = `<script type="application/json" id="broker">${json}</script>`;
  return { ...page, body: Buffer.from(page.body.toString().replace("</head>", () => `${data}</head>`)) };
}
