/*
 * Drives the deal, close, orders and unlock dialogs through thousands of random steps against a
 * simulated desk. A play knows how to open one dialog, change it and compare its request with what
 * was on the screen; the test at the end supplies the taps, quotes, refusals, broker offers and
 * lost connections. The desk's record of sent messages and its log tell what the dialog did, and
 * the id of the request under way decides which answers the dialog may heed. When a dialog closes,
 * a fresh one is opened on the same desk and the storm goes on.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { stepVolume } from "#/app/kit/inputs/NumberFields";
import { typedNumber } from "#/app/kit/inputs/typedNumber";
import { NetState } from "#/connection/Connection";
import { ClOperType, TInstrumentTradeState } from "#/core/enums";
import { fromRate, toRate } from "#/core/format";
import type { DealKey, OperId } from "#/core/ids";
import { rateIs_NL } from "#/core/nulls";
import { FrameReader, type Transaction } from "#/protocol/frame";
import { TranCmd64 } from "#/protocol/messages/session";
import type { TranClosePos, TranSetPosOrders, TranTTDeal, TranUnlockPos } from "#/protocol/messages/trade";
import type { TradeDialog } from "#/trading/dialog/TradeDialog";
import { type ExitFields, PriceExit } from "#/trading/exits/ExitFields";
import { Desk, EURUSD } from "#/trading/testing";
import { BrokerPrice } from "./BrokerPrice";
import { ClosePosition } from "./ClosePosition";
import { MakeDeal } from "./MakeDeal";
import { PositionOrders } from "./PositionOrders";
import { UnlockPositions } from "./UnlockPositions";

// A hasty trader in a wild market, on a server whose answers come late, twice and out of order.

const STEPS = 4000;

/**
 * Gives a whole number from 0 up to, but not including, its argument, so random(3) is 0, 1 or 2.
 */
type Random = (below: number) => number;

/** Repeatable: a failure names its seed. */
function randomFrom(seed: number): Random {
  let state = seed;
  return (below) => {
    // Math.imul keeps the low 32 bits of the product and the shift makes the sum unsigned again.
    // The state therefore stays below 2 ** 32 and the fraction below 1: a state of 2 ** 31 gives 3
    // for random(6).
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 2 ** 32) * below);
  };
}

/**
 * The desk opens the first with a positive volume and the second with a negative one.
 */
const [BOUGHT, SOLD] = [501, 502] as DealKey[];

/** A dialog's user: what he changes in it, and what a request must carry after what he has seen. */
interface Play<Dialog extends TradeDialog, Message> {
  /**
   * Called again for each new dialog of a run, so it must not keep anything from the one before.
   */
  open(desk: Desk, random: Random): Dialog;
  change(dialog: Dialog, random: Random): void;
  /** Reads the screen before the tap; the result looks at the request. */
  watch(dialog: Dialog): (message: Message) => void;
}

/**
 * Forgets the exact dialog and message types so that all plays fit one table. Nothing checks them
 * at run time: a play must name the message that its dialog really sends.
 */
const play = <Dialog extends TradeDialog & { commit(): void }, Message>(it: Play<Dialog, Message>) =>
  it as unknown as Play<TradeDialog & { commit(): void }, Transaction>;

function changeExits({ rows }: ExitFields, random: Random): void {
  const row = rows[random(3)];
  // Changes 3 and 4 step the row, and so does 2 when the row has no choice between price and pips.
  const change = random(5);
  if (change === 0) row.setOn(random(4) > 0);
  else if (change === 1) row.edit(typedNumber(["", "150", "1.09", "7", "12.34567"][random(5)], row.decimals));
  else if (change === 2 && row instanceof PriceExit) row.setInPips(random(2) > 0);
  else row.step(random(2) > 0 ? 1 : -1);
}

