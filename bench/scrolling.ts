import { chromium } from "playwright-core";
import type { InstrumentId } from "#/core/ids";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";
import { frames, record, tasks } from "./support/trace";

// A long list of positions on a slow phone, in a moving market: does it follow the finger?
const SLOWDOWN = 4;
const POSITIONS = 400;
/** Pixels a second: while one reads, and as fast as one swipes. */
const SPEEDS = [800, 2000];
const DISTANCE = 6000;

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
try {
  const { page, broker } = terminal;
  for (let i = 0; i < POSITIONS; i++) {
    const instrument = (6 + (i % 7)) as InstrumentId;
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
  for (const speed of SPEEDS) {
    const events = await record(page, async () => {
      for (const yDistance of [-DISTANCE, DISTANCE]) {
        const gesture = { x: 180, y: 500, yDistance, speed, gestureSourceType: "mouse" } as const;
        await session.send("Input.synthesizeScrollGesture", gesture);
      }
    });
    const { due, dropped, incomplete } = frames(events);
    console.log(
      `  at ${speed} pixels a second ${dropped} of ${due} frames dropped, ${incomplete} with rows missing; ` +
        `longest task ${Math.max(...tasks(events)).toFixed(1)} ms`,
    );
  }
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
