/*
 * Drives the terminal's chart in a browser against a broker that the tests control. The chart is a
 * canvas, so they judge it by the texts painted on it and by the box that a colour covers. Prices,
 * refusals and broken lines are set on the broker, mostly just before the step that meets them,
 * and changes that take time are polled.
 */
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { Result } from "../broker";
import {
  addIndicator,
  type Box,
  chooseInstrument,
  chooseTimeframe,
  drag,
  draw,
  paintedBox,
  paintedTexts,
  pinch,
  RISING,
  seeChart,
  TRENDLINE,
} from "./support/chart";
import { near, openTerminal } from "./support/journey";
import { tapPosition } from "./support/steps";
import type { Terminal } from "./support/terminal";

const USDCAD = 11 as InstrumentId;

/** On a timeframe on which no bar opens meanwhile. */
async function openDailyChart(): Promise<Terminal> {
  const terminal = await openTerminal();
  await terminal.logIn();
  await terminal.tap("Chart");
  // Waits for the first chart to be there before its timeframe is changed.
  await seeChart(terminal, "EURUSD, M1");
  await chooseTimeframe(terminal, "D1");
  await seeChart(terminal, "EURUSD, D1");
  return terminal;
}

test("a chart from the quotes list follows the price and shows a deal while it is open", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const texts = () => paintedTexts(terminal);
  await terminal.logIn();
  await terminal.tap("USDCAD");
  await terminal.tap("Chart");
  await seeChart(terminal, "USDCAD, M1");

  // Far above all others, the last bar is the highest.
  const bid = +(broker.price(USDCAD).bid + 0.01).toFixed(5);
  // The new bid lies 0.01 above the old one, which is 1,000 points of 0.00001.
  broker.setPrice(USDCAD, bid);
  await expect.poll(texts).toContain(bid.toFixed(5));
  // While nothing is painted in that colour the value is undefined, which fails the comparison and
  // is polled again.
  await expect.poll(async () => (await paintedBox(terminal, RISING))?.top).toBeLessThan(180);

  await chooseTimeframe(terminal, "H1");
  await seeChart(terminal, "USDCAD, H1");
  expect(await paintedBox(terminal, RISING)).not.toBeNull();
  await terminal.tap("Types");
  await terminal.tap("Line");
  // A line chart has no rising bars, so their colour must vanish from the canvas.
  await expect.poll(() => paintedBox(terminal, RISING)).toBeNull();

  await terminal.tap("Make deal");
  await terminal.tap("Confirm");
  // The number in the receipt ties the label on the chart to the row among the positions.
  const deal = (await page.getByText("Buy 100 000.00 at").innerText()).match(/#(\d+)/)?.[1];
  await terminal.tap("Close");
  await expect.poll(texts).toContain(`ID ${deal} Buy`);

  await terminal.tap("Portfolio");
  expect(await page.locator("canvas").count()).toBe(0);
  await terminal.tap("Positions");
  await tapPosition(terminal, `#${deal}`);
  await terminal.tap("Close position");
  await terminal.tap("Close position");
  await terminal.sees("Profit or loss,");
  await terminal.tap("Close");
  await terminal.tap("Chart");
  await seeChart(terminal, "USDCAD, H1");
  // Waits until the chart is painted, as the label would also be missing from an empty canvas.
  await expect.poll(texts).toContain(bid.toFixed(5));
  expect(await texts()).not.toContain(`ID ${deal} Buy`);
});

test("the lines of a position and its stop come and go under the user's eyes", async () => {
  const terminal = await openTerminal();
  const { broker } = terminal;
  const { bid } = broker.price(USDCAD);
  // Points are counted from the first bid: price(600) is 0.006 above it.
  const price = (points: number) => +(bid + points / 100_000).toFixed(5);
  const labels = async () => (await paintedTexts(terminal)).filter((text) => text.startsWith("ID "));
  // Far above the past, so that the scale has room for every label.
  broker.setPrice(USDCAD, price(1000));
  // With the market at 1,000 points, a buy limit at 600 has to wait, and its stop at 300 waits
  // with it.
  broker.addOrder("demo", {
    instrument: USDCAD,
    buy: true,
    limit: true,
    volume: 1000,
    price: price(600),
    stopLoss: price(300),
  });
  await terminal.logIn();
  await terminal.tap("USDCAD");
  await terminal.tap("Chart");
  await expect.poll(labels).toEqual([expect.stringMatching(/Buy Limit$/)]);

  // At 500 points the price is below the limit and above the stop, so the order becomes a position
  // and the label of its stop appears.
  broker.setPrice(USDCAD, price(500));
  await expect.poll(labels).toEqual([expect.stringMatching(/Buy$/), expect.stringMatching(/Stop loss$/)]);
  await terminal.tap("Don't show this message again");
  await terminal.tap("Close");

  const account = () => terminal.page.getByText(/^demo \/ /).innerText();
  const before = await account();
  // At 200 points the stop at 300 is passed. The position closes, both labels go, and the account
  // line changes.
  broker.setPrice(USDCAD, price(200));
  await expect.poll(labels).toEqual([]);
  await expect.poll(account).not.toBe(before);
});

