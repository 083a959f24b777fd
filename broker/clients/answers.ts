import { isTradeStarted, TInstrumentCommissionType, TTDFInstrumentFlags_type, TWeekDay } from "#/core/enums";
import type { OperId } from "#/core/ids";
import { _LONG_NULL_, _TVOLUME_NULL_ } from "#/core/nulls";
import {
  TDividend,
  TGraphBarInit,
  TranTTAccSettings,
  TranTTInstrInfo,
  TranTTSubscrInit,
  TSes,
} from "#/protocol/messages";
import type { Account } from "../accounts/accounts";
import { serverSeconds, toTime } from "../market/clock";
import { type Instrument, pointOf } from "../market/instruments";
import type { Quoted } from "../market/market";
import { DAY } from "../market/path";
import { STOP_OUT_LEVEL } from "../trading/triggers";

/** An instrument as it stands, for a client that begins to follow it. */
export function subscriptionAnswer(quoted: Quoted, OperId: OperId): TranTTSubscrInit {
  const { instrument, bid, ask, spread } = quoted;
  const today = quoted.today();
  const distance = spread * pointOf(instrument);
  const isOpen = isTradeStarted(quoted.state);
  return new TranTTSubscrInit({
    OperId,
    CurID: instrument.id,
    Bid: bid,
    Ask: ask,
    tmQuote: toTime(quoted.second),
    TradesState: quoted.state,
    Spread: spread,
    MinOrderDist: instrument.minDistance,
    TodayOpen_Bid: today.open,
    TodayHigh_Bid: today.high,
    TodayLow_Bid: today.low,
    YesterdayClose_Bid: today.yesterday,
    SwapBuy: instrument.swapBuy,
    SwapSell: instrument.swapSell,
    llGraphBars: quoted.bars.current().map(
      ({ time, open, high, low, close, volume }) =>
        new TGraphBarInit({
          // No bar forms while the market is closed.
          Tm: toTime(isOpen ? time : undefined),
          OpenBid: open,
          HighBid: high,
          LowBid: low,
          CloseBid: close,
          OpenAsk: open + distance,
          HighAsk: high + distance,
          LowAsk: low + distance,
          CloseAsk: close + distance,
          Volume: volume,
        }),
    ),
  });
}

const { wdMon, wdWed, wdFri, wdSun } = TWeekDay;

/** Shares trade in two sessions a day, crypto always, the rest on working days. */
function sessionsOf(kind: Instrument["kind"]): TSes[] {
  const last = kind === "crypto" ? wdSun : wdFri;
  const days = Array.from({ length: last - wdMon + 1 }, (_, i) => wdMon + i);
  if (kind !== "share") return days.map((wd) => new TSes({ wd, h2: 23, m2: 59 }));
  return days.flatMap((wd) => [new TSes({ wd, h1: 10, h2: 13 }), new TSes({ wd, h1: 14, h2: 18, m2: 30 })]);
}

const noDividend = () => new TDividend({ amount: _TVOLUME_NULL_ });

export function specification(quoted: Quoted): TranTTInstrInfo {
  const { instrument } = quoted;
  const { base, quote, lot } = instrument;
  const isShare = instrument.kind === "share";
  const today = serverSeconds() - (serverSeconds() % DAY);
  const dividend = (days: number, amount: number) =>
    new TDividend({ amount, id_val: quote.id, dttm: toTime(today + days * DAY) });
  return new TranTTInstrInfo({
    idCurrency: instrument.id,
    tradesState: quoted.state,
    spread: quoted.spread,
    spreadMin: instrument.floatingSpread ? instrument.spread : _LONG_NULL_,
    minOrderDist: instrument.minDistance,
    attributes2: instrument.floatingSpread ? TTDFInstrumentFlags_type.itdfFloatingSpread : 0,
    swapLong: instrument.swapBuy,
    swapShort: instrument.swapSell,
    swapBaseVol: lot,
    swapTripleDay: wdWed,
    commissType: isShare ? TInstrumentCommissionType.icmtPercentPerDeal : TInstrumentCommissionType.icmt_NULL,
    commissParam1: isShare ? 0.1 : _TVOLUME_NULL_,
    commissParam2: isShare ? 0.1 : _TVOLUME_NULL_,
    commissParam3: _TVOLUME_NULL_,
    commissParam4: _TVOLUME_NULL_,
    divNext: isShare ? dividend(30, 0.42) : noDividend(),
    divLast: isShare ? [dividend(-60, 0.4), dividend(-150, 0.38), noDividend()] : [1, 2, 3].map(noDividend),
    contractSize: `${lot} ${base.code}`,
    asset1FullName: base.name,
    asset2FullName: quote.name,
    sessions: sessionsOf(instrument.kind),
  });
}

const MARGIN_CALL_PERCENT = 50;

export function accountSettings(account: Account, operId: OperId): TranTTAccSettings {
  const { owner } = account;
  return new TranTTAccSettings({
    operId,
    account: account.id,
    leverage: account.leverage,
    marginCall: MARGIN_CALL_PERCENT,
    shortMargin: STOP_OUT_LEVEL * 100,
    minDealVol: 0.01,
    maxDealVol: 10_000_000,
    tmOpen: toTime(account.opened),
    demo: !account.real,
    gender: account.type << 2,
    idValBal: account.currency,
    strTitle: owner.title,
    strFirstName: owner.firstName,
    strLastName: owner.lastName,
    strCountry: owner.country,
    strPostaddress: owner.address,
    strCity: owner.city,
    strState: owner.state,
    strPostIndex: owner.postIndex,
    strPhones: owner.phones,
    strEmail: owner.email,
  });
}
