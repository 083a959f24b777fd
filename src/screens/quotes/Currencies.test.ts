/*
 * Drives the instrument editor without a view and checks its rows, the stored order and the
 * requests that reach the test market. Those requests and the closing of the editor land in one
 * log, so one comparison shows both what happened and in which order. To play an answer that
 * changes a subscription, a test first sets the state of the currency and then tells the editor of
 * the event, because the editor reads the state when the event arrives. The letters A to D stand
 * for the ids 1 to 4, which links the rows to the stored text.
 */
import { beforeEach, expect, test } from "vitest";
import { REG_QUOTES_ORDER } from "#/connection/settings/names";
import { ClOperType, ePreUnSubscribe, eSubscribed, eUnSubscribed } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { getSettingValue, setSettingValue } from "#/core/settings";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { Market, tell } from "#/trading/testMarket";
import { Currencies, SORT_BY_NAME } from "./Currencies";

/**
 * Must be the section that the editor gets for the login of the test market, or the tests would
 * read and write an order that the editor does not use.
 */
const SECTION = "LOGIN_anna";
const stored = () => getSettingValue(SECTION, REG_QUOTES_ORDER, "");
const [A, B, C, D] = [1, 2, 3, 4] as InstrumentId[];

beforeEach(() => setPlatform(createNodePlatform()));

/** Four instruments, A to D; the chart shows C. */
async function edit({ order = "1;2;3;4" } = {}) {
  // Stored before the editor is shown, since shown() is where the order is read.
  await setSettingValue(SECTION, REG_QUOTES_ORDER, order);
  const market = new Market();
  market.add(A, "A", { fullname: "odd" });
  market.add(B, "B", { fullname: "even" });
  market.add(C, "C", { fullname: "odd" });
  market.add(D, "D", { fullname: "even" });
  market.kernel.chart_currency = C;
  const editor = new Currencies({ root: market.root, cancel: () => void market.log.push("closed") });
  await editor.shown();
  return { market, editor, shown: () => editor.rows.map((row) => row.name).join("") };
}

test("dragging among found rows leaves the hidden ones where they are; only the arrow stores it", async () => {
  const { market, editor, shown } = await edit();
  editor.onChangeFilter("EVEN");
  expect(shown()).toBe("BD");
  // D and B share out the second and the fourth place, which B and D had; A and C keep the first
  // and the third, which gives ADCB.
  editor.onDragEnd(editor.rows.toReversed());
  editor.onChangeFilter("");
  expect(shown()).toBe("ADCB");

  // The rows have moved already, but the back key closes without storing. Then commit() stores,
  // has the order applied and closes, and the log proves that sequence.
  expect(editor.onBackPressed()).toBe(true);
  expect([await stored(), market.log]).toEqual(["1;2;3;4", ["closed"]]);
  await editor.commit();
  expect([await stored(), market.log]).toEqual(["1;4;3;2", ["closed", "applyQuotesOrder", "closed"]]);
});

test("sorting turns the direction, and starts downwards; what the order lacks stands last", async () => {
  const { editor, shown } = await edit({ order: "3;1" });
  expect(shown()).toBe("CABD");
  // The direction is turned before sorting, so the first choice gives DCBA. The command -1 leaves
  // the rows alone and sets the direction upwards, hence the choice after it goes down again.
  const seen = [SORT_BY_NAME, SORT_BY_NAME, -1, SORT_BY_NAME].map((command) => {
    editor.onMenu(command);
    return shown();
  });
  expect(seen).toEqual(["DCBA", "ABCD", "ABCD", "DCBA"]);
});

test.each([
  ["some, the chart's among them", [A, C], "", ["1", "3"]],
  ["all: the chart's stays", [A, B, C, D], "", ["1", "2", "4"]],
  ["all found ones, the chart's among them", [A, B, C], "odd", ["1"]],
  ["all found ones, the chart's hidden", [A, B, C, D], "even", ["2", "4"]],
])("removes the ticked: %s", async (_, ticked, filter, removed) => {
  const { market, editor } = await edit();
  // The ticks come before the filter, so some may be hidden later. With "odd", B is ticked but not
  // shown; A and C are all that is shown, both ticked, so the chart's C stays and only 1 is
  // removed.
  for (const id of ticked) editor.onChangeChecked(id);
  editor.onChangeFilter(filter);
  editor.onUnsubscribe();
  expect(market.log).toEqual(removed.map((id) => `unsubscribeQuote ${id}`));
});

