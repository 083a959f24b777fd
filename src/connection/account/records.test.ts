/*
 * Plays the server's side of record packets: account.tell delivers them and returns the events
 * raised, while line.receive takes what the app sent in reply. Together they show which packets
 * are acknowledged, which rows are kept and when the end of a list is reported. Each test opens an
 * account of its own, because requests, stop flags and stored rows would otherwise carry over.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { TOrdState, TOrdType } from "#/core/enums";
import type { InstrumentId, OperId } from "#/core/ids";
import { _LONG_NULL_, _TVOLUME_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { Transaction } from "#/protocol/frame";
import { TranRecsPacket } from "#/protocol/messages/packets";
import {
  TrRec_OrdHist4,
  TrRec_SumOPData,
  TrRec_TTAccHist4,
  TrRec_ValDict2,
} from "#/protocol/messages/records";
import { TranTTAccHistReq2, TranTTOrdHistReq, TranTTSubscrQuotes } from "#/protocol/messages/requests";
import { TranOperConfirm } from "#/protocol/messages/session";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { at, brief, EURUSD, GBPUSD, orderId, TestAccount } from "../testing/testAccount";

let account: TestAccount;
beforeEach(async () => {
  account = await TestAccount.open();
});
afterEach(() => account.close());

const { rtAccHist4, rtOrdHist4 } = NS_TTRecs_RecType;
/**
 * Without last set, a packet with an operId other than 0 is one that the app has to acknowledge.
 */
const packet = (recType: NS_TTRecs_RecType, operId: number, last: boolean, ...records: Transaction[]) =>
  new TranRecsPacket({ recType, operId: operId as OperId, last }).withRecords(records);
const rows = (operId: number, last: boolean, ...references: string[]) =>
  packet(rtAccHist4, operId, last, ...references.map((reference) => new TrRec_TTAccHist4({ reference })));
const references = () => [...account.engine.storage.acchistories.values()].map(({ reference }) => reference);
/**
 * The end time is empty and the count is the null marker, so both must reach the server as not
 * given.
 */
const ask = () =>
  account.engine.requestAccountHistory(at("2024-03-01T00:00:00"), new CTTime(), 3, _LONG_NULL_, "History");

test("a history arrives packet by packet, and only the request that asked last", async () => {
  const { line } = account;
  // The second request takes the place of the first, whose packets then find no valid request.
  const forgotten = ask();
  const operId = ask();
  // Takes the first request off the line, so that the next receive returns the second one.
  await line.receive(TranTTAccHistReq2);
  const request = await line.receive(TranTTAccHistReq2);
  expect(request).toMatchObject({ operId, typesMask: 3, lastCount: _LONG_NULL_, resultType: 0 });
  expect([request.tmFrom.get(), request.tmTo.valid()]).toEqual([at("2024-03-01T00:00:00").get(), false]);

  const events = await account.tell(
    rows(operId, false, "a", "b"),
    rows(forgotten, false, "old"),
    rows(operId, true, "c"),
  );
  // One event for the whole list, on its last packet. objectId 1 says that the list is complete.
  expect(events.map(brief)).toEqual([`eAccountHistory operId ${operId} objectId 1`]);
  expect(references()).toEqual(["a", "b", "c"]);
  // The row "old" was dropped, yet its packet is acknowledged like the others.
  for (const stream of [operId, forgotten]) {
    expect(await line.receive(TranOperConfirm)).toMatchObject({ operId: stream, objReq: rtAccHist4 });
  }
});

test("a stopped history keeps what came and asks for no more", async () => {
  const { engine, line } = account;
  const operId = ask();
  await account.tell(rows(operId, false, "a"));
  engine.stopLoadingAHistory(true);
  // This packet was under way when the user stopped. Its row is kept, the event carries error 1,
  // and the flag is cleared for the next history.
  const events = await account.tell(rows(operId, false, "b"));
  expect(events.map(brief)).toEqual([`eAccountHistory operId ${operId} error 1`]);
  expect([references(), engine.stopLoadingAH]).toEqual([["a", "b"], false]);

  const next = ask();
  await account.tell(rows(next, false));
  // The confirmations belong to the packet with "a" and then to the next history. One for the
  // packet with "b" would have come in between.
  expect((await line.receive(TranOperConfirm)).operId).toBe(operId);
  expect((await line.receive(TranOperConfirm)).operId).toBe(next);
});

