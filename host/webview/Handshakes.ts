import { KEPT_OUT_MS } from "#/platform/patience";

/** Of the time that passes. */
const SHARE = 1 / 5;
const UNTIL_FULL_MS = KEPT_OUT_MS.host / SHARE;
/** In less a site may have no chance to answer. */
const LEAST_MS = 1500;

/**
 * The browser opens one web socket to the host at a time, and the app's own wait behind the pages'. So the handshakes
 * of all pages together get 5 s, and a fifth of the time that passes back.
 */
export class Handshakes {
  /** When there was nothing left, had nobody used any since. */
  private emptyAt = Number.NEGATIVE_INFINITY;
  /** They wait until there is plenty again, or a chat that is down would take the price feed's share. */
  private readonly silent = new Set<string>();

  /** Gives what is to be called at the answer, or nothing when that site has to be refused. */
  begin(site: string, giveUp: () => void): (() => void) | undefined {
    const now = performance.now();
    if (now - this.emptyAt > UNTIL_FULL_MS) {
      this.emptyAt = now - UNTIL_FULL_MS;
      this.silent.clear();
    }
    const left = (now - this.emptyAt) * SHARE;
    if (left < LEAST_MS || this.silent.has(site)) return undefined;
    const timer = setTimeout(() => {
      this.silent.add(site);
      giveUp();
    }, left);
    return () => {
      clearTimeout(timer);
      this.emptyAt += (performance.now() - now) / SHARE;
    };
  }
}
