/*
 * Plays touches at moments when the screen changes beneath them, and checks that a tap acts on
 * what the finger met and not on what has come up there since. Most tests measure a place once
 * with placeOf, make the app move through the broker, the keyboard or a scroll, and then touch
 * that same point. Raw touches are used for this, because the terminal's own tap looks its target
 * up anew and waits until it rests. Results are read from the page or from what the broker has
 * received. Several tests end with a tap that does count, which proves that the place was right.
 */
import { expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { trt } from "#/protocol/types";
import { openTerminal } from "./support/journey";
import { resizeKeyboard } from "./support/keyboard";
import { openPortfolio } from "./support/steps";
import type { Terminal } from "./support/terminal";

const GBPUSD = 7 as InstrumentId;

const NO_MORE = "Don't show this message again";

/**
 * Measured from the top left corner of the viewport, in the units that both raw touches and the
 * touchscreen take.
 */
interface Place {
  x: number;
  y: number;
}

/** One finger, which comes down, moves and lifts when the test says so. */
async function fingerOf({ page }: Terminal) {
  // The touchscreen of Playwright only taps, down and up in one go. A finger that stays down while
  // other things happen needs the protocol itself.
  const session = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", ...touchPoints: Place[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints });
  return {
    down: (at: Place) => touch("touchStart", at),
    move: (at: Place) => touch("touchMove", at),
    async up() {
      // No points are passed: a touch that ends lists the fingers still down, and here there are
      // none.
      await touch("touchEnd");
      // What it has done would show by now.
      await page.waitForTimeout(300);
    },
  };
}

/**
 * The middle of the control as it lies now. It neither scrolls nor waits for rest, so callers let
 * the page settle first, and the answer does not follow the control when it moves.
 */
async function placeOf(terminal: Terminal, name: string | RegExp): Promise<Place> {
  const box = await terminal.control(name).boundingBox();
  if (!box) throw new Error(`No ${name}`);
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

async function openDeal(terminal: Terminal): Promise<void> {
  await terminal.tap("AUDUSD");
  await terminal.tap("Make deal");
  await terminal.control("Confirm").waitFor();
  // Callers measure places in the form next, so it gets time to come to rest.
  await terminal.page.waitForTimeout(400);
}

/**
 * Counted at the broker, so a deal shows up here whatever the page says about it.
 */
const deals = ({ broker }: Terminal) => broker.received.filter(({ type }) => type === trt.trtTTDeal3).length;
/**
 * The field groups its digits: "100 000" would be NaN as it stands, and is 100000 without the
 * space.
 */
const volume = async ({ page }: Terminal) =>
  Number((await page.getByLabel("Volume", { exact: true }).inputValue()).replace(/\s/g, ""));

test("a finger that rests on Confirm does not accept the new price that comes up beneath it", async () => {
  const terminal = await openTerminal();
  const { broker } = terminal;
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  await openDeal(terminal);
  const offer = async () => {
    await terminal.page.waitForTimeout(500);
    // The broker must know of the new price before the deal reaches it.
    broker.requoteNext({ bid: 0.7, ask: 0.701, timeout: 30 });
    // A key and not a tap, since in the second round a finger already rests on the screen.
    await terminal.control("Confirm").press("Enter");
    await terminal.sees("New price expires in");
    await terminal.page.waitForTimeout(500);
  };
  // A first round, only to learn where Confirm lies once the new price is up. Cancel then leads
  // back to the form, and the second round brings Confirm up under the finger.
  await offer();
  const confirm = await placeOf(terminal, "Confirm");
  await terminal.tap("Cancel");

  await finger.down(confirm);
  await offer();
  await finger.up();
  await terminal.sees("New price expires in");
  // The ask was 0.701, so a purchase at the new price would read "at 0.70100".
  expect(await terminal.page.getByText("at 0.70100").count()).toBe(0);
});

test("a finger that rests while the line breaks does not log out", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  const breakLine = async () => {
    // Silence comes before the cut. Otherwise the terminal could be connected again before Cancel
    // is seen.
    broker.faults.silence = true;
    broker.cutLines();
    await terminal.control("Cancel").waitFor();
    await page.waitForTimeout(500);
  };
  // The first break only shows where Cancel comes up. The broker then has to speak again, or the
  // login after the reload would get no answer.
  await breakLine();
  const cancel = await placeOf(terminal, "Cancel");
  broker.faults.silence = false;
  await page.reload();
  await terminal.tap("Connect");
  await terminal.control("Portfolio").waitFor();

  await finger.down(cancel);
  await breakLine();
  await finger.up();
  // Had the lift counted as a press, Cancel would be gone.
  expect(await terminal.control("Cancel").count()).toBe(1);
});

test("when the keyboard moves the dialog under the finger, neither a deal goes out nor the side changes", async () => {
  const terminal = await openTerminal({ keyboard: 300 });
  const { page } = terminal;
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  await openDeal(terminal);
  const before = await placeOf(terminal, "Confirm");
  await page.getByLabel("Volume", { exact: true }).tap();
  // The keyboard has pushed the dialog up once Confirm stands more than 100 pixels higher. Only
  // then is its raised place worth measuring.
  await expect.poll(async () => (await placeOf(terminal, "Confirm")).y).toBeLessThan(before.y - 100);
  const raised = await placeOf(terminal, "Confirm");
  await resizeKeyboard(page, 0);
  await page.waitForTimeout(500);

  // With the keyboard away, something else lies at this point. The keyboard then brings Confirm
  // back to exactly here, under a finger that is already down.
  await finger.down(raised);
  await resizeKeyboard(page, 300);
  await expect.poll(() => placeOf(terminal, "Confirm")).toEqual(raised);
  await page.waitForTimeout(500);
  await finger.up();
  expect(deals(terminal)).toBe(0);

  // The finger comes just after.
  await resizeKeyboard(page, 0);
  await page.waitForTimeout(500);
  await resizeKeyboard(page, 300);
  // Sent straight after the keyboard, without waiting for the dialog to rest.
  await page.touchscreen.tap(raised.x, raised.y);
  await page.waitForTimeout(500);
  expect(deals(terminal)).toBe(0);

  // The same point once more, now that all is still. This one makes the deal, so the two before it
  // did not fail for having missed the button.
  await page.touchscreen.tap(raised.x, raised.y);
  await expect.poll(() => deals(terminal)).toBe(1);
});

test("plus, tapped again and again, steps each time and does not turn into Sell, whether the keyboard is up or put away", async () => {
  const terminal = await openTerminal({ keyboard: 300 });
  const { page } = terminal;
  await terminal.logIn();
  await page.setViewportSize({ width: 320, height: 568 });
  await openDeal(terminal);
  const stepThrice = async () => {
    // Measured once for all three taps: if the form shifted after a step, the next tap would land
    // on something else, and the check on Buy below would tell.
    const plus = await placeOf(terminal, "Volume +");
    for (let taps = 0; taps < 3; taps++) {
      await page.touchscreen.tap(plus.x, plus.y);
      await page.waitForTimeout(450);
    }
    expect(await terminal.control("Buy").isChecked()).toBe(true);
  };
  const before = await placeOf(terminal, "Volume +");
  await page.getByLabel("Volume", { exact: true }).tap();
  await expect.poll(async () => (await placeOf(terminal, "Volume +")).y).toBeLessThan(before.y - 20);
  await page.waitForTimeout(400);
  await stepThrice();
  // The form starts at 100 000 and each step adds as much: 100 000 + 3 × 100 000.
  expect(await volume(terminal)).toBe(400_000);
  // The keys replace the stepped number and are not added to its end, which also shows that the
  // field kept the focus.
  await page.keyboard.type("30000");
  expect(await volume(terminal)).toBe(30_000);

  // The focus stays in the field.
  await resizeKeyboard(page, 0);
  await page.waitForTimeout(400);
  await stepThrice();
  // Three steps on from the typed number: 30 000 + 3 × 100 000.
  expect(await volume(terminal)).toBe(330_000);
});

test("when the keyboard goes, a tap does not count for what comes into sight in Confirm's place", async () => {
  const terminal = await openTerminal({ keyboard: 300 });
  const { page } = terminal;
  await terminal.logIn();
  await page.setViewportSize({ width: 360, height: 640 });
  await terminal.tap("AUDUSD");
  await terminal.tap("Set order");
  await terminal.control("Confirm").waitFor();
  await page.waitForTimeout(400);
  // Taken while the keyboard is down. Once it is up, Confirm covers this very point, which the
  // poll on covers makes sure of before the test goes on.
  const plus = await placeOf(terminal, "Price +");
  const price = () => page.getByLabel("Price", { exact: true }).inputValue();
  const before = await price();
  await page.getByLabel("Volume", { exact: true }).tap();
  const covers = () =>
    terminal
      .control("Confirm")
      .evaluate((confirm, { x, y }) => confirm.contains(document.elementFromPoint(x, y)), plus);
  await expect.poll(covers).toBe(true);
  await page.waitForTimeout(500);

  await resizeKeyboard(page, 0);
  // Follows the keyboard's leaving at once, when the finger was still meant for Confirm. The price
  // must stay as it was, and the same tap half a second later changes it.
  await page.touchscreen.tap(plus.x, plus.y);
  await page.waitForTimeout(500);
  expect(await price()).toBe(before);
  await page.touchscreen.tap(plus.x, plus.y);
  await expect.poll(price).not.toBe(before);
});

test("keys after a step above the keyboard go to the number that was stepped", async () => {
  const terminal = await openTerminal({ keyboard: 300 });
  const { page } = terminal;
  await terminal.logIn();
  await terminal.tap("AUDUSD");
  await terminal.tap("Set order");
  // Puts the focus in Volume, so that the keys would go there if the step on the price did not
  // take it over.
  await terminal.touch(page.getByLabel("Volume", { exact: true }));
  await terminal.tap("Price +");
  await page.keyboard.type("0.5");
  expect(await page.getByLabel("Price", { exact: true }).inputValue()).toBe("0.5");
  expect(await volume(terminal)).toBe(100_000);
});

test("a step button steps with a tap or a hold, not when the finger drags or stops the form, nor behind a result", async () => {
  const terminal = await openTerminal({ height: 480 });
  const { broker, page } = terminal;
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  await openDeal(terminal);
  const plus = await placeOf(terminal, "Volume +");
  await page.touchscreen.tap(plus.x, plus.y);
  await expect.poll(() => volume(terminal)).toBe(200_000);

  await finger.down(plus);
  // Twelve moves of 5 pixels, from 0 to 55 upwards: far enough to be a drag and no longer a tap.
  for (let way = 0; way < 60; way += 5) await finger.move({ x: plus.x, y: plus.y - way });
  await finger.up();
  expect(await volume(terminal)).toBe(200_000);

  // The drag may have scrolled the form, so the button is measured again.
  const still = await placeOf(terminal, "Volume +");
  await finger.down(still);
  // One tap adds 100 000. Going from 200 000 to 400 000 without a lift takes the repeated steps of
  // a hold.
  await expect.poll(() => volume(terminal)).toBe(400_000);
  // The transfer makes a result come up over the form while the finger still holds the button.
  broker.transfer("demo", 100, "Bonus");
  await terminal.control("Close").waitFor();
  // Read after the result is up. The same number 700 ms later means that the hold has ended,
  // though the finger has not lifted.
  const stopped = await volume(terminal);
  await page.waitForTimeout(700);
  expect(await volume(terminal)).toBe(stopped);
  await finger.up();
  expect(await volume(terminal)).toBe(stopped);
  expect(await terminal.control("Close").count()).toBe(1);
});

test("a held minus brings the deviation down to none and no further: any price takes a tap of its own", async () => {
  const terminal = await openTerminal();
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  await openDeal(terminal);
  const minus = "Deviation, pips −";
  const deviation = () => terminal.page.getByLabel("Deviation, pips", { exact: true }).inputValue();
  await finger.down(await placeOf(terminal, minus));
  await expect.poll(deviation).toBe("0 (None)");
  // Held on past zero, long enough for one more step to turn the value into "Any".
  await terminal.page.waitForTimeout(500);
  await finger.up();
  expect(await deviation()).toBe("0 (None)");
  await terminal.tap(minus);
  expect(await deviation()).toBe("Any");
});

test("a tap between a box and its text, or a little beside a button, counts", async () => {
  const terminal = await openTerminal();
  const { page } = terminal;
  await terminal.logIn();
  await openDeal(terminal);
  const plus = await terminal.control("Volume +").boundingBox();
  const lock = await terminal.control("Lock").boundingBox();
  if (!plus || !lock) throw new Error("no form");

  // 4 pixels above the button's upper edge, so outside its box.
  await page.touchscreen.tap(plus.x + plus.width / 2, plus.y - 4);
  await expect.poll(() => volume(terminal)).toBe(200_000);
  // 5 pixels to the right of the check box, halfway up. Lock is on in a new form, so false means
  // that the tap has switched it.
  await page.touchscreen.tap(lock.x + lock.width + 5, lock.y + lock.height / 2);
  await expect.poll(() => terminal.control("Lock").isChecked()).toBe(false);
});

test("taps in quick succession mean what the first one met: they neither make a deal nor take a new price", async () => {
  // Here Confirm comes up where Make deal was, and again for the new price.
  const terminal = await openTerminal({ width: 568, height: 320 });
  const { broker, page } = terminal;
  const tapOnAndOn = async (name: string) => {
    const { x, y } = await placeOf(terminal, name);
    // Six taps 150 ms apart at one fixed point go on for most of a second, so the later ones meet
    // whatever the first has brought up.
    for (let taps = 0; taps < 6; taps++) {
      await page.touchscreen.tap(x, y);
      await page.waitForTimeout(150);
    }
  };
  await terminal.logIn();
  await terminal.tap("Chart");
  await terminal.control("Make deal").waitFor();
  await page.waitForTimeout(400);
  await tapOnAndOn("Make deal");
  await terminal.control("Confirm").waitFor();
  expect(deals(terminal)).toBe(0);

  // A pause sets the next series apart from this one, so that its first tap counts.
  await page.waitForTimeout(500);
  broker.requoteNext({ bid: 1.19, ask: 1.1901, timeout: 30 });
  await tapOnAndOn("Confirm");
  await terminal.sees("New price expires in");
  // The first tap sent the deal and got the new price for an answer. The five after it fell where
  // Confirm came up again, and must send neither a second deal nor a trtCommand64.
  expect(deals(terminal)).toBe(1);
  expect(broker.received.filter(({ type }) => type === trt.trtCommand64)).toEqual([]);
});

test("a result that joins another under the finger switches nothing off", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  broker.transfer("demo", 100, "Bonus");
  await terminal.control("Close").waitFor();
  await page.waitForTimeout(400);
  const close = await placeOf(terminal, "Close");
  await finger.down(close);
  // The box grows until its check box lies where the button was.
  for (let more = 0; (await placeOf(terminal, NO_MORE)).y < close.y - 10; more++) {
    // The loop measures again right after this, so each round waits until the box has really
    // grown. Without that it would read the old place and send more transfers than needed.
    const { y } = await placeOf(terminal, "Close");
    broker.transfer("demo", 100, `Bonus ${more}`);
    await expect.poll(async () => (await placeOf(terminal, "Close")).y).toBeGreaterThan(y);
  }
  await page.waitForTimeout(400);
  await finger.up();
  await terminal.control("Close").waitFor();
  // The finger went down on Close and lifted over the check box, which must not take that as a
  // tap.
  expect(await terminal.control(NO_MORE).isChecked()).toBe(false);
});

