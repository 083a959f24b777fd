import { TOrdSubtype, TOrdType } from "#/core/enums";
import type { OrderKey } from "#/core/ids";
import { _TRATE_NULL_ } from "#/core/nulls";
import { TOrder, type TPosition } from "#/protocol/model/positions";
import type { Storage } from "#/protocol/model/storage";

/**
 * What is edited when the user picks an order: the position for its stop loss and take profit, else the order
 * as a whole, that is its first leg. Undefined when the account no longer holds it.
 */
export function orderToEdit(storage: Storage, id: OrderKey): TPosition | TOrder | undefined {
  const order = storage.getOrder(id);
  if (!order.valid()) return undefined;

  const isSecond = order.subType === TOrdSubtype.osbtSecond;
  if (order.type === TOrdType.otPosition || (order.type === TOrdType.otPending && isSecond && order.active)) {
    const position = storage.getPositionEx(order.boundDealId.get());
    return position.valid() ? position : undefined;
  }
  if (!isSecond) return new TOrder(order);

  const first = storage.getOrder(order.idRefOrder1.get());
  if (first.valid()) return new TOrder(first);

  // The first leg is done: what remains is edited as an order of its own that refers to itself.
  const alone = new TOrder(order);
  alone.idRefOrder1.copy(order.idOrder);
  alone.idOrder.empty();
  alone.subType = TOrdSubtype.osbtFirst;
  alone.priceABS = order.type === TOrdType.otActivation ? _TRATE_NULL_ : 0;
  return alone;
}
