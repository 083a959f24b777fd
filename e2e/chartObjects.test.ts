/*
 * Tests the objects drawn on a chart through their menus, forms and list, by touch and by
 * keyboard. Helpers open the chart and the object menu in English or Russian and find rows by the
 * beginning of their names. What must be kept is checked after a reload, or in the list and a form
 * that is opened anew.
 */
import { expect, test } from "vitest";
import { sprintf } from "#/core/format";
import { en } from "#/i18n/en";
import { ru } from "#/i18n/ru";
import { FIRST_LOGINS } from "../broker";
import { openTerminal } from "./support/journey";
import type { Terminal } from "./support/terminal";

/**
 * The name holds instrument and timeframe, so a match also tells that this very chart is shown.
 */
const chartOf = ({ page }: Terminal) => page.getByRole("img", { name: "EURUSD, M1" });

/** A row of a form or a list, by the beginning of its name: its value follows. */
const row = ({ page }: Terminal, label: string) =>
  page.getByRole("dialog").getByRole("button", { name: new RegExp(`^${label} `) });

async function openChart(terminal: Terminal, texts = en): Promise<void> {
  await terminal.tap(texts.IDS_CHART);
  await chartOf(terminal).waitFor();
}

async function fromObjectMenu(terminal: Terminal, entry: string, texts = en): Promise<void> {
  await terminal.tap(texts.IDS_CHART_GOBJECTS);
  await terminal.tap(entry);
}

async function listAfterNewStart(terminal: Terminal): Promise<void> {
  // The dialog has to be gone before the reload, so that its "OK" has been dealt with. What the
  // list shows afterwards has outlived the page.
  await terminal.page.getByRole("dialog").waitFor({ state: "detached" });
  await terminal.page.reload();
  await terminal.tap("Connect");
  await openChart(terminal);
  await fromObjectMenu(terminal, "Graphical object list");
}

/** A new line runs through the middle of what the chart's margins leave. */
async function longPressNewLine(terminal: Terminal): Promise<void> {
  const chart = chartOf(terminal);
  // A trial taps nothing, but waits until the chart could take a tap, with no menu covering it.
  await chart.tap({ trial: true });
  const box = await chart.boundingBox();
  if (!box) throw new Error("No chart");
  // Leaves out 60 at the right and 30 at the bottom: on a chart 360 wide the finger lands 150 from
  // its left edge.
  const finger = { x: box.x + (box.width - 60) / 2, y: box.y + (box.height - 30) / 2 };
  // Playwright's tap lifts the finger at once. Raw touch events let it rest on the line until the
  // menu appears.
  const session = await terminal.page.context().newCDPSession(terminal.page);
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [finger] });
  // Not any dialog: the menu that made the line may still be fading.
  await terminal.page
    .getByRole("dialog")
    .getByText(new RegExp(`^(${en.IDS_PROPERTY}|${ru.IDS_PROPERTY})$`))
    .waitFor();
  // Lifted only after the menu is seen, so the app decides how long a long press is. An ended
  // touch has no points left.
  await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
}

