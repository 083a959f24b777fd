/*
 * Checks the instrument browser without its view: the rows of the tree and of a search, the picks,
 * and the limit on instruments in use. A small market offers categories and instruments, and the
 * browser has its rows as soon as it is constructed. The tests act on rows looked up by name, as a
 * user would, then compare the visible names, the requests in the market's log or the picks that
 * are left.
 */
import { expect, test } from "vitest";
import { ClOperType, eSubscribed, eUnSubscribed } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { Market, tell } from "#/trading/testMarket";
import { CurrencyBrowser } from "./CurrencyBrowser";

/** Two levels of categories; ids as large as the wire allows. */
function offer(): Market {
  // Cut to 16 bits, 0x01000005 would become 5, the id of XAUUSD, and 70000 would not fit at all,
  // so ids that lose their upper bits show up as wrong rows.
  const market = new Market();
  market.category(1, "Metals");
  market.category(2, "Currencies");
  market.category(70_000, "Majors", 2);
  market.add(0x01000005, "GBPUSD", { used: false, categories: [70_000], fullname: "Pound" });
  market.add(5, "XAUUSD", { used: false, categories: [1, 70_000], fullname: "Gold, euro free" });
  market.add(6, "EURUSD", { categories: [70_000], fullname: "Euro" });
  market.add(7, "BASKET", { used: false, categories: [4294967295], fullname: "Euro and others" });
  market.add(8, "UNLISTED", { used: false });
  return market;
}

function open(market: Market) {
  const closed: number[] = [];
  const browser = new CurrencyBrowser({ root: market.root, cancel: (id) => void closed.push(id) });
  // Finds the first row of that name. An instrument in two categories has two rows, so a test that
  // needs both must go through the data itself.
  const row = (name: string) => {
    const found = browser.data.find((one) => one.name === name);
    if (!found) throw new Error(`${name} is not shown`);
    return found;
  };
  const shown = () => browser.data.map(({ name, level }) => "  ".repeat(level) + name);
  return { browser, closed, row, shown };
}

test("the tree opens category by category, and a filter shows what it finds under its path", () => {
  const { browser, row, shown } = open(offer());
  expect(shown()).toEqual(["Currencies", "Metals", "BASKET"]);
  // Majors gets a row only once Currencies is open, so the two calls cannot change places.
  browser.changeExpanded(row("Currencies"));
  browser.changeExpanded(row("Majors"));
  expect(shown().slice(0, 5)).toEqual(["Currencies", "  Majors", "    EURUSD", "    GBPUSD", "    XAUUSD"]);

  browser.changeFilter("eURo");
  const found = ["BASKET", "/Currencies/Majors/", "EURUSD", "XAUUSD", "/Metals/", "XAUUSD"];
  expect(shown()).toEqual(found);
  // Under a filter, opening and closing does nothing, so the rows stay as they were.
  browser.changeExpanded(row("/Metals/"));
  expect(shown()).toEqual(found);
  browser.changeFilter("nothing like it");
  expect(shown()).toEqual([]);
  // Changing the filter also closes the categories, hence Majors is gone from view.
  browser.changeFilter("");
  expect(shown()).toEqual(["Currencies", "Metals", "BASKET"]);
});

test("categories that form a ring, or hang from an unknown one, are left out", () => {
  const market = new Market();
  market.category(1, "Hen", 2);
  market.category(2, "Egg", 1);
  market.category(3, "Orphan", 99);
  market.category(4, "Sound");
  market.add(5, "RING", { categories: [1] });
  market.add(6, "EGG", { categories: [2] });
  // Neither category of this instrument leads to the top, so it has no place in the tree. SOUND
  // names its category twice and still gets one row.
  market.add(7, "ORPHAN", { categories: [3, 3, 98] });
  market.add(8, "SOUND", { categories: [4, 4] });
  const { browser, row, shown } = open(market);
  browser.changeExpanded(row("Sound"));
  expect(shown()).toEqual(["Sound", "  SOUND"]);
});

test("picks outlive the filter, are subscribed in their order and go with the answer", async () => {
  const market = offer();
  const { browser, closed, row } = open(market);
  browser.changeFilter("USD");
  browser.changeSelected(row("GBPUSD"));
  // Already has quotes, so the touch is ignored and no request for 6 follows.
  browser.changeSelected(row("EURUSD"));
  // XAUUSD is picked in both of its categories. Picks are kept by node, so its id is sent twice,
  // and the one answer for 5 clears both.
  for (const place of browser.data.filter(({ name }) => name === "XAUUSD")) browser.changeSelected(place);
  browser.changeFilter("");
  browser.subscribePicked();
  expect(market.log).toEqual(["subscribeQuote 16777221", "subscribeQuote 5", "subscribeQuote 5"]);

  market.kernel.getCurrency(5 as InstrumentId).subscrState = eSubscribed;
  await tell(browser, ClOperType.eQuoteSubscribe, { objectId: 5 });
  // A refusal leaves the pick in place, so the user can try again.
  await tell(browser, ClOperType.eQuoteSubscribe, { objectId: 0x01000005, error: 3 });
  expect([...browser.selected.values()]).toEqual([0x01000005]);
  browser.close();
  expect(closed).toEqual([5]);
});

test("no more than 50 instruments", async () => {
  const market = new Market();
  market.category(1, "All");
  // With 48 in use, the first pick meets a count of 48 and the second 49; the third meets 50 and
  // is refused with a message.
  const used = Array.from({ length: 48 }, (_, i) => market.add(100 + i, `USED${i}`));
  for (const id of [1, 2, 3]) market.add(id, `NEW${id}`, { used: false, categories: [1] });
  const { browser, row } = open(market);
  browser.changeFilter("new");
  for (const name of ["NEW1", "NEW2", "NEW3"]) browser.changeSelected(row(name));
  expect(market.message).toContain("50");
  expect([...browser.selected.values()]).toEqual([1, 2]);

  // Now 47 in use and 2 picks make 49, which leaves room for the third.
  used[0].subscrState = eUnSubscribed;
  await tell(browser, ClOperType.eQuoteUnSubscribe, { objectId: used[0].id });
  browser.changeSelected(row("NEW3"));
  expect(browser.selected.size).toBe(3);
});
