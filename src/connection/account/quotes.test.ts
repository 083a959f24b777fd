/*
 * Drives the quote handling through a test account: messages are fed in as if the server had sent
 * them, and the events, the stored bars and the requests on the line are compared. A new account
 * is opened before each test and closed after it, so changes to the engine do not leak between
 * tests. The small builders below supply a subscription answer with one forming bar per interval
 * and quotes in March 2024; EURUSD has id 6 and GBPUSD id 12.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import {
  eMarked4Subscribe,
  ePreSubscribe,
  eUnSubscribed,
  TGraphInterval,
  TInstrumentFlags,
} from "#/core/enums";
import { type DealKey, type InstrumentId, Int64 } from "#/core/ids";
import { _TRATE_NULL_, composeBigID } from "#/core/nulls";
import { CTTime } from "#/core/time";
import { platform } from "#/platform";
import { TranRecsPacket } from "#/protocol/messages/packets";
import {
  TGraphBarInit,
  TranTTQuote,
  TranTTSubscrInit,
  TrRec_CurDict3,
  TrRec_GraphBar,
} from "#/protocol/messages/records";
import { TranGraphHistReq, TranTTSubscrQuotes } from "#/protocol/messages/requests";
import { TranCliOperErr, TranCmd32Ex, TranCmd64_2, TranOperConfirm } from "#/protocol/messages/session";
import { TPosition } from "#/protocol/model/positions";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { at, brief, EURUSD, GBPUSD, TestAccount } from "../testing/testAccount";
import { subscribeUsedInstruments } from "./quotes";

const { FixedGraphInterval_M1: M1, FixedGraphInterval_M5: M5, FixedGraphInterval_W1: W1 } = TGraphInterval;
/**
 * Minutes, in the order of the bars in a subscription answer. `onTr_SubscrInit` pairs bars with
 * intervals by position alone, so this order must agree with `TIMEFRAMES`.
 */
const INTERVALS = [1, 5, 15, 30, 60, 240, 1440, 10080];

let account: TestAccount;
beforeEach(async () => {
  account = await TestAccount.open();
});
afterEach(() => account.close());

const formingBar = (start: string, LowBid = 1.25) =>
  new TGraphBarInit({ Tm: at(start), OpenBid: 1.25, HighBid: 1.25, LowBid, CloseBid: 1.25, Volume: 4 });
/**
 * Starts are matched to `INTERVALS` by position; a bar without one begins at 10:05.
 */
const subscription = (...starts: string[]) =>
  new TranTTSubscrInit({
    CurID: GBPUSD,
    Bid: 1.25,
    Ask: 1.5,
    tmQuote: at("2024-03-13T10:05:30"),
    llGraphBars: INTERVALS.map((_, i) => formingBar(starts[i] ?? "2024-03-13T10:05:00")),
  });
/**
 * The time omits year and month: "13T10:05:59" becomes 2024-03-13T10:05:59.
 */
const quote = (time: string, Bid = 1.25, CurID = GBPUSD) =>
  new TranTTQuote({ CurID, Bid, Ask: 1.5, tmQuote: at(`2024-03-${time}`) });

