import { type DealId, type DealKey, type InstrumentId, Int64, type OrderKey } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_, _TVOLUME_NULL_, rateIs_NL, volumeIs_NL } from "#/core/nulls";
import { roundD } from "#/core/numbers";
import { CTTime } from "#/core/time";
import type { TranOrderRes } from "#/protocol/messages/orderResult";
import type { TrRec_CurrentOP2, TrRec_OrdHist4 } from "#/protocol/messages/records";

/** The price at which a volume changed hands; without both amounts there is none. `points` is 10 to the price's decimals. */
export function dealRate(vol1: number, vol2: number, points: number): number {
  return vol1 === 0 || volumeIs_NL(vol1) || volumeIs_NL(vol2) ? _TRATE_NULL_ : roundD(-vol2 / vol1, points);
}

/** An open position. Its instrument holds it and computes its open price and its profit. */
export class TPosition {
  openTime = new CTTime();
  idCurrency = _LONG_NULL_ as InstrumentId;
  /** Positive for a buy, negative for a sell. */
  vol1 = _TVOLUME_NULL_;
  /** The counter amount, of the opposite sign. */
  vol2 = _TVOLUME_NULL_;
  idOrder_StopLoss = new Int64<OrderKey>();
  idOrder_TakeProfit = new Int64<OrderKey>();
  lastSwap = _LONG_NULL_;
  /** The deal that opened it. */
  idDeal = new Int64<DealKey>();
  openRate = _TRATE_NULL_;
  /** In the instrument's second currency. */
  profitLoss2 = _TVOLUME_NULL_;
  profitLossPips = _LONG_NULL_;

  constructor(other?: TPosition) {
    if (other) this.copy(other);
  }

  valid(): boolean {
    return this.idDeal.valid();
  }

  copy(other: TPosition): void {
    this.openTime.initFromOther(other.openTime);
    this.idCurrency = other.idCurrency;
    this.vol1 = other.vol1;
    this.vol2 = other.vol2;
    this.idOrder_StopLoss.copy(other.idOrder_StopLoss);
    this.idOrder_TakeProfit.copy(other.idOrder_TakeProfit);
    this.lastSwap = other.lastSwap;
    this.idDeal.copy(other.idDeal);
    this.openRate = other.openRate;
    this.profitLoss2 = other.profitLoss2;
    this.profitLossPips = other.profitLossPips;
  }

  set(record: TrRec_CurrentOP2): void {
    this.idCurrency = record.currency;
    this.vol1 = record.vol1;
    this.vol2 = record.vol2;
    this.idOrder_StopLoss.copy(record.idOrder_StopLoss);
    this.idOrder_TakeProfit.copy(record.idOrder_TakeProfit);
    this.lastSwap = record.lastSwap;
    this.openTime.initFromOther(record.ttmOpenTime);
    this.idDeal.copy(record.idDeal);
  }

  /**
   * The profit at these prices. Without the price that would close the position its figures stay and the result
   * is false: nothing may be derived from a price that nobody quoted.
   */
  setProfit(bid: number, ask: number, points: number): boolean {
    const buy = this.vol1 > 0;
    const price = buy ? bid : ask;
    if (rateIs_NL(price) || rateIs_NL(this.openRate)) return false;
    const change = price - this.openRate;
    this.profitLoss2 = roundD(this.vol1 * roundD(change, points), 100);
    this.profitLossPips = roundD((buy ? change : -change) * points, 1);
    return true;
  }
}

/** A working order: a pending one, a leg of a group, or the stop loss or take profit of a position. */
export class TOrder {
  idOrder = new Int64<OrderKey>();
  idCurrency = _LONG_NULL_ as InstrumentId;
  priceABS = _TRATE_NULL_;
  /** Carries a sign when the order came with a new position. */
  vol1ABS = _TVOLUME_NULL_;
  buy = false;
  /** A stop order; otherwise a limit order. */
  stop = false;
  active = false;
  /** A `TOrdType`. */
  type = 0;
  /** A `TOrdSubtype`. */
  subType = 0;
  /** A `TOrdState`. */
  state = 0;
  /** A `TOrdDuration`. */
  duration = 0;
  tmSet = new CTTime();
  lock = false;
  idBroker = _LONG_NULL_;
  optMask = 0;
  pszLogin = "";
  idRefOrder1 = new Int64<OrderKey>();
  idRefOrder2 = new Int64<OrderKey>();
  tmAct = new CTTime();
  tmClose = new CTTime();
  idDeal = new Int64<DealKey>();
  /** The position that a stop loss or take profit belongs to. */
  boundDealId: DealId = new Int64<DealKey>();
  /** Points between price and trailing stop; the null marker for an order without one. */
  tsDistance = _LONG_NULL_;
  /** The trailing stop follows the price; says nothing without a distance. */
  tsActive = false;

