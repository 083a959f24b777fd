let last: Promise<unknown> = Promise.resolve();

/**
 * Stored lists are written one after another, each as it is in memory when its turn comes. Otherwise a slow
 * write could bring back the password of a login that was deleted meanwhile.
 */
export function queued(write: () => Promise<void>): Promise<void> {
  const written = last.then(write);
  last = written.catch(() => {});
  return written;
}
