/*
 * Gives an account a past by running back-dated deals through the trading code and the ledger, and
 * by adding finished orders and entries straight to its lists. `writePast` is the script and
 * `Past` supplies its steps, which share one `now` so that their times fit together. Where a step
 * closes a position, it takes the last one in the account's list, so nothing else may open a
 * position between its opening and its closing.
 */
import { TOrdDuration, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { volumesOf } from "../clients/wire";
import { HOUR, serverSeconds } from "../market/clock";
import { pointOf, roundPrice } from "../market/instruments";
import type { Office } from "../office";
import { EntryType } from "../trading/refusals";
import type { Account, Order } from "./accounts";

const { otPending, otOCO, otActivation, otPosition } = TOrdType;
const { osbtFirst, osbtSecond } = TOrdSubtype;
const [EURO, POUND, YEN, FRANC, GOLD] = [6, 7, 8, 9, 30] as InstrumentId[];

/** What the demo account has done in its ten days. `extra` rows more in each history are all of today. */
export function writePast(office: Office, account: Account, extra: number): void {
  const past = new Past(office, account);
  const hoursAgo = (hours: number) => past.now - hours * HOUR;

  past.deal(EURO, true, 100_000, hoursAgo(218), hoursAgo(190));
  past.deal(YEN, false, 50_000, hoursAgo(170), hoursAgo(144));
  past.order(POUND, TOrdState.osDeleted_byTimeout, hoursAgo(140), hoursAgo(126), {
    duration: TOrdDuration.odDaily,
  });
  past.deal(GOLD, true, 50, hoursAgo(121), hoursAgo(119));
  past.order(GOLD, TOrdState.osDeleted_byMargin, hoursAgo(118), hoursAgo(110), { volume: 9000 });
  past.deal(POUND, false, 80_000, hoursAgo(98), hoursAgo(74));
  past.dealByOrder(EURO, hoursAgo(72), hoursAgo(68), hoursAgo(50));
  office.ledger.transfer(account, -500, "Withdrawal to card", hoursAgo(48));
  past.order(YEN, TOrdState.osDeleted_byVol, hoursAgo(40), hoursAgo(36), { limit: false });
  // The deals from here on have no closing time and stay open. As they are locked, the later sale
  // of 40,000 EURO stands beside this purchase instead of reducing it.
  past.deal(EURO, true, 100_000, hoursAgo(30));
  past.deal(YEN, false, 50_000, hoursAgo(22));
  past.deal(EURO, false, 40_000, hoursAgo(5));
  past.deal(GOLD, true, 20, hoursAgo(3));

  const { osChanged, osDeleted_byUser } = TOrdState;
  const second = { subType: osbtSecond };
  // Orders set 24 hours ago or earlier were set before today began, whatever the hour is now,
  // while `today` puts their end into the present day.
  past.order(EURO, osChanged, hoursAgo(26), past.today(0.3), { buy: false });
  const one = past.order(POUND, osDeleted_byUser, hoursAgo(25), past.today(0.6), { type: otOCO });
  const other = past.order(POUND, osDeleted_byUser, one.set, past.today(0.6), {
    ...second,
    type: otOCO,
    limit: false,
    link1: one.id,
    link2: one.id,
  });
  // The first order can name its partner only now, when the partner has an id. `order` returns the
  // very object it put into the history, so the link shows there too.
  one.link2 = other.id;
  const trigger = past.order(FRANC, osDeleted_byUser, hoursAgo(24), past.today(0.9), {
    type: otActivation,
    volume: 0,
  });
  // The explicit undefined for `activated` replaces the default in `order`, since a spread copies
  // undefined as well.
  const child = past.order(FRANC, TOrdState.osCancelled, trigger.set, past.today(0.9), {
    ...second,
    type: otActivation,
    activated: undefined,
    link1: trigger.id,
  });
  trigger.link1 = child.id;

  // With 4 extra rows the shares are 0, 0.25, 0.5 and 0.75. With none the loop does not run, so
  // nothing is divided by 0.
  for (let i = 0; i < extra; i++) past.filler(i, past.today(i / extra));
}

class Past {
  readonly now = serverSeconds();

  constructor(
    private readonly office: Office,
    private readonly account: Account,
  ) {}

  /** The moment when that share of the day so far had gone by. */
  today(share: number): number {
    // At ten hours into the day a share of 0.5 goes back five hours, to 5:00 by the server's
    // clock. A share of 0 gives the start of the day, 1 gives now.
    return this.now - Math.floor((this.now % (24 * HOUR)) * (1 - share));
  }

  /**
   * Takes the open of a single bar as the bid and adds the spread for a buyer. With an open of
   * 1.1, a spread of 12 points of 0.00001 and `points` of -800, a buyer's price is 1.09212. There
   * must be a bar up to `time`, or the destructuring throws.
   */
  private priceAt(id: InstrumentId, time: number, buy: boolean, points = 0): number {
    const { instrument, bars } = this.office.market.get(id);
    const [{ open }] = bars.history(1, 0, time, 1);
    return roundPrice(instrument, open + (points + (buy ? instrument.spread : 0)) * pointOf(instrument));
  }

  /** At the prices of its time. Without `to` its position is still open. */
  deal(id: InstrumentId, buy: boolean, volume: number, from: number, to?: number): void {
    const { market, trading } = this.office;
    const { account } = this;
    const reason = { type: EntryType.deal, time: from };
    trading.open(account, market.get(id), {
      buy,
      volume,
      lock: true,
      price: this.priceAt(id, from, buy),
      reason,
    });
    if (to === undefined) return;
    // A position is closed on the other side of the price from its opening: a bought one at the
    // bid, a sold one with the spread added.
    trading.close(account, account.positions.slice(-1), () => this.priceAt(id, to, !buy), {
      ...reason,
      time: to,
    });
  }

  /** A pending order opens a position, which is charged a swap and closed by its trailing stop. */
  dealByOrder(id: InstrumentId, set: number, from: number, to: number): void {
    const { market, trading, ledger } = this.office;
    const { account } = this;
    const [opening, closing] = [this.priceAt(id, from, true), this.priceAt(id, to, false)];
    // The order comes before the deal because the deal's reason needs its id; the deal's id is
    // written back to the order afterwards.
    const main = this.order(id, TOrdState.osCompleted, set, from, { price: opening });
    const reason = { type: EntryType.byOrder, order: main.id, time: from };
    main.deal = trading.open(account, market.get(id), {
      buy: true,
      volume: main.volume,
      lock: true,
      price: opening,
      reason,
    });
    // Paid between opening and closing, and dated halfway, here 59 hours ago, so that the entries
    // stay in order of time.
    ledger.pay(account, -1.85, { type: EntryType.swap, time: (from + to) / 2 }, String(main.deal));
    const terms = { type: otPosition, buy: false, limit: false, price: closing, trailing: 300, trails: true };
    const stop = this.order(id, TOrdState.osCompleted, from, to, { ...terms, position: main.deal });
    trading.close(account, account.positions.slice(-1), () => closing, {
      ...reason,
      order: stop.id,
      time: to,
    });
  }

  /** A pending buy limit, as far as `terms` do not say otherwise. */
  order(id: InstrumentId, state: TOrdState, set: number, closed: number, terms: Partial<Order>): Order {
    const { buy = true, limit = true } = terms;
    // Without a price of its own, an order lies 800 points from the market on the side where it
    // would wait: buy limits and sell stops below, buy stops and sell limits above. `terms` is
    // spread last and so wins over the defaults.
    const order: Order = {
      id: this.office.accounts.newId(),
      instrument: id,
      type: otPending,
      subType: osbtFirst,
      buy,
      limit,
      lock: true,
      volume: 30_000,
      price: terms.price ?? this.priceAt(id, set, buy, buy === limit ? -800 : 800),
      active: false,
      state,
      duration: TOrdDuration.odGTC,
      set,
      activated: set,
      closed,
      ...terms,
    };
    this.account.pastOrders.push(order);
    return order;
  }

  /** A row for each history, unlike its neighbours in all that can be sorted by. It moves no money. */
  filler(i: number, time: number): void {
    // The ids 6 to 12 take turns, so the market must hold them all.
    const id = (EURO + (i % 7)) as InstrumentId;
    // 7919 and 500 have no common factor, so 500 rows in a row have different volumes, from 1000
    // to 500,000. Row 1 gets 420,000, row 2 gets 339,000.
    const deal = {
      buy: i % 3 === 0,
      volume: 1000 * (1 + ((i * 7919) % 500)),
      price: this.office.market.get(id).bid,
    };
    const isExecuted = i % 5 < 2;
    const state = isExecuted ? TOrdState.osCompleted : TOrdState.osDeleted_byUser;
    const order = this.order(id, state, time - HOUR, time, {
      ...deal,
      type: i % 4 === 0 ? otPosition : otPending,
    });
    const { vol1, vol2 } = volumesOf(deal);
    this.account.entries.push({
      id: this.office.accounts.newId(),
      time,
      type: isExecuted ? EntryType.byOrder : EntryType.deal,
      instrument: id,
      volume1: vol1,
      volume2: vol2,
      order: isExecuted ? order.id : undefined,
      lock: true,
      reference: "",
    });
  }
}
