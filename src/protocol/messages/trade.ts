import { TOrdDuration } from "#/core/enums";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import {
  dealId,
  double,
  flag,
  float,
  initially,
  instrumentId,
  message,
  operId,
  orderId,
  u8,
  u32,
  when,
} from "../fields";
import { trt } from "../types";

/** Left out, these go on the wire as missing: a stop loss of 0 would be a price. */
const optionalPrice = initially(float, () => _TRATE_NULL_);
const optionalDistance = initially(u32, () => _LONG_NULL_);

/** `TOrdDuration`. */
const duration = initially(u8, () => TOrdDuration.odGTC);

/** A deal at the market. */
export class TranTTDeal extends message(trt.trtTTDeal3, {
  operId,
  curId: instrumentId,
  vol1ABS: double,
  /** What the user saw: the ask for a buy, the bid for a sell. */
  priceABS: float,
  buy: flag,
  lock: flag,
  slOrderPrice: optionalPrice,
  tpOrderPrice: optionalPrice,
  byAnyPrice: flag,
  /** Points; 0 sets no limit. */
  maxDeviation: u32,
  trlStopDist: optionalDistance,
  byFixedPrice: flag,
}) {}

/** Closes all that is open in an instrument. */
export class TranCloseSumPos extends message(trt.trtCloseSumPos, {
  operId,
  curId: instrumentId,
  bidABS: float,
  askABS: float,
  byAnyPrice: initially(flag, () => true),
  maxDeviation: u32,
}) {}

export class TranClosePos extends message(trt.trtClosePos, {
  operId,
  dealId,
  curId: instrumentId,
  bidABS: float,
  askABS: float,
  byAnyPrice: flag,
  maxDeviation: u32,
}) {}

/** Closes two opposite positions against each other. */
export class TranUnlockPos extends message(trt.trtUnlockPos, {
  operId,
  dealId1: dealId,
  dealId2: dealId,
  curId: instrumentId,
}) {}

export class TranOrderPend extends message(trt.trtOrderPend4, {
  operId,
  curId: instrumentId,
  duration,
  priceABS: float,
  vol1ABS: double,
  buy: flag,
  limit: flag,
  lock: flag,
  slOrderPrice: optionalPrice,
  tpOrderPrice: optionalPrice,
  trlStopDist: optionalDistance,
}) {}

/** Two pending orders; the execution of one cancels the other. */
export class TranOrderOCO extends message(trt.trtOrderOCO2, {
  operId,
  curId: instrumentId,
  duration,
  priceABS_1: float,
  vol1ABS_1: double,
  buy_1: flag,
  limit_1: flag,
  lock_1: flag,
  priceABS_2: float,
  vol1ABS_2: double,
  buy_2: flag,
  limit_2: flag,
  lock_2: flag,
}) {}

/** Which orders an activation places. */
export enum TActOrders {
  first = 1,
  second = 2,
}

/** A price that places one or two orders when it is reached. */
export class TranOrderAct extends message(trt.trtOrderAct2, {
  operId,
  curId: instrumentId,
  duration,
  oco: flag,
  priceABS: float,
  limit: flag,
  buy: flag,
  /** `TActOrders`. */
  optMask: u8,
  priceABS_1: when("optMask", TActOrders.first, float),
  vol1ABS_1: when("optMask", TActOrders.first, double),
  buy_1: when("optMask", TActOrders.first, flag),
  lock_1: when("optMask", TActOrders.first, flag),
  priceABS_2: when("optMask", TActOrders.second, float),
  vol1ABS_2: when("optMask", TActOrders.second, double),
  buy_2: when("optMask", TActOrders.second, flag),
  lock_2: when("optMask", TActOrders.second, flag),
}) {
  SetSecOrd(first: boolean, price: number, volume: number, buy: boolean, lock: boolean): void {
    if (first) {
      Object.assign(this, { priceABS_1: price, vol1ABS_1: volume, buy_1: buy, lock_1: lock });
      this.optMask |= TActOrders.first;
    } else {
      Object.assign(this, { priceABS_2: price, vol1ABS_2: volume, buy_2: buy, lock_2: lock });
      this.optMask |= TActOrders.second;
    }
  }
}

/** Sets the stop loss, take profit and trailing stop of a position; what is missing is taken away. */
export class TranSetPosOrders extends message(trt.trtSetPosOrders2, {
  operId,
  dealId,
  curId: instrumentId,
  slOrderPriceABS: optionalPrice,
  tpOrderPriceABS: optionalPrice,
  trlStopDist: optionalDistance,
}) {}

export class TranTTOrderDel extends message(trt.trtTTOrderDel, { operId, orderId, curId: instrumentId }) {}