test("a line keeps its price, time and colour over a new start, a retracement its new level; both are deleted", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await terminal.logIn();
  await openChart(terminal);
  await fromObjectMenu(terminal, "Trendline");
  await longPressNewLine(terminal);
  await terminal.tap("Properties");

  await terminal.type("End rate", "1.23456");
  await terminal.touch(row(terminal, "End time"));
  // The year comes first, because February 29 is there to choose only in a leap year.
  await page.getByLabel("Choose the Year").selectOption("2032");
  await page.getByLabel("Choose the Month").selectOption("Feb");
  await terminal.tap("Sun Feb 29 2032");
  await page.getByLabel("Hour").selectOption("02");
  await page.getByLabel("Minute").selectOption("30");
  await terminal.tap("OK");
  await terminal.touch(row(terminal, "Color"));
  const wheel = page.getByRole("slider");
  const { width = 0 } = (await wheel.boundingBox()) ?? {};
  // Halfway from the white middle to the red rim.
  await wheel.tap({ position: { x: width / 4, y: width / 2 } });
  // The wheel closes by itself once a colour is picked, so the "OK" after it belongs to the form.
  await wheel.waitFor({ state: "detached" });
  await terminal.tap("OK");

  await fromObjectMenu(terminal, "Fibonacci Retracement");
  await fromObjectMenu(terminal, "Graphical object list");
  await terminal.touch(row(terminal, "Fibonacci Retracement"));
  await terminal.touch(row(terminal, "Levels"));
  await terminal.tap("Add");
  // Typed without touching a field, so the new level must already have the focus.
  await page.keyboard.type("88.6");
  // The first "OK" takes the levels, the second the object's own form.
  await terminal.tap("OK");
  await terminal.tap("OK");

  await listAfterNewStart(terminal);
  await terminal.touch(row(terminal, "Trendline"));
  expect(await page.getByLabel("End rate").inputValue()).toBe("1.23456");
  expect(await row(terminal, "End time").textContent()).toBe("2032-02-29 02:30");
  // Halfway between white and red, green and blue are half of 255, rounded to 128.
  expect(await row(terminal, "Color").textContent()).toBe("rgb(255,128,128)");
  await terminal.tap("Back");
  await terminal.touch(row(terminal, "Fibonacci Retracement"));
  // The level was added last but stands in order of size.
  expect(await row(terminal, "Levels").textContent()).toContain("76.40; 88.60; 100.00");
  await terminal.tap("Back");

  await terminal.touch(row(terminal, "Delete Trendline"));
  await terminal.touch(row(terminal, "Delete Fibonacci"));
  await page.getByText("Main chart").waitFor({ state: "detached" });
  await terminal.tap("Back");
  await terminal.tap("Graphical objects");
  // Makes sure that the menu is open, since in a closed one the list's entry would be missing as
  // well.
  await terminal.control("Trendline").waitFor();
  expect(await terminal.control("Graphical object list").count()).toBe(0);
});

test("the narrowest phone shows the whole balance and an object's whole time", async () => {
  const terminal = await openTerminal({ language: "ru-RU", width: 320, height: 568 });
  // Climbs from the text through its parents to the first box whose content is wider than itself.
  // Reaching the top without one means that nothing is cut.
  const isCut = (text: RegExp) =>
    terminal.page.getByText(text).evaluate((element) => {
      let box: Element | null = element;
      while (box && box.scrollWidth <= box.clientWidth) box = box.parentElement;
      return box !== null;
    });
  await terminal.logIn(FIRST_LOGINS.demo, "Demo", ru);
  await openChart(terminal, ru);
  expect(await isCut(/\d USD$/)).toBe(false);
  await fromObjectMenu(terminal, ru.IDS_CHART_GOBJECT_VERTICAL, ru);
  await fromObjectMenu(terminal, ru.IDS_CHART_GOBJECT_LIST, ru);
  await terminal.touch(row(terminal, ru.IDS_CHART_GOBJECT_VERTICAL));
  expect(await isCut(/^\d+-\d\d-\d\d \d\d:\d\d$/)).toBe(false);
});

