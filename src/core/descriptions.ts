/*
 * Builds the short texts that describe deals, orders, closings, order errors and links between
 * orders, from loadString's words and the format module's numbers. Pending, OCO and activation
 * texts share legText, while deal, pending and position texts share exitTexts, so a change to
 * either helper shows in several places. Missing rates, distances and ids arrive as special null
 * values and are tested with the _NL functions before they are printed. Nothing here keeps state;
 * checkPosition alone answers with a boolean instead of a text.
 */
import { TGraphInterval, TOrdSubtype, TOrdType } from "./enums";
import { fromInteger, fromNumber, fromRate, fromVolume, sprintf } from "./format";
import { intIs_NL, longIs_NL, rateIs_NL } from "./nulls";
import { loadString } from "./strings";
import type { CTTime } from "./time";

// One line that says what is asked of the server. The request keeps it and the result shows it.

const sideText = (buy: boolean): string => loadString(buy ? "IDS_BUY" : "IDS_SELL");
/**
 * Gives the words only; the callers put the parentheses around them.
 */
const lockText = (lock: boolean): string => loadString(lock ? "IDS_LOCK_" : "IDS_NO_LOCK_");
const durationText = (gtc: boolean): string => loadString(gtc ? "IDS_GTC" : "IDS_DAILY");

/** Stop loss, take profit and trailing distance, as far as they are there. */
function exitTexts(
  decimals: number,
  stopLoss: number,
  takeProfit: number,
  distance: number,
  blank = "",
): string {
  // Each piece carries its own leading comma, so a missing one leaves no gap and the result can
  // follow directly after other text. A stop loss of 1.22 with 5 decimals and nothing else gives
  // ", SL1.22000", or ", SL 1.22000" when blank is a space.
  const pieces = [
    rateIs_NL(stopLoss) ? "" : `, ${loadString("IDS_SL")}${blank}${fromRate(stopLoss, decimals)}`,
    rateIs_NL(takeProfit) ? "" : `, ${loadString("IDS_TP")}${blank}${fromRate(takeProfit, decimals)}`,
    intIs_NL(distance) ? "" : `, ${loadString("IDS_TSD")}${blank}${fromInteger(distance)}`,
  ];
  return pieces.join("");
}

/**
 * The price comes as finished text because the decimals belong to the instrument, which only the
 * caller knows. A buy limit of volume 1 at "1.23000" without lock gives "Buy Limit 1.00 at 1.23000
 * (no lock)".
 */
function legText(buy: boolean, limit: boolean, lock: boolean, volume: number, price: string): string {
  const kind = loadString(limit ? "IDS_LIMIT" : "IDS_STOP");
  return `${sideText(buy)} ${kind} ${fromVolume(volume)} ${loadString("IDS_AT")} ${price} (${lockText(lock)})`;
}

export function toDealRequestDescription(
  name: string,
  decimals: number,
  volume: number,
  price: number,
  buy: boolean,
  lock: boolean,
  stopLoss: number,
  takeProfit: number,
  trailingDistance: number,
): string {
  // A deal is neither Limit nor Stop, so it cannot go through legText and repeats the rest of that
  // layout here.
  const deal = `${sideText(buy)} ${fromVolume(volume)} ${loadString("IDS_AT")} ${fromRate(price, decimals)}`;
  return `${name}, ${deal} (${lockText(lock)})${exitTexts(decimals, stopLoss, takeProfit, trailingDistance)}. `;
}

export function toPendingOrderDescription(
  buy: boolean,
  lock: boolean,
  limit: boolean,
  name: string,
  decimals: number,
  volume: number,
  price: number,
  stopLoss: number,
  takeProfit: number,
  trailingDistance: number,
  gtc: boolean,
): string {
  const leg = legText(buy, limit, lock, volume, fromRate(price, decimals));
  // The blank sets the label apart from its value, "SL 1.22000", where the deal text has
  // "SL1.22000".
  const exits = exitTexts(decimals, stopLoss, takeProfit, trailingDistance, " ");
  return `${name}, ${leg}${exits}, ${durationText(gtc)}. `;
}

/**
 * Both legs are on the same instrument, so one name and one number of decimals serve for both, and
 * the duration applies to the pair.
 */
