import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { WebSocket } from "ws";
import { LAUNCH_OPTIONS } from "./browser";

interface Answer {
  id?: number;
  result?: unknown;
  error?: { message: string };
}

/**
 * A Chromium as its users have it. Playwright keeps every page visible and a debugger in it, which slows its start
 * down; here pages hide each other, and one is watched only while it is asked something.
 */
export class BareChromium {
  private lastId = 0;
  private readonly waiting = new Map<number, (answer: Answer) => void>();

  private constructor(
    private readonly line: WebSocket,
    readonly close: () => Promise<void>,
  ) {
    line.on("message", (message) => {
      const answer: Answer = JSON.parse(String(message));
      this.waiting.get(answer.id ?? 0)?.(answer);
      this.waiting.delete(answer.id ?? 0);
    });
  }

  static async launch(...flags: string[]): Promise<BareChromium> {
    const profile = mkdtempSync(join(tmpdir(), "quilo-chromium-"));
    const { executablePath = "chromium", args = [] } = LAUNCH_OPTIONS;
    const own = ["--headless=new", "--no-sandbox", "--remote-debugging-port=0", `--user-data-dir=${profile}`];
    const program = spawn(executablePath, [...own, ...args, ...flags], {
      stdio: ["ignore", "ignore", "pipe"],
    });
    const ended = once(program, "exit");
    const address = await new Promise<string>((resolve, reject) => {
      let output = "";
      program.stderr.on("data", (text) => {
        output += text;
        const [, found] = /listening on (ws:\S+)/.exec(output) ?? [];
        if (found) resolve(found);
      });
      ended.then(() => reject(new Error(`Chromium ended: ${output}`)), reject);
    });
    const line = new WebSocket(address);
    await once(line, "open");
    const browser = new BareChromium(line, async () => {
      browser.send("Browser.close").catch(() => {});
      await ended;
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    });
    return browser;
  }

  /** A command of the DevTools protocol, to the browser or to the page of a session. */
  async send<Result>(method: string, params: object = {}, sessionId?: string): Promise<Result> {
    const id = ++this.lastId;
    const { result, error } = await new Promise<Answer>((resolve) => {
      this.waiting.set(id, resolve);
      this.line.send(JSON.stringify({ id, method, params, sessionId }));
    });
    if (error) throw new Error(`${method}: ${error.message}`);
    return result as Result;
  }

  /** Opens a page in front of the others; answers with its id. */
  async open(address: string, browserContextId?: string): Promise<string> {
    const { targetId } = await this.send<{ targetId: string }>("Target.createTarget", {
      url: address,
      browserContextId,
    });
    await this.send("Target.activateTarget", { targetId });
    return targetId;
  }

  /** A session for commands to that page. */
  async watch(page: string): Promise<string> {
    const { sessionId } = await this.send<{ sessionId: string }>("Target.attachToTarget", {
      targetId: page,
      flatten: true,
    });
    return sessionId;
  }

  /** What the function answers in that page. */
  async ask<Result>(page: string, question: () => Result): Promise<Awaited<Result>> {
    const sessionId = await this.watch(page);
    const { result, exceptionDetails } = await this.send<{
      result: { value: Awaited<Result> };
      exceptionDetails?: object;
    }>(
      "Runtime.evaluate",
      { expression: `(${question})()`, awaitPromise: true, returnByValue: true },
      sessionId,
    );
    await this.send("Target.detachFromTarget", { sessionId });
    if (exceptionDetails) throw new Error(JSON.stringify(exceptionDetails));
    return result.value;
  }
}
