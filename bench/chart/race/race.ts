import type { Racer } from "./load";

const charts = {
  ours: () => import("./ours"),
  klinecharts: () => import("./klinecharts"),
  crowded: () => import("./crowded"),
};

export interface Race {
  /** Loads the chart's script, then builds it; returns the milliseconds until it has been drawn. */
  start(name: keyof typeof charts): Promise<number>;
  quote(price: number): void;
  /** Notes the times between frames from now on. */
  watch(): void;
  /** What was noted; the watch is over. */
  frames(): number[];
}

let racer: Racer;
let times: number[] = [];
let request = 0;

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

const race: Race = {
  async start(name) {
    const { start } = await charts[name]();
    await frame();
    const begin = performance.now();
    racer = start(document.getElementById("chart") as HTMLElement);
    await frame();
    await frame();
    return performance.now() - begin;
  },
  quote: (price) => racer.quote(price),
  watch() {
    times = [];
    let before = performance.now();
    const next = (now: number) => {
      times.push(now - before);
      before = now;
      request = requestAnimationFrame(next);
    };
    request = requestAnimationFrame(next);
  },
  frames() {
    cancelAnimationFrame(request);
    return times;
  },
};
Object.assign(globalThis, { race });
