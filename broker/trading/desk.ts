/*
 * Turns the requests of one account into calls to the office, where prices, trades and orders are
 * handled. Deals and closings at a client's price go through the dealer, which either runs the
 * passed callback at once or returns an offer that is sent to the client. An accepted offer comes
 * back as a command and runs the same callback later. What cannot be done is thrown as a Refusal.
 */
import { NS_TsTTCmds, TOrdState } from "#/core/enums";
import type { DealKey, InstrumentId } from "#/core/ids";
import type { Transaction } from "#/protocol/frame";
import {
  TOperType,
  type TranClosePos,
  type TranCloseSumPos,
  type TranCmd64,
  type TranOrderAct,
  type TranOrderOCO,
  type TranOrderPend,
  type TranOrdersChange,
  type TranSetPosOrders,
  type TranTTDeal,
  TranTTNewClosePosPrice,
  TranTTNewDealPrice,
  type TranTTOrderDel,
  type TranUnlockPos,
} from "#/protocol/messages";
import type { Account, Position } from "../accounts/accounts";
import type { Asker } from "../accounts/ledger";
import type { Quoted } from "../market/market";
import type { Office } from "../office";
import { type Group, termsOfActivation, termsOfPair, termsOfPending, wantedStops } from "./orderTerms";
import { EntryType, Refusal, Result } from "./refusals";

/** Where an account trades: one method for each request that a client can make. */
export class Desk {
  /**
   * The answer function is used here for price offers alone; the outcome of a trade does not pass
   * through it.
   */
  constructor(
    private readonly office: Office,
    private readonly account: Account,
    private readonly answer: (message: Transaction) => void,
  ) {}

  private quoted(id: InstrumentId): Quoted {
    const quoted = this.office.market.find(id);
    if (!quoted) throw new Refusal(Result.noInstrument);
    return quoted;
  }

  /**
   * Searches this account alone, so the key of a deal in another account is refused like one that
   * does not exist.
   */
  private position(deal: DealKey): Position {
    const position = this.account.positions.find((each) => each.deal === deal);
    if (!position) throw new Refusal(Result.noPosition);
    return position;
  }

  deal(request: TranTTDeal, asker: Asker): void {
    const { office, account } = this;
    const { buy, lock, vol1ABS: volume, priceABS, byAnyPrice, maxDeviation, operId } = request;
    const quoted = this.quoted(request.curId);
    // Checked before the dealer is asked, so a request that fails here does not lead to an offer.
    office.trading.check(account, quoted, { buy, volume });
    const wanted = wantedStops(request.slOrderPrice, request.tpOrderPrice, request.trlStopDist);
    const side = buy ? "ask" : "bid";
    // The callback may run now or seconds later, when the client accepts. The stops are therefore
    // made inside it, at the time of the deal, and the price is the one agreed on: ask for a buy,
    // bid for a sell.
    const offer = office.dealer.ask(quoted, { side, price: priceABS, byAnyPrice, maxDeviation }, (price) => {
      const stops = office.orders.makeStops(account, quoted, { buy, volume }, wanted);
      const deal = { buy, volume, lock, price: price[side], reason: { type: EntryType.deal } };
      office.trading.open(account, quoted, deal, stops, asker);
    });
    // No offer means that the deal has already been made.
    if (!offer) return;
    const { bid: priceBid, ask: priceAsk, timeout } = offer;
    this.answer(
      new TranTTNewDealPrice({
        operId,
        reqId: offer.id,
        priceBid,
        priceAsk,
        curId: request.curId,
        vol1ABS: volume,
        priceABS,
        buy,
        lock,
        timeout,
      }),
    );
  }

  close(request: TranClosePos, asker: Asker): void {
    const position = this.position(request.dealId.get());
    this.closeAt(request, [position], asker);
  }

  closeSum(request: TranCloseSumPos, asker: Asker): void {
    this.closeAt(request, this.positionsOf(request.curId), asker);
  }

  private positionsOf(id: InstrumentId): Position[] {
    return this.account.positions.filter((position) => position.instrument === id);
  }

