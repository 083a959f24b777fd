// Starts the terminal as a user does and looks whether its first screen comes.
import { spawn } from "node:child_process";
import { fail, findChromium, installChromium, root } from "../scripts/setup.mjs";

const LONGEST_START = 5 * 60_000;

/**
 * `detached` makes npm the leader of a process group of its own, so that the negative pid in `end`
 * signals the server that npm spawns along with npm itself.
 */
const terminal = spawn("npm", ["start"], {
  cwd: root,
  detached: true,
  stdio: ["ignore", "pipe", "inherit"],
  env: { ...process.env, PORT: "4498" },
});
/**
 * Taken before any waiting begins, so an early exit is not missed; the same promise rejects the
 * wait for the address and holds the script at its end until npm is gone.
 */
const ended = new Promise((resolve) => terminal.on("exit", resolve));
const end = () => {
  try {
    process.kill(-terminal.pid, "SIGTERM");
  } catch {
    // Nothing is left of it.
  }
};
process.on("exit", end);
// A signal's default ending skips the exit handlers. Going through `process.exit` runs `end`,
// without which the detached group would live on.
for (const signal of ["SIGINT", "SIGTERM"]) process.once(signal, () => process.exit(1));

try {
  const address = await new Promise((resolve, reject) => {
    let output = "";
    terminal.stdout.on("data", (text) => {
      process.stdout.write(text);
      output += text;
      // The output may come cut at any place, so it is gathered, and an address counts once white
      // space follows it, not while half of it has come.
      const [, found] = /(http:\S+)\s/.exec(output) ?? [];
      if (found) resolve(found);
    });
    ended.then((code) => reject(new Error(`npm start ended with ${code}`)));
    setTimeout(() => reject(new Error("npm start took too long")), LONGEST_START).unref();
  });
  installChromium();
  const { chromium } = await import("playwright-core");
  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage({ locale: "en-US" });
  await page.goto(address);
  await page.getByRole("button", { name: "Practice on a demo account" }).waitFor();
  console.log("The first screen shows.");
  await browser.close();
} catch (fault) {
  fail(`The terminal did not start: ${fault.message}`);
}
end();
await ended;
process.exit(0);