test("when a stop loss removes the row above, the finger opens no other position's menu", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const finger = await fingerOf(terminal);
  const { bid } = broker.price(GBPUSD);
  const common = { instrument: GBPUSD, buy: true, volume: 10_000 };
  // The newest stands first.
  const next = broker.addPosition("demo", common).get();
  // Its stop lies 0.01 below the bid, and the price later falls by 0.02. That closes this position
  // alone, as the other has no stop.
  const first = broker.addPosition("demo", { ...common, stopLoss: bid - 0.01 }).get();
  await terminal.logIn();
  await openPortfolio(terminal, "Positions");
  const below = terminal.control(new RegExp(`^#${next} `));
  const row = await below.boundingBox();
  if (!row) throw new Error("no row");
  await page.waitForTimeout(400);
  await finger.down(await placeOf(terminal, new RegExp(`^#${first} `)));
  broker.setPrice(GBPUSD, bid - 0.02);
  await terminal.control("Close").waitFor();
  await page.waitForTimeout(400);
  // Puts the result away with a key, so the finger on the row stays the only touch.
  await page.keyboard.press("Enter");
  // The row below has to have moved up under the finger before the lift means anything.
  await expect.poll(async () => (await below.boundingBox())?.y).toBeLessThan(row.y - 20);
  await page.waitForTimeout(400);
  await finger.up();
  expect(await terminal.control("Close position").count()).toBe(0);
});

