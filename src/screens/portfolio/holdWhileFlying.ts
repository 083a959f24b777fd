import type { QuoteMarks } from "#/trading/lists/QuoteMarks";

/** Pixels in a millisecond: faster than anybody reads. */
const FLYING = 1;
const HOLD_MS = 200;

/** Figures that fly past wait until the list has slowed down: drawn anew on the way, they would make it stutter. */
export function holdWhileFlying(marks: QuoteMarks): (offset: number) => void {
  let [lastOffset, lastTime] = [0, 0];
  return (offset) => {
    const time = performance.now();
    if (Math.abs(offset - lastOffset) > FLYING * (time - lastTime)) marks.hold(HOLD_MS);
    [lastOffset, lastTime] = [offset, time];
  };
}
