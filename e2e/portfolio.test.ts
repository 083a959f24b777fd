/*
 * Checks the portfolio's lists and its balance page against a broker that the test controls:
 * profits that follow the price, deletion and closing with a question first, and rows that stay
 * legible with large letters. Positions and orders are put in at the broker before the login, and
 * their numbers then serve to find the rows. Several tests let something happen between question
 * and answer, such as a stop that fires or a finger that lifts late, and check that the outcome
 * still fits what was asked.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { openTerminal } from "./support/journey";
import { openPortfolio } from "./support/steps";

const [GBPUSD, AUDUSD, NZDUSD] = [7, 10, 12] as InstrumentId[];

test("a position's profit moves with the price, and the balance page with it", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  broker.addPosition("demo", { instrument: NZDUSD, buy: true, volume: 100_000 });
  await terminal.logIn();
  await terminal.tap("Portfolio");
  // Finds the value printed directly after a label. Outer blocks can match as well, and the last
  // match in the document is the innermost one.
  const figure = async (name: string) => {
    const row = page.locator("div", { hasText: new RegExp(`^${name}[+-]?\\d`) }).last();
    // Letters, spaces, the slash and a plus sign are dropped, so "Profit/loss-19.00 USD" becomes
    // -19.
    return Number((await row.innerText()).replace(/[^\d.-]/g, ""));
  };
  const [profit, equity] = [await figure("Profit/loss"), await figure("Equity")];

  // At its upper edge, where the banner of a restored line has its place.
  await terminal.touch(terminal.control("Positions"), { x: 40, y: 4 });
  // A new position is bought at the ask and valued at the bid. A loss of 19 on 100 000 means a
  // spread of 0.00019.
  await terminal.sees("-19.00 USD");
  // The new bid lies 0.005 above the old ask, the price paid, and 100 000 times 0.005 gives the
  // 500 expected next.
  broker.setPrice(NZDUSD, broker.price(NZDUSD).ask + 0.005);
  await terminal.sees("+500.00 USD");
  await terminal.tap("Balance");
  // From -19 to +500 the profit has grown by 519, and the equity must have grown by the same
  // amount. Both are compared with the figures read before the move, because the account has other
  // positions too.
  await expect.poll(() => figure("Profit/loss"), { timeout: 3000 }).toBeCloseTo(profit + 519);
  expect(await figure("Equity")).toBeCloseTo(equity + 519);
});

test("a working order goes with its stop loss, and a refused deletion leaves both", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  const { bid } = broker.price(NZDUSD);
  const order = { instrument: NZDUSD, buy: true, limit: true, volume: 10_000, price: bid - 0.01 };
  const id = broker.addOrder("demo", { ...order, stopLoss: bid - 0.02 }).get();
  await terminal.logIn();
  await openPortfolio(terminal, "Orders");
  // The stop loss carries the number after its order's. The pattern is closed at both ends so that
  // longer numbers do not match.
  const legs = page.getByText(new RegExp(`^#(${id}|${id + 1})$`));
  // count() does not wait, so the list must be there before the legs are counted.
  await legs.first().waitFor();

  const askToDelete = async () => {
    await terminal.tap("NZDUSD");
    await terminal.tap("Delete order");
    await terminal.sees(`#${id}, #${id + 1}`);
  };
  await askToDelete();
  broker.refuseNext(1, "Not now");
  await terminal.tap("Yes");
  await terminal.sees("Not now");
  await terminal.tap("Close");
  // After the refusal the order and its stop loss must both still be listed.
  expect(await legs.count()).toBe(2);

  await askToDelete();
  await terminal.tap("Yes");
  // The locator is looked up afresh, so when one leg goes it means the other. The wait ends when
  // neither is left.
  await legs.first().waitFor({ state: "detached" });
  expect(await legs.count()).toBe(0);
});

/** The texts that have others printed over them. */
const overprinted = (row: Locator) =>
  row.evaluate((element) => {
    // Texts are compared rather than elements, since the box of an element can be larger than the
    // letters in it.
    const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
    const texts: { text: string; box: DOMRect }[] = [];
    while (walker.nextNode()) {
      const range = document.createRange();
      range.selectNodeContents(walker.currentNode);
      // A wrapped text gives one box per line, so a single text can enter the list several times.
      for (const box of range.getClientRects()) texts.push({ text: String(range), box });
    }
    // Two boxes clash when they overlap sideways by more than 1 px and their lower edges are
    // nearer than half a height. With boxes 20 px high, a difference of 8 counts as overprinting
    // and one of 12 as two separate lines.
    const touch = (a: DOMRect, b: DOMRect) =>
      a.left < b.right - 1 && b.left < a.right - 1 && Math.abs(a.bottom - b.bottom) < a.height / 2;
    return texts
      .filter(({ box }, i) => texts.some((other, k) => k !== i && touch(box, other.box)))
      .map(({ text }) => text);
  });

