import type { InstrumentId } from "#/core/ids";
import { ASSETS, type Asset } from "../market/instruments";
import type { Market, Quoted } from "../market/market";
import type { Account, Position } from "./accounts";

export const cents = (amount: number): number => Math.round(amount * 100) / 100;

type Held = Pick<Position, "instrument" | "buy" | "volume">;

/** What an account is worth at the present prices. */
export class Figures {
  constructor(private readonly market: Market) {}

  /** An amount of the instrument's second asset in the account's currency. */
  inBalance(account: Account, quoted: Quoted, amount: number): number {
    const currency = ASSETS.find((asset) => asset.id === account.currency) as Asset;
    return amount * this.market.rate(quoted.instrument.quote, currency);
  }

  /** What the account's positions of an instrument would bring now. */
  profit(account: Account, id: InstrumentId): number {
    const quoted = this.market.get(id);
    const profit = account.positions
      .filter((position) => position.instrument === id)
      .reduce((sum, position) => sum + profitOf(position, quoted), 0);
    return cents(this.inBalance(account, quoted, profit));
  }

  /**
   * What the positions are worth, opposite ones set off against each other. Divided by the account's leverage it
   * is the margin needed; an instrument with a smaller leverage counts for more.
   */
  heldValue(account: Account, positions: readonly Held[] = account.positions): number {
    const net = new Map<InstrumentId, number>();
    for (const { instrument, buy, volume } of positions) {
      net.set(instrument, (net.get(instrument) ?? 0) + (buy ? volume : -volume));
    }
    let value = 0;
    for (const [id, volume] of net) {
      const quoted = this.market.get(id);
      const weight = Math.max(1, account.leverage / quoted.instrument.leverage);
      value += this.inBalance(account, quoted, Math.abs(volume) * quoted.bid) * weight;
    }
    return cents(value);
  }

  equity(account: Account): number {
    const ids = new Set(account.positions.map((position) => position.instrument));
    return [...ids].reduce((sum, id) => sum + this.profit(account, id), account.balance);
  }
}

export function profitOf(position: Position, quoted: Quoted): number {
  return position.buy
    ? position.volume * (quoted.bid - position.price)
    : position.volume * (position.price - quoted.ask);
}
