/*
 * Checks settings that must survive a restart or a lost page, and dialogs that must not be passed
 * over or covered. The tests change something in the app, then reload the page, lose it or press
 * the back key, and read the value again from the field where it takes effect. Where the app
 * itself cannot be made to cause a case, the broker sends a hand-made message or the browser is
 * told to pretend a notch.
 */
import { expect, test } from "vitest";
import { NS_TsTTCmds } from "#/core/enums";
import { TranCmd32Ex } from "#/protocol/messages";
import { openTerminal } from "./support/journey";

test("the next deal starts with the default volume, also after a restart; the back key changes nothing", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // Stops with the volume typed and the settings page still open, since the way out, Back or
  // Escape, is what the test compares.
  const setVolume = async (volume: string) => {
    await terminal.tap("Platform");
    await terminal.tap("Trading");
    await terminal.type("Default volume", volume);
  };
  const dealVolume = async () => {
    await terminal.tap("Quotes");
    await terminal.tap("EURUSD");
    await terminal.tap("Make deal");
    const volume = await page.getByLabel("Volume", { exact: true }).inputValue();
    await terminal.tap("Cancel");
    // The field groups its digits, so "25 000.00" has to lose its spaces before it becomes 25000.
    return Number(volume.replace(/\s/g, ""));
  };
  await terminal.logIn();
  await setVolume("25000");
  await terminal.tap("Back");
  expect(await dealVolume()).toBe(25_000);

  await page.reload();
  // The login is still filled in after the reload, so Connect alone is enough.
  await terminal.tap("Connect");
  await setVolume("70000");
  // Escape drops the 70000, so the next deal must show the 25000 saved before the restart.
  await page.keyboard.press("Escape");
  expect(await dealVolume()).toBe(25_000);
});

test("a new password needs the current one, outlasts its page, and is the one to log in with", async () => {
  const terminal = await openTerminal();
  const change = async (current: string) => {
    await terminal.tap("Password changing");
    await terminal.type("Current password:", current);
    await terminal.tap("Change");
  };
  await terminal.logIn();
  await terminal.tap("Platform");
  await change("wrong");
  await terminal.sees("The current password is wrong.");
  await terminal.tap("OK");

  // A function, so that terminal.page is read again at each call, also after the page was lost.
  const shown = () => terminal.page.getByRole("dialog").locator("output");
  await change("demo");
  // The user never typed this password. The app shows it, so the test has to read it here to log
  // in with it later.
  const password = await shown().innerText();
  await terminal.loseThePage();
  expect(await shown().innerText()).toBe(password);
  // Stored in a safe place, and not on this device.
  for (const each of await terminal.page.getByRole("switch").all()) await terminal.touch(each);
  await terminal.tap("OK");
  await shown().waitFor({ state: "detached" });

  await terminal.page.reload();
  const field = terminal.page.locator("input[type=password]");
  // The old password must not be offered again, and the new one must not have been kept. The user
  // has to enter it.
  expect(await field.inputValue()).toBe("");
  await field.fill(password);
  await terminal.tap("Connect");
  await terminal.control("Portfolio").waitFor();
});

test("of two new passwords with the same text each is confirmed by itself", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await terminal.logIn();
  const answer = new TranCmd32Ex({ cmd: NS_TsTTCmds.cmdChangePwd, text: "twice" });
  answer.prepareSend();
  // Both messages leave before the first is confirmed, and they are the same to the byte, so the
  // app cannot tell them apart by their content.
  for (let time = 0; time < 2; time++) terminal.broker.sendRaw(answer.getData().array());
  const isStored = page.getByRole("switch").first();
  for (let time = 0; time < 2; time++) {
    // Ticks carried over from the first password to the second would keep this switch on, and the
    // poll would fail.
    await expect.poll(() => isStored.isChecked()).toBe(false);
    await terminal.touch(isStored);
    await terminal.tap("OK");
  }
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("held sideways, a phone's notch covers no button of a dialog", async () => {
  const terminal = await openTerminal({ width: 740, height: 360 });
  const { page } = terminal;
  await terminal.logIn();
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setSafeAreaInsetsOverride", { insets: { left: 47, right: 47 } });
  const edges = async () => {
    const boxes = await page
      .getByRole("dialog")
      .getByRole("button")
      .evaluateAll((buttons) => buttons.map((button) => button.getBoundingClientRect().toJSON() as DOMRect));
    // The outermost edges of all buttons stand for the whole dialog.
    return [Math.min(...boxes.map(({ left }) => left)), Math.max(...boxes.map(({ right }) => right))];
  };
  for (const rows of [
    ["Platform", "About"],
    ["Quotes", "EURUSD", "Make deal"],
  ]) {
    for (const row of rows) await terminal.tap(row);
    // Without a button there would be no boxes, the edges would be Infinity and -Infinity, and
    // both checks below would pass for nothing.
    await page.getByRole("dialog").getByRole("button").first().waitFor();
    const [left, right] = await edges();
    expect(left).toBeGreaterThanOrEqual(47);
    // With 47 px taken on either side of 740, buttons may lie from 47 to 693.
    expect(right).toBeLessThanOrEqual(740 - 47);
    await page.keyboard.press("Escape");
    await page.getByRole("dialog").waitFor({ state: "detached" });
  }
});
