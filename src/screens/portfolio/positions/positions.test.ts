/*
 * Drives the page through events and menu commands, without rendering, and checks its cards, its
 * question and the calls noted by the desk. `Account` changes the positions in the kernel first
 * and then tells the page, because the page reads the kernel when an event arrives. Each test
 * begins with EURUSD holding 501 and 502, XAUUSD holding 503, and a finished logon.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { recalcCurrencyDataByPositions } from "#/connection/account/recalculation";
import { ClOperType } from "#/core/enums";
import type { DealKey, InstrumentId } from "#/core/ids";
import { _INT64_NULL_ } from "#/core/nulls";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { EURUSD, XAUUSD } from "#/trading/testing";
import { PageDesk } from "../testing";
import { MENU } from "./commands";
import { Positions } from "./Positions";

const { eOpenPositions, eDeletePosition, eQuote, eQuoteVal1, eQuoteSubscribe, eQuoteUnSubscribe } =
  ClOperType;
const { eAuthorized, eDisconnected, ePositionsMenu } = ClOperType;

const deal = (id: number) => id as DealKey;

class Account extends PageDesk<Positions> {
  constructor() {
    super(Positions);
  }

  /** Opened before the logon. */
  hold(id: number, vol1: number, currency = EURUSD, rate?: number): void {
    this.open(id, vol1, currency, rate);
    void recalcCurrencyDataByPositions(this.kernel, this.kernel.getCurrency(currency));
  }

  /**
   * The first event already finds the position and its totals in the kernel, so it is enough to
   * bring up a missing card.
   */
  async opens(id: number, vol1: number, currency = EURUSD): Promise<void> {
    this.hold(id, vol1, currency);
    await this.tell(eQuoteVal1, { objectId: currency });
    await this.tell(eOpenPositions, { objectId: currency, extra: id });
  }

  /** As when its stop loss fires. */
  async closes(id: number, currency = EURUSD): Promise<void> {
    const held = this.kernel.getCurrency(currency);
    held.deletePosition(deal(id));
    void recalcCurrencyDataByPositions(this.kernel, held);
    await this.tell(eQuoteVal1, { objectId: currency });
    // The error is not zero on purpose: the page must take the position off regardless of it.
    await this.tell(eDeletePosition, { objectId: currency, error: 9000, extra: id });
  }

  /**
   * The first event empties the page, and the second names no instrument and so builds the whole
   * list.
   */
  async logOn(): Promise<void> {
    await this.tell(eAuthorized);
    await this.tell(eOpenPositions);
  }

  /**
   * One text for each card in the order shown, such as "EURUSD 502,501".
   */
  get cards(): string[] {
    return this.page.currencies.map(
      ({ name, positions }) => `${name} ${positions.map(({ idDeal }) => idDeal.get()).join()}`,
    );
  }

  /**
   * Goes straight to the menu's handler, so a test can also try a command after the menu has
   * closed.
   */
  choose(command: MENU): void {
    this.page.menu.onCommand(command);
  }
}

let account: Account;
let page: Positions;
beforeEach(async () => {
  setPlatform(createNodePlatform());
  account = new Account();
  page = account.page;
  account.hold(501, 1000);
  account.hold(502, -1000);
  account.hold(503, 20, XAUUSD);
  await account.logOn();
});

test.each([
  [MENU.deal, "makeDeal 6"],
  [MENU.order, "setOrder 6"],
  [MENU.chart, "openChart 6"],
  [MENU.info, "showInstrumentInfo 6"],
  [MENU.unlock_pos, "unlockPositions 6"],
  [MENU.close_pos, "closePosition 6 501"],
  [MENU.orders, "posOrders 6 501"],
])(
  "command %d acts on the position that the menu was opened for, whatever closes meanwhile",
  async (command, opened) => {
    page.selectPosition(EURUSD, deal(501));
    // This refreshes the target's own card and the next call removes the other card. Position 501
    // is still there, so the menu must stay.
    await account.closes(502);
    await account.closes(503, XAUUSD);
    account.choose(command);
    // The second choice must do nothing, as a menu gives one command for each opening.
    account.choose(command);
    expect(account.opened).toEqual([opened]);
  },
);

test("the menu of a position that has gone is gone too", async () => {
  page.selectPosition(EURUSD, deal(501));
  await account.closes(501);
  expect(page.menu.visible).toBe(false);
  account.choose(MENU.close_pos);
  // The same for the menu of a card, which goes when the last position of its instrument closes.
  page.selectCurrency(XAUUSD);
  await account.closes(503, XAUUSD);
  account.choose(MENU.close_cur);
  expect([account.opened, page.question.visible]).toEqual([[], false]);
});

