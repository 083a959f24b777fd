import * as dgram from "node:dgram";
import * as net from "node:net";
import { afterEach, describe, expect, test } from "vitest";
import { createNodePlatform } from "./node";
import type { TcpSocket } from "./platform";

let server: net.Server | undefined;
afterEach(() => server?.close());

async function listen(onPeer: (peer: net.Socket) => void): Promise<number> {
  // A reset, as destroy sends it, raises an error on the peer; with no listener it would be thrown
  // as uncaught.
  const listening = net.createServer((peer) => onPeer(peer.on("error", () => {})));
  server = listening;
  await new Promise<void>((resolve) => listening.listen(0, "127.0.0.1", resolve));
  return (listening.address() as net.AddressInfo).port;
}

/** Everything that the socket reports, in order, until some time after its close. */
function record(socket: TcpSocket): { events: string[]; closed: Promise<void> } {
  const events: string[] = [];
  socket.onConnect = () => events.push("connect");
  socket.onData = (bytes) => events.push(`data ${Buffer.from(bytes)}`);
  socket.onError = () => events.push("error");
  socket.onTimeout = () => events.push("timeout");
  const closed = new Promise<void>((resolve) => {
    socket.onClose = () => {
      events.push("close");
      // The 30 ms leave room for a second close, or another late event, to land in the list.
      setTimeout(resolve, 30);
    };
  });
  return { events, closed };
}

describe("TCP socket", () => {
  test("carries bytes and closes once when the other side leaves", async () => {
    const port = await listen((peer) => peer.on("data", (bytes) => peer.end(`got ${bytes}`)));
    const socket = createNodePlatform().createTcpSocket();
    const { events, closed } = record(socket);
    // Kept so that the connect is still recorded once the handler is replaced.
    const connected = socket.onConnect;
    socket.onConnect = () => {
      connected();
      socket.write(Buffer.from("hello"));
    };
    socket.connect("127.0.0.1", port);
    await closed;
    expect(events).toEqual(["connect", "data got hello", "close"]);
    expect(() => socket.write(Buffer.from("late"))).toThrow();
  });

  // Port 1 is the only case that reaches the network; for the others connect destroys the socket
  // with an error itself, and both ways must look alike from outside.
  test.each([
    ["an empty host", "", 4410],
    ["port 0", "127.0.0.1", 0],
    ["a port above 65535", "127.0.0.1", 70000],
    ["a port that is no number", "127.0.0.1", Number.NaN],
    ["a host that refuses", "127.0.0.1", 1],
  ])("%s gives an error and then one close, later", async (_, host, port) => {
    const socket = createNodePlatform().createTcpSocket();
    const { events, closed } = record(socket);
    socket.connect(host, port);
    expect(events).toEqual([]);
    await closed;
    expect(events).toEqual(["error", "close"]);
  });

  test.each(["end", "destroy"] as const)(
    "%s closes once, later, also when the other side stays",
    async (way) => {
      const port = await listen(() => {});
      const socket = createNodePlatform().createTcpSocket();
      const { events, closed } = record(socket);
      await new Promise<void>((resolve) => {
        // Takes the recorder's place, so the lists below hold no connect.
        socket.onConnect = resolve;
        socket.connect("127.0.0.1", port);
      });
      socket[way]();
      // A repeated call must not add a second close.
      socket[way]();
      expect(events).toEqual([]);
      await closed;
      expect(events).toEqual(["close"]);
    },
  );

  test("reports silence", async () => {
    const port = await listen(() => {});
    const socket = createNodePlatform().createTcpSocket();
    const { events, closed } = record(socket);
    // Replaces the recorder, so no timeout is listed; the close shows that it fired.
    socket.onTimeout = () => socket.destroy();
    socket.setTimeout(40);
    socket.connect("127.0.0.1", port);
    await closed;
    expect(events).toEqual(["connect", "close"]);
  });
});

test("UDP: an answer comes back, and a bad address is only a lost datagram", async () => {
  const responder = dgram.createSocket("udp4");
  responder.on("message", (bytes, from) => responder.send(`got ${bytes}`, from.port, from.address));
  await new Promise<void>((resolve) => responder.bind(0, "127.0.0.1", resolve));
  const socket = createNodePlatform().createUdpSocket();
  const answer = new Promise<string>((resolve) => {
    socket.onMessage = (bytes) => resolve(Buffer.from(bytes).toString());
  });
  await socket.bind();
  // Port 99999 makes Node throw, which send swallows, and the empty host returns early; only the
  // ping reaches the responder.
  socket.send(Buffer.from("x"), "127.0.0.1", 99999);
  socket.send(Buffer.from("x"), "", responder.address().port);
  socket.send(Buffer.from("ping"), "127.0.0.1", responder.address().port);
  expect(await answer).toBe("got ping");
  await socket.close();
  // Gets the promise of the first call, since Node throws when a datagram socket is closed twice.
  await socket.close();
  socket.send(Buffer.from("late"), "127.0.0.1", responder.address().port);
  responder.close();
});
