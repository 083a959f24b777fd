/*
 * Fills the demo account with positions, opens their list in the terminal and measures scrolling
 * while the broker's prices walk. The positions are added before the login, and the processor is
 * slowed only after the list has had time to settle, so neither loading nor navigation is part of
 * the figures.
 */
import { chromium } from "playwright-core";
import type { InstrumentId } from "#/core/ids";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";
import { measureScrolling } from "./support/scroll";

// A long list of positions on a slow phone, in a moving market: does it follow the finger?
const SLOWDOWN = 4;
const POSITIONS = 400;

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
try {
  const { page, broker } = terminal;
  for (let i = 0; i < POSITIONS; i++) {
    // Spreads the positions over instruments 6 to 12.
    const instrument = (6 + (i % 7)) as InstrumentId;
    // Every third position gets a stop 10 % under the current bid, so rows with and without one
    // are mixed.
    const stopLoss = i % 3 === 0 ? broker.price(instrument).bid * 0.9 : undefined;
    broker.addPosition("demo", { instrument, buy: true, volume: 10_000, stopLoss });
  }
  await terminal.logIn();
  await terminal.tap("Portfolio");
  await terminal.tap("Positions");
  await page.waitForTimeout(2000);
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

  console.log(`${POSITIONS} positions, CPU slowed ${SLOWDOWN} times:`);
  await measureScrolling(page, session);
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
