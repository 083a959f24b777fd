/*
 * Checks what stays visible while an on-screen keyboard takes the lower part of the screen. The
 * first test walks through the app's own forms and, for each field, screen and keyboard height,
 * asks cutOff inside the page what is hidden or halved. The second serves a foreign page with a
 * nested frame from a local server and compares the end of the embedding frame with the top of the
 * keyboard. Both wait for the page to report a keyboard height above zero before they start
 * resizing.
 */
import { createServer } from "node:http";
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { serve } from "../host/testing";
import { openTerminal } from "./support/journey";
import { resizeKeyboard } from "./support/keyboard";

const XAUUSD = 30 as InstrumentId;

/**
 * Tapped by name on the way to a form, these switch on the optional fields, so that the form is at
 * its longest when measured.
 */
const exits = ["Stop loss", "Take profit", "Trailing-stop distance"];

/** The way to each form with all its fields. */
const formsWith = (position: string): string[][] => [
  ["Quotes", "XAUUSD", "Make deal", ...exits],
  ["Quotes", "XAUUSD", "Set order", ...exits],
  ["Quotes", "XAUUSD", "Set order", "Activation", "Order 2"],
  ["Portfolio", "Positions", position, "Position orders", ...exits],
  ["Platform", "Password changing"],
  ["Quotes", "XAUUSD", "Make deal", "Price deviation", "Use deviation, pips:"],
];

/** On a small phone, when that is turned, and on a smaller one with the largest letters. */
const screens = [
  { width: 360, height: 640, letters: 16, keyboards: [240, 300, 350] },
  { width: 740, height: 360, letters: 16, keyboards: [160, 200] },
  { width: 320, height: 568, letters: 32, keyboards: [216, 260] },
];

test("above a keyboard of any height one sees what one types, and no half of a button", async () => {
  const terminal = await openTerminal({ keyboard: 300 });
  const { page, broker } = terminal;
  const id = broker.addPosition("demo", { instrument: XAUUSD, buy: true, volume: 100 }).get();
  await terminal.logIn();
  // A dialog inside an inert part is left out, so with several open the locator means the one that
  // can be used.
  const dialog = page.getByRole("dialog").and(page.locator(":not([inert] *)"));
  const fields = dialog.locator("input:enabled:not([type=checkbox], [type=radio])");

  for (const way of formsWith(`#${id}`)) {
    // The position's button has more text after its number. The pattern ends in a space so that
    // #12 would not also match #123.
    for (const name of way) await terminal.tap(name === `#${id}` ? new RegExp(`^${name} `) : name);
    // A real touch brings up the keyboard; the focus calls further down then move between fields
    // while it is up.
    await terminal.touch(fields.first());
    await expect.poll(() => keyboardHeight(page)).toBeGreaterThan(0);
    for (const { width, height, letters, keyboards } of screens) {
      await page.setViewportSize({ width, height });
      await setLetters(page, letters);
      for (const field of await fields.all()) {
        // As by the keyboard's own "next".
        await field.focus();
        for (const keyboard of keyboards) {
          await resizeKeyboard(page, keyboard);
          // Passed as the message of the assertion, since a bare list of hidden parts would not
          // tell which of the many combinations failed.
          const where = `${way.join(", ")}: ${width} x ${height}, ${letters} px, keyboard ${keyboard}`;
          expect(await dialog.evaluate(cutOff), where).toEqual([]);
        }
      }
    }
    // The letters go back to 16 px before the next form is opened, because the way to it is walked
    // at the ordinary size.
    await setLetters(page, 16);
    await terminal.tap("Cancel");
  }
});

