/*
 * Covers the ways into an account: opening a demo account, keeping its passwords in sight until
 * they are confirmed, connecting with a remembered login and editing server addresses. Reloads
 * stand between the steps to show what the browser has stored, and a tap on "Connect" without
 * typing then proves that the login is still there. The broker's faults and cut lines are set from
 * the test, before the step that is to meet them. Fixed pauses appear where something must not
 * happen, since there is no event to wait for.
 */
import { expect, test } from "vitest";
import { openTerminal } from "./support/journey";
import { openDemoAccount } from "./support/steps";
import type { Terminal } from "./support/terminal";

test("a demo account is opened in a minute, and its login stays", async () => {
  const terminal = await openTerminal();
  await terminal.tap("Practice on a demo account");
  await terminal.type("First name*", "Maria");
  await terminal.tap("Open account");
  await terminal.sees("Last name required field is empty");
  await terminal.tap("OK");
  await terminal.type("Last name*", "Silva");
  await terminal.tap("Country*");
  await terminal.page.keyboard.press("z");
  // Enter acts on whatever has the focus, so the jump to the typed letter must have arrived first.
  await terminal.page.locator("button:focus", { hasText: "Zambia" }).waitFor();
  await terminal.page.keyboard.press("Enter");
  await terminal.type("Email*", "maria@example.com");
  await terminal.touch(terminal.page.getByRole("button", { name: "Leverage*" }));
  await terminal.tap("1:200");
  await terminal.page.waitForTimeout(400);
  await terminal.control("Open account").dblclick();

  await terminal.sees("New demo account");
  const login = await terminal.page.locator("dt:text-is('Login') + dd").innerText();
  // The broker had two accounts: the double tap has opened one.
  expect(login).toBe("demo1003");
  const confirm = terminal.control("OK");
  // The details cannot be dismissed yet: the button is released by the tick that confirms they
  // have been saved.
  expect(await confirm.isDisabled()).toBe(true);
  await terminal.tap("Save password");
  await terminal.tap("I have saved this information");
  await terminal.touch(confirm);
  await terminal.control("Portfolio").waitFor();

  await terminal.page.reload();
  await terminal.tap("Connect");
  await terminal.control("Portfolio").waitFor();
});

test("the passwords of a new account stay in sight: back key, reload and a line that is down", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await openDemoAccount(terminal);

  // Escape stands for the back key here; the details must still be open for the steps that follow.
  await page.keyboard.press("Escape");
  // The wait is set up before the reload is started, or the browser's question could come and go
  // unheard.
  const asked = page.waitForEvent("dialog");
  // The timer lets evaluate return first. A direct reload would raise the question while the call
  // is still running, and `void` keeps the timer's number from being returned.
  await page.evaluate(() => void setTimeout(() => location.reload()));
  // Dismissing means staying on the page, so the details must survive a reload that was begun and
  // called off.
  await (await asked).dismiss();
  expect(await page.getByRole("alertdialog").count()).toBe(0);

  // The silence is set before the cut so that the attempt to reconnect already runs into it.
  terminal.broker.faults.silence = true;
  terminal.broker.cutLines();
  await terminal.tap("I have saved this information");
  // The connection dialog has to wait its turn: it may not cover the passwords, and comes up once
  // they have been put away with OK.
  expect(await terminal.control("Connection settings").count()).toBe(0);
  await terminal.tap("OK");
  await terminal.control("Connection settings").waitFor();
});

test("the passwords of a new account are there again when the phone has taken the page away", async () => {
  const terminal = await openTerminal();
  await openDemoAccount(terminal);
  const rows = () => terminal.page.locator("dl").innerText();
  // Kept as plain text so that the details shown after the loss of the page can be compared with
  // it word for word.
  const issued = await rows();
  await terminal.loseThePage();
  await terminal.sees("New demo account");
  expect(await rows()).toBe(issued);
  await terminal.tap("I have saved this information");
  await terminal.tap("OK");
  await terminal.control("Portfolio").waitFor();

  // Once confirmed, the details are not brought back: the next start shows the ordinary form with
  // its "Connect".
  await terminal.page.reload();
  await terminal.control("Connect").waitFor();
});

