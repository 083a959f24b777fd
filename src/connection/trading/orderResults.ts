/*
 * Applies order results to storage and announces them through engine.onProcess. onTr_OrderRes
 * picks a handler by operation, and each handler runs a block through applyOrder before raising
 * its event, so a listener finds storage already changed. Changes and deletions then close a
 * waiting request through endRequest; an execution raises no such closing event. linkPosition
 * comes last and ties the orders to the position they belong to.
 */
import { ClOperType, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { sprintf, toDateTimeS } from "#/core/format";
import { Int64, type OrderId, type OrderKey } from "#/core/ids";
import { loadString } from "#/core/strings";
import { TOperType, TOrdNum, type TranOrderRes, TSimpleOrderOperType } from "#/protocol/messages/orderResult";
import { TOrder } from "#/protocol/model/positions";
import { subscribeQuote } from "../account/quotes";
import type { Engine } from "../Engine";
import type { TRequest } from "./registry";
import { executionText } from "./resultTexts";

const { sotDeleteOrder, sotExecOrder } = TSimpleOrderOperType;

/** Something became of a group of orders, at the user's wish or by itself. */
export async function onTr_OrderRes(engine: Engine, result: TranOrderRes): Promise<void> {
  const request = engine.getRequest(result.operId);
  // The blocks keep their numbering order, which matters later: the last valid one supplies the
  // time, the id or the deal.
  const blocks = [TOrdNum.OrdNum0, TOrdNum.OrdNum1, TOrdNum.OrdNum2]
    .map((number) => result.getOrder(number))
    .filter((block) => block.valid());

  switch (result.operType) {
    case TOperType.optSetOrder:
      await changeOrders(engine, result, blocks, request, ClOperType.eSetOrder);
      break;
    case TOperType.optChangeOrder:
      await changeOrders(engine, result, blocks, request, ClOperType.eChangeOrder);
      break;
    case TOperType.optCancelOrder:
      await changeOrders(engine, result, blocks, request, ClOperType.eDeleteOrder);
      break;
    case TOperType.optExecOrder:
      await executeOrders(engine, result, blocks, request);
      break;
    case TOperType.optDeleteOrder_ByUser:
    case TOperType.optDeleteOrder_ByMargin:
    case TOperType.optDeleteOrder_ByVol:
    case TOperType.optDeleteOrder_ByTimeout:
      await deleteOrders(engine, result, blocks, request);
      break;
  }
  // Runs after each kind of operation, even one that the switch does not list, and does nothing
  // unless a block names a deal whose position is held.
  await linkPosition(engine, result, blocks, request);
}

type Block = TranOrderRes.TOrder;

/** Takes the order into the model, or out of it when this is its end. */
function applyOrder(
  engine: Engine,
  result: TranOrderRes,
  block: Block,
  ends: readonly TSimpleOrderOperType[],
): TOrder {
  // The order is built even when it is about to be removed, since changeOrders reads its id and
  // times afterwards. setByOrderRes has to run before the id is used.
  const order = new TOrder();
  order.type = result.type;
  order.idCurrency = result.curId;
  order.duration = result.duration;
  order.pszLogin = result.strLogin;
  order.setByOrderRes(block);
  // The caller decides what counts as an end: deleteOrders passes only sotDeleteOrder, the others
  // sotExecOrder as well. Whatever is not in the list, such as sotActivateOrder, is stored.
  if (ends.includes(block.SimpleOperType)) {
    engine.storage.deleteOrder(order.idOrder.get());
  } else {
    engine.storage.addOrder(order);
    subscribeQuote(engine, result.curId);
  }
  return order;
}

const orderEvent = (code: ClOperType, result: TranOrderRes, request: TRequest, order: OrderId) =>
  appEvent(code, {
    operId: request.OperId,
    objectId: result.curId,
    extra: order.get(),
    text1: request.Description,
  });

/** The end of a request for an order; `extra` tells whether any order came of it. */
async function endRequest(
  engine: Engine,
  result: TranOrderRes,
  request: TRequest,
  handled: boolean,
  text1 = "",
): Promise<void> {
  // A result that nobody asked for has raised its order events by now, and there is no request
  // left to close.
  if (!request.valid()) return;
  await engine.onProcess(
    appEvent(ClOperType.eMakeOrder, {
      operId: request.OperId,
      objectId: result.curId,
      extra: Number(handled),
      text1,
    }),
  );
}

async function changeOrders(
  engine: Engine,
  result: TranOrderRes,
  blocks: Block[],
  request: TRequest,
  event: ClOperType.eSetOrder | ClOperType.eChangeOrder | ClOperType.eDeleteOrder,
): Promise<void> {
  // Stays undefined when the result has no blocks: the text then starts with a bare line break,
  // and eMakeOrder carries extra 0.
  let last: TOrder | undefined;
  for (const block of blocks) {
    last = applyOrder(engine, result, block, [sotDeleteOrder, sotExecOrder]);
    await engine.onProcess(orderEvent(event, result, request, last.idOrder));
  }
  const isCancelled = event === ClOperType.eDeleteOrder;
  // A cancellation reports when the order closed, the other two when it was set. With several
  // blocks it is the last one's time.
  const time = isCancelled ? last?.tmClose : last?.tmSet;
  const done = isCancelled
    ? loadString("IDS_DELETE_ORDER_SUCCESS")
    : sprintf(
        loadString(event === ClOperType.eSetOrder ? "IDS_SET_ORDER_SUCCESS" : "IDS_CHANGE_ORDER_SUCCESS"),
        kindText(result.type),
      );
  const text = `${time ? toDateTimeS(time) : ""}\n${done} ${request.Description}`;
  await endRequest(engine, result, request, last !== undefined, text);
}

/**
 * Holds keys rather than texts, so loadString runs each time a message is built. A type that is
 * missing here leaves the kind empty in the message.
 */
const KINDS: ReadonlyMap<number, string> = new Map([
  [TOrdType.otPending, "IDS_PENDING"],
  [TOrdType.otOCO, "IDS_OCO"],
  [TOrdType.otActivation, "IDS_ACTIVATION"],
  [TOrdType.otPosition, "IDS_POSITION"],
]);

function kindText(type: number): string {
  const key = KINDS.get(type);
  return key ? loadString(key) : "";
}

async function deleteOrders(
  engine: Engine,
  result: TranOrderRes,
  blocks: Block[],
  request: TRequest,
): Promise<void> {
  // All the orders are applied before the single event, which names the last one: an expired pair
  // 1 and 2 raises eDeleteOrder for 2 alone.
  for (const block of blocks) applyOrder(engine, result, block, [sotDeleteOrder]);
  const last = blocks.at(-1);
  if (last) await engine.onProcess(orderEvent(ClOperType.eDeleteOrder, result, request, last.Id));
  await endRequest(engine, result, request, last !== undefined);
}

async function executeOrders(
  engine: Engine,
  result: TranOrderRes,
  blocks: Block[],
  request: TRequest,
): Promise<void> {
  const currency = engine.storage.getCurrency(result.curId);
  for (const block of blocks) {
    const order = applyOrder(engine, result, block, [sotDeleteOrder, sotExecOrder]);
    // Raised for each block, also for one that applyOrder has just stored, and ahead of any
    // eExecuteOrder.
    await engine.onProcess(orderEvent(ClOperType.eDeleteOrder, result, request, order.idOrder));

    // The trigger of an activation order makes no deal: it only places the orders behind it.
    const isTrigger = result.type === TOrdType.otActivation && block.SubType === TOrdSubtype.osbtFirst;
    if (block.SimpleOperType !== sotExecOrder || isTrigger) continue;
    const { Id: id, Vol1ABS: volume, PriceABS: price, Buy: buy, Lock: lock } = block;
    const text1 = executionText(currency, { id, volume, price, buy, lock });
    await engine.onProcess(appEvent(ClOperType.eExecuteOrder, { objectId: result.curId, text1 }));
  }
}

/** A waiting order that belongs to a position is its stop loss or take profit; one that no longer waits is not. */
async function linkPosition(
  engine: Engine,
  result: TranOrderRes,
  blocks: Block[],
  request: TRequest,
): Promise<void> {
  const bound = blocks.filter((block) => block.BoundDealId.valid());
  const currency = engine.storage.getCurrency(result.curId);
  // The last bound block picks the position for all of them, so the bound blocks of one result are
  // taken to share a deal.
  const deal = bound.at(-1)?.BoundDealId.get();
  const position = deal && currency.positions.get(deal);
  if (!position) return;

  for (const block of bound) {
    const link = block.Limit ? position.idOrder_TakeProfit : position.idOrder_StopLoss;
    // The state must be osWait exactly; osWait combined with osCancelled falls through to the
    // branch that empties the link.
    if (block.State === TOrdState.osWait) link.copy(block.Id);
    // The order that replaces this one may have been named first.
    else if (link.get() === block.Id.get()) link.copy(new Int64<OrderKey>());
  }
  currency.addPosition(position);
  subscribeQuote(engine, result.curId);
  await engine.onProcess(
    appEvent(ClOperType.eOpenPositions, {
      operId: request.OperId,
      objectId: result.curId,
      extra: deal,
    }),
  );
}
