import {
  DIG_PRICE,
  ePreUnSubscribe,
  eSubscribed,
  eUnSubscribed,
  isPriceChanged,
  QM,
  TInstrumentTradeState,
} from "#/core/enums";
import { normalizeLaverage } from "#/core/format";
import type { DealKey, InstrumentId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_, _TVOLUME_NULL_, intIs_NL, rateIs_NL } from "#/core/nulls";
import { pow10i } from "#/core/numbers";
import { CTTime } from "#/core/time";
import type {
  TranTTQuote,
  TranTTSubscrInit,
  TrRec_CurDict2,
  TrRec_CurDict3,
  TrRec_CurrentOP2,
} from "#/protocol/messages/records";
import { readLine, writeLine } from "./cache";
import { dealRate, TPosition } from "./positions";

/** What the cache keeps of an instrument, in the order of its line. */
const CACHED = [
  "id",
  "idValuta1",
  "idValuta2",
  "decDigCount",
  "bigDigCount",
  "smallDigCount",
  "leverage",
  "minDealVolume",
  "maxDealVolume",
  "attributes",
  "lotSizeTypical",
  "name",
  "fullname",
  "descr",
  "descrURL",
  "subscrState",
] as const;

/** More than any price has. */
const MOST_DECIMALS = 15;

/** The server's time now, kept so that a quote makes no garbage. */
const serverNow = new CTTime();

/** A tradable instrument with its live quote, its trading terms and its open positions. */
export class TCurrency {
  id = 0 as InstrumentId;
  idValuta1 = _LONG_NULL_;
  /** Profits of positions are in this currency. */
  idValuta2 = _LONG_NULL_;
  /** Also of an instrument that the dictionary does not hold: its prices must be readable. */
  decDigCount = DIG_PRICE;
  bigDigCount = 0;
  smallDigCount = 0;
  leverage = 0;
  minDealVolume = 0;
  maxDealVolume = 0;
  /** `TInstrumentFlags`. */
  attributes = 0;
  lotSizeTypical = 0;
  name = "";
  fullname = "";
  descr = "";
  descrURL = "";
  subscrState: number = eUnSubscribed;
  /** `TInstrumentTradeState`. */
  tradeState = 0;
  bid = _TRATE_NULL_;
  ask = _TRATE_NULL_;
  /** The server's time of the last quote. */
  tm = new CTTime();
  todayHigh = _TRATE_NULL_;
  todayLow = _TRATE_NULL_;
  /** The device's clock in milliseconds when bid or ask last changed. */
  bidAskTime = 0;
  /** `QM` marks of the last change. */
  quoteState: number = QM.EMPTY;
  inTrade = false;
  vol1Total = _TVOLUME_NULL_;
  vol1TotalBuy = _TVOLUME_NULL_;
  vol1TotalSell = _TVOLUME_NULL_;
  vol2Total = _TVOLUME_NULL_;
  vol2TotalBuy = _TVOLUME_NULL_;
  vol2TotalSell = _TVOLUME_NULL_;
  averageTotalPositionRate = _TRATE_NULL_;
  /** In the account's balance currency; only the server can tell it. */
  profitLossBalTotal = _TVOLUME_NULL_;
  profitLoss2Total = _TVOLUME_NULL_;
  spread = 0;
  minOrderDist = 0;
  swapBuy = 0;
  swapSell = 0;
  positions = new Map<DealKey, TPosition>();

  /** The server's day changed since the last quote: the next one opens the new day's high and low. */
  dayEnded = false;

  valid(): boolean {
    return this.id > 0 && !intIs_NL(this.id);
  }

  isSubscribed(): boolean {
    return this.subscrState === eSubscribed;
  }

  /** Quotes go on until the server has confirmed their end. */
  hasQuotes(): boolean {
    return this.isSubscribed() || this.subscrState === ePreUnSubscribe;
  }

  /** One point of the price is 1 / `points`. */
  get points(): number {
    return pow10i(this.decDigCount);
  }

  set(source: TrRec_CurDict3 | TrRec_CurDict2 | TranTTSubscrInit): void;
  set(source: TranTTQuote, timeOffset: number, tradeTime: CTTime): CTTime;
  set(
    source: TrRec_CurDict3 | TrRec_CurDict2 | TranTTSubscrInit | TranTTQuote,
    timeOffset = 0,
    tradeTime = new CTTime(),
  ): CTTime | undefined {
    if ("Leverage_f" in source) this.setByCurDict3(source);
    else if ("Leverage" in source) this.setByCurDict(source);
    else if ("TradesState" in source) this.setByTranTTSubscrInit(source);
    else return this.setByTranTTQuote(source, timeOffset, tradeTime);
  }

  setByCurDict(record: TrRec_CurDict2): void {
    setByDictionary(this, record, record.Leverage);
  }

  setByCurDict3(record: TrRec_CurDict3): void {
    setByDictionary(this, record, record.Leverage_f);
  }

