/*
 * Places, changes and triggers pending orders through the order form: a single order with stops, a
 * pair of which one cancels the other, and an activation that releases two orders. Each test opens
 * the form with openNewOrder, fills it through confirm, reopens the result with editOrder and then
 * moves the broker's price across a chosen level. The prices in the tests are picked around the
 * starting bid, so changing that bid means changing them too.
 */
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { openTerminal } from "./support/journey";
import { openPortfolio, tapPosition } from "./support/steps";
import type { Terminal } from "./support/terminal";

const NZDUSD = 12 as InstrumentId;

/** The demo account has nothing in NZDUSD, whose bid is put at 0.60000. */
async function openNewOrder(from = "NZDUSD"): Promise<Terminal> {
  const terminal = await openTerminal();
  terminal.broker.setPrice(NZDUSD, 0.6);
  await terminal.logIn();
  await terminal.tap(from);
  await terminal.tap("Set order");
  return terminal;
}

/**
 * The match is exact because "Price" would otherwise also find "Price 1", "Price 2" and the
 * activation price.
 */
const field = ({ page }: Terminal, name: string) => page.getByRole("textbox", { name, exact: true });

async function confirm(terminal: Terminal, entries: Record<string, string>): Promise<void> {
  for (const [name, text] of Object.entries(entries)) await field(terminal, name).fill(text);
  await terminal.tap("Confirm");
  // The form closes when the order is accepted. A refusal keeps a dialog up, and then this wait
  // fails, so the helper is for entries that should pass.
  await terminal.page.getByRole("dialog").waitFor({ state: "detached" });
}

async function editOrder(terminal: Terminal): Promise<void> {
  await terminal.touch(terminal.control("NZDUSD").first());
  await terminal.tap("Edit order");
}

/**
 * Playwright's "hidden" is also met by an element that no longer exists, so a removed row counts
 * as gone.
 */
const isGone = ({ page }: Terminal, text: string) =>
  page.getByText(text).first().waitFor({ state: "hidden" });

test("a pending order with its stops is refused, placed, changed and triggered", async () => {
  const terminal = await openNewOrder();
  const { broker } = terminal;
  for (const name of ["Stop loss", "Take profit", "Trailing-stop distance"]) await terminal.tap(name);
  // These taps switch both fields from pips to prices, which is why 0.57 and 0.63 can be typed
  // below.
  for (const name of ["Stop loss", "Take profit"]) await terminal.tap(`${name}: Pips`);
  await field(terminal, "Price").fill("0");
  await field(terminal, "Stop loss").fill("");
  await terminal.tap("Confirm");
  await terminal.sees("Stop loss / Required field is empty");
  await terminal.tap("OK");

  // A price equal to the ask leaves no distance to the market, and the broker turns the order
  // down.
  const entries = { Price: broker.price(NZDUSD).ask.toFixed(5), "Stop loss": "0.57", "Take profit": "0.63" };
  for (const [name, text] of Object.entries(entries)) await field(terminal, name).fill(text);
  await terminal.tap("Confirm");
  await terminal.sees("The price is too close to the market.");
  await terminal.tap("Close");
  // The form still holds the stops after the refusal, so a new price alone completes it.
  await confirm(terminal, { Price: "0.59" });
  await openPortfolio(terminal, "Orders");
  await terminal.sees("0.59000");

  await editOrder(terminal);
  expect(await field(terminal, "Trailing-stop distance").inputValue()).toBe("100");
  // The stops are shown in pips and move along.
  await confirm(terminal, { Price: "0.585" });
  await terminal.sees("0.58500");

  // The bid falls below the order's 0.585, and the order becomes a deal.
  broker.setPrice(NZDUSD, 0.584);
  const result = await terminal.page.getByText("Deal by order").innerText();
  await terminal.tap("Close");
  await terminal.tap("Positions");
  // The number is taken from the message about the deal, because the position gets it just now.
  await tapPosition(terminal, result.match(/#\d+/)?.[0] as string);
  await terminal.tap("Position orders");
  const stops = ["Stop loss", "Take profit", "Trailing-stop distance"];
  // Moving the order from 0.59 to 0.585 shifted it by 0.005, and the stops kept their distance:
  // 0.57 became 0.565 and 0.63 became 0.625. The trailing distance is no price and stays 100.
  expect(await Promise.all(stops.map((name) => field(terminal, name).inputValue()))).toEqual([
    "0.56500",
    "0.62500",
    "100",
  ]);
});

test("a pair is placed on another instrument and changed; one order is filled and the other goes", async () => {
  const terminal = await openNewOrder("AUDUSD");
  await terminal.tap("OCO");
  // The form was opened from another instrument and has to switch over, or the prices around 0.60
  // would not fit.
  await terminal.tap("Instrument AUDUSD");
  await terminal.tap("NZDUSD");
  await confirm(terminal, { "Price 1": "0.59", "Price 2": "0.61" });
  await openPortfolio(terminal, "Orders");
  await editOrder(terminal);
  await confirm(terminal, { "Price 2": "0.615", "Volume 2": "20000" });
  await terminal.sees("0.61500");
  // The first order of the pair was not touched and must show its old price beside the new one of
  // the second.
  await terminal.sees("0.59000");

  // A bid of 0.616 passes the changed 0.615, and the volume of 20 000 in the message shows that
  // the changed order was the one filled.
  terminal.broker.setPrice(NZDUSD, 0.616);
  await terminal.sees("Buy 20 000.00 at");
  await terminal.tap("Close");
  for (const price of ["0.59000", "0.61500"]) await isGone(terminal, price);
});

test("an activation with two orders is placed, changed and fires; an order that remains is changed", async () => {
  const terminal = await openNewOrder();
  await terminal.tap("Activation");
  // Both orders may offer a "Sell"; the first in the document belongs to the first order, and it
  // is tapped before the second is added.
  await terminal.touch(terminal.control("Sell").first());
  await terminal.tap("Order 2");
  await confirm(terminal, { "Activation price (bid)": "0.62", "Price 1": "0.61", "Price 2": "0.64" });
  await openPortfolio(terminal, "Orders");
  await editOrder(terminal);
  await confirm(terminal, { "Activation price (bid)": "0.625" });
  await terminal.sees("0.62500");

  // The sell lay above the market when it was changed. As a limit it would be filled now.
  for (const bid of [0.6251, 0.6252]) terminal.broker.setPrice(NZDUSD, bid);
  // The activation price leaves the list once it has been reached, a sign that the two orders are
  // now working by themselves.
  await isGone(terminal, "0.62500");
  await editOrder(terminal);
  // What has already fired can no longer be changed, though the prices of the released orders
  // still can.
  expect(await field(terminal, "Activation price (bid)").isDisabled()).toBe(true);
  expect(await field(terminal, "Price 1").inputValue()).toBe("0.61000");
  // 0.605 lies below the market of 0.6252, so the sell keeps waiting there.
  await confirm(terminal, { "Price 1": "0.605" });
  await terminal.sees("0.60500");
  await terminal.sees("0.64000");
});
