/** Without any white space; digit groups are parted by no-break spaces, so typed numbers are read after this. */
export const trimAll = (text: string): string => text.replace(/\s+/g, "");

/** The number that the text begins with, whatever follows it; NaN when it begins with none. */
export function readDecimal(text: string): number {
  const match = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?/i.exec(text);
  return match ? Number(match[0]) : Number.NaN;
}

export function readInteger(text: string): number {
  const match = /^[+-]?\d+/.exec(text);
  return match ? Number(match[0]) : Number.NaN;
}

export function getDecimalsCountStr(text: string): number {
  const point = text.indexOf(".");
  return point < 0 ? 0 : text.length - point - 1;
}

export const getDecimalsCount = (value: number): number => getDecimalsCountStr(String(value));

/** The fewest decimals, up to 20, with which the number's text reads back as the same number. */
export function decimalsNeeded(value: number, atLeast = 0): number {
  let decimals = atLeast;
  while (decimals < 20 && Number(value.toFixed(decimals)) !== value) decimals++;
  return decimals;
}

/** The nearest whole number of 1/factor, a half going up, also when it is stored just below the half. */
export const roundD = (value: number, factor: number): number =>
  Math.round((value + Number.EPSILON) * factor) / factor;
export const round = (value: number, decimals: number): number => roundD(value, pow10i(decimals));
export const roundVolume = (value: number): number => roundD(value, 100);

const power = (base: number, times: number): number => {
  let result = 1;
  for (let i = 0; i < times; i++) result *= base;
  return result;
};
export const pow10i = (times: number): number => power(10, times);
/** Keeps the error of repeated multiplication: two steps give 0.010000000000000002. */
export const pow01i = (times: number): number => power(0.1, times);
