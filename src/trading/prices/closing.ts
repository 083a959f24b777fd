import { _TRATE_NULL_ } from "#/core/nulls";
import type { TCurrency } from "#/protocol/model/currency";
import { grayColor, marketText, type PriceParts, sideColor } from "./prices";

export const isBuy = (position: { readonly vol1: number }): boolean => position.vol1 > 0;

/** A buy position is closed by a sell, at the bid. */
export const closingPrice = (
  currency: { readonly bid: number; readonly ask: number },
  buy: boolean,
): number => (buy ? currency.bid : currency.ask);

/** The price at which a position would close now, as its dialogs show and send it. */
export class ClosingPrice {
  /** Missing while the instrument is off the trade. */
  bid = _TRATE_NULL_;
  ask = _TRATE_NULL_;
  /** The side that closes; stays the last one while the instrument is off the trade. */
  price = _TRATE_NULL_;
  parts: PriceParts = ["", "", ""];
  /** Positions can be closed. */
  enabled = false;
  private seen = "";

  constructor(
    private readonly currency: TCurrency,
    private readonly buy: boolean,
  ) {
    this.refresh();
  }

  get color(): string {
    return this.enabled ? sideColor(!this.buy) : grayColor;
  }

  /** False when nothing has changed. */
  refresh(): boolean {
    const { bid, ask, tradeState } = this.currency;
    const seen = `${bid} ${ask} ${tradeState}`;
    if (seen === this.seen) return false;
    this.seen = seen;
    const price = closingPrice(this.currency, this.buy);
    const market = marketText(this.currency, price, { closing: true });
    this.enabled = market.enabled;
    this.parts = market.parts;
    this.bid = market.enabled ? bid : _TRATE_NULL_;
    this.ask = market.enabled ? ask : _TRATE_NULL_;
    if (market.enabled) this.price = price;
    return true;
  }
}
