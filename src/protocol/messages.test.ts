/*
 * Checks the messages against literal bytes, in both directions. Outgoing ones are built first,
 * from constructor values and, where needed, setters; the `sent` table pairs them with their
 * expected hex, and one parameterised test compares the two. Incoming ones take the opposite path:
 * hex is read into a new message or packet, whose fields are then compared. Numbers stand low byte
 * first, so 6 is 06000000. The later tests turn to data that is optional, cut short or packed into
 * shared bits.
 */
import { expect, test } from "vitest";
import { TGender, TOrdDuration, TOrdType } from "#/core/enums";
import { type InstrumentId, Int64, type OperId } from "#/core/ids";
import { _LONG_NULL_, rateIs_NL, volumeIs_NL } from "#/core/nulls";
import { TVersion } from "#/core/version";
import { ByteBuffer } from "./codec";
import type { Transaction } from "./frame";
import { fromHex } from "./hex";
import * as messages from "./messages";
import {
  at,
  bodyOf,
  deal,
  expectBytes,
  LOT,
  NO_ID,
  NO_PRICE,
  NO_VOLUME,
  order,
  read,
  TWO,
} from "./messages/testing";

/**
 * Both ids recur in the expected bytes, as 09000000 and 06000000, so a new value here must be
 * carried into the table below.
 */
const operId = 9 as OperId;
const instrument = 6 as InstrumentId;
/**
 * The setters run in the reverse of the order in the body. The expected bytes still have the lower
 * time 04030201 first, then 05040302, then the state mask 5a. The filter mask b000 is 0x00b0, with
 * three bits set for three filters.
 */
const closingRange = new messages.TranTTOrdHistReq({ operId });
closingRange.Set_StatesMask(0x5a);
closingRange.Set_TtmCloseTo(at(0x02030405));
closingRange.Set_TtmCloseFrom(at(0x01020304));

const activation = new messages.TranOrderAct({ operId, curId: instrument, priceABS: 1.5, buy: true });
// A first argument of false fills the second of the two orders. The byte before the orders then
// reads 02, and the price 0.5 follows it at once: the unset first order takes no room.
activation.SetSecOrd(false, 0.5, 100_000, true, false);
const activationOfPair = new messages.TranOrderAct({
  operId,
  curId: instrument,
  oco: true,
  priceABS: 1.5,
  limit: true,
});
// Here the second order is set before the first, yet the body has the first one (price 1, volume
// 2) in front. The byte before them is 03, both bits together.
activationOfPair.SetSecOrd(false, 0.5, 100_000, false, true);
activationOfPair.SetSecOrd(true, 1, 2, true, false);

const ocoChange = new messages.TranOrdersChange({
  operId,
  curId: instrument,
  type: TOrdType.otOCO,
  oco: true,
});
const leg = { vol1ABS: 100_000, limit: false, lock: true };
// Slots, not calls, decide the order on the wire: OCO_2 is set first but comes out second. The
// third slot keeps its defaults, the kind 08000000 and null markers.
ocoChange.SetOrd_OCO_2({ ...leg, priceABS: 0.5, buy: false, idOrder: order(8) });
ocoChange.SetOrd_OCO_1({ ...leg, priceABS: 1.5, buy: true, idOrder: order(7) });

const withoutProfit = new messages.TranOrdersChange({ operId, curId: instrument, type: TOrdType.otPending });
// A stop loss names no volume, and its volume goes out as eight zero bytes, whereas the untouched
// slots carry the null volume.
withoutProfit.SetOrd_Pending_2nd_SL({ priceABS: 0.5, idOrder: order(8), trlStopDist: 50 });
// The two arguments are the low and the high half of the id, giving 11000000 22000000 in the third
// deletion slot. The third order slot stays empty.
withoutProfit.DelOrd_Pending_2nd_TP(order(0x11, 0x22));

const newAccount = new messages.TranTTConnectNew4({
  ProtocolVer: TVersion.create(1, 2, 4, 17),
  lcid: 1033,
  Leverage: 100,
  Balance: 100_000,
  FirstName: "A",
  ChngAccInfoPwd: "z",
  ConnectionSettings: 1536,
  IdValBal: 2,
});
// Gender and account type share one byte. With gender 0 and type 3 it is (0 & 3) | (3 << 2) = 12,
// the 0c in the expected bytes.
newAccount.setAccTypeID(3);

