/*
 * Gives a benchmark a logged-in terminal with an open chart and a `measure` function, then prints
 * the times collected under each label. The timing happens in the page: a script planted there
 * notes when a finger lifts and watches for the awaited sign. `measure` arms that script, taps and
 * fetches the result, so measurements have to run one after another. The browser and the built app
 * are cleared away even when a measurement fails.
 */
import { chromium, type Locator } from "playwright-core";
import { LAUNCH_OPTIONS } from "../../e2e/support/browser";
import { buildApp } from "../../e2e/support/build";
import { Terminal } from "../../e2e/support/terminal";

const SLOWDOWN = 4;

/**
 * An element is looked for once in each animation frame after the tap; a text is noticed when the
 * canvas draws something that begins with it. Neither may be on show before the tap, or the clock
 * stops too early.
 */
type Sign = { element?: string; text?: string };
type Measure = (what: string, control: string | Locator, sign: Sign) => Promise<void>;

/** In the page: gives the milliseconds from the next tap to the picture that has the element, or the chart's text. */
declare function waitUntil(sign: Sign): void;
/**
 * Replaced by each call of `waitUntil`, so it must be read after arming. It rejects when the sign
 * has not appeared within ten seconds.
 */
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

/** Opens the chart on a slow phone and prints the times of the taps that `use` measures. */
export async function measureChartTaps(
  use: (terminal: Terminal, measure: Measure) => Promise<void>,
): Promise<void> {
  const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
  const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
  const { page } = terminal;
  const waits: Record<string, number[]> = {};

  const measure: Measure = async (what, target, sign) => {
    const control = typeof target === "string" ? terminal.control(target) : target;
    // Has to come before the box is read, because the tap goes to a point of the visible screen
    // and scrolling would move the control away from it.
    await control.scrollIntoViewIfNeeded();
    const box = await control.boundingBox();
    if (!box) throw new Error(`No ${target}`);
    await page.waitForTimeout(600);
    // Returns as soon as the page is armed. Waiting for the promise here would block the tap that
    // is to settle it.
    await page.evaluate((given) => waitUntil(given), sign);
    await page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2);
    // Results with the same label are pooled, so a step repeated for several kinds ends up in one
    // line of the summary.
    waits[what] = [...(waits[what] ?? []), await page.evaluate(() => waited)];
  };

  try {
    await terminal.logIn();
    await terminal.tap("Chart");
    await page.locator("canvas").first().waitFor();
    // The script lives in the current document, so `use` must not reload the page or navigate to
    // another.
    await page.evaluate(STOPWATCH);
    const session = await page.context().newCDPSession(page);
    await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

    await use(terminal, measure);
    console.log(`CPU slowed ${SLOWDOWN} times, milliseconds: best, median, worst`);
    for (const [what, times] of Object.entries(waits)) {
      // Sorted as numbers before rounding. With eight values the median printed is index 8 >> 1 =
      // 4, the upper of the two in the middle.
      const sorted = times.sort((a, b) => a - b).map(Math.round);
      console.log(`  ${what}: ${sorted[0]}, ${sorted[sorted.length >> 1]}, ${sorted.at(-1)}`);
    }
  } finally {
    await terminal.close();
    await browser.close();
    app.remove();
  }
}