export function toOcoOrderDescription(
  name: string,
  decimals: number,
  buy1: boolean,
  limit1: boolean,
  lock1: boolean,
  volume1: number,
  price1: number,
  buy2: boolean,
  limit2: boolean,
  lock2: boolean,
  volume2: number,
  price2: number,
  gtc: boolean,
): string {
  const first = legText(buy1, limit1, lock1, volume1, fromRate(price1, decimals));
  const second = legText(buy2, limit2, lock2, volume2, fromRate(price2, decimals));
  return `${name}, ${first}, ${second}, ${durationText(gtc)}. `;
}

/** An activation price of NaN leaves out the instrument and the price. */
export function toActivationOrderDescription(
  name: string,
  decimals: number,
  activationPrice: number,
  hasFirst: boolean,
  buy1: boolean,
  limit1: boolean,
  lock1: boolean,
  volume1: number,
  price1: number,
  hasSecond: boolean,
  buy2: boolean,
  limit2: boolean,
  lock2: boolean,
  volume2: number,
  price2: number,
  gtc: boolean,
  oco: boolean,
): string {
  let text = Number.isNaN(activationPrice)
    ? ""
    : sprintf(loadString("IDS_ACTIVATION_FORMAT"), name, fromRate(activationPrice, decimals));
  if (hasFirst) {
    // The comma is needed only after an activation part; with a price of NaN the first leg opens
    // the text.
    if (text !== "") text += ", ";
    text += legText(buy1, limit1, lock1, volume1, fromRate(price1, decimals));
  }
  if (hasSecond) text += `, ${legText(buy2, limit2, lock2, volume2, fromRate(price2, decimals))}`;
  text += `, ${durationText(gtc)}`;
  if (oco) text += `, ${loadString("IDS_OCO")}`;
  return `${text}.`;
}

export function toPositionOrderDescription(
  name: string,
  decimals: number,
  position: number,
  stopLoss: number,
  takeProfit: number,
  trailingDistance: number,
): string {
  const exits = exitTexts(decimals, stopLoss, takeProfit, trailingDistance);
  // The position number is always written, even when exitTexts gives an empty string.
  return `${name}${exits}, ${loadString("IDS_POS_NUMBER")}${fromNumber(position)}.`;
}

/** `buy` is the closing deal's side: a buy position is closed by a sell. */
export function toClosePositionDescription(
  deal: number,
  name: string,
  decimals: number,
  volume: number,
  price: number,
  buy: boolean,
): string {
  // A null deal id means closing all positions of the instrument; volume, price and side are then
  // ignored.
  if (longIs_NL(deal)) return sprintf(loadString("IDS_CLOSE_SUM_POSITION_REQUEST_FORMAT"), name);
  const at = `${loadString("IDS_DIR_AT")} ${fromRate(price, decimals)}`;
  return `${fromNumber(deal)} ${name} ${sideText(buy)} ${fromVolume(volume)} ${at}`;
}

export const toUnlockPositionsDescription = (deal1: number, deal2: number, name: string): string =>
  `${fromNumber(deal1)} ${fromNumber(deal2)} ${name}`;

/**
 * Indexed by the low four bits of an operation code, so the order of entries matters. These are
 * not TOrdType values: OCO is 2 here but 4 there.
 */
const ORDER_KINDS = ["", "IDS_PENDING", "IDS_OCO", "IDS_ACTIVATION", "IDS_POSITION"];

/** Of the code, the low four bits name the kind of order and the next four what was asked for. */
export function toOrderErrorDescription(code: number, description: string, reason: string): string {
  // Kinds 5 to 15 lie past the end of the list and fall back to the empty key instead of
  // undefined.
  const kind = loadString(ORDER_KINDS[code & 15] ?? "");
  // The bits stay in place, so the values compared below are multiples of 16. Code 20 is 0x14:
  // kind 4 and operation 16, a change of a position order.
  const operation = code & 0xf0;
  let text = "";
  if (operation === 0) text = sprintf(loadString("IDS_SET_ORDER_ERROR"), kind);
  else if (operation === 16) text = sprintf(loadString("IDS_CHANGE_ORDER_ERROR"), kind);
  else if (operation === 32) text = loadString("IDS_DELETE_ORDER_ERROR");
  // Without a description the reason is dropped too, since it is only shown as an addition to one.
  if (description === "") return text;
  text += ` ${description}`;
  return reason === "" ? text : `${text}. ${loadString("IDS_REASON_IS")}\n${reason}`;
}

