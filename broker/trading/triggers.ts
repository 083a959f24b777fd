/*
 * Reacts to quotes and to the clock on behalf of the accounts. A quote runs through each account's
 * orders on that instrument: a trailing stop is moved first, then an order that is reached closes
 * its position, wakes the orders waiting for it, or opens a deal. The tick charges swaps when the
 * day has changed, deletes daily orders that are over, and closes a position when equity is too
 * low. Books and orders are changed through the office, while executed and activating orders are
 * also told to the client through the report callback.
 */
import {
  isTradeEnabled,
  isTradeStarted,
  TOrdDuration,
  TOrdState,
  TOrdSubtype,
  TOrdType,
  TWeekDay,
} from "#/core/enums";
import { TOperType, TSimpleOrderOperType } from "#/protocol/messages";
import type { Account, Order, Position } from "../accounts/accounts";
import type { Report } from "../accounts/ledger";
import { profitOf } from "../accounts/worth";
import { orderResult } from "../clients/wire";
import { serverSeconds } from "../market/clock";
import { pointOf } from "../market/instruments";
import type { Quoted } from "../market/market";
import { DAY } from "../market/path";
import type { Office } from "../office";
import { type Block, isReached } from "./orders";
import { EntryType, Refusal, Result } from "./refusals";

const { sotExecOrder, sotDeleteOrder, sotActivateOrder } = TSimpleOrderOperType;

/** Below this share of the margin needed, positions are closed. */
export const STOP_OUT_LEVEL = 0.2;

/** What the price and the clock do to orders and positions. */
export class Triggers {
  /**
   * Start of the day now running, in server seconds. It moves on only after the swaps of the day
   * that ended are charged.
   */
  private today = startOfDay();

  constructor(
    private readonly office: Office,
    private readonly report: Report,
  ) {}

  onQuote(quoted: Quoted): void {
    for (const account of this.office.accounts.all) {
      for (const order of account.orders) {
        if (order.instrument === quoted.instrument.id && order.active) this.follow(account, quoted, order);
      }
    }
  }

  private follow(account: Account, quoted: Quoted, order: Order): void {
    // An order before this one may have taken it away.
    if (order.state !== TOrdState.osWait) return;
    // A match means that the order is a stop or a limit of an open position. Without one it is an
    // order of its own, to be activated or executed below.
    const position = account.positions.find((each) => each.deal === order.position);
    // Clients move a trailing stop with every quote, also out of trade, and tell nobody.
    if (position) trail(order, position, quoted);
    // The stop has been moved by now, so this quote is tested against its new price. An order that
    // is not reached, or is out of trade, stays waiting for a later quote.
    if (!isTradeStarted(quoted.state) || !isReached(order, quoted)) return;
    if (position) this.closeByOrder(account, quoted, order, position);
    else if (order.type === TOrdType.otActivation && order.subType === TOrdSubtype.osbtFirst) {
      // Waking other orders needs only started trade, while opening a deal also needs trade to be
      // enabled.
      this.activate(account, order);
    } else if (isTradeEnabled(quoted.state)) this.execute(account, quoted, order);
  }

  private closeByOrder(account: Account, quoted: Quoted, order: Order, position: Position): void {
    // A position closes on the side opposite to its opening: a buy at the bid, a sell at the ask.
    const price = position.buy ? quoted.bid : quoted.ask;
    this.office.trading.close(account, [position], () => price, { type: EntryType.byOrder, order: order.id });
  }

  private activate(account: Account, trigger: Order): void {
    const waiting = account.orders.filter((each) => each.link1 === trigger.id);
    this.office.orders.remove(account, trigger, TOrdState.osCompleted);
    // Changes the orders in place, so the blocks below carry them already active.
    for (const order of waiting) Object.assign(order, { active: true, activated: serverSeconds() });
    const blocks = waiting.map((order): Block => [order, sotActivateOrder]);
    this.tellExecuted(account, trigger, blocks);
  }

  private execute(account: Account, quoted: Quoted, order: Order): void {
    const price = order.buy ? quoted.ask : quoted.bid;
    try {
      // Checked before anything is removed, so that a refused order can still be deleted by its
      // id. Lack of money gives the margin reason, and whatever else is thrown gives the volume
      // reason.
      this.office.trading.check(account, quoted, order);
    } catch (refusal) {
      const isMoney = refusal instanceof Refusal && refusal.code === Result.noMoney;
      const [why, state] = isMoney
        ? [TOperType.optDeleteOrder_ByMargin, TOrdState.osDeleted_byMargin]
        : [TOperType.optDeleteOrder_ByVol, TOrdState.osDeleted_byVol];
      this.office.orders.delete(account, order.id, why, state);
      return;
    }
    // Orders not yet active that name this one in link1 become the stop loss and take profit of
    // the new deal. The partner, named by link2, is cancelled instead. Both are looked up while
    // the executed order is still in the account.
    const attached = account.orders.filter((each) => each.link1 === order.id && !each.active);
    const partner = account.orders.find((each) => each.id === order.link2 && !attached.includes(each));
    const stopLoss = attached.find((each) => !each.limit);
    const takeProfit = attached.find((each) => each.limit);
    const { buy, volume, lock } = order;
    this.office.orders.remove(account, order, TOrdState.osCompleted);
    if (partner) this.office.orders.remove(account, partner, TOrdState.osCancelled);
    // Set before tellExecuted copies the order, so that the client learns the number of its deal.
    order.deal = this.office.trading.open(
      account,
      quoted,
      { buy, volume, lock, price, reason: { type: EntryType.byOrder, order: order.id } },
      { ...(stopLoss && { stopLoss }), ...(takeProfit && { takeProfit }) },
    );
    const blocks = attached.map((each): Block => [each, sotActivateOrder]);
    // The partner goes last, because tellExecuted takes the duration from the first block after
    // the executed order. Only without attached orders does the partner's duration count.
    if (partner) blocks.push([partner, sotDeleteOrder]);
    this.tellExecuted(account, order, blocks);
  }