/** The prices of the rows as they stand on the screen; points count from the price that would close the position. */
function watchExits({ rows, host }: ExitFields): (...prices: number[]) => void {
  // Terms, texts and switches are copied now, because the quote and the rows may differ by the
  // time the request is looked at.
  const { base, decimals, sell } = host.exitTerms();
  const seen = rows.map((row) => (row.on ? toRate(row.text) : undefined));
  const inPips = rows.map((row) => row instanceof PriceExit && row.inPips);
  return (...prices) => {
    for (const [i, price] of prices.entries()) {
      // The first price is the stop loss, the second the take profit. A stop loss lies above the
      // base for a sell and below it otherwise; a take profit is the other way round, so points
      // come out positive on the proper side.
      const side = (i === 0) === sell ? 1 : -1;
      // Both prices are rounded to whole points before subtracting, which keeps binary fractions
      // out of the difference. With 5 decimals, no sell, a base of 1.1 and a stop loss of 1.0985,
      // this is -(109850 - 110000) = 150.
      const points = side * (Math.round(price * 10 ** decimals) - Math.round(base * 10 ** decimals));
      // A row that is switched off must travel as the null rate, not as 0 or as its last text.
      if (seen[i] === undefined) expect(rateIs_NL(price)).toBe(true);
      else if (inPips[i]) expect(points).toBe(seen[i]);
      else expect(fromRate(price, decimals)).toBe(fromRate(seen[i], decimals));
    }
  };
}

const plays = {
  deal: play<MakeDeal, TranTTDeal>({
    open: (desk) => new MakeDeal({ ...desk.props, currency: EURUSD }),
    change(dialog, random) {
      // Results 4 and 5 both go to the exits, a third of all changes.
      const change = random(6);
      if (change === 0) dialog.changeDirection(random(2) > 0);
      else if (change === 1) dialog.typeVolume(["0.01", "100000", "9999999999999.99", "12.3", ""][random(5)]);
      else if (change === 2) dialog.typeVolume(stepVolume(dialog.volume, [0.01, -0.1, 1000][random(3)]));
      else if (change === 3) dialog.deviation.step(random(2) > 0 ? 1 : -1);
      else changeExits(dialog.exits, random);
    },
    watch(dialog) {
      const { market, volume, isBuy, locks, deviation, currency } = dialog;
      // Joined to a string at once, so a later quote cannot alter what the request is compared
      // with.
      const price = market.parts.join("");
      const [points, checkExits] = [deviation.text, watchExits(dialog.exits)];
      return (message) => {
        expect(fromRate(message.priceABS, currency.decDigCount, false)).toBe(price);
        expect([message.vol1ABS, message.buy, message.lock]).toEqual([Number(volume), isBuy, locks]);
        expect(message.byAnyPrice).toBe(points !== "0 (None)");
        // A text that does not begin with a number parses to NaN and has to travel as 0; the flag
        // above then tells "any" from "none".
        expect(message.maxDeviation).toBe(Number.parseInt(points, 10) || 0);
        checkExits(message.slOrderPrice, message.tpOrderPrice);
      };
    },
  }),
  close: play<ClosePosition, TranClosePos>({
    open: (desk, random) =>
      new ClosePosition({ ...desk.props, currency: EURUSD, position: random(2) > 0 ? BOUGHT : SOLD }),
    change: (dialog, random) => dialog.deviation.step(random(2) > 0 ? 1 : -1),
    watch({ closing, isBuy, owner, currency }) {
      // While closing is disabled no price counts as shown, so a request that carries one fails
      // the comparison.
      const shown = closing.enabled ? closing.parts.join("") : "";
      return ({ bidABS, askABS, dealId }) => {
        // A bought position is closed at the bid, a sold one at the ask; only that side is
        // compared.
        expect(fromRate(isBuy ? bidABS : askABS, currency.decDigCount, false)).toBe(shown);
        expect(dealId.get()).toBe(owner.position);
      };
    },
  }),
  orders: play<PositionOrders, TranSetPosOrders>({
    open: (desk, random) =>
      new PositionOrders({ ...desk.props, currency: EURUSD, position: random(2) > 0 ? BOUGHT : SOLD }),
    change: (dialog, random) => changeExits(dialog.exits, random),
    watch({ exits, owner }) {
      const checkExits = watchExits(exits);
      return ({ slOrderPriceABS, tpOrderPriceABS, dealId }) => {
        checkExits(slOrderPriceABS, tpOrderPriceABS);
        expect(dealId.get()).toBe(owner.position);
      };
    },
  }),
  unlock: play<UnlockPositions, TranUnlockPos>({
    open: (desk) => new UnlockPositions({ ...desk.props, currency: EURUSD }),
    change: (dialog, random) => dialog.toggle(random(2) > 0 ? BOUGHT : SOLD),
    watch({ marked }) {
      // A copy, since the dialog may change its own set after the tap. Comparing sets leaves the
      // order of the two ids open.
      const seen = new Set(marked);
      return ({ dealId1, dealId2 }) => expect(new Set([dealId1.get(), dealId2.get()])).toEqual(seen);
    },
  }),
};

