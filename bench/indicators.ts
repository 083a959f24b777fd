import { chromium } from "playwright-core";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";

// A chart of 1,000 bars is filled with indicators on a slow phone: from each finger that leaves the screen to the
// picture of what it has asked for.
const SLOWDOWN = 4;

/** Those over the prices first: the chart has room for their names only while the price pane is high. */
const KINDS = [
  "Ichimoku",
  "Alligator",
  "Bollinger Bands",
  "Parabolic",
  "MACD",
  "ADX",
  "Stochastic",
  "CCI",
  "RSI",
];

/** In the page: gives the milliseconds from the next tap to the picture that has the element, or the chart's text. */
declare function waitUntil(sign: { element?: string; text?: string }): void;
declare const waited: Promise<number>;

// As a text: the compiler's helpers for named functions do not exist in the page.
const STOPWATCH = `
  let wanted = {}, tapped = 0, done = () => {};
  const stop = () => {
    wanted = {};
    setTimeout(() => done(performance.now() - tapped));
  };
  window.waitUntil = (sign) => {
    wanted = sign;
    window.waited = new Promise((resolve, reject) => {
      done = resolve;
      setTimeout(() => reject(new Error("Never shown: " + JSON.stringify(sign))), 10000);
    });
  };
  addEventListener("touchend", (event) => {
    tapped = event.timeStamp;
    const look = () => {
      if (!wanted.element) return;
      if (document.querySelector(wanted.element)) stop();
      else requestAnimationFrame(look);
    };
    requestAnimationFrame(look);
  }, true);
  const { fillText } = CanvasRenderingContext2D.prototype;
  CanvasRenderingContext2D.prototype.fillText = function (text, ...place) {
    if (wanted.text && text.startsWith(wanted.text)) stop();
    fillText.call(this, text, ...place);
  };`;

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
const { page } = terminal;
const waits: Record<string, number[]> = {};

async function measure(what: string, name: string, sign: Parameters<typeof waitUntil>[0]): Promise<void> {
  const control = terminal.control(name);
  await control.scrollIntoViewIfNeeded();
  const box = await control.boundingBox();
  if (!box) throw new Error(`No ${name}`);
  await page.waitForTimeout(600);
  await page.evaluate((given) => waitUntil(given), sign);
  await page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
  waits[what] = [...(waits[what] ?? []), await page.evaluate(() => waited)];
}

try {
  await terminal.logIn();
  await terminal.tap("Chart");
  await page.locator("canvas").first().waitFor();
  await page.evaluate(STOPWATCH);
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

  const catalogue = { element: "[role=dialog] input[type=search]" };
  for (const [k, kind] of KINDS.entries()) {
    if (k > 0) await measure("tap to the list", "Indicators", { element: "[aria-label^='↕']" });
    await measure("tap to the catalogue", k > 0 ? "Add" : "Indicators", catalogue);
    await measure("tap to the dialog", kind, { element: "[aria-label=OK]" });
    await measure("approve to the drawn indicator", "OK", { text: kind });
    await terminal.tap("Back");
  }
  console.log(`CPU slowed ${SLOWDOWN} times, milliseconds: best, median, worst of ${KINDS.length} kinds`);
  for (const [what, times] of Object.entries(waits)) {
    const sorted = times.sort((a, b) => a - b).map(Math.round);
    console.log(`  ${what}: ${sorted[0]}, ${sorted[sorted.length >> 1]}, ${sorted.at(-1)}`);
  }
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