  private tellExecuted(account: Account, order: Order, others: readonly Block[]): void {
    const blocks: Block[] = [[order, sotExecOrder], ...others];
    // The result has one duration for all; it counts for those that go on.
    const { duration } = others[0]?.[0] ?? order;
    this.report(account, orderResult(TOperType.optExecOrder, account, { ...order, duration }, blocks));
    this.office.accounts.changed();
  }

  /** Once a second: daily orders end with their day, and positions that the account cannot bear are closed. */
  onTick(): void {
    const today = startOfDay();
    // Must come before the next line: the swaps are reckoned by the weekday of the day that has
    // ended, not of the one that begins.
    if (today !== this.today) this.chargeSwaps();
    this.today = today;
    for (const account of this.office.accounts.all) {
      this.expire(account, today);
      this.stopOut(account);
    }
  }

  /** Does at once what midnight does. */
  endDay(): void {
    this.chargeSwaps();
    // Later than any time at which an order was set, so the daily orders of today go too.
    for (const account of this.office.accounts.all) this.expire(account, Number.POSITIVE_INFINITY);
  }

  private chargeSwaps(): void {
    // The first day of all was a Thursday; the server's weeks begin on Monday.
    const weekday = (this.today / DAY + 3) % 7;
    // Day 6 after the first Thursday is a Wednesday: (6 + 3) % 7 = 2. Wednesday counts for three
    // nights, each other day for one.
    const nights = weekday === TWeekDay.wdWed ? 3 : 1;
    for (const account of this.office.accounts.all) this.office.ledger.chargeSwaps(account, nights);
  }

  private expire(account: Account, today: number): void {
    const isOver = (order: Order) => order.duration === TOrdDuration.odDaily && order.set < today;
    // Searches afresh after each deletion, since deleting one order may change the list. The order
    // that others hang on is deleted in their place; if it is gone already, the order itself is.
    for (let over = account.orders.find(isOver); over; over = account.orders.find(isOver)) {
      const main = account.orders.find((each) => each.id === over?.link1) ?? over;
      this.office.orders.delete(
        account,
        main.id,
        TOperType.optDeleteOrder_ByTimeout,
        TOrdState.osDeleted_byTimeout,
      );
    }
  }

  /** Closes the position with the largest loss. */
  private stopOut(account: Account): void {
    if (account.positions.length === 0) return;
    // With a held value of 100,000 and a leverage of 100, the margin needed is 1,000. Equity of
    // 200 still holds, and anything below it closes a position.
    const needed = this.office.figures.heldValue(account) / account.leverage;
    if (this.office.figures.equity(account) >= needed * STOP_OUT_LEVEL) return;
    const lossOf = (position: Position) => {
      const quoted = this.office.market.get(position.instrument);
      return this.office.figures.inBalance(account, quoted, profitOf(position, quoted));
    };
    // The lowest result comes first. One position goes per tick, and the next tick measures again;
    // while the worst one is out of trade, nothing is closed.
    const [worst] = account.positions.toSorted((a, b) => lossOf(a) - lossOf(b));
    const quoted = this.office.market.get(worst.instrument);
    if (!isTradeStarted(quoted.state)) return;
    const price = worst.buy ? quoted.bid : quoted.ask;
    this.office.trading.close(account, [worst], () => price, { type: EntryType.byMargin });
  }
}

/**
 * Defined below the class that uses it, which works because the field is filled only when a
 * Triggers is made, after the module has run.
 */
const startOfDay = (): number => {
  const now = serverSeconds();
  return now - (now % DAY);
};

/** Keeps a trailing stop at its distance, from the moment that the position has gained as much. */
function trail(order: Order, position: Position, quoted: Quoted): void {
  if (order.trailing === undefined || order.limit) return;
  const point = pointOf(quoted.instrument);
  const price = position.buy ? quoted.bid : quoted.ask;
  // Points from a price to the quote, positive in the position's favour. Rounding removes the
  // fractions of floating point, which would otherwise upset the comparisons with the distance.
  const gained = (from: number) => Math.round((position.buy ? price - from : from - price) / point);
  const behind = position.buy ? price - order.trailing * point : price + order.trailing * point;
  // A buy at 1.10000 with a distance of 200 points of 0.00001 starts to trail at a bid of 1.10200,
  // and a stop without a price gets 1.10000. A price set earlier is kept here.
  if (!order.trails && gained(position.price) >= order.trailing) {
    order.trails = true;
    order.price ??= behind;
  }
  // Moves in the position's favour only. At a bid of 1.10250 the stop at 1.10000 is 250 points
  // behind and goes to 1.10050; when the bid falls back to 1.10100, it stays there.
  if (order.trails && order.price !== undefined && gained(order.price) > order.trailing) order.price = behind;
}
