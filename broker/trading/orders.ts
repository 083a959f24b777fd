import { TOrdDuration, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import type { DealKey, OrderKey } from "#/core/ids";
import { TOperType, type TranOrdersChange, TSimpleOrderOperType } from "#/protocol/messages";
import type { Account, Accounts, Order } from "../accounts/accounts";
import type { Asker, Report } from "../accounts/ledger";
import { orderResult } from "../clients/wire";
import { serverSeconds } from "../market/clock";
import { pointOf } from "../market/instruments";
import type { Quoted } from "../market/market";
import { type Group, type Terms, termsOfChange, termsOfStops, type WantedStops } from "./orderTerms";
import type { Stops, Trading } from "./positions";
import { Refusal, Result } from "./refusals";

const { sotAddOrder, sotDeleteOrder, sotChangeOrder } = TSimpleOrderOperType;
const { osbtFirst, osbtSecond } = TOrdSubtype;
const { otPending, otOCO, otActivation, otPosition } = TOrdType;

export type Block = readonly [Order, TSimpleOrderOperType];

/** A stop order waits for a worse price, a limit order for a better one. `margin` takes the price for nearer. */
export function isReached(
  order: Pick<Order, "buy" | "limit" | "price">,
  quoted: Pick<Quoted, "bid" | "ask">,
  margin = 0,
): boolean {
  if (order.price === undefined) return false;
  const now = order.buy ? quoted.ask : quoted.bid;
  return order.limit === order.buy ? now - margin <= order.price : now + margin >= order.price;
}

/**
 * Names to each order of a group those that belong to it. A main order names its attached ones, these their main
 * order and then their sibling; the two of a pair name each other.
 */
function link(type: TOrdType, [first, second, third]: (Order | undefined)[], isPair: boolean): void {
  if (type === otOCO || type === otPosition) {
    if (first) first.link2 = second?.id;
    if (second) Object.assign(second, { link1: type === otOCO ? first?.id : undefined, link2: first?.id });
    return;
  }
  if (first) Object.assign(first, { link1: second?.id, link2: third?.id });
  if (second) Object.assign(second, { link1: first?.id, link2: isPair ? third?.id : undefined });
  if (third) Object.assign(third, { link1: first?.id, link2: isPair ? second?.id : undefined });
}

/** Sets, changes and deletes working orders. */
export class Orders {
  constructor(
    private readonly accounts: Accounts,
    private readonly trading: Trading,
    private readonly report: Report,
  ) {}

  private make(quoted: Quoted, terms: Terms): Order {
    return {
      id: this.accounts.newId(),
      instrument: quoted.instrument.id,
      active: true,
      state: TOrdState.osWait,
      set: serverSeconds(),
      ...terms,
    };
  }

  /** Refuses an order that the account cannot pay for, or whose price or distance cannot be. */
  private check(account: Account, quoted: Quoted, terms: Terms): void {
    const isTrigger = terms.type === otActivation && terms.subType === osbtFirst;
    const isStop = terms.type === otPosition || (terms.type === otPending && terms.subType === osbtSecond);
    if (!isTrigger && !isStop) this.trading.check(account, quoted, terms);
    const { price, trailing } = terms;
    // Only a trailing stop can do without a price.
    if (price === undefined ? trailing === undefined : !(price > 0)) throw new Refusal(Result.noPrice);
    if (trailing !== undefined && trailing < quoted.instrument.minDistance)
      throw new Refusal(Result.badTrailing);
    // Half of the least distance will do: clients offer exactly that, and the price moves while the user confirms.
    const margin = (quoted.instrument.minDistance / 2) * pointOf(quoted.instrument);
    if (terms.active !== false && isReached(terms, quoted, margin)) throw new Refusal(Result.badPrice);
  }

  private checkGroup(account: Account, quoted: Quoted, group: Group): void {
    for (const terms of group) if (terms) this.check(account, quoted, terms);
    const [main, ...stops] = group;
    if (main?.type !== otPending || main.price === undefined) return;
    // A stop on the wrong side would close the position the moment it opens.
    const opened = { bid: main.price, ask: main.price };
    if (stops.some((stop) => stop && isReached(stop, opened))) throw new Refusal(Result.wrongSide);
  }

  private tell(
    account: Account,
    operType: TOperType,
    group: Pick<Order, "instrument" | "type" | "duration">,
    blocks: readonly Block[],
    asker?: Asker,
  ): void {
    this.report(account, orderResult(operType, account, group, blocks), asker);
    this.accounts.changed();
  }

  /** Sets a pending order with its stops, a pair, or an activation with what it places. */
  set(account: Account, quoted: Quoted, group: Group, isPair: boolean, asker?: Asker): Order[] {
    this.checkGroup(account, quoted, group);
    const slots = group.map((terms) => terms && this.make(quoted, terms));
    const orders = slots.filter((order) => order !== undefined);
    link(orders[0].type, slots, isPair);
    account.orders.push(...orders);
    const blocks = orders.map((order): Block => [order, sotAddOrder]);
    this.tell(account, TOperType.optSetOrder, orders[0], blocks, asker);
    return orders;
  }

  /** The stop loss and take profit for a position that a deal is about to open, or that is open. */
  makeStops(
    account: Account,
    quoted: Quoted,
    position: { buy: boolean; volume: number; deal?: DealKey },
    wanted: WantedStops,
  ): Stops {
    const { buy, volume, deal } = position;
    const opening = {
      type: otPosition,
      subType: osbtFirst,
      duration: TOrdDuration.odGTC,
      buy,
      volume,
      limit: false,
      lock: false,
    };
    const slots = termsOfStops(opening, wanted).map((terms) => {
      if (!terms) return undefined;
      const stop = { ...terms, subType: osbtFirst, active: true, position: deal };
      this.check(account, quoted, stop);
      return this.make(quoted, stop);
    });
    link(otPosition, slots, true);
    const [stopLoss, takeProfit] = slots;
    return { ...(stopLoss && { stopLoss }), ...(takeProfit && { takeProfit }) };
  }

  /** Sets, moves or takes away the stop loss and take profit of a position. */
  setStops(account: Account, quoted: Quoted, deal: DealKey, wanted: WantedStops, asker?: Asker): void {
    const position = account.positions.find((each) => each.deal === deal);
    if (!position) throw new Refusal(Result.noPosition);
    const stops = this.makeStops(account, quoted, position, wanted);
    const blocks: Block[] = [];
    const slots = (["stopLoss", "takeProfit"] as const).map((side) => {
      const held = account.orders.find((order) => order.id === position[side]);
      const order = stops[side];
      if (held && order) {
        const { price, trailing, trails, type, subType } = order;
        Object.assign(held, { price, trailing, trails, type, subType });
        blocks.push([held, sotChangeOrder]);
        return held;
      }
      if (held) {
        this.remove(account, held, TOrdState.osDeleted_byUser);
        blocks.push([held, sotDeleteOrder]);
      }
      if (order) {
        account.orders.push(order);
        position[side] = order.id;
        blocks.push([order, sotAddOrder]);
      }
      return order;
    });
    link(otPosition, slots, true);
    const isNew = blocks.every(([, what]) => what === sotAddOrder);
    const group = { instrument: position.instrument, type: otPosition, duration: TOrdDuration.odGTC };
    this.tell(account, isNew ? TOperType.optSetOrder : TOperType.optChangeOrder, group, blocks, asker);
  }

  /** Changes the orders of a group by their ids; what comes without one is added to it. */
  change(account: Account, quoted: Quoted, request: TranOrdersChange, asker?: Asker): void {
    const { type, duration, oco, orders: legs, delOrders } = request;
    const find = (id: OrderKey) => account.orders.find((order) => order.id === id);
    const held = legs.map((leg) => find(leg.idOrder.get()));
    const isGone = legs.some(({ idOrder }, i) => idOrder.valid() && !idOrder.isEmpty() && !held[i]);
    if (isGone) throw new Refusal(Result.noOrder);
    const isMainWaiting = type !== otOCO && held[0]?.active === true;
    const group = termsOfChange(request, quoted).map(
      (terms, i) => terms && { ...terms, active: held[i]?.active ?? !(i > 0 && isMainWaiting) },
    );
    this.checkGroup(account, quoted, group);

    const blocks: Block[] = [];
    const slots = group.map((terms, i) => {
      if (!terms) return undefined;
      const order = held[i] ?? this.make(quoted, terms);
      Object.assign(order, terms);
      if (!held[i]) account.orders.push(order);
      blocks.push([order, held[i] ? sotChangeOrder : sotAddOrder]);
      return order;
    });
    for (const id of delOrders) {
      const order = find(id.get());
      if (!order) continue;
      this.remove(account, order, TOrdState.osDeleted_byUser);
      blocks.push([order, sotDeleteOrder]);
    }
    link(type, slots, type !== otActivation || oco);
    this.tell(
      account,
      TOperType.optChangeOrder,
      { instrument: quoted.instrument.id, type, duration },
      blocks,
      asker,
    );
  }

  /** Deletes an order together with those that only wait for it; an OCO pair goes as one. */
  delete(account: Account, id: OrderKey, why: TOperType, state: TOrdState, asker?: Asker): void {
    const order = account.orders.find((each) => each.id === id);
    if (!order) throw new Refusal(Result.noOrder);
    const isPartner = (each: Order) => order.type === TOrdType.otOCO && each.id === order.link2;
    const along = account.orders.filter((each) => (each.link1 === id && !each.active) || isPartner(each));
    const blocks = [...along, order].map((each): Block => [each, sotDeleteOrder]);
    for (const [each] of blocks) this.remove(account, each, state);
    this.tell(account, why, order, blocks, asker);
  }

  /** Takes an order out of the working ones. Other orders go on naming it, as they do in the client's copy. */
  remove(account: Account, order: Order, state: TOrdState): void {
    this.trading.retire(account, order, state);
    for (const position of account.positions) {
      if (position.stopLoss === order.id) position.stopLoss = undefined;
      if (position.takeProfit === order.id) position.takeProfit = undefined;
    }
  }
}
