import { toDealRequestDescription } from "#/core/descriptions";
import { fromNumber, fromRate, fromVolume, sprintf, toDateTimeS } from "#/core/format";
import type { DealId, OrderId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { isRTL, loadString } from "#/core/strings";
import type { CTTime } from "#/core/time";
import type { TCurrency } from "#/protocol/model/currency";

export const executedOrderText = (order: OrderId): string =>
  sprintf(loadString("IDS_EXECUTE_ORDER_SUCCESS"), fromNumber(order.get()));

/** The order that was executed and the deal that it made. */
export function executionText(
  { name, decDigCount }: TCurrency,
  order: { id: OrderId; volume: number; price: number; buy: boolean; lock: boolean },
): string {
  const deal = toDealRequestDescription(
    name,
    decDigCount,
    Math.abs(order.volume),
    order.price,
    order.buy,
    order.lock,
    _TRATE_NULL_,
    _TRATE_NULL_,
    _LONG_NULL_,
  );
  return `${executedOrderText(order.id)} ${deal}`;
}

/**
 * An amount gained or lost with its sign; nothing gained counts as lost. Right-to-left languages put the sign behind
 * it. There it is isolated: a Latin word before it would turn the two round.
 */
export function signedAmount(amount: number): string {
  const sign = amount > 0 ? "+" : "-";
  const text = fromVolume(Math.abs(amount));
  return isRTL() ? `\u2067${text}${sign}\u2069` : sign + text;
}

/** How the account of a deal begins: when it was, and on which instrument. */
export function dealHeading(
  { name }: TCurrency,
  { ttmDeal, idOrder }: { ttmDeal: CTTime; idOrder: OrderId },
): string {
  const heading = idOrder.valid()
    ? sprintf(loadString("IDS_OPEN_POSITION_BY_ORD_HEADER_FORMAT"), fromNumber(idOrder.get()), name)
    : sprintf(loadString("IDS_OPEN_POSITION_HEADER_FORMAT"), name);
  return `${toDateTimeS(ttmDeal)}\n${heading} `;
}

/** A position that the deal has opened or closed. */
export function dealLine(
  { decDigCount }: TCurrency,
  { dealId, vol1 }: { dealId: DealId; vol1: number },
  kind: string,
  rate: number,
): string {
  const side = loadString(vol1 > 0 ? "IDS_BUY" : "IDS_SELL");
  const price = `${loadString("IDS_AT")} ${fromRate(rate, decDigCount)}`;
  return `\n#${fromNumber(dealId.get())} ${kind}, ${side} ${fromVolume(Math.abs(vol1))} ${price}`;
}

export const referenceText = (reference: string): string =>
  `, ${loadString("IDS_REF")}${isRTL() ? `${reference}#` : `#${reference}`}`;