test.each([
  ["but the chart's", "", undefined, ["1", "2", "4"]],
  ["but the last, when the chart's is not among them", "even", undefined, ["2"]],
  ["also the chart's, when another is busy", "", B, ["1", "3", "4"]],
])("removes all free ones %s", async (_, filter, busy, removed) => {
  const { market, editor } = await edit();
  // An order makes B busy. As B stays anyway, the list cannot run empty, and the chart's C may go
  // too.
  if (busy) market.order(9, { idCurrency: busy });
  editor.onChangeFilter(filter);
  editor.onUnsubscribeAll();
  expect(market.log).toEqual(removed.map((id) => `unsubscribeQuote ${id}`));
});

test("an instrument that got a position since it was ticked is not removed", async () => {
  const { market, editor } = await edit();
  editor.onChangeChecked(A);
  editor.onChangeChecked(B);
  market.open(1, 1000, A);
  editor.onUnsubscribe();
  // A busy instrument ignores the touch, so A is still in the set of ticks; isChecked() answers
  // false because it asks anew whether A is busy.
  editor.onChangeChecked(A);
  expect(market.log).toEqual(["unsubscribeQuote 2"]);
  expect([editor.isChecked(A), editor.canUnsubscribe]).toEqual([false, false]);
});

test("a row goes with the server's confirmation, and keeps its place after a refusal", async () => {
  const { market, editor, shown } = await edit();
  const [first, second] = [A, B].map((id) => market.kernel.getCurrency(id));
  for (const id of [A, B]) editor.onChangeChecked(id);
  editor.onUnsubscribe();
  // Asking for the removal takes no row away: only the answer does.
  first.subscrState = second.subscrState = ePreUnSubscribe;
  expect(shown()).toBe("ABCD");
  first.subscrState = eUnSubscribed;
  await tell(editor, ClOperType.eQuoteUnSubscribe, { objectId: A });
  second.subscrState = eSubscribed;
  await tell(editor, ClOperType.eQuoteUnSubscribe, { objectId: B, error: 5 });
  expect(shown()).toBe("BCD");
});

test("what is added goes to the end and is stored once, also when it was in use before", async () => {
  const { market, editor, shown } = await edit();
  const second = market.kernel.getCurrency(B);
  second.subscrState = eUnSubscribed;
  await tell(editor, ClOperType.eQuoteUnSubscribe, { objectId: B });
  expect(shown()).toBe("ACD");
  await tell(editor, ClOperType.eQuoteSubscribe, { objectId: B, error: 5 });
  expect(shown()).toBe("ACD");
  second.subscrState = eSubscribed;
  // The second answer finds B in the rows and in the order, so neither gets it twice. B lost its
  // second place when it was removed, hence 1;3;4;2.
  for (let i = 0; i < 2; i++) await tell(editor, ClOperType.eQuoteSubscribe, { objectId: B });
  expect([shown(), await stored()]).toEqual(["ACDB", "1;3;4;2"]);
});

test("leaving before the stored order has been read keeps it", async () => {
  await setSettingValue(SECTION, REG_QUOTES_ORDER, "4;3");
  const market = new Market();
  market.add(A, "A");
  const editor = new Currencies({ root: market.root, cancel: () => void market.log.push("closed") });
  // Not awaited, so that the answer and commit() come while the order is still being read. Neither
  // may store anything then, or 4;3 would be overwritten.
  const opening = editor.shown();
  await tell(editor, ClOperType.eQuoteSubscribe, { objectId: A });
  await editor.commit();
  await opening;
  expect([await stored(), market.log]).toEqual(["4;3", ["closed"]]);
});
