import type { TOrdDuration } from "#/core/enums";
import type { DealId, InstrumentId, Int64, OperId, OrderId } from "#/core/ids";
import type { Connection } from "./Connection";

/**
 * Arguments travel by name: volume and price, stop loss and take profit are all numbers, and a swap costs money.
 * What is left out of a trade is the null marker of its kind.
 */
export interface DealRequest {
  currency: InstrumentId;
  volume: number;
  price: number;
  buy: boolean;
  lock: boolean;
  stopLoss: number;
  takeProfit: number;
  byAnyPrice: boolean;
  /** In points. */
  deviation: number;
  /** Trailing distance in points. */
  tsDistance: number;
  description: string;
}

export interface CloseRequest {
  currency: InstrumentId;
  /** The null id closes the instrument's summary position. */
  deal: DealId;
  bid: number;
  ask: number;
  byAnyPrice: boolean;
  deviation: number;
  description: string;
}

export interface PendingOrderRequest {
  currency: InstrumentId;
  duration: TOrdDuration;
  price: number;
  volume: number;
  buy: boolean;
  limit: boolean;
  lock: boolean;
  takeProfit: number;
  stopLoss: number;
  tsDistance: number;
  description: string;
}

export interface PendingOrderChange extends PendingOrderRequest {
  order: OrderId;
  /** The attached orders; the null id asks for a new one. */
  takeProfitOrder: OrderId;
  stopLossOrder: OrderId;
  /** Count only when the price (and for a stop loss the trailing distance) is left out. */
  deleteTakeProfit: boolean;
  deleteStopLoss: boolean;
}

export interface OrderLeg {
  price: number;
  volume: number;
  buy: boolean;
  limit: boolean;
  lock: boolean;
}

export interface OrderLegChange extends OrderLeg {
  /** The null id asks for a new order. */
  order: OrderId;
}

export interface OCOOrderRequest<Leg extends OrderLeg = OrderLeg> {
  currency: InstrumentId;
  duration: TOrdDuration;
  first: Leg;
  second: Leg;
  description: string;
}

export type OCOOrderChange = OCOOrderRequest<OrderLegChange>;

export interface ActivationOrderRequest {
  currency: InstrumentId;
  duration: TOrdDuration;
  /** The execution of one of the two orders cancels the other. */
  oco: boolean;
  activation: { price: number; buy: boolean; limit: boolean };
  first: Omit<OrderLeg, "limit">;
  second?: Omit<OrderLeg, "limit">;
  description: string;
}

export interface ActivationOrderChange {
  currency: InstrumentId;
  duration: TOrdDuration;
  oco: boolean;
  /** The null id: the trigger has fired and no longer exists. */
  activation: { order: OrderId; price: number; buy: boolean; limit: boolean };
  first: OrderLegChange;
  second?: OrderLegChange;
  /** Without `second`: the order that is to go, or the null id. */
  deletedSecond: OrderId;
  description: string;
}

export interface PositionOrdersRequest {
  currency: InstrumentId;
  deal: DealId;
  stopLoss: number;
  takeProfit: number;
  tsDistance: number;
  description: string;
}

const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const requestDeal: (engine: Connection, deal: DealRequest) => OperId = notBuilt;
export const closePosition: (engine: Connection, close: CloseRequest) => OperId = notBuilt;
export const closeAllPositions: (
  engine: Connection,
  currency: InstrumentId,
  buy: boolean,
  description: string,
) => OperId = notBuilt;
export const unlockPositions: (
  engine: Connection,
  currency: InstrumentId,
  first: DealId,
  second: DealId,
  description: string,
) => OperId = notBuilt;
export const confirmBrokerPrice: (
  engine: Connection,
  currency: InstrumentId,
  operId: OperId,
  offer: Int64,
) => OperId = notBuilt;
export const rejectBrokerPrice: typeof confirmBrokerPrice = notBuilt;
export const requestPendingOrder: (engine: Connection, order: PendingOrderRequest) => OperId = notBuilt;
export const requestOCOOrder: (engine: Connection, order: OCOOrderRequest) => OperId = notBuilt;
export const requestActivationOrder: (engine: Connection, order: ActivationOrderRequest) => OperId = notBuilt;
export const changePendingOrder: (engine: Connection, change: PendingOrderChange) => OperId = notBuilt;
export const changeOCOOrder: (engine: Connection, change: OCOOrderChange) => OperId = notBuilt;
export const changeActivationOrder: (engine: Connection, change: ActivationOrderChange) => OperId = notBuilt;
export const changePositionOrders: (engine: Connection, change: PositionOrdersRequest) => OperId = notBuilt;
export const deleteOrder: (
  engine: Connection,
  currency: InstrumentId,
  order: OrderId,
  description: string,
) => OperId = notBuilt;
export const changePassword: (engine: Connection, current: string) => OperId = notBuilt;
export const changePhonePassword: (engine: Connection, current: string) => OperId = notBuilt;
export const requestAccountInfo: (engine: Connection) => OperId = notBuilt;
export const requestInstrumentInfo: (engine: Connection, currency: InstrumentId) => OperId = notBuilt;
export const toOrderState: (engine: Connection, state: number) => string = notBuilt;
