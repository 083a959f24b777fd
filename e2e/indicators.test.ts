/*
 * Runs the chart's indicator list through a browser: five indicators are added, one is dragged,
 * one is edited while the line drops, and a reload follows. Two readings of the order are compared
 * with one expected list: the labels of the drag handles in the dialog, and the heights at which a
 * patched fillText saw the names drawn. The patch has to be in the page before the chart draws, so
 * it is put in once at the start and again after the reload.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openTerminal } from "./support/journey";

/** In the page: the height at which the chart has last written each text. */
declare const written: Record<string, number>;

/**
 * Playwright runs this inside the page, so it can use nothing from this module. It hangs the
 * record on window, which is where the bare name `written` is then found.
 */
function readTheCanvas(): void {
  Object.assign(window, { written: {} });
  const { fillText } = CanvasRenderingContext2D.prototype;
  CanvasRenderingContext2D.prototype.fillText = function (text, x, y, width) {
    // The transform is applied because y alone means little when the canvas is shifted before a
    // pane is drawn. A text drawn again overwrites its height, so the latest position counts.
    written[text] = this.getTransform().transformPoint({ x, y }).y;
    fillText.call(this, text, x, y, width);
  };
}

/** Those of the names that the chart shows, from top to bottom. */
const drawn = (page: Page, names: string[]) =>
  page.evaluate(
    (all) => all.filter((name) => name in written).sort((a, b) => written[a] - written[b]),
    names,
  );

test("indicators are added, edited and put in order, and outlast a lost line and a restart", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  // The accessible name of a handle is an arrow, one more character and the indicator's title;
  // slice(2) below leaves the title.
  const handles = page.getByRole("button", { name: /^↕/ });
  const listed = () => handles.evaluateAll((all) => all.map((one) => one.ariaLabel?.slice(2)));
  const pick = async (search: string, kind: string) => {
    await page.getByRole("searchbox").fill(search);
    await terminal.tap(kind);
  };
  await terminal.logIn();
  await page.evaluate(readTheCanvas);
  await terminal.tap("Chart");
  await page.locator("canvas").first().waitFor();
  await terminal.tap("Indicators");
  await pick("rs", "RSI");
  await terminal.tap("OK");
  for (const kind of ["MACD", "Bollinger Bands", "Stochastic", "Alligator"]) {
    await terminal.tap("Add");
    await pick(kind, kind);
    await terminal.tap("OK");
  }

  // Rows count from 0. Row 4 is Stochastic, and row 2 is RSI, the first below the two indicators
  // that head the list.
  const [from, to] = await Promise.all([4, 2].map((row) => handles.nth(row).boundingBox()));
  if (!from || !to) throw new Error("No rows");
  await page.mouse.move(from.x + 20, from.y + 20);
  await page.mouse.down();
  // The eight steps give the page a run of pointer moves, as a finger would, instead of one jump.
  await page.mouse.move(to.x + 20, to.y + 20, { steps: 8 });
  // Waiting for the announced place, first of three, makes sure that the drag has arrived before
  // the button is let go.
  await terminal.sees("1 / 3");
  await page.mouse.up();
  await expect.poll(async () => (await listed())[2]).toBe("Stochastic (3, 5, 3)");

  // The line breaks under the open dialog.
  await terminal.tap("RSI (14)");
  // The new period is typed before the cut and confirmed after the line is back, so the open form
  // has to carry 21 through the reconnection.
  await terminal.type("Period", "21");
  terminal.broker.cutLines();
  await terminal.sees("Connection lost and restored");
  await terminal.tap("OK");

  const panes = ["Stochastic (3, 5, 3)", "RSI (21)", "MACD (12, 26, 9)"];
  const all = ["Bollinger Bands (20, 2.000)", "Alligator (13, 8, 5)", ...panes];
  await expect.poll(listed).toEqual(all);
  await page.keyboard.press("Escape");
  // The names go in alphabetically, so the expected order can come from the recorded heights alone
  // and not from the input.
  await expect.poll(() => drawn(page, [...all].sort())).toEqual(all);

  await page.reload();
  await page.evaluate(readTheCanvas);
  await terminal.tap("Connect");
  await terminal.tap("Chart");
  await expect.poll(() => drawn(page, [...all].sort())).toEqual(all);
  await terminal.tap("Indicators");
  await expect.poll(listed).toEqual(all);
  await terminal.tap("Add");
  await pick("rsi", "RSI");
  // A fresh RSI form starts with the 21 entered last, not with the 14 that the first one had.
  await expect.poll(() => page.getByLabel("Period", { exact: true }).inputValue()).toBe("21");
});
