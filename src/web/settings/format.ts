import { equalsIgnoringCase, isWebAddress } from "#/web/utilities";

/** A built-in table, a remote file or the saved copy. Keys may stand in any case, and values be of any type. */
export type WebSettings = Readonly<Record<string, unknown>>;

/** Each has a twin that ends in "_lang": a list of the page's addresses by language. */
const PAGE_KEYS = ["Home_URL", "OpenRealAcc_URL", "DepositReal_URL", "WithdrawReal_URL"] as const;
export type PageKey = (typeof PAGE_KEYS)[number];

/** The key of the address of a remote file, counted from 1. */
export const fileKey = (number: number): string => `Settings_File_URL${number > 1 ? number : ""}`;

const isObject = (value: unknown): value is WebSettings =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The value of the first key of that name, whatever its case. */
export function getObjectValue(object: unknown, name: string): unknown {
  if (!isObject(object)) return undefined;
  return Object.entries(object).find(([key]) => key.toLowerCase() === name.toLowerCase())?.[1];
}

export const hasOwn = (object: unknown, name: string): boolean => getObjectValue(object, name) !== undefined;

export function numberOf(settings: WebSettings | undefined, name: string): number | undefined {
  const value = getObjectValue(settings, name);
  return typeof value === "number" ? value : undefined;
}

function listOf(settings: WebSettings | undefined, name: string): unknown[] {
  const value = getObjectValue(settings, name);
  return Array.isArray(value) ? value : [];
}

export const textsOf = (settings: WebSettings | undefined, name: string): string[] =>
  listOf(settings, name).filter((entry) => typeof entry === "string");

/** The page in that language, else its default; "" when there is neither. */
export function pageOf(settings: WebSettings | undefined, key: PageKey, tag: string): string {
  const inLanguage = listOf(settings, `${key}_lang`)
    .filter((entry) => {
      const language = getObjectValue(entry, "Lang");
      return typeof language === "string" && equalsIgnoringCase(language, tag);
    })
    .map((entry) => getObjectValue(entry, "URL"));
  return [...inLanguage, getObjectValue(settings, key)].find(isWebAddress) ?? "";
}

/** Undefined for all that is no JSON object. */
export function parseSettings(text: string): WebSettings | undefined {
  try {
    const value: unknown = JSON.parse(text);
    return isObject(value) ? value : undefined;
  } catch {
    return undefined;
  }
}

/** Whether a remote file holds all that the app needs. */
export function isComplete(file: WebSettings): boolean {
  const homePages = getObjectValue(file, "Home_URL_lang") ?? [];
  return (
    Number.isInteger(getObjectValue(file, "Ver")) &&
    [fileKey(1), ...PAGE_KEYS].every((key) => isWebAddress(getObjectValue(file, key))) &&
    Array.isArray(getObjectValue(file, "Internal_Domains")) &&
    Array.isArray(homePages) &&
    homePages.every((entry) => hasOwn(entry, "Lang") && hasOwn(entry, "URL"))
  );
}
