/*
 * Types into the terminal's number and text fields as keyboards, input methods and fingers do, and
 * checks that what a field shows is what the broker gets. Keys go in one by one or, through the
 * browser's debugging protocol, as text still being composed. After Confirm, the bytes that the
 * broker received are decoded again into order and deal messages and compared with the number
 * expected. Where a field is marked as invalid, nothing may have been sent.
 */
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { ByteBuffer } from "#/protocol/codec";
import { TranOrderPend, TranTTDeal } from "#/protocol/messages/trade";
import { trt } from "#/protocol/types";
import { FIRST_LOGINS, Result } from "../broker";
import { openTerminal } from "./support/journey";
import { openPortfolio, tapPosition } from "./support/steps";
import type { Terminal } from "./support/terminal";

const XAUUSD = 30 as InstrumentId;

/**
 * An order and a deal share one type in which each field may be missing, so a row names only the
 * number it is about.
 */
type Sent = Partial<TranOrderPend & TranTTDeal>;

/** Each field with what stands in it before: a tap marks that. */
const fields = {
  Volume: "100000.00",
  Price: "2005.50",
  "Trailing-stop distance": "200",
  "Deviation, pips": "7",
};

/**
 * Takes away the first digit and leaves the rest: "100000.00" becomes "00000.00", and a 2 typed
 * there makes 200000.00.
 */
const deleteFirst = ["Home", "Delete"];

/**
 * A field, the keys after the tap, what then stands in the field, and what Confirm sends: nothing when it refuses.
 * Several digits in one come from an input method, which works on its text until that is complete.
 */
const sequences: Record<string, [keyof typeof fields, string[], string, Sent?][]> = {
  "en-US": [
    ["Volume", [...".5"], ".5", { vol1ABS: 0.5 }],
    ["Volume", [...deleteFirst, "2"], "200\u00a0000.00", { vol1ABS: 200_000 }],
    ["Volume", [..."1500,5"], "1\u00a0500,5"],
    ["Volume", [..."10,000"], "10,000", { vol1ABS: 10_000 }],
    ["Volume", ["25000"], "25000", { vol1ABS: 25_000 }],
    ["Volume", ["２５００"], "２５００", { vol1ABS: 2500 }],
    ["Volume", [..."0.019"], "0.019"],
    ["Price", [...deleteFirst, "1"], "1005.50", { priceABS: 1005.5 }],
    ["Price", [..."1,950.500"], "1,950.500", { priceABS: 1950.5 }],
    ["Price", [..."1950.5099"], "1950.5099", { priceABS: 1950.5 }],
    ["Price", [..."1.950,50"], "1.950,50"],
    ["Trailing-stop distance", [..."250.5"], "250.5"],
    ["Trailing-stop distance", [...deleteFirst, "3"], "300", { trlStopDist: 300 }],
    ["Deviation, pips", [..."0.5"], "0.5"],
    ["Deviation, pips", [..."3000000000"], "3000000000"],
    ["Deviation, pips", [..."2147483647"], "2147483647", { maxDeviation: 2_147_483_647 }],
  ],
  "de-DE": [
    ["Volume", [..."10.000"], "10.000"],
    ["Volume", [..."1500,5"], "1\u00a0500,5", { vol1ABS: 1500.5 }],
    ["Price", [..."1.950,50"], "1.950,50", { priceABS: 1950.5 }],
  ],
};

