import { fromKeys } from "#/app/kit/inputs/typedNumber";
import { DDV_IsIntValid, DDV_IsRateNotEmpty, DDV_IsRateValid } from "#/core/checks";
import { messageBox } from "#/core/dialogs";
import { sprintf } from "#/core/format";
import { rateIs_NL } from "#/core/nulls";
import { readInteger, trimAll } from "#/core/numbers";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import type { TypedRow } from "./rows";

type Kind = TypedRow["kind"];

const isIOS = () => platform.device.os === "ios";

/** Typed text with our digits and our point. */
export function numberText(typed: string): string {
  const text = fromKeys(typed);
  return isIOS() ? text.replaceAll(",", ".") : text;
}

/** The number keys of iOS have no minus. */
export function keysFor(kind: Kind): "numeric" | "decimal" | "text" {
  if (kind === "digits") return "numeric";
  if (isIOS()) return "text";
  return kind === "integer" ? "numeric" : "decimal";
}

function digitsOnly(text: string): string {
  const digits = text.replace(/\D/g, "");
  if (digits !== text) messageBox("please enter numbers only");
  return digits;
}

function asInteger(text: string): string | undefined {
  if (text === "-0") return "-";
  const value = readInteger(text.trimStart());
  return Number.isSafeInteger(value) ? String(value) : undefined;
}

function asDecimal(text: string): string | undefined {
  const plain = trimAll(text)
    .replace(/^-0(?=[^.])/, "-")
    .replace(/^00$/, "0");
  return /^[-+.\d]?(0|[1-9]\d*)(\.\d{0,100})?$/.test(plain) ? plain : undefined;
}

/** What a row of that kind shows after a change; nothing when it keeps its text. */
export function filterTyped(kind: Kind, typed: string): string | undefined {
  const text = numberText(typed);
  if (kind === "digits") return digitsOnly(text);
  if (!isIOS() || text === "" || text === "-") return text;
  return kind === "integer" ? asInteger(text) : asDecimal(text);
}

export const cutDecimals = (text: string, decimals = Number.POSITIVE_INFINITY): string =>
  text.replace(/\.\d+(?=\s*$)/, (fraction) => fraction.slice(0, decimals + 1));

/** The number that the whole text is, blanks aside; else NaN. */
export function wholeNumber(text: string): number {
  const plain = trimAll(text);
  const value = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(plain) ? Number(plain) : Number.NaN;
  // What is so large stands for no number elsewhere.
  return rateIs_NL(Math.abs(value)) ? Number.NaN : value;
}

/** The number of a row's text; or one message that names the row, and nothing. */
export function checkedNumber(kind: Kind, text: string, name: string): number | undefined {
  if (!DDV_IsRateNotEmpty(text, name)) return undefined;
  const value = wholeNumber(text);
  const isWhole = kind === "digits" || kind === "integer";
  if (isWhole ? !Number.isSafeInteger(value) : Number.isNaN(value)) {
    messageBox(sprintf(loadString("IDS_FIELD_HAS_BAD_FORMAT"), name));
    return undefined;
  }
  if (kind === "price") return value;
  return (isWhole ? DDV_IsIntValid : DDV_IsRateValid)(String(value), name) ? value : undefined;
}
