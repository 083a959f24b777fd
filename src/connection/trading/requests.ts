/*
 * Builds the protocol messages for deals, orders, password changes and account or instrument
 * queries, and hands them to the engine. A request object is copied field by field into one
 * message; order requests then pass through `sendOrder` and plain commands through `sendCommand`,
 * and both end in `send`. There the connection is checked, the message goes out with a type and
 * two reserved values that describe the request, and the note of unanswered requests is brought up
 * to date. Callers get back an operation id, or `NO_REQUEST` when nothing was sent. Values are
 * neither checked nor converted on the way, so that has to happen before.
 */
import { ClOperType, NS_TsTTCmds, type TOrdDuration, TOrdState, TOrdType } from "#/core/enums";
import { type DealId, type InstrumentId, Int64, type OperId, type OrderId } from "#/core/ids";
import { intIs_NL, rateIs_NL } from "#/core/nulls";
import { setSettingBool } from "#/core/settings";
import { loadString } from "#/core/strings";
import type { Transaction } from "#/protocol/frame";
import { TranOrdersChange } from "#/protocol/messages/orderChange";
import { TranCmd32Ex, TranCmd64 } from "#/protocol/messages/session";
import {
  TranClosePos,
  TranCloseSumPos,
  TranOrderAct,
  TranOrderOCO,
  TranOrderPend,
  TranSetPosOrders,
  TranTTDeal,
  TranTTOrderDel,
  TranUnlockPos,
} from "#/protocol/messages/trade";
import type { Engine } from "../Engine";
import { REG_PASSWORD_ASKED } from "../settings/names";
import { getLoginPreferences } from "../settings/settings";
import { NO_REQUEST } from "./registry";
import { noteUnanswered } from "./unanswered";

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
  /**
   * Handed to `engine.send` beside the message, not put into it.
   */
  description: string;
}

