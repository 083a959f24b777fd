/*
 * Plays one long journey through the terminal in a browser against a simulated broker: account,
 * chart, deal, order, lost connection, closing, histories and reload. The steps share one page and
 * one broker, so each depends on what the earlier ones left behind. Prices read before the first
 * deal fix the amounts expected later, and the chart noted before the reload is what the restored
 * one is compared with.
 */
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { barriers } from "./support/axe";
import {
  addIndicator,
  type Box,
  chooseInstrument,
  chooseTimeframe,
  draw,
  paintedBox,
  paintedTexts,
  seeChart,
  TRENDLINE,
} from "./support/chart";
import { near, openTerminal } from "./support/journey";
import { fromMenu, openDemoAccount, openPortfolio } from "./support/steps";

const GBPUSD = 7 as InstrumentId;

test("a trader's day, from a new account to the next start, with no barrier on the way", {
  timeout: 180_000,
}, async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  // A soft expectation lets the journey go on after a barrier is found, so one run reports those
  // of all the screens, each under its name.
  const checkAccess = async (screen: string) => expect.soft(await barriers(terminal), screen).toEqual([]);
  const line = () => paintedBox(terminal, TRENDLINE);
  const texts = () => paintedTexts(terminal);
  const labels = async () => (await texts()).filter((text) => text.startsWith("ID "));
  const records = () => page.getByRole("article").allInnerTexts();

  await terminal.control("Practice on a demo account").waitFor();
  await checkAccess("start");
  await openDemoAccount(terminal);
  await terminal.tap("Save password");
  await terminal.tap("I have saved this information");
  await checkAccess("new account");
  await terminal.tap("OK");
  await terminal.control("GBPUSD").waitFor();
  await checkAccess("quotes");

  await terminal.tap("Chart");
  await seeChart(terminal, "EURUSD, M1");
  await chooseInstrument(terminal, "GBPUSD");
  await seeChart(terminal, "GBPUSD, M1");
  await chooseTimeframe(terminal, "W1");
  await seeChart(terminal, "GBPUSD, W1");
  await draw(terminal, "Trendline");
  await expect.poll(line).not.toBeNull();
  await addIndicator(terminal, "RSI");
  await expect.poll(texts).toContain("RSI (14)");
  await checkAccess("chart");

  // Read before the deal, since a buy is filled at the ask and the limit, the later price moves
  // and the profit are all worked out from these two numbers.
  const { bid, ask } = broker.price(GBPUSD);
  await terminal.tap("Make deal");
  await terminal.type("Volume", "10000");
  await checkAccess("deal");
  await terminal.tap("Confirm");
  await terminal.sees(`Buy 10 000.00 at ${ask.toFixed(5)}`);
  await checkAccess("result");
  await terminal.tap("Close");

  // With a bid of 1.25000 the limit is 1.24500. The later bid of 1.24450 brings the ask down to it
  // as long as the spread is at most 0.0005.
  const limit = (bid - 0.005).toFixed(5);
  await terminal.tap("Set order");
  await terminal.type("Volume", "20000");
  await page.getByRole("textbox", { name: "Price", exact: true }).fill(limit);
  await terminal.tap("Stop loss");
  await checkAccess("order");
  await terminal.tap("Confirm");
  await openPortfolio(terminal, "Orders");
  await terminal.sees(limit);
  await checkAccess("orders");
  broker.setPrice(GBPUSD, bid - 0.0055);
  await terminal.sees(`Buy 20 000.00 at ${broker.price(GBPUSD).ask.toFixed(5)}`);
  await terminal.tap("Close");
  await terminal.sees("No orders");

  await terminal.tap("Positions");
  // Silence comes before the cut, so that a new connection gets no answer either and the app has
  // to show the loss.
  broker.faults.silence = true;
  broker.cutLines();
  await terminal.control("Connection settings").waitFor();
  await checkAccess("lost line");
  broker.faults.silence = false;
  broker.cutLines();
  await terminal.control("Connection settings").waitFor({ state: "detached", timeout: 30_000 });
  // Two positions: the first deal and the executed order.
  await expect.poll(() => terminal.control(/^#\d+ GBPUSD Buy /).count()).toBe(2);
  await checkAccess("positions");

  // A tenth of a cent above the first deal.
  broker.setPrice(GBPUSD, ask + 0.001);
  // 10 000 bought at the ask and now worth 0.001 more each make 10.00.
  await terminal.sees("+10.00 USD");
  for (const name of ["Menu: Positions", "Close all positions", "Yes"]) await terminal.tap(name);
  await terminal.sees("Errors: 0");
  await checkAccess("close all");
  await terminal.tap("Close");
  await terminal.sees("No open positions");

  await terminal.tap("Chart");
  await seeChart(terminal, "GBPUSD, W1");
  await expect.poll(line).not.toBeNull();
  // Taken once the trendline is there, hence the cast from a box that may be null.
  const left = { line: (await line()) as Box, texts: await texts() };
  expect(await labels()).toEqual([]);

  await fromMenu(terminal, "Account history");
  await terminal.control("OK").waitFor();
  await checkAccess("filter");
  await terminal.tap("OK");
  for (const deal of ["Buy 10", "Buy 20", "Sell 10", "Sell 20"]) {
    await expect.poll(records).toContainEqual(expect.stringMatching(`GBPUSD\\s+${deal}\\s000.00`));
  }
  await checkAccess("account history");
  await terminal.tap("Back");
  await fromMenu(terminal, "Order history", "OK");
  // No # may stand between the volume and the state, so both belong to the same order.
  await expect.poll(records).toContainEqual(expect.stringMatching(/Buy 20\s000.00[^#]*Executed/));
  await checkAccess("order history");

  await page.reload();
  await terminal.tap("Connect");
  await terminal.tap("Chart");
  await seeChart(terminal, "GBPUSD, W1");
  await expect.poll(line).toEqual(near(left.line));
  await expect.poll(texts).toEqual(left.texts);
  // Without this, two charts that had both lost the indicator would pass as equal.
  expect(left.texts).toContain("RSI (14)");
});