  private closeAt(request: TranClosePos | TranCloseSumPos, positions: Position[], asker: Asker): void {
    // Guards the reads of the first position below, as closeSum may find none for the instrument.
    if (positions.length === 0) throw new Refusal(Result.noPosition);
    const { byAnyPrice, maxDeviation, operId } = request;
    const quoted = this.quoted(positions[0].instrument);
    // A buy is closed at the bid, a sell at the ask. The first position decides which side the
    // client's price is compared on; every position is still closed at the price of its own side.
    const side = positions[0].buy ? "bid" : "ask";
    const price = side === "bid" ? request.bidABS : request.askABS;
    const offer = this.office.dealer.ask(quoted, { side, price, byAnyPrice, maxDeviation }, (prices) => {
      // A position may have gone, through its stop for example, while the offer was open. Those
      // are skipped instead of being closed twice.
      const open = positions.filter((position) => this.account.positions.includes(position));
      const priceOf = ({ buy }: Position) => (buy ? prices.bid : prices.ask);
      this.office.trading.close(this.account, open, priceOf, { type: EntryType.deal }, asker);
    });
    if (!offer) return;
    const { id: reqId, bid: priceBid, ask: priceAsk, timeout } = offer;
    this.answer(new TranTTNewClosePosPrice({ operId, reqId, priceBid, priceAsk, timeout }));
  }

  unlock(request: TranUnlockPos, asker: Asker): void {
    // Both are looked up before anything changes, so one missing position refuses the whole
    // request.
    const [one, other] = [request.dealId1, request.dealId2].map((id) => this.position(id.get()));
    this.office.trading.unlock(this.account, one, other, asker);
  }

  /** The commands that carry 64 bits: answers to an offer, and the closing of one side of an instrument. */
  command(request: TranCmd64, asker: Asker): void {
    const { cmd, param } = request;
    // The deal runs with the asker of the original request, which its callback has kept, and not
    // with the one of this command. An offer that is unknown or too old is refused.
    if (cmd === NS_TsTTCmds.cmdAcceptBrokerPrice) this.office.dealer.accept(param);
    else if (cmd === NS_TsTTCmds.cmdRejectBrokerPrice) this.office.dealer.reject(param);
    else if (cmd === NS_TsTTCmds.cmdCloseAllOPsOfInstrDirection) {
      // The parameter packs two values: the instrument in the right half, the direction in the
      // left, where 1 means the buys and anything else the sells.
      const id = param.right as InstrumentId;
      const side = this.positionsOf(id).filter(({ buy }) => buy === (param.left === 1));
      const { bid, ask } = this.quoted(id);
      const priceOf = ({ buy }: Position) => (buy ? bid : ask);
      // Closes at the current prices without the dealer, as this command carries no price to
      // compare with.
      this.office.trading.close(this.account, side, priceOf, { type: EntryType.deal }, asker);
    }
  }

  setPending(request: TranOrderPend, asker: Asker): void {
    this.set(request.curId, () => termsOfPending(request), true, asker);
  }

  setPair(request: TranOrderOCO, asker: Asker): void {
    this.set(request.curId, () => termsOfPair(request), true, asker);
  }

  setActivation(request: TranOrderAct, asker: Asker): void {
    // Here the client chooses whether the legs form a pair; the two methods above fix it to true.
    this.set(request.curId, (quoted) => termsOfActivation(request, quoted), request.oco, asker);
  }

  /**
   * The terms come as a function because an activation needs the quote to work them out. The quote
   * is fetched first, so an unknown instrument is refused before that.
   */
  private set(id: InstrumentId, terms: (quoted: Quoted) => Group, isPair: boolean, asker: Asker): void {
    const quoted = this.quoted(id);
    this.office.orders.set(this.account, quoted, terms(quoted), isPair, asker);
  }

  setStops(request: TranSetPosOrders, asker: Asker): void {
    const wanted = wantedStops(request.slOrderPriceABS, request.tpOrderPriceABS, request.trlStopDist);
    const position = this.position(request.dealId.get());
    // The instrument is taken from the position found, not from the request.
    this.office.orders.setStops(this.account, this.quoted(position.instrument), position.deal, wanted, asker);
  }

  change(request: TranOrdersChange, asker: Asker): void {
    this.office.orders.change(this.account, this.quoted(request.curId), request, asker);
  }

  delete(request: TranTTOrderDel, asker: Asker): void {
    // Marks the deletion as the user's own, both in the operation and in the final state of the
    // order.
    const [why, state] = [TOperType.optDeleteOrder_ByUser, TOrdState.osDeleted_byUser];
    this.office.orders.delete(this.account, request.orderId.get(), why, state, asker);
  }
}
