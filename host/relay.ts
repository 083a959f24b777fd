import type { WebSocket } from "ws";
import { NodeTcpSocket, NodeUdpSocket } from "#/platform/node";
import { pack, type ToHost, type ToPage, unpack } from "#/platform/relayMessages";
import { Gathered } from "./gathered";

/** Above this many bytes waiting for the page, its servers have to wait as well. */
const PAGE_IS_SLOW = 1 << 20;
/** Not none at all: answers to the page's signs of life may be among them. */
const PAGE_HAS_CAUGHT_UP = 1 << 10;
/** A server that has left this many bytes unread is given up. */
const SERVER_IS_STUCK = 1 << 23;

/** More than a terminal ever needs; a page gone wild leaves the machine the rest. */
const MOST_SOCKETS = 500;

/** Opens real sockets for one page and carries their traffic. They end with the page's line. */
export function relay(page: WebSocket): void {
  const tcp = new Map<number, NodeTcpSocket>();
  const udp = new Map<number, NodeUdpSocket>();
  let slow = false;

  function tell(on: ToPage["on"], id: number, bytes?: Uint8Array) {
    page.send(pack({ on, id }, bytes), checkPace);
    checkPace();
  }

  function checkPace() {
    const wasSlow = slow;
    slow = page.bufferedAmount > (wasSlow ? PAGE_HAS_CAUGHT_UP : PAGE_IS_SLOW);
    if (slow === wasSlow) return;
    for (const socket of tcp.values()) socket.setPaused(slow);
  }

  function connect({ id, host, port, idleMilliseconds }: ToHost & { do: "connect" }) {
    const socket = new NodeTcpSocket();
    tcp.set(id, socket);
    const received = new Gathered((bytes) => tell("data", id, bytes));
    const report = (on: ToPage["on"]) => {
      received.flush();
      tell(on, id);
    };
    socket.onConnect = () => report("connect");
    socket.onData = (bytes) => received.add(bytes);
    socket.onTimeout = () => report("timeout");
    socket.onError = () => report("error");
    socket.onClose = () => {
      tcp.delete(id);
      report("close");
    };
    socket.setPaused(slow);
    socket.setTimeout(idleMilliseconds);
    socket.connect(host, port);
  }

  function bind(id: number) {
    const socket = new NodeUdpSocket();
    udp.set(id, socket);
    // A datagram may get lost, so a slow page simply misses some.
    socket.onMessage = (bytes) => !slow && tell("data", id, bytes);
    socket.bind().then(
      () => tell("bound", id),
      () => tell("error", id),
    );
  }

  function carryOut(note: ToHost, bytes: Uint8Array) {
    const socket = tcp.get(note.id);
    const opens = note.do === "connect" || note.do === "bind";
    // No "close": the socket that has the number is still open, and will say that itself.
    if (opens && (socket || udp.has(note.id))) return tell("error", note.id);
    if (opens && tcp.size + udp.size >= MOST_SOCKETS) {
      tell("error", note.id);
      tell("close", note.id);
      return;
    }
    switch (note.do) {
      case "connect":
        return connect(note);
      case "setTimeout":
        return socket?.setTimeout(note.milliseconds);
      case "write":
        socket?.write(bytes);
        if (socket && socket.unsent > SERVER_IS_STUCK) socket.destroy();
        return;
      case "end":
        return socket?.end();
      case "bind":
        return bind(note.id);
      case "send":
        return udp.get(note.id)?.send(bytes, note.host, note.port);
      case "destroy":
        socket?.destroy();
        udp.get(note.id)?.close();
        udp.delete(note.id);
    }
  }

  page.on("message", (message) => {
    // A line that was ended may still bring what had arrived before.
    if (page.readyState !== page.OPEN) return;
    try {
      const { note, bytes } = unpack<ToHost>(message as Buffer);
      carryOut(note, bytes);
    } catch {
      // Either no message of ours, or bytes for a socket that closes at this moment, of which the page will hear.
    }
  });
  page.on("error", () => page.terminate());
  page.on("close", () => {
    for (const socket of tcp.values()) socket.destroy();
    for (const socket of udp.values()) socket.close();
  });
}