test("the order history is asked for by the filters that are set", async () => {
  const { engine, line } = account;
  const none = new CTTime();
  const filter = { setFrom: none, setTo: none, activatedFrom: none, activatedTo: none, closedFrom: none };
  const closedTo = at("2024-03-01T00:00:00");
  // The mask of all types is no filter. What remains are the closing time, the states and the
  // count: three setters, three bits in fldsMask.
  const masks = { types: TOrdType.ot_mask_ALL_, states: TOrdState.osCompleted, lastCount: 10 };
  const operId = engine.requestOrderHistory({ ...filter, closedTo, ...masks }, "History");
  const request = await line.receive(TranTTOrdHistReq);
  expect(request).toMatchObject({ operId, fldsMask: 32 | 64 | 128, statesMask: 2, lastCount: 10 });
  expect(request.tmCloseTo.get()).toBe(closedTo.get());

  const events = await account.tell(packet(rtOrdHist4, operId, true, new TrRec_OrdHist4({ Id: orderId(7) })));
  expect(events.map(brief)).toEqual([`eOrderHistory operId ${operId} objectId 1`]);
  expect(engine.storage.getOrdHistory(orderId(7).get()).index).toBe(1);
});

test("working orders come unasked, without acknowledgement, and bring their instruments' quotes", async () => {
  const { engine, line } = account;
  // Makes GBPUSD look unsubscribed, so that its order has to bring a subscription.
  engine.getCurrency(GBPUSD).subscrState = 0;
  const order = (id: number, CurId: InstrumentId) => new TrRec_OrdHist4({ Id: orderId(id), CurId });
  // operId 0 marks lists that nobody asked for, and the three orders arrive over two packets.
  const events = await account.tell(
    packet(rtOrdHist4, 0, false, order(1, EURUSD), order(2, GBPUSD)),
    packet(rtOrdHist4, 0, true, order(3, GBPUSD)),
  );
  expect(events.map(brief)).toEqual(["eOrders objectId 1"]);
  expect([...engine.storage.orders.keys()]).toEqual([1, 2, 3]);
  expect((await line.receive(TranTTSubscrQuotes)).idCurrency).toBe(GBPUSD);
  await account.tell(rows(ask(), false));
  // Had the first packet of orders been acknowledged, that confirmation would come first, with
  // rtOrdHist4.
  expect((await line.receive(TranOperConfirm)).objReq).toBe(rtAccHist4);
});

test("profits of instruments add up to the account's", async () => {
  const { engine } = account;
  // Starting from the null marker, the first profit has to replace it instead of being added to
  // it.
  engine.storage.margin.profitLoss = _TVOLUME_NULL_;
  const profits = [
    new TrRec_SumOPData({ currency: EURUSD, PL_VB: 30 }),
    new TrRec_SumOPData({ currency: 99 as InstrumentId, PL_VB: 500 }),
    new TrRec_SumOPData({ currency: GBPUSD, PL_VB: -10 }),
  ];
  const events = await account.tell(packet(NS_TTRecs_RecType.rtSumOPData, 0, true, ...profits));
  expect(events.map(brief)).toContain("eSumOpenPositions");
  // 30 - 10 = 20; the 500 belongs to an instrument that the dictionary lacks and is left out.
  expect(engine.storage.margin.profitLoss).toBe(20);
  expect(engine.getCurrency(GBPUSD).profitLossBalTotal).toBe(-10);
});

test("records of a kind that the app does not know are acknowledged, and end their request", async () => {
  const { engine, line } = account;
  const operId = ask();
  const unknown = (last: boolean) => packet(1234 as NS_TTRecs_RecType, operId, last);
  expect(await account.tell(unknown(false))).toEqual([]);
  expect(await line.receive(TranOperConfirm)).toMatchObject({ operId, objReq: 1234 });
  // The false only looks the request up and leaves it registered. It has to outlive each packet
  // but the last, even when nobody reads the records.
  expect(engine.getRequest(operId, false).valid()).toBe(true);
  await account.tell(unknown(true));
  expect(engine.getRequest(operId).valid()).toBe(false);
});

test("a packet that promises more records than it holds ends with its body", async () => {
  const promising = packet(
    NS_TTRecs_RecType.rtValDict2,
    0,
    false,
    new TrRec_ValDict2({ Id: 5, Name: "Euro" }),
  );
  // Raised after the packet is built, so the body still holds a single record.
  promising.recCount = 65535;
  await account.tell(promising);
  expect([...account.engine.storage.valutas.keys()]).toEqual([5]);
});
