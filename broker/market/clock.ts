import { CTTime } from "#/core/time";

export const HOUR = 3600;

/** The server's clock is two hours ahead of UTC. */
export const TIME_OFFSET_MINUTES = 120;

let ahead = 0;

/** Lets the server's clock run from that time, as `Date.now` gives it. Prices and bars follow from the clock. */
export function startClockAt(time: number): void {
  ahead = time - Date.now();
}

/** The present second in the server's time. */
export const serverSeconds = (): number => Math.floor((Date.now() + ahead) / 1000) + TIME_OFFSET_MINUTES * 60;

/** A second as it is sent; none gives the null time. */
export function toTime(seconds?: number): CTTime {
  const time = new CTTime();
  if (seconds !== undefined) time.ttime.gmtime(seconds);
  return time;
}