test("a quote widens the bars of its period and begins those of the next", async () => {
  const { engine } = account;
  engine.chart_currency = GBPUSD;
  engine.chart_interval = M1;
  const init = subscription();
  // A null low makes the 30-minute bar incomplete, so it is not stored. Seven of the eight bars
  // remain, hence the seven `eQuote` events below.
  init.llGraphBars[3].LowBid = _TRATE_NULL_;
  await account.tell(init);
  engine.loadChart();

  // One second before the minute ends, the quote still belongs to the 10:05 bar: the high rises to
  // 1.375 and the volume goes from 4 to 5.
  const extended = await account.tell(quote("13T10:05:59", 1.375));
  expect(extended.map(brief)).toEqual(Array(7).fill("eQuote objectId 12"));
  const bar = engine.storage.getCurrentBar(GBPUSD, M1);
  expect(bar).toMatchObject({
    openPrice: 1.25,
    highPrice: 1.375,
    lowPrice: 1.25,
    closePrice: 1.375,
    volume: 5,
  });
  expect(engine.storage.graph_bars.map(({ closePrice }) => closePrice)).toEqual([1.375]);

  // A bar's end is exclusive, so 10:06:00 already begins the next minute. The charted one-minute
  // bar raises `eBar`, then the five-minute bar, still running, raises `eQuote`.
  const begun = await account.tell(quote("13T10:06:00", 1.125));
  expect(begun.map(brief).slice(0, 2)).toEqual([
    `eBar objectId 12 error ${composeBigID(GBPUSD, M1)}`,
    "eQuote objectId 12",
  ]);
  // `bar` was fetched before the new minute began and must show the new figures: storage keeps the
  // same object for an interval.
  expect(bar).toMatchObject({ openPrice: 1.125, highPrice: 1.125, lowPrice: 1.125, volume: 1 });
  expect(engine.storage.graph_bars.map(({ closePrice }) => closePrice)).toEqual([1.125, 1.375]);
  // The same quote again raises no event and adds nothing to the volume, which is still 1 at the
  // end. A quote without a bid leaves the bar unchanged as well.
  expect(await account.tell(quote("13T10:06:00", 1.125))).toEqual([]);
  await account.tell(quote("13T10:06:01", _TRATE_NULL_));
  expect(bar).toMatchObject({ highPrice: 1.125, closePrice: 1.125, volume: 1 });
});

// Three ways for `onQuote` to return false: EURUSD has no forming bars; by the 25th even the week
// begun on the 13th is over, and bars begun off the chart raise nothing; a null bid stops before
// the loop. `onTr_TTQuote` must then raise the single `eQuote` itself.
test.each([
  ["has no forming bars", quote("13T10:05:59", 1.375, EURUSD)],
  ["ends all of them", quote("25T10:00:00", 1.375)],
  ["has lost its bid", quote("13T10:05:59", _TRATE_NULL_)],
])("a quote is told also when its instrument %s", async (_, message) => {
  await account.tell(subscription());
  expect((await account.tell(message)).map(brief)).toEqual([`eQuote objectId ${message.CurID}`]);
});

// Each row gives the interval, the last bar's start, the quote's time and the expected new start.
// For 240 minutes, 13:20 is minute 800 of the day; 800 minus the remainder 80 is 720, or 12:00.
// For the week, 14 days and 11 hours have passed since the last start, so it moves on by two whole
// weeks.
test.each([
  [M1, "2024-03-13T10:05:00", "13T10:12:30", "2024-03-13T10:12:00"],
  [M5, "2024-03-13T10:05:00", "13T10:12:30", "2024-03-13T10:10:00"],
  [60, "2024-03-13T08:00:00", "13T10:12:30", "2024-03-13T10:00:00"],
  [240, "2024-03-13T08:00:00", "13T13:20:10", "2024-03-13T12:00:00"],
  [1440, "2024-03-13T00:00:00", "14T00:03:27", "2024-03-14T00:00:00"],
  // The server's week begins on a Sunday evening here.
  [W1, "2024-03-03T22:00:00", "18T09:00:00", "2024-03-17T22:00:00"],
])("a bar of %i minutes begins where its period does", async (interval, last, next, start) => {
  const starts = INTERVALS.map((minutes) => (minutes === interval ? last : "2024-03-13T10:05:00"));
  await account.tell(subscription(...starts), quote(next));
  expect(account.engine.storage.getCurrentBar(GBPUSD, interval).time.get()).toBe(at(start).get());
});

test("on the server's next day every instrument begins a new high and low", async () => {
  const { engine } = account;
  await account.tell(quote("13T10:00:00", 1.5), quote("13T10:00:00", 1.5, EURUSD));
  // The offset is how far the device is ahead of the server, so taking a day off it puts the
  // server's time one day later.
  engine.time_offset -= 86400;
  await account.tell(quote("14T10:00:00", 1.125), quote("14T10:00:00", 1.0625, EURUSD));
  // The second quotes show that each instrument started from its own first quote of the day:
  // GBPUSD runs from 1.125 to 1.1875, EURUSD from 1.0625 to 1.125, and the 1.5 of the day before
  // is gone from both.
  await account.tell(quote("14T10:00:01", 1.1875), quote("14T10:00:01", 1.125, EURUSD));
  const dayOf = (id: InstrumentId) => [engine.getCurrency(id).todayLow, engine.getCurrency(id).todayHigh];
  expect(dayOf(GBPUSD)).toEqual([1.125, 1.1875]);
  expect(dayOf(EURUSD)).toEqual([1.0625, 1.125]);
});

