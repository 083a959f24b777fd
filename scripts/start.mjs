// npm start: installs what is missing, builds the app, and serves it until stopped, with a broker to connect to
// unless BROKER names another. npm run dev: the same, and builds again when a file of the app changes.
import { join } from "node:path";
import { fail, installPackages, root, run } from "./setup.mjs";

installPackages();
const { register } = await import("tsx/esm/api");
register();
const { readSettings, serve } = await import("../host/main.ts");
const settings = readSettings(process.env);

// Terminals at several ports may start at the same time.
const folder = join(root, "dist", String(settings.port));
const vite = ["node_modules/vite/bin/vite.js", "build", "--bypass-lock", "--outDir", folder];
if (!run(process.execPath, [...vite, "--logLevel", "error"])) fail("The app could not be built.");
let host = await serve(folder, settings);

if (process.argv.includes("--watch")) {
  const { build } = await import("vite");
  const watcher = await build({ root, logLevel: "warn", build: { outDir: folder, watch: {} } });
  watcher.on("event", async ({ code }) => {
    if (code !== "BUNDLE_END") return;
    await host.close();
    host = await serve(folder, settings);
    console.log("Built. Reload the page.");
  });
}

if (!process.env.BROKER) await import("../broker/main.ts");
console.log(`Open ${host.address} in Chrome, Edge or Firefox. Ctrl+C ends it.`);
