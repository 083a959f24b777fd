import { INTEGER_MAX } from "#/core/nulls";
import { trimAll } from "#/core/numbers";
import { plainText } from "#/core/typedText";
import { platform } from "#/platform";

const deviceLanguage = (): string | undefined => platform.device.locales[0]?.languageTag;
const writesComma = (language: string | undefined): boolean => (1.5).toLocaleString(language).includes(",");

/**
 * Typed text with the digits and the point that numbers are read by. Where people write "1,5", their number keys may
 * have no point, and a comma left out would make fifteen of it.
 */
export function fromKeys(text: string, language = deviceLanguage()): string {
  const plain = plainText(text);
  return writesComma(language) ? plain.replaceAll(",", ".") : plain;
}

/**
 * The number that the whole typed text is, or the empty text where it could be none or more than one: nothing is
 * left out to make it fit but zeros, and a price's surplus decimals. Without `decimals` it has to be a whole number.
 */
export function typedNumber(
  typed: string,
  decimals?: number,
  language = deviceLanguage(),
  isPrice = false,
): string {
  const text = trimAll(plainText(typed));
  const last = /[.,](?=\d*$)/.exec(text)?.[0] ?? "";
  const isDecimal = last === "." || (last === "," && writesComma(language));
  const places = decimals ?? 0;
  // "10.000" is ten or ten thousand. The field tells which, unless it speaks against the device's way of writing.
  if (/^[1-9]\d{0,2}[.,]\d{3}$/.test(text) && isDecimal !== places >= 3) return "";

  const parts = isDecimal ? text.split(last) : [];
  const [whole, fraction = ""] = parts.length === 2 ? parts : [text];
  // Some part the thousands above the first by two digits.
  const isWhole = /^(\d{0,15}|[1-9]\d{0,2}([.,])(\d{2,3}\2){0,4}\d{3})$/.test(whole);
  if (!isWhole || whole + fraction === "") return "";
  // "37.78" may be 37 thousand that lack a digit: cut to 37, a stop loss would protect nothing.
  const isCut = isPrice && (whole.length > 3 || places >= 3);
  if (!isCut && Number(fraction.slice(places)) !== 0) return "";
  const digits = whole.replace(/[.,]/g, "").replace(/^0+(?=\d)/, "") || "0";
  if (decimals === undefined && Number(digits) > INTEGER_MAX) return "";
  const kept = fraction.slice(0, places);
  return kept === "" ? digits : `${digits}.${kept}`;
}
