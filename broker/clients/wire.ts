/*
 * Turns positions, orders and account entries into the records and messages of the protocol. The
 * functions build new objects from what they are given; nothing is sent or stored here. They share
 * the way in which ids are split into 64-bit values, and most of them write a null constant where
 * the broker's own data has undefined. What is optional in the result of an order is marked in a
 * bit mask as well.
 */
import { type InstrumentId, Int64, type OrderKey } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import {
  type TOperType,
  TOrdFlds,
  TranOrderRes,
  TrRec_CurrentOP2,
  TrRec_OpenPosition_SL_TP5,
  TrRec_OpenPosition_SL5,
  TrRec_OpenPosition_TP5,
  TrRec_OpenPosition5,
  TrRec_OrdHist4,
  TrRec_TTAccHist4,
  type TSimpleOrderOperType,
} from "#/protocol/messages";
import type { Account, Entry, Order, Position } from "../accounts/accounts";
import { toTime } from "../market/clock";

/** The broker's own data in the form in which it is sent. */

const TWO_32 = 4294967296;

/**
 * Splits the id into its low and high 32 bits: 4294967301 becomes 5 and 1. Division is used
 * because the bit operators of JavaScript cut numbers to 32 bits. This holds for whole ids from 0
 * up to the largest safe integer. Undefined gives the default Int64.
 */
export const toId = <Key extends number>(id?: Key): Int64<Key> =>
  id === undefined ? new Int64() : new Int64(id % TWO_32, Math.floor(id / TWO_32));

const signed = (buy: boolean, volume: number): number => (buy ? volume : -volume);

/** The two volumes of a deal: what is bought counts positive, what is given for it negative. */
export function volumesOf(deal: { buy: boolean; volume: number; price: number }) {
  const vol1 = signed(deal.buy, deal.volume);
  // Buying 100,000 at 1.25 gives 100,000 and -125,000; selling gives -100,000 and 125,000. The
  // product is not rounded here.
  return { vol1, vol2: -vol1 * deal.price };
}

/**
 * No side or price is set by name: the sign of the first volume tells the side, and the two
 * volumes together give the price.
 */
export const positionRecord = (position: Position): TrRec_CurrentOP2 =>
  new TrRec_CurrentOP2({
    ...volumesOf(position),
    currency: position.instrument,
    idOrder_StopLoss: toId(position.stopLoss),
    idOrder_TakeProfit: toId(position.takeProfit),
    lastSwap: position.swap,
    ttmOpenTime: toTime(position.opened),
    idDeal: toId(position.deal),
  });

/**
 * `Stop` is the opposite of `limit`, while the block in `orderBlock` takes `limit` as it is. A
 * missing price or trailing distance becomes the null constant of its type; a value of 0 stays 0.
 */
export const orderRecord = (order: Order, login: string): TrRec_OrdHist4 =>
  new TrRec_OrdHist4({
    Id: toId(order.id),
    CurId: order.instrument,
    PriceABS: order.price ?? _TRATE_NULL_,
    Vol1ABS: order.volume,
    Buy: order.buy,
    Stop: !order.limit,
    Active: order.active,
    Type: order.type,
    SubType: order.subType,
    State: order.state,
    Duration: order.duration,
    timeSet: toTime(order.set),
    Lock: order.lock,
    LinkedOrderId1: toId(order.link1),
    LinkedOrderId2: toId(order.link2),
    timeAct: toTime(order.activated),
    timeClose: toTime(order.closed),
    IdDeal: toId(order.deal),
    BoundDealId: toId(order.position),
    TrlStopDist: order.trailing ?? _LONG_NULL_,
    IsTrlStopActive: order.trails,
    IdBroker: _LONG_NULL_,
    Login: login,
  });

/**
 * The volumes are taken over with the signs they have in the entry, without `volumesOf`. An entry
 * need not have an instrument or a currency, and then carries the null constant.
 */
export const entryRecord = (entry: Entry, login: string): TrRec_TTAccHist4 =>
  new TrRec_TTAccHist4({
    iddeal: toId(entry.id),
    dttm: toTime(entry.time),
    type: entry.type,
    idcurrency: entry.instrument ?? (_LONG_NULL_ as InstrumentId),
    idvaluta: entry.currency ?? _LONG_NULL_,
    volume1: entry.volume1,
    volume2: entry.volume2,
    idbroker: _LONG_NULL_,
    lock: entry.lock,
    idorder: toId(entry.order),
    reference: entry.reference,
    login,
  });