test("closes all of the instrument that the question names while another one's stop fires, and never all", async () => {
  page.selectCurrency(EURUSD);
  account.choose(MENU.close_cur);
  expect(page.question.message).toBe("Are you sure you want to close all positions on EURUSD");
  await account.closes(503, XAUUSD);
  // 501 is still open, so the question still has something to close.
  await account.closes(502);
  page.question.answerYes();
  // A question can be answered only once.
  page.question.answerYes();
  // The id has to be there: a bare "closeAllPositions" would mean the whole account.
  expect(account.opened).toEqual(["closeAllPositions 6"]);
});

test("closes everything only where everything was asked for", async () => {
  // Even from the menu of one position, this command asks about everything.
  page.selectPosition(XAUUSD, deal(503));
  account.choose(MENU.close_all);
  expect(page.question.message).toBe("Are you sure you want to close all positions?");
  page.question.close();
  // A yes after the question was closed must not count.
  page.question.answerYes();
  await account.tell(ePositionsMenu);
  account.choose(MENU.close_all);
  page.question.answerYes();
  expect(account.opened).toEqual(["closeAllPositions"]);

  account.choose(MENU.close_all);
  await account.tell(ePositionsMenu);
  account.choose(MENU.close_all);
  // Losing the connection withdraws the question, so the yes that follows adds no second call.
  await account.tell(eDisconnected);
  page.question.answerYes();
  expect([account.opened.length, page.question.visible]).toEqual([1, false]);
});

test("an instrument has a card while it has quotes and a position", async () => {
  // By default both sorts put the greatest first: XAUUSD before EURUSD and 502 before 501.
  expect(account.cards).toEqual(["XAUUSD 503", "EURUSD 502,501"]);
  await account.opens(504, 500);
  // A refresh does not sort, so the positions are no longer in descending order.
  expect(account.cards).toEqual(["XAUUSD 503", "EURUSD 501,502,504"]);
  await account.closes(501);
  await account.closes(503, XAUUSD);
  expect(account.cards).toEqual(["EURUSD 502,504"]);

  const { eurusd } = account;
  const { subscrState } = eurusd;
  eurusd.subscrState = 0;
  await account.tell(eQuoteUnSubscribe, { objectId: EURUSD });
  // Neither an event without an instrument nor one with a null deal may disturb the page.
  await account.tell(eQuoteUnSubscribe);
  await account.tell(eDeletePosition, { extra: _INT64_NULL_ });
  expect(account.cards).toEqual([]);
  eurusd.subscrState = subscrState;
  await account.tell(eQuoteSubscribe, { objectId: EURUSD });
  // The card was missing, so the list was built anew and sorted: 504 before 502.
  expect(account.cards).toEqual(["EURUSD 504,502"]);
});

test("sorts cards and positions apart; the sort in force turns round", async () => {
  account.hold(504, 5000);
  account.eurusd.profitLossBalTotal = 3;
  account.kernel.getCurrency(XAUUSD).profitLossBalTotal = 2;
  const sort = async (command: MENU) => {
    await account.tell(ePositionsMenu);
    account.choose(MENU.sort);
    // Read before the choice, so each result begins with the row chosen the time before.
    const marked = page.menu.selected;
    account.choose(command);
    return [marked, ...account.cards];
  };
  await account.logOn();
  // Names were in force with the greatest first, so choosing them again turns them round.
  expect(await sort(MENU.instruments_by_name)).toEqual([12, "EURUSD 504,502,501", "XAUUSD 503"]);
  // 504 has the greatest volume. 502 and 501 are equal in size and keep the order they had.
  expect(await sort(MENU.positions_by_volume)).toEqual([12, "EURUSD 504,502,501", "XAUUSD 503"]);
  expect(await sort(MENU.positions_by_volume)).toEqual([17, "EURUSD 502,501,504", "XAUUSD 503"]);
  // Direction was not in force, so it begins as it was left, descending, and the sale 502 comes
  // first.
  expect(await sort(MENU.positions_by_direction)).toEqual([17, "EURUSD 502,501,504", "XAUUSD 503"]);
  expect(await sort(MENU.positions_by_direction)).toEqual([16, "EURUSD 501,504,502", "XAUUSD 503"]);
  // Volume was left ascending but begins with the greatest first again.
  expect(await sort(MENU.positions_by_volume)).toEqual([16, "EURUSD 504,501,502", "XAUUSD 503"]);
  expect(await sort(MENU.instruments_by_profit_loss)).toEqual([17, "EURUSD 504,501,502", "XAUUSD 503"]);
  // The profits are 3 and 2, so turning the sort round brings XAUUSD to the front.
  expect(await sort(MENU.instruments_by_profit_loss)).toEqual([13, "XAUUSD 503", "EURUSD 504,501,502"]);

  // A new page has only the stored text to go by: profit ascending for the cards, volume
  // descending for the positions.
  const restarted = new Account();
  restarted.hold(501, 1000);
  restarted.hold(504, 5000);
  restarted.hold(503, 20, XAUUSD);
  restarted.eurusd.profitLossBalTotal = 3;
  restarted.kernel.getCurrency(XAUUSD).profitLossBalTotal = 2;
  await restarted.logOn();
  expect(restarted.cards).toEqual(["XAUUSD 503", "EURUSD 504,501"]);
});

