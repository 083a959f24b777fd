/*
 * Carries out deals on an account: it opens, shrinks and closes positions, keeps their stops in
 * step, writes history entries and sends the client one set of records for the whole request.
 * `open` first spends its volume on opposite positions through `closePart` and hands what is left
 * to `openRest`, which also takes the remainder of a partial closing. `check` only refuses and
 * `open` does not call it, so it has to run beforehand. The inner steps change the account and
 * return records; `tell` comes last, so that its figures reflect the finished changes.
 */
import {
  isCloseOnly,
  isTradeEnabled,
  isTradeStarted,
  NS_RecPacketType,
  TOrdDuration,
  TOrdState,
  TOrdSubtype,
  TOrdType,
} from "#/core/enums";
import type { DealKey, OrderKey } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import type { Transaction } from "#/protocol/frame";
import { TrRec_ClosePosition5, TrRec_TTDealRes2 } from "#/protocol/messages";
import type { Account, Accounts, Order, Position } from "../accounts/accounts";
import type { Asker, Ledger, Reason } from "../accounts/ledger";
import { cents, type Figures } from "../accounts/worth";
import { openedRecord, toId, volumesOf } from "../clients/wire";
import { serverSeconds, toTime } from "../market/clock";
import type { Market, Quoted } from "../market/market";
import { EntryType, Refusal, Result } from "./refusals";

export interface Deal {
  buy: boolean;
  volume: number;
  price: number;
  /** Opens a position of its own even against an opposite one. */
  lock: boolean;
  /**
   * Its `time` dates the position and the history entries, with the server clock as fallback; its
   * `order` tells `closePart` which stop brought the closing about.
   */
  reason: Reason;
}

/**
 * An unwanted stop must be a missing key, not one set to undefined, because `openRest` walks the
 * values and writes to each. The orders may be new or already among the working ones.
 */
export interface Stops {
  stopLoss?: Order;
  takeProfit?: Order;
}

/** Opens and closes positions. */
export class Trading {
  constructor(
    private readonly market: Market,
    private readonly figures: Figures,
    private readonly accounts: Accounts,
    private readonly ledger: Ledger,
  ) {}

  /** Refuses what the instrument or the account does not allow. */
  check(account: Account, quoted: Quoted, deal: { buy: boolean; volume: number }): void {
    if (isCloseOnly(quoted.state)) throw new Refusal(Result.closeOnly);
    if (!isTradeEnabled(quoted.state)) throw new Refusal(Result.noTrade);
    const { id, minVolume, maxVolume } = quoted.instrument;
    // Written as a negation so that NaN is refused too; both bounds are themselves allowed.
    if (!(deal.volume >= minVolume && deal.volume <= maxVolume)) throw new Refusal(Result.badVolume);
    // The deal is tried out on a copy of the list, so a refusal leaves the positions as they were.
    const value = this.figures.heldValue(account, [...account.positions, { ...deal, instrument: id }]);
    const isMore = value > this.figures.heldValue(account);
    // A deal that does not raise the held value passes even when equity is short. Otherwise, at a
    // leverage of 100, a value of 50,000 needs an equity of at least 500.
    if (isMore && value / account.leverage > this.figures.equity(account)) throw new Refusal(Result.noMoney);
  }

  /** Makes a deal and tells the account; its stops work from now on. Gives the position that is left, if any. */
  open(account: Account, quoted: Quoted, deal: Deal, stops: Stops = {}, asker?: Asker): DealKey | undefined {
    const records: Transaction[] = [];
    let left = deal.volume;
    if (!deal.lock) {
      const isOpposite = (each: Position) =>
        each.instrument === quoted.instrument.id && each.buy !== deal.buy;
      // `filter` gives a separate list, so `closePart` can remove positions and append remainders
      // during the loop. Buying 5 against sells of 2 and 4 closes 2, then 3 of the second, whose
      // last 1 goes on as a new position; nothing is left to open.
      for (const opposite of account.positions.filter(isOpposite)) {
        if (left <= 0) break;
        const volume = Math.min(left, opposite.volume);
        records.push(...this.closePart(account, opposite, volume, deal.price, deal.reason));
        left -= volume;
      }
    }
    if (left > 0) records.push(this.openRest(account, quoted, { ...deal, volume: left }, stops));
    this.tell(account, quoted, records, asker);
    // `openRest` appends its position, so the new one is read back from the end of the list.
    return left > 0 ? account.positions[account.positions.length - 1].deal : undefined;
  }