test("a finger that lifts a few pixels over an edge presses what it touched", async () => {
  const terminal = await openTerminal();
  const finger = await fingerOf(terminal);
  await terminal.logIn();
  await terminal.page.waitForTimeout(400);
  const { x, y } = await placeOf(terminal, "AUDUSD");
  const next = await placeOf(terminal, "EURUSD");
  // Halfway between the middles of two neighbouring rows, AUDUSD above and EURUSD below. The
  // finger lands 3 pixels above this line and lifts 4 below it, a way of 7 pixels that ends on the
  // other row.
  const edge = (y + next.y) / 2;
  await finger.down({ x, y: edge - 3 });
  await finger.move({ x, y: edge + 4 });
  await finger.up();
  await terminal.control("Make deal").waitFor();
  expect(await terminal.page.getByRole("dialog").innerText()).toContain("AUDUSD");
});

test("a row counts once its list rests, even if the page was too busy to see it move", async () => {
  const terminal = await openTerminal({ height: 360 });
  const { page } = terminal;
  await terminal.logIn();
  await page.waitForTimeout(400);
  // Blocks the page's only thread for 250 ms, starting 20 ms after the latest scroll event. Each
  // new event puts the start off, so the block falls when the list comes to its end.
  await page.evaluate(() => {
    let timer = 0;
    const work = () => {
      const end = performance.now() + 250;
      // The empty loop is the work: it lets no other script of the page run until the time is up.
      while (performance.now() < end);
    };
    document.addEventListener(
      "scroll",
      () => {
        clearTimeout(timer);
        timer = window.setTimeout(work, 20);
      },
      true,
    );
  });
  const row = { x: 60, y: 200 };
  // Not awaited here: the listener has to be in place before the wheel turns, and the promise is
  // fulfilled only when the scrolling ends.
  const scrolled = page.evaluate(
    () => new Promise((done) => document.addEventListener("scrollend", done, { capture: true, once: true })),
  );
  // The wheel scrolls what lies under the mouse.
  await page.mouse.move(row.x, row.y);
  await page.mouse.wheel(0, 120);
  await scrolled;
  // While it moves, the list itself takes the taps.
  const isReached = ({ x, y }: Place) => document.elementFromPoint(x, y)?.closest("button") !== null;
  await page.waitForFunction(isReached, row);
  // A bare tap, since the terminal's own would first watch the row rest and so hide what is
  // tested.
  await page.touchscreen.tap(row.x, row.y);
  await terminal.control("Make deal").waitFor();
});

