import { type Browser, chromium } from "playwright-core";
import { expect, inject, onTestFinished } from "vitest";
import type { Box } from "./chart";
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

/** The two ends of a line may lie a pixel apart with and without their handles. */
export const near = (box: Box) =>
  Object.fromEntries(Object.entries(box).map(([side, at]) => [side, expect.closeTo(at, -1.2)]));