test("in Russian a comma is a point, an empty price is refused and the back key closes one thing; by keys alone too", async () => {
  const terminal = await openTerminal({ language: "ru-RU" });
  const { page } = terminal;
  const { keyboard } = page;
  // The label becomes part of a pattern: it looks ahead for the bracket and the price without
  // consuming the blank that row expects next. An empty price matches any line.
  const line = (price = "") => row(terminal, `${ru.IDS_CHART_GOBJECT_HORIZONTAL}(?= \\(${price})`);
  const refusal = page.getByText(sprintf(ru.IDS_FIELD_IS_EMPTY, ru.IDS_START_RATE));
  // Waits for the dialog to come and, after the key, to go, so that the next key cannot hit the
  // same dialog.
  const back = async (dialog: string) => {
    const closing = page.getByRole("dialog", { name: dialog, exact: true });
    await closing.waitFor();
    await keyboard.press("Escape");
    await closing.waitFor({ state: "detached" });
  };
  await terminal.logIn(FIRST_LOGINS.demo, "Demo", ru);
  await openChart(terminal, ru);
  await fromObjectMenu(terminal, ru.IDS_CHART_GOBJECT_HORIZONTAL, ru);
  await fromObjectMenu(terminal, ru.IDS_CHART_GOBJECT_LIST, ru);
  await terminal.touch(line());
  await terminal.type(ru.IDS_START_RATE, "1,0850");
  await terminal.tap(ru.IDS_OK);

  await fromObjectMenu(terminal, ru.IDS_CHART_GOBJECT_LIST, ru);
  // The comma was read as a decimal point: "1,0850" is listed as 1.08500.
  await terminal.touch(line("1.08500"));
  await terminal.type(ru.IDS_START_RATE, "");
  await terminal.tap(ru.IDS_OK);
  await refusal.waitFor();
  // Closes the refusal; the form is still open below it.
  await terminal.tap(ru.IDS_OK);
  await terminal.touch(row(terminal, ru.IDS_STYLE));
  await back(ru.IDS_STYLE);
  await terminal.touch(row(terminal, ru.IDS_TEXT_COLOR));
  await back(ru.IDS_SELECT_COLOR);
  // Closes the form itself without approving it, so the list must still show the old price.
  await keyboard.press("Escape");
  await line("1.08500").waitFor();

  const enter = async (control: ReturnType<typeof row>, key = "Enter") => {
    await control.waitFor();
    // Walks with Tab as a user would instead of setting the focus, so a control out of the
    // keyboard's reach fails after 20 steps.
    for (let tabs = 0; !(await control.evaluate((element) => element === document.activeElement)); tabs++) {
      if (tabs === 20) throw new Error(`Tab does not lead to ${control}`);
      await keyboard.press("Tab");
    }
    await keyboard.press(key);
  };
  const price = page.getByLabel(ru.IDS_START_RATE);
  await enter(line());
  // Tab selects what a field holds, so a single Backspace empties it.
  await enter(price, "Backspace");
  await enter(terminal.control(ru.IDS_OK));
  await refusal.waitFor();
  await page.waitForTimeout(400);
  await keyboard.press("Escape");
  // Typed in two parts, as enter presses one key; together they make "1,25".
  await enter(price, "1");
  await keyboard.type(",25");
  await enter(row(terminal, ru.IDS_TEXT_COLOR));
  for (const key of ["ArrowRight", "ArrowRight", "ArrowRight", "ArrowDown", "Enter"])
    await keyboard.press(key);
  await enter(row(terminal, ru.IDS_WIDTH));
  // End goes to the last width, which is checked as 3 pixels below.
  for (const key of ["End", "Enter"]) await keyboard.press(key);
  await enter(terminal.control(ru.IDS_OK));

  // The button has the focus back, and takes no key that was meant for the dialog.
  await page.waitForTimeout(400);
  // Opens the list anew, so the values checked below come from the object and not from the form
  // that was just closed.
  await enter(terminal.control(ru.IDS_CHART_GOBJECTS));
  await enter(terminal.control(ru.IDS_CHART_GOBJECT_LIST));
  await enter(line("1.25000"));
  expect(await row(terminal, ru.IDS_TEXT_COLOR).textContent()).toBe("rgb(255,140,25)");
  expect(await row(terminal, ru.IDS_WIDTH).textContent()).toBe(ru.IDS_3PX);
});

test("what was typed before the line broke is approved after it is back, and stored", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await openChart(terminal);
  await fromObjectMenu(terminal, "Horizontal Line");
  await fromObjectMenu(terminal, "Graphical object list");
  await terminal.touch(row(terminal, "Horizontal Line"));
  await terminal.type("Start rate", "1.111");
  // The form stays open with its typed price while the connection goes and the chart loads again.
  terminal.broker.cutLines();
  await terminal.sees("Connection lost and restored");
  // The chart must be back before "OK", so that the price goes to an object of the reloaded chart.
  await chartOf(terminal).waitFor();
  await terminal.tap("OK");

  await listAfterNewStart(terminal);
  await terminal.control("Horizontal Line (1.11100)").first().waitFor();
});