test("when an order goes and the next moves up, a tap at the right end opens no other order's menu", async () => {
  const terminal = await openTerminal();
  const { broker, page } = terminal;
  const { bid } = broker.price(GBPUSD);
  const order = { instrument: GBPUSD, buy: true, limit: true, volume: 10_000 };
  // Both limits lie below the bid, so the two orders wait side by side and are not filled.
  for (const way of [0.01, 0.02]) broker.addOrder("demo", { ...order, price: bid - way });
  let answers: (() => void)[] | undefined;
  // Only the broker's messages are held back, and only while answers is a list. Those of the page
  // pass through as usual.
  await page.routeWebSocket(/./, (socket) => {
    socket.connectToServer().onMessage((message) => {
      if (answers) answers.push(() => socket.send(message));
      else socket.send(message);
    });
  });
  // The route applies to sockets opened after it was set, so the page has to connect anew.
  await page.reload();
  await terminal.logIn();
  await openPortfolio(terminal, "Orders");
  const cards = terminal.control("GBPUSD");
  await terminal.touch(cards.first());
  await terminal.tap("Delete order");
  // From here on the answer to the deletion waits, which keeps both cards in place while they are
  // measured.
  answers = [];
  await terminal.tap("Yes");
  await page.waitForTimeout(800);
  // A handle stays with this one element, whereas cards.first() would mean the next card as soon
  // as this one is gone.
  const gone = await cards.first().elementHandle();
  const [first, second] = await Promise.all([cards.first().boundingBox(), cards.nth(1).boundingBox()]);
  if (!first || !second) throw new Error("no cards");
  // Let out in the order they came. No message can slip in between this loop and the line after
  // it, as nothing is awaited there.
  for (const answer of answers) answer();
  answers = undefined;
  await page.waitForFunction((card) => !card?.isConnected, gone);
  // Near the right end of a page 360 wide, and 0.6 of the way from the top of the first card to
  // that of the second. Once the first is gone, the second moves up to this point.
  const place = { x: 330, y: first.y + (second.y - first.y) * 0.6 };
  await page.touchscreen.tap(place.x, place.y);
  await page.waitForTimeout(500);
  expect(await terminal.control("Delete order").count()).toBe(0);
  // With the list at rest the same point opens the menu, so the first tap did lie on the card and
  // was passed over for its timing.
  await page.touchscreen.tap(place.x, place.y);
  await terminal.control("Delete order").waitFor();
});
