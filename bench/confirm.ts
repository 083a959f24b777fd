import { chromium } from "playwright-core";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";

// A deal on a slow phone in a moving market: from the finger that leaves the row, the menu's "Make deal" and "Confirm"
// to the picture of what it opens, or to the request on the wire.
const SLOWDOWN = 4;
const DEALS = 20;
const INSTRUMENT = "EURUSD";

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
const { page } = terminal;

/** In the page: milliseconds by the text of what was tapped. */
declare const waits: Record<string, number[]>;
declare function note(name: string, wait: number): void;

/** Without the checks of `terminal.tap`, which would run in the page between the finger and the click. */
async function tap(name: string): Promise<void> {
  const box = await terminal.control(name).boundingBox();
  if (!box) throw new Error(`No ${name}`);
  await page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
}

try {
  await terminal.logIn();
  // The list stands still, and the dialogs are fetched.
  await page.waitForTimeout(2000);
  await page.evaluate(() => {
    Object.assign(window, {
      waits: {},
      note(name: string, wait: number) {
        waits[name] ??= [];
        waits[name].push(wait);
      },
    });

    const clicks = new Map<number, string>();
    addEventListener(
      "click",
      (event) => clicks.set(event.timeStamp, (event.target as Element).textContent),
      true,
    );
    new PerformanceObserver((list) => {
      for (const { name, startTime, duration } of list.getEntries()) {
        const tapped = clicks.get(startTime);
        if (name === "click" && tapped) note(tapped, duration);
      }
    }).observe({ type: "event", durationThreshold: 16 } as PerformanceObserverInit);

    let confirmed = 0;
    addEventListener(
      "touchend",
      (event) => {
        confirmed = (event.target as Element).textContent === "Confirm" ? event.timeStamp : 0;
      },
      true,
    );
    const { send } = WebSocket.prototype;
    WebSocket.prototype.send = function (data) {
      send.call(this, data);
      if (confirmed > 0) note("wire", performance.now() - confirmed);
      confirmed = 0;
    };
  });
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

  for (let i = 0; i < DEALS; i++) {
    await tap(INSTRUMENT);
    await page.waitForTimeout(400);
    await tap("Make deal");
    await page.waitForTimeout(400);
    await tap("Confirm");
    await terminal.sees("Following operations were performed");
    await terminal.tap("Close");
    await page.waitForTimeout(400);
  }
  const measured = await page.evaluate(() => waits);
  console.log(`CPU slowed ${SLOWDOWN} times, milliseconds: best, median, worst of ${DEALS}`);
  for (const [what, name] of [
    ["tap on an instrument to its menu", INSTRUMENT],
    ["tap on Make deal to the dialog", "Make deal"],
    ["tap on Confirm to the request on the wire", "wire"],
  ]) {
    const sorted = (measured[name] ?? []).sort((a, b) => a - b).map(Math.round);
    console.log(`  ${what}: ${sorted[0]}, ${sorted[sorted.length >> 1]}, ${sorted.at(-1)}`);
  }
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
