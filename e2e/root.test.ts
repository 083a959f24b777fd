import { expect, test } from "vitest";
import { openTerminal } from "./support/journey";

test("a lost line comes back by itself, and the user stays where he was", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Platform");
  terminal.broker.cutLines();
  await terminal.control("Connection settings").waitFor();
  await terminal.sees("Connection lost and restored");
  expect(await terminal.control("Platform").getAttribute("aria-current")).toBe("page");
  expect(await terminal.control("Connection settings").count()).toBe(0);
});

test("the language changes while logged in, and Arabic mirrors the app", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Platform");
  await terminal.page.getByRole("button", { name: "Language" }).tap();
  await terminal.tap("Arabic");
  await terminal.tap("OK");
  await terminal.page.waitForFunction(() => document.dir === "rtl");
  expect(await terminal.page.locator("input[type=password]").inputValue()).toBe("demo");
});