export interface CloseRequest {
  currency: InstrumentId;
  /** The null id closes the instrument's summary position. */
  deal: DealId;
  /**
   * Both prices go into the message, since the request does not tell which side the position is
   * on.
   */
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

/**
 * A change repeats the whole order: price, volume, side, limit and lock are sent even if only one
 * of them differs, so the caller fills in the unchanged ones too.
 */
export interface PendingOrderChange extends PendingOrderRequest {
  order: OrderId;
  /** The attached orders; the null id asks for a new one. */
  takeProfitOrder: OrderId;
  stopLossOrder: OrderId;
  /** Count only when the price (and for a stop loss the trailing distance) is left out. */
  deleteTakeProfit: boolean;
  deleteStopLoss: boolean;
}

interface OrderLeg {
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

/**
 * New orders use the plain leg; a change uses the leg with an order id, so that both share the
 * instrument, duration and description.
 */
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
  /**
   * The trigger has no volume or lock of its own; those belong to the orders that it sets off.
   */
  activation: { price: number; buy: boolean; limit: boolean };
  /**
   * `limit` is left out because `SetSecOrd` takes none. In a change the legs do carry it.
   */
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

/**
 * Has no delete flags, unlike a pending order's change: the two prices and the distance go into
 * the message as given, null markers included.
 */
export interface PositionOrdersRequest {
  currency: InstrumentId;
  deal: DealId;
  stopLoss: number;
  takeProfit: number;
  tsDistance: number;
  description: string;
}

/** What an order request was; its result and its errors carry it. */
enum OrderRequestKind {
  /**
   * The kind reaches `engine.send` as `reserved2`; it is not part of the message itself.
   */
  newPending = 1,
  newOCO = 2,
  newActivation = 3,
  changePending = 17,
  changeOCO = 18,
  changeActivation = 19,
  positionOrders = 20,
  deletion = 32,
}

/** The one way out: without a login nothing is sent. The message was built in vain then, which costs nothing. */
function send(
  engine: Engine,
  message: Transaction,
  type: ClOperType,
  reserved: number,
  reserved2: number | Int64 = 0,
  description = "",
): OperId {
  // Stands before `engine.send`, so that offline neither a request nor a note of one comes about.
  // Callers must compare with `NO_REQUEST` before they wait for an answer.
  if (!engine.isConnected()) return NO_REQUEST;
  const operId = engine.send(message, type, reserved, reserved2, description);
  // Has to follow the send: the note is taken from the registry's waiting requests, and taken
  // earlier it would miss one that the send adds. Storage is written only if the list of types has
  // changed.
  noteUnanswered(engine);
  return operId;
}

export function requestDeal(engine: Engine, deal: DealRequest): OperId {
  const message = new TranTTDeal({
    operId: engine.getNextOperId(),
    curId: deal.currency,
    vol1ABS: deal.volume,
    priceABS: deal.price,
    buy: deal.buy,
    lock: deal.lock,
    slOrderPrice: deal.stopLoss,
    tpOrderPrice: deal.takeProfit,
    byAnyPrice: deal.byAnyPrice,
    maxDeviation: deal.deviation,
    trlStopDist: deal.tsDistance,
  });
  return send(engine, message, ClOperType.eMakeDeal, deal.currency, 0, deal.description);
}

export function closePosition(engine: Engine, close: CloseRequest): OperId {
  // Common to both messages below, so the operation id is drawn once whichever of them is built.
  const terms = {
    operId: engine.getNextOperId(),
    curId: close.currency,
    bidABS: close.bid,
    askABS: close.ask,
    byAnyPrice: close.byAnyPrice,
    maxDeviation: close.deviation,
  };
  // Only `TranClosePos` carries a deal id; for the summary position the instrument alone says what
  // to close.
  const message = close.deal.valid()
    ? new TranClosePos({ ...terms, dealId: close.deal })
    : new TranCloseSumPos(terms);
  // The deal goes along as `reserved2` even when it is the null id, which keeps a summary close
  // distinguishable from that of a single deal.
  return send(engine, message, ClOperType.eClosePosition, close.currency, close.deal, close.description);
}

export function closeAllPositions(
  engine: Engine,
  currency: InstrumentId,
  buy: boolean,
  description: string,
): OperId {
  // One parameter holds both direction and instrument: for instrument 7 it is `new Int64(1, 7)`
  // for the buys and `new Int64(0, 7)` for the sells. Swapping the arguments would address
  // something else.
  const message = new TranCmd64({
    cmd: NS_TsTTCmds.cmdCloseAllOPsOfInstrDirection,
    param: new Int64(buy ? 1 : 0, currency),
    operId: engine.getNextOperId(),
  });
  return send(engine, message, ClOperType.eClosePosition, currency, 0, description);
}

export function unlockPositions(
  engine: Engine,
  currency: InstrumentId,
  first: DealId,
  second: DealId,
  description: string,
): OperId {
  const message = new TranUnlockPos({
    operId: engine.getNextOperId(),
    dealId1: first,
    dealId2: second,
    curId: currency,
  });
  // Both deals are in the message, but only the first is kept with the request as `reserved2`.
  return send(engine, message, ClOperType.eUnlockPositions, currency, first, description);
}

export function confirmBrokerPrice(
  engine: Engine,
  currency: InstrumentId,
  operId: OperId,
  offer: Int64,
): OperId {
  // The answer goes out under the operation id of the request that got the offer, not a new one.
  // That request is open again, and this must be set before `send`, which ends by noting what
  // still waits.
  engine.getRequest(operId, false).replied = false;
  const message = new TranCmd64({ cmd: NS_TsTTCmds.cmdAcceptBrokerPrice, param: offer, operId });
  return send(engine, message, ClOperType.eNewBrokerPrice, currency);
}

export function rejectBrokerPrice(
  engine: Engine,
  currency: InstrumentId,
  operId: OperId,
  offer: Int64,
): OperId {
  const message = new TranCmd64({ cmd: NS_TsTTCmds.cmdRejectBrokerPrice, param: offer, operId });
  // The second reserved value tells a rejection from a confirmation, which leaves it at 0. Unlike
  // there, `replied` is not touched.
  return send(engine, message, ClOperType.eNewBrokerPrice, currency, new Int64(currency, 1));
}

export function requestPendingOrder(engine: Engine, order: PendingOrderRequest): OperId {
  const message = new TranOrderPend({
    operId: engine.getNextOperId(),
    curId: order.currency,
    duration: order.duration,
    priceABS: order.price,
    vol1ABS: order.volume,
    buy: order.buy,
    limit: order.limit,
    lock: order.lock,
    slOrderPrice: order.stopLoss,
    tpOrderPrice: order.takeProfit,
    trlStopDist: order.tsDistance,
  });
  return sendOrder(engine, message, OrderRequestKind.newPending, order);
}

/**
 * Instrument and duration hold for both orders; price, volume, side, limit and lock are separate
 * and go into the fields ending in `_1` and `_2`.
 */
export function requestOCOOrder(engine: Engine, order: OCOOrderRequest): OperId {
  const { first, second } = order;
  const message = new TranOrderOCO({
    operId: engine.getNextOperId(),
    curId: order.currency,
    duration: order.duration,
    priceABS_1: first.price,
    vol1ABS_1: first.volume,
    buy_1: first.buy,
    limit_1: first.limit,
    lock_1: first.lock,
    priceABS_2: second.price,
    vol1ABS_2: second.volume,
    buy_2: second.buy,
    limit_2: second.limit,
    lock_2: second.lock,
  });
  return sendOrder(engine, message, OrderRequestKind.newOCO, order);
}

export function requestActivationOrder(engine: Engine, order: ActivationOrderRequest): OperId {
  const { activation, first, second } = order;
  const message = new TranOrderAct({
    operId: engine.getNextOperId(),
    curId: order.currency,
    duration: order.duration,
    oco: order.oco,
    priceABS: activation.price,
    limit: activation.limit,
    buy: activation.buy,
  });
  // The first argument chooses the slot: true for the first order, false for the second. Without a
  // second order its slot is not set, while `oco` is sent as given.
  message.SetSecOrd(true, first.price, first.volume, first.buy, first.lock);
  if (second) message.SetSecOrd(false, second.price, second.volume, second.buy, second.lock);
  return sendOrder(engine, message, OrderRequestKind.newActivation, order);
}

export function changePendingOrder(engine: Engine, change: PendingOrderChange): OperId {
  const message = orderChange(engine, TOrdType.otPending, change, true);
  // The change has all the fields of a leg itself, so it can be passed whole; `leg` picks the six
  // it needs.
  message.SetOrd_Pending_1st(leg(change));
  // A price wins over the delete flag. With neither, the message says nothing about the take
  // profit.
  if (!rateIs_NL(change.takeProfit)) {
    message.SetOrd_Pending_2nd_TP({ priceABS: change.takeProfit, idOrder: change.takeProfitOrder });
  } else if (change.deleteTakeProfit) {
    message.DelOrd_Pending_2nd_TP(change.takeProfitOrder);
  }
  // A trailing distance is enough without a price: with a null stop loss and a distance of 50 the
  // order is set, even if `deleteStopLoss` is true. Only when both are null does the flag count.
  if (!rateIs_NL(change.stopLoss) || !intIs_NL(change.tsDistance)) {
    message.SetOrd_Pending_2nd_SL({
      priceABS: change.stopLoss,
      idOrder: change.stopLossOrder,
      trlStopDist: change.tsDistance,
    });
  } else if (change.deleteStopLoss) {
    message.DelOrd_Pending_2nd_SL(change.stopLossOrder);
  }
  return sendOrder(engine, message, OrderRequestKind.changePending, change);
}

/**
 * Both legs are sent in full, so the caller has to supply the second even when only the first
 * differs.
 */
export function changeOCOOrder(engine: Engine, change: OCOOrderChange): OperId {
  const message = orderChange(engine, TOrdType.otOCO, change, true);
  message.SetOrd_OCO_1(leg(change.first));
  message.SetOrd_OCO_2(leg(change.second));
  return sendOrder(engine, message, OrderRequestKind.changeOCO, change);
}

export function changeActivationOrder(engine: Engine, change: ActivationOrderChange): OperId {
  const { activation, second } = change;
  const message = orderChange(engine, TOrdType.otActivation, change, change.oco);
  // A trigger that has fired cannot be changed, so its part is left out and only the orders behind
  // it are sent.
  if (activation.order.valid()) {
    message.SetOrd_Activation_1st_Price({
      priceABS: activation.price,
      buy: activation.buy,
      limit: activation.limit,
      idOrder: activation.order,
    });
  }
  message.SetOrd_Activation_2nd_1(leg(change.first));
  // A missing second order is always reported as a deletion, with the null id passed on if that is
  // what the caller gave.
  if (second) message.SetOrd_Activation_2nd_2(leg(second));
  else message.DelOrd_Activation_2nd_2(change.deletedSecond);
  return sendOrder(engine, message, OrderRequestKind.changeActivation, change);
}

export function changePositionOrders(engine: Engine, change: PositionOrdersRequest): OperId {
  const message = new TranSetPosOrders({
    operId: engine.getNextOperId(),
    dealId: change.deal,
    curId: change.currency,
    slOrderPriceABS: change.stopLoss,
    tpOrderPriceABS: change.takeProfit,
    trlStopDist: change.tsDistance,
  });
  return sendOrder(engine, message, OrderRequestKind.positionOrders, change);
}

export function deleteOrder(
  engine: Engine,
  currency: InstrumentId,
  order: OrderId,
  description: string,
): OperId {
  const message = new TranTTOrderDel({ operId: engine.getNextOperId(), orderId: order, curId: currency });
  // Goes past `sendOrder` because the type differs. The order id is in the message only;
  // `reserved2` holds the kind.
  return send(engine, message, ClOperType.eDeleteOrder, currency, OrderRequestKind.deletion, description);
}

/**
 * Asks for just two fields, so each order request can be passed as it is. Being a constant, like
 * the two helpers below, it is usable only once the module has loaded; the functions above call it
 * later than that.
 */
const sendOrder = (
  engine: Engine,
  message: Transaction,
  kind: OrderRequestKind,
  { currency, description }: { currency: InstrumentId; description: string },
): OperId => send(engine, message, ClOperType.eMakeOrder, currency, kind, description);

/**
 * Makes only the frame of a change. The callers add the orders with the `SetOrd_` and `DelOrd_`
 * methods before sending.
 */
const orderChange = (
  engine: Engine,
  type: TOrdType,
  { currency, duration }: { currency: InstrumentId; duration: TOrdDuration },
  oco: boolean,
): TranOrdersChange =>
  new TranOrdersChange({ operId: engine.getNextOperId(), curId: currency, type, duration, oco });

const leg = ({ price, volume, buy, limit, lock, order }: OrderLegChange) => ({
  priceABS: price,
  vol1ABS: volume,
  buy,
  limit,
  lock,
  idOrder: order,
});

/** The server makes up the new password and sends it back. */
export function changePassword(engine: Engine, current: string): OperId {
  const { cmdChangePwd } = NS_TsTTCmds;
  // The current password travels as the text of the message; `sendCommand` passes no description
  // on.
  const operId = sendCommand(engine, cmdChangePwd, ClOperType.eChangePassword, 0, 0, current);
  // Outlasts the app: should the answer be lost, the next logon with the old password has to say so.
  if (operId !== NO_REQUEST) void setSettingBool(getLoginPreferences(engine), REG_PASSWORD_ASKED, true);
  // Does not wait for the setting to be written.
  return operId;
}

export const changePhonePassword = (engine: Engine, current: string): OperId =>
  sendCommand(engine, NS_TsTTCmds.cmdChangePhonePwd, ClOperType.eChangePhonePassword, 0, 0, current);

/**
 * The account id is kept with the request as `reserved2`; the parameter in the message is 0.
 */
export const requestAccountInfo = (engine: Engine): OperId =>
  sendCommand(
    engine,
    NS_TsTTCmds.cmdGetAccountSettings,
    ClOperType.eAccountInfo,
    0,
    engine.storage.accountInfo.accountID,
  );

export function requestInstrumentInfo(engine: Engine, currency: InstrumentId): OperId {
  // One such request at a time, whatever the instrument: while one is in the registry, a call for
  // another instrument also gets `NO_REQUEST`, even with a connection.
  if (engine.registry.findFirst(ClOperType.eInstrumentInfo)) return NO_REQUEST;
  return sendCommand(engine, NS_TsTTCmds.cmdGetInstrInfo, ClOperType.eInstrumentInfo, currency, currency);
}

/**
 * `param` goes into the message, `reserved2` stays with the request; the first reserved value is 0
 * for all commands.
 */
function sendCommand(
  engine: Engine,
  cmd: NS_TsTTCmds,
  type: ClOperType,
  param: number,
  reserved2: number,
  text = "",
): OperId {
  return send(
    engine,
    new TranCmd32Ex({ cmd, param, operId: engine.getNextOperId(), text }),
    type,
    0,
    reserved2,
  );
}

const ORDER_STATES: ReadonlyMap<number, string> = new Map([
  [TOrdState.osWait, "IDS_WAIT"],
  [TOrdState.osCompleted, "IDS_COMPLETED"],
  [TOrdState.osCancelled, "IDS_CANCELLED"],
  [TOrdState.osDeleted_byUser, "IDS_DELETED_BY_USER"],
  [TOrdState.osDeleted_byTimeout, "IDS_DELETED_BY_TIMEOUT"],
  [TOrdState.osChanged, "IDS_CHANGED"],
  [TOrdState.osDeleted_byMargin, "IDS_DELETED_BY_MARGIN"],
  [TOrdState.osDeleted_byVol, "IDS_DELETED_BY_VOLUME"],
]);

export function toOrderState(engine: Engine, state: number): string {
  const key = ORDER_STATES.get(state);
  // States outside the table take their name from the engine's storage: `osWait` gives the text of
  // `IDS_WAIT`, an unlisted number the `strName` found there.
  return key ? loadString(key) : engine.storage.getOHType(state).strName;
}
