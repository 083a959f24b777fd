import type { InstrumentId } from "#/core/ids";

const REFRESH_MS = 1000;

/**
 * The instruments whose quotes changed since the screen last looked. One quote raises up to eight events, so an
 * event only marks, and once a second the screen applies what is marked.
 */
export class QuoteMarks {
  /** Marks are kept, but nothing is applied. */
  paused = false;

  private readonly ids = new Set<InstrumentId>();
  private timer: ReturnType<typeof setInterval> | undefined;
  private heldUntil = 0;

  mark(id: number): void {
    this.ids.add(id as InstrumentId);
  }

  clear(): void {
    this.ids.clear();
  }

  /** Applies nothing for so many milliseconds. */
  hold(milliseconds: number): void {
    this.heldUntil = performance.now() + milliseconds;
  }

  start(apply: (ids: ReadonlySet<InstrumentId>) => void): void {
    this.stop();
    this.timer = setInterval(() => {
      if (this.paused || this.ids.size === 0 || performance.now() < this.heldUntil) return;
      apply(this.ids);
      this.ids.clear();
    }, REFRESH_MS);
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }
}
