// Looks at the app as it is now: npx tsx e2e/shot.ts 360x740 en-US "tap Logon" "shot logon"
// 360x740+300 has an on-screen keyboard, 300 px high.
import { chromium } from "playwright-core";
import { LAUNCH_OPTIONS } from "./support/browser";
import { buildApp } from "./support/build";
import { Terminal } from "./support/terminal";

/**
 * The first two arguments of the process are node and the script. Each one after the language is a
 * whole step, so a step with spaces needs quotes.
 */
const [size = "360x740", language = "en-US", ...steps] = process.argv.slice(2);
/**
 * "360x740+300" gives 360, 740 and 300. Without the plus sign keyboard stays undefined.
 */
const [width, height, keyboard] = size.split(/[x+]/).map(Number);

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
try {
  const terminal = await Terminal.open(browser, app.directory, { width, height, language, keyboard });
  terminal.page.on("console", (message) => {
    // The browser's own chatter is "verbose".
    if (String(message.type()) !== "verbose") console.log(`page: ${message.text()}`);
  });
  terminal.page.on("pageerror", (fault) => console.log(`page: ${fault.stack}`));
  try {
    for (const step of steps) await take(terminal, step);
  } catch (fault) {
    // A failed step skips the remaining ones but does not end the process, so the last picture
    // still shows where it got stuck, and the exit code tells the caller.
    console.error(String(fault));
    process.exitCode = 1;
  }
  await terminal.shot("last");
  console.log("e2e/shots/last.png shows where it ended");
  await terminal.close();
} finally {
  await browser.close();
  app.remove();
}

async function take(terminal: Terminal, step: string): Promise<void> {
  // Only the first space divides verb and text: "tap Account history" taps "Account history".
  const [verb, ...words] = step.split(" ");
  const text = words.join(" ");
  if (verb === "tap") return terminal.tap(text);
  if (verb === "focus") return terminal.page.getByRole("textbox", { name: text, exact: true }).tap();
  if (verb === "see") return terminal.sees(text);
  if (verb === "login") return terminal.logIn();
  if (verb === "wait") return terminal.page.waitForTimeout(Number(text));
  if (verb === "shot") return terminal.shot(text);
  if (verb === "type") {
    const [label, value] = text.split("=");
    return terminal.type(label, value);
  }
  // An unknown verb is reported by the caller like any step that failed.
  throw new Error(
    `Steps are login, tap NAME, focus FIELD, type LABEL=TEXT, see TEXT, wait MS and shot NAME, not "${step}"`,
  );
}