/**
 * Each entry holds a test title, a message and the bytes expected from its first field on. A
 * 64-bit value has its low half first, so `new Int64(1, 57)` is 01000000 39000000. A text is
 * preceded by its length in bytes, not characters: "a😀" has three UTF-16 units, so the count is
 * 0600 and the emoji goes out as the surrogates 3dd8 00de. An optional limit leaves its place
 * filled: the close without a deviation ends in 00 00000000, the one with 7 in 01 07000000.
 */
const sent: [string, Transaction, string][] = [
  [
    "deal without stops",
    new messages.TranTTDeal({ operId, curId: instrument, vol1ABS: 100_000, priceABS: 1.5, buy: true }),
    `09000000 06000000 ${LOT} 0000c03f 01 00 ${NO_PRICE} ${NO_PRICE} 00 00000000 ffffffff 00`,
  ],
  [
    "pending order, its stop loss before its take profit",
    new messages.TranOrderPend({
      operId,
      curId: instrument,
      duration: TOrdDuration.odDaily,
      priceABS: 1,
      vol1ABS: 100_000,
      limit: true,
      slOrderPrice: 0.5,
      tpOrderPrice: 1.5,
      trlStopDist: 50,
    }),
    `09000000 06000000 01 0000803f ${LOT} 00 01 00 0000003f 0000c03f 32000000`,
  ],
  [
    "close",
    new messages.TranClosePos({ operId, dealId: deal(5), curId: instrument, bidABS: 0.5, askABS: 1.5 }),
    "09000000 0500000000000000 06000000 0000003f 0000c03f 00 00000000",
  ],
  [
    "close of a summary position at any price",
    new messages.TranCloseSumPos({ operId, curId: instrument, bidABS: 0.5, askABS: 1.5, maxDeviation: 7 }),
    "09000000 06000000 0000003f 0000c03f 01 07000000",
  ],
  [
    "unlock",
    new messages.TranUnlockPos({ operId, dealId1: deal(5), dealId2: deal(7, 1), curId: instrument }),
    "09000000 0500000000000000 0700000001000000 06000000",
  ],
  [
    "activation of the second order only",
    activation,
    `09000000 06000000 02 00 0000c03f 00 01 02 0000003f ${LOT} 01 00`,
  ],
  [
    "activation of a pair",
    activationOfPair,
    `09000000 06000000 02 01 0000c03f 01 00 03 0000803f ${TWO} 01 00 0000003f ${LOT} 00 01`,
  ],
  [
    "pair of orders",
    new messages.TranOrderOCO({
      operId,
      curId: instrument,
      priceABS_1: 0.5,
      vol1ABS_1: 2,
      buy_1: true,
      priceABS_2: 1.5,
      vol1ABS_2: 100_000,
      limit_2: true,
      lock_2: true,
    }),
    `09000000 06000000 02 0000003f ${TWO} 01 00 00 0000c03f ${LOT} 00 01 01`,
  ],
  [
    "deletion of an order",
    new messages.TranTTOrderDel({ operId, orderId: order(5, 1), curId: instrument }),
    "09000000 0500000001000000 06000000",
  ],
  [
    "stops of a position",
    new messages.TranSetPosOrders({ operId, dealId: deal(5, 1), curId: instrument, tpOrderPriceABS: 1.5 }),
    `09000000 0500000001000000 06000000 ${NO_PRICE} 0000c03f ffffffff`,
  ],
  [
    "changed pair with an empty third leg",
    ocoChange,
    `09000000 06000000 04 02 01
     03000000 0000c03f ${LOT} 01 00 01 0700000000000000 ffffffff
     04000000 0000003f ${LOT} 00 00 01 0800000000000000 ffffffff
     08000000 ${NO_PRICE} ${NO_VOLUME} 00 00 00 ${NO_ID} ffffffff
     ${NO_ID} ${NO_ID} ${NO_ID}`,
  ],
  [
    "changed stop loss and deleted take profit",
    withoutProfit,
    `09000000 06000000 02 02 00
     08000000 ${NO_PRICE} ${NO_VOLUME} 00 00 00 ${NO_ID} ffffffff
     01000000 0000003f 0000000000000000 00 00 00 0800000000000000 32000000
     08000000 ${NO_PRICE} ${NO_VOLUME} 00 00 00 ${NO_ID} ffffffff
     ${NO_ID} ${NO_ID} 1100000022000000`,
  ],
  ["order history without filters", new messages.TranTTOrdHistReq({ operId }), "09000000 0000 0000"],
  ["order history by closing time and state", closingRange, "09000000 b000 04030201 05040302 5a 0000"],
  [
    "bars, the newest first",
    new messages.TranGraphHistReq({
      operId,
      curID: instrument,
      interval: 60,
      maxCount32: 1000,
      timeOrderASC: false,
    }),
    "09000000 06000000 3c000000 e8030000 00 ffffffff ffffffff 0000 0000",
  ],
  [
    "account history without a limit",
    new messages.TranTTAccHistReq2({ operId, tmFrom: at(1), typesMask: 7, lastCount: _LONG_NULL_ }),
    "09000000 01000000 ffffffff 07000000 ffffffff 0000 0000 00",
  ],
  [
    "subscription",
    new messages.TranTTSubscrQuotes({ operId, idCurrency: instrument }),
    `09000000 06000000 ${NO_VOLUME}`,
  ],
  [
    "close of all buy positions of instrument 57",
    new messages.TranCmd64({ cmd: 44, param: new Int64(1, 57), operId }),
    "2c00 01000000 39000000 09000000 0000",
  ],
  [
    "acknowledgement",
    new messages.TranOperConfirm({ operId, objReq: 4 }),
    "09000000 04000000 0000000000000000",
  ],
  [
    "change of password with a character outside the basic plane",
    new messages.TranCmd32Ex({ cmd: 7, operId, text: "a😀" }),
    "0700 00000000 09000000 0600 6100 3dd8 00de",
  ],
  [
    "new demo account",
    newAccount,
    `11040201 00000000 09040000 00000000 00 64000000 ${LOT} 00 ffffffff 0c 00 00 ffffffff
     0000 0200 4100 0000 0000 0000 0000 0000 0000 0000 0000 0000 0000 0000 0000 0000 0200 7a00
     00 0000 00060000 02000000`,
  ],
];

