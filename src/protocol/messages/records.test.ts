/*
 * Checks how records are decoded: hex written by hand is read into an empty record, and the fields
 * are compared with expected values. The table takes one record type per row, while the order
 * record has its own test because its flags need several passes. The bytes are little-endian and
 * follow the declared field order, so adding, moving or resizing a field in a record means editing
 * its hex too.
 */
import { expect, test } from "vitest";
import { type InstrumentId, Int64 } from "#/core/ids";
import { CTTime } from "#/core/time";
import type { Transaction } from "../frame";
import { TranTTInstrInfo } from "./instrument";
import {
  TrRec_CatInstrDict,
  TrRec_CurDict2,
  TrRec_CurrentOP2,
  TrRec_OrdHist4,
  TrRec_ValDict2,
} from "./records";
import { at, deal, FIVE, FOUR, NO_ID, order, read, THREE, TWO } from "./testing";

// Every field has a value of its own, so that no two can change places unseen.
test.each<[string, Transaction, string, object]>([
  [
    "account currency",
    new TrRec_ValDict2(),
    "05000000 0400 4500 7500 0200 4500 0200 4400 0200 5500",
    { Id: 5, Name: "Eu", ShortName: "E", Descr: "D", DescrURL: "U" },
  ],
  [
    "instrument with a whole leverage",
    new TrRec_CurDict2(),
    `06000000 01000000 ffffffff 05000000 02 01 64000000 ${TWO} ${THREE} 03000000 ${FOUR}
     0200 4e00 0200 4600 0200 4400 0200 5500`,
    {
      IdCurrency: 6 as InstrumentId,
      IdValuta1: 1,
      IdValuta2: 4294967295,
      DecDigCount_: 5,
      BigDigCount: 2,
      SmallDigCount: 1,
      Leverage: 100,
      MinDealVolume: 2,
      MaxDealVolume: 3,
      Attributes: 3,
      LotSizeTypical: 4,
      Name: "N",
      FullName: "F",
      Descr: "D",
      DescrURL: "U",
    },
  ],
  [
    "instrument category",
    new TrRec_CatInstrDict(),
    "02000000 01000000 0200 4e00 0000 0200 5500",
    { Id: 2, ParentId: 1, Name: "N", Descr: "", DescrURL: "U" },
  ],
  [
    "open position",
    new TrRec_CurrentOP2(),
    `06000000 aaaaaaaa 00000000006af840 0000000000dbfac0 0700000000000000 ${NO_ID} 000000000000f8bf
     ada79cd8 aaaaaaaa 0500000001000000 0800000000000000 0900000000000000`,
    {
      currency: 6,
      vol1: 100_000,
      vol2: -110_000,
      idOrder_StopLoss: order(7),
      idOrder_TakeProfit: new Int64(),
      lastSwap: -1.5,
      ttmOpenTime: at(3634145197),
      idDeal: deal(5, 1),
      idDealQMO: deal(8),
      userTag: new Int64(9, 0),
    },
  ],
  [
    "specification",
    new TranTTInstrInfo(),
    `06000000 08000000 03000000 02000000 05000000 01000000 07000000 ffffffff ${TWO} ${THREE} ${FOUR}
     02 04000000 ${FIVE} ${FOUR} ${THREE} ${TWO}
     ${TWO} 01000000 09000000  ${THREE} 02000000 0a000000  ${FOUR} 03000000 0b000000  ${FIVE} 04000000 0c000000
     0200 4100 0200 4200 0200 4300 0200 4400 0200 4500 0200 00 01 02 03 04 06 0a 14 1e 28`,
    {
      idCurrency: 6,
      tradesState: 8,
      spread: 3,
      spreadMin: 2,
      minOrderDist: 5,
      attributes2: 1,
      firstTrade: at(7),
      lastTrade: new CTTime(),
      swapLong: 2,
      swapShort: 3,
      swapBaseVol: 4,
      swapTripleDay: 2,
      commissType: 4,
      commissParam1: 5,
      commissParam2: 4,
      commissParam3: 3,
      commissParam4: 2,
      divNext: { amount: 2, id_val: 1, dttm: at(9) },
      divLast: [
        { amount: 3, id_val: 2, dttm: at(10) },
        { amount: 4, id_val: 3, dttm: at(11) },
        { amount: 5, id_val: 4, dttm: at(12) },
      ],
      contractSize: "A",
      asset1UnitName: "B",
      asset2UnitName: "C",
      asset1FullName: "D",
      asset2FullName: "E",
      sessions: [
        { wd: 0, h1: 1, m1: 2, h2: 3, m2: 4 },
        { wd: 6, h1: 10, m1: 20, h2: 30, m2: 40 },
      ],
    },
  ],
])("%s", (_name, message, hex, fields) => {
  // Only the listed fields are compared, so the `aaaaaaaa` filler in the open position row is
  // skipped over without being checked. Text carries its length in bytes, not characters: `0400
  // 4500 7500` is "Eu", and `0000` is the empty string. `ffffffff` in `IdValuta2` must come out as
  // 4294967295, where a signed read would give -1.
  expect(read(message, hex)).toMatchObject(fields);
});

// Sets one flag per pass, because two swapped flags would go unnoticed if both held the same
// value.
test("an order, whose five flags keep apart", () => {
  // `as const` keeps the names as literals, so `record[flag]` is checked against the fields of the
  // record.
  const flags = ["Buy", "Stop", "Active", "Lock", "IsTrlStopActive"] as const;
  for (const [set] of flags.entries()) {
    // The names taken apart here must stand in the order of `flags`. When `set` is 1, only `stop`
    // becomes `01` and the other four are `00`.
    const [buy, stop, active, lock, trailing] = flags.map((_, i) => (i === set ? "01" : "00"));
    // A new record for each pass, so no flag can stay set from the one before.
    const record = read(
      new TrRec_OrdHist4(),
      `0700000001000000 06000000 0000c03f ${TWO} ${buy} ${stop} ${active} 10 02 04 01 01000000 ${lock}
       0800000000000000 ${NO_ID} 02000000 03000000 0a00000000000000 0b00000000000000 32000000 ${trailing}
       63000000 0c00000000000000 0200 4c00 0200 5100`,
    );
    // Catches a flag that is missing as well as one set in error: pass 1 must give exactly
    // `["Stop"]`.
    expect(flags.filter((flag) => record[flag])).toEqual([flags[set]]);
    // These values must hold in every pass, whichever flag is set. A flag read with the wrong
    // width would shift the fields behind it and fail here.
    expect(record).toMatchObject({
      Id: order(7, 1),
      CurId: 6,
      PriceABS: 1.5,
      Vol1ABS: 2,
      Type: 16,
      SubType: 2,
      State: 4,
      Duration: 1,
      timeSet: at(1),
      LinkedOrderId1: order(8),
      LinkedOrderId2: new Int64(),
      timeAct: at(2),
      timeClose: at(3),
      IdDeal: deal(10),
      BoundDealId: deal(11),
      TrlStopDist: 50,
      IdBroker: 99,
      userTag: new Int64(12, 0),
      Login: "L",
      QMOName: "Q",
    });
  }
});
