/*
 * Runs `startInterval` under a faked clock and counts its callbacks over spans of seconds. A fake
 * worker replaces the real one in the first test, and its static switch decides whether new
 * instances ever tick.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { startInterval } from "./interval";

/** Ticks once its script has arrived. */
class FakeWorker {
  static arrives = true;
  static started = 0;
  onmessage = () => {};
  private readonly timer: ReturnType<typeof setInterval> | undefined;
  constructor() {
    FakeWorker.started++;
    if (FakeWorker.arrives) this.timer = setInterval(() => this.onmessage(), 1000);
  }
  terminate() {
    clearInterval(this.timer);
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  Object.assign(FakeWorker, { arrives: true, started: 0 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** The ticks of that many seconds. */
function ticks(seconds: number, callback: ReturnType<typeof vi.fn>): number {
  // Each count covers its own span only.
  callback.mockClear();
  vi.advanceTimersByTime(seconds * 1000);
  return callback.mock.calls.length;
}

test("the page's timer stands in for a worker whose script is lost, until another one comes", () => {
  vi.stubGlobal("Worker", FakeWorker);
  FakeWorker.arrives = false;
  const callback = vi.fn();
  const stop = startInterval(1000, callback);
  // The page's timer passes over its first tick, at 1 s, as silence counts from 2 s: 19 ticks
  // come.
  expect(ticks(20, callback)).toBeGreaterThanOrEqual(18);
  FakeWorker.arrives = true;
  ticks(20, callback);
  // The second worker starts at 31 s, the first tick more than 30 s after the start.
  expect(FakeWorker.started).toBe(2);
  expect(ticks(20, callback)).toBe(20);
  stop();
  expect(ticks(20, callback)).toBe(0);
});

test("a browser without workers has its tick", () => {
  const callback = vi.fn();
  const stop = startInterval(1000, callback);
  expect(ticks(60, callback)).toBeGreaterThanOrEqual(58);
  stop();
});
