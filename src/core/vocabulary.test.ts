/*
 * Pins down, with worked values, the edge cases of the helpers for missing numbers, ids, trade
 * states, instrument kinds and versions. The values are mostly those where signed and unsigned
 * 32-bit reading, or float and double precision, would give different answers.
 */
import { expect, test } from "vitest";
import {
  isCloseOnly,
  isInstrumentType_UserLocal,
  isInstrumentType_Usual,
  isTradeEnabled,
  isTradeStarted,
} from "./enums";
import { Int64 } from "./ids";
import {
  _FLOAT_NULL_EDGE_,
  _INT64_NULL_,
  _TRATE_NULL_,
  composeBigID,
  intIs_NL,
  longcmp,
  longIs_NL,
  parseBigID,
  rateIs_NL,
} from "./nulls";
import { TVersion } from "./version";

test("tells missing numbers from real ones", () => {
  // 4294967295 and -1 are the same 32 bits and both mean missing. 8589934591 has those low bits as
  // well but is a larger number, so a check after cutting to 32 bits would wrongly accept it.
  expect([4294967295, -1, 0, Number.NaN, 8589934591].map(intIs_NL)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  // The missing rate is still known after rounding to single precision. The edge itself counts as
  // a real rate, and so does a huge negative one.
  expect(
    [_TRATE_NULL_, Math.fround(_TRATE_NULL_), 1.7014117331e38, _FLOAT_NULL_EDGE_, -1e39].map(rateIs_NL),
  ).toEqual([true, true, true, false, false]);
});

test("keeps a cleared id apart from no id", () => {
  // A new id is neither valid nor empty, though its value already reads as missing; copy() without
  // an argument makes it valid and empty.
  const id = new Int64();
  expect([id.valid(), id.isEmpty(), longIs_NL(id.get())]).toEqual([false, false, true]);
  id.copy();
  expect([id.valid(), id.isEmpty()]).toEqual([true, true]);
  // The missing id sorts before the real ones.
  expect([_INT64_NULL_, 3, 1].sort(longcmp)).toEqual([_INT64_NULL_, 1, 3]);
});

test("packs two ids into one unsigned number", () => {
  expect(composeBigID(7, 5)).toBe(5 * 65536 + 7);
  // 40000 * 65536 + 7 is 2621440007, above the signed 32-bit limit, so this fails if the packing
  // yields a negative number.
  expect(parseBigID(composeBigID(7, 40000))).toEqual({ nId1: 7, nId2: 40000 });
});

// Bit 8 is needed for a started trade, 16 beside it allows closing only, and 1 overrules both.
// Bits 4 and 32 change nothing here.
test.each([
  [8, true, true, false],
  [8 | 16, true, false, true],
  [16, false, false, false],
  [8 | 1, false, false, false],
  [4294967295, false, false, false],
  [8 | 4 | 32, true, true, false],
])("trade state %d", (state, started, enabled, closeOnly) => {
  expect([isTradeStarted(state), isTradeEnabled(state), isCloseOnly(state)]).toEqual([
    started,
    enabled,
    closeOnly,
  ]);
});

test("reads an instrument's kind from its id", () => {
  expect([isInstrumentType_UserLocal(0x10000005), isInstrumentType_Usual(0x10000005)]).toEqual([true, false]);
  expect([isInstrumentType_Usual(5), isInstrumentType_Usual(0x80000001)]).toEqual([true, false]);
});

test("versions go through their packed and text forms", () => {
  const version = new TVersion();
  expect([version.get(), TVersion.createNone().isNone()]).toEqual([1, true]);
  // 16909329 is 1 * 16777216 + 2 * 65536 + 4 * 256 + 17.
  version.put(16909329);
  expect([version.toString(), version.toString1(), version.get()]).toEqual([
    "1, 2, 4, 17",
    "1.2.4",
    16909329,
  ]);
  // The steps build on one another: two parts are ignored, and three parts leave the 17 from
  // before in fourth place.
  version.fromString("5, 6");
  expect(version.toString()).toBe("1, 2, 4, 17");
  version.fromString("7, 8, 9");
  expect(version.toString()).toBe("7, 8, 9, 17");
  version.put(-1);
  expect([version.toString(), version.get()]).toEqual(["255, 255, 255, 255", 4294967295]);
  expect(TVersion.create(1, 0, 0, 0).less(TVersion.create(200, 0, 0, 0))).toBe(true);
  expect([TVersion.fromPointString("1.2.3.4"), TVersion.fromPointString("1.2.3")].map(String)).toEqual([
    "1, 2, 3, 4",
    "0, 0, 0, 1",
  ]);
  expect([version.getVerForLCID(1033, 1049).isNone(), version.getVerForLCID(1033, 1033).get()]).toEqual([
    true,
    4294967295,
  ]);
});
