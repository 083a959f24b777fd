/*
 * Builds the texts that report an executed order and a signed amount, joining loaded strings with
 * formatted numbers.
 */
import { toDealRequestDescription } from "#/core/descriptions";
import { fromNumber, fromVolume, sprintf } from "#/core/format";
import type { OrderId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_ } from "#/core/nulls";
import { isRTL, loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";

export const executedOrderText = (order: OrderId): string =>
  sprintf(loadString("IDS_EXECUTE_ORDER_SUCCESS"), fromNumber(order.get()));

/** The order that was executed and the deal that it made. */
export function executionText(
  { name, decDigCount }: TCurrency,
  order: { id: OrderId; volume: number; price: number; buy: boolean; lock: boolean },
): string {
  // Direction goes in as order.buy, so the volume drops its sign: -100000 and 100000 are described
  // alike.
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

/** An amount with its sign, which right-to-left languages put behind it. */
export function signedAmount(amount: number): string {
  const sign = amount > 0 ? "+" : "-";
  // The sign is taken off before formatting, so that it can be placed by hand: -250 becomes the
  // text of 250 with "-" before or behind it.
  const text = fromVolume(Math.abs(amount));
  return isRTL() ? text + sign : sign + text;
}
