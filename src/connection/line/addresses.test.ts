/*
 * Runs the address lists against an engine that is started anew for each test with four usable
 * packaged addresses, a to d on ports 1 to 4. The tests set the engine's index, flags and lists
 * directly, call a step, and read back the order of hosts or the chosen host and port. The probe's
 * tests also replace the device's sockets and the clock, so that delays are exact.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { timeout } from "#/core/resources";
import type { UdpSocket } from "#/platform";
import { TAddr, TranAddrList } from "#/protocol/messages/session";
import type { Connection } from "../Connection";
import { memoryOf, type Started, startEngine } from "../testing/testEngine";
import { ConnAddr, nextAddress, onTr_AddrList, setAddressSlow } from "./addresses";

let app: Started;
let engine: Connection;
beforeEach(async () => {
  // The blanks around b must go, and "junk" falls out because it has no port.
  app = await startEngine(["a:1", " b:2 ", "junk", "c:3", "d:4"]);
  engine = app.engine;
});

const hosts = (list: readonly ConnAddr[]) => list.map(({ host }) => host).join("");

test("the broker's addresses are the first lists of the user", () => {
  for (const list of [engine.srv_real, engine.srv_demo, engine.srv_real_def, engine.srv_demo_def]) {
    expect(hosts(list)).toBe("abcd");
  }
  expect(engine.srv_real[1]).toMatchObject({ port: 2, active: true, system: true, slow: false });
});

test.each<[string, Partial<ConnAddr>]>([
  ["10.0.0.1:443:5", { host: "10.0.0.1", port: 443, active: true, system: false, slow: true, rtt: 9999 }],
  ["10.0.0.1:443:0", { active: false, system: false, slow: false }],
  ["10.0.0.1:443:2", { active: false, system: true }],
  ["10.0.0.1:443", { host: "", port: 0, active: true }],
])("the stored address %s", (text, expected) => {
  // Starts active with an rtt of 9999. Flags 5 are 1 + 4, active and slow, and parsing leaves the
  // rtt as it was.
  const address = new ConnAddr();
  address.parse(text);
  expect(address).toMatchObject(expected);
  if (expected.host) expect(address.compose()).toBe(text);
});

describe("the next address", () => {
  // After a long connection at index 2 the round starts anew at a; index 0 is already the first
  // active address, so b follows. Index -1 stands before the list, 4 past its end.
  test.each([
    { at: 0, long: false, next: "b" },
    { at: 0, long: true, next: "b" },
    { at: 2, long: false, next: "d" },
    { at: 2, long: true, next: "a" },
    { at: 2, long: true, sorting: false, next: "d" },
    { at: 3, long: false, next: "" },
    { at: -1, long: false, next: "a" },
    { at: 4, first: true, next: "a" },
    { at: 0, off: "b", next: "c" },
    { at: 2, off: "a", long: true, next: "b" },
    { at: 2, off: "d", next: "" },
  ])("%o", ({ at, long = false, sorting = true, first = false, off, next }) => {
    engine.conn_addr_r_it = at;
    engine.isLongConnection = long;
    engine.auto_sort_addresses = sorting;
    for (const address of engine.srv_real) address.active = address.host !== off;
    expect(nextAddress(engine, first, true)).toBe(next !== "");
    expect(engine.host).toBe(next);
  });
});

test("a slow address goes to the end, and the one after it is next", async () => {
  engine.isReal = true;
  // Index 0 becomes -1 once a has moved, so no address is current until the next step reaches 0,
  // where b now stands.
  await setAddressSlow(engine);
  expect(hosts(engine.srv_real)).toBe("bcda");
  expect(engine.getCurrentAddressStr(true)).toBe(" : 0");
  nextAddress(engine, false, true);
  expect(engine.host).toBe("b");

  // The last address stays last and keeps index 3, so nothing follows it.
  engine.conn_addr_r_it = 3;
  await setAddressSlow(engine);
  expect(nextAddress(engine, false, true)).toBe(false);
});

describe("the server's own list", () => {
  // The port follows from the letter, 1 for a and 5 for e, so that a, c and d match the packaged
  // addresses by host and port.
  const merge = (...received: string[]) =>
    onTr_AddrList(
      engine,
      new TranAddrList({
        addresses: received.map((addr) => new TAddr({ addr, port: addr.charCodeAt(0) - 96 })),
      }),
    );
  beforeEach(() => {
    engine.isReal = true;
    engine.srv_real[2].system = false;
  });

  test("replaces its earlier ones, keeps the user's and the one in use", async () => {
    // d is in use: unnamed, it is dropped together with b, then added back at the end as the
    // user's.
    engine.conn_addr_r_it = 3;
    await merge("c", "e", "a", "x:y", "p|q", "");
    expect(engine.srv_real.map(({ host, system }) => [host, system])).toEqual([
      ["a", true],
      ["c", true],
      ["e", true],
      ["d", false],
    ]);
    expect(hosts(engine.srv_real_def)).toBe("cea");
    expect(hosts(engine.srv_demo)).toBe("abcd");

    // Nothing is packaged here, so this order must come from what was saved.
    const again = await startEngine([], memoryOf(app.device));
    expect(hosts(again.engine.srv_real)).toBe("aced");
  });

  test("adds no empty address when none is in use", async () => {
    // One past the end of four, so there is no current address to add back.
    engine.conn_addr_r_it = 4;
    await merge("e");
    expect(hosts(engine.srv_real)).toBe("ce");
  });
});

describe("the probe", () => {
  const [NEAR, MIDDLE, FAR, SILENT] = [11, 12, 13, 14];
  /** Milliseconds until a port answers, and those that it names for its own way to the server. */
  const WAYS: Record<number, [delay: number, farSide: number]> = {
    [NEAR]: [10, 0],
    [MIDDLE]: [100, 0],
    [FAR]: [0, 300],
  };
  const addresses = (...ports: number[]) => ports.map((port) => new ConnAddr("127.0.0.1", port));
  let requests: Buffer[];
  /** Milliseconds that the first socket waits for the page's line to its host. */
  let opening: number;

  beforeEach(() => {
    vi.useFakeTimers();
    requests = [];
    opening = 0;
    app.device.createUdpSocket = () => {
      const socket: UdpSocket = {
        onMessage: () => {},
        async bind() {
          await timeout(opening);
          opening = 0;
        },
        close: async () => {},
        send(request, _, port) {
          requests.push(Buffer.from(request));
          if (!WAYS[port]) return;
          const [delay, farSide] = WAYS[port];
          // The 8 bytes of the request come back first, then the far side's time at offset 8.
          const answer = Buffer.alloc(12);
          answer.set(request);
          answer.writeInt32LE(farSide, 8);
          setTimeout(() => socket.onMessage(answer), delay);
        },
      };
      return socket;
    };
  });
  afterEach(() => void vi.useRealTimers());

  test("sorts by the way there, silent addresses after those that answer, inactive ones last", async () => {
    // The ways take 10, 100 and 0 + 300 ms. The opening must not count, or port 11 with 210 would
    // fall behind port 12.
    opening = 200;
    engine.srv_real = [new ConnAddr("127.0.0.1", NEAR, false), ...addresses(NEAR, SILENT, FAR, MIDDLE)];
    engine.srv_demo = [];
    engine.isReal = true;
    await Promise.all([engine.CheckAddressesState(), vi.runAllTimersAsync()]);
    expect(requests.map((request) => request.toString("hex"))).toEqual(
      [1, 2, 3, 4].map((number) => `01000${number}0000000000`),
    );
    expect(engine.srv_real.map(({ port, active }) => (active ? port : "inactive"))).toEqual([
      NEAR,
      MIDDLE,
      FAR,
      SILENT,
      "inactive",
    ]);
    // The measured times do not stay: even the silent address is back at the unmeasured 9999.
    expect(engine.srv_real.every(({ slow, rtt }) => !slow && rtt === 9999)).toBe(true);
    expect(engine.port).toBe(NEAR);
  });

  test("ends at once when a logon needs the addresses, with the answers that are in", async () => {
    engine.srv_demo = addresses(MIDDLE, FAR);
    engine.srv_real = [];
    const probe = engine.CheckAddressesState();
    // By now only port 13 has answered, as port 12 needs 100 ms, so 13 wins in spite of its 300.
    await vi.advanceTimersByTimeAsync(50);
    const connect = vi.fn();
    const { createTcpSocket } = app.device;
    app.device.createTcpSocket = () => Object.assign(createTcpSocket(), { connect });
    await engine.log_in("anna", "", false, false);
    await vi.advanceTimersByTimeAsync(0);
    expect(connect).toHaveBeenCalledWith("127.0.0.1", FAR);
    // The answer of port 12 falls due in this second and must not change the choice.
    await Promise.all([probe, vi.advanceTimersByTimeAsync(1000)]);
    expect(engine.port).toBe(FAR);
    engine.disconnect();
  });
});
