import { en } from "#/i18n/en";
import { type Table, tables } from "#/i18n/tables";
import { untabled } from "#/i18n/untabled";
import { platform } from "#/platform";

export interface Locale {
  /** Names the table: "en", "ru", "zh-rTW". */
  readonly languageTag: string;
  readonly isRTL: boolean;
}

let locale: Locale = { languageTag: "en", isRTL: false };
let table: Table = en;

/** The text of the key in the current language, else in English; never the key itself. */
export const loadString = (key: string): string =>
  table[key] ?? untabled[locale.languageTag]?.[key] ?? en[key] ?? untabled.en[key] ?? "";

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
  try {
    return (await tables[tag]?.()) ?? en;
  } catch {
    platform.warn(`The texts of the language ${tag} could not be loaded`);
    return en;
  }
}

/** The language in use under the name that browsers know. */
export const webLanguageTag = (): string =>
  ({ "zh-rTW": "zh-Hant-TW", "zh-rCN": "zh-Hans-CN" })[locale.languageTag] ?? locale.languageTag;

/** Sorts texts as the language does, whatever their case and accents. */
export const textCollator = (): Intl.Collator =>
  new Intl.Collator(webLanguageTag(), { sensitivity: "base", ignorePunctuation: false });
