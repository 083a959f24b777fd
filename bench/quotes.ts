/*
 * Measures how many quotes a second the engine takes from a socket and how much its heap grows
 * meanwhile. The account is first given instruments, bars and positions, so that a quote has
 * something to update. One prepared chunk of frames is then sent again and again, each time after
 * the previous one has been applied. A shorter run comes before the measured one, and the heap
 * baseline is taken between them.
 */
import { performance } from "node:perf_hooks";
import { ClOperType, NS_TsTTCmds } from "#/core/enums";
import { type DealKey, type InstrumentId, Int64 } from "#/core/ids";
import { CTTime } from "#/core/time";
import { TGraphBarInit, TranTTQuote, TranTTSubscrInit, TrRec_CurDict3 } from "#/protocol/messages/records";
import { TranCmd32 } from "#/protocol/messages/session";
import { TPosition } from "#/protocol/model/positions";
import { TestAccount } from "../src/connection/testing/testAccount";
import { frameOf } from "../src/connection/testing/testEngine";

// An hour of a busy market: 500 quotes a second in 50 instruments, each with positions and forming bars.
const INSTRUMENTS = 50;
const POSITIONS = 8;
const QUOTES = 1_800_000;
/**
 * Quotes go out in whole chunks, so the counts passed to `apply` should be multiples of this;
 * otherwise more is sent than the rate is calculated from. 1,800,000 makes 180 chunks.
 */
const CHUNK = 10_000;

const account = await TestAccount.open();
const { engine, line, root } = account;
let events = 0;
root.events.put = () => {};
root.react = () => {
  events++;
};

const now = new CTTime();
now.GetLocalTTime();
const ids = Array.from({ length: INSTRUMENTS }, (_, i) => (100 + i) as InstrumentId);
for (const id of ids) {
  engine.storage.addCurrency(new TrRec_CurDict3({ IdCurrency: id, DecDigCount_: 5 }));
  const bar = { Tm: now, OpenBid: 1, HighBid: 1, LowBid: 1, CloseBid: 1, Volume: 1 };
  const llGraphBars = Array.from({ length: 8 }, () => new TGraphBarInit(bar));
  line.send(new TranTTSubscrInit({ CurID: id, Bid: 1, Ask: 1.0002, tmQuote: now, llGraphBars }));
  for (let i = 0; i < POSITIONS; i++) {
    const position = new TPosition();
    // Unique as long as there are at most 100 positions to an instrument: instrument 100 gets
    // 10000 to 10007, instrument 101 gets 10100 to 10107.
    position.idDeal = new Int64<DealKey>(id * 100 + i, 0);
    position.vol1 = i % 2 ? 100_000 : -100_000;
    position.vol2 = -position.vol1;
    engine.getCurrency(id).addPosition(position);
  }
}

/**
 * Closes each chunk. The system message it causes tells `apply` that the quotes before it have
 * been dealt with.
 */
const end = frameOf(new TranCmd32({ cmd: NS_TsTTCmds.cmdSysMsgBox }));
const chunk = Buffer.concat([
  ...Array.from({ length: CHUNK }, (_, i) => {
    // Successive quotes of one instrument differ, so none repeats the price before it. The first
    // instrument gets i = 0, 50, 100, which gives 1, 1.0095 and 1.009.
    const Bid = 1 + ((i * 7919) % 1000) / 1e5;
    return frameOf(new TranTTQuote({ CurID: ids[i % INSTRUMENTS], Bid, Ask: Bid + 0.0002, tmQuote: now }));
  }),
  end,
]);

/** Sends them over the socket and waits until the last has been applied. */
async function apply(quotes: number): Promise<void> {
  for (let sent = 0; sent < quotes; sent += CHUNK) {
    await new Promise<void>((resolve) => {
      // Set before the write, so that the closing message cannot arrive unheard. It replaces the
      // earlier handler and therefore has to count events too.
      root.react = ({ code }) => {
        events++;
        if (code === ClOperType.eSystemMessage) resolve();
      };
      line.socket.write(chunk);
    });
  }
}

const heap = () => {
  // `gc` exists only when Node runs with `--expose-gc`; without it the figure includes garbage not
  // yet collected.
  global.gc?.();
  return process.memoryUsage().heapUsed / 2 ** 20;
};

await apply(200_000);
const before = heap();
// The warm-up has been counted as well, and its events must not enter the average.
events = 0;
const start = performance.now();
await apply(QUOTES);
const seconds = (performance.now() - start) / 1000;
const rate = Math.round(QUOTES / seconds).toLocaleString("en");
console.log(`quotes received and applied: ${rate} a second, ${(events / QUOTES).toFixed(1)} events each`);
console.log(
  `heap after ${QUOTES.toLocaleString("en")} quotes: ${Math.max(0, heap() - before).toFixed(1)} MB more`,
);
account.close();