test("each login finds its cards folded as it left them; a new position shows itself", async () => {
  const folded = () => page.currencies.filter(({ expanded }) => !expanded).map(({ name }) => name);
  const logOnAs = async (user: string) => {
    account.kernel.login.user = user;
    await account.logOn();
    return folded();
  };
  await logOnAs("anna");
  for (const item of page.currencies) page.toggle(item);
  expect(await logOnAs("boris")).toEqual([]);
  expect(await logOnAs("anna")).toEqual(["XAUUSD", "EURUSD"]);

  await account.closes(503, XAUUSD);
  await account.opens(505, 10, XAUUSD);
  // Removing the card forgot its fold, while EURUSD stays folded.
  expect(folded()).toEqual(["EURUSD"]);
  // Another logon shows that this was also saved.
  expect(await logOnAs("anna")).toEqual(["EURUSD"]);

  await account.tell(ePositionsMenu);
  account.choose(MENU.collapse_all);
  expect(folded()).toHaveLength(2);
});

test("quotes redraw once a second, and only the cards that they change", async () => {
  // Has to come before `shown`, which starts the timer.
  vi.useFakeTimers();
  await page.shown();
  const drawn = vi.fn();
  page.subscribe(drawn);
  const versions = () => page.currencies.map(({ version }) => version);
  const before = versions();

  for (let i = 1; i <= 50; i++) account.quote(1.1 + i / 1e5, 1.2);
  await account.tell(eQuote, { objectId: XAUUSD });
  // No card has this id, so its mark must be harmless.
  await account.tell(eQuote, { objectId: 77 as InstrumentId });
  expect([drawn.mock.calls.length, versions()]).toEqual([0, before]);
  vi.advanceTimersByTime(1000);
  // Fifty quotes make one redraw, and only the second card, EURUSD, gets a new version.
  expect([drawn.mock.calls.length, versions()]).toEqual([1, [before[0], before[1] + 1]]);
  // Marked again without a new price: `update` finds no change, so five seconds pass without a
  // redraw.
  await account.tell(eQuote, { objectId: EURUSD });
  vi.advanceTimersByTime(5000);
  expect(drawn).toHaveBeenCalledTimes(1);

  // The server's own sum comes after the quote.
  account.eurusd.profitLossBalTotal = -51.7;
  // Marks every card, so the sum set above is picked up at the next tick.
  await account.tell(ClOperType.eChangeMarginData);
  vi.advanceTimersByTime(1000);
  expect([drawn.mock.calls.length, page.currencies[1].figures.profitLossBalTotal]).toEqual([2, -51.7]);
  page.removed();
});

test("figures wait while the list flies past, not while it is read", async () => {
  vi.useFakeTimers();
  await page.shown();
  const drawn = vi.fn();
  page.subscribe(drawn);
  // The scroll comes 900 ms into each second, just before the tick that would draw the new quote.
  const secondWithScroll = (offset: number) => {
    account.quote(1.1 + offset / 1e6, 1.2);
    vi.advanceTimersByTime(900);
    page.onScroll(offset);
    vi.advanceTimersByTime(100);
    return drawn.mock.calls.length;
  };
  // The jump from 300 to 9000 holds the second redraw back; the short step to 9300 lets it
  // through.
  expect([300, 9000, 9300].map(secondWithScroll)).toEqual([1, 1, 2]);
  page.removed();
});
afterEach(() => void vi.useRealTimers());
