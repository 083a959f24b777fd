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

test("typing goes on in the next field, at its own caret, and a field that is left keeps none", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  const selection = () => page.evaluate(() => getSelection()?.type);
  await terminal.tap("Practice on a demo account");
  const [first, last] = ["First name*", "Last name*"].map((label) => page.getByLabel(label, { exact: true }));
  await last.fill("Silva");
  await last.evaluate((field: HTMLInputElement) => field.setSelectionRange(0, 1));
  await first.tap();
  await page.keyboard.type("Maria");
  await last.focus();
  await page.keyboard.type("D");
  expect([await first.inputValue(), await last.inputValue()]).toEqual(["Maria", "Dilva"]);
  expect(await selection()).toBe("Caret");
  await last.blur();
  expect(await selection()).toBe("None");
});
