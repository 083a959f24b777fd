import { NS_RecPacketType } from "#/core/enums";
import type { DealKey, OperId, OrderKey } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import type { Transaction } from "#/protocol/frame";
import { TrRec_PositionSwap, TrRec_TTBalOper3, TrRec_TTBalOperRes } from "#/protocol/messages";
import { outcomePackets } from "../clients/streams";
import { toId } from "../clients/wire";
import { serverSeconds, toTime } from "../market/clock";
import type { Market } from "../market/market";
import { EntryType } from "../trading/refusals";
import type { Account, Accounts } from "./accounts";
import { cents, type Figures } from "./worth";

/** The line that asked for something; its answer carries the id of the request. */
export interface Asker {
  readonly line: object;
  readonly operId: OperId;
}

/** Sends a message to all lines of an account. */
export type Report = (account: Account, message: Transaction & { operId: OperId }, asker?: Asker) => void;

/** Why a deal is made, and when; now if nothing else is said. */
export interface Reason {
  type: EntryType;
  /** The order that is executed. */
  order?: OrderKey;
  time?: number;
}

/** Keeps the money of the accounts. */
export class Ledger {
  constructor(
    private readonly market: Market,
    private readonly figures: Figures,
    private readonly accounts: Accounts,
    private readonly report: Report,
  ) {}

  /** Writes an amount to the balance; the record of it goes to the client with the rest of the outcome. */
  pay(
    account: Account,
    amount: number,
    { type, time = serverSeconds() }: Reason,
    reference = "",
  ): Transaction {
    const id = this.accounts.newId<DealKey>();
    account.balance = cents(account.balance + amount);
    account.entries.push({
      id,
      time,
      type,
      currency: account.currency,
      volume1: amount,
      volume2: 0,
      lock: false,
      reference,
    });
    return new TrRec_TTBalOper3({
      balOperId: toId(id),
      ttmBalOper: toTime(time),
      ahType: type,
      valId: account.currency,
      volume: amount,
      idBroker: _LONG_NULL_,
      reference,
    });
  }

  /** Money that comes in or, below 0, goes out. */
  transfer(account: Account, amount: number, reference: string, time?: number): void {
    this.tellPaid(account, [this.pay(account, amount, { type: EntryType.deposit, time }, reference)]);
  }

  private tellPaid(account: Account, operations: Transaction[]): void {
    const balance = new TrRec_TTBalOperRes({ balance: account.balance });
    this.tell(account, NS_RecPacketType.rptBalOperRes, [...operations, balance]);
  }

  /** The account has changed in this way. */
  tell(account: Account, type: NS_RecPacketType, records: Transaction[], asker?: Asker): void {
    for (const packet of outcomePackets(type, records)) this.report(account, packet, asker);
    this.accounts.changed();
  }

  /** What it costs or brings to keep the positions over so many nights. */
  chargeSwaps(account: Account, nights: number): void {
    if (account.positions.length === 0) return;
    const operations = account.positions.map((position) => {
      const quoted = this.market.get(position.instrument);
      const { swapBuy, swapSell, lot } = quoted.instrument;
      const swap = (position.buy ? swapBuy : swapSell) * (position.volume / lot) * nights;
      position.swap = cents(this.figures.inBalance(account, quoted, swap));
      return this.pay(account, position.swap, { type: EntryType.swap }, String(position.deal));
    });
    const swaps = account.positions.map(
      ({ deal, instrument, swap }) =>
        new TrRec_PositionSwap({ dealId: toId(deal), curId: instrument, lastSwap: swap }),
    );
    this.tell(account, NS_RecPacketType.rptSwapRes, swaps);
    this.tellPaid(account, operations);
  }
}