test("an ended subscription is confirmed, kept for the next logon, or taken back", async () => {
  const { engine, line } = account;
  const operId = engine.unsubscribeQuote(EURUSD);
  const second = engine.unsubscribeQuote(GBPUSD);
  // While the ending is pending, EURUSD counts neither as subscribed nor as free to subscribe, so
  // both calls send nothing and give 0.
  expect([engine.unsubscribeQuote(EURUSD), engine.subscribeQuote(EURUSD)]).toEqual([0, 0]);
  expect(await line.receive(TranCmd32Ex)).toMatchObject({ cmd: 23, param: 6, operId });

  const refused = await account.tell(new TranCliOperErr({ operId: second, errCode: 5 }));
  expect(refused.map(brief)).toEqual([`eQuoteUnSubscribe operId ${second} objectId 12 error 5 extra 12`]);
  const events = await account.tell(new TranOperConfirm({ operId }));
  // The confirmation is told twice: first for the instrument, then without an object id.
  expect(events.map(brief)).toEqual([
    `eQuoteUnSubscribe operId ${operId} objectId 6`,
    `eQuoteUnSubscribe operId ${operId}`,
  ]);
  const cache = await platform.files.readText("/documents/1001/CurrenciesDict.dat");
  expect(cache.split("|").map((record) => record.split(";").at(-1))).toEqual(["1, 2, 3, 4", "0", "4"]);
  // Once confirmed, the instrument can be subscribed again at once, under a later operation id.
  expect(engine.subscribeQuote(EURUSD)).toBeGreaterThan(second);
  expect(engine.getCurrency(EURUSD).subscrState).toBe(ePreSubscribe);
});

const ids = (...numbers: number[]) => numbers as InstrumentId[];
// In the first case 99 is not among the 30 instruments and drops out, and major 30 is not asked
// for because the login is known. In the second, the list fills up to ten entries as 2, 25, 30,
// then 1 to 7; instrument 2 is in it twice and is asked for once, which leaves nine requests.
test.each([
  ["what was used last and what has positions", ids(3, 99, 4), ids(20), ids(30), [3, 4, 20]],
  [
    "majors and the first, ten entries in all, for a new login",
    [],
    [],
    ids(2, 25, 30),
    [2, 25, 30, 1, 3, 4, 5, 6, 7],
  ],
])("a logon subscribes %s", async (_, cached, withPositions, majors, expected) => {
  const { engine, line } = account;
  const { storage } = engine;
  storage.clearCurrencies();
  for (const id of ids(...Array.from({ length: 30 }, (_, i) => i + 1))) {
    const Attributes = majors.includes(id) ? TInstrumentFlags.ifMajor : 0;
    storage.addCurrency(new TrRec_CurDict3({ IdCurrency: id, Attributes }));
  }
  for (const id of withPositions) storage.getCurrency(id).positions.set(1 as DealKey, new TPosition());
  // Cached instruments carry the mark besides being in the list, so they are collected twice; the
  // expected order shows that each is still asked for once.
  for (const id of cached)
    if (storage.isCurrencyExists(id)) storage.getCurrency(id).subscrState = eMarked4Subscribe;
  engine.subscribeList = cached;
  subscribeUsedInstruments(engine);

  const asked = [];
  for (const _ of expected) asked.push((await line.receive(TranTTSubscrQuotes)).idCurrency);
  expect(asked).toEqual(expected);
  // The loop above reads just as many requests as expected and would not notice one too many.
  // Counting the instruments that have left the unsubscribed state does.
  const states = [...storage.currencies.values()].filter(({ subscrState }) => subscrState !== eUnSubscribed);
  expect(states.length).toBe(expected.length);
});

