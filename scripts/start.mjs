// npm start: installs what is missing, builds the app, and serves it until stopped, with a broker to connect to
// unless BROKER names another.
import { fail, installPackages, run } from "./setup.mjs";

installPackages();
if (!run(process.execPath, ["node_modules/vite/bin/vite.js", "build", "--logLevel", "error"])) {
  fail("The app could not be built.");
}
const { register } = await import("tsx/esm/api");
register();
const { address } = await import("../host/main.ts");
if (!process.env.BROKER) await import("../broker/main.ts");
console.log(`Open ${address} in Chrome, Edge or Firefox. Ctrl+C ends it.`);
