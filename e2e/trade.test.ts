/*
 * Plays a trader's taps, keys and slow fingers on the terminal's page while a scripted broker
 * answers, and checks what the screen then shows or what the broker received. Each test opens a
 * terminal of its own and takes page and broker from it, so no price or position passes from one
 * test to another. The order of calls matters: positions are added before the logon, and a
 * refusal, a requote or a silence is set before the tap that is to meet it. Reads that do not
 * wait, such as a count, follow a step that does.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { TInstrumentTradeState } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { en } from "#/i18n/en";
import { ru } from "#/i18n/ru";
import { trt } from "#/protocol/types";
import { FIRST_LOGINS, Result } from "../broker";
import { barriers } from "./support/axe";
import { openTerminal } from "./support/journey";
import { openPortfolio, tapPosition } from "./support/steps";
import type { Terminal } from "./support/terminal";

/**
 * The broker is spoken to by these ids, the screen by the instrument's name, so both have to mean
 * the same instrument within a test.
 */
const [GBPUSD, USDCHF, AUDUSD, USDCAD] = [7, 9, 10, 11] as InstrumentId[];

/**
 * Leaves the deal form open for the instrument. The texts have to be in the language the terminal
 * was opened with, as the taps look for labels on the screen.
 */
async function openDeal(terminal: Terminal, instrument: string, texts = en): Promise<void> {
  await terminal.tap(texts.IDS_QUOTES);
  await terminal.tap(instrument);
  await terminal.tap(texts.IDS_MAKE_DEAL);
}

/** From top to bottom, as they are on the screen. */
async function edges(places: Locator[]): Promise<number[]> {
  // A place that is not visible has no box and adds nothing, so the list gets shorter. That is why
  // callers check the length, two edges for each place, before they check the order.
  const boxes = await Promise.all(places.map((place) => place.boundingBox()));
  return boxes.flatMap((place) => (place ? [place.y, place.y + place.height] : []));
}

async function balance({ page }: Terminal): Promise<number> {
  // The divs around the row may begin with the same text. The last match in document order is the
  // innermost of them, which holds the least besides the balance.
  const row = page.locator("div", { hasText: /^Balance\d/ }).last();
  // Drops the label, the spaces between groups and the currency: "Balance10 000.00 USD" would give
  // 10000. A minus sign would go too, so the balance has to be zero or more.
  return Number((await row.innerText()).replace(/[^\d.]/g, ""));
}

test("buys, sets a stop loss, closes, and the balance has changed", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  await terminal.logIn();
  await terminal.tap("Portfolio");
  const before = await balance(terminal);

  // Taken before the deal, because the price is moved later on: the buy is checked against this
  // ask, and the stop loss against this bid.
  const { bid, ask } = broker.price(AUDUSD);
  await openDeal(terminal, "AUDUSD");
  await terminal.tap("Confirm");
  const result = await page.getByText("Buy 100 000.00 at").innerText();
  expect(result).toContain(`at ${ask.toFixed(5)}`);
  await terminal.tap("Close");

  // The number keeps its "#", as the position is looked up by it from here on.
  const position = result.match(/#\d+/)?.[0] as string;
  await terminal.tap("Portfolio");
  await terminal.tap("Positions");
  await tapPosition(terminal, position);
  await terminal.tap("Position orders");
  await terminal.tap("Stop loss");
  await terminal.tap("Confirm");
  // The form offers a stop 0.001 below the bid, the price at which a bought position is closed.
  await terminal.sees((bid - 0.001).toFixed(5));

  // Sets the bid. Bought at ask and closed at ask + 0.005, 100 000 units bring 0.005 × 100 000 =
  // 500.00.
  broker.setPrice(AUDUSD, ask + 0.005);
  await terminal.sees("+500.00");
  await tapPosition(terminal, position);
  await terminal.tap("Close position");
  await terminal.tap("Close position");
  await terminal.sees("Profit or loss, +500.00 USD");
  await terminal.tap("Close");
  // The row that had the focus has gone.
  await page.locator("main :focus").waitFor();
  await terminal.tap("Balance");
  // The sum of decimals need not be exact; toBeCloseTo lets the two differ by less than half a
  // cent.
  expect(await balance(terminal)).toBeCloseTo(before + 500);
});

