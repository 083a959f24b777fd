import { gzipSync } from "node:zlib";
import { type CDPSession, chromium, type Page } from "playwright-core";
import { build, preview } from "vite";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import type { Race } from "./chart/race/race";

declare const race: Race;

const WIDTH = 412;
const HEIGHT = 800;
const SCALE = 2.6;
const SLOWDOWN = 4;
const QUOTES = 40;
const MOVES = 300;
const ROUNDS = 5;

type Name = "ours" | "klinecharts" | "crowded";

const median = (values: readonly number[]) => [...values].sort((a, b) => a - b)[values.length >> 1];

/** Milliseconds of work on the page's main thread since the page was opened. */
async function work(cdp: CDPSession): Promise<number> {
  const { metrics } = await cdp.send("Performance.getMetrics");
  return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? 0);
}

const touch = (cdp: CDPSession, type: "touchStart" | "touchMove" | "touchEnd", x?: number) =>
  cdp.send("Input.dispatchTouchEvent", { type, touchPoints: x === undefined ? [] : [{ x, y: 600 }] });

/** A finger that draws the chart to and fro; returns the work for each frame and the times between frames. */
async function pan(page: Page, cdp: CDPSession): Promise<{ work: number; times: number[] }> {
  await touch(cdp, "touchStart", 200);
  await page.evaluate(() => race.watch());
  const before = await work(cdp);
  const moves = [];
  for (let k = 0; k < MOVES; k++) {
    // As a finger does, without waiting for the page: so the chart has moved in every frame that is counted.
    moves.push(touch(cdp, "touchMove", 200 + 130 * Math.sin(k / 30)));
    await page.waitForTimeout(8);
  }
  await Promise.all(moves);
  const spent = (await work(cdp)) - before;
  const times = await page.evaluate(() => race.frames());
  await touch(cdp, "touchEnd");
  return { work: spent / times.length, times };
}

async function run(address: string, name: Name) {
  // The device's scale must be the browser's own: an emulated one does not reach a canvas.
  const browser = await chromium.launch({
    ...LAUNCH_OPTIONS,
    args: [...(LAUNCH_OPTIONS.args ?? []), `--force-device-scale-factor=${SCALE}`],
  });
  try {
    const context = await browser.newContext({ viewport: null, hasTouch: true });
    const page = await context.newPage();
    const cdp = await context.newCDPSession(page);
    await cdp.send("Emulation.setDeviceMetricsOverride", {
      width: WIDTH,
      height: HEIGHT,
      deviceScaleFactor: 0,
      mobile: true,
    });
    // Time on the processor: other programs that run meanwhile do not count.
    await cdp.send("Performance.enable", { timeDomain: "threadTicks" });
    await page.goto(address);
    await cdp.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });
    const first = await page.evaluate((chart) => race.start(chart), name);
    await page.waitForTimeout(1500);

    const before = await work(cdp);
    for (let k = 0; k < QUOTES; k++) {
      await page.evaluate((price) => race.quote(price), 1.0571 + 0.00002 * Math.sin(k));
      await page.waitForTimeout(120);
    }
    const quote = ((await work(cdp)) - before) / QUOTES;
    const panned = await pan(page, cdp);
    return { first, quote, pan: panned.work, times: panned.times };
  } finally {
    await browser.close();
  }
}

/** The compressed script of a module with all that it needs, React apart. */
async function size(entry: string): Promise<number> {
  const result = await build({
    configFile: "vite.config.ts",
    logLevel: "error",
    build: {
      write: false,
      lib: { entry, formats: ["es"] },
      minify: true,
      rollupOptions: { external: [/^react/] },
    },
  });
  const [output] = Array.isArray(result) ? result : [result];
  if (!("output" in output)) throw new Error("nothing was built");
  return output.output.reduce(
    (sum, file) => sum + (file.type === "chunk" ? gzipSync(file.code).length : 0),
    0,
  );
}

const { directory, remove } = await buildApp("bench/chart/race");
const server = await preview({
  configFile: false,
  logLevel: "error",
  build: { outDir: directory },
  preview: { port: 0 },
});
const address = server.resolvedUrls?.local[0] ?? "";
type Result = Awaited<ReturnType<typeof run>>;
const rounds: Record<Name, Result>[] = [];
try {
  for (let k = 0; k < ROUNDS; k++) {
    rounds.push({
      klinecharts: await run(address, "klinecharts"),
      ours: await run(address, "ours"),
      crowded: await run(address, "crowded"),
    });
  }
} finally {
  await server.close();
  remove();
}

const rows: [title: string, value: (result: Result) => number][] = [
  ["main thread per quote, ms", ({ quote }) => quote],
  ["main thread per panned frame, ms", ({ pan }) => pan],
  ["first drawing, ms", ({ first }) => first],
  ["panning, median time between frames, ms", ({ times }) => median(times)],
  ["panning, longest time between frames, ms", ({ times }) => Math.max(...times)],
];
for (const [title, value] of rows) {
  const of = (name: Name) => median(rounds.map((round) => value(round[name]))).toFixed(1);
  // Each round has a ratio of its own, since the machine may be busier in one than in another.
  const ratio = median(rounds.map(({ ours, klinecharts }) => value(ours) / value(klinecharts))).toFixed(2);
  console.log(
    `chart, ${title}: ${of("ours")}; klinecharts ${of("klinecharts")}; ratio ${ratio}; ` +
      `with 8000 bars, 15 indicators and 10 panes ${of("crowded")}`,
  );
}
const [ours, theirs] = [
  await size("src/chart/view/NativeChartView.tsx"),
  await size("node_modules/klinecharts"),
];
console.log(
  `chart, compressed script: ${(ours / 1024).toFixed(1)} kB; klinecharts ${(theirs / 1024).toFixed(1)} kB`,
);
