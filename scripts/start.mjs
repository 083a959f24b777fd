// npm start: installs what is missing, builds the app, and serves it until stopped, with a broker to connect to
// unless BROKER names another.
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fail, installPackages, run } from "./setup.mjs";

installPackages();
const { register } = await import("tsx/esm/api");
register();
const { readSettings, serve } = await import("../host/main.ts");
const settings = readSettings(process.env);

// In a folder of its own, since others may start at the same time; the host reads it whole.
const folder = mkdtempSync(join(tmpdir(), "quilo-app-"));
process.once("exit", () => rmSync(folder, { recursive: true, force: true }));
const vite = ["node_modules/vite/bin/vite.js", "build", "--bypass-lock", "--emptyOutDir", "--outDir", folder];
if (!run(process.execPath, [...vite, "--logLevel", "error"])) fail("The app could not be built.");
const address = await serve(folder, settings);
rmSync(folder, { recursive: true, force: true });

if (!process.env.BROKER) await import("../broker/main.ts");
console.log(`Open ${address} in Chrome, Edge or Firefox. Ctrl+C ends it.`);
