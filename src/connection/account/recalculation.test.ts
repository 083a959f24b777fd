/*
 * Checks how the account's figures, an instrument's totals and trailing stops follow from what the
 * server tells. Messages go in through account.tell, which gives back the events they raised, and
 * the expectations then read the model in account.engine. One account serves all the tests, so
 * most of them clear the positions they opened before the next one runs.
 */
import { afterAll, beforeAll, expect, test } from "vitest";
import { _LONG_NULL_, volumeIs_NL } from "#/core/nulls";
import { TranTTAccSettings, TranTTBalanceChanged } from "#/protocol/messages/account";
import { TranTTQuote } from "#/protocol/messages/records";
import { TranTTCurPLvb, TranTTMargOPvb } from "#/protocol/messages/session";
import { TOrder, TPosition } from "#/protocol/model/positions";
import { at, brief, dealId, EURUSD, GBPUSD, orderId, TestAccount } from "../testing/testAccount";
import { recalcCurrencyDataByPositions } from "./recalculation";

let account: TestAccount;
beforeAll(async () => {
  account = await TestAccount.open();
});
afterAll(() => account.close());

const profit = (curID: typeof EURUSD, fPL_VB_cur: number) => new TranTTCurPLvb({ curID, fPL_VB_cur });
const margin = (OP1MargABS_VB_acc: number) => new TranTTMargOPvb({ OP1MargABS_VB_acc });

/**
 * Puts a position straight into the model, without a message, so no total changes until something
 * recalculates it. vol2 has the opposite sign of vol1: 1000 at 1.2 gives -1200.
 */
function open(id: number, vol1: number, rate: number, instrument = GBPUSD): TPosition {
  const position = new TPosition();
  position.idDeal.copy(dealId(id));
  position.vol1 = vol1;
  position.vol2 = -vol1 * rate;
  account.engine.getCurrency(instrument).addPosition(position);
  return position;
}

test("the account's figures follow from balance, profits and the margin held", async () => {
  const { margin: figures } = account.engine.storage;
  open(1, 1000, 1.2);
  open(2, 1000, 1.2, EURUSD);
  const events = await account.tell(profit(EURUSD, 30), profit(GBPUSD, -10), margin(5000));
  expect(events.map(brief)).toEqual(["eChangeMarginData", "eChangeMarginData", "eChangeMarginData"]);
  // The profits add up to 30 - 10 = 20, so equity is 1020. A margin sum of 5000 at leverage 100
  // needs 50, which gives a level of 1020 / 50 * 100 = 2040 and 970 free.
  expect(figures).toMatchObject({
    balance: 1000,
    profitLoss: 20,
    equity: 1020,
    neededMargin: 50,
    marginLevel: 2040,
    freeMargin: 970,
    maxAvailablePosition: 97000,
  });

  await account.tell(new TranTTBalanceChanged({ balance: 20 }));
  // Equity of 40 against 50 needed would leave -10 free, and the floor of 0 holds here.
  expect(figures).toMatchObject({ equity: 40, marginLevel: 80, freeMargin: 0, maxAvailablePosition: 0 });

  // A profit told for an instrument without positions must not count, so 1827.7 leaves the sum at
  // 0.
  for (const id of [EURUSD, GBPUSD]) account.engine.getCurrency(id).clearPositions();
  await account.tell(profit(EURUSD, 1827.7));
  expect(figures).toMatchObject({ profitLoss: 0, equity: 20 });

  const terms = [200, 0, _LONG_NULL_].map((leverage) => new TranTTAccSettings({ leverage }));
  // Four messages raise two events: leverage 0 and the null marker leave the 200 in place and
  // report nothing. The needed margin is then 1000 / 200 = 5.
  const changed = await account.tell(margin(1000), ...terms);
  expect(changed.map(brief)).toEqual(["eChangeMarginData", "eChangeMarginData"]);
  expect(figures).toMatchObject({
    leverage: 200,
    neededMargin: 5,
    freeMargin: 15,
    maxAvailablePosition: 3000,
  });

  // Set directly, since a message with 0 does not get this far. Without leverage the needed margin
  // is unknown, not infinite.
  figures.leverage = 0;
  await account.tell(margin(5000));
  expect(figures.marginLevel).toBe(0);
  expect([figures.neededMargin, figures.freeMargin, figures.maxAvailablePosition].every(volumeIs_NL)).toBe(
    true,
  );
});