// All rows of a language run one after another in the same terminal, so each has to leave the form
// fit for the next.
test.each(Object.entries(sequences))(
  "keys in %s: the number that they show is sent, or none",
  async (language, rows) => {
    const terminal = await openTerminal({ language });
    const { page, broker } = terminal;
    await terminal.logIn();
    await openForm(terminal, "Set order");
    // These fields can be typed into only once they are switched on.
    for (const name of ["Stop loss", "Trailing-stop distance"]) await terminal.tap(name);

    for (const [name, keys, shown, expected] of rows) {
      const field = page.getByRole("textbox", { name, exact: true });
      // The order form has no deviation, so the first such row changes to the deal form, and the
      // rows after it stay there. That is why the deviation rows stand last.
      if (name === "Deviation, pips" && !(await field.isVisible())) {
        await terminal.tap("Cancel");
        await openForm(terminal, "Make deal");
      }
      // Puts back the known number and leaves the field, so that the touch enters it afresh and
      // marks the whole of it.
      await field.fill(fields[name]);
      await field.blur();
      await terminal.touch(field);
      // Two digits in a row within one entry mean composed text. A single digit or a name such as
      // "Home" is pressed as a key.
      for (const key of keys) await (/\p{Nd}{2}/u.test(key) ? compose(page, key) : page.keyboard.press(key));
      // Nothing is counted from what is no number.
      if (!expected) await terminal.control(`${name} +`).press("Enter");
      const what = `${name}: ${keys.join(" ")}`;
      expect([await field.inputValue(), await field.getAttribute("aria-invalid")], what).toEqual([
        shown,
        expected ? null : "true",
      ]);

      const before = requests(terminal).length;
      // A refusal keeps the form open and the account as it was, so the next row can go on from
      // there.
      broker.refuseNext(Result.byDealer);
      await terminal.tap("Confirm");
      // A bad number is answered by a message that begins with the field's name; a good one gets
      // as far as the dealer.
      await terminal.sees(expected ? "Refused by the dealer." : new RegExp(`^${name}.*(bad format|>=)`));
      const sent = requests(terminal).slice(before);
      expect(sent, what).toEqual(expected ? [expect.objectContaining(expected)] : []);
      await terminal.tap(expected ? "Close" : "OK");
      await field.fill(fields[name]);
    }
  },
);

/**
 * Grows the text by one character at a time, as an input method does: "2", "25", "250". Only
 * insertText at the end completes it; until then the field has to leave it alone.
 */
async function compose(page: Page, text: string): Promise<void> {
  const device = await page.context().newCDPSession(page);
  for (let end = 1; end <= text.length; end++) {
    const part = { text: text.slice(0, end), selectionStart: end, selectionEnd: end };
    await device.send("Input.imeSetComposition", part);
  }
  await device.send("Input.insertText", { text });
}

/**
 * Starts from the list of quotes, where the terminal is after the logon and after Cancel.
 */
async function openForm(terminal: Terminal, name: string): Promise<void> {
  await terminal.tap("XAUUSD");
  await terminal.tap(name);
}

/**
 * Gives the orders and deals in the order of their arrival and passes over other messages. Being a
 * const, it exists only once the whole module has run, which is before the first test does.
 */
const requests = ({ broker }: Terminal): Sent[] =>
  broker.received.flatMap(({ type, body }) => {
    const kind = { [trt.trtOrderPend4]: TranOrderPend, [trt.trtTTDeal3]: TranTTDeal }[type as number];
    if (!kind) return [];
    const message = new kind();
    message.parseRecv(ByteBuffer.over(body));
    return [message];
  });

test("a stop loss with more decimals than its instrument is taken without them", async () => {
  const terminal = await openTerminal();
  await terminal.logIn();
  await openForm(terminal, "Make deal");
  await terminal.tap("Stop loss");
  // The switch is named after the unit in use, so tapping "Pips" makes the field take a price.
  await terminal.tap("Stop loss: Pips");
  const field = terminal.page.getByRole("textbox", { name: "Stop loss" });
  await field.fill("1000.509");
  await field.blur();
  expect([await field.inputValue(), await field.getAttribute("aria-invalid")]).toEqual(["1000.50", null]);
  await terminal.tap("Confirm");
  await expect.poll(() => requests(terminal)).toEqual([expect.objectContaining({ slOrderPrice: 1000.5 })]);
});

test("a double click or a long press marks the whole number, not a group of its digits", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await terminal.logIn();
  await openForm(terminal, "Make deal");
  const field = page.getByRole("textbox", { name: "Volume", exact: true });
  await terminal.touch(field);
  // In "100 000.00" the browser alone would mark just one group. If it did, the digits typed next
  // would land among the others and not give 2 500.
  await field.dblclick();
  for (const key of "2500") await page.keyboard.press(key);
  expect(await field.inputValue()).toBe("2\u00a0500");

  // What a phone does at a long press.
  await field.evaluate((input: HTMLInputElement) => input.setSelectionRange(2, 5));
  // Only "500" of "2 500" was marked. The field widens that to the whole number, starting at 0, so
  // the 7 replaces everything.
  await expect.poll(() => field.evaluate((input: HTMLInputElement) => input.selectionStart)).toBe(0);
  await page.keyboard.press("7");
  expect(await field.inputValue()).toBe("7");
});

