import { DIG_PRICE, DIG_VOLUME } from "./enums";
import { intIs_NL, rateIs_NL, volumeIs_NL } from "./nulls";
import { getDecimalsCount, readDecimal, round, trimAll } from "./numbers";
import { CTTime } from "./time";

export const cDecimal = ".";
/** Stands between groups of three digits. */
export const cDigit = "\u00a0";

const CONVERSION = /%(?:(\d+)\$)?(?:0(\d+))?(?:\.(\d+))?([sdf%])/g;

/**
 * Fills "%s", "%d", "%04d", "%.2f", "%2$s" and "%%". What is no conversion stays as it is, and a value
 * that the caller did not give leaves nothing, so that no text of a table can break a screen.
 */
export function sprintf(format: string, ...values: (string | number)[]): string {
  let next = 0;
  return format.replace(CONVERSION, (_, position, width = 0, decimals = 6, kind) => {
    if (kind === "%") return "%";
    const value = values[position ? position - 1 : next++] ?? "";
    if (kind === "s" || value === "") return String(value);
    const text = kind === "d" ? String(Math.trunc(Number(value))) : Number(value).toFixed(decimals);
    const sign = text.startsWith("-") ? "-" : "";
    return sign + text.slice(sign.length).padStart(width - sign.length, "0");
  });
}

/** Groups the integer part of a number text. */
export function rendering_number_fld(text: string): string {
  const point = Math.max(text.lastIndexOf("."), text.lastIndexOf(","));
  const end = point < 0 ? text.length : point;
  const start = text.startsWith("-") ? 1 : 0;
  const digits = text.slice(start, end).replaceAll(cDigit, "");
  return text.slice(0, start) + digits.replace(/(?!^)(?=(?:.{3})+$)/g, cDigit) + text.slice(end);
}

function fixed(value: number, decimals: number, grouped: boolean): string {
  // A division without sense must not reach the screen as "NaN" or "-Infinity".
  if (!Number.isFinite(value)) return "";
  const text = value.toFixed(decimals);
  return grouped ? rendering_number_fld(text) : text;
}

export const fromVolume = (value: number, grouped = true): string =>
  volumeIs_NL(value) ? "" : fixed(value, DIG_VOLUME, grouped);

export const fromVolumeInt = (value: number, grouped = true): string =>
  volumeIs_NL(value) ? "" : fixed(value, 0, grouped);

export function fromRate(price: number | undefined, decimals: number, grouped = true): string {
  if (price === undefined || rateIs_NL(price)) return "";
  // An instrument that is not there has no decimals either.
  return fixed(price, decimals >= 0 && decimals <= 20 ? decimals : DIG_PRICE, grouped);
}

export const fromRateNoBlanks = (price: number | undefined, decimals: number): string =>
  fromRate(price, decimals, false);

export const fromInteger = (value: number): string =>
  intIs_NL(value) || !Number.isFinite(value) ? "" : String(Math.trunc(value));
export const fromNumber = fromInteger;

/** The number of a deal or an order. */
export function fromNumber1(value: number): string {
  const digits = fromInteger(value);
  return digits && `#${digits}`;
}

export const toSwapPrice = (value: number): string => value.toFixed(6).replace(/\.?0+$/, "");

const readAmount = (text: string): number => readDecimal(trimAll(text).replaceAll(",", "."));
export const normalizeFormat = (text: string): string => readAmount(text).toFixed(2);

/** An amount as the forms keep it: rounded to three decimals as it is written, then to two as it is stored. */
export function currencyFormat(value: number | string): string {
  const amount = typeof value === "number" ? value : value === "" ? 0 : readAmount(value);
  return normalizeFormat(amount.toLocaleString("en", { maximumFractionDigits: 3, useGrouping: false }));
}

export const volumePrefix = (value: number): string => (volumeIs_NL(value) ? "" : integerPrefix(value));
export const integerPrefix = (value: number): string => (value > 0 ? "+" : value < 0 ? "-" : "");

const isDigit = (char: string): boolean => char >= "0" && char <= "9";

/** Where the last `count` digits of the text begin; a point among them counts as none. */
function startOfLastDigits(text: string, count: number): number {
  let digits = 0;
  for (let i = text.length - 1; i >= 0; i--) {
    if (isDigit(text[i]) && (++digits === count || i === 0)) return i;
  }
  return -1;
}

/** A price as head, big figure and small tail; the counts are those of the tail's and the figure's digits. */
export function toPrice(
  price: number | undefined,
  decimals: number,
  smallDigits: number,
  bigDigits: number,
): [head: string, big: string, small: string] {
  const text = fromRate(price, decimals, false);
  if (smallDigits <= 0 && bigDigits <= 0) return [text, "", ""];
  const smallStart = smallDigits > 0 ? startOfLastDigits(text, smallDigits) : text.length;
  if (smallStart < 0) return ["", text, ""];
  const middle = text.slice(0, smallStart);
  const bigStart = bigDigits > 0 ? Math.max(startOfLastDigits(middle, bigDigits), 0) : 0;
  return [middle.slice(0, bigStart), middle.slice(bigStart), text.slice(smallStart)];
}

export function toPrice2(
  price: number | undefined,
  decimals: number,
  smallDigits: number,
): [head: string, small: string] {
  const text = fromRate(price, decimals, false);
  const start = smallDigits > 0 ? startOfLastDigits(text, smallDigits) : -1;
  return start < 0 ? [text, ""] : [text.slice(0, start), text.slice(start)];
}

/** The digits of a distance, with zeros in front until the head holds one too. */
export const toPointsH = (points: number, smallDigits: number): string =>
  fromNumber(points).padStart(Math.max(smallDigits, 0) + 1, "0");

export function toPointsH2(points: number, smallDigits: number): [head: string, small: string] {
  const text = toPointsH(Math.abs(points), smallDigits);
  const start = text.length - Math.max(smallDigits, 0);
  return [(points < 0 ? "-" : "") + text.slice(0, start), text.slice(start)];
}

export const toRate = (text: string): number => readDecimal(trimAll(text));

export const normalizeLaverage = (leverage: number): number =>
  getDecimalsCount(leverage) > 0 ? round(leverage, 2) : leverage;

const two = (value: number): string => String(value).padStart(2, "0");

export const toDate = (time: CTTime): string =>
  time.valid() ? `${time.GetYear()}-${two(time.GetMonth())}-${two(time.GetMDay())}` : "";

export const toTime = (time: CTTime, short = false): string => {
  if (!time.valid()) return "";
  const minutes = `${two(time.GetHour())}:${two(time.GetMinute())}`;
  return short ? minutes : `${minutes}:${two(time.GetSecond())}`;
};

export const toDateTime = (time: CTTime): string =>
  time.valid() ? `${toDate(time)} ${toTime(time, true)}` : "";
export const toDateTimeS = (time: CTTime): string => (time.valid() ? `${toDate(time)} ${toTime(time)}` : "");

export const now = (): number => CTTime.Now();
export const now_ms = (): number => CTTime.NowMS();