test("two fingers in the chart's place never enlarge the page, and make one small that is enlarged", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  const middle: [number, number] = [180, 400];
  // The fingers move from 60 to 240 apart, which would enlarge an ordinary page.
  const spread = (at: [number, number]) => pinch(terminal, at, 60, 240);
  await terminal.logIn();
  await terminal.tap("Chart");
  await seeChart(terminal, "EURUSD, M1");
  // Pinches at different heights, then does so again with the timeframe menu open and while a
  // chart loads, as each state puts something else under the fingers.
  const scales = [await spread(middle), await spread([180, 28]), await spread([180, 75])];
  await page.getByRole("button", { name: /^Timeframes: / }).tap();
  scales.push(await spread([180, 700]), await spread([180, 60]));
  await page.keyboard.press("Escape");
  // An unanswered request for history keeps the chart at "LOADING..." for as long as the pinch
  // needs.
  broker.faults.silence = true;
  await chooseInstrument(terminal, "GBPUSD");
  await terminal.sees("LOADING...");
  scales.push(await spread(middle));
  expect(scales).toEqual([1, 1, 1, 1, 1, 1]);

  broker.faults.silence = false;
  await terminal.tap("Quotes");
  // Shows that the gesture does enlarge a page elsewhere; without this, the ones above would prove
  // nothing. It also leaves the page enlarged for the next steps.
  expect(await spread(middle)).toBeGreaterThan(1.5);
  // A click from script needs no place on the screen, while on an enlarged page the tab may lie
  // out of view.
  await page.getByRole("button", { name: "Chart", exact: true }).evaluate((tab: HTMLElement) => tab.click());
  expect(await pinch(terminal, middle, 300, 40)).toBe(1);
  expect(await spread(middle)).toBe(1);
});

test("a refused history says why and can be asked for again", async () => {
  const terminal = await openDailyChart();
  // Set before the change of timeframe, since that is what asks for the history. Only one request
  // is refused, so "Refresh" succeeds.
  terminal.broker.refuseNext(Result.noPrice, "Too busy");
  await chooseTimeframe(terminal, "H1");
  await terminal.sees("Too busy");
  await terminal.tap("Refresh");
  await seeChart(terminal, "EURUSD, H1");
});

test("a line stays where it was dragged, with its instrument, and hidden when it was hidden", async () => {
  const terminal = await openDailyChart();
  const line = () => paintedBox(terminal, TRENDLINE);
  await draw(terminal, "Trendline");
  await expect.poll(line).not.toBeNull();
  const drawn = (await line()) as Box;
  // The middle of the box lies on the line itself, which runs from corner to corner, so the finger
  // takes hold of it there.
  const [x, y] = [(drawn.left + drawn.right) / 2, (drawn.top + drawn.bottom) / 2];
  await drag(terminal, [x, y], [x, y + 60]);
  // The whole box moves down by 60 and keeps its size. near leaves room for small differences in
  // painting.
  const dragged = near({ ...drawn, top: drawn.top + 60, bottom: drawn.bottom + 60 });
  await expect.poll(line).toEqual(dragged);

  await chooseInstrument(terminal, "GBPUSD");
  await seeChart(terminal, "GBPUSD, D1");
  // A drawing belongs to its instrument, so another chart must not show it.
  expect(await line()).toBeNull();
  await chooseInstrument(terminal, "EURUSD");
  await seeChart(terminal, "EURUSD, D1");
  expect(await line()).toEqual(dragged);

  // The page forgets its memory here, so the line seen afterwards has been stored.
  await terminal.page.reload();
  await terminal.tap("Connect");
  await terminal.tap("Chart");
  await seeChart(terminal, "EURUSD, D1");
  expect(await line()).toEqual(dragged);

  await draw(terminal, "Hide all graphical objects");
  // Going to another timeframe and back loads the chart again, which hiding has to outlast.
  await chooseTimeframe(terminal, "H4");
  await seeChart(terminal, "EURUSD, H4");
  await chooseTimeframe(terminal, "D1");
  await seeChart(terminal, "EURUSD, D1");
  expect(await line()).toBeNull();
});

test("a line that is cut while a chart loads costs neither bars nor drawings", async () => {
  const terminal = await openDailyChart();
  const { broker } = terminal;
  const line = () => paintedBox(terminal, TRENDLINE);
  await draw(terminal, "Trendline");
  await expect.poll(line).not.toBeNull();
  const euro = (await line()) as Box;

  await chooseInstrument(terminal, "GBPUSD");
  await seeChart(terminal, "GBPUSD, D1");
  // It adds up all bars, so its scale tells whether they are all there.
  await addIndicator(terminal, "On Balance Volume (OBV)");
  await draw(terminal, "Channel");
  await expect.poll(line).not.toBeNull();
  // Taken while everything is complete, to be compared with the chart after the broken load.
  const pound = { box: (await line()) as Box, texts: await paintedTexts(terminal) };
  // Leaves both charts with drawings, so that each of them has to be opened again below.
  await chooseInstrument(terminal, "USDCAD");
  await seeChart(terminal, "USDCAD, D1");

  // The first history never comes; the second breaks off after some of its packets.
  broker.faults.silence = true;
  await chooseInstrument(terminal, "EURUSD");
  // Silence ends and the cut is set between the two choices, so each request meets its own fault.
  Object.assign(broker.faults, { silence: false, cutAfter: 15_000 });
  await chooseInstrument(terminal, "GBPUSD");
  await terminal.sees("Connection lost and restored");
  await seeChart(terminal, "GBPUSD, D1");
  // Equal texts include the indicator's scale, so no bar is missing or counted twice.
  expect(await paintedTexts(terminal)).toEqual(pound.texts);
  expect(await line()).toEqual(near(pound.box));

  await chooseInstrument(terminal, "EURUSD");
  await seeChart(terminal, "EURUSD, D1");
  // The chart whose load was given up still has its line in the old place.
  expect(await line()).toEqual(near(euro));
});
