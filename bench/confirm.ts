import { chromium } from "playwright-core";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";

// From the finger that leaves "Confirm" to the request on the wire, on a slow phone in a moving market.
const SLOWDOWN = 4;
const DEALS = 20;

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
const { page } = terminal;

/** In the page: the wait between the tap and the next message that leaves. */
declare const taps: number[];

try {
  await terminal.logIn();
  await page.evaluate(() => {
    const waits: number[] = [];
    Object.assign(window, { taps: waits });
    let tapped = 0;
    addEventListener(
      "touchend",
      (event) => {
        const isConfirm = (event.target as HTMLElement).textContent === "Confirm";
        tapped = isConfirm ? event.timeStamp : 0;
      },
      true,
    );
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (data) {
      send.call(this, data);
      if (tapped > 0) waits.push(performance.now() - tapped);
      tapped = 0;
    };
  });
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

  for (let i = 0; i < DEALS; i++) {
    await terminal.tap("EURUSD");
    await terminal.tap("Make deal");
    await terminal.tap("Confirm");
    await terminal.sees("Following operations were performed");
    await terminal.tap("Close");
  }
  const waits = await page.evaluate(() => taps);
  waits.sort((a, b) => a - b);
  const [median, worst] = [waits[DEALS / 2], waits[DEALS - 1]].map(Math.round);
  console.log(
    `tap on Confirm to request on the wire, CPU slowed ${SLOWDOWN} times: ${median} ms, at worst ${worst} ms`,
  );
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
