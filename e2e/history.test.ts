/*
 * Follows deals and orders into the two history screens and back out to a new deal or a chart,
 * then checks the same screens in Arabic. Each test opens its own terminal with a simulated
 * broker, prepares data through the app or directly at the broker, and logs in. What a history
 * shows depends on the filter confirmed before it and on the sorting, so the order of the menu
 * steps decides which record comes first.
 */
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { ar } from "#/i18n/ar";
import { FIRST_LOGINS } from "../broker";
import { seeChart } from "./support/chart";
import { openTerminal } from "./support/journey";
import { fromMenu } from "./support/steps";
import type { Terminal } from "./support/terminal";

const NZDUSD = 12 as InstrumentId;

/**
 * The exact name matters: the loading state stands in the title, and a plain "Account history"
 * would match them all.
 */
const titled = ({ page }: Terminal, name: string) =>
  page.getByRole("heading", { name, exact: true }).waitFor();

test("a deal is found in the account history, filtered out and back, sorted, and leads to the next", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await terminal.logIn();
  await terminal.tap("GBPUSD");
  await terminal.tap("Make deal");
  await terminal.type("Volume", "7000");
  await terminal.tap("Confirm");
  await terminal.tap("Close");

  // A locator, looked up again at each poll, so it follows the list as it is filtered and sorted.
  const first = page.getByRole("article").first();
  await fromMenu(terminal, "Account history", "From", "OK");
  await expect.poll(() => first.innerText()).toMatch(/GBPUSD\s+Buy 7\s000.00/);
  // The same choice switches deals off and, further down, on again. Without them a withdrawal
  // comes first.
  await fromMenu(terminal, "Filter", "Deal", "OK");
  await expect.poll(() => first.innerText()).toContain("Withdrawal to card");
  await fromMenu(terminal, "Filter", "Deal", "OK");
  await expect.poll(() => first.innerText()).toContain("GBPUSD");

  // Until now the newest record led; this sorting brings the oldest to the top.
  await fromMenu(terminal, "Sort", "Date/time");
  await expect.poll(() => first.innerText()).toContain("First deposit");
  await terminal.touch(page.getByRole("article").getByRole("button", { name: "EURUSD" }).first());
  await terminal.tap("Make deal");
  // The new deal must take its instrument from the record touched, not from the GBPUSD deal made
  // before.
  await page.getByRole("dialog", { name: "Make deal" }).getByText("EURUSD").first().waitFor();
});

test("a slow load is stopped, and the next user sees nothing of it", async () => {
  // So many records, sent with a delay, keep the load running long enough to be stopped.
  const terminal = await openTerminal({ broker: { extraHistory: 20_000 } });
  const { page, broker } = terminal;
  broker.faults.historyDelay = 300;
  await terminal.logIn();
  await fromMenu(terminal, "Account history", "OK");
  await titled(terminal, "Account history (Loading...)");
  await fromMenu(terminal, "Stop loading");
  // What arrived before the stop stays on show, and the title tells on return that it is not
  // complete.
  await page.getByRole("article").first().waitFor();
  await terminal.tap("Back");
  await fromMenu(terminal, "Account history");
  await titled(terminal, "Account history (Loading interrupted!)");
  await terminal.sees("Total balance:");

  await terminal.tap("Back");
  await fromMenu(terminal, "Disconnect", "Add login");
  await terminal.type("Login*", FIRST_LOGINS.real.login);
  await terminal.type("Password", FIRST_LOGINS.real.password);
  for (const name of ["Server type*", "Live", "Save password", "Add", "Connect"]) await terminal.tap(name);
  // Cancelling the filter starts no load, so records or a balance seen now could only be the
  // previous user's.
  await fromMenu(terminal, "Account history", "Cancel");
  await titled(terminal, "Account history (not loaded)");
  // Counting does not wait, so the screen has to be there first, or zero would prove nothing.
  await terminal.control("Filter").waitFor();
  expect(await page.getByRole("article").or(page.getByText("Total balance:")).count()).toBe(0);
});

test("a deleted order is found in the order history, between days picked by keyboard, and leads to its chart", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  // A buy limit a cent below the bid is not executed at once, so the order is still there to be
  // deleted.
  const price = broker.price(NZDUSD).bid - 0.01;
  const id = broker
    .addOrder("demo", { instrument: NZDUSD, buy: true, limit: true, volume: 10_000, price })
    .get();
  await terminal.logIn();
  for (const name of ["Portfolio", "Orders", "NZDUSD", "Delete order", "Yes"]) await terminal.tap(name);
  await terminal.control("NZDUSD").waitFor({ state: "detached" });

  // Picks a day with the keyboard alone. The arrow must wait until a day in the grid has the
  // focus, or the key would go elsewhere. The two OKs confirm the day and then the filter.
  const closedFrom = async (key: string) => {
    await page.getByRole("button", { name: /^Closed from/ }).press("Enter");
    await page.locator("[role=gridcell] :focus").waitFor();
    await page.keyboard.press(key);
    await page.keyboard.press("Enter");
    await terminal.tap("OK");
    await terminal.tap("OK");
  };
  for (const name of ["Quotes", "NZDUSD"]) await terminal.tap(name);
  await terminal.touch(page.getByRole("button", { name: /^Remove .?NZDUSD/ }));
  await terminal.control("NZDUSD").waitFor({ state: "detached" });
  await fromMenu(terminal, "Order history");
  // A start one day later leaves out the order closed just now; the step back to the left lets it
  // in again.
  await closedFrom("ArrowRight");
  await terminal.sees("No records");
  await terminal.tap("Filter");
  await closedFrom("ArrowLeft");
  await fromMenu(terminal, "Sort", "Order ID");
  await expect
    .poll(() => page.getByRole("article").first().innerText())
    .toMatch(new RegExp(`Del. by user\\s+#${id}`));

  // Its instrument has no quotes any more. Their refusal is told once, and the menu stays for another try.
  await terminal.tap("NZDUSD");
  // Set just before the chart is opened, so that its requests are the ones refused. Three refusals
  // must give a single message.
  broker.refuseNext(3, "Not today");
  await terminal.tap("Chart");
  await terminal.control("Close").waitFor();
  expect(await page.getByText("Not today").count()).toBe(1);
  await terminal.tap("Close");
  await terminal.tap("Chart");
  await seeChart(terminal, "NZDUSD, M1");
});

test("Arabic from the language page mirrors the app, its histories and the about screen", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await terminal.logIn();
  await terminal.tap("Platform");
  await terminal.touch(page.getByRole("button", { name: "Language" }));
  await terminal.tap("Arabic");
  await terminal.tap("OK");
  // The labels tapped next are Arabic, so the switch has to be complete.
  await page.waitForFunction(() => document.dir === "rtl");
  for (const key of ["CONNECT", "MENU", "ORDER_HISTORY", "OK"]) await terminal.tap(ar[`IDS_${key}`]);
  const card = page.getByRole("article").first();
  await card.getByText(ar.IDS_CHANGED).waitFor();
  // The left edge of the button, in pixels: mirrored, it lies towards the right. A button without
  // a box gives undefined and fails.
  expect((await card.getByRole("button").boundingBox())?.x).toBeGreaterThan(180);

  for (const key of ["BACK", "PLATFORM", "ABOUT"]) await terminal.tap(ar[`IDS_${key}`]);
  // Expected in English, although the app around it is now in Arabic.
  await terminal.sees("Harbour Box Broker. All prices are simulated.");
  await terminal.control("Support").waitFor();
});
