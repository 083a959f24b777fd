/*
 * Turns orders and positions into the labelled, coloured price lines drawn on the chart. The
 * colours are passed in, so the same functions serve a new view and a later refresh.
 */
import type { ChartColors, OrderLevel, PositionLevel } from "#/chart/view/inputs";
import { TOrdSubtype, TOrdType } from "#/core/enums";
import { sprintf } from "#/core/format";
import { rateIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TOrder, TPosition } from "#/protocol/model/positions";

const side = (buy: boolean) => loadString(buy ? "IDS_BUY_VERB" : "IDS_SELL_VERB");

/**
 * The first match decides. A pending order with subtype osbtSecond reads as stop loss or take
 * profit, by its stop flag; with another subtype it falls through to the common text, such as buy
 * and limit. The order's id always fills the format's first place.
 */
function getOrderLevelText({ idOrder, type, subType, buy, stop }: TOrder): string {
  const label = (format: string, ...words: string[]) => sprintf(loadString(format), idOrder.get(), ...words);
  if (type === TOrdType.otPosition || (type === TOrdType.otPending && subType === TOrdSubtype.osbtSecond)) {
    return label("IDS_POSITION_ORDER_CHART_FORMAT", loadString(stop ? "IDS_STOP_LOSS" : "IDS_TAKE_PROFIT"));
  }
  if (type === TOrdType.otActivation && subType === TOrdSubtype.osbtFirst) {
    return label("IDS_ACTIVATION_ORDER_CHART_FORMAT");
  }
  return label("IDS_COMMON_ORDER_CHART_FORMAT", side(buy), loadString(stop ? "IDS_STOP" : "IDS_LIMIT"));
}

/** A line for each order that is active and has a price. */
export const getOrders = (orders: readonly TOrder[], colors: ChartColors): OrderLevel[] =>
  orders
    .filter(({ active, priceABS }) => active && !rateIs_NL(priceABS))
    .map((order) => ({
      priceABS: order.priceABS,
      description: getOrderLevelText(order),
      buy: order.buy,
      color: order.buy ? colors.orderColorBuy : colors.orderColorSell,
    }));

/**
 * The sign of vol1 gives the side: 5 is labelled and coloured as a buy, -3 as a sell. Unlike
 * orders, positions are not filtered.
 */
export const getPositions = (positions: readonly TPosition[], colors: ChartColors): PositionLevel[] =>
  positions.map(({ openRate, vol1, idDeal }) => ({
    openRate,
    vol1,
    description: `ID ${idDeal.get()} ${side(vol1 > 0)}`,
    color: vol1 >= 0 ? colors.positionColorBuy : colors.positionColorSell,
  }));
