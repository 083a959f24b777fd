/*
 * Decides which language the app speaks and has its texts loaded. A stored choice wins; otherwise
 * the device's first locale is mapped to a known language, with English for the rest. initLanguage
 * and setLanguage also record the result in the engine and the settings, while speakUserLanguage
 * only switches the texts.
 */
import {
  LANG_ARABIC,
  LANG_CHINESE_SIMPLIFIED,
  LANG_CHINESE_TRADITIONAL,
  LANG_ENGLISH,
  LANG_FARSI,
  LANG_FRENCH,
  LANG_JAPANESE,
  LANG_PORTUGUESE,
  LANG_RUSSIAN,
  LANG_SPANISH,
  LANG_TURKISH,
  LANG_VIETNAMESE,
} from "#/core/enums";
import { getSettingInt, setSettingInt } from "#/core/settings";
import { type Locale, setI18nConfig } from "#/core/strings";
import { platform } from "#/platform";
import type { Engine } from "../Engine";
import { REG_SETTINGS_COMMON } from "./names";

/**
 * A language added here is also offered by deviceLanguage, if its tag is a plain language code.
 */
const TAGS = new Map([
  [LANG_RUSSIAN, "ru"],
  [LANG_SPANISH, "es"],
  [LANG_JAPANESE, "ja"],
  [LANG_VIETNAMESE, "vi"],
  [LANG_TURKISH, "tr"],
  [LANG_PORTUGUESE, "pt"],
  [LANG_FRENCH, "fr"],
  [LANG_CHINESE_TRADITIONAL, "zh-rTW"],
  [LANG_CHINESE_SIMPLIFIED, "zh-rCN"],
  [LANG_ARABIC, "ar"],
  [LANG_FARSI, "fa"],
]);

export const getLocale = (language: number): Locale => ({
  languageTag: TAGS.get(language) ?? "en",
  isRTL: language === LANG_ARABIC || language === LANG_FARSI,
});

const SIMPLIFIED = ["zh-cn", "zh-hans-cn", "zh-hans-mo", "zh-hans-hk", "zh-hans-sg"];
const TRADITIONAL = ["zh-tw", "zh-hant-tw", "zh-hant-hk", "zh-hant-mo"];

/** What the device speaks. Arabic must be chosen by hand. */
function deviceLanguage(): number {
  // Only the first locale counts; later ones are not tried when it is unknown.
  const [locale] = platform.device.locales;
  if (!locale) return LANG_ENGLISH;
  const code = locale.languageCode.toLowerCase();
  const tag = locale.languageTag.toLowerCase();
  if (code === "zh") {
    if (SIMPLIFIED.includes(tag)) return LANG_CHINESE_SIMPLIFIED;
    return TRADITIONAL.includes(tag) ? LANG_CHINESE_TRADITIONAL : LANG_ENGLISH;
  }
  // Compares the bare code, so "pt-BR" matches through "pt". The two Chinese tags cannot match
  // here and are settled above.
  for (const [language, name] of TAGS) if (name === code && language !== LANG_ARABIC) return language;
  return LANG_ENGLISH;
}

/** What the user has chosen, else what the device speaks. */
const userLanguage = (): Promise<number> =>
  getSettingInt(REG_SETTINGS_COMMON, "languageID", deviceLanguage());

/**
 * Stores the language even when it came from the device, so a later change of the device's
 * language has no effect.
 */
export async function initLanguage(engine: Engine): Promise<void> {
  await setLanguage(engine, await userLanguage(), true);
}

/** For an app that has something to say before it may store anything. */
export async function speakUserLanguage(): Promise<void> {
  await setI18nConfig(getLocale(await userLanguage()), true);
}

export async function setLanguage(engine: Engine, language: number, startUp: boolean): Promise<void> {
  engine.language = language;
  await setSettingInt(REG_SETTINGS_COMMON, "languageID", language);
  await setI18nConfig(getLocale(language), startUp);
}
