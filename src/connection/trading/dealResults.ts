/*
 * Applies the server's results for deals, closes, balance operations and swaps to the stored
 * account and tells the app of them. `onTr_RecsPacketEx` finds the request that a packet answers
 * and passes each record through the `rows` table to a handler. The handlers change positions,
 * orders and margin, send their own events and add to a shared `Outcome`. After the last packet of
 * a deal or balance result, the `Outcome` supplies the texts and ids of one end event. Until then
 * `unfinished` keeps it, by request object.
 */
import { ClOperType, NS_RecPacketType, TOrdDuration, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { fromNumber, fromVolume, sprintf, toDateTimeS } from "#/core/format";
import { type DealId, type DealKey, type InstrumentId, Int64, type OperId, type OrderId } from "#/core/ids";
import { _LONG_NULL_, volumeIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { Transaction } from "#/protocol/frame";
import type { TranTTBalanceChanged } from "#/protocol/messages/account";
import type { TranRecsPacketEx } from "#/protocol/messages/packets";
import {
  TrRec_ClosePosition5,
  TrRec_OpenPosition_SL_TP5,
  TrRec_OpenPosition_SL5,
  TrRec_OpenPosition_TP5,
  TrRec_OpenPosition5,
  TrRec_PositionSwap,
  TrRec_TTBalOper,
  TrRec_TTBalOper2,
  TrRec_TTBalOper3,
  TrRec_TTBalOperRes,
  TrRec_TTDealRes2,
} from "#/protocol/messages/results";
import { TranOperConfirm } from "#/protocol/messages/session";
import type { TCurrency } from "#/protocol/model/currency";
import { dealRate, TOrder, TPosition } from "#/protocol/model/positions";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { onQuote, subscribeQuote } from "../account/quotes";
import { applyBalance, recalcCurrencyDataByPositions, recalcMarginData } from "../account/recalculation";
import type { Engine } from "../Engine";
import type { TRequest } from "./registry";
import {
  dealHeading,
  dealLine,
  executedOrderText,
  executionText,
  referenceText,
  signedAmount,
} from "./resultTexts";

/** What the records of a result add up to. */
class Outcome {
  /** The event that ends it. */
  type: ClOperType;
  /** The last instrument named. */
  currency = _LONG_NULL_ as InstrumentId;
  /** The last position opened. */
  deal: DealId = new Int64<DealKey>();
  /**
   * The headline of the end event. An executed order or a close replaces it, and the last record
   * to do so wins.
   */
  text = loadString("IDS_DEAL_SUCCESS");
  /** The currency of the balance operations. */
  valuta = "";
  /**
   * Both descriptions stay empty until their first entry, which also brings the heading: the `||=`
   * in the handlers relies on the empty string.
   */
  deal_operation_descr = "";
  bal_operation_descr = "";
  balOperSum = 0;
  /** The instruments whose totals are out of date. */
  readonly touched = new Set<TCurrency>();

  /**
   * The type is copied, so changing it for the end event leaves the request as it was.
   */
  constructor(readonly request: TRequest) {
    this.type = request.Type;
  }
}

/** Results whose last packet is still to come. They go with their requests when the line does. */
const unfinished = new WeakMap<TRequest, Outcome>();

type Apply<R> = (engine: Engine, record: R, outcome: Outcome) => unknown;

/** Reads the packet's next record and applies it. */
const row =
  <R extends Transaction>(Type: new () => R, apply: Apply<R>) =>
  (engine: Engine, packet: TranRecsPacketEx, outcome: Outcome): unknown => {
    const record = new Type();
    packet.parseNextRec(record);
    return apply(engine, record, outcome);
  };

/**
 * Built while the module loads, above the handlers it names. That works because they are hoisted
 * function declarations; as `const` arrows they would throw here.
 */
const rows = new Map<number, ReturnType<typeof row>>([
  [NS_TTRecs_RecType.rtTTDealRes2, row(TrRec_TTDealRes2, onDealRes)],
  [NS_TTRecs_RecType.rtOpenPosition5, row(TrRec_OpenPosition5, onOpenPosition)],
  [NS_TTRecs_RecType.rtOpenPosition_SL5, row(TrRec_OpenPosition_SL5, onOpenPosition)],
  [NS_TTRecs_RecType.rtOpenPosition_TP5, row(TrRec_OpenPosition_TP5, onOpenPosition)],
  [NS_TTRecs_RecType.rtOpenPosition_SL_TP5, row(TrRec_OpenPosition_SL_TP5, onOpenPosition)],
  [NS_TTRecs_RecType.rtClosePosition5, row(TrRec_ClosePosition5, onClosePosition)],
  [
    NS_TTRecs_RecType.rtTTBalOper,
    row(TrRec_TTBalOper, (engine, record, outcome) => {
      outcome.valuta = engine.storage.getValutaShortName(record.valId);
      onBalOperation(engine, record, outcome);
    }),
  ],
  [NS_TTRecs_RecType.rtTTBalOper2, row(TrRec_TTBalOper2, onBalOperation)],
  [NS_TTRecs_RecType.rtTTBalOper3, row(TrRec_TTBalOper3, onBalOperation)],
  [
    NS_TTRecs_RecType.rtTTBalOperRes,
    row(TrRec_TTBalOperRes, (engine, { balance }) => applyBalance(engine, balance)),
  ],
  [NS_TTRecs_RecType.rtPositionSwap, row(TrRec_PositionSwap, onPositionSwap)],
]);

/**
 * A packet of an outcome: what a deal, a close, an order or the broker has done to the account. The answer to a
 * request ends once, with its last packet. What nobody asked for has no id that would tie its packets together.
 */
export async function onTr_RecsPacketEx(engine: Engine, packet: TranRecsPacketEx): Promise<void> {
  const { operId, packetType, last } = packet;
  // Only a packet with more to follow is confirmed, before its records are read. If that cannot be
  // sent, the connection is closed and nothing of the packet is applied.
  if (!last && !engine.sendTran(new TranOperConfirm({ operId, objReq: packetType }))) {
    engine.disconnect();
    return;
  }

  // The registry learns here whether this is the last packet; after it the id no longer leads to a
  // valid request. Until then the same object has to come back, because `unfinished` is keyed by
  // identity.
  const request = engine.getRequest(operId, last);
  const outcome = unfinished.get(request) ?? new Outcome(request);
  // A packet that nobody asked for has no valid request, so it is not kept and ends by itself even
  // when `last` is false.
  const goesOn = !last && request.valid();
  if (goesOn) unfinished.set(request, outcome);

  while (packet.haveNextRec()) {
    const type = packet.parseNextRecType();
    if (type === NS_TTRecs_RecType.rtNONE) return;
    const apply = rows.get(type);
    // Where an unknown record ends cannot be told; what came before it counts, and the dialog must hear of it.
    if (!apply) break;
    // Awaited one at a time: a later record may close the position that an earlier one opened, and
    // the events must keep the order of the records.
    await apply(engine, packet, outcome);
  }

  // Closes only note their instrument, so several closes on one cost a single recalculation. This
  // runs after unfinished packets too, and `touched` is emptied for the next one. The margin
  // follows once the totals are new.
  if (packetType === NS_RecPacketType.rptDealRes) {
    for (const currency of outcome.touched) await recalcCurrencyDataByPositions(engine, currency);
    outcome.touched.clear();
    recalcMarginData(engine);
  }
  if (goesOn) return;

  // A result without a request has `eNone` unless a close has set its type, and a request that was
  // offered another price may still have `eNewBrokerPrice`. Both end as a deal.
  if (outcome.type === ClOperType.eNone || outcome.type === ClOperType.eNewBrokerPrice) {
    outcome.type = ClOperType.eMakeDeal;
  }
  // Other packet types, such as swaps, get no end event; the events of their records are all that
  // the app hears.
  if (packetType === NS_RecPacketType.rptDealRes) await endDealResult(engine, outcome);
  if (packetType === NS_RecPacketType.rptBalOperRes) {
    await engine.onProcess(
      appEvent(ClOperType.eChangeBalance, { ...idsOf(outcome), text2: outcome.bal_operation_descr }),
    );
  }
}

/**
 * If no position was opened, `deal` is still the null id, and `currency` is `_LONG_NULL_` if no
 * instrument was named. The app gets them as they are.
 */
const idsOf = ({ request, currency, deal }: Outcome) => ({
  operId: request.OperId,
  objectId: currency,
  extra: deal.get(),
});

async function endDealResult(engine: Engine, outcome: Outcome): Promise<void> {
  const { storage } = engine;
  // The sum is added only below an existing list: operations of 50 and -20 bring a line with
  // +30.00.
  if (outcome.bal_operation_descr) {
    const sum = sprintf(
      loadString("IDS_BALANCE_OPERATIONS_SUM_FORMAT"),
      signedAmount(outcome.balOperSum),
      outcome.valuta,
    );
    const balanceCurrency = storage.getValutaShortName(storage.accountInfo.balanceCurrencyID);
    outcome.bal_operation_descr += `\n${sum} ${balanceCurrency}`;
  }
  // The line break in `text2` is there even when one half is empty. `text3` has the sum without a
  // plus sign, such as 30.00.
  await engine.onProcess(
    appEvent(outcome.type, {
      ...idsOf(outcome),
      text1: `${outcome.text} ${outcome.request.Description}`,
      text2: `${outcome.deal_operation_descr}\n${outcome.bal_operation_descr}`,
      text3: fromVolume(outcome.balOperSum),
    }),
  );
}

async function onDealRes(engine: Engine, record: TrRec_TTDealRes2, outcome: Outcome): Promise<void> {
  const { margin, currencies } = engine.storage;
  outcome.currency = record.curId;
  // A null figure leaves the known one in place. Both figures belong to the whole account, so they
  // are taken even when the instrument is not stored.
  if (!volumeIs_NL(record.Balance)) margin.balance = record.Balance;
  if (!volumeIs_NL(record.OPMarg_VB_acc)) margin.marginSumOpenPosition = record.OPMarg_VB_acc;
  const currency = currencies.get(record.curId);
  if (!currency) return;
  currency.profitLossBalTotal = record.PL_VB_sum_cur;
  await onQuote(engine, currency);
}

type Opened =
  TrRec_OpenPosition5 | TrRec_OpenPosition_SL5 | TrRec_OpenPosition_TP5 | TrRec_OpenPosition_SL_TP5;

async function onOpenPosition(engine: Engine, record: Opened, outcome: Outcome): Promise<void> {
  const { dealId, curId, idOrder } = record;
  if (idOrder.valid()) outcome.text = executedOrderText(idOrder);
  outcome.currency = curId;
  outcome.deal = dealId;
  const currency = engine.storage.currencies.get(curId);
  // An unknown instrument stops here, after the outcome got its ids: nothing is stored, but the
  // end event can still name the deal.
  if (!currency) return;
  const operId = outcome.request.OperId;

  const position = new TPosition();
  position.idDeal.copy(dealId);
  position.vol1 = record.vol1;
  position.vol2 = record.vol2;
  position.openTime.initFromOther(record.ttmDeal);
  // `exitOrders` also writes the order ids into the position, so it runs before the position is
  // stored. Orders without an id are skipped, and one that is already stored is neither replaced
  // nor announced again.
  for (const order of exitOrders(record, position)) {
    if (!order.valid() || engine.storage.orders.has(order.idOrder.get())) continue;
    engine.storage.addOrder(order);
    await engine.onProcess(
      appEvent(ClOperType.eChangeOrder, { operId, objectId: curId, extra: order.idOrder.get() }),
    );
  }

  currency.addPosition(position);
  // Unlike a close, an opening is recalculated at once, so the totals are up to date when
  // `eOpenPositions` goes out.
  await recalcCurrencyDataByPositions(engine, currency);
  subscribeQuote(engine, curId);
  describeDeal(engine, outcome, currency, record, position.openRate);
  if (record.reference) outcome.deal_operation_descr += `, ${loadString("IDS_REF")}#${record.reference}`;
  await engine.onProcess(
    appEvent(ClOperType.eOpenPositions, { operId, objectId: curId, extra: dealId.get() }),
  );
}

/** The stop-loss and take-profit orders that came with a new position; the position is told their ids. */
function exitOrders(record: Opened, position: TPosition): TOrder[] {
  const orders: TOrder[] = [];
  // The record types differ in which of these fields they have, so `in` decides which orders are
  // made. With both, each names the other: 51 refers to 52, and 52 to 51.
  if ("slOrderID" in record) {
    const stopLoss = exitOrder(record, record.slOrderID, record.slOrderPrice);
    stopLoss.stop = true;
    stopLoss.tsDistance = record.trlStopDist;
    stopLoss.tsActive = record.isTrlStopActive;
    position.idOrder_StopLoss.copy(record.slOrderID);
    if ("tpOrderID" in record) stopLoss.idRefOrder2.copy(record.tpOrderID);
    orders.push(stopLoss);
  }
  if ("tpOrderID" in record) {
    const takeProfit = exitOrder(record, record.tpOrderID, record.tpOrderPrice);
    position.idOrder_TakeProfit.copy(record.tpOrderID);
    if ("slOrderID" in record) takeProfit.idRefOrder2.copy(record.slOrderID);
    orders.push(takeProfit);
  }
  return orders;
}

function exitOrder(record: Opened, id: OrderId, price: number): TOrder {
  const order = new TOrder();
  order.idOrder.copy(id);
  order.idCurrency = record.curId;
  order.priceABS = price;
  order.vol1ABS = record.vol1;
  // An exit goes the other way: a position with a volume of 1000 was bought, so its exits sell.
  order.buy = record.vol1 < 0;
  order.active = true;
  order.type = TOrdType.otPosition;
  order.subType = TOrdSubtype.osbtFirst;
  order.state = TOrdState.osWait;
  order.duration = TOrdDuration.odGTC;
  order.tmSet.initFromOther(record.ttmDeal);
  order.tmAct.initFromOther(record.ttmDeal);
  order.idBroker = record.idBroker;
  order.pszLogin = record.login;
  order.boundDealId.copy(record.dealId);
  return order;
}

async function onClosePosition(
  engine: Engine,
  record: TrRec_ClosePosition5,
  outcome: Outcome,
): Promise<void> {
  const { curId, idOrder, closedPosDealId, dealId, reference } = record;
  outcome.text = idOrder.valid() ? executedOrderText(idOrder) : loadString(closedTextKey(outcome.type));
  outcome.currency = curId;
  // Without a request the result ends as a close; a request keeps its own type, for example
  // `eMakeDeal`.
  if (outcome.type === ClOperType.eNone) outcome.type = ClOperType.eClosePosition;
  const currency = engine.storage.currencies.get(curId);
  if (!currency) return;
  const operId = outcome.request.OperId;

  // The rate comes from the volumes of the closing deal: -1000 and 1750 give 1.75.
  describeDeal(engine, outcome, currency, record, dealRate(record.vol1, record.vol2, currency.points));
  if (reference) outcome.deal_operation_descr += referenceText(reference);

  // Looked up before the deletion below, since the position is what names its exit orders.
  const position = currency.getPosition(closedPosDealId.get());
  for (const order of [position.idOrder_StopLoss, position.idOrder_TakeProfit]) {
    if (order.valid()) await removeExitOrder(engine, currency, order, idOrder, operId);
  }
  currency.deletePosition(closedPosDealId.get());
  outcome.touched.add(currency);
  // The event carries two deals: `error` is the one that closed the position, `extra` the one that
  // had opened it. The instrument's totals are still the old ones at this point.
  await engine.onProcess(
    appEvent(ClOperType.eDeletePosition, {
      operId,
      objectId: curId,
      error: dealId.get(),
      extra: closedPosDealId.get(),
    }),
  );
}

/**
 * A deal can close positions too and then keeps the text of a deal. `eNone` and all other types
 * get that of a close.
 */
function closedTextKey(type: ClOperType): string {
  if (type === ClOperType.eMakeDeal) return "IDS_DEAL_SUCCESS";
  if (type === ClOperType.eUnlockPositions) return "IDS_UNLOCK_POSITIONS_SUCCESS";
  return "IDS_CLOSE_POSITION_SUCCESS";
}

/** A closed position's stop loss or take profit goes with it; one of them may be what closed it. */
async function removeExitOrder(
  engine: Engine,
  currency: TCurrency,
  id: OrderId,
  executed: OrderId,
  operId: OperId,
): Promise<void> {
  const objectId = currency.id;
  const order = engine.storage.getOrder(id.get());
  const isExit =
    order.type === TOrdType.otPosition ||
    (order.type === TOrdType.otPending && order.subType === TOrdSubtype.osbtSecond);
  // This has to come before `deleteOrder`, as the text is made from the stored order's volume and
  // price. The other exit of the position fails the comparison and is deleted without being called
  // executed.
  if (isExit && order.idOrder.get() === executed.get()) {
    const { vol1ABS: volume, priceABS: price, buy, lock } = order;
    const text1 = executionText(currency, { id, volume, price, buy, lock });
    await engine.onProcess(appEvent(ClOperType.eExecuteOrder, { objectId, text1 }));
  }
  engine.storage.deleteOrder(id.get());
  await engine.onProcess(appEvent(ClOperType.eDeleteOrder, { operId, objectId, extra: id.get() }));
}

/** Adds a line for an opened or closed position to the result's text. */
function describeDeal(
  engine: Engine,
  outcome: Outcome,
  currency: TCurrency,
  deal: TrRec_ClosePosition5 | Opened,
  rate: number,
): void {
  // The heading is made from the first deal only; later ones, also those of later packets, add
  // just their line.
  outcome.deal_operation_descr ||= dealHeading(currency, deal);
  const kind = engine.storage.getAHType(deal.ahType).strName;
  outcome.deal_operation_descr += dealLine(currency, deal, kind, rate);
}

function onBalOperation(
  engine: Engine,
  record: TrRec_TTBalOper | TrRec_TTBalOper2 | TrRec_TTBalOper3,
  outcome: Outcome,
): void {
  const { ttmBalOper, balOperId, ahType, volume, valId } = record;
  outcome.bal_operation_descr ||= `${toDateTimeS(ttmBalOper)}\n${loadString("IDS_BALANCE_OPERATIONS")} `;
  // With the amount below, this gives a line such as `#2 Deposit, -20.00 USD`.
  const what = `#${fromNumber(balOperId.get())} ${engine.storage.getAHType(ahType).strName}`;
  const amount = `${signedAmount(volume)} ${engine.storage.getValutaShortName(valId)}`;
  outcome.bal_operation_descr += `\n${what}, ${amount}`;
  if (record.reference) outcome.bal_operation_descr += referenceText(record.reference);
  outcome.balOperSum += volume;
}

async function onPositionSwap(engine: Engine, record: TrRec_PositionSwap, outcome: Outcome): Promise<void> {
  const { curId, dealId, lastSwap } = record;
  // A deal that is not held changes nothing, but the event goes out all the same.
  const position = engine.storage.currencies.get(curId)?.positions.get(dealId.get());
  if (position) position.lastSwap = lastSwap;
  await engine.onProcess(
    appEvent(ClOperType.eOpenPositions, {
      operId: outcome.request.OperId,
      objectId: curId,
      extra: dealId.get(),
    }),
  );
}

export async function onTr_BalanceChanged(engine: Engine, message: TranTTBalanceChanged): Promise<void> {
  // The balance is applied first, so whoever hears the event can already read the new one.
  applyBalance(engine, message.balance);
  await engine.onProcess(appEvent(ClOperType.eChangeBalance));
}