  private openRest(account: Account, quoted: Quoted, deal: Deal, stops: Stops): Transaction {
    const position: Position = {
      deal: this.accounts.newId(),
      instrument: quoted.instrument.id,
      buy: deal.buy,
      volume: deal.volume,
      price: deal.price,
      opened: deal.reason.time ?? serverSeconds(),
      stopLoss: stops.stopLoss?.id,
      takeProfit: stops.takeProfit?.id,
    };
    account.positions.push(position);
    this.write(account, position, position.deal, deal);
    const { stopLoss, takeProfit } = stops;
    for (const order of Object.values(stops)) {
      // What protects a position lasts as long as it, also when the order that opened it was for a day.
      const terms = { active: true, volume: deal.volume, duration: TOrdDuration.odGTC };
      // The volume follows what was really opened: a stop asked for 5 works for 2 when 3 went
      // against opposite positions. `position` is the key by which `closePart` finds the stop
      // again.
      Object.assign(order, terms, { position: position.deal });
      // Stops that were set with a pending order are in the list already and keep their links;
      // pushing them again would list them twice.
      if (account.orders.includes(order)) continue;
      const sibling = order === stopLoss ? takeProfit : stopLoss;
      Object.assign(order, { set: position.opened, activated: position.opened, link2: sibling?.id });
      account.orders.push(order);
    }
    return openedRecord(position, stops.stopLoss, stops.takeProfit, {
      ...deal.reason,
      lock: deal.lock,
      login: account.login,
    });
  }

  close(
    account: Account,
    positions: readonly Position[],
    price: (position: Position) => number,
    reason: Reason,
    asker?: Asker,
  ): void {
    // The positions must share one instrument, since only that of the first is checked and
    // reported. The list must not be `account.positions` itself, which `closePart` alters during
    // the walk.
    const [first] = positions;
    if (!first) throw new Refusal(Result.noPosition);
    const quoted = this.market.get(first.instrument);
    if (!isTradeStarted(quoted.state)) throw new Refusal(Result.noTrade);
    const records = positions.flatMap((position) =>
      this.closePart(account, position, position.volume, price(position), reason),
    );
    this.tell(account, quoted, records, asker);
  }

  /** Closes two opposite positions against each other. */
  unlock(account: Account, one: Position, other: Position, asker: Asker): void {
    if (one.instrument !== other.instrument || one.buy === other.buy) throw new Refusal(Result.noPosition);
    const quoted = this.market.get(one.instrument);
    const volume = Math.min(one.volume, other.volume);
    // Both sides close at the same price and volume, so that price drops out of the sum: with a
    // buy at 1.10 and a sell at 1.12, a bid of 1.30 gives +0.20 and -0.18, together the 0.02
    // between the opening prices.
    const records = [one, other].flatMap((position) =>
      this.closePart(account, position, volume, quoted.bid, { type: EntryType.deal }),
    );
    this.tell(account, quoted, records, asker);
  }