  setByTranTTSubscrInit(answer: TranTTSubscrInit): void {
    this.id = answer.CurID;
    this.quoteState = QM.EMPTY;
    this.bid = answer.Bid;
    this.ask = answer.Ask;
    this.bidAskTime = CTTime.NowMS();
    this.todayHigh = this.todayLow = answer.Bid;
    this.dayEnded = false;
    this.tm.initFromOther(answer.tmQuote);
    this.tradeState = answer.TradesState;
    this.inTrade = (answer.TradesState & TInstrumentTradeState.itsNoTrades) === 0;
    setProfits(this);
    this.spread = answer.Spread;
    this.minOrderDist = answer.MinOrderDist;
    this.swapBuy = answer.SwapBuy;
    this.swapSell = answer.SwapSell;
  }

  /** Returns `tradeTime`, moved to the server's present time when a new day has begun. */
  setByTranTTQuote(quote: TranTTQuote, timeOffset: number, tradeTime: CTTime): CTTime {
    const { Bid: bid, Ask: ask } = quote;
    let marks: number = QM.EMPTY;
    this.id = quote.CurID;

    if (bid > this.bid) marks = QM.BID_UP;
    else if (bid < this.bid) marks = QM.BID_DN;
    if (marks !== QM.EMPTY) {
      this.bid = bid;
      if (!rateIs_NL(bid)) marks |= widenDay(this, bid);
    }

    if (ask > this.ask) {
      marks |= QM.ASK_UP;
      this.ask = ask;
    } else if (ask < this.ask) {
      marks |= QM.ASK_DN;
      this.ask = ask;
    }
    if (isPriceChanged(marks)) this.bidAskTime = CTTime.NowMS();

    if (quote.tmQuote.get() !== this.tm.get()) {
      this.tm.put(quote.tmQuote.get());
      marks |= QM.TIME;
    }

    serverNow.GetCurTTime(timeOffset);
    const newDay = serverNow.GetMDay() !== tradeTime.GetMDay();
    if (newDay) tradeTime.put(serverNow.get());
    if (newDay || this.dayEnded) {
      this.dayEnded = false;
      this.todayHigh = this.todayLow = bid;
      marks |= QM.HIGH_UP | QM.LOW_UP;
    }

    this.quoteState = marks;
    return tradeTime;
  }

  addPosition(source: TrRec_CurrentOP2 | TPosition): void {
    if (source instanceof TPosition) this.addPositionCp(source);
    else this.addPositionTr(source);
  }

  /** True when the position is new. */
  addPositionTr(record: TrRec_CurrentOP2): boolean {
    const key = record.idDeal.get();
    const held = this.positions.get(key);
    const position = held ?? new TPosition();
    position.set(record);
    priceIn(this, position);
    if (!held) this.positions.set(key, position);
    return !held;
  }

  /** True when the position is new; then it is kept itself, otherwise copied into the one held. */
  addPositionCp(position: TPosition): boolean {
    const key = position.idDeal.get();
    const held = this.positions.get(key);
    priceIn(this, position);
    if (held && held !== position) held.copy(position);
    else if (!held) this.positions.set(key, position);
    return !held;
  }

  getPosition(deal: DealKey): TPosition {
    return this.positions.get(deal) ?? new TPosition();
  }

  deletePosition(deal: DealKey): boolean {
    return this.positions.delete(deal);
  }

  clearPositions(): void {
    this.positions.clear();
  }

  getPositionSize(): number {
    return this.positions.size;
  }

  save(): string {
    return writeLine(this, CACHED);
  }

  /** False when the line is no instrument. */
  load(line: string): boolean {
    return readLine(this, CACHED, line) && this.decDigCount <= MOST_DECIMALS;
  }
}

function setByDictionary(
  currency: TCurrency,
  record: TrRec_CurDict2 | TrRec_CurDict3,
  leverage: number,
): void {
  currency.id = record.IdCurrency;
  currency.quoteState = QM.EMPTY;
  currency.idValuta1 = record.IdValuta1;
  currency.idValuta2 = record.IdValuta2;
  currency.decDigCount = record.DecDigCount_ > MOST_DECIMALS ? 0 : record.DecDigCount_;
  currency.bigDigCount = record.BigDigCount;
  currency.smallDigCount = record.SmallDigCount;
  currency.leverage = normalizeLaverage(leverage);
  currency.minDealVolume = record.MinDealVolume;
  currency.maxDealVolume = record.MaxDealVolume;
  currency.attributes = record.Attributes;
  currency.lotSizeTypical = record.LotSizeTypical;
  currency.name = record.Name;
  currency.fullname = record.FullName;
  currency.descr = record.Descr;
  currency.descrURL = record.DescrURL;
}

/** The day's first price is its high and its low. */
function widenDay(currency: TCurrency, bid: number): number {
  let marks = QM.EMPTY;
  if (bid > currency.todayHigh || rateIs_NL(currency.todayHigh)) {
    currency.todayHigh = bid;
    marks |= QM.HIGH_UP;
  }
  if (bid < currency.todayLow) {
    currency.todayLow = bid;
    marks |= QM.LOW_UP;
  }
  return marks;
}

function setProfits(currency: TCurrency): void {
  const { points } = currency;
  for (const position of currency.positions.values()) position.setProfit(currency.bid, currency.ask, points);
}

function priceIn(currency: TCurrency, position: TPosition): void {
  const { points } = currency;
  position.idCurrency = currency.id;
  position.openRate = dealRate(position.vol1, position.vol2, points);
  position.setProfit(currency.bid, currency.ask, points);
}
