import { TOrdSubtype, TOrdType } from "#/core/enums";
import { fromNumber, fromNumber1 } from "#/core/format";
import type { Int64, OrderId, OrderKey } from "#/core/ids";
import type { TOrder } from "#/protocol/model/positions";
import type { StorageView } from "#/protocol/model/storageView";

// Working orders come in groups: a pending order with its stop loss and take profit, an OCO pair, an activation order
// with the orders that it brings. The attached ones name their main order as their first link. Once that has gone,
// they stand alone: they are detached, and must be deleted one by one.

type Orders = Pick<StorageView, "orders">;

const isLink = (id: Int64): boolean => id.valid() && !id.isEmpty();
const linksOf = (order: TOrder): OrderId[] => [order.idRefOrder1, order.idRefOrder2].filter(isLink);

const held = (storage: Orders, id: OrderId): TOrder | undefined => storage.orders.get(id.get());

/** The order that this one is attached to. The two of an open position are attached to nothing but each other. */
function mainOf(order: TOrder, storage: Orders): TOrder | undefined {
  const isAttached = order.subType === TOrdSubtype.osbtSecond && order.type !== TOrdType.otPosition;
  return isAttached ? held(storage, order.idRefOrder1) : undefined;
}

/**
 * The orders that head a card of the orders page. Those of open positions are shown with their positions,
 * and so are active legs, whose main order has become a position.
 */
export function orderCards(storage: Orders): TOrder[] {
  const seen = new Set<OrderKey>();
  const cards: TOrder[] = [];
  for (const order of storage.orders.values()) {
    if (mainOf(order, storage) || seen.has(order.idOrder.get())) continue;
    const isActiveLeg =
      order.type === TOrdType.otPending && order.subType === TOrdSubtype.osbtSecond && order.active;
    if (order.type !== TOrdType.otPosition && !isActiveLeg) cards.push(order);
    for (const id of [order.idOrder, ...linksOf(order)]) seen.add(id.get());
  }
  return cards;
}

export interface DeletionPlan {
  /** The orders that will be gone, for the user to read; the one asked for comes first. */
  readonly ids: readonly OrderKey[];
  /** One request each; a group with its main order goes with that one. */
  readonly requests: readonly TOrder[];
}

export function deletionPlan(order: TOrder, storage: Orders): DeletionPlan {
  const partner = detachedPartner(order, storage);
  if (partner) return { ids: [order.idOrder.get(), partner.idOrder.get()], requests: [order, partner] };
  return { ids: [order.idOrder.get(), ...goesWith(order, storage).map((id) => id.get())], requests: [order] };
}

/** The other order of a group that has no main order any more. */
function detachedPartner(order: TOrder, storage: Orders): TOrder | undefined {
  const { type, subType, idRefOrder1, idRefOrder2 } = order;
  const isMain = subType === TOrdSubtype.osbtFirst;
  if (type === TOrdType.otPosition) return held(storage, isLink(idRefOrder1) ? idRefOrder1 : idRefOrder2);
  if (type === TOrdType.otActivation && !isMain)
    return held(storage, idRefOrder1) ?? held(storage, idRefOrder2);
  if (type === TOrdType.otPending && !isMain) return held(storage, idRefOrder2);
  return undefined;
}

function goesWith(order: TOrder, storage: Orders): OrderId[] {
  if (order.type === TOrdType.otOCO) return [order.idRefOrder2].filter(isLink);
  if (order.subType !== TOrdSubtype.osbtFirst || order.type === TOrdType.otPosition) return [];
  const links = linksOf(order);
  return links.length === 2 ? links : links.filter((id) => held(storage, id));
}

/** "#12, #13" */
export const orderNumbers = (ids: readonly OrderKey[]): string => ids.map(fromNumber1).join(", ");

/** "12, 13" */
export const plainOrderNumbers = (ids: readonly OrderKey[]): string => ids.map(fromNumber).join(", ");

/** One request, and the orders that it removes. */
export interface Deletion {
  readonly order: TOrder;
  readonly ids: readonly OrderKey[];
}

/** The requests that delete every working order, those of open positions included. */
export function deleteEverything(storage: Orders): Deletion[] {
  const taken = new Set<OrderKey>();
  const deletions: Deletion[] = [];
  for (const met of storage.orders.values()) {
    // A leg can arrive before its main order, whose deletion takes it along.
    const order = mainOf(met, storage) ?? met;
    if (taken.has(met.idOrder.get()) || taken.has(order.idOrder.get())) continue;
    const { ids, requests } = deletionPlan(order, storage);
    if (requests.length > 1) {
      for (const one of requests) deletions.push({ order: one, ids: [one.idOrder.get()] });
    } else {
      deletions.push({ order, ids });
    }
    for (const id of [order.idOrder, ...linksOf(order)]) taken.add(id.get());
  }
  return deletions;
}
