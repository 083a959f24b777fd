import * as ids from "#/core/enums";
import { stringcmp } from "#/core/nulls";
import { loadString } from "#/core/strings";

export interface Language {
  readonly key: number;
  readonly label: string;
  /** Name of the flag that stands for it. */
  readonly flag: string;
}

const table = [
  [ids.LANG_ENGLISH, "IDS_LANGUAGE_ENGLISH", "gb"],
  [ids.LANG_ARABIC, "IDS_LANGUAGE_ARABIC", "ae"],
  [ids.LANG_FARSI, "IDS_LANGUAGE_FARSI", "ir"],
  [ids.LANG_JAPANESE, "IDS_LANGUAGE_JAPANESE", "jp"],
  [ids.LANG_RUSSIAN, "IDS_LANGUAGE_RUSSIAN", "ru"],
  [ids.LANG_SPANISH, "IDS_LANGUAGE_SPANISH", "es"],
  [ids.LANG_CHINESE_SIMPLIFIED, "IDS_LANGUAGE_CHINESE", "cn"],
  [ids.LANG_CHINESE_TRADITIONAL, "IDS_LANGUAGE_CHINESE_TRADITIONAL", "tw"],
  [ids.LANG_PORTUGUESE, "IDS_LANGUAGE_PORTUGUESE", "br"],
  [ids.LANG_TURKISH, "IDS_LANGUAGE_TURKISH", "tr"],
  [ids.LANG_VIETNAMESE, "IDS_LANGUAGE_VIETNAMESE", "vn"],
  [ids.LANG_FRENCH, "IDS_LANGUAGE_FRENCH", "fr"],
] as const;

/** The languages that have a table of texts, by name. */
export const composeLanguages = (): Language[] =>
  table
    .map(([key, name, flag]) => ({ key, label: loadString(name), flag }))
    .sort((a, b) => stringcmp(a.label, b.label));

/** The language's own name, without the English one that the tables add in brackets. */
export const shortLanguageName = (language: number): string => {
  const [, name] = table.find(([key]) => key === language) ?? table[0];
  return loadString(name).split(" (")[0];
};
