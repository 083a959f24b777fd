/*
 * Serves the built app from a local host and opens it again and again as a new user would, each
 * time in a fresh browser context on a slowed CPU. Each load gives the time of its first paint and
 * the paths fetched by then. The times of all loads give a median and a range, while the
 * compressed sizes come from the first load alone.
 */
import { gzipSync } from "node:zlib";
import { BareChromium } from "../e2e/support/bareChromium";
import { buildApp } from "../e2e/support/build";
import { readAppFiles } from "../host/files";
import { startHost } from "../host/server";
import { readBrokerFile } from "../host/settings";

// What a new user waits for: an empty cache, and a CPU slowed as far as a cheap phone's.
const SLOWDOWN = 4;
/**
 * Odd, so that the median is one of the loads: 15 >> 1 is 7, the eighth of the sorted times.
 */
const LOADS = 15;

const [app, browser] = await Promise.all([buildApp(), BareChromium.launch()]);
const files = readAppFiles(app.directory);
const host = await startHost({ files, broker: readBrokerFile("broker/resources.json"), port: 0 });

const times: number[] = [];
const sizes = { js: 0, css: 0 };
for (let load = 0; load < LOADS; load++) {
  const { shown, loaded } = await loadAsNewUser();
  times.push(shown);
  // Sizes are summed, so counting more than one load would multiply them.
  if (load > 0) continue;
  for (const path of loaded) {
    const kind = path.split(".").at(-1);
    if (kind === "js" || kind === "css") sizes[kind] += gzipSync(files.get(path)?.body ?? "").length;
  }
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

/** When the first screen showed, and what had been loaded by then. */
async function loadAsNewUser(): Promise<{ shown: number; loaded: string[] }> {
  // A browser context has a cache and storage of its own, so nothing from an earlier load can
  // speed this one up.
  const { browserContextId } = await browser.send<{ browserContextId: string }>(
    "Target.createBrowserContext",
  );
  // Opened blank, so that the phone's size and the slow CPU are in force before the app's first
  // byte is asked for.
  const page = await browser.open("about:blank", browserContextId);
  const session = await browser.watch(page);
  const phone = { width: 360, height: 740, deviceScaleFactor: 2, mobile: true };
  await browser.send("Emulation.setDeviceMetricsOverride", phone, session);
  await browser.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN }, session);
  await browser.send("Page.navigate", { url: host.address }, session);
  // Looking once a second does not blur the result, since the time comes from the browser's own
  // paint entry. After some 30 seconds without a first screen the run fails.
  for (let seconds = 0; seconds < 30; seconds++) {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const [shown, ...loaded] = await browser.ask(page, () => {
      const [paint] = performance.getEntriesByName("first-contentful-paint");
      // A paint without a button is not yet the first screen. The empty answer leaves `shown`
      // undefined, and the loop goes on.
      if (!paint || !document.querySelector("button")) return [];
      const resources = performance.getEntriesByType("resource") as PerformanceResourceTiming[];
      // With the paint at 900 ms, a script that had arrived at 850 counts and one that arrived at
      // 950 does not.
      const before = resources.filter(({ responseEnd }) => responseEnd <= paint.startTime);
      return [paint.startTime, ...before.map(({ name }) => new URL(name).pathname)];
    });
    if (typeof shown !== "number") continue;
    await browser.send("Target.disposeBrowserContext", { browserContextId });
    return { shown, loaded: loaded.map(String) };
  }
  throw new Error("The first screen did not come");
}
