/*
 * Carries an instrument from subscription through its quotes to the bars on the chart. A
 * subscription moves through the states in `subscrState`, and that state is what keeps a second
 * request from being sent while one is pending. The answer supplies the forming bars, which
 * `onQuote` then extends or replaces with each usable bid. When no subscription is pending any
 * more, `endSubscriptions` tells it and, the first time, completes the logon. The chart shares the
 * forming bars: `loadChart` starts with one and asks the server for the older ones.
 */
import { NO_REQUEST } from "#/connection/trading/registry";
import {
  ClOperType,
  eMarked4Subscribe,
  ePreSubscribe,
  ePreUnSubscribe,
  eSubscribed,
  eUnSubscribed,
  isPriceChanged,
  NS_TsTTCmds,
  QM,
  TGraphInterval,
  TIMEFRAMES,
  TInstrumentFlags,
} from "#/core/enums";
import { appEvent } from "#/core/events";
import type { InstrumentId, OperId } from "#/core/ids";
import { composeBigID, rateIs_NL, volumeIs_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { TGraphBarInit, TranTTQuote, TranTTSubscrInit } from "#/protocol/messages/records";
import { TranGraphHistReq, TranTTSubscrQuotes } from "#/protocol/messages/requests";
import { TranCmd32Ex, type TranCmd64_2, type TranTTCurParam } from "#/protocol/messages/session";
import { TBar } from "#/protocol/model/bars";
import type { TCurrency } from "#/protocol/model/currency";
import type { Engine } from "../Engine";
import { Load } from "../line/state";
import { saveCurrencyDictionary } from "../logon/caches";
import { recalcCurrencyDataByPositions, recalcMarginData, recalcPositions } from "./recalculation";

/** How many instruments a login starts with that had none before. */
const FIRST_SUBSCRIPTIONS = 10;

/**
 * Both lengths are in seconds, while intervals are in minutes.
 */
const MINUTE = 60;
const WEEK = 7 * 24 * 60 * MINUTE;

/**
 * Works from the unsubscribed state and from the mark for subscribing; in any later state, or
 * offline, it sends nothing and gives `NO_REQUEST`. The state changes before sending, so callers
 * may pass the same instrument twice and still send one request.
 */
export function subscribeQuote(engine: Engine, id: InstrumentId, startUp = false): OperId {
  const currency = engine.storage.currencies.get(id);
  if (!engine.isConnected() || !currency || currency.subscrState > eMarked4Subscribe) return NO_REQUEST;
  currency.subscrState = ePreSubscribe;
  const message = new TranTTSubscrQuotes({ operId: engine.getNextOperId(), idCurrency: id });
  return engine.send(message, ClOperType.eQuoteSubscribe, 0, id, "", startUp ? 1 : 0);
}

export function unsubscribeQuote(engine: Engine, id: InstrumentId): OperId {
  const currency = engine.storage.currencies.get(id);
  // Only a subscribed instrument qualifies; a pending one, in either direction, gives
  // `NO_REQUEST`.
  if (!engine.isConnected() || !currency?.isSubscribed()) return NO_REQUEST;
  currency.subscrState = ePreUnSubscribe;
  const message = new TranCmd32Ex({
    cmd: NS_TsTTCmds.cmdUnsubscrQuotes,
    param: id,
    operId: engine.getNextOperId(),
  });
  return engine.send(message, ClOperType.eQuoteUnSubscribe, 0, id);
}

/**
 * When the initial load is complete: subscribes what this login had subscribed last time and what has positions.
 * A login that had nothing gets major instruments and then the first ones.
 */
export function subscribeUsedInstruments(engine: Engine): void {
  if (engine.recv_state !== Load.complete) return;
  const { currencies } = engine.storage;
  // The saved list may name instruments that the server does not offer now; they are dropped.
  const used = engine.subscribeList.filter((id) => currencies.has(id));
  // Decided before positions are added: a login that has positions but no usable saved list still
  // gets the major and first instruments.
  const isKnownLogin = used.length > 0;

  for (const currency of currencies.values()) {
    // Instruments from the saved list may be added again here. The double entry does no harm, as
    // `subscribeQuote` refuses an instrument that is already pending.
    if (currency.positions.size > 0) used.push(currency.id);
    else if (currency.subscrState !== eUnSubscribed) {
      currency.subscrState = eMarked4Subscribe;
      used.push(currency.id);
    }
  }
  if (!isKnownLogin) {
    for (const { id, attributes, subscrState } of currencies.values()) {
      // The limit counts entries, not instruments. With majors 2, 25 and 30, the next loop adds 1
      // to 7; 2 is then listed twice, and nine requests go out for ten entries.
      if (used.length >= FIRST_SUBSCRIPTIONS) break;
      if (attributes & TInstrumentFlags.ifMajor && subscrState === eUnSubscribed) used.push(id);
    }
    for (const id of currencies.keys()) {
      if (used.length >= FIRST_SUBSCRIPTIONS) break;
      used.push(id);
    }
  } else if (used.length < FIRST_SUBSCRIPTIONS) {
    for (const id of used) engine.storage.getCurrency(id).subscrState = eMarked4Subscribe;
  }

  // Emptied before the requests go out, so a later call does not start from the old list again.
  engine.subscribeList = [];
  for (const id of used) subscribeQuote(engine, id, true);
}

export const isAnyInState = (engine: Engine, subscrState: number): boolean => {
  for (const currency of engine.storage.currencies.values()) {
    if (currency.subscrState === subscrState) return true;
  }
  return false;
};

/** The answer to a subscription. */
export async function onTr_SubscrInit(engine: Engine, answer: TranTTSubscrInit): Promise<void> {
  // Noted before the instrument is looked up, so an answer for an unknown one counts too.
  engine.ping_time_recv = CTTime.NowMS();
  const currency = engine.storage.currencies.get(answer.CurID);
  if (!currency) return;

  currency.subscrState = eSubscribed;
  // The instrument's own state must be set first, or it would count as pending itself. The result
  // is taken before the first `await`, so subscriptions that change during the waiting do not
  // alter it.
  const isLast = !isAnyInState(engine, ePreSubscribe);
  currency.setByTranTTSubscrInit(answer);
  answer.llGraphBars.forEach((bar, i) => {
    // Bars come without an interval of their own; position i stands for `TIMEFRAMES[i]`. An
    // incomplete bar is skipped, which leaves that interval as it was.
    if (isWhole(bar)) engine.storage.setCurrentBar(formingBar(currency.id, TIMEFRAMES[i], bar));
  });
  await recalcCurrencyDataByPositions(engine, currency);
  await recalcPositions(engine, currency);
  // The margin is worked out once, after the last answer, not for each instrument.
  if (isLast) recalcMarginData(engine);

  const extra = engine.getRequest(answer.OperId).Extended;
  const objectId = currency.id;
  await engine.onProcess(appEvent(ClOperType.eQuoteSubscribe, { objectId, extra }));
  await engine.onProcess(appEvent(ClOperType.eGraphHistoryInit, { objectId }));
  if (isLast) await endSubscriptions(engine, extra);
}

/** No subscription is pending any more, whether the last was granted or refused. The first time completes the logon. */
export async function endSubscriptions(engine: Engine, extra: number): Promise<void> {
  // An `eQuoteSubscribe` without an object id means the whole batch, unlike the one raised for
  // each instrument.
  await engine.onProcess(appEvent(ClOperType.eQuoteSubscribe, { extra }));
  // The flag is set below, after both events: while the listeners hear `eAuthorized` it is still
  // false, and later batches skip the two events.
  if (!engine.ignoreTimeoutEvent) {
    await engine.onProcess(appEvent(ClOperType.eAuthorized));
    await engine.onProcess(appEvent(ClOperType.eOpenPositions));
  }
  engine.ignoreTimeoutEvent = true;
  // Not awaited, so writing the cache does not hold up the caller.
  void saveCurrencyDictionary(engine);
}

/**
 * Time, volume and all four prices must be present. Before a market opens the time is missing, and
 * no forming bar is stored.
 */
const isWhole = (bar: TGraphBarInit): boolean =>
  bar.Tm.valid() &&
  !volumeIs_NL(bar.Volume) &&
  ![bar.OpenBid, bar.HighBid, bar.LowBid, bar.CloseBid].some(rateIs_NL);

function formingBar(id: InstrumentId, interval: TGraphInterval, source: TGraphBarInit): TBar {
  const bar = new TBar();
  bar.idCurrency = id;
  bar.openPrice = source.OpenBid;
  bar.closePrice = source.CloseBid;
  bar.highPrice = source.HighBid;
  bar.lowPrice = source.LowBid;
  bar.volume = source.Volume;
  bar.time.initFromOther(source.Tm);
  bar.interval = interval;
  return bar;
}

/** The first quote of a day tells the day; every other instrument begins its own high and low with its next one. */
export async function onTr_TTQuote(engine: Engine, quote: TranTTQuote): Promise<void> {
  const currency = engine.storage.currencies.get(quote.CurID);
  if (!currency) return;

  // Read before the quote is applied, because applying it may move `trade_time` on to another day.
  const day = engine.trade_time.GetMDay();
  currency.setByTranTTQuote(quote, engine.time_offset, engine.trade_time);
  if (engine.trade_time.GetMDay() !== day) {
    // The instrument whose quote brought the new day gets false, since this quote has already been
    // applied to it.
    for (const other of engine.storage.currencies.values()) other.dayEnded = other !== currency;
  }

  // A quote that changes nothing ends here, after the day has been dealt with, so a change of day
  // is not lost.
  if (currency.quoteState === QM.EMPTY) return;
  if (isPriceChanged(currency.quoteState)) await recalcPositions(engine, currency);
  const isTold = await onQuote(engine, currency);
  if (!isTold) await engine.onProcess(appEvent(ClOperType.eQuote, { objectId: currency.id }));
}

/** Takes the instrument's quote into its forming bars. True when one of them has raised `eQuote`. */
export async function onQuote(engine: Engine, currency: TCurrency): Promise<boolean> {
  const totals = recalcCurrencyDataByPositions(engine, currency);
  // The recalculation gives a promise only when there is something to wait for. Awaiting just then
  // keeps quotes without such work free of needless delays.
  if (totals) await totals;
  const { id, bid, tm } = currency;
  if (rateIs_NL(bid) || !tm.valid()) return false;

  const { storage } = engine;
  const time = tm.get();
  const quoted = appEvent(ClOperType.eQuote, { objectId: id });
  let isTold = false;
  for (const interval of TIMEFRAMES) {
    const bar = storage.getCurrentBar(id, interval);
    // Quotes do not create a first bar: an interval without a valid forming bar is passed over.
    if (!bar.valid()) continue;
    const isCharted = id === engine.chart_currency && interval === engine.chart_interval;

    let event = quoted;
    // The end is exclusive. For a one-minute bar from 10:05:00, a quote at 10:05:59 extends it and
    // one at 10:06:00 begins the next.
    if (time < bar.endTime()) {
      bar.onQuote(bid, bar.time);
      if (isCharted) storage.setCurrGraphBar(bar);
      isTold = true;
    } else {
      const next = nextBar(bar, bid, tm);
      storage.setCurrentBar(next);
      // A bar begun off the chart is stored silently and does not count as told.
      if (!isCharted) continue;
      storage.setGraphBar(next, true);
      // Instrument and interval travel together in the `error` field. `isTold` stays false here,
      // so unless another bar is extended the caller adds an `eQuote`.
      event = appEvent(ClOperType.eBar, { objectId: id, error: composeBigID(id, interval) });
    }
    const heard = engine.onProcess(event);
    if (heard) await heard;
  }
  return isTold;
}

/**
 * The copy brings along the instrument and the interval; time, volume and prices are set anew.
 * Periods without quotes get no bar: after 10:05, a quote at 10:12:30 begins the 10:12 minute
 * directly.
 */
function nextBar(last: TBar, bid: number, time: CTTime): TBar {
  const bar = new TBar(last);
  bar.time = periodStart(last, time);
  bar.volume = 1;
  bar.openPrice = bar.highPrice = bar.lowPrice = bar.closePrice = bid;
  return bar;
}

/** A week begins on the day on which the server began the last one. */
function periodStart({ interval, time: lastStart }: TBar, time: CTTime): CTTime {
  if (interval === TGraphInterval.FixedGraphInterval_W1) {
    const start = new CTTime(lastStart);
    // Whole weeks are added to the last start. From the 3rd at 22:00 to the 18th at 09:00 is 14
    // days and 11 hours, so the new week begins on the 17th at 22:00.
    start.Shift(Math.floor(CTTime.GetDiff_Slow(time, lastStart) / WEEK) * WEEK);
    return start;
  }
  const minutes = time.GetHour() * 60 + time.GetMinute();
  // Counted from midnight, which fits intervals that divide a day evenly. At 13:20 a 240-minute
  // bar gives 800 - 80 = 720, so 12:00; a daily bar gives 0, midnight of the quote's own date.
  const aligned = minutes - (minutes % interval);
  const start = new CTTime(time);
  start.SetHour(Math.trunc(aligned / 60));
  start.SetMinute(aligned % 60);
  start.SetSecond(0);
  return start;
}

/** The instrument's trade state has changed. */
export async function onTr_Command64_2(engine: Engine, command: TranCmd64_2): Promise<void> {
  if (command.cmd !== NS_TsTTCmds.cmdCurTradeState) return;
  const objectId = command.param1.get() as InstrumentId;
  const tradeState = command.param2.get();
  const currency = engine.storage.currencies.get(objectId);
  // A state that is already known raises nothing, so a repeated message is told once.
  if (!currency || currency.tradeState === tradeState) return;
  currency.tradeState = tradeState;
  await engine.onProcess(appEvent(ClOperType.eQuote, { objectId }));
  await engine.onProcess(appEvent(ClOperType.eTradeState, { objectId }));
}

/** The instrument's trading terms have changed; screens see them at their next refresh. */
export function onTr_CurParam(engine: Engine, terms: TranTTCurParam): void {
  const currency = engine.storage.currencies.get(terms.curID);
  if (!currency) return;
  currency.spread = terms.spread;
  currency.minOrderDist = terms.minOrderDist;
  currency.swapBuy = terms.swapBuy;
  currency.swapSell = terms.swapSell;
}

/**
 * The chart's history is there. Before a market opens the server has no forming bar, and the newest one that it told
 * stands for it: the next quote extends that bar or begins its successor.
 */
export function formNewestBar({ storage, chart_interval }: Engine, id: InstrumentId): void {
  const [newest] = storage.graph_bars;
  // A forming bar that already exists takes precedence, and an empty history changes nothing. The
  // chart's bars are kept newest first, so the first one is the candidate.
  if (!newest?.time.valid() || storage.getCurrentBar(id, chart_interval).valid()) return;
  const bar = new TBar(newest);
  // Needed because `periodStart` reads the interval from the bar when it works out the successor.
  bar.interval = chart_interval;
  storage.setCurrentBar(bar);
}

/** Empties the chart, begins it with the forming bar and asks for what lies before that. */
export function loadChart(engine: Engine, id: InstrumentId, interval: TGraphInterval): OperId {
  // Offline, the chart keeps the bars it has, as nothing has been cleared yet.
  if (!engine.isConnected()) return NO_REQUEST;
  const { storage } = engine;
  // Bars still arriving for the previous load then belong to no request and do not mix with the
  // new chart.
  engine.registry.removeFirst(ClOperType.eGraphHistory);
  storage.clearGraphBars();
  const tmTo = new CTTime();
  const bar = storage.getCurrentBar(id, interval);
  if (bar.valid()) {
    tmTo.initFromOther(bar.time);
    // One interval before the forming bar: for five minutes and 10:05 that is 10:00, so the
    // history ends just before it. Without a forming bar the time stays unset.
    tmTo.Shift(-interval * MINUTE);
    storage.setCurrGraphBar(bar);
  }
  // The interval is not recorded here, though `onQuote` compares `chart_interval` too; the caller
  // has to set it.
  engine.chart_currency = id;
  const message = new TranGraphHistReq({
    operId: engine.getNextOperId(),
    curID: id,
    interval,
    maxCount32: engine.chart_depths,
    timeOrderASC: false,
    tmTo,
  });
  return engine.send(message, ClOperType.eGraphHistory, id, id);
}