test("trade states are told once", async () => {
  // `param1` is the instrument, 12, and `param2` its new state. The second, equal message finds
  // nothing changed and is dropped.
  const state = new TranCmd64_2({ cmd: 24, param1: new Int64(12, 0), param2: new Int64(24, 0) });
  const events = await account.tell(state, state);
  expect(events.map(brief)).toEqual(["eQuote objectId 12", "eTradeState objectId 12"]);
  expect(account.engine.getCurrency(GBPUSD).tradeState).toBe(24);
});

test("the chart begins with the forming bar and takes the history of its last request only", async () => {
  const { engine, line } = account;
  await account.tell(subscription());
  engine.chart_depths = 3;
  const old = engine.loadChart(GBPUSD, M5);
  // The second load takes the first one's request out of the registry. Both were sent, so two are
  // read from the line and the latter is examined.
  const operId = engine.loadChart(GBPUSD, M5);
  await line.receive(TranGraphHistReq);
  const request = await line.receive(TranGraphHistReq);
  expect(request).toMatchObject({ operId, curID: 12, interval: 5, maxCount32: 3, timeOrderASC: false });
  expect(request.tmFrom.valid()).toBe(false);
  // The forming bar starts at 10:05; history is asked for up to one interval earlier, 10:00, so
  // that this bar does not come twice.
  expect(request.tmTo.get()).toBe(at("2024-03-13T10:00:00").get());

  const bars = (stream: typeof operId, last: boolean, ...closes: number[]) =>
    new TranRecsPacket({ operId: stream, recType: NS_TTRecs_RecType.rtGraphBar, last }).withRecords(
      closes.map((CloseBid) => new TrRec_GraphBar({ CloseBid })),
    );
  const events = await account.tell(bars(old, true, 9), bars(operId, false, 2), bars(operId, true, 3, 4));
  expect(events.map(brief)).toEqual(["eGraphHistory objectId 12", "eGraphHistory objectId 12 extra 1"]);
  // The 9 came under the dropped id and is ignored. The forming bar's 1.25 leads, and with a depth
  // of 3 there is room for 2 and 3 but not for 4.
  expect(engine.storage.graph_bars.map(({ closePrice }) => closePrice)).toEqual([1.25, 2, 3]);
  expect((await line.receive(TranOperConfirm)).objReq).toBe(NS_TTRecs_RecType.rtGraphBar);
});

test("who logs in before the market opens sees its first quote begin a bar", async () => {
  const { engine } = account;
  const closed = subscription();
  // Bars without a valid time are not stored, so the subscription leaves no forming bar in any
  // interval.
  for (const bar of closed.llGraphBars) bar.Tm = new CTTime();
  await account.tell(closed);
  // `formNewestBar` reads the interval from the engine, so it must be set before the history
  // arrives.
  engine.chart_interval = M5;
  const operId = engine.loadChart(GBPUSD, M5);
  const history = ["2024-03-08T21:55:00", "2024-03-08T21:50:00"].map(
    (start) => new TrRec_GraphBar({ ...formingBar(start), Tm: at(start) }),
  );
  const recType = NS_TTRecs_RecType.rtGraphBar;
  await account.tell(new TranRecsPacket({ operId, recType, last: true }).withRecords(history));

  // The newest history bar, 21:55 on the 8th, has ended by the first quote, which therefore begins
  // a bar at midnight. The second quote extends it and sets the close to 1.375.
  const events = await account.tell(quote("11T00:00:03", 1.5), quote("11T00:00:04", 1.375));
  expect(events.map(brief)).toEqual([
    `eBar objectId 12 error ${composeBigID(GBPUSD, M5)}`,
    "eQuote objectId 12",
    "eQuote objectId 12",
  ]);
  expect(engine.storage.graph_bars.map(({ time, closePrice }) => [time.get(), closePrice])).toEqual([
    [at("2024-03-11T00:00:00").get(), 1.375],
    [at("2024-03-08T21:55:00").get(), 1.25],
    [at("2024-03-08T21:50:00").get(), 1.25],
  ]);
  // Only the charted interval had history to take a bar from; the others stay without one.
  expect(INTERVALS.filter((interval) => engine.storage.getCurrentBar(GBPUSD, interval).valid())).toEqual([
    M5,
  ]);
});
