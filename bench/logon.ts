/*
 * Measures how long the engine takes from the first byte of a logon answer to the event that
 * reports it authorized. The whole answer is encoded once, before the rounds, so building it costs
 * no measured time. Each round starts a new engine, lets it log in to the same scripted server,
 * writes the prepared bytes and answers the quote subscriptions that follow. The stored account is
 * checked before the engine is disconnected.
 */
import { performance } from "node:perf_hooks";
import { ClOperType } from "#/core/enums";
import { type DealKey, type InstrumentId, Int64, type OrderKey } from "#/core/ids";
import { CTTime } from "#/core/time";
import { TVersion } from "#/core/version";
import type { Transaction } from "#/protocol/frame";
import { OptionalData, TranTTAnswer } from "#/protocol/messages/answer";
import { TranTTConnect3 } from "#/protocol/messages/login";
import { TranRecsPacket } from "#/protocol/messages/packets";
import {
  TGraphBarInit,
  TranTTSubscrInit,
  TrRec_CurDict3,
  TrRec_CurrentOP2,
  TrRec_OrdHist4,
} from "#/protocol/messages/records";
import { TranTTSubscrQuotes } from "#/protocol/messages/requests";
import { frameOf, ScriptedServer, type ServerLine, startEngine } from "../src/connection/testing/testEngine";

// A large account: its positions and orders lie in 150 of the instruments, which are subscribed during the logon.
const INSTRUMENTS = 3000;
const POSITIONS = 400;
const ORDERS = 300;
const IN_USE = 150;
const PACKET = 100;
/**
 * Has to be at least 2: the spread printed at the end leaves out the first round, and `Math.min`
 * of nothing is Infinity.
 */
const ROUNDS = 8;

const now = new CTTime();
now.GetLocalTTime();
/**
 * Ids run from 1 to 3000 and then wrap: 0 gives 1, 2999 gives 3000, and 3000 gives 1 again.
 */
const idOf = (i: number): InstrumentId => (1 + (i % INSTRUMENTS)) as InstrumentId;

/**
 * Cuts records into packets of up to 100 and marks the final one as last. For 3000 instruments
 * that makes 30 packets, and only index 29 satisfies 30 * 100 >= 3000. The type is read from the
 * first record, so the list must not be empty and must hold records of one type.
 */
function packets(records: Transaction[]): Transaction[] {
  const recType = records[0].hdr.type;
  return Array.from({ length: Math.ceil(records.length / PACKET) }, (_, i) =>
    new TranRecsPacket({
      recType,
      dv: TVersion.create(1, 0, 0, 1),
      last: (i + 1) * PACKET >= records.length,
    }).withRecords(records.slice(i * PACKET, (i + 1) * PACKET)),
  );
}

const times = <T>(count: number, make: (i: number) => T): T[] =>
  Array.from({ length: count }, (_, i) => make(i));

/**
 * The mask announces instruments, positions and orders, and the packets follow in that same
 * sequence. A part added to one has to be added to the other.
 */
const answer = Buffer.concat(
  [
    new TranTTAnswer({
      ttmTS: now,
      Balance: 1e6,
      Leverage: 100,
      OptionalDataMask: OptionalData.curDict | OptionalData.openPositions | OptionalData.orders,
    }),
    ...packets(
      times(INSTRUMENTS, (i) => {
        const Name = `INSTR${i}`;
        return new TrRec_CurDict3({
          IdCurrency: idOf(i),
          DecDigCount_: 5,
          Name,
          FullName: `${Name} against all`,
        });
      }),
    ),
    ...packets(
      times(POSITIONS, (i) => {
        const idDeal = new Int64<DealKey>(1000 + i, 0);
        // 400 positions over 150 instruments: the first 100 instruments get three each and the
        // other 50 get two. The 300 orders below come out at two each.
        return new TrRec_CurrentOP2({ currency: idOf(i % IN_USE), vol1: 1e5, vol2: -1.1e5, idDeal });
      }),
    ),
    ...packets(
      times(ORDERS, (i) => {
        const Id = new Int64<OrderKey>(5000 + i, 0);
        return new TrRec_OrdHist4({ Id, CurId: idOf(i % IN_USE), PriceABS: 1.2, Vol1ABS: 1e5, State: 1 });
      }),
    ),
  ].map(frameOf),
);

const bar = new TGraphBarInit({ Tm: now, OpenBid: 1, HighBid: 1, LowBid: 1, CloseBid: 1, Volume: 1 });
const llGraphBars = times(8, () => bar);

/**
 * Loops without an end of its own, so a caller must not await it. Each reply repeats the operation
 * id and the instrument of its request.
 */
async function answerSubscriptions(line: ServerLine): Promise<void> {
  for (;;) {
    const { operId: OperId, idCurrency: CurID } = await line.receive(TranTTSubscrQuotes);
    line.send(new TranTTSubscrInit({ OperId, CurID, Bid: 1.1, Ask: 1.1002, tmQuote: now, llGraphBars }));
  }
}

const server = await ScriptedServer.start();
const took: number[] = [];
for (let round = 0; round < ROUNDS; round++) {
  const { engine, root } = await startEngine([server.address]);
  await engine.log_in("anna", "", true, false);
  const line = await server.accept();
  // The login request is taken off the line first; only then may the loop below start to read from
  // it.
  await line.receive(TranTTConnect3);
  void answerSubscriptions(line);
  const start = performance.now();
  line.socket.write(answer);
  await root.heard(ClOperType.eAuthorized);
  took.push(performance.now() - start);
  // A round that ended with part of the account absent would look fast, so the counts are compared
  // before the next one begins.
  if (engine.storage.currencies.size !== INSTRUMENTS || engine.storage.orders.size !== ORDERS) {
    throw new Error("the account is not complete");
  }
  engine.disconnect();
}
server.stop();
// The first round stands apart because it also pays for code that has not run before and is not
// yet optimised by V8.
console.log(
  `logon with ${INSTRUMENTS} instruments, ${POSITIONS} positions and ${ORDERS} orders: first ${Math.round(took[0])} ms, ` +
    `then ${Math.round(Math.min(...took.slice(1)))} to ${Math.round(Math.max(...took.slice(1)))} ms`,
);
