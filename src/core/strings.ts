import { en } from "#/i18n/en";
import { platform } from "#/platform";

export interface Locale {
  /** Names the table: "en", "ru", "zh-rTW". */
  readonly languageTag: string;
  readonly isRTL: boolean;
}

type Table = Readonly<Record<string, string>>;

/** Texts that the app asks for and that belong to no table. */
const untabled: Table = {
  IDS_ACCOUNT_HISTORY_REQUEST: "Account history request",
  IDS_BROKER_PRICE_ORDERS_CANCELLED: "The orders were canceled because the price has changed.",
  IDS_CLOSE_SUM_POSITION_REQUEST_FORMAT: "Close all %1$s positions",
  IDS_DELETE_ORDER_REQUEST: "Order deletion request",
  IDS_EMPTY: "Empty",
  IDS_EXECUTE_ORDER_SUCCESS: "Order #%1$s executed.",
  IDS_FEMALE: "Female",
  IDS_IBCODE_DEMO: "IB code",
  IDS_IBCODE_REAL: "IB code",
  IDS_MALE: "Male",
  IDS_MARKET: "Market",
  IDS_MARRIED: "Married",
  IDS_NEW_ACCOUNT_EXISTS: "Existing account",
  IDS_NO_ACTIVE_ADDRESS: "There is no active server address. Switch one on in the server settings.",
  IDS_SINGLE: "Single",
  IDS_WAIT: "Waiting",
};

let locale: Locale = { languageTag: "en", isRTL: false };
let table: Table = en;

/** The text of the key in the current language, else in English; never the key itself. */
export const loadString = (key: string): string => table[key] ?? en[key] ?? untabled[key] ?? "";

/** Makes the language current. The app starts anew with it, unless it is just starting. */
export async function setI18nConfig(next: Locale, noRestart = false): Promise<void> {
  table = await loadTable(next.languageTag);
  locale = next;
  platform.setRightToLeft(next.isRTL);
  if (!noRestart) platform.restart();
}

/** In right-to-left languages a sign follows its number. */
export const isRTL = (): boolean => locale.isRTL;

async function loadTable(tag: string): Promise<Table> {
  if (tag === "en") return en;
  try {
    const [translation] = Object.values<Table>(await import(`../i18n/${tag}.ts`));
    return translation;
  } catch {
    platform.warn(`No texts for the language ${tag}`);
    return en;
  }
}

/** Sorts texts as the language does, whatever their case and accents. */
export function textCollator(): Intl.Collator {
  const tag = { "zh-rTW": "zh-Hant-TW", "zh-rCN": "zh-Hans-CN" }[locale.languageTag] ?? locale.languageTag;
  return new Intl.Collator(tag, { sensitivity: "base", ignorePunctuation: false });
}
