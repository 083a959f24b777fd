/*
 * Measures how many quote frames a second can be cut from a stream, checked and parsed. One chunk
 * of 1000 frames is built in advance and decoded over and over, first untimed and then for two
 * seconds.
 */
import { performance } from "node:perf_hooks";
import type { InstrumentId } from "#/core/ids";
import { CTTime } from "#/core/time";
import { FrameReader } from "#/protocol/frame";
import { TranTTQuote } from "#/protocol/messages/records";

const CHUNK_FRAMES = 1000;
const SECONDS = 2;

/** A piece of the stream as it comes from the socket: quotes of 50 instruments. */
function chunkOfQuotes(): Uint8Array {
  const time = new CTTime();
  time.put(3_634_145_197);
  // The instruments take turns: frame 0 has id 1, frame 49 has id 50 and frame 50 has id 1 again.
  const frames = Array.from({ length: CHUNK_FRAMES }, (_, i) => {
    const quote = new TranTTQuote({
      CurID: ((i % 50) + 1) as InstrumentId,
      Bid: 1 + i / 1e5,
      Ask: 1.0002 + i / 1e5,
      tmQuote: time,
    });
    quote.prepareSend();
    return quote.getData().array();
  });
  return Buffer.concat(frames);
}

const chunk = chunkOfQuotes();
let sum = 0;

function decode(): void {
  // A new reader for each pass, so that no bytes are carried over from the last one.
  const reader = new FrameReader();
  reader.push(chunk);
  for (let frame = reader.next(); frame; frame = reader.next()) {
    if (!frame.intact) throw new Error("damaged frame");
    const quote = new TranTTQuote();
    quote.parseRecv(frame.body);
    sum += quote.Bid + quote.tmQuote.get();
  }
}

// 200,000 frames untimed, so that the engine has compiled the hot code before the clock starts.
for (let i = 0; i < 200; i++) decode();

const start = performance.now();
let frames = 0;
while (performance.now() - start < SECONDS * 1000) {
  decode();
  frames += CHUNK_FRAMES;
}
/**
 * Divided by the time that really passed: the clock is read between whole chunks, so the loop runs
 * a little over two seconds.
 */
const perSecond = frames / ((performance.now() - start) / 1000);
// Asked for, so that no compiler leaves the reading of the quotes out.
if (sum <= 0) throw new Error("No quote was read");
console.log(`quote frames decoded and checked: ${Math.round(perSecond).toLocaleString("en")} a second`);
