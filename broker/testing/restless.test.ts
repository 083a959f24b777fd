/*
 * Runs the engine against a broker in the same process over real local sockets and throws seeded
 * random acts at both: logons, cuts, silence, damaged frames, clock jumps. A fast tick keeps the
 * engine's timer and reconnects going meanwhile. Every round ends with a log-out, after which the
 * engine must be closed with no socket left open. After the last round an ordinary demo logon has
 * to work.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { NetState } from "#/connection/Connection";
import { ClOperType } from "#/core/enums";
import type { TcpSocket } from "#/platform";
import { type Started, startEngine } from "../../src/connection/testing/testEngine";
import { type Broker, FIRST_LOGINS, startBroker } from "../index";
import resources from "../resources.json";

// A user who does everything at once, over a line that breaks, on a device that falls asleep.

const { demo, real } = FIRST_LOGINS;
const ROUNDS = 12;
const NO_FAULTS = {
  silence: false,
  damageNextFrame: false,
  loadDelay: 0,
  cutAfter: Number.POSITIVE_INFINITY,
};

let broker: Broker;
let app: Started;
/** Those that the engine holds open. */
const sockets = new Set<TcpSocket>();

beforeEach(async () => {
  broker = await startBroker();
  app = await startEngine([], {
    resources: {
      def_addr_list_demo: `127.0.0.1:${broker.port}|127.0.0.1:1|127.0.0.1:${broker.port}`,
      def_addr_list_real: `127.0.0.1:1|127.0.0.1:${broker.realPort}`,
      password_constants: resources.password_constants as [number, number, number, number],
    },
    warn() {},
  });
  // The set must lose a socket when it closes, but the engine assigns its own onClose later. The
  // accessor keeps the assigned listener aside and hands out a wrapper that removes the socket
  // first.
  const { createTcpSocket } = app.device;
  app.device.createTcpSocket = () => {
    const socket = createTcpSocket();
    sockets.add(socket);
    let onClose = socket.onClose;
    Object.defineProperty(socket, "onClose", {
      get: () => () => {
        sockets.delete(socket);
        onClose();
      },
      set: (listener) => {
        onClose = listener;
      },
    });
    return socket;
  };
});
afterEach(async () => {
  vi.useRealTimers();
  app.engine.disconnect();
  await broker.close();
});

const pause = (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds));

function randomFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    // The shift by zero makes the state an unsigned 32-bit number, so the result stays from 0 to
    // below - 1. Seed 1 gives 1015568748, about 0.236 of the range, so random(5) returns 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const acts: readonly (() => unknown)[] = [
  () => app.engine.log_in(demo.login, demo.password, false, true),
  () => app.engine.log_in(real.login, real.password, true, true),
  () => app.engine.log_in(demo.login, "wrong", false, true),
  () => app.engine.cancelConnecting(),
  () => app.engine.closeSocketConnection(),
  () => app.engine.reconnectTerm(),
  () => app.engine.saveCommonSettings(),
  () => vi.setSystemTime(Date.now() + 25_000),
  () => broker.cutLines(),
  () => broker.stopClients("Maintenance"),
  () => Object.assign(broker.faults, { damageNextFrame: true }),
  () => Object.assign(broker.faults, { silence: !broker.faults.silence }),
  () => Object.assign(broker.faults, { loadDelay: 20 }),
  () => Object.assign(broker.faults, { cutAfter: 5000 }),
];

/** As the app root does it every second. */
async function tick(): Promise<void> {
  await app.engine.onTimer();
  if (!app.engine.enableReconnect || app.engine.getRemainToReconnect() > 0) return;
  // Cleared before connecting, so that a tick 15 ms later does not start a second attempt.
  app.engine.enableReconnect = false;
  void app.engine.connect();
}

test.each([1, 2])("after a log-out nothing connects, and the next logon works (seed %i)", async (seed) => {
  const { engine, root } = app;
  const random = randomFrom(seed);
  // The timers stay real, as the pauses and the ticking need them.
  vi.useFakeTimers({ toFake: ["Date"] });
  const ticking = setInterval(() => void tick(), 15);
  for (let round = 0; round < ROUNDS; round++) {
    // Each round begins with the good demo logon, act 0, and adds none to four more.
    const done = [0];
    for (let more = random(5); more > 0; more--) done.push(random(acts.length));
    for (const act of done) {
      // Not awaited: the next act may start while this one is still under way.
      void acts[act]();
      await pause([0, 1, 5, 20, 60][random(5)]);
    }
    engine.closeSocketConnection();
    // Several ticks pass in this time, so a reconnect that outlived the log-out would show.
    await pause(130);
    expect([engine.state, sockets.size], `round ${round}, ${done}`).toEqual([NetState.stClosed, 0]);
    Object.assign(broker.faults, NO_FAULTS);
  }

  // Earlier rounds may have loaded positions too; events before this mark must not count.
  const before = root.events.all.length;
  expect(await engine.log_in(demo.login, demo.password, false, true)).toBe(true);
  const isThere = () => root.events.all.slice(before).some(({ code }) => code === ClOperType.eOpenPositions);
  await vi.waitFor(() => expect(isThere()).toBe(true), 5000);
  expect([engine.settingsOwner, sockets.size]).toEqual([demo.login, 1]);
  clearInterval(ticking);
});