test("a page of another site ends where the keyboard begins, with the field in sight in which one types", async () => {
  const text = '<p style="height: 380px">Terms</p>';
  const form = `${text}<input aria-label="Field">${text}`;
  // One server plays several sites and tells them apart by the host header. The framed site gets
  // the bare form; with the frame added there too, it would contain itself again and again.
  const site = createServer(({ headers }, response) => {
    response.setHeader("content-type", "text/html");
    const more =
      '<iframe src="https://pay.test/" height="900"></iframe> <a href="https://shop.test/">Shop</a>';
    response.end(headers.host === "pay.test" ? form : form + more);
  });
  // The port is known once the server listens, so the route is built here and handed to the
  // terminal, which maps the host names to it.
  const route = `http://127.0.0.1:${await serve(site)}`;
  const routes = { "my.harbourbox.example": route, "*.test": route };
  const terminal = await openTerminal({ keyboard: 300, routes });
  const { page } = terminal;

  async function typeIn(view: Locator) {
    const frame = view.contentFrame();
    // The field of the page itself comes first, then the one in its nested frame, which lies below
    // more text and needs scrolling in the outer page.
    for (const field of [frame, frame.frameLocator("iframe")].map((one) => one.getByLabel("Field"))) {
      const sight = async () => {
        // Playwright gives both boxes relative to the main window, even for an element in a frame,
        // so they can be compared directly. With a height of 640 and a keyboard of 300 the view
        // must end at 340, while 380 px of text stand above the field: without scrolling it would
        // be out of sight.
        const [outer, inner] = await Promise.all([view.boundingBox(), field.boundingBox()]);
        if (!outer || !inner) return;
        const end = outer.y + outer.height;
        return { end, whole: inner.y >= outer.y && inner.y + inner.height <= end };
      };
      // On a busy machine Chromium routes an early click past a new frame.
      await expect
        .poll(() => field.click().then(() => field.evaluate((one) => one.matches(":focus"))))
        .toBe(true);
      await expect.poll(() => keyboardHeight(page)).toBeGreaterThan(0);
      for (const { width, height, keyboards } of screens) {
        await page.setViewportSize({ width, height });
        // The page hears of that before the keyboard has its new height.
        const isWide = () => frame.locator("body").evaluate(() => innerWidth > 500);
        // The limit of 500 separates the turned phone, 740 wide, from the upright ones of 360 and
        // 320. The new width has to reach the frame before the keyboard is resized.
        await expect.poll(isWide).toBe(width > 500);
        for (const keyboard of keyboards) {
          await resizeKeyboard(page, keyboard);
          await expect.poll(sight).toEqual({ end: height - keyboard, whole: true });
        }
      }
      // The next field starts without a keyboard and at 740 high, the height on which the last
      // expectation of the test also counts.
      await resizeKeyboard(page, 0);
      await page.setViewportSize({ width: 360, height: 740 });
    }
  }

  const area = page.getByTitle("Personal area");
  await terminal.tap("Open a live account");
  await terminal.tap("Open personal area");
  await typeIn(area);
  // The event is sent straight to the link, so the link need not be in sight or free of covers.
  await area.contentFrame().getByText("Shop").dispatchEvent("click");
  await typeIn(page.getByTitle("Web page"));
  await terminal.tap("Back");
  await terminal.tap("Close");
  await terminal.tap("Cancel");
  await terminal.logIn();
  await terminal.tap("Personal area");
  // After the login the view shares the screen with the tab bar. With the keyboard up it must
  // still reach down to the keyboard's edge.
  await typeIn(area);
  // Down to the tab bar again.
  await expect.poll(async () => (await area.boundingBox())?.height).toBe(740 - 57);
});

/**
 * Lengths given in rem follow the root's font size, so this stands for the phone's setting for
 * larger letters.
 */
const setLetters = (page: Page, size: number) =>
  page.evaluate((size) => {
    document.documentElement.style.fontSize = `${size}px`;
  }, size);

/**
 * An unset property reads as an empty string and parses to NaN, which is not greater than 0, so
 * the polls above simply go on waiting.
 */
const keyboardHeight = (page: Page) =>
  page.evaluate(() => Number.parseFloat(document.documentElement.style.getPropertyValue("--keyboard")));

/** The field in focus unless the whole of it is in sight, and each of the two answers of which a half is. */
function cutOff(dialog: Element): (string | null)[] {
  const field = dialog.querySelector("input:focus");
  // The last two buttons in document order are taken for the dialog's answers. An empty result of
  // the function means that nothing is cut off.
  const answers = [...dialog.querySelectorAll("button")].slice(-2);
  return [field, ...answers].flatMap((part) => {
    if (!part) return ["no focus"];
    const { left, width, top, bottom } = part.getBoundingClientRect();
    // Two points are probed on the part's vertical middle line, 2 px inside its upper and lower
    // edge.
    const [upper, lower] = [top + 2, bottom - 2].map((y) => {
      // The list runs from the topmost element down and is empty for a point outside the window.
      // Then contains(null) gives false, and the point counts as hidden.
      const stack = document.elementsFromPoint(left + width / 2, y);
      // What covers taps for a moment hides nothing.
      return part.contains(stack.find((one) => one.closest("[role=dialog], [aria-hidden]")) ?? null);
    });
    // A button may be wholly visible or wholly scrolled away, so equal answers are enough. The
    // field must be visible at both points: false and false passes for a button but not for it.
    const isWhole = upper === lower && (upper || part !== field);
    return isWhole ? [] : [part.ariaLabel ?? part.textContent];
  });
}
