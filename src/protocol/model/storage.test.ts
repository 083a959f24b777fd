/*
 * Checks the storage's rules in memory, without files or a connection: which objects are copied or
 * shared, in what order entries stand, and what a clearing leaves. Each test builds its own model
 * with a chart depth of 3, so no state passes between them.
 */
import { expect, test } from "vitest";
import { type DealKey, type InstrumentId, Int64, type OrderKey } from "#/core/ids";
import { rateIs_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";
import { TranOrderRes } from "#/protocol/messages/orderResult";
import {
  TrRec_CurDict3,
  TrRec_GraphBar,
  TrRec_OrdHist4,
  TrRec_TTAccHist4,
} from "#/protocol/messages/records";
import { TBar } from "./bars";
import { TOrder } from "./positions";
import { Storage } from "./storage";

const instrument = (id: number) => id as InstrumentId;
const orderId = (low: number) => new Int64<OrderKey>(low, 0);
const key = (id: number) => id as OrderKey;

function bar(closePrice: number, interval = 5): TBar {
  const result = new TBar();
  result.idCurrency = instrument(12);
  result.interval = interval;
  result.closePrice = closePrice;
  return result;
}

test("instruments keep the order in which they came, and what is live when their dictionary comes again", () => {
  const model = new Storage({ chart_depths: 3 });
  const added = [12, 5, 12].map((id) => {
    const isNew = model.addCurrency(new TrRec_CurDict3({ IdCurrency: instrument(id), Name: `#${id}` }));
    // The quote is written on first arrival alone, so finding 12 after the third record shows that
    // `addCurrency` refills the held object instead of replacing it.
    if (isNew) model.getCurrency(instrument(id)).bid = id;
    return isNew;
  });
  expect(added).toEqual([true, true, false]);
  expect(model.getCurrency(instrument(12)).bid).toBe(12);
  expect([...model.currencies.keys()]).toEqual([12, 5]);
  expect(model.getCurrencyName(instrument(4))).toBe("???");
  expect(model.getCurrency(instrument(0)).valid()).toBe(false);
  // Instrument 4 is not held, so the storage's own empty position answers; instrument 5 is held
  // and answers with a different object.
  expect(model.getPosition(instrument(4), 1 as DealKey)).toBe(model.emptyPosition);
  expect(model.getPosition(instrument(5), 1 as DealKey)).not.toBe(model.emptyPosition);
});

test("orders are copied in and changed in place", () => {
  const model = new Storage({ chart_depths: 3 });
  model.insertOrder(new TrRec_OrdHist4({ Id: orderId(1), CurId: instrument(12), Stop: true, Login: "me" }));
  const held = model.getOrder(key(1));
  const changed = new TOrder(held);
  // An order block has no `CurId`, so `set` takes the path that leaves instrument and login alone;
  // `Limit: true` makes `stop` false.
  changed.set(new TranOrderRes.TOrder({ Id: orderId(1), Limit: true, PriceABS: 1.5 }));
  expect(held.stop).toBe(true);
  expect(model.addOrder(changed)).toBe(false);
  expect(held).toEqual(changed);
  expect(held).toMatchObject({ stop: false, priceABS: 1.5, pszLogin: "me", idCurrency: 12 });
  // Equal in value but separate objects: with a shared id, a later change to `changed` would alter
  // the stored order.
  expect(held.idOrder).not.toBe(changed.idOrder);
  expect([model.deleteOrder(key(1)), model.deleteOrder(key(1))]).toEqual([true, false]);
  expect(model.getOrder(key(1)).valid()).toBe(false);
});

test("the chart holds its depth: history stops there, a new bar pushes the oldest out", () => {
  const model = new Storage({ chart_depths: 3 });
  model.setCurrGraphBar(bar(1));
  const added = [2, 3, 4].map((CloseBid) =>
    model.addGraphBar(instrument(12), new TrRec_GraphBar({ CloseBid, Tm: new CTTime() })),
  );
  // Bar 1 takes the first of 3 places, 2 and 3 fill the rest, and 4 is refused. The front insert
  // below then gives 0, 1, 2, 3 and drops 3.
  expect(added).toEqual([true, true, false]);
  model.setGraphBar(bar(0), true);
  model.graph_bars[0].setAskPrice(9);
  model.setCurrGraphBar(bar(0.5));
  expect(model.graph_bars.map(({ closePrice }) => closePrice)).toEqual([0.5, 1, 2]);
  expect(model.graph_bars[0].closePriceAsk).toBe(9);
  // The ask price outlives `setCurrGraphBar`, but the copying constructor does not carry it over.
  expect(rateIs_NL(new TBar(model.graph_bars[0]).closePriceAsk)).toBe(true);

  model.setCurrentBar(bar(7));
  expect(model.getCurrentBar(instrument(12), 5).closePrice).toBe(7);
  expect(model.getCurrentBar(instrument(12), 15).valid()).toBe(false);
});

test("history rows count from 1 after each clearing, and figures outlive the account's lists", () => {
  const model = new Storage({ chart_depths: 3 });
  for (const login of ["a", "b"]) {
    model.addOrdHistory(new TrRec_OrdHist4({ Id: orderId(3), Login: login }));
    // 4294967295 is above zero, so the second row gets false only because `intIs_NL` counts it as
    // null.
    model.addAccHistory(new TrRec_TTAccHist4({ idbroker: login === "a" ? 7 : 4294967295 }));
  }
  expect(model.getOrdHistory(key(3)).login).toBe("a");
  expect([...model.acchistories.values()].map(({ index, bybroker }) => [index, bybroker])).toEqual([
    [1, true],
    [2, false],
  ]);
  model.margin.balance = 100;
  model.clear();
  model.addAccHistory(new TrRec_TTAccHist4());
  // `clear` restarts the row counter together with the rows, so the next row is 1 and not 3.
  expect([...model.acchistories.keys()]).toEqual([1]);
  expect(model.ordhistories.size).toBe(0);
  expect(model.margin.balance).toBe(100);
});
