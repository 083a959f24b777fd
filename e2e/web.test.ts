import { text } from "node:stream/consumers";
import { expect, test } from "vitest";
import { FIRST_LOGINS } from "../broker";
import { openTerminal } from "./support/journey";
import type { Terminal } from "./support/terminal";

/**
 * The page in one of the two web views. Its own script clicks: on a busy machine Chromium routes an early tap past a
 * new frame, and a key whose release finds another frame never ends.
 */
function site({ page }: Terminal, title: "Personal area" | "Web page") {
  const frame = page.frameLocator(`iframe[title="${title}"]`);
  return {
    frame,
    shows: (heading: string) => frame.getByRole("heading", { name: heading, exact: true }).waitFor(),
    follow: (link: string) => frame.getByRole("link", { name: link, exact: true }).dispatchEvent("click"),
    async send(fields: Record<string, string>) {
      for (const [label, value] of Object.entries(fields)) await frame.getByLabel(label).fill(value);
      await frame.getByRole("button").dispatchEvent("click");
    },
  };
}

/** The demo user, logged in to the personal area too. */
async function openPersonalArea() {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Personal area");
  const area = site(terminal, "Personal area");
  await area.send({ "Trading login": "demo", Password: "demo" });
  await area.shows("Personal area");
  return { terminal, area };
}

test("a deposit, asked for before the personal area was ever open, shows in the portfolio", async () => {
  const terminal = await openTerminal();
  const area = site(terminal, "Personal area");
  await terminal.logIn(FIRST_LOGINS.real, "Live");
  await terminal.tap("Portfolio");
  await terminal.tap("Deposit");
  await area.send({ "Trading login": "real", Password: "real" });
  await area.send({ Amount: "none" });
  await area.frame.getByText("The amount must be above 0").waitFor();

  // Neither a reconnection nor a look at another tab costs what was typed.
  await area.frame.getByLabel("Amount").fill("250");
  terminal.broker.cutLines();
  await terminal.sees("Connection lost and restored");
  await terminal.tap("Quotes");
  await terminal.tap("Personal area");
  await area.send({});
  await terminal.tap("Close");
  await area.frame.getByText("5,250.00 USD").waitFor();
  await terminal.tap("Portfolio");
  await terminal.page
    .locator("div", { hasText: /^Balance5\s250\.00/ })
    .last()
    .waitFor();

  await terminal.tap("Menu");
  await terminal.tap("Withdraw");
  await area.shows("Withdrawal");
});

test("a demo user is offered no deposit and no withdrawal", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Portfolio");
  expect(await terminal.control("Deposit").isDisabled()).toBe(true);
  await terminal.tap("Menu");
  for (const entry of ["Deposit", "Withdraw"]) expect(await terminal.control(entry).isDisabled()).toBe(true);
});

test("an outside link opens the in-app browser, whose link back closes it; the back button works on", async () => {
  const { terminal, area } = await openPersonalArea();
  const { page } = terminal;
  const browser = site(terminal, "Web page");
  await area.follow("Market news");
  await browser.shows("Markets are calm");
  expect(await area.frame.locator("h1").innerText()).toBe("Personal area");
  await browser.follow("Fund your account");
  await page.getByRole("dialog").waitFor({ state: "detached" });
  await area.shows("Deposit");

  const back = () => page.evaluate(() => history.back());
  await back();
  await area.shows("Personal area");
  await terminal.tap("Quotes");
  await terminal.tap("AUDUSD");
  await terminal.tap("Make deal");
  await terminal.control("Confirm").waitFor();
  await back();
  await page.getByRole("dialog").waitFor({ state: "detached" });
});

test("the statement is downloaded; a broken page shows the error bar, which leads home", async () => {
  const { terminal, area } = await openPersonalArea();
  const [download] = await Promise.all([
    terminal.page.waitForEvent("download"),
    area.follow("Statement (PDF)"),
  ]);
  expect(download.suggestedFilename()).toBe("statement.pdf");
  expect(await text(await download.createReadStream())).toMatch(/^%PDF.*Statement of account demo/s);

  await area.follow("A broken page");
  await terminal.sees("The page could not be opened.");
  await terminal.tap("Home page");
  await area.shows("Personal area");
  await terminal.control("Home page").waitFor({ state: "detached" });
});

test("a link that is followed while the device host is away shows the error bar", async () => {
  const { terminal, area } = await openPersonalArea();
  await terminal.stopHost();
  await area.frame.getByText("Withdrawal").dispatchEvent("click");
  await terminal.sees("The page could not be opened.");
});

test("a real account is opened from the start screen and logs in; the remote settings are in use", async () => {
  const terminal = await openTerminal();
  const area = site(terminal, "Personal area");
  await terminal.tap("Open a live account");
  await terminal.tap("Open personal area");
  await area.send({ "First name": "Maria", "Last name": "Silva", "E-mail": "maria@mail.example" });
  await area.shows("Your account is open");
  const [login, password] = await area.frame.locator("dd").allInnerTexts();
  await terminal.tap("Close");
  await terminal.tap("Cancel");

  await terminal.logIn({ login, password }, "Live");
  await terminal.tap("Platform");
  await terminal.tap("About");
  await terminal.sees("12004");
});
