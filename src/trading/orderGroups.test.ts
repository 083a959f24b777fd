/*
 * Checks how working orders are grouped into cards and into deletion requests. Each case builds a
 * small storage from plain descriptions, then compares the ids of the orders that head a card and
 * the ids that each deletion removes. The order in which a case lists its orders matters, because
 * the functions walk the map in insertion order.
 */
import { expect, test } from "vitest";
import { TOrdSubtype, TOrdType } from "#/core/enums";
import { Int64, type OrderKey } from "#/core/ids";
import { TOrder } from "#/protocol/model/positions";
import { deleteEverything, deletionPlan, orderCards, orderNumbers } from "./orderGroups";

const { otPending, otOCO, otActivation, otPosition } = TOrdType;

interface Given {
  id: number;
  type: TOrdType;
  leg?: boolean;
  active?: boolean;
  links?: number[];
}

/**
 * Orders are stored under `idOrder.get()`, the same key by which links are looked up. A link of 0
 * is still an Int64 object and gets assigned, so [0, 5] leaves the first link empty and puts 5 in
 * the second, where an OCO order's partner is read.
 */
function account(...orders: Given[]) {
  const held = new Map<OrderKey, TOrder>();
  for (const { id, type, leg = false, active = false, links = [] } of orders) {
    const order = new TOrder();
    const [link1, link2] = links.map((link) => new Int64<OrderKey>(link, 0));
    Object.assign(order, { idOrder: new Int64(id, 0), type, active });
    order.subType = leg ? TOrdSubtype.osbtSecond : TOrdSubtype.osbtFirst;
    if (link1) order.idRefOrder1 = link1;
    if (link2) order.idRefOrder2 = link2;
    held.set(order.idOrder.get(), order);
  }
  return { orders: held };
}

/**
 * Each exit names its main order first and the other exit second; mainOf() and the search for a
 * detached partner rely on these positions.
 */
const main = { id: 1, type: otPending, links: [2, 3] };
const stop = { id: 2, type: otPending, leg: true, links: [1, 3] };
const profit = { id: 3, type: otPending, leg: true, links: [1, 2] };

const summary = (storage: ReturnType<typeof account>) =>
  deleteEverything(storage).map(({ order, ids }) => [order.idOrder.get(), ids.join()]);

// The columns are name, orders, ids heading a card, and deletions as [order requested, ids
// removed]. With its main order held, a leg leads to one request for the group; without it, 2 and
// 3 need a request each. In the last case a single link to an order that is not held is left out
// of the ids.
test.each([
  ["a pending order with its exits", [main, stop, profit], [1], [[1, "1,2,3"]]],
  ["the same, its exits met first", [stop, profit, main], [1], [[1, "1,2,3"]]],
  [
    "exits whose order has gone",
    [stop, profit],
    [2],
    [
      [2, "2"],
      [3, "3"],
    ],
  ],
  ["an exit of what is a position now", [{ ...stop, active: true, links: [1] }], [], [[2, "2"]]],
  [
    "an OCO pair",
    [
      { id: 4, type: otOCO, links: [0, 5] },
      { id: 5, type: otOCO, leg: true, links: [0, 4] },
    ],
    [4],
    [[4, "4,5"]],
  ],
  [
    "an activation order with two children",
    [
      { id: 6, type: otActivation, links: [7, 8] },
      { id: 7, type: otActivation, leg: true, links: [6, 8] },
      { id: 8, type: otActivation, leg: true, links: [6, 7] },
    ],
    [6],
    [[6, "6,7,8"]],
  ],
  [
    "the exits of an open position",
    [
      { id: 9, type: otPosition, links: [10] },
      { id: 10, type: otPosition, leg: true, links: [9] },
    ],
    [],
    [
      [9, "9"],
      [10, "10"],
    ],
  ],
  ["an order whose exit has not arrived", [{ ...main, links: [2] }], [1], [[1, "1"]]],
] as [string, Given[], number[], unknown[]][])("%s: cards and deletions", (_, orders, cards, deletions) => {
  const storage = account(...orders);
  expect(orderCards(storage).map((order) => order.idOrder.get())).toEqual(cards);
  expect(summary(storage)).toEqual(deletions);
});

test("a detached leg is deleted with its partner, each by a request of its own", () => {
  // Order 1 is not held, so 2 heads the only card and finds 3 through its second link.
  const storage = account(stop, profit);
  const [card] = orderCards(storage);
  const plan = deletionPlan(card as TOrder, storage);
  expect(plan.requests.map((order) => order.idOrder.get())).toEqual([2, 3]);
  expect(orderNumbers(plan.ids)).toBe("#2, #3");
});
