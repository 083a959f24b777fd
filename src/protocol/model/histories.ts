import { type DealKey, type InstrumentId, Int64, type OrderKey } from "#/core/ids";
import { _INT64_NULL_, _LONG_NULL_, _TRATE_NULL_, _TVOLUME_NULL_, intIs_NL, longIs_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { TrRec_OrdHist4, TrRec_TTAccHist4 } from "#/protocol/messages/records";

/** A row of the account history: a deal or a balance operation. */
export class TAccHistory {
  idDeal = new Int64<DealKey>();
  dttm = new CTTime();
  /** An id of the account-history types. */
  type = 0;
  /** The null marker when the operation concerns no instrument. */
  idCurrency = _LONG_NULL_ as InstrumentId;
  idValuta = _LONG_NULL_;
  /** The signed volume of a deal, or the amount of a balance operation. */
  volume1 = _TVOLUME_NULL_;
  volume2 = _TVOLUME_NULL_;
  bybroker = false;
  lock = false;
  idOrder = new Int64<OrderKey>();
  reference = "";
  login = "";
  descr = "";

  /** `index` counts the rows of the latest request from 1. */
  constructor(public index = _LONG_NULL_) {}

  valid(): boolean {
    return !intIs_NL(this.index);
  }

  set(record: TrRec_TTAccHist4): void {
    this.idDeal.copy(record.iddeal);
    this.dttm.initFromOther(record.dttm);
    this.type = record.type;
    this.idCurrency = record.idcurrency;
    this.idValuta = record.idvaluta;
    this.volume1 = record.volume1;
    this.volume2 = record.volume2;
    this.bybroker = record.idbroker > 0 && !intIs_NL(record.idbroker);
    this.lock = record.lock;
    this.idOrder.copy(record.idorder);
    this.reference = record.reference;
    this.login = record.login;
    this.descr = record.descr;
  }
}

/** A row of the order history. */
export class TOrdHistory {
  idOrder = new Int64<OrderKey>();
  idCurrency = _LONG_NULL_ as InstrumentId;
  priceABS = _TRATE_NULL_;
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
  timeSet = new CTTime();
  lock = false;
  linkedOrderId1 = new Int64<OrderKey>();
  linkedOrderId2 = new Int64<OrderKey>();
  timeAct = new CTTime();
  timeClose = new CTTime();
  idDeal = new Int64<DealKey>();
  /** The position that a stop loss or take profit belonged to. */
  boundDealId = new Int64<DealKey>();
  /** Points; the null marker without a trailing stop. */
  trlStopDist = 0;
  isTrlStopActive = false;
  idBroker = _LONG_NULL_;
  login = "";

  /** `index` counts the rows of the latest request from 1. */
  constructor(public index = _INT64_NULL_) {}

  valid(): boolean {
    return !longIs_NL(this.index);
  }

  set(record: TrRec_OrdHist4): void {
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
    this.timeSet.initFromOther(record.timeSet);
    this.lock = record.Lock;
    this.linkedOrderId1.copy(record.LinkedOrderId1);
    this.linkedOrderId2.copy(record.LinkedOrderId2);
    this.timeAct.initFromOther(record.timeAct);
    this.timeClose.initFromOther(record.timeClose);
    this.idDeal.copy(record.IdDeal);
    this.boundDealId.copy(record.BoundDealId);
    this.trlStopDist = record.TrlStopDist;
    this.isTrlStopActive = record.IsTrlStopActive;
    this.idBroker = record.IdBroker;
    this.login = record.Login;
  }
}