  constructor(other?: TOrder) {
    if (other) this.copy(other);
  }

  empty(): void {
    this.copy(new TOrder());
  }

  valid(): boolean {
    return this.idOrder.valid();
  }

  copy(other: TOrder): void {
    this.idOrder.copy(other.idOrder);
    this.idCurrency = other.idCurrency;
    this.priceABS = other.priceABS;
    this.vol1ABS = other.vol1ABS;
    this.buy = other.buy;
    this.stop = other.stop;
    this.active = other.active;
    this.type = other.type;
    this.subType = other.subType;
    this.state = other.state;
    this.duration = other.duration;
    this.tmSet.initFromOther(other.tmSet);
    this.lock = other.lock;
    this.idBroker = other.idBroker;
    this.optMask = other.optMask;
    this.pszLogin = other.pszLogin;
    this.idRefOrder1.copy(other.idRefOrder1);
    this.idRefOrder2.copy(other.idRefOrder2);
    this.tmAct.initFromOther(other.tmAct);
    this.tmClose.initFromOther(other.tmClose);
    this.idDeal.copy(other.idDeal);
    this.boundDealId.copy(other.boundDealId);
    this.tsDistance = other.tsDistance;
    this.tsActive = other.tsActive;
  }

  set(source: TrRec_OrdHist4 | TranOrderRes.TOrder): void {
    if ("CurId" in source) this.setByOrdHist(source);
    else this.setByOrderRes(source);
  }

  /** Instrument, kind, duration and login stand in the head of the result, not in its order blocks. */
  setByOrderRes(block: TranOrderRes.TOrder): void {
    this.idOrder.copy(block.Id);
    this.priceABS = block.PriceABS;
    this.vol1ABS = block.Vol1ABS;
    this.buy = block.Buy;
    this.stop = !block.Limit;
    this.active = block.Active;
    this.subType = block.SubType;
    this.state = block.State;
    this.lock = block.Lock;
    this.boundDealId.copy(block.BoundDealId);
    this.idBroker = block.IdBroker;
    this.optMask = block.optMask;
    this.tmSet.initFromOther(block.ttmSet);
    this.tmAct.initFromOther(block.ttmAct);
    this.tmClose.initFromOther(block.ttmClose);
    this.idDeal.copy(block.IdDeal);
    this.idRefOrder1.copy(block.Id1);
    this.idRefOrder2.copy(block.Id2);
    this.tsDistance = block.TrlStopDist;
    this.tsActive = block.IsTrlStopActive;
  }

  setByOrdHist(record: TrRec_OrdHist4): void {
    this.idOrder.copy(record.Id);
    this.idCurrency = record.CurId;
    this.priceABS = record.PriceABS;
    this.vol1ABS = record.Vol1ABS;
    this.buy = record.Buy;
    this.stop = record.Stop;
    this.active = record.Active;
    this.type = record.Type;
    this.subType = record.SubType;
    this.state = record.State;
    this.duration = record.Duration;
    this.tmSet.initFromOther(record.timeSet);
    this.lock = record.Lock;
    this.idBroker = record.IdBroker;
    this.optMask = 0;
    this.idRefOrder1.copy(record.LinkedOrderId1);
    this.idRefOrder2.copy(record.LinkedOrderId2);
    this.tmAct.initFromOther(record.timeAct);
    this.tmClose.initFromOther(record.timeClose);
    this.idDeal.copy(record.IdDeal);
    this.boundDealId.copy(record.BoundDealId);
    this.tsDistance = record.TrlStopDist;
    this.tsActive = record.IsTrlStopActive;
    this.pszLogin = record.Login;
  }
}