test("the second half of a double tap hits nothing that came up meanwhile", async () => {
  const terminal = await openTerminal({ width: 320, height: 640 });
  const { page, broker } = terminal;
  await terminal.logIn();
  await page.reload();
  const button = await terminal.control("Connect").boundingBox();
  if (!button) throw new Error("no button");
  // The dialog's own "Cancel" comes up beneath the finger.
  const place = [button.x + button.width / 2, button.y + 8] as const;
  // With a silent broker the connection dialog stays up long enough for the second tap to land on
  // it.
  broker.faults.silence = true;
  await page.waitForTimeout(400);
  await page.touchscreen.tap(...place);
  // 90 ms lie between the taps, as in a quick double tap of a finger.
  await page.waitForTimeout(90);
  await page.touchscreen.tap(...place);
  await terminal.control("Connection settings").waitFor();
  await page.waitForTimeout(300);
  // Had the second tap pressed "Cancel", there would be no such button left here. This later,
  // separate tap must work as usual.
  await terminal.tap("Cancel");
  expect(await terminal.control("Connection settings").count()).toBe(0);
});

test("Enter in a field does not also close the message that it brings up", async () => {
  const terminal = await openTerminal();
  await terminal.tap("Connect");
  await terminal.page.getByLabel("Password", { exact: true }).press("Enter");
  // A message closed by the same key press would be gone after this pause, and the check below
  // would then fail.
  await terminal.page.waitForTimeout(300);
  await terminal.sees("Login required field is empty");
});

test("a remembered login needs one tap; a wrong password leaves the form as it was", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.page.reload();
  await terminal.type("Password", "wrong");
  await terminal.tap("Connect");
  await terminal.sees("Login or password is wrong");
  await terminal.tap("OK");
  expect(await terminal.page.getByLabel("Password", { exact: true }).inputValue()).toBe("wrong");

  // The connection succeeds without typing, so the wrong password has not replaced the stored one.
  await terminal.page.reload();
  await terminal.tap("Connect");
  await terminal.control("Portfolio").waitFor();
});

test("once there is a login to lose, the browser is asked to keep its storage", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // The browser's method is replaced before the login, which is when the request is expected. An
  // attribute on the body carries the fact out of the page, and the answer false plays a browser
  // that refuses.
  await page.evaluate(() => {
    navigator.storage.persist = async () => {
      document.body.dataset.asked = "yes";
      return false;
    };
  });
  await terminal.logIn();
  await page.locator("body[data-asked]").waitFor();
});

test("edited server addresses are kept, and the broker's own come back when asked for", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await openAddresses(terminal);
  await terminal.tap("Edit");
  await terminal.tap("Add");
  await terminal.type("Address", "not a host");
  await terminal.type("Port", "443");
  await terminal.tap("Add");
  await terminal.sees("Address field has bad format");
  await terminal.tap("OK");
  // The port is not typed again. The entry tapped after the reload ends in 443, so the refused
  // form has kept it.
  await terminal.type("Address", "spare.example.com");
  await terminal.tap("Add");
  await terminal.tap("Back");
  await terminal.tap("Back");

  await terminal.page.reload();
  await terminal.tap("Connect");
  await openAddresses(terminal);
  await terminal.tap("spare.example.com : 443");
  await terminal.page.keyboard.press("Escape");
  await terminal.tap("Reset to default");
  await terminal.tap("Yes");
  await expect.poll(() => terminal.control("spare.example.com : 443").count()).toBe(0);
});

/**
 * Needs a terminal that is logged in, with its tab bar within reach.
 */
async function openAddresses(terminal: Terminal): Promise<void> {
  await terminal.tap("Platform");
  await terminal.tap("Connection");
}