test("a deal that waits when the phone takes the page away is told at the next logon, until it is read", async () => {
  const terminal = await openTerminal();
  const { broker } = terminal;
  // Takes the page from the terminal at each call, so that after a page is lost the search runs in
  // the one that took its place.
  const warning = () => terminal.page.getByText("Check your positions and orders");
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");
  // The silence has to begin before Confirm, or the deal would be answered and nothing would be
  // left waiting. It ends before the next logon, which needs its answers.
  broker.faults.silence = true;
  await terminal.tap("Confirm");
  await terminal.loseThePage();
  broker.faults.silence = false;
  // The first round loses the page with the warning still unread, so the warning must come back in
  // the second, where OK marks it as read. The logon after the loop must then show none.
  for (const end of [() => terminal.loseThePage(), () => terminal.tap("OK")]) {
    await terminal.tap("Connect");
    await warning().waitFor();
    await end();
  }
  await terminal.loseThePage();
  await terminal.tap("Connect");
  // A count does not wait. Getting as far as Portfolio first shows that the logon is through, so
  // zero does not just mean "not yet".
  await terminal.tap("Portfolio");
  expect(await warning().count()).toBe(0);
});

test("on a low screen a stop that is switched on at the lower edge comes into sight", async () => {
  const terminal = await openTerminal({ width: 568, height: 320 });
  const { page } = terminal;
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");
  const label = "Trailing-stop distance";
  const box = terminal.control(label);
  // A trial tap waits until the box could be tapped and scrolls to it, but does not switch it on.
  // The next line can then put its label exactly at the lower edge.
  await box.tap({ trial: true });
  await box.evaluate((element) => element.closest("label")?.scrollIntoView({ block: "end" }));
  await terminal.touch(box);
  const shown = await edges([
    page.getByRole("heading", { name: "Make deal" }),
    page.getByText("Must be >="),
    page.getByRole("textbox", { name: label }),
    terminal.control("Confirm"),
  ]);
  expect(shown).toHaveLength(8);
  // Rising edges mean that the four stand in this order and none covers part of another. The
  // comparison by number is needed, since a plain sort compares as text and puts 100 before 20.
  expect(shown).toEqual([...shown].sort((a, b) => a - b));
});

test("on a phone on its side one sees what one confirms, however far the form is scrolled", async () => {
  const terminal = await openTerminal({ width: 740, height: 360 });
  const { page } = terminal;
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");
  // Each of these makes the form longer, so that it has to scroll on a screen 360 pixels high.
  for (const name of ["Stop loss", "Take profit", "Lock"]) await terminal.tap(name);
  const shown = await edges([
    page.getByRole("heading", { name: "Make deal" }),
    page.getByRole("dialog").getByText("AUDUSD"),
    terminal.control("Buy"),
    page.getByRole("textbox", { name: "Volume" }),
    terminal.control("Confirm"),
  ]);
  expect(shown).toHaveLength(10);
  // Were the heading or Confirm to lie over one of the three between them, a lower edge would come
  // after a higher one and the lists would differ.
  expect(shown).toEqual([...shown].sort((a, b) => a - b));
});

test("where large letters make the first column higher than a low screen, its volume scrolls into sight", async () => {
  const terminal = await openTerminal({ language: "ru-RU" });
  const { page } = terminal;
  await terminal.logIn(FIRST_LOGINS.demo, "Demo", ru);
  await openDeal(terminal, "AUDUSD", ru);
  for (const key of ["IDS_STOP_LOSS", "IDS_TAKE_PROFIT"]) await terminal.tap(ru[key]);
  // The screen is made low and the letters large only after the form has been filled in, so the
  // taps before this run at the size the terminal opened with.
  await page.setViewportSize({ width: 640, height: 360 });
  await page.evaluate(() => document.documentElement.style.setProperty("font-size", "20px"));
  // The wheel scrolls what lies under the pointer, so the pointer has to be over the first column.
  await page.getByRole("dialog").getByText("AUDUSD").hover();
  await page.mouse.wheel(0, 40);
  // Runs inside the page, so it may use only its argument and what the page itself has. The point
  // lies 9 pixels in from the left and 3 above the lower edge: if the field is cut off there or
  // something covers it, another element or null is found.
  const isWhole = (field: Element) => {
    const { x, bottom } = field.getBoundingClientRect();
    return document.elementFromPoint(x + 9, bottom - 3) === field;
  };
  const volume = page.getByRole("textbox", { name: ru.IDS_VOLUME });
  await expect.poll(() => volume.evaluate(isWhole)).toBe(true);
});

test("a new price is taken, another one runs out, and a refusal is told", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");

  // Three seconds, so that the offer runs out while the test looks on. The later one gets 30,
  // enough to be accepted.
  broker.requoteNext({ bid: 0.7, ask: 0.701, timeout: 3 });
  await terminal.tap("Confirm");
  // Waits for a Confirm that is enabled and puts the focus on it, to see where the focus goes once
  // the offer has expired.
  await page.getByRole("alertdialog").getByRole("button", { name: "Confirm", disabled: false }).focus();
  await terminal.sees("Price has expired");
  // The focus has to stay on Confirm though the button can no longer be used, so someone at a
  // keyboard does not lose their place.
  await terminal.control("Confirm").and(page.locator(":focus")).waitFor();
  expect(await terminal.control("Confirm").isDisabled()).toBe(true);
  await terminal.tap("Cancel");

  broker.refuseNext(Result.byDealer);
  await terminal.tap("Confirm");
  await terminal.sees("Refused by the dealer.");
  await terminal.tap("Close");

  broker.requoteNext({ bid: 0.7, ask: 0.701, timeout: 30 });
  await terminal.tap("Confirm");
  await terminal.sees("New price expires in");
  await terminal.tap("Confirm");
  // A buy is dealt at the ask of the offer, 0.701, not at its bid.
  await terminal.sees("at 0.70100");
  expect(await page.getByRole("dialog").count()).toBe(0);
});

