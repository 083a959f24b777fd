import { TOrdSubtype, TOrdType } from "#/core/enums";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import {
  TActOrders,
  TOrdersChangeSot,
  type TranOrderAct,
  type TranOrderOCO,
  type TranOrderPend,
  type TranOrdersChange,
} from "#/protocol/messages";
import type { Order } from "../accounts/accounts";
import { pointOf } from "../market/instruments";
import type { Quoted } from "../market/market";

/** What the requests of a client say of each order of a group; a main order stands first. */

export type Terms = Pick<Order, "type" | "subType" | "buy" | "limit" | "volume" | "lock" | "duration"> &
  Partial<Order>;
export type Group = (Terms | undefined)[];

const { osbtFirst, osbtSecond } = TOrdSubtype;
const { otPending, otOCO, otActivation } = TOrdType;

/** What a client leaves out arrives as a null marker. */
const given = (price: number): number | undefined => (rateIs_NL(price) ? undefined : price);

export interface WantedStops {
  stopLoss?: number;
  takeProfit?: number;
  /** Points. */
  trailing?: number;
}

export const wantedStops = (stopLoss: number, takeProfit: number, trailing: number): WantedStops => ({
  stopLoss: given(stopLoss),
  takeProfit: given(takeProfit),
  trailing: intIs_NL(trailing) ? undefined : trailing,
});

/** The orders that close what `opening` opens: a stop loss and a take profit, each only when it is wanted. */
export function termsOfStops(opening: Terms, wanted: WantedStops): Group {
  const { stopLoss, takeProfit, trailing } = wanted;
  const common = { ...opening, subType: osbtSecond, buy: !opening.buy, lock: false, active: false };
  const isStopped = stopLoss !== undefined || trailing !== undefined;
  return [
    isStopped ? { ...common, limit: false, price: stopLoss, trailing, trails: false } : undefined,
    takeProfit !== undefined ? { ...common, limit: true, price: takeProfit } : undefined,
  ];
}

export function termsOfPending(request: TranOrderPend): Group {
  const { duration, buy, limit, lock } = request;
  const main = {
    type: otPending,
    subType: osbtFirst,
    duration,
    price: request.priceABS,
    volume: request.vol1ABS,
    buy,
    limit,
    lock,
  };
  const { slOrderPrice, tpOrderPrice, trlStopDist } = request;
  return [main, ...termsOfStops(main, wantedStops(slOrderPrice, tpOrderPrice, trlStopDist))];
}

export function termsOfPair(request: TranOrderOCO): Group {
  const common = { type: otOCO, duration: request.duration };
  return [
    {
      ...common,
      subType: osbtFirst,
      price: request.priceABS_1,
      volume: request.vol1ABS_1,
      buy: request.buy_1,
      limit: request.limit_1,
      lock: request.lock_1,
    },
    {
      ...common,
      subType: osbtSecond,
      price: request.priceABS_2,
      volume: request.vol1ABS_2,
      buy: request.buy_2,
      limit: request.limit_2,
      lock: request.lock_2,
    },
  ];
}

/** Of an order that waits for an activation: the bid will stand at the activation price when it begins to work. */
function isLimitAt(activation: number, { spread, instrument }: Quoted, buy: boolean, price: number): boolean {
  return buy ? price < activation + spread * pointOf(instrument) : price > activation;
}

export function termsOfActivation(request: TranOrderAct, quoted: Quoted): Group {
  const { duration, priceABS, limit, buy, optMask } = request;
  const waiting = (price: number, volume: number, isBuy: boolean, lock: boolean): Terms => ({
    type: otActivation,
    subType: osbtSecond,
    duration,
    active: false,
    price,
    volume,
    buy: isBuy,
    lock,
    limit: isLimitAt(priceABS, quoted, isBuy, price),
  });
  return [
    { type: otActivation, subType: osbtFirst, duration, price: priceABS, limit, buy, lock: false, volume: 0 },
    optMask & TActOrders.first
      ? waiting(request.priceABS_1, request.vol1ABS_1, request.buy_1, request.lock_1)
      : undefined,
    optMask & TActOrders.second
      ? waiting(request.priceABS_2, request.vol1ABS_2, request.buy_2, request.lock_2)
      : undefined,
  ];
}

/** How a change wants each order of the group; those that it does not speak of are left out. */
export function termsOfChange(request: TranOrdersChange, quoted: Quoted): Group {
  const { type, duration, orders } = request;
  const [main] = orders;
  const isActivating = main.sot === TOrdersChangeSot.sotActivation_1st_Price;
  return orders.map((leg, i) => {
    if (leg.sot === TOrdersChangeSot.sot_NONE_) return undefined;
    const isStop = type === otPending && i > 0;
    return {
      type,
      subType: i > 0 ? osbtSecond : osbtFirst,
      duration,
      price: given(leg.priceABS),
      trailing: intIs_NL(leg.trlStopDist) ? undefined : leg.trlStopDist,
      // The client's flag goes by today's market, which says nothing about an order that still waits.
      limit: isActivating && i > 0 ? isLimitAt(main.priceABS, quoted, leg.buy, leg.priceABS) : leg.limit,
      lock: leg.lock,
      buy: isStop ? !main.buy : leg.buy,
      volume: isStop ? main.vol1ABS : leg.vol1ABS,
    };
  });
}
