/*
 * Times two history screens of the terminal in a browser against a broker that has extra rows in
 * its history. For each history it opens the screen at full speed, slows the processor, measures
 * scrolling and then sorts by each key twice. A stopwatch planted in the page does the timing, so
 * the travel time of Playwright's own calls is not part of a result. The limits are printed beside
 * the figures and do not stop the run.
 */
import { chromium, type Page } from "playwright-core";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";
import { measureScrolling } from "./support/scroll";

// Long histories on a slow phone: do they follow the finger, and how long does a sort keep the user waiting?
const SLOWDOWN = 4;
const ROWS = 10_000;
const LONGEST_SORT_MS = 100;

/** Milliseconds from the next finger that lifts to the first painted frame without a menu. */
const timeNextTap = (page: Page) =>
  page.evaluateHandle<{ took: Promise<number> }>(`({
    took: new Promise((done) => {
      addEventListener("pointerup", ({ timeStamp }) => {
        const look = () => {
          if (document.querySelector("[role=radiogroup]")) return requestAnimationFrame(look);
          const painted = new MessageChannel();
          painted.port1.onmessage = () => done(performance.now() - timeStamp);
          painted.port2.postMessage(0);
        };
        requestAnimationFrame(look);
      }, { capture: true, once: true });
    }),
  })`);

async function sortBy(terminal: Terminal, key: string): Promise<number> {
  await terminal.tap("Menu");
  await terminal.tap("Sort");
  // The position is read before the stopwatch is armed, so that nothing but the tap itself lies
  // between arming and lifting the finger.
  const box = await terminal.control(key).boundingBox();
  if (!box) throw new Error(`No sort by ${key}`);
  await terminal.page.waitForTimeout(600);
  // Has to be armed before the tap, since it listens for a single `pointerup`. The promise comes
  // wrapped in an object because `evaluateHandle` would wait for a bare one, and the tap below
  // would never be reached.
  const timer = await timeNextTap(terminal.page);
  await terminal.page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
  return timer.evaluate(({ took }) => took);
}

const HISTORIES = {
  "Account history": ["Date/time", "Record type", "Volume", "Instrument", "Deal ID"],
  "Order history": ["Date/time", "Record type", "Order type", "Volume", "Instrument", "Order ID"],
};

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true, extraHistory: ROWS } });
try {
  const { page } = terminal;
  await terminal.logIn();
  const session = await page.context().newCDPSession(page);
  for (const [history, keys] of Object.entries(HISTORIES)) {
    // Logging in and loading the rows need not be slow, so the brake is released here and put on
    // again once the first row is there.
    await session.send("Emulation.setCPUThrottlingRate", { rate: 1 });
    for (const name of ["Menu", history, "OK"]) await terminal.tap(name);
    await page.getByRole("article").first().waitFor();
    await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
    await page.waitForTimeout(1000);

    console.log(`${history}, ${ROWS} rows, CPU slowed ${SLOWDOWN} times:`);
    await measureScrolling(page, session);
    for (const key of keys) {
      // The elements are awaited from left to right, so the second call taps a key that is already
      // chosen and measures the reversed order.
      const [direct, reverse] = [await sortBy(terminal, key), await sortBy(terminal, key)];
      console.log(
        `  sort by ${key} ${direct.toFixed(0)} ms, turned round ${reverse.toFixed(0)} ms (under ${LONGEST_SORT_MS})`,
      );
    }
    await terminal.tap("Back");
  }
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
