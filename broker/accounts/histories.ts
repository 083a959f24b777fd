/*
 * Answers a client's requests for the past: money entries, orders and chart bars. The functions
 * pick rows by the limits in the request and turn them into records for the line, without changing
 * the account or the market. For entries and orders the count is applied after the filters, so it
 * counts matching rows. For bars the count goes into the search itself, and excluded ranges are
 * taken out afterwards.
 */
import type { CTTime } from "#/core/time";
import {
  TFldsMask,
  type TranGraphHistReq,
  type TranTTAccHistReq2,
  type TranTTOrdHistReq,
  TrRec_GraphBar,
} from "#/protocol/messages";
import { entryRecord, orderRecord } from "../clients/wire";
import { toTime } from "../market/clock";
import { pointOf } from "../market/instruments";
import type { Quoted } from "../market/market";
import type { Bar } from "../market/path";
import { filterOf } from "../trading/refusals";
import type { Account, Order } from "./accounts";

/**
 * A count of 0 or less means no limit. The test for it matters, because `slice(-count)` with a
 * count of -3 would drop the first three rows.
 */
const lastOf = <T>(rows: T[], count: number): T[] =>
  count > 0 && count < rows.length ? rows.slice(-count) : rows;

/** A limit that is not set does not limit. */
function isBetween(seconds: number | undefined, from: CTTime | undefined, to: CTTime | undefined): boolean {
  const time = toTime(seconds).get();
  // Both ends are inclusive. A row without a time fails as soon as one limit is set, so an order
  // that is not closed drops out of a search by closing time.
  if (from?.valid() && !(seconds !== undefined && time >= from.get())) return false;
  return !to?.valid() || (seconds !== undefined && time <= to.get());
}

export function accountHistory(account: Account, request: TranTTAccHistReq2) {
  const entries = account.entries.filter(
    (entry) =>
      (request.typesMask & filterOf(entry.type)) !== 0 && isBetween(entry.time, request.tmFrom, request.tmTo),
  );
  return lastOf(entries, request.lastCount).map((entry) => entryRecord(entry, account.login));
}

/** Working orders included: they are part of what the user has ordered. */
export function orderHistory(account: Account, request: TranTTOrdHistReq) {
  // A field counts only if the request's mask names it; otherwise its value is ignored, whatever
  // it holds.
  const only = <T>(filter: TFldsMask, value: T): T | undefined => (request.has(filter) ? value : undefined);
  const setFrom = only(TFldsMask.fldTtmSetFrom, request.tmSetFrom);
  const setTo = only(TFldsMask.fldTtmSetTo, request.tmSetTo);
  const actFrom = only(TFldsMask.fldTtmActFrom, request.tmActFrom);
  const actTo = only(TFldsMask.fldTtmActTo, request.tmActTo);
  const closeFrom = only(TFldsMask.fldTtmCloseFrom, request.tmCloseFrom);
  const closeTo = only(TFldsMask.fldTtmCloseTo, request.tmCloseTo);
  const states = only(TFldsMask.fldStates, request.statesMask) ?? 255;
  const types = only(TFldsMask.fldTypes, request.typesMask) ?? 255;
  const isWanted = (order: Order) =>
    (order.state & states) !== 0 &&
    (order.type & types) !== 0 &&
    isBetween(order.set, setFrom, setTo) &&
    isBetween(order.activated, actFrom, actTo) &&
    isBetween(order.closed, closeFrom, closeTo);
  // Working orders come last, so a count favours them: of 10 past and 3 working orders, a count of
  // 5 leaves 2 past and 3 working.
  const orders = [...account.pastOrders, ...account.orders].filter(isWanted);
  const count = only(TFldsMask.fldLastCount, request.lastCount) ?? 0;
  return lastOf(orders, count).map((order) => orderRecord(order, account.login));
}

function barRecord({ time, open, high, low, close, volume }: Bar, halfSpread: number): TrRec_GraphBar {
  return new TrRec_GraphBar({
    Tm: toTime(time),
    OpenBid: open,
    HighBid: high,
    LowBid: low,
    CloseBid: close,
    OpenMid: open + halfSpread,
    HighMid: high + halfSpread,
    LowMid: low + halfSpread,
    CloseMid: close + halfSpread,
    Volume: volume,
  });
}

/** Nobody looks at more, and one request must not keep all others waiting. */
const MOST_BARS = 10_000;

export function chartHistory(quoted: Quoted, request: TranGraphHistReq) {
  const secondsOf = (time: CTTime, none: number) => (time.valid() ? time.ttime.toSeconds() : none);
  const from = secondsOf(request.tmFrom, 0);
  const to = secondsOf(request.tmTo, Number.MAX_SAFE_INTEGER);
  // Because the excluded ranges go only after this cut, the answer can hold fewer bars than were
  // asked for.
  const bars = quoted.bars.history(request.interval, from, to, Math.min(request.maxCount32, MOST_BARS));
  const wanted = bars.filter(
    ({ time }) =>
      !request.excludes.some(
        ({ tmFrom, tmTo }) => time >= secondsOf(tmFrom, 0) && time <= secondsOf(tmTo, to),
      ),
  );
  // `filter` has made a new array, so reversing in place does not touch what `history` returned.
  if (request.timeOrderASC) wanted.reverse();
  const halfSpread = (quoted.instrument.spread * pointOf(quoted.instrument)) / 2;
  return wanted.map((bar) => barRecord(bar, halfSpread));
}
