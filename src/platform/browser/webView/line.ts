/*
 * Keeps one WebSocket to the host, hands each note from it to `hear` and sends the verdict back
 * under the note's id. Opening and closing both answer the caller held in `waiting`; a close also
 * plans the next attempt.
 */
import type { WebViewOptions } from "#/platform";
import type { ToView, Verdict } from "#/platform/webViewMessages";
import { openHostSocket } from "../hostSocket";
import page from "./page/main?worker&url";
import worker from "./serviceWorker?worker&url";

const RETRY_MS = 1000;

/** A web view's socket to the device host. It comes back after a loss, since the page on show needs it to go on. */
export class ViewLine {
  private socket: WebSocket;
  private retry: ReturnType<typeof setTimeout> | undefined;
  private waiting: ((open: boolean) => void) | undefined;

  constructor(
    private readonly options: WebViewOptions,
    private readonly hear: (note: ToView) => Verdict | undefined,
    private readonly lost: () => void,
  ) {
    this.socket = this.open();
  }

  get isOpen(): boolean {
    return this.socket.readyState === WebSocket.OPEN;
  }

  /** Only the last caller is answered. */
  whenOpen(then: (open: boolean) => void): void {
    this.waiting = then;
    if (this.isOpen) this.settle(true);
    else if (this.socket.readyState === WebSocket.CLOSED) this.open();
  }

  close(): void {
    clearTimeout(this.retry);
    // Otherwise the close event would plan another attempt.
    this.socket.onclose = null;
    this.socket.close();
  }

  private open(): WebSocket {
    clearTimeout(this.retry);
    const { name, userAgentSuffix: suffix } = this.options;
    const query = new URLSearchParams({ name, suffix, page, worker });
    const socket = openHostSocket(`ws://${location.host}/webview?${query}`);
    socket.onopen = () => this.settle(true);
    socket.onmessage = ({ data }) => {
      const { id, ...note } = JSON.parse(data);
      // Without a verdict, `JSON.stringify` drops the key and the reply is the id alone.
      socket.send(JSON.stringify({ id, verdict: this.hear(note) }));
    };
    socket.onclose = () => {
      // Set before the callbacks run: one that calls `whenOpen` reconnects at once, and `open`
      // must find this timer to clear it, or a second socket would follow.
      this.retry = setTimeout(() => this.open(), RETRY_MS);
      this.settle(false);
      this.lost();
    };
    this.socket = socket;
    return socket;
  }

  private settle(open: boolean): void {
    const then = this.waiting;
    // Emptied first, so that a callback may wait anew.
    this.waiting = undefined;
    then?.(open);
  }
}
