import { platform } from "#/platform";

interface Saved {
  save(): Promise<void>;
}

/** Loads and saves take turns, so that none sees half of another. */
export class ChartQueue {
  /** Resolves when everything asked for so far is done. */
  done: Promise<void> = Promise.resolve();
  private readonly waiting = new Set<Saved>();

  run(work: () => Promise<void>): void {
    this.done = this.done.then(work).catch((error) => platform.warn(`The chart failed: ${error}`));
  }

  /** Saves that wait become one, which takes the values of its turn. */
  save(chart: Saved): void {
    if (this.waiting.has(chart)) return;
    this.waiting.add(chart);
    this.run(() => {
      this.waiting.delete(chart);
      return chart.save();
    });
  }
}