test("a number is typed on after a message or another app has come between its digits", async () => {
  const terminal = await openTerminal({ keyboard: 300 });
  const { page, broker } = terminal;
  await terminal.logIn();
  await openForm(terminal, "Set order");
  const field = page.getByRole("textbox", { name: "Price", exact: true });
  await terminal.touch(field);
  await page.keyboard.type("19");
  // Brings up a message over the form in the middle of the number. After Close the focus has to be
  // back in the field behind "19", so that the 5 makes 195.
  broker.endDay();
  await terminal.tap("Close");
  await page.keyboard.type("5");

  const device = await page.context().newCDPSession(page);
  // With focus emulation the page would think itself focused even behind another one, and the
  // change of app would go unnoticed.
  await device.send("Emulation.setFocusEmulationEnabled", { enabled: false });
  const other = await page.context().newPage();
  await other.bringToFront();
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(false);
  await page.bringToFront();
  await expect.poll(() => page.evaluate(() => document.hasFocus())).toBe(true);
  // Makes 1950.5 of the 195. Had the return marked the field as a tap does, only 0.5 would be
  // left.
  await page.keyboard.type("0.5");
  await terminal.tap("Confirm");
  await expect.poll(() => requests(terminal)).toEqual([expect.objectContaining({ priceABS: 1950.5 })]);
});

test("a number that moves rests while its field is being typed into", async () => {
  const terminal = await openTerminal();
  const { page, broker } = terminal;
  const { bid } = broker.price(XAUUSD);
  const position = { instrument: XAUUSD, buy: true, volume: 100, stopLoss: bid - 7 };
  const id = broker.addPosition("demo", position).get();
  await terminal.logIn();
  await openPortfolio(terminal, "Positions");
  await tapPosition(terminal, `#${id}`);
  await terminal.tap("Position orders");
  // Changes the stop from a price to a distance in pips, a number that moves with the market.
  await terminal.tap("Stop loss: Price");
  const field = page.getByRole("textbox", { name: "Stop loss" });
  await terminal.touch(field);
  broker.setPrice(XAUUSD, bid + 1);
  // The new price has to have reached the form before the typing starts, or the test would not
  // show that the field withstood it.
  await expect.poll(() => page.getByRole("dialog").innerText()).toContain((bid + 1).toFixed(2));
  for (const key of "300") await page.keyboard.press(key);
  expect(await field.inputValue()).toBe("300");
  await terminal.tap("Confirm");
  // 300 pips of 0.01 are 3.00, counted from the new bid, bid + 1.
  await terminal.sees((bid + 1 - 3).toFixed(2));
});

test("other keyboards' digits and letters are ours, and are left alone while an input method works on them", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  const { login, password } = FIRST_LOGINS.demo;
  const typeInto = async (field: Locator, text: string) => {
    await field.fill("");
    await field.tap();
    await compose(page, text);
  };
  await terminal.tap("Connect");
  const user = page.getByLabel("Login*", { exact: true });
  // Digits of two different Arabic sets in one entry; both become plain ones.
  await typeInto(user, "٥٠۷");
  expect(await user.inputValue()).toBe("507");
  await typeInto(user, fullWidth(login));
  await terminal.type("Password", password);
  await terminal.tap("Server type*");
  await terminal.tap("Demo");
  await terminal.tap("Add");
  await terminal.control("Connect").waitFor();
  await terminal.type("Password", password);
  await terminal.tap("Connect");

  await terminal.tap("Chart");
  await terminal.tap("Indicators");
  await typeInto(page.getByRole("searchbox"), "ＲＳ");
  await terminal.tap("RSI");
  const period = page.getByLabel("Period", { exact: true });
  // The full-width "２１" must end up as "21", which is what NFKC makes of it; the plain "14" stays
  // as it is.
  for (const text of ["14", "２１"]) {
    await typeInto(period, text);
    expect(await period.inputValue()).toBe(text.normalize("NFKC"));
  }
  await terminal.tap("OK");
  await terminal.sees("RSI (21)");
});

/**
 * The full-width forms stand 0xfee0 above the plain signs, in the same order: "A", 0x41, becomes
 * 0xff21. A space is outside the range and stays.
 */
const fullWidth = (text: string) =>
  text.replace(/[!-~]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) + 0xfee0));
