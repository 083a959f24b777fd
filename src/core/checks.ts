import { messageBox } from "./dialogs";
import { sprintf } from "./format";
import { _LONG_NULL_, DISTAMCE_MAX, INTEGER_MAX, RATE_MAX, VOLUME_MAX } from "./nulls";
import { readDecimal, readInteger, trimAll } from "./numbers";
import { loadString } from "./strings";

// Checks when a form is committed: true, or one message and false.

function refuse(message: string, label: string, limit = ""): false {
  messageBox(sprintf(loadString(message), label, limit));
  return false;
}

/** A check of typed numbers. What follows the leading number is not looked at. */
const numberCheck =
  (read: (text: string) => number, inRange: (value: number) => boolean) =>
  (text: string, label: string): boolean => {
    if (text === "") return refuse("IDS_FIELD_IS_EMPTY", label);
    return inRange(read(trimAll(text))) || refuse("IDS_FIELD_HAS_BAD_FORMAT", label);
  };

/** The null marker stands for any. */
export const isDeviation = (pips: number): boolean =>
  (pips >= 0 && pips <= INTEGER_MAX) || pips === _LONG_NULL_;

// These take the label as it is shown.
export const DDV_IsIntValid = numberCheck(readInteger, (value) => value > -2147483648 && value < INTEGER_MAX);
export const isPipsValid = numberCheck(readInteger, isDeviation);
export const DDV_IsLongValid = numberCheck(readInteger, (value) => value > 0 && value < INTEGER_MAX);
export const DDV_IsLongValidMax = numberCheck(readInteger, (value) => value > 0 && value <= DISTAMCE_MAX);
export const DDV_IsRateValid = numberCheck(readDecimal, (value) => value > 0 && value <= RATE_MAX);
export const DDV_IsVolumeValid = numberCheck(readDecimal, (value) => value > 0 && value <= VOLUME_MAX);
export const DDV_IsRateNotEmpty = (text: string, label: string): boolean =>
  text !== "" || refuse("IDS_FIELD_IS_EMPTY", label);
export function isFieldFilled(text: string, label: string): boolean {
  if (text === "") messageBox(`${label} / ${loadString("IDS_FIELD_IS_EMPTY_")}`);
  return text !== "";
}

// These take the key of the label.
const isVolumeBelowMax = numberCheck(readDecimal, (value) => value > 0 && value < VOLUME_MAX);
export const isVolumeFieldValid = (text: string, key: string): boolean =>
  isVolumeBelowMax(text, loadString(key));
export const isStringEditValid = (text: string, key: string): boolean =>
  DDV_IsRateNotEmpty(text, loadString(key));
export const isStringEditLimited = (text: string, key: string, limit: number): boolean =>
  text.length <= limit || refuse("IDS_FIELD_MUST_BE_LESS", loadString(key), String(limit));

export const isTextValid = (text: string, key: string): boolean =>
  checkTextField(text) || refuse("IDS_FIELD_HAS_BAD_FORMAT", loadString(key));

const ATOM = String.raw`[^()[\]\\.,;:<>@"\s]+`;
const LOCAL_PART = String.raw`(?:${ATOM}(?:\.${ATOM})*|".+")`;
const DOMAIN = String.raw`(?:\[\d{1,3}(?:\.\d{1,3}){3}\]|(?:[A-Za-z\d-]+\.)+[A-Za-z]{2,})`;
const EMAIL = new RegExp(`^${LOCAL_PART}@${DOMAIN}$`);

export const isEmailEditValid = (text: string, key: string): boolean =>
  EMAIL.test(text) || refuse("IDS_FIELD_HAS_BAD_FORMAT", loadString(key));

/** While the user types: may the new text replace the old one? */
export const checkTextField = (text: string): boolean => /^[\w\s@'"\-$%/#,+*.&=:;]*$/.test(text);

// Steps of the buttons beside a field; a field without a number counts as 0.

export const changeFloat = (text: string, step: number): number =>
  Math.min(Math.max((readDecimal(trimAll(text)) || 0) + step, 0), VOLUME_MAX);
export const changeInt = (text: string, step: number): number =>
  Math.min(Math.max((readInteger(trimAll(text)) || 0) + step, 0), INTEGER_MAX);
