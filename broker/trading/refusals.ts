/*
 * Defines how a request is refused and which kinds of rows an account history has. Code that
 * refuses throws a `Refusal` with a `Result`, whose text is looked up here. History entries carry
 * an `EntryType`, described by a table of names and attributes.
 */
import { TAccHistAttr } from "#/core/enums";

/** Why the server refuses a request. */
export enum Result {
  wrongPassword = 1,
  noMoney = 2,
  noTrade = 3,
  closeOnly = 4,
  badVolume = 5,
  badPrice = 6,
  noOrder = 7,
  noPosition = 8,
  offerExpired = 9,
  noInstrument = 10,
  byDealer = 11,
  noPrice = 12,
  wrongSide = 13,
  badTrailing = 14,
}

/**
 * Keyed by plain numbers, so the type checker does not notice a `Result` that has no text here.
 */
export const RESULT_TEXTS: ReadonlyMap<number, string> = new Map([
  [Result.wrongPassword, "The current password is wrong."],
  [Result.noMoney, "Not enough free margin."],
  [Result.noTrade, "The instrument is out of trade."],
  [Result.closeOnly, "Positions of this instrument can only be closed."],
  [Result.badVolume, "The volume is not allowed for this instrument."],
  [Result.badPrice, "The price is too close to the market."],
  [Result.noOrder, "There is no such order."],
  [Result.noPosition, "There is no such position."],
  [Result.offerExpired, "The offered price has expired."],
  [Result.noInstrument, "There is no such instrument."],
  [Result.byDealer, "Refused by the dealer."],
  [Result.noPrice, "The price must be above zero."],
  [Result.wrongSide, "The stop loss or take profit is on the wrong side of its order."],
  [Result.badTrailing, "The trailing distance is too small."],
]);

export class Refusal extends Error {
  constructor(
    readonly code: number,
    readonly text = "",
  ) {
    // A code without a text gives an empty message; `text` is kept apart and does not stand in for
    // it.
    super(RESULT_TEXTS.get(code));
  }
}

/** What a row of the account history can be. */
export enum EntryType {
  /**
   * The numbers double as bit positions in `filterOf`: `deal` gives 1, `byMargin` 4 and `swap` 32.
   * Hence they start at 1 and must stay distinct.
   */
  deal = 1,
  byOrder = 2,
  byMargin = 3,
  profit = 4,
  deposit = 5,
  swap = 6,
}

const { ahaDeal, ahaBalOper, ahaShortMargin } = TAccHistAttr;

/**
 * Attributes are bit flags and can be combined: a closing for lack of margin is still marked as a
 * deal.
 */
export const ENTRY_TYPES: readonly { id: EntryType; attributes: number; name: string }[] = [
  { id: EntryType.deal, attributes: ahaDeal, name: "Deal" },
  { id: EntryType.byOrder, attributes: ahaDeal, name: "Deal by order" },
  { id: EntryType.byMargin, attributes: ahaDeal | ahaShortMargin, name: "Closed for lack of margin" },
  { id: EntryType.profit, attributes: ahaBalOper, name: "Profit or loss" },
  { id: EntryType.deposit, attributes: ahaBalOper, name: "Deposit or withdrawal" },
  { id: EntryType.swap, attributes: ahaBalOper, name: "Swap" },
];

/** The bit by which a history request asks for that type. */
export const filterOf = (type: number): number => 1 << (type - 1);
