import { expect, test } from "vitest";
import { openTerminal } from "./support/journey";

test("plain localhost leads to the first screen; the way out leads back in", async () => {
  const terminal = await openTerminal();
  const { page, address } = terminal;
  await page.goto(address.replace("quilo.", ""));
  await terminal.control("Practice on a demo account").waitFor();
  expect(page.url()).toBe(address);

  await page.keyboard.press("Escape");
  await terminal.tap("Yes");
  await terminal.tap("Quilo");
  await terminal.control("Practice on a demo account").waitFor();
});

test("the host is ended and started again under an open page, which then trades on", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  const startAgain = await terminal.stopHost();
  await terminal.control("Connection settings").waitFor();
  await terminal.shot("host-gone");
  await startAgain();
  // The next round over the addresses comes after ten seconds.
  await terminal.page.getByText("Connection lost and restored").waitFor({ timeout: 15_000 });
  await terminal.shot("host-back");
});
