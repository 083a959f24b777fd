import { type Browser, chromium } from "playwright-core";
import { inject, onTestFinished } from "vitest";
import { Terminal, type TerminalOptions } from "./terminal";

let browser: Promise<Browser> | undefined;

export function theBrowser(): Promise<Browser> {
  browser ??= chromium.connect(inject("browserAddress"));
  return browser;
}

/** Opens the app for one journey; it is closed when the journey ends. A picture shows where one failed. */
export async function openTerminal(options?: TerminalOptions): Promise<Terminal> {
  const terminal = await Terminal.open(await theBrowser(), inject("appDirectory"), options);
  onTestFinished(async ({ task }) => {
    if (task.result?.state === "fail") await terminal.shot(`failed-${task.name.replace(/\W+/g, "-")}`);
    await terminal.close();
  });
  return terminal;
}