/** Tells of a new position, in the kind of record that has room for its orders. */
export function openedRecord(
  position: Position,
  stopLoss: Order | undefined,
  takeProfit: Order | undefined,
  deal: { type: number; lock: boolean; order?: OrderKey; login: string },
) {
  // These fields are common to all four kinds of record; the two parts below are added only where
  // the order exists.
  const head = {
    ...volumesOf(position),
    dealId: toId(position.deal),
    curId: position.instrument,
    ttmDeal: toTime(position.opened),
    ahType: deal.type,
    lock: deal.lock,
    idBroker: _LONG_NULL_,
    idOrder: toId(deal.order),
    login: deal.login,
  };
  const stop = {
    slOrderPrice: stopLoss?.price ?? _TRATE_NULL_,
    slOrderID: toId(stopLoss?.id),
    trlStopDist: stopLoss?.trailing ?? _LONG_NULL_,
    isTrlStopActive: stopLoss?.trails,
  };
  // Needs no null constant for the price, as this part is used only when there is a take profit.
  const profit = { tpOrderPrice: takeProfit?.price, tpOrderID: toId(takeProfit?.id) };
  // Both together must be tested first. Otherwise a position with two orders would match the next
  // line and lose its take profit.
  if (stopLoss && takeProfit) return new TrRec_OpenPosition_SL_TP5({ ...head, ...stop, ...profit });
  if (stopLoss) return new TrRec_OpenPosition_SL5({ ...head, ...stop });
  if (takeProfit) return new TrRec_OpenPosition_TP5({ ...head, ...profit });
  return new TrRec_OpenPosition5(head);
}

const { ofId1, ofId2, ofTtmSet, ofTtmAct, ofTtmClose, ofIdDeal, ofTrlStop } = TOrdFlds;

function orderBlock(order: Order, what: TSimpleOrderOperType): TranOrderRes.TOrder {
  // Pairs each optional field with its bit. The raw values are tested, before `toId` and `toTime`
  // convert them, and only undefined leaves a bit out: an order with just `link1` and a trailing
  // distance of 0 gets `ofId1 | ofTrlStop`.
  const fields: [TOrdFlds, unknown][] = [
    [ofId1, order.link1],
    [ofId2, order.link2],
    [ofTtmSet, order.set],
    [ofTtmAct, order.activated],
    [ofTtmClose, order.closed],
    [ofIdDeal, order.deal],
    [ofTrlStop, order.trailing],
  ];
  return new TranOrderRes.TOrder({
    SimpleOperType: what,
    Id: toId(order.id),
    PriceABS: order.price ?? _TRATE_NULL_,
    Vol1ABS: order.volume,
    Buy: order.buy,
    Limit: order.limit,
    Active: order.active,
    SubType: order.subType,
    State: order.state,
    Lock: order.lock,
    BoundDealId: toId(order.position),
    IdBroker: _LONG_NULL_,
    optMask: fields.reduce((mask, [bit, value]) => (value === undefined ? mask : mask | bit), 0),
    Id1: toId(order.link1),
    Id2: toId(order.link2),
    ttmSet: toTime(order.set),
    ttmAct: toTime(order.activated),
    ttmClose: toTime(order.closed),
    IdDeal: toId(order.deal),
    TrlStopDist: order.trailing,
    IsTrlStopActive: order.trails,
  });
}

/** What became of up to three orders of one group. */
export function orderResult(
  operType: TOperType,
  account: Account,
  group: Pick<Order, "instrument" | "type" | "duration">,
  orders: readonly (readonly [Order, TSimpleOrderOperType])[],
): TranOrderRes {
  // The place in the list decides the slot, and slots without an order stay undefined. A fourth
  // order would be dropped here but still counted in the mask below.
  const [order0, order1, order2] = orders.map(([order, what]) => orderBlock(order, what));
  // The mask has one low bit for each order: 1, 3 or 7 for one, two or three. Instrument, type and
  // duration are sent once, so all orders of the group must share them.
  return new TranOrderRes({
    operType,
    curId: group.instrument,
    type: group.type,
    duration: group.duration,
    ordersMask: (1 << orders.length) - 1,
    strLogin: account.login,
    order0,
    order1,
    order2,
  });
}
