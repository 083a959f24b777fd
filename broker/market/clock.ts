import { CTTime } from "#/core/time";

export const HOUR = 3600;

/** The server's clock is two hours ahead of UTC. */
export const TIME_OFFSET_MINUTES = 120;

/** The present second in the server's time. */
export const serverSeconds = (): number => Math.floor(Date.now() / 1000) + TIME_OFFSET_MINUTES * 60;

/** A second as it is sent; none gives the null time. */
export function toTime(seconds?: number): CTTime {
  const time = new CTTime();
  if (seconds !== undefined) time.ttime.gmtime(seconds);
  return time;
}