test("a price that jumps under a slow finger on Confirm is asked about, not dealt at", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");
  await terminal.control("Confirm").hover();
  await page.waitForTimeout(450);
  await page.mouse.down();
  // The price moves between press and release. The second that follows gives it time to reach the
  // page, so the release comes when the price is no longer the one that was pressed on. No requote
  // is set here: the jump alone has to lead to the question.
  broker.setPrice(AUDUSD, broker.price(AUDUSD).bid + 0.005);
  await page.waitForTimeout(1000);
  await page.mouse.up();
  await terminal.sees("New price expires in");
});

test("a held Enter sends one deal, and a line that is lost under the next one says so", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const deals = () => broker.received.filter(({ type }) => type === trt.trtTTDeal3).length;
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");
  await terminal.control("Confirm").focus();
  // A key that goes down again without having come up counts as a repeat. Twenty of them at 30 ms
  // make a hold of over half a second, long enough for the refusal to appear under the held key.
  for (let presses = 0; presses < 20; presses++) {
    broker.refuseNext(Result.byDealer);
    await page.keyboard.down("Enter");
    await page.waitForTimeout(30);
  }
  await page.keyboard.up("Enter");
  await terminal.sees("Refused by the dealer.");
  expect(deals()).toBe(1);
  await page.keyboard.press("Enter");

  broker.faults.silence = true;
  await terminal.tap("Confirm");
  // The line may be cut only when the broker has the second deal; before that, no request would be
  // waiting for an answer.
  await expect.poll(deals).toBe(2);
  broker.cutLines();
  await terminal.sees("The server has not answered");
});

test("Enter and Space, pressed twice or held, answer nothing unread and repeat nothing", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const deals = () => broker.received.filter(({ type }) => type === trt.trtTTDeal3).length;
  const offer = page.getByRole("alertdialog");
  // This stop is there for the end of the test, where a fall to 0.9 sets it off and brings up a
  // message under a held key.
  broker.addPosition("demo", { instrument: GBPUSD, buy: true, volume: 10_000, stopLoss: 1 });
  await terminal.logIn();
  await openDeal(terminal, "AUDUSD");
  let sent = 0;
  for (const key of ["Enter", "Space"]) {
    broker.requoteNext({ bid: 0.7, ask: 0.701, timeout: 30 });
    await terminal.control("Confirm").focus();
    await page.keyboard.press(key);
    // Asks every 10 ms, so that the second press follows closely on the first, about when the
    // offer arrives.
    await expect.poll(deals, { interval: 10 }).toBe(++sent);
    await page.waitForTimeout(100);
    await page.keyboard.press(key);
    await offer.waitFor();
    await page.waitForTimeout(500);
    // The offer is still there half a second later, so the second press has not answered it
    // unread.
    expect(await offer.count()).toBe(1);

    // By now the offer has been in sight for a while, and the same key does answer it. The form
    // stays open behind it, and the next round uses its Confirm again.
    await page.keyboard.press(key);
    await offer.waitFor({ state: "detached" });
    await page.waitForTimeout(500);
    await page.keyboard.press(key);
    await page.waitForTimeout(200);
    expect(deals()).toBe(sent);
    // The focus comes back to what is labelled "Make deal" and not to Confirm, which is why one
    // more press sends nothing.
    expect(await page.locator(":focus").getAttribute("aria-label")).toBe("Make deal");
  }

  await terminal.control("Confirm").focus();
  // Space presses a button when it is released. The message opens while the key is down, so
  // neither the repeat nor the release may work its Close.
  await page.keyboard.down("Space");
  broker.setPrice(GBPUSD, 0.9);
  await terminal.control("Close").waitFor();
  await page.waitForTimeout(500);
  await page.keyboard.down("Space");
  await page.keyboard.up("Space");
  await page.waitForTimeout(200);
  expect(await terminal.control("Close").count()).toBe(1);
  expect(deals()).toBe(sent);
});