// Every tuple becomes a test of its own, with its first element put in for `%s`, so a failure
// names the message concerned.
test.each(sent)("%s", (_name, message, hex) => expectBytes(message, hex));

test("a quote and its time", () => {
  // As a 32-bit number the time is 0xd89ca7ad. Its top bit is set, so the date parts must come out
  // right even where the value would be negative if read as signed.
  const quote = read(new messages.TranTTQuote(), "06000000 0000c03f 0000003f ada79cd8");
  expect([quote.CurID, quote.Bid, quote.Ask]).toEqual([6, 1.5, 0.5]);
  expect([quote.tmQuote.GetYear(), quote.tmQuote.GetMonth(), quote.tmQuote.GetSecond()]).toEqual([
    2024, 3, 45,
  ]);
});

test("a subscription answer has 448 bytes with its eight bars", () => {
  // One bar takes 48 bytes: a time (4), eight floats (32), a double (8) and a version (4). Eight
  // of them make 384, and the 64 bytes in front bring the body to 448.
  const bar = `01000000 ${"0000c03f".repeat(8)} ${LOT} 11040201`;
  // `bar.slice(9)` cuts off the eight digits of the time and the blank after them, so the last bar
  // can be given time 2.
  const answer = read(
    new messages.TranTTSubscrInit(),
    `09000000 06000000 0000c03f 0000003f 01000000 08000000 0a000000 05000000 ${"0000803f".repeat(4)}
     ${LOT} ${LOT} ${bar.repeat(7)} 02000000 ${bar.slice(9)}`,
  );
  expect(answer.bodySize()).toBe(448);
  expect([answer.Spread, answer.MinOrderDist, answer.SwapSell]).toEqual([10, 5, 100_000]);
  // The odd time at the end shows that the bars keep their order and that the eighth is read from
  // its own bytes.
  expect(answer.llGraphBars.map((each) => each.Tm.get())).toEqual([1, 1, 1, 1, 1, 1, 1, 2]);
  // The lowest byte is the last part of the version: 11 04 02 01 reads backwards as 1, 2, 4, 17.
  expect(answer.llGraphBars[7].Version.toString()).toBe("1, 2, 4, 17");
});

test("an instrument whose leverage has a fraction", () => {
  // An empty text, the bare count 0000, stands between "B" and "C". It must use up its own field,
  // or "C" would not reach `DescrURL`.
  const record = read(
    new messages.TrRec_CurDict3(),
    `06000000 01000000 02000000 05000000 02 01 0000c03f ${LOT} ${LOT} 02000000 ${LOT}
     0200 4100 0200 4200 0000 0200 4300`,
  );
  expect([record.Leverage_f, record.Attributes, record.Name, record.FullName, record.DescrURL]).toEqual([
    1.5,
    2,
    "A",
    "B",
    "C",
  ]);
});

