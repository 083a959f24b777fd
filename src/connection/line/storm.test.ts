/*
 * Logs an engine in at a scripted server and floods it with spoilt messages, to show that bad
 * input neither stops it nor lets its storage swell. Samples of real messages are encoded, damaged
 * by a seeded generator and framed again with a matching checksum, so that the damage gets past
 * the frame check to the code behind it. An intact message follows each batch, and its event
 * proves that the engine still reads the line in step.
 */
import { expect, test, vi } from "vitest";
import { NS_TsTTCmds } from "#/core/enums";
import type { OperId } from "#/core/ids";
import { crc32, HEADER_SIZE, type Transaction } from "#/protocol/frame";
import { TranTTBalanceChanged, TranTTNewDealPrice } from "#/protocol/messages/account";
import { TranTTAnswer } from "#/protocol/messages/answer";
import { TranOrderRes } from "#/protocol/messages/orderResult";
import { TranRecsPacket, TranRecsPacketEx } from "#/protocol/messages/packets";
import * as records from "#/protocol/messages/records";
import * as results from "#/protocol/messages/results";
import { TranCliOperErr, TranCmd32, TranCmd64_2, TranTTCurPLvb } from "#/protocol/messages/session";
import { trt } from "#/protocol/types";
import { acceptLogin, frameOf, INSTRUMENTS, ScriptedServer, startEngine } from "../testing/testEngine";
import { handlers } from "./handlers";

/**
 * Sent per seed, as 20000 / 200 = 100 batches.
 */
const FRAMES = 20000;
/** All but the refusal, which ends the connection: nothing after it would be tried. */
const TYPES = [...handlers.keys()].filter((type) => type !== trt.trtConnectErr);
const BATCH = 200;

/** Repeatable: a failure names its seed. */
function randomFrom(seed: number): (below: number) => number {
  // Kept by the closure, so each generator runs its own sequence and the same seed gives the same
  // frames.
  let state = seed;
  return (below) => {
    // Math.imul keeps the low 32 bits of the product, and the unsigned shift wraps the sum into 0
    // to 2^32 - 1. The quotient below therefore stays under 1 and the result under the given
    // bound; a bound of 0 gives 0.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

const [curId] = INSTRUMENTS;
const operId = 2 as OperId;
const order = new TranOrderRes.TOrder({ optMask: 127, State: 1 });

/** Messages as a server sends them, to be spoilt. */
const samples: Transaction[] = [
  new records.TranTTQuote({ CurID: curId, Bid: 1.3, Ask: 1.6 }),
  new records.TranTTSubscrInit({ CurID: curId, Bid: 1.25, Ask: 1.5 }),
  new TranTTAnswer({ OptionalDataMask: 23, Leverage: 100 }),
  new TranCliOperErr({ operId, errCode: 5, text: "no" }),
  new TranCmd32({ cmd: NS_TsTTCmds.cmdSysMsgBox, text: "hello" }),
  new TranCmd64_2({ cmd: NS_TsTTCmds.cmdCurTradeState }),
  new TranTTCurPLvb({ curID: curId, fPL_VB_cur: 12 }),
  new TranTTNewDealPrice({ operId, curId }),
  new TranTTBalanceChanged({ balance: 10 }),
  ...[0, 1, 2, 3, 4, 7].map(
    (operType) => new TranOrderRes({ operType, curId, type: 2, ordersMask: 7, order0: order, order1: order }),
  ),
  ...[
    records.TrRec_ValDict2,
    records.TrRec_CurDict2,
    records.TrRec_CurDict3,
    records.TrRec_CatInstrDict,
    records.TrRec_CatInstrLink,
    records.TrRec_CurrentOP2,
    records.TrRec_OrdHist4,
    records.TrRec_SumOPData,
    records.TrRec_GraphBar,
    records.TrRec_TTAccHist4,
    records.TrRec_TTMoneyBackReq,
  ].map((Type) => {
    // The packet must name the type of its records, so it is read from the record's own header.
    const record = new Type();
    return new TranRecsPacket({ recType: record.hdr.type, operId, last: true }).withRecords([record, record]);
  }),
  ...Object.values(results).map((Type) =>
    new TranRecsPacketEx({ packetType: 1, last: true }).withRecords([
      new Type({ curId, vol1: 1000, vol2: -1250 } as object),
      new Type(),
    ]),
  ),
];

function spoiltFrame(random: (below: number) => number): Uint8Array {
  const sample = frameOf(samples[random(samples.length)]);
  let body: Uint8Array = sample.slice(HEADER_SIZE);
  // Low byte first: bytes 5 and 4 give 5 + 4 * 256 = 1029.
  let type = sample[2] | (sample[3] << 8);
  // Results 3 and 4 match no case, so body and type stay as they were until the byte spoiling
  // below.
  switch (random(5)) {
    case 0:
      // The new length is below the old one, so a body that has bytes loses at least one.
      body = body.subarray(0, random(body.length));
      break;
    case 1:
      // Up to 299 bytes of noise under a type that has a handler, so that a handler gets to see
      // them.
      body = Uint8Array.from({ length: random(300) }, () => random(256));
      type = TYPES[random(TYPES.length)];
      break;
    case 2:
      type = random(65536);
      break;
  }
  // Overwrites none to three bytes. An empty body has no byte to overwrite and ends the loop.
  for (let spoils = random(4); spoils > 0 && body.length > 0; spoils--) {
    body[random(body.length)] = [0, 1, 2, 6, 127, 255, random(256)][random(7)];
  }
  const frame = Buffer.alloc(HEADER_SIZE + body.length);
  frame.writeUInt16LE(body.length, 0);
  frame.writeUInt16LE(type, 2);
  // Computed after the spoiling: with the old checksum the frame would be dropped as damaged and
  // the line ended.
  frame.writeUInt32LE(crc32(body), 4);
  frame.set(body, HEADER_SIZE);
  return frame;
}

test.each([1, 2, 3])(
  "whatever a server sends, the engine neither throws, hangs nor swells (seed %i)",
  async (seed) => {
    const random = randomFrom(seed);
    const warn = vi.fn();
    const server = await ScriptedServer.start();
    const { engine, root } = await startEngine([server.address], { warn });
    await engine.log_in("anna", "", true, false);
    const line = await server.accept();
    await acceptLogin(line);

    for (let sent = 0; sent < FRAMES; sent += BATCH) {
      line.socket.write(Buffer.concat(Array.from({ length: BATCH }, () => spoiltFrame(random))));
      line.send(new TranCmd32({ cmd: NS_TsTTCmds.cmdSysMsgBox, text: `after ${sent}` }));
      // Messages are handled in order, so this event means the whole batch is done. An engine that
      // hangs or has lost the frame borders never reports it, and the test times out.
      await root.events.next(({ text1 }) => text1 === `after ${sent}`);
    }
    // Comparing the calls themselves, not their number, shows the warnings when it fails.
    expect(warn.mock.calls).toEqual([]);
    // Invented ids may add entries, but there must be fewer of them than frames sent to one
    // engine.
    expect(engine.storage.currencies.size + engine.storage.orders.size).toBeLessThan(FRAMES);
    engine.disconnect();
    server.stop();
  },
);