/** The message as the server reads it: prices travel with half the digits of a number here. */
function received(message: Transaction): Transaction {
  // Runs the request through its bytes and parses them into a new message of the same class, so
  // the checks see what encoding does to the values.
  message.prepareSend();
  const reader = new FrameReader();
  reader.push(message.getData().array());
  const frame = reader.next();
  const copy = new (message.constructor as new () => Transaction)();
  if (frame) copy.parseRecv(frame.body);
  return copy;
}

// The wait before an offer is answered runs on this clock, so a test moves it by hand and takes no
// real time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The kind of result with which the desk answers each dialog's request.
 */
const { eMakeDeal, eClosePosition, eMakeOrder, eUnlockPositions } = ClOperType;
const cases = [
  ["deal", eMakeDeal],
  ["close", eClosePosition],
  ["orders", eMakeOrder],
  ["unlock", eUnlockPositions],
] as const;

// Four dialogs with three seeds each make twelve tests. The seed also sets the decimals of the
// instrument: 5, 2 or 0.
test.each(cases.flatMap(([name, result]) => [1, 2, 3].map((seed) => [name, seed, result] as const)))(
  "%s: one request for one confirmation, and it says what was shown (seed %i)",
  (name, seed, result) => {
    const { open, change, watch } = plays[name];
    const random = randomFrom(seed);
    const desk = new Desk();
    // Starts with an id that no confirmation here has recorded and then collects each request's
    // id. None is removed, so old requests can be answered late or twice.
    const operIds = [999 as OperId];
    // The request whose answer is awaited, or undefined when the dialog should be free to send.
    let underWay: OperId | undefined;
    let requote: BrokerPrice | undefined;
    let confirmed = 0;
    const decimals = [5, 2, 0][seed - 1];
    // With 5 decimals this runs from 1 to 80.99999. Math.fround cuts it to single precision, as a
    // price is after its journey in a message.
    const price = () => Math.fround((100_000 + random(8_000_000)) / 10 ** decimals);
    desk.eurusd.decDigCount = decimals;

    const enter = () => {
      // Puts back a position that was closed in an earlier step; a dialog is always opened with
      // both present.
      for (const [deal, volume] of [[BOUGHT, 1000] as const, [SOLD, -500] as const])
        if (!desk.eurusd.positions.has(deal)) desk.open(deal, volume);
      // Must be emptied here: a "closed" left in the log would make the loop replace the dialog
      // after each step.
      desk.log.length = 0;
      underWay = undefined;
      const entered = open(desk, random);
      entered.shown();
      return entered;
    };
    let dialog = enter();

    const confirm = () => {
      const before = desk.sent.length;
      // The screen is read before the first tap, as the user sees it.
      const check = watch(dialog);
      for (let taps = 1 + random(3); taps > 0; taps--) dialog.commit();
      const sent = desk.sent.slice(before);
      // Sending nothing is allowed, for instance when the input is not valid or a request is still
      // under way.
      if (sent.length === 0) return;
      // However many taps, one message goes out, and only if no earlier request was waiting.
      expect([sent.length, underWay]).toEqual([1, undefined]);
      check(received(sent[0]));
      underWay = dialog.requestID;
      operIds.push(underWay);
      confirmed++;
    };

    const move = () => {
      const { itsTradeSessionStarted, itsCloseOnly } = TInstrumentTradeState;
      // One time in six the instrument is close-only, and one time in nine its session has not
      // started.
      desk.eurusd.tradeState =
        [0, itsCloseOnly, 0, 0, 0, 0][random(6)] | (random(9) && itsTradeSessionStarted);
      const bid = price();
      // The ask lies 0 to 29 points above the bid.
      desk.quote(bid, Math.fround(bid + random(30) / 10 ** decimals));
    };

    const refuse = (operId: OperId) => {
      desk.raise(result, { operId, error: 12, text2: "No" });
      // Only the refusal of the current request frees the dialog; a stale one must leave it
      // waiting.
      if (operId === underWay) underWay = undefined;
    };

    const succeed = (operId: OperId) => {
      desk.raise(result, { operId });
      // The dialog closes exactly when its own request succeeds. The loop then opens the next one,
      // which also clears the request under way.
      expect(desk.log.includes("closed")).toBe(operId === underWay);
    };

    const offer = (operId: OperId) => {
      // Offers are tried only on deal and close, and only while the dialog waits.
      if (!dialog.processing || name === "orders" || name === "unlock") return;
      const before = dialog.offer;
      desk.offer(operId, fromRate(price(), decimals), fromRate(price(), decimals));
      // An unchanged offer means that the dialog ignored this one, as it must for a foreign id.
      if (dialog.offer === before || !dialog.offer) return;
      expect(operId).toBe(underWay);
      // The earlier requote is taken down before its successor is shown.
      requote?.removed();
      requote = new BrokerPrice({
        root: desk.props.root,
        isClose: name === "close",
        currency: EURUSD,
        buy: true,
        volume: 1,
        reqPrice: 1,
        offer: dialog.offer,
        accept: dialog.offerAccepted,
        // Refusing ends the request. Accepting does not: its result is still to come, so the id
        // stays under way.
        cancel() {
          dialog.offerRefused();
          underWay = undefined;
        },
      });
      requote.shown();
    };

    const answerOffer = () => {
      if (!requote || !dialog.offer) return;
      const before = desk.sent.length;
      vi.advanceTimersByTime(random(12_000));
      // Hasty taps mix accept and cancel, yet at most one answer may be sent, and it must name the
      // request and offer it belongs to.
      for (let taps = 1 + random(3); taps > 0; taps--) random(2) > 0 ? requote.accept() : requote.cancel();
      const answers = desk.sent.slice(before);
      expect(answers.length).toBeLessThan(2);
      for (const answer of answers) {
        expect(answer).toBeInstanceOf(TranCmd64);
        expect(answer).toMatchObject({ operId: requote.offer.oper, param: requote.offer.req });
      }
    };

    const closeElsewhere = () => {
      const deal = random(2) > 0 ? BOUGHT : SOLD;
      // The position goes before the event is raised, so whoever handles the event already finds
      // it missing.
      desk.eurusd.deletePosition(deal);
      desk.raise(ClOperType.eDeletePosition, { objectId: EURUSD, extra: deal });
    };

    const loseLine = () => {
      desk.kernel.state = NetState.stClosed;
      desk.raise(ClOperType.eDisconnected);
      dialog.commit();
      desk.kernel.state = NetState.stLogged;
      // After a lost line the dialog is expected to be free again. The old id stays among the
      // collected ones and may still be answered.
      underWay = undefined;
      desk.raise(ClOperType.eAuthorized);
    };

    for (let step = 0; step < STEPS; step++) {
      // About half the answers are aimed at the request under way; the rest take any collected id,
      // which may also be the current one.
      const operId = random(2) > 0 && underWay ? underWay : operIds[random(operIds.length)];
      // Out of 100: 40 changes, 25 confirmations, 10 quotes, 10 refusals, 5 offers, 5 answers to
      // offers, 2 successes, and one each of closing elsewhere, losing the line and closing the
      // dialog.
      const what = random(100);
      if (what < 40) change(dialog, random);
      else if (what < 65) confirm();
      else if (what < 75) move();
      else if (what < 85) refuse(operId);
      else if (what < 90) offer(operId);
      else if (what < 95) answerOffer();
      else if (what < 97) succeed(operId);
      else if (what < 98) closeElsewhere();
      else if (what < 99) loseLine();
      else dialog.close();
      if (!desk.log.includes("closed")) continue;
      dialog.removed();
      dialog = enter();
    }
    // Keeps the test from passing because hardly any request was sent and so hardly any was
    // compared.
    expect(confirmed).toBeGreaterThan(50);
  },
);
