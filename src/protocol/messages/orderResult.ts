import { _LONG_NULL_ } from "#/core/nulls";
import {
  dealId,
  double,
  flag,
  float,
  group,
  initially,
  instrumentId,
  message,
  nested,
  operId,
  orderId,
  str,
  time32,
  u8,
  u32,
  ver32,
  when,
} from "../fields";
import { trt } from "../types";

/** What happened to a group of orders. */
export enum TOperType {
  optSetOrder,
  optChangeOrder,
  optExecOrder,
  optCancelOrder,
  optDeleteOrder_ByUser,
  optDeleteOrder_ByMargin,
  optDeleteOrder_ByVol,
  optDeleteOrder_ByTimeout,
}

/** What happened to one order of the group. */
export enum TSimpleOrderOperType {
  sotAddOrder,
  sotExecOrder,
  sotDeleteOrder,
  sotChangeOrder,
  sotActivateOrder,
  sotChangeOrder_Internal,
}

export enum TOrdNum {
  OrdNum0 = 1,
  OrdNum1 = 2,
  OrdNum2 = 4,
}

/** The optional fields of an order. */
export enum TOrdFlds {
  ofId1 = 1,
  ofId2 = 2,
  ofTtmSet = 4,
  ofTtmAct = 8,
  ofTtmClose = 16,
  ofIdDeal = 32,
  ofTrlStop = 64,
}

class Order extends group({
  /** `TSimpleOrderOperType`. */
  SimpleOperType: u32,
  Id: orderId,
  PriceABS: float,
  Vol1ABS: double,
  Buy: flag,
  /** A limit order; otherwise a stop order. */
  Limit: flag,
  Active: flag,
  SubType: u8,
  State: u8,
  Lock: flag,
  /** The position whose stop loss or take profit this is. */
  BoundDealId: dealId,
  IdBroker: u32,
  /** `TOrdFlds`. */
  optMask: u8,
  Id1: when("optMask", TOrdFlds.ofId1, orderId),
  Id2: when("optMask", TOrdFlds.ofId2, orderId),
  ttmSet: when("optMask", TOrdFlds.ofTtmSet, time32),
  ttmAct: when("optMask", TOrdFlds.ofTtmAct, time32),
  ttmClose: when("optMask", TOrdFlds.ofTtmClose, time32),
  IdDeal: when("optMask", TOrdFlds.ofIdDeal, dealId),
  TrlStopDist: when(
    "optMask",
    TOrdFlds.ofTrlStop,
    initially(u32, () => _LONG_NULL_),
  ),
  IsTrlStopActive: when("optMask", TOrdFlds.ofTrlStop, flag),
}) {
  valid(): boolean {
    return this.Id.valid();
  }
}

/** What became of up to three orders that belong together, whether the client asked for it or not. */
export class TranOrderRes extends message(trt.trtOrderRes4, {
  /** `TOperType`. */
  operType: u32,
  operId,
  curId: instrumentId,
  type: u8,
  duration: u8,
  dvOrders: ver32,
  /** `TOrdNum`. */
  ordersMask: u8,
  strLogin: str,
  order0: when("ordersMask", TOrdNum.OrdNum0, nested(Order)),
  order1: when("ordersMask", TOrdNum.OrdNum1, nested(Order)),
  order2: when("ordersMask", TOrdNum.OrdNum2, nested(Order)),
}) {
  static readonly TOrder = Order;

  getOrder(mask: number): TranOrderRes.TOrder {
    if (mask & TOrdNum.OrdNum0) return this.order0;
    if (mask & TOrdNum.OrdNum1) return this.order1;
    if (mask & TOrdNum.OrdNum2) return this.order2;
    return new Order();
  }
}

export namespace TranOrderRes {
  export type TOrder = Order;
}
