/*
 * Measures what the eye or a screen reader gets from the drawn page, where finding a control would
 * not be enough. Screenshots are compared before and after a choice, text is measured by ranges
 * around it, and cards are looked up by their accessible name and description. The pages are made
 * narrow, enlarged or given forced colours, and the broker supplies prices, orders and answers
 * that put the layout under strain. Broker answers are prepared before the tap or key that asks
 * for them.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { Result } from "../broker";
import { pinch } from "./support/chart";
import { openTerminal } from "./support/journey";
import { openPortfolio } from "./support/steps";

const EURUSD = 6 as InstrumentId;

test("under the user's own colours what is chosen looks other than what is not", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // Forced colours replace the page's own, so a choice marked by a background colour alone could
  // no longer be seen.
  await page.emulateMedia({ forcedColors: "active", reducedMotion: "reduce" });
  await terminal.logIn();

  // The pointer is moved away and the focus dropped, so that neither a hover effect nor a focus
  // ring can pass for the difference.
  const look = async (control: Locator) => {
    await page.mouse.move(0, 0);
    await page.evaluate(() => (document.activeElement as HTMLElement).blur());
    return (await control.screenshot()).toString("base64");
  };
  const changesWith = async (control: Locator, change: () => Promise<void>) => {
    const before = await look(control);
    await change();
    expect(await look(control)).not.toBe(before);
  };

  await terminal.tap("Portfolio");
  await changesWith(terminal.control("Orders"), () => terminal.tap("Orders"));
  await terminal.tap("Platform");
  await terminal.tap("Trading");
  await changesWith(terminal.control("Use locks"), () => terminal.tap("Use locks"));
  await terminal.tap("Back");
  // Leaving the settings page has to give the focus back to the row that opened it.
  await expect.poll(() => page.locator(":focus").textContent()).toBe("Trading");
  await terminal.tap("Quotes");
  await terminal.tap("EURUSD");
  await terminal.tap("Make deal");
  // This one runs the other way round: the picture is of Buy, which loses the choice when Sell is
  // tapped.
  await changesWith(page.locator("label", { hasText: "Buy" }), () => terminal.tap("Sell"));
});

test("a screen reader tells orders of one instrument apart, and the sides of a pair", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  const order = { instrument: EURUSD, buy: true, limit: true, volume: 100_000 };
  // The two orders differ in nothing but the price.
  for (const price of [0.95, 0.9]) broker.addOrder("demo", { ...order, price });
  await terminal.logIn();
  await openPortfolio(terminal, "Orders");
  for (const price of ["0.95000", "0.90000"]) {
    // Both cards have the same name, so only the description can tell them apart. A count of one
    // for each price shows that it does.
    const card = page.getByRole("button", {
      name: "EURUSD",
      description: new RegExp(`Buy Limit .*${price}`),
    });
    await expect.poll(() => card.count()).toBe(1);
  }
  await terminal.tap("Quotes");
  await terminal.tap("EURUSD");
  await terminal.tap("Set order");
  await terminal.tap("OCO");
  for (const name of ["Direction 1", "Direction 2"]) await page.getByRole("radiogroup", { name }).waitFor();
});

test("long prices stand beside each other, and each number of a deal is read whole on a page of 240 px", async () => {
  const terminal = await openTerminal({ width: 240, height: 493 });
  const { page, broker } = terminal;
  // Set before the login, so the list has the long price from the start.
  broker.setPrice(EURUSD, 10_456_123.12345);
  await terminal.logIn();

  for (const width of [240, 320, 360]) {
    await page.setViewportSize({ width, height: 493 });
    const row = page.getByRole("listitem").filter({ hasText: "EURUSD" });
    // A range measures the drawn text itself, while the box of the span may be wider or narrower
    // than its text. The gap is above zero only when the bid ends before the ask begins.
    const edges = () =>
      row.evaluate((each) => {
        const [bid, ask] = [...each.querySelectorAll("button ~ span")].map((price) => {
          const text = document.createRange();
          text.selectNodeContents(price);
          return text.getBoundingClientRect();
        });
        return ask.left - bid.right;
      });
    await expect.poll(edges, { message: `at ${width} px` }).toBeGreaterThan(0);
  }

  await page.setViewportSize({ width: 240, height: 493 });
  await terminal.tap("EURUSD");
  await terminal.tap("Make deal");
  await terminal.type("Volume", "100000000");
  // Both are switched on so that their fields are measured too.
  for (const name of ["Stop loss", "Take profit"]) {
    await terminal.tap(name);
    await terminal.tap(`${name}: Pips`);
  }
  // A field whose content is wider than its box hides part of the number. Returning the values,
  // not a count, makes a failure name the numbers that were cut.
  const hidden = await page
    .getByRole("textbox")
    .evaluateAll((fields) =>
      (fields as HTMLInputElement[])
        .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
        .map(({ value }) => value),
    );
  expect(hidden).toEqual([]);
});

test("on a page enlarged twice one reads what is typed, the new price that Confirm takes, the loss and the date", async () => {
  // Half of 360 by 740, which is what a page of that size has left in CSS pixels when enlarged
  // twice.
  const terminal = await openTerminal({ width: 180, height: 370 });
  const { page, broker } = terminal;
  broker.addPosition("demo", { instrument: EURUSD, buy: true, volume: 100_000, price: 1.6 });
  await terminal.logIn();
  await terminal.tap("EURUSD");
  await terminal.tap("Make deal");
  await terminal.tap("Stop loss");
  const letters = await page
    .getByRole("textbox")
    .evaluateAll((fields) => fields.map((field) => Number.parseFloat(getComputedStyle(field).fontSize)));
  expect(Math.min(...letters)).toBeGreaterThan(11);

  // Whole means on one line and covered by nothing. The points lie one pixel inside either end at
  // half height, and the element found there must be the text's own or one within it.
  const isWhole = (text: Locator) =>
    text.evaluate((element) => {
      const range = document.createRange();
      range.selectNodeContents(element);
      const { left, right, top, bottom } = range.getBoundingClientRect();
      const isSeen = (x: number) => element.contains(document.elementFromPoint(x, (top + bottom) / 2));
      return element.getClientRects().length === 1 && [left + 1, right - 1].every(isSeen);
    });
  // The deal is a purchase, so the new price to be read in the offer is the ask, shown as 1.31000.
  broker.requoteNext({ bid: 1.3, ask: 1.31, timeout: 30 });
  await terminal.control("Confirm").press("Enter");
  const offer = page.getByRole("alertdialog");
  await offer.waitFor();
  await expect.poll(() => isWhole(offer.locator("span", { hasText: /^1\.31000$/ }))).toBe(true);
  const lines = await offer.getByRole("button").evaluateAll((answers) =>
    answers.map((answer) => {
      const range = document.createRange();
      range.selectNodeContents(answer);
      return range.getClientRects().length;
    }),
  );
  // Two buttons, each with its words on a single line.
  expect(lines).toEqual([1, 1]);
  // The first Cancel declines the offer, the second leaves the deal.
  for (const name of ["Cancel", "Cancel", "Portfolio"]) await terminal.tap(name);
  // Fits a loss of five digits such as -30 000.00, which the position bought at 1.6 brings about.
  await expect.poll(() => isWhole(page.getByText(/^-\d\d\s\d{3}\.\d\d$/))).toBe(true);
  await terminal.tap("Positions");
  const name = page.getByRole("button", { name: "XAUUSD", exact: true }).locator("bdi");
  await expect.poll(() => name.evaluate((word) => word.getClientRects().length)).toBe(1);

  for (const way of ["Menu", "Account history", /^From \d/]) await terminal.tap(way);
  const rooms = await page.getByRole("combobox").evaluateAll((lists) =>
    lists.map((list) => {
      const { paddingLeft, paddingRight } = getComputedStyle(list);
      // clientWidth includes the padding, so it is taken off to leave the room for the text.
      return list.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    }),
  );
  expect(Math.min(...rooms), "a year is as wide").toBeGreaterThan(36);
});

test("on a page that two fingers have enlarged, one finger brings a deal's buttons into sight, and its answer comes there itself", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  await terminal.logIn();
  await terminal.tap("EURUSD");
  await terminal.tap("Make deal");
  // A trial tap presses nothing. It waits until Confirm is in place and could be tapped, so the
  // pinch does not meet a dialog still moving.
  await terminal.control("Confirm").tap({ trial: true });
  // Had the page not been enlarged, there would be nothing to move and the rest would prove
  // little.
  expect(await pinch(terminal, [100, 400], 60, 170)).toBeGreaterThan(1.5);
  // How far the visible part has moved down within the page's layout, which stays 0 unless the
  // page is enlarged.
  const top = () => page.evaluate(() => visualViewport?.offsetTop ?? 0);
  const before = await top();
  const device = await page.context().newCDPSession(page);
  // Eleven touches from 250 up to 50, about one for each frame, make a drag of 200 px. The view
  // has to follow by more than 50.
  for (let y = 250; y >= 50; y -= 20) {
    const type = y === 250 ? "touchStart" : "touchMove";
    await device.send("Input.dispatchTouchEvent", { type, touchPoints: [{ x: 60, y }] });
    await page.waitForTimeout(16);
  }
  await device.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  await expect.poll(top).toBeGreaterThan(before + 50);

  broker.refuseNext(Result.byDealer);
  await terminal.control("Confirm").press("Enter");
  // Runs in the page, so it may use nothing from the test around it. A dialog at 60, 200 in a view
  // moved by 55, 190 is about 11 px away, which is near enough.
  const awayFromView = (dialog: Element) => {
    const { x, y } = dialog.getBoundingClientRect();
    const { offsetLeft = 0, offsetTop = 0 } = visualViewport ?? {};
    return Math.hypot(x - offsetLeft, y - offsetTop);
  };
  await expect.poll(() => page.getByRole("alertdialog").evaluate(awayFromView)).toBeLessThan(20);
});
