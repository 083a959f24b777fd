const RETRY_MS = 30_000;

/**
 * A page's own timers come once a minute when it has been hidden for a while; a worker's keep time. But its script may be
 * lost on the way: the page's timer stands in while nothing is heard of the worker, and tries another one.
 */
export function startInterval(milliseconds: number, callback: () => void): () => void {
  let worker = startWorker();
  let startedAt = performance.now();
  let heardAt = startedAt;

  function startWorker(): Worker | undefined {
    try {
      const fresh = new Worker(new URL("./interval.worker.ts", import.meta.url), {
        type: "module",
        name: String(milliseconds),
      });
      fresh.onmessage = () => {
        heardAt = performance.now();
        callback();
      };
      return fresh;
    } catch {
      return undefined;
    }
  }

  const timer = setInterval(() => {
    const now = performance.now();
    if (now - heardAt < 2 * milliseconds) return;
    if (now - Math.max(heardAt, startedAt) > RETRY_MS) {
      worker?.terminate();
      worker = startWorker();
      startedAt = now;
    }
    callback();
  }, milliseconds);

  return () => {
    clearInterval(timer);
    worker?.terminate();
  };
}
