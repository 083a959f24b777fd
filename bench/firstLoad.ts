import { gzipSync } from "node:zlib";
import { chromium } from "playwright-core";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { readAppFiles } from "../host/files";
import { startHost } from "../host/server";
import { readBrokerFile } from "../host/settings";

// What a new user waits for: an empty cache, and a CPU slowed as far as a cheap phone's.
const SLOWDOWN = 4;
const LOADS = 9;

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const files = readAppFiles(app.directory);
const host = await startHost({ files, broker: readBrokerFile("broker/resources.json"), port: 0 });

const times: number[] = [];
let sizes: Record<string, number> = {};
for (let load = 0; load < LOADS; load++) {
  const context = await browser.newContext({ viewport: { width: 360, height: 740 }, isMobile: true });
  const page = await context.newPage();
  const devTools = await context.newCDPSession(page);
  await devTools.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
  await page.goto(host.address);
  await page.getByRole("button").first().waitFor();
  const { shown, loaded } = await page.evaluate(async () => {
    const shown = await new Promise<number>((resolve) => {
      new PerformanceObserver((list) => {
        const [paint] = list.getEntriesByName("first-contentful-paint");
        if (paint) resolve(paint.startTime);
      }).observe({ type: "paint", buffered: true });
    });
    const resources = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
    const before = resources.filter(({ responseEnd }) => responseEnd <= shown);
    return { shown, loaded: before.map(({ name }) => new URL(name).pathname) };
  });
  times.push(shown);
  sizes = { js: 0, css: 0 };
  for (const path of loaded) {
    const kind = path.split(".").at(-1) ?? "";
    if (kind in sizes) sizes[kind] += gzipSync(files.get(path)?.body ?? "", { level: 9 }).length;
  }
  await context.close();
}
await browser.close();
await host.close();
app.remove();

times.sort((a, b) => a - b);
const kilobytes = (bytes: number) => `${Math.round(bytes / 1000)} kB`;
console.log(
  `First load: ${kilobytes(sizes.js + sizes.css)} compressed (scripts ${kilobytes(sizes.js)}, ` +
    `styles ${kilobytes(sizes.css)}); first screen after ${Math.round(times[LOADS >> 1])} ms ` +
    `(${Math.round(times[0])} to ${Math.round(times[LOADS - 1])}) with the CPU slowed ${SLOWDOWN} times`,
);