test("a packet of records without gaps, which is not the last", () => {
  const packet = new messages.TranRecsPacket();
  // The header gives one record type for the whole packet, 2e or 46, and a count of 2. Two records
  // of eight bytes follow directly, with no type in front of either.
  packet.parseRecv(
    ByteBuffer.over(fromHex("07000000 2e000000 11040201 0200 02 06000000 01000000 08000000 02000000")),
  );
  const link = new messages.TrRec_CatInstrLink();
  expect([packet.operId, packet.recType, packet.last]).toEqual([7, 46, false]);
  // Array elements are evaluated from left to right, so the link is filled by `parseNextRec`
  // before its fields are read. One object serves for all the records.
  expect([packet.parseNextRec(link), link.ObjId, link.CategoryId]).toEqual([true, 6, 1]);
  expect([packet.parseNextRec(link), link.ObjId, link.CategoryId]).toEqual([true, 8, 2]);
  // A parse past the last record returns false and leaves the link as it was, hence still 8.
  expect([packet.haveNextRec(), packet.parseNextRec(link), link.ObjId]).toEqual([false, false, 8]);
});

// In this kind of packet each record is preceded by its own type, here 3e (62) and 33 (51).
test("an outcome: account figures, then a position with stop loss and take profit", () => {
  const packet = new messages.TranRecsPacketEx();
  packet.parseRecv(
    ByteBuffer.over(
      fromHex(`09000000 01000000 00000000 0300 01 00
        3e000000 06000000 aaaaaaaa ${LOT} ${NO_VOLUME} ${NO_VOLUME} ${NO_ID}
        33000000 0500000000000000 06000000 01000000 ${LOT} ${LOT} 03 00 ffffffff ${NO_ID} ${NO_ID} ${NO_ID}
          0000003f 0700000000000000 0000c03f 0800000000000000 32000000 01 0200 5200 0200 4c00`),
    ),
  );
  expect(packet.last).toBe(true);
  const figures = new messages.TrRec_TTDealRes2();
  // The type has to be taken before the record: it stands in front of it and tells which class to
  // fill.
  expect([packet.parseNextRecType(), packet.parseNextRec(figures)]).toEqual([62, true]);
  expect([figures.PL_VB_sum_cur, volumeIs_NL(figures.Balance)]).toEqual([100_000, true]);

  const opened = new messages.TrRec_OpenPosition_SL_TP5();
  expect([packet.parseNextRecType(), packet.parseNextRec(opened)]).toEqual([51, true]);
  expect([opened.slOrderPrice, opened.slOrderID.get(), opened.tpOrderPrice, opened.tpOrderID.get()]).toEqual([
    0.5, 7, 1.5, 8,
  ]);
  expect([opened.trlStopDist, opened.isTrlStopActive, opened.reference, opened.login]).toEqual([
    50,
    true,
    "R",
    "L",
  ]);
  // The header counts three records (0300) but the body brings two. By the count one is still due,
  // while the type reads as 0 because no bytes are left.
  expect([packet.haveNextRec(), packet.parseNextRecType()]).toEqual([true, 0]);
});

test("an order block holds only the fields that its mask names", () => {
  const head = "00000000 09000000 06000000 02 02 00000000";
  // These fields take 42 bytes in every block. With the mask byte in front, a block whose mask is
  // 00 has 43.
  const fixed = `00000000 0700000000000000 0000c03f ${LOT} 01 00 01 01 01 00 ${NO_ID} ffffffff`;
  // The byte 05 has bits 0 and 2 set, so blocks follow for the first and third order only. The
  // mask 44 adds nine bytes to the third: a time, a distance and a flag, 43 + 9 = 52.
  const result = read(
    new messages.TranOrderRes(),
    `${head} 05 0200 4c00 ${fixed} 00 ${fixed} 44 01000000 32000000 01`,
  );
  const first = result.getOrder(messages.TOrdNum.OrdNum0);
  // Fields that the mask leaves out must read as null, not as zero, which could pass for a real
  // value.
  expect([first.bodySize(), first.TrlStopDist, first.Id2.valid(), first.ttmSet.valid()]).toEqual([
    43,
    _LONG_NULL_,
    false,
    false,
  ]);
  const last = result.getOrder(messages.TOrdNum.OrdNum2);
  expect([last.bodySize(), last.TrlStopDist, last.IsTrlStopActive, last.ttmSet.get()]).toEqual([
    52,
    50,
    true,
    1,
  ]);
  expect(result.getOrder(messages.TOrdNum.OrdNum1).valid()).toBe(false);
  // `toBe` compares identity: the number 6 yields the very object `order1`, neither undefined nor
  // a copy.
  expect(result.getOrder(6)).toBe(result.order1);
});

