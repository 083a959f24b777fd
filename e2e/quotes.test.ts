/*
 * Edits the list of quotes and watches prices arrive in it. The first test takes the row names as
 * one string, works out the string expected after an addition, a move and a removal, and compares
 * it before and after a reload. The second sets a price at the broker, waits for it in the row and
 * then opens the properties of two instruments.
 */
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { openTerminal } from "./support/journey";

const EURUSD = 6 as InstrumentId;

test("instruments are added, moved and removed, and stay so over a new start", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  const rows = page.getByRole("listitem");
  const names = async () => (await rows.getByRole("button").allTextContents()).join(" ");
  await terminal.logIn();
  await rows.first().waitFor();
  const before = await names();
  // The replacements further down rely on XAUUSD being last, with a space after each name before
  // it.
  expect(before).toMatch(/^AUDUSD .* XAUUSD$/);

  await terminal.tap("Edit");
  await terminal.tap("Add");
  const browser = page.getByRole("dialog");
  await terminal.touch(browser.getByRole("button", { name: "Currencies" }));
  await terminal.touch(browser.getByRole("button", { name: "Crosses" }));
  await terminal.touch(browser.getByRole("checkbox", { name: "EURCHF" }));
  await terminal.touch(browser.getByRole("button", { name: "Add" }));
  // The list lies behind the open dialog, so it is enough that the new row exists.
  await rows.getByText("EURCHF").waitFor({ state: "attached" });
  await terminal.touch(browser.getByRole("button", { name: "Close" }));

  // The handle of the last row, moved by the keyboard.
  const handle = rows.last().getByRole("button").first();
  await handle.focus();
  // Space picks the row up, the arrow moves it one place, and Space puts it down. The new EURCHF
  // row, added at the end, thus passes above XAUUSD.
  for (const key of ["Space", "ArrowUp", "Space"]) {
    await page.keyboard.press(key);
    await page.waitForTimeout(300);
  }
  await terminal.touch(page.getByRole("checkbox", { name: "NZDUSD" }));
  await terminal.tap("Remove selected");
  await rows.getByText("NZDUSD").waitFor({ state: "detached" });
  await terminal.tap("Back");

  // The trailing space goes with NZDUSD, or two would be left between its neighbours.
  const after = before.replace("NZDUSD ", "").replace("XAUUSD", "EURCHF XAUUSD");
  await expect.poll(names).toBe(after);
  await page.reload();
  await terminal.tap("Connect");
  await expect.poll(names).toBe(after);
});

test("a moving price is seen within two seconds, and a row leads to the instrument's terms", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  await terminal.logIn();
  const row = page.getByRole("listitem").filter({ hasText: "EURUSD" });
  await row.waitFor();
  broker.setPrice(EURUSD, 1.23456);
  await expect.poll(() => row.textContent(), { timeout: 2000 }).toContain("1.23456");

  await terminal.tap("EURUSD");
  await terminal.tap("EURUSD properties");
  await terminal.sees("100000 EUR");
  await terminal.tap("Close");
  await terminal.tap("GBPUSD");
  await terminal.tap("GBPUSD properties");
  // A second instrument shows that the unit follows the row that was tapped: GBP here, EUR before.
  await terminal.sees("100000 GBP");
});
