// Takes the README's picture of the app as it is now: npx tsx e2e/picture.ts
// It needs pngquant (apt-get install pngquant), which makes the file a third as large.
import { execFileSync } from "node:child_process";
import { chromium, type Page } from "playwright-core";
import { LAUNCH_OPTIONS } from "./support/browser";
import { buildApp } from "./support/build";
import { addIndicator, chooseTimeframe, seeChart } from "./support/chart";
import { Terminal } from "./support/terminal";

/**
 * The build and the start of the browser do not depend on each other and run side by side.
 */
const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { walk: true } });
const screens: string[] = [];
/**
 * The pause gives the screen time to settle. The pictures are kept in the order of the calls,
 * which is their order from left to right in the result.
 */
const take = async ({ page }: Terminal) => {
  await page.waitForTimeout(1500);
  screens.push((await page.screenshot()).toString("base64"));
};

await terminal.logIn();
await take(terminal);
await terminal.tap("Chart");
// The change of timeframe waits for the first chart, and the indicators wait for the H1 chart.
await seeChart(terminal, "EURUSD, M1");
await chooseTimeframe(terminal, "H1");
await seeChart(terminal, "EURUSD, H1");
await addIndicator(terminal, "Moving Average");
await addIndicator(terminal, "MACD");
await take(terminal);
await terminal.tap("Make deal");
await take(terminal);
await terminal.tap("Cancel");
await terminal.tap("Portfolio");
await terminal.tap("Positions");
await take(terminal);
await terminal.close();

/**
 * At a scale of 2 an image 360 px wide takes 720 real pixels, so the letters stay sharp.
 */
const picture = await sideBySide(await browser.newPage({ deviceScaleFactor: 2 }), screens);
await browser.close();
app.remove();
// The final "-" makes pngquant read the picture from standard input, 256 is the limit of colours,
// and --force replaces an existing file. The path counts from the directory in which the script is
// started.
execFileSync("pngquant", ["--force", "--output", "docs/quilo.png", "256", "-"], { input: picture });

async function sideBySide(page: Page, pictures: string[]): Promise<Buffer> {
  const images = pictures.map((picture) => `<img src="data:image/png;base64,${picture}">`);
  await page.setContent(`<style>
      body { display: flex; gap: 24px; width: max-content; margin: 0; }
      img { width: 360px; border-radius: 20px; }
    </style>${images.join("")}`);
  // Without the page's white background the gaps and the rounded corners come out transparent.
  return page.locator("body").screenshot({ omitBackground: true });
}
