import { ClOperType, QM } from "#/core/enums";
import { appEvent } from "#/core/events";
import { _TVOLUME_NULL_, intIs_NL, isVolZero, rateIs_NL, volumeIs_NL } from "#/core/nulls";
import { round, roundD } from "#/core/numbers";
import type { TranTTCurPLvb, TranTTMargOPvb } from "#/protocol/messages/session";
import type { TCurrency } from "#/protocol/model/currency";
import type { TOrder, TPosition } from "#/protocol/model/positions";
import type { Engine } from "../Engine";

/** Equity, free margin and what follows from them, with this balance. */
export function applyBalance(engine: Engine, balance: number): void {
  const { margin } = engine.storage;
  margin.balance = balance;
  margin.equity = volumeIs_NL(balance) ? _TVOLUME_NULL_ : balance + margin.profitLoss;
  if (volumeIs_NL(margin.equity) || volumeIs_NL(margin.neededMargin)) {
    margin.marginLevel = 0;
    margin.freeMargin = margin.maxAvailablePosition = _TVOLUME_NULL_;
    return;
  }
  margin.marginLevel = margin.neededMargin > 0 ? round((margin.equity / margin.neededMargin) * 100, 2) : 0;
  margin.freeMargin = Math.max(margin.equity - margin.neededMargin, 0);
  margin.maxAvailablePosition = margin.freeMargin * margin.leverage;
}

/** The account's figures from the profits of all open positions and the margin that the server holds. */
export function recalcMarginData(engine: Engine): void {
  const { margin, currencies } = engine.storage;
  margin.profitLoss = 0;
  for (const { positions, profitLossBalTotal } of currencies.values()) {
    // The server may tell a profit once more when the last position has just closed.
    if (positions.size > 0 && !volumeIs_NL(profitLossBalTotal)) margin.profitLoss += profitLossBalTotal;
  }
  const unknown = margin.leverage === 0 || volumeIs_NL(margin.marginSumOpenPosition);
  margin.neededMargin = unknown ? _TVOLUME_NULL_ : margin.marginSumOpenPosition / margin.leverage;
  applyBalance(engine, margin.balance);
}

/** The instrument's totals over its positions; none of them while it has no position. */
export function recalcCurrencyDataByPositions(
  engine: Engine,
  currency: TCurrency,
): Promise<void> | undefined {
  if (!currency.valid()) return;
  const before = currency.vol1Total;
  const start = currency.positions.size > 0 ? 0 : _TVOLUME_NULL_;
  let [buy1, sell1, buy2, sell2, profit] = [start, start, start, start, start];
  let [total1, total2] = [start, start];
  for (const { vol1, vol2, profitLoss2 } of currency.positions.values()) {
    if (vol1 > 0) buy1 += vol1;
    else sell1 += vol1;
    if (vol2 > 0) buy2 += vol2;
    else sell2 += vol2;
    total1 += vol1;
    total2 += vol2;
    profit += profitLoss2;
  }
  currency.vol1Total = total1;
  currency.vol1TotalBuy = buy1;
  currency.vol1TotalSell = sell1;
  currency.vol2Total = total2;
  currency.vol2TotalBuy = buy2;
  currency.vol2TotalSell = sell2;
  currency.profitLoss2Total = profit;
  currency.averageTotalPositionRate = isVolZero(total1)
    ? _TVOLUME_NULL_
    : roundD(-total2 / total1, currency.points);

  if (total1 !== before) return engine.onProcess(appEvent(ClOperType.eQuoteVal1, { objectId: currency.id }));
}

/** Every position's profit at the present price, and the stops that trail it. */
export async function recalcPositions(engine: Engine, currency: TCurrency): Promise<void> {
  if (!currency.valid()) return;
  const { bid, ask, points } = currency;
  for (const position of currency.positions.values()) {
    if (!position.setProfit(bid, ask, points)) continue;
    const order = engine.storage.orders.get(position.idOrder_StopLoss.get());
    if (order?.active && !intIs_NL(order.tsDistance)) await trail(engine, currency, position, order);
  }
}

/**
 * The stop follows the price in this model alone; the server does the same with its own. An activation that does
 * not move the stop is not kept, so it is reported again with the next quote.
 */
async function trail(
  engine: Engine,
  { id, bid, ask, points }: TCurrency,
  position: TPosition,
  order: TOrder,
): Promise<void> {
  const distance = order.tsDistance;
  const direction = position.vol1 > 0 ? 1 : -1;
  const price = direction > 0 ? bid : ask;
  const moved = appEvent(ClOperType.eChangeTSOrder, { objectId: id, extra: order.idOrder.get() });
  const follow = () => {
    order.tsActive = true;
    order.priceABS = price - (direction * distance) / points;
  };

  const activated = !order.tsActive && position.profitLossPips >= distance;
  if (activated) {
    if (rateIs_NL(order.priceABS)) follow();
    await engine.onProcess(moved);
  }
  if ((activated || order.tsActive) && roundD(direction * (price - order.priceABS) * points, 1) > distance) {
    follow();
    await engine.onProcess(moved);
  }
}

/** The server's margin of all open positions. */
export async function onTr_MargOPvb(engine: Engine, message: TranTTMargOPvb): Promise<void> {
  engine.storage.margin.marginSumOpenPosition = message.OP1MargABS_VB_acc;
  recalcMarginData(engine);
  await engine.onProcess(appEvent(ClOperType.eChangeMarginData));
}

/** The server's profit of an instrument in the balance currency. */
export async function onTr_CurPLvb(engine: Engine, message: TranTTCurPLvb): Promise<void> {
  const currency = engine.storage.currencies.get(message.curID);
  if (!currency) return;
  if (currency.profitLossBalTotal !== message.fPL_VB_cur) {
    currency.profitLossBalTotal = message.fPL_VB_cur;
    currency.quoteState |= QM.VOLUME;
  }
  recalcMarginData(engine);
  await engine.onProcess(appEvent(ClOperType.eChangeMarginData));
}
