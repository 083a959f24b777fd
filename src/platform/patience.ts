/** Time-outs of the host and of its page, in milliseconds. In each pair the host's must stay the shorter one. */

/** Without a sign of life. A deal that was left on a line must be dead when the page calls it lost and one deals again. */
export const SILENCE_MS = { host: 15_000, page: 20_000 };

/** For the web pages' sockets, behind which the app's own wait. Only one that waits longer is kept out by them. */
export const KEPT_OUT_MS = { host: 5000, page: 6000 };