test("the balance notice is extended only by a byte above 1", () => {
  // The last byte is 1, which is not above 1, so the body may end here and the operation id stays
  // 9.
  const short = read(new messages.TranTTBalanceChanged(), `09000000 ${LOT} 01`);
  expect([short.operId, short.extData]).toEqual([9, false]);
  const long = read(
    new messages.TranTTBalanceChanged(),
    `09000000 ${LOT} 02 0a000000 0500000000000000 01000000 04 02000000 ${LOT} 00000000 ffffffff 0000 0200 5200`,
  );
  // The id 0a from the extended part replaces the 9 at the start of the body.
  expect([long.operId, long.volume, long.ref]).toEqual([10, 100_000, "R"]);
});

// The upper six bits are the type, the lower two the gender. 0e is 14: 14 >> 2 = 3 and 14 & 3 = 2,
// female. ff gives type 63, the mark for none, which becomes 0, and gender 3, which is no known
// value and becomes null.
test.each([
  ["ff", 0, TGender.genNULL],
  ["0e", 3, TGender.genFemale],
  ["04", 1, TGender.genNULL],
])("gender and account type share the byte %s", (byte, type, gender) => {
  // The sixteen zero counts at the end are the empty texts of the owner's details; the number must
  // match the text fields of the message.
  const settings = read(
    new messages.TranTTAccSettings(),
    `${"00000000".repeat(5)} ${LOT} ${LOT} 00000000 01 00 ffffffff ${byte} ff 02000000 ${"0000".repeat(16)}`,
  );
  expect([settings.getAccTypeID(), settings.gender, settings.demo]).toEqual([type, gender, true]);
});

/**
 * Ends just before the mask of optional parts, so each test can append a mask of its own and the
 * parts that go with it.
 */
const answerHead = `01000000 01000000 00000000 2a000000 00000000 01 ${LOT} ${LOT} 64000000
  00000000 00000000 00000000 00000000`;

test("a login answer brings only the parts that it announces", () => {
  // The mask 0x11 is 1 | 16: account history types and result texts. The part with bit 2 is not
  // announced and takes no bytes, so the version 02000103 follows the "D" directly.
  const answer = read(
    new messages.TranTTAnswer(),
    `${answerHead} 11000000 01000000 03000000 04000000 02000000 00000000 0200 4400
     02000103 19040000 0200 0500 0200 5800 0c00 0000`,
  );
  expect([answer.IdAccount, answer.getAHTypesDict(), answer.getOHTypesExDict()]).toEqual([42, true, false]);
  expect(answer.ahTypesDict.map((type) => [type.Id, type.FilterMask, type.strName])).toEqual([[3, 4, "D"]]);
  // The spread keeps the order of the map, which is that of the bytes. Code 12 has an empty text
  // and is still an entry.
  expect([...answer.ttResults.keys]).toEqual([
    [5, "X"],
    [12, ""],
  ]);
  expect([answer.ttResults.dv.toString(), answer.ttResults.LCID]).toEqual(["3, 1, 0, 2", 1049]);
});

test("counts that promise more than the body holds end with the body", () => {
  const type = "01000000 00000000 00000000 00000000 0000";
  // Mask 3 announces two lists. The first claims 0x7fffffff entries, but only two of 18 bytes each
  // are present; reading stops after them, and the second list stays empty.
  const answer = new messages.TranTTAnswer();
  answer.parseRecv(ByteBuffer.over(fromHex(`${answerHead} 03000000 ffffff7f ${type} ${type}`)));
  expect([answer.ahTypesDict.length, answer.ohTypesExDict.length]).toEqual([2, 0]);

  const addresses = new messages.TranAddrList();
  addresses.parseRecv(ByteBuffer.over(fromHex("ff 2a110000 0200 4100 01")));
  // The count byte claims 255 addresses and one can be read. An index past the end gives an
  // address with port 0 instead of undefined.
  expect([addresses.getAddressCount(), addresses.getAddress(0).addr, addresses.getAddress(7).port]).toEqual([
    1,
    "A",
    0,
  ]);
});

test("missing prices are recognised after their way through 32 bits", () => {
  // 1.1 has no exact 32-bit form and returns as about 1.10000002, so it cannot be compared for
  // equality. The price left unset must still be recognised as null after the same rounding.
  const deal = read(new messages.TranTTDeal(), bodyOf(new messages.TranTTDeal({ slOrderPrice: 1.1 })));
  expect([rateIs_NL(deal.slOrderPrice), rateIs_NL(deal.tpOrderPrice)]).toEqual([false, true]);
});
