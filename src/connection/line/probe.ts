import { PRX_TEST_PACKET_REQ_RTT } from "#/core/enums";
import { timeout } from "#/core/resources";
import { platform, type UdpSocket } from "#/platform";
import { ByteBuffer } from "#/protocol/codec";
import type { Engine } from "../Engine";
import { type ConnAddr, RTT_SLOW, saveNetSettings } from "./addresses";

/** Milliseconds that the answers have. */
const PROBE_TIME = 1000;
const REQUEST_SIZE = 8;

/** Asks every active address for a sign of life and measures how long it takes. */
export class UDPTester {
  private readonly sockets: UdpSocket[] = [];
  private readonly rtt = new Map<ConnAddr, number>();
  private stopped = false;
  private lastOperId = 1;

  /** One address after another, so that they do not slow each other down. */
  async start(addresses: readonly ConnAddr[]): Promise<void> {
    for (const address of addresses) {
      if (this.stopped) return;
      if (address.active) await this.ask(address).catch(() => {});
    }
  }

  private async ask(address: ConnAddr): Promise<void> {
    const request = new ByteBuffer(REQUEST_SIZE);
    request.putByte(PRX_TEST_PACKET_REQ_RTT);
    request.putByte(0);
    request.putShort(this.lastOperId++);

    const socket = platform.createUdpSocket();
    this.sockets.push(socket);
    await socket.bind();
    if (this.stopped) return;
    // Not before: the first socket also waits for the device to open its line.
    const startTime = performance.now();
    socket.onMessage = (bytes) => {
      if (!this.stopped) this.rtt.set(address, readFarSide(bytes) + performance.now() - startTime);
    };
    socket.send(request.array(), address.host, address.port);
  }

  /** Ends the probe and writes what it found into the addresses. */
  stop(addresses: readonly ConnAddr[]): void {
    this.stopped = true;
    for (const socket of this.sockets) void socket.close().catch(() => {});
    for (const address of addresses) {
      if (!address.active) continue;
      const rtt = this.rtt.get(address);
      address.slow = rtt === undefined;
      address.rtt = rtt ?? RTT_SLOW;
    }
  }
}

/** The responder's own way to the trading server. */
function readFarSide(answer: Uint8Array): number {
  const buffer = ByteBuffer.over(answer);
  buffer.position(8);
  return buffer.getInt();
}

export async function CheckAddressesState(engine: Engine): Promise<void> {
  if (!engine.auto_sort_addresses || engine.udp) return;
  const tester = new UDPTester();
  engine.udp = tester;
  await tester.start([...engine.srv_demo, ...engine.srv_real]);
  await timeout(PROBE_TIME);
  if (engine.udp === tester) await stopSortAddresses(engine);
}

/**
 * Ends a running probe with the answers that are in. Only the order of the addresses outlasts it; it is there at
 * once, and what is waited for is the store.
 */
export async function stopSortAddresses(engine: Engine): Promise<void> {
  const tester = engine.udp;
  if (!tester) return;
  engine.udp = undefined;
  tester.stop([...engine.srv_demo, ...engine.srv_real]);
  if (!engine.auto_sort_addresses) return;
  await saveNetSettings(engine, sorted(engine.srv_demo), sorted(engine.srv_real), true);
}

const key = ({ active, rtt }: ConnAddr): number => (active ? rtt : Number.MAX_SAFE_INTEGER);

const sorted = (addresses: readonly ConnAddr[]): ConnAddr[] => [...addresses].sort((a, b) => key(a) - key(b));