/**
 * The stop flag counts only for orders that close a position: the second leg of a pending order
 * and both legs of a position order. Other types ignore it.
 */
export function toOrderType(type: TOrdType, leg: TOrdSubtype, stop: boolean): string {
  const exit = stop ? "IDS_STOP_LOSS" : "IDS_TAKE_PROFIT";
  switch (type) {
    case TOrdType.otMarket:
      return loadString("IDS_MARKET");
    case TOrdType.otPending:
      return loadString(leg === TOrdSubtype.osbtFirst ? "IDS_PENDING" : exit);
    case TOrdType.otOCO:
      return loadString("IDS_OCO");
    case TOrdType.otActivation:
      return loadString("IDS_ACTIVATION");
    case TOrdType.otPosition:
      return loadString(exit);
    default:
      return "";
  }
}

/** The order that cancels this one, or is cancelled by it. */
export function toOCO(type: TOrdType, leg: TOrdSubtype, _linked1: number, linked2: number): string {
  // Which leg has a partner depends on the type: the first leg of position and OCO orders, the
  // second leg of pending and activation orders. Only linked2 is read, so it must hold the
  // partner's id in these cases.
  const partnered =
    leg === TOrdSubtype.osbtFirst
      ? type === TOrdType.otPosition || type === TOrdType.otOCO
      : type === TOrdType.otPending || type === TOrdType.otActivation;
  return partnered && !longIs_NL(linked2) ? `#${linked2}` : "";
}

/** The orders that this one brings, or the one that brought it. */
export function toReference(type: TOrdType, leg: TOrdSubtype, linked1: number, linked2: number): string {
  if (type !== TOrdType.otPending && type !== TOrdType.otActivation) return "";
  const mark = type === TOrdType.otPending ? "#" : "";
  // A second leg points back to the order in linked1; its linked2 is the partner that toOCO shows.
  if (leg !== TOrdSubtype.osbtFirst) return longIs_NL(linked1) ? "" : `<- ${mark}${linked1}`;
  // Null ids go before the joining, so no stray comma remains: ids 1 and 2 of a pending order give
  // "#1, #2 ->", a null and 2 give "#2 ->", two nulls give an empty string.
  const linked = [linked1, linked2].filter((id) => !longIs_NL(id)).map((id) => mark + id);
  return linked.length > 0 ? `${linked.join(", ")} ->` : "";
}

/** The time under the chart's crosshair. */
export function toCrossTimeLabel(time: CTTime, period: TGraphInterval): string {
  const [day, month] = [time.GetMDay(), time.GetMonth()];
  // Periods below a day show the clock time without the year; daily and weekly bars show the year
  // instead. Other values, such as FixedGraphInterval_COUNT, give an empty label.
  switch (period) {
    case TGraphInterval.FixedGraphInterval_M1:
    case TGraphInterval.FixedGraphInterval_M5:
    case TGraphInterval.FixedGraphInterval_M15:
    case TGraphInterval.FixedGraphInterval_M30:
    case TGraphInterval.FixedGraphInterval_H1:
    case TGraphInterval.FixedGraphInterval_H4:
      return sprintf("%02d %02d %02d:%02d", day, month, time.GetHour(), time.GetMinute());
    case TGraphInterval.FixedGraphInterval_D1:
    case TGraphInterval.FixedGraphInterval_W1:
      return sprintf("%02d %02d %04d", day, month, time.GetYear());
    default:
      return "";
  }
}

/** Two positions against each other can be unlocked. */
export function checkPosition(instrument: {
  readonly positions: ReadonlyMap<unknown, { readonly vol1: number }>;
}): boolean {
  const volumes = [...instrument.positions.values()].map((position) => position.vol1);
  // The sign of vol1 tells the sides apart, and zero counts with the negative ones, so 1 and 0
  // pass. One position alone cannot meet both tests, and an empty map meets neither.
  return volumes.some((volume) => volume > 0) && volumes.some((volume) => volume <= 0);
}