test("an instrument's totals keep buys and sells apart", async () => {
  const currency = account.engine.getCurrency(GBPUSD);
  open(1, 100000, 1.2);
  open(2, -40000, 1.2);
  await recalcCurrencyDataByPositions(account.engine, currency);
  // The sell's vol2 is +48000, and sums of vol2 are split by its own sign, so it lands in
  // vol2TotalBuy. The average is 72000 / 60000 = 1.2.
  expect(currency).toMatchObject({
    vol1Total: 60000,
    vol1TotalBuy: 100000,
    vol1TotalSell: -40000,
    vol2TotalBuy: 48000,
    averageTotalPositionRate: 1.2,
  });
  currency.deletePosition(dealId(1).get());
  // The same id replaces the earlier sell of 40000. Now -100000 and 100000 cancel out, and a total
  // of 0 has no average rate.
  open(2, -100000, 1.2);
  open(3, 100000, 1.2);
  await recalcCurrencyDataByPositions(account.engine, currency);
  expect(currency.vol1Total).toBe(0);
  expect(volumeIs_NL(currency.averageTotalPositionRate)).toBe(true);
  currency.clearPositions();
  await recalcCurrencyDataByPositions(account.engine, currency);
  expect(volumeIs_NL(currency.vol1Total)).toBe(true);
});

// Prices travel as 32-bit floats, which are a little off.
test("a large position's profit counts whole points", async () => {
  const position = open(5, 10_000_000, 1.1);
  await account.tell(new TranTTQuote({ CurID: GBPUSD, Bid: 1.10049, Ask: 1.10069 }));
  // The bid is 0.00049 above the opening rate: 49 points, and 0.00049 * 10,000,000 = 4900.
  expect(position).toMatchObject({ profitLoss2: 4900, profitLossPips: 49 });
  account.engine.getCurrency(GBPUSD).clearPositions();
});

// Each price has the stop expected after it, undefined while the stop does not trail yet. For the
// buy, 49 points are too few, 50 start it at 1.1005 - 0.0005 = 1.1, 1.1008 pulls it to 1.1003, and
// the fall to 1.1002 leaves it there.
test.each([
  ["follows a buy's bid", 1, true, [1.10049, 1.1005, 1.1008, 1.1002], [undefined, 1.1, 1.1003, 1.1003]],
  ["follows a sell's ask", -1, true, [1.09951, 1.0995, 1.0992, 1.0998], [undefined, 1.1, 1.0997, 1.0997]],
  ["stays when it is not active", 1, false, [1.1005, 1.1008], []],
])("far enough in profit, a trailing stop %s", async (_, side, active, prices, stops) => {
  const { engine } = account;
  const currency = engine.getCurrency(GBPUSD);
  const position = open(4, side * 100000, 1.1);
  const stop = new TOrder();
  stop.idOrder.copy(orderId(9));
  stop.active = active;
  stop.tsDistance = 50;
  engine.storage.addOrder(stop);
  position.idOrder_StopLoss.copy(orderId(9));

  let second = 10;
  let before: number | undefined;
  for (const [i, price] of prices.entries()) {
    const tmQuote = at(`2024-03-15T10:00:${second++}`);
    // A buy is valued at the bid and a sell at the ask, so the listed price goes to that side.
    const [Bid, Ask] = side > 0 ? [price, price + 0.0002] : [price - 0.0002, price];
    const events = await account.tell(new TranTTQuote({ CurID: GBPUSD, Bid, Ask, tmQuote }));
    const moved = events.map(brief).filter((event) => event.startsWith("eChangeTSOrder"));
    // An event is due just when the expected stop differs from the one before.
    expect(moved).toEqual(stops[i] === before ? [] : ["eChangeTSOrder objectId 12 extra 9"]);
    const { priceABS, tsActive } = engine.storage.getOrder(orderId(9).get());
    expect(tsActive).toBe(stops[i] !== undefined);
    if (stops[i] !== undefined) expect(priceABS).toBeCloseTo(stops[i], 6);
    before = stops[i];
  }
  currency.clearPositions();
  engine.storage.clearOrders();
});
