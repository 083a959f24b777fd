// Prepares a machine on which nothing but Node is installed; so it runs without any package.
import { spawn, spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { accessSync, constants, existsSync, readFileSync, writeFileSync } from "node:fs";
import { delimiter, join } from "node:path";
import { fileURLToPath } from "node:url";

export const root = fileURLToPath(new URL("..", import.meta.url));

/** Runs a program to its end with its output shown; true when it succeeded. */
export function run(program, args, options = {}) {
  return (
    spawnSync(program, args, { cwd: root, stdio: ["ignore", "inherit", "inherit"], ...options }).status === 0
  );
}

/** As `run`, for tests, which may hang: ends the program and all that it started when the time is over. */
export function runAtMost(minutes, program, args) {
  const child = spawn(program, args, {
    cwd: root,
    stdio: ["ignore", "inherit", "inherit"],
    detached: process.platform !== "win32",
  });
  const endAll = () => {
    try {
      process.kill(process.platform === "win32" ? child.pid : -child.pid, "SIGKILL");
    } catch {
      // Nothing is left of it.
    }
  };
  const timer = setTimeout(() => {
    console.error(`Ended after ${minutes} minutes.`);
    endAll();
  }, minutes * 60_000);
  const interrupted = () => {
    endAll();
    process.exit(1);
  };
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.once(signal, interrupted);
  return new Promise((resolve) => {
    child.on("exit", (code) => {
      clearTimeout(timer);
      for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"]) process.off(signal, interrupted);
      endAll();
      resolve(code === 0);
    });
  });
}

/** Installs the packages of the lock file unless this very lock file was installed already. */
export function installPackages() {
  const [major, minor] = process.versions.node.split(".").map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(`Quilo needs Node.js 20.19 or later; this is ${process.versions.node}.`);
  }
  const stamp = join(root, "node_modules/.installed");
  const lock = createHash("sha256")
    .update(readFileSync(join(root, "package-lock.json")))
    .digest("hex");
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === lock) return;
  console.log("Installing packages ...");
  const args = ["install", "--no-save", "--include=dev", "--no-audit", "--no-fund", "--loglevel=error"];
  if (!run("npm", args, { shell: process.platform === "win32" }))
    fail("The packages could not be installed.");
  writeFileSync(stamp, lock);
}

const BROWSERS = ["chromium", "chromium-browser", "google-chrome", "google-chrome-stable"];

/** The path of the system's Chromium; CHROMIUM names another one. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? "").split(delimiter);
  return folders.flatMap((folder) => BROWSERS.map((name) => join(folder, name))).find(isProgram);
}

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

export function installChromium() {
  if (findChromium()) return;
  if (process.getuid?.() === 0 && isProgram("/usr/bin/apt-get")) {
    console.log("Installing Chromium for the browser tests ...");
    const env = { ...process.env, DEBIAN_FRONTEND: "noninteractive" };
    const options = { env, stdio: ["ignore", "ignore", "inherit"] };
    run("apt-get", ["-qq", "update"], options);
    run("apt-get", ["-qq", "install", "-y", "--no-install-recommends", "chromium"], options);
  }
  if (findChromium()) return;
  const way = isProgram("/usr/bin/apt-get") ? "sudo apt-get install chromium" : "install it";
  fail(`The browser tests need Chromium: ${way}, or set CHROMIUM to its path.`);
}

export function fail(reason) {
  console.error(reason);
  process.exit(1);
}