test("a screen reader is given each price as one number, and of a result that joins others only what is new", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  for (const instrument of [GBPUSD, AUDUSD]) {
    // The stop lies 0.001 under the bid and a fall takes 0.0012 off, so one fall is enough to set
    // it off.
    const stopLoss = broker.price(instrument).bid - 0.001;
    broker.addPosition("demo", { instrument, buy: true, volume: 10_000, stopLoss });
  }
  const fall = (instrument: InstrumentId) =>
    broker.setPrice(instrument, broker.price(instrument).bid - 0.0012);
  await terminal.logIn();
  const device = await page.context().newCDPSession(page);
  // Counts the nodes of the accessibility tree that have exactly this name. A price drawn in
  // several pieces would give none unless the whole is named as one number.
  const spoken = async (accessibleName: string) => {
    const { root } = await device.send("DOM.getDocument");
    const query = { backendNodeId: root.backendNodeId, accessibleName };
    return (await device.send("Accessibility.queryAXTree", query)).nodes.length;
  };
  const ask = broker.price(AUDUSD).ask.toFixed(5);
  await expect.poll(() => spoken(ask)).toBe(1);
  await openDeal(terminal, "AUDUSD");
  await expect.poll(() => spoken(ask)).toBe(1);
  await terminal.tap("Cancel");

  fall(GBPUSD);
  const results = page.getByRole("log").locator("span");
  await results.getByText("on GBPUSD").waitFor();
  const earlier = await results.elementHandle();
  const text = await earlier?.textContent();
  fall(AUDUSD);
  await results.getByText("on AUDUSD").waitFor();
  // It has to be the same element, not just the same text: a log is read out by what is added to
  // it, so a result drawn anew would be heard twice.
  expect(await results.first().evaluate((result, before) => result === before, earlier)).toBe(true);
  expect(await results.allTextContents()).toEqual([text, expect.stringContaining("on AUDUSD")]);
});

test("closes everything; one refusal among ten stops nothing and is counted", async () => {
  const terminal = await openTerminal();
  const { broker } = terminal;
  const common = { volume: 10_000 };
  // Two instruments are held both ways, bought and sold; the two after them are only bought.
  for (const instrument of [GBPUSD, AUDUSD]) {
    for (const buy of [true, false]) broker.addPosition("demo", { ...common, instrument, buy });
  }
  for (const instrument of [USDCHF, USDCAD]) broker.addPosition("demo", { ...common, instrument, buy: true });
  await terminal.logIn();
  await terminal.tap("Portfolio");
  await terminal.tap("Positions");
  await terminal.tap("Menu: Positions");
  await terminal.tap("Close all positions");
  // Set just before Yes, so that it falls on one of the requests that close the positions.
  broker.refuseNext(Result.byDealer);
  await terminal.tap("Yes");
  await terminal.sees("there were errors");
  await terminal.tap("OK");
  await terminal.sees("Errors: 1");
  expect(await terminal.page.getByText("Refused by the dealer.").count()).toBe(1);
  // The log is longer than the screen.
  expect(await barriers(terminal)).toEqual([]);
  await terminal.tap("Close");
  const left = terminal.page.getByRole("button", { name: /^#\d+ / });
  // Waits for exactly one row, as a locator that finds several is an error here.
  await left.waitFor();
  expect(await left.count()).toBe(1);
});

test("deletes every working order, with those that belong to it", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Portfolio");
  await terminal.tap("Orders");
  // Makes sure that there are orders to delete; on an empty list the wait at the end would prove
  // nothing.
  await terminal.sees("GTC");
  await terminal.tap("Menu: Orders");
  await terminal.tap("Delete all orders");
  await terminal.tap("Yes");
  await terminal.sees("Errors: 0");
  await terminal.tap("Close");
  await terminal.page.getByText("GTC").first().waitFor({ state: "detached" });
});

test("a stop loss that the market has passed is marked only while there is a price", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  const { bid } = broker.price(AUDUSD);
  const position = { instrument: AUDUSD, buy: true, volume: 100_000, price: bid, stopLoss: bid - 0.01 };
  const deal = broker.addPosition("demo", position);
  await terminal.logIn();
  await openPortfolio(terminal, "Positions");
  await tapPosition(terminal, `#${deal.get()}`);
  await terminal.tap("Position orders");
  const field = page.getByRole("textbox", { name: "Stop loss" });
  // A bought position's stop belongs below the bid; this one is 0.01 above it, so the field is
  // marked.
  await field.fill((bid + 0.01).toFixed(5));
  const marked = page.locator("[aria-invalid=true]");
  await marked.waitFor();
  // With state 0 there is no price to compare with and the mark goes. It comes back with the
  // session, though nobody has touched the field.
  broker.setTradeState(AUDUSD, 0);
  await marked.waitFor({ state: "detached" });
  broker.setTradeState(AUDUSD, TInstrumentTradeState.itsTradeSessionStarted);
  await marked.waitFor();
});
