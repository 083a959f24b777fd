/*
 * Tests how an instrument takes in quotes, subscription answers, dictionary records and positions.
 * Each test starts from `subscribed`, which applies a dictionary record with five decimals and
 * then a first quote. The clock is frozen at noon UTC, because both the time of a price change and
 * the start of a new day are read from it.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { QM } from "#/core/enums";
import { type DealKey, type InstrumentId, Int64 } from "#/core/ids";
import { _TRATE_NULL_, rateIs_NL, volumeIs_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";
import {
  TranTTQuote,
  TranTTSubscrInit,
  TrRec_CurDict2,
  TrRec_CurDict3,
  TrRec_CurrentOP2,
} from "#/protocol/messages/records";
import { TCurrency } from "./currency";
import { TPosition } from "./positions";

const id = 7 as InstrumentId;
/**
 * The added "Z" makes the text count as UTC, whatever the time zone of the machine.
 */
const time = (text: string): CTTime => {
  const result = new CTTime();
  result.ttime.gmtime(Date.parse(`${text}Z`) / 1000);
  return result;
};
/**
 * The default time equals that of the subscription, so a quote gets the `TIME` mark only when a
 * test passes another one.
 */
const quote = (Bid: number, Ask: number, at = "2024-03-15T10:00:00") =>
  new TranTTQuote({ CurID: id, Bid, Ask, tmQuote: time(at) });

function subscribed(Bid = 1.1, Ask = 1.1002): TCurrency {
  const currency = new TCurrency();
  currency.set(new TrRec_CurDict3({ IdCurrency: id, DecDigCount_: 5 }));
  currency.set(
    new TranTTSubscrInit({ CurID: id, Bid, Ask, tmQuote: time("2024-03-15T10:00:00"), TradesState: 8 }),
  );
  return currency;
}

beforeEach(() => void vi.useFakeTimers({ now: Date.parse("2024-03-15T12:00:00Z") }));
afterEach(() => void vi.useRealTimers());

test.each([
  ["nothing new", quote(1.1, 1.1002), QM.EMPTY],
  ["a rising bid", quote(1.2, 1.1002), QM.BID_UP | QM.HIGH_UP],
  ["a falling bid", quote(1.05, 1.1002), QM.BID_DN | QM.LOW_UP],
  ["a falling ask", quote(1.1, 1.1001), QM.ASK_DN],
  ["a later time", quote(1.1, 1.1002, "2024-03-15T10:00:01"), QM.TIME],
])("%s is marked", (_, next, marks) => {
  const currency = subscribed();
  const changed = currency.bidAskTime;
  // Moves the clock, so that an updated `bidAskTime` differs from the old one by exactly 5000.
  vi.advanceTimersByTime(5000);
  currency.set(next, 0, time("2024-03-15T00:00:00"));
  expect(currency.quoteState).toBe(marks);
  // Only a changed bid or ask may move the time; a later quote time alone must leave it.
  expect(currency.bidAskTime - changed).toBe(marks & 15 ? 5000 : 0);
});

test("a new day on the server's clock begins with the quote's bid", () => {
  const currency = subscribed();
  // Still the same day, so the high rises to 1.3 and the low stays at 1.1. The next bid, 1.2, lies
  // between them and can become both only through the change of day.
  currency.set(quote(1.3, 1.31), 0, time("2024-03-15T00:00:00"));
  // Kept in a variable because `set` moves this very object to the new day and returns it.
  const today = time("2024-03-15T00:00:00");
  // The device is 14 hours behind the server: there it is the 16th.
  const returned = currency.set(quote(1.2, 1.21), -14 * 3600, today);
  expect([currency.todayHigh, currency.todayLow]).toEqual([1.2, 1.2]);
  expect(currency.quoteState & (QM.HIGH_UP | QM.LOW_UP)).toBe(QM.HIGH_UP | QM.LOW_UP);
  expect(returned).toBe(today);
  expect(today.GetMDay()).toBe(16);
});

test("the first price of an instrument that had none is the day's high and low", () => {
  const currency = subscribed(_TRATE_NULL_, _TRATE_NULL_);
  currency.set(quote(1.1, 1.2), 0, time("2024-03-15T00:00:00"));
  // The bid disappears again; a null price must not widen the day's range.
  currency.set(quote(_TRATE_NULL_, 1.2), 0, time("2024-03-15T00:00:00"));
  expect([currency.todayHigh, currency.todayLow]).toEqual([1.1, 1.1]);
});

/**
 * The sign of `vol1` gives the direction, negative for a sell. The open price is the ratio of the
 * volumes, 110000 / 100000 = 1.1; a sell closed at 1.0995 then earns 0.0005 * 100000 = 50, which
 * is 50 points at five decimals.
 */
const position = (vol1: number, vol2: number) =>
  new TrRec_CurrentOP2({ vol1, vol2, idDeal: new Int64<DealKey>(41, 0) });

test.each([
  ["a sell by the ask", -100000, 110000, 1.0994, 1.0995, 1.1, 50, 50],
  ["a buy by the bid", 100000, -110000, 1.0995, 1.0996, 1.1, -50, -50],
])("%s gives open price and profit", (_, vol1, vol2, bid, ask, openRate, profit, pips) => {
  const currency = subscribed(bid, ask);
  expect(currency.addPositionTr(position(vol1, vol2))).toBe(true);
  // The same deal again updates the position held and reports that it is not new.
  expect(currency.addPositionTr(position(vol1, vol2))).toBe(false);
  expect(currency.getPosition(41 as DealKey)).toMatchObject({
    idCurrency: id,
    openRate,
    profitLoss2: profit,
    profitLossPips: pips,
  });
});

test("without a price the profit stays, and without a volume there is no open price", () => {
  const currency = subscribed();
  currency.addPositionTr(position(100000, -110000));
  const held = currency.getPosition(41 as DealKey);
  // A value the prices would not give: at a bid of 1.1 the profit would be 0, so a surviving 12
  // shows that nothing was recalculated.
  held.profitLoss2 = 12;
  currency.set(new TranTTSubscrInit({ CurID: id, Bid: _TRATE_NULL_, Ask: 1.1 }));
  expect(held.profitLoss2).toBe(12);

  // Deal 41 again, so `held` itself is updated; with a first volume of 0 there is nothing to
  // divide by.
  currency.addPositionTr(position(0, 5));
  expect(rateIs_NL(held.openRate)).toBe(true);
  const fresh = new TPosition();
  fresh.vol1 = 0;
  currency.addPosition(fresh);
  expect(volumeIs_NL(fresh.profitLoss2)).toBe(true);
});

test("the dictionary's leverage and digits are made usable", () => {
  const currency = subscribed();
  // 4294967295 decimals are over the limit and become 0, while the bid stays, since dictionary
  // records do not touch the quote.
  currency.set(new TrRec_CurDict3({ IdCurrency: id, Leverage_f: 33.333332, DecDigCount_: 4294967295 }));
  expect([currency.leverage, currency.decDigCount, currency.bid]).toEqual([33.33, 0, 1.1]);
  // This record has `Leverage` in place of `Leverage_f`, and `set` picks the branch by which of
  // them is present.
  currency.set(new TrRec_CurDict2({ IdCurrency: id, Leverage: 100 }));
  expect(currency.leverage).toBe(100);
});
