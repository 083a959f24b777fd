import os from "node:os";
import type { WebSocket } from "ws";
import { SILENCE_MS } from "#/platform/patience";

/**
 * Answers the page's signs of life, which are empty messages. A forwarder can leave a line hanging and deliver much
 * later what was said on it: once the signs have stopped, nothing more is taken from that line. The uptime tells how
 * long: nobody can set it, and it goes on while this computer sleeps.
 */
export function watchLine(line: WebSocket): void {
  let heardAt = Number.POSITIVE_INFINITY;
  const check = () => {
    if (os.uptime() - heardAt > SILENCE_MS.host / 1000) line.terminate();
  };
  const timer = setInterval(check, 1000);
  line.on("close", () => clearInterval(timer));
  line.on("message", (message: Buffer) => {
    check();
    if (message.length > 0 || line.readyState !== line.OPEN) return;
    heardAt = os.uptime();
    line.send("");
  });
}

/** One line of a kind for each browser: a new one ends the one before, whose last words may still be on their way. */
export class NewestLines {
  private readonly newest = new Map<string, { line: WebSocket; number: number }>();

  /** False for a line that was itself on its way for so long that the browser has another by now. */
  admit(line: WebSocket, kind: string, query: URLSearchParams): boolean {
    const key = `${kind} ${query.get("browser")}`;
    const number = Number(query.get("line"));
    const before = this.newest.get(key);
    if (before && before.number > number) {
      line.terminate();
      return false;
    }
    before?.line.terminate();
    this.newest.set(key, { line, number });
    line.on("close", () => this.newest.get(key)?.line === line && this.newest.delete(key));
    return true;
  }
}