test.each([360, 768])("letters of twice the size overprint nothing at a width of %d", async (width) => {
  const terminal = await openTerminal({ width, height: 2000 });
  const { page, broker } = terminal;
  const { bid } = broker.price(NZDUSD);
  // The large volume makes a long number, which leaves little room in a narrow row.
  const common = { instrument: NZDUSD, buy: true, volume: 1_250_000 };
  const position = broker.addPosition("demo", { ...common, trailingDistance: 200 }).get();
  const order = broker.addOrder("demo", { ...common, limit: true, price: bid - 0.01 }).get();
  await terminal.logIn();
  await page.addStyleTag({ content: ":root { font-size: 200% }" });
  for (const [tab, id] of [
    ["Positions", position],
    ["Orders", order],
  ] as const) {
    await openPortfolio(terminal, tab);
    const number = page.getByText(`#${id}`, { exact: true });
    // The innermost block that holds both the number and the volume is the whole row; a smaller
    // block would leave out some texts that could collide.
    const row = page.locator("main div", { has: number, hasText: "1 250 000.00" }).last();
    expect(await overprinted(row)).toEqual([]);
  }
});

test("closes the instrument that the question names, though a stop fires before the answer", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  const { bid } = broker.price(AUDUSD);
  const common = { instrument: AUDUSD, buy: true, volume: 10_000 };
  // The locators are tied to deal numbers, so they keep pointing at the same positions when others
  // leave the list.
  const [stopped, other, kept] = [
    broker.addPosition("demo", { ...common, stopLoss: bid - 0.005 }),
    broker.addPosition("demo", common),
    broker.addPosition("demo", { ...common, instrument: GBPUSD }),
  ].map((deal) => page.getByText(`#${deal.get()}`, { exact: true }));
  await terminal.logIn();
  await openPortfolio(terminal, "Positions");
  await terminal.tap("Menu AUDUSD");
  await terminal.tap("Close all AUDUSD positions");
  await terminal.sees("close all positions on AUDUSD");
  // The stop lies 0.005 below the starting bid, and a fall of 0.006 passes it while the question
  // is still open.
  broker.setPrice(AUDUSD, bid - 0.006);
  await stopped.waitFor({ state: "detached" });
  // What became of the stop lies above the question.
  await terminal.sees("Profit or loss");
  await terminal.tap("Close");
  await terminal.tap("Yes");
  // The position that the stop has already closed must not be reported as an error when the rest
  // are closed.
  await terminal.sees("Errors: 0");
  await terminal.tap("Close");
  await other.waitFor({ state: "detached" });
  // A position on another instrument shows that the answer kept to the instrument named in the
  // question.
  expect(await kept.count()).toBe(1);
});

test("a double tap on a menu row does not answer the question that comes up beneath it", async () => {
  const terminal = await openTerminal({ width: 320, height: 568 });
  const { page, broker } = terminal;
  const common = { instrument: AUDUSD, buy: true, volume: 10_000 };
  const position = page.getByText(`#${broker.addPosition("demo", common).get()}`, { exact: true });
  await terminal.logIn();
  await openPortfolio(terminal, "Positions");
  await terminal.tap("Menu: Positions");
  // Measured before the tap, because the menu row is gone afterwards.
  const row = await terminal.control("Close all positions").boundingBox();
  if (!row) throw new Error("no menu");
  const finger = { x: row.x + row.width * 0.75, y: row.y + row.height / 2 };
  await terminal.tap("Close all positions");

  // It lifts when the question takes taps again.
  const session = await page.context().newCDPSession(page);
  // Touch start and end are sent separately through the DevTools protocol, since touchscreen.tap
  // would do both at once and could not hold the finger down in between.
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [finger] });
  await page.waitForTimeout(400);
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await page.waitForTimeout(500);
  // The question is still waiting and the position is still there, so the finger's lifting has
  // answered nothing.
  expect(await terminal.control("Yes").count()).toBe(1);
  expect(await position.count()).toBe(1);

  // The counter-check: a full tap at the very same point does answer "Yes". Without it the test
  // could pass merely because the finger was beside the button.
  await page.touchscreen.tap(finger.x, finger.y);
  await terminal.sees("Errors: 0");
});
