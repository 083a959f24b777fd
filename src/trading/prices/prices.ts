import { isCloseOnly, isTradeEnabled, isTradeStarted, QM } from "#/core/enums";
import { toPrice } from "#/core/format";
import { loadString } from "#/core/strings";

export const buyColor = "var(--buyColor)";
export const sellColor = "var(--sellColor)";
export const grayColor = "var(--grayColor)";
export const textColor = "var(--textColor)";

export const sideColor = (buy: boolean): string => (buy ? buyColor : sellColor);

/** How an instrument's prices are cut for display. */
export interface Digits {
  readonly decDigCount: number;
  readonly smallDigCount: number;
  readonly bigDigCount: number;
}

export type PriceParts = readonly [head: string, big: string, small: string];

export const priceParts = (price: number, digits: Digits): PriceParts =>
  toPrice(price, digits.decDigCount, digits.smallDigCount, digits.bigDigCount);

/** As the quotes list shows them: an instrument without a big figure has its digits in the first size, not the largest. */
export function quoteParts(price: number, digits: Digits): PriceParts {
  const [head, big, small] = priceParts(price, digits);
  return digits.bigDigCount === 0 && head === "" ? [big, "", small] : [head, big, small];
}

/** A rise wins over a fall when the quote has both. */
export function quoteColor(tradeState: number, quoteState: number): string {
  if (!isTradeStarted(tradeState)) return grayColor;
  if (quoteState & (QM.BID_UP | QM.ASK_UP)) return buyColor;
  if (quoteState & (QM.BID_DN | QM.ASK_DN)) return sellColor;
  return textColor;
}

export interface MarketText {
  readonly parts: PriceParts;
  readonly enabled: boolean;
  /** The instrument takes no new deals, but closes old ones. */
  readonly closeOnly: boolean;
}

/** What a dialog shows as its price. To close a position, a close-only instrument is as good as any. */
export function marketText(
  currency: Digits & { readonly tradeState: number },
  price: number,
  { closing }: { closing: boolean },
): MarketText {
  const closeOnly = isCloseOnly(currency.tradeState);
  const enabled = isTradeEnabled(currency.tradeState) || (closing && closeOnly);
  if (enabled) return { parts: priceParts(price, currency), enabled, closeOnly };
  return {
    parts: [loadString(closeOnly ? "IDS_CLOSE_ONLY" : "IDS_OUT_OF_TRADE"), "", ""],
    enabled,
    closeOnly,
  };
}

/** A dialog's own copy of the market. */
export interface Quote {
  readonly bid: number;
  readonly ask: number;
  readonly tradeState: number;
}

export const quoteOf = ({ bid, ask, tradeState }: Quote): Quote => ({ bid, ask, tradeState });

export const isSameQuote = (one: Quote, other: Quote): boolean =>
  one.bid === other.bid && one.ask === other.ask && one.tradeState === other.tradeState;

/** A price of that copy, for something new that is to be opened. */
export function quoteText(digits: Digits, { tradeState }: Quote, price: number): MarketText {
  const { decDigCount, bigDigCount, smallDigCount } = digits;
  return marketText({ decDigCount, bigDigCount, smallDigCount, tradeState }, price, { closing: false });
}