  /**
   * Closes a position or a part of it. A client forgets a closed position as a whole, so the rest goes on as a new
   * one at the old price.
   */
  private closePart(
    account: Account,
    position: Position,
    volume: number,
    price: number,
    reason: Reason,
  ): Transaction[] {
    const quoted = this.market.get(position.instrument);
    const closing = { buy: !position.buy, volume, price };
    const deal = this.accounts.newId<DealKey>();
    const { type, order, time = serverSeconds() } = reason;
    // The position goes as a whole even when only a part closes. It must be the very object in the
    // list: otherwise `indexOf` gives -1 and `splice` takes out the last position instead.
    account.positions.splice(account.positions.indexOf(position), 1);
    this.write(account, position, deal, { ...closing, lock: false, reason });

    // Collected before `retire` takes them off the working orders, because a remainder gets copies
    // of them below.
    const stops = account.orders.filter((each) => each.position === position.deal);
    for (const stop of stops) {
      if (stop.id === order) stop.deal = deal;
      this.retire(account, stop, stop.id === order ? TOrdState.osCompleted : TOrdState.osCancelled);
    }
    const records: Transaction[] = [
      new TrRec_ClosePosition5({
        ...volumesOf(closing),
        closedPosDealId: toId(position.deal),
        dealId: toId(deal),
        curId: position.instrument,
        ttmDeal: toTime(time),
        ahType: type,
        idBroker: _LONG_NULL_,
        idOrder: toId(order),
        login: account.login,
      }),
    ];
    const gained = volumesOf({ ...position, volume }).vol1 * (price - position.price);
    const profit = cents(this.figures.inBalance(account, quoted, gained));
    // A result that rounds to zero adds no payment record.
    if (profit !== 0) records.push(this.ledger.pay(account, profit, { type: EntryType.profit, time }));
    // Closing 2 of 5 reopens 3 at the old price, under a new deal id and with the time of this
    // deal as its opening time.
    if (volume < position.volume) {
      const rest = {
        ...position,
        volume: position.volume - volume,
        lock: true,
        reason: { type: EntryType.deal, time },
      };
      // `RENEWED` is spread after the stop to override what `retire` and the old links left on it;
      // price and trailing distance carry over.
      const renewed = stops.map((stop) => ({ ...stop, ...RENEWED, id: this.accounts.newId<OrderKey>() }));
      // The `limit` flag tells the two apart: `termsOfStops` gives false to a stop loss and true
      // to a take profit.
      const [stopLoss, takeProfit] = [false, true].map((limit) =>
        renewed.find((each) => each.limit === limit),
      );
      records.push(
        this.openRest(account, quoted, rest, {
          ...(stopLoss && { stopLoss }),
          ...(takeProfit && { takeProfit }),
        }),
      );
    }
    return records;
  }

  /** Takes an order out of the working ones. */
  retire(account: Account, order: Order, state: TOrdState): void {
    // Assigns a new array instead of altering the old one, so a loop over the earlier list is not
    // disturbed.
    account.orders = account.orders.filter((each) => each !== order);
    Object.assign(order, { state, closed: serverSeconds(), active: false });
    account.pastOrders.push(order);
  }

  /**
   * The side and volumes come from `deal`, not from the position, since a closing runs opposite to
   * what it closes.
   */
  private write(account: Account, position: Position, id: DealKey, deal: Deal): void {
    const { vol1, vol2 } = volumesOf(deal);
    account.entries.push({
      id,
      time: deal.reason.time ?? serverSeconds(),
      type: deal.reason.type,
      instrument: position.instrument,
      volume1: vol1,
      volume2: vol2,
      order: deal.reason.order,
      lock: deal.lock,
      reference: "",
    });
  }

  private tell(account: Account, quoted: Quoted, records: Transaction[], asker?: Asker): void {
    const id = quoted.instrument.id;
    const figures = new TrRec_TTDealRes2({
      curId: id,
      PL_VB_sum_cur: this.figures.profit(account, id),
      OPMarg_VB_acc: this.figures.heldValue(account),
      Balance: account.balance,
    });
    this.ledger.tell(account, NS_RecPacketType.rptDealRes, [figures, ...records], asker);
  }
}

/** What the stops of the rest of a position begin with. */
const RENEWED = {
  type: TOrdType.otPosition,
  subType: TOrdSubtype.osbtFirst,
  state: TOrdState.osWait,
  closed: undefined,
  deal: undefined,
  link1: undefined,
};
