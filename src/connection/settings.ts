/*
 * Moves the engine's settings between memory and the settings store. One table lists the fields
 * that each login has its own values of, and both loading and saving walk it, so names and types
 * agree in both directions. Loading notes in settingsOwner whose values the engine holds, and
 * saving writes to that login's section, whoever is current by then. At the start the language is
 * set first, then come the logins and server lists, and last the current login's own values.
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
  TGraphInterval,
  TOrdDuration,
} from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, _TVOLUME_NULL_, intIs_NL } from "#/core/nulls";
import { loadCompany } from "#/core/resources";
import {
  getSettingBool,
  getSettingFloat,
  getSettingInt,
  getSettingList,
  getSettingValue,
  setSettingBool,
  setSettingFloat,
  setSettingInt,
  setSettingValue,
} from "#/core/settings";
import { type Locale, setI18nConfig } from "#/core/strings";
import { platform } from "#/platform";
import { ConnAddr } from "./addresses";
import type { Connection } from "./Connection";
import { escapeFolder } from "./escape";
import { getSafeLoginName, loadLogins } from "./logins";
import * as names from "./names";

/**
 * Pairs the reader and the writer of one stored type, so that a row cannot be read as one type and
 * written as another.
 */
interface Kind<T> {
  read(section: string, name: string, otherwise: T): Promise<T>;
  write(section: string, name: string, value: T): Promise<void>;
}
const flag: Kind<boolean> = { read: getSettingBool, write: setSettingBool };
const integer: Kind<number> = { read: getSettingInt, write: setSettingInt };
const decimal: Kind<number> = { read: getSettingFloat, write: setSettingFloat };
const text: Kind<string> = { read: getSettingValue, write: setSettingValue };

interface Setting<T> {
  kind: Kind<T>;
  /** What a login without a stored value gets; left out, it takes over what the login before had. */
  initial?: T;
  /** Survives a logon, since the chart page may have set it already. */
  keptWhileLogged?: boolean;
  /** The stored name, where it is not that of the field. */
  name?: string;
}

/** The fields of the engine that every login has its own values of. */
const SETTINGS = {
  lock: { kind: flag, initial: true },
  use_lock: { kind: flag, initial: true },
  volume_start: { kind: decimal, initial: 100000 },
  volume_step: { kind: decimal, initial: 100000 },
  price_step: { kind: integer, initial: 1 },
  stoploss_distance: { kind: integer, initial: 100 },
  takeprofit_distance: { kind: integer, initial: 100 },
  stoploss_in_pips: { kind: flag, initial: true },
  takeprofit_in_pips: { kind: flag, initial: true },
  duration: { kind: integer, initial: TOrdDuration.odGTC },
  tsd_start: { kind: integer, initial: 100 },
  deviation: { kind: integer, initial: 5 },
  show_deal_res: { kind: flag, initial: true },
  show_order_res: { kind: flag, initial: false },
  show_balance_res: { kind: flag, initial: true },
  view_page: { kind: integer, initial: 0 },
  chart_depths: { kind: integer, initial: 1000, name: "chart_maximum" },
  chart_interval: { kind: integer, initial: TGraphInterval.FixedGraphInterval_M1, keptWhileLogged: true },
  chart_interval_per_cur: { kind: flag, initial: false },
  chart_scheme: { kind: text, initial: "Dark blue", keptWhileLogged: true },
  chart_scheme_index: { kind: integer, initial: 5, keptWhileLogged: true },
  show_gobjects: { kind: flag, initial: true },
  orders_selected_menu_item: { kind: integer },
  orders_sort_by_name: { kind: flag },
  orders_sort_by_order_id: { kind: flag },
  orders_sort_by_volume: { kind: flag },
  orders_sort_by_direction: { kind: flag },
  orders_sort_by_duration: { kind: flag },
  orders_sort_by_activation_time: { kind: flag },
} satisfies { [Field in keyof Connection]?: Setting<Connection[Field]> };

type Field = keyof typeof SETTINGS;
/**
 * Object.entries widens the keys to string, so the cast restores the field names. The value types
 * are given up here; that each kind fits its field is checked by the satisfies clause above.
 */
const ROWS = Object.entries(SETTINGS) as [Field, Setting<unknown>][];
const CHART_CURRENCY = "chart_currency";

const sectionOf = (user: string): string => `${names.REG_SETTINGS_LOGIN}_${user}`;

export const getLoginPreferences = (engine: Connection): string => sectionOf(engine.login.user);

export function getChartPreferences(engine: Connection, name: string): string {
  // Pads to six digits, so 12 becomes "000012"; a longer number is kept whole.
  const currency = String(engine.chart_currency).padStart(6, "0");
  return `${getLoginPreferences(engine)}/${names.REG_SETTINGS_CHART}_${currency}/${name}`;
}

/** The login's folder for what is kept from one logon to the next. */
export function getLoginPath(engine: Connection): string {
  const { user } = engine.login;
  if (user === "") return engine.currentDir;
  // A root folder of "/" is left out, or the path would begin with two slashes: user "12345" gives
  // "/12345".
  return `${engine.currentDir === "/" ? "" : engine.currentDir}/${escapeFolder(user)}`;
}

/**
 * Takes the current login's values, all at once when the last is read: until then, what is in memory is whole
 * and belongs to the login that it is saved for.
 */
export async function loadCommonSettings(engine: Connection): Promise<void> {
  // Both are noted before the first wait, because login and connection may change while the values
  // are being read.
  const { user } = engine.login;
  const logged = engine.isConnected();
  const values = await Promise.all(
    ROWS.map(async ([field, { kind, initial, keptWhileLogged, name }]) => {
      // A field without an initial value, such as the sort orders, falls back to what the engine
      // holds now. So does a chart field marked keptWhileLogged during a logon. This is only the
      // fallback: a stored value still wins.
      const otherwise = initial === undefined || (keptWhileLogged && logged) ? engine[field] : initial;
      // Without a user there is no section to read, so the fallbacks are taken as they are.
      const value = user === "" ? otherwise : await kind.read(sectionOf(user), name ?? field, otherwise);
      return [field, value];
    }),
  );
  // Another login became current during the reading. Its values must not be mixed with these, and
  // settingsOwner stays as it was, so a save still goes to the login whose values are in memory.
  if (engine.login.user !== user) return;

  // Nothing is awaited from here on, so no save can run between the new values and their new
  // owner.
  Object.assign(engine, Object.fromEntries(values));
  engine.settingsOwner = user;
  engine.balOperSum = _TVOLUME_NULL_;
  if (!logged) {
    // The null makes saveCommonSettings skip the instrument, so that a load without connection
    // does not overwrite the stored one.
    engine.chart_currency = _LONG_NULL_ as InstrumentId;
    engine.storage.margin.empty();
  }
}

/**
 * Writes all values in one go, for the app may be frozen right afterwards. They go to the login that they were
 * loaded for: while another one connects, its own are not here yet.
 */
export async function saveCommonSettings(engine: Connection): Promise<void> {
  // An empty owner means that no login's values are in memory, and nothing is written.
  const owner = engine.settingsOwner;
  if (owner === "") return;
  const section = sectionOf(owner);
  // The values are taken from the engine while the list is built, before anything is awaited, so
  // later changes do not get into this save.
  const writes = ROWS.map(([field, { kind, name }]) => kind.write(section, name ?? field, engine[field]));
  // The instrument is not in the table, because it follows the current login and not the owner. If
  // anna's values are in memory while bob connects, anna's stored instrument stays untouched.
  if (owner === engine.login.user && !intIs_NL(engine.chart_currency)) {
    writes.push(setSettingInt(section, CHART_CURRENCY, engine.chart_currency));
  }
  await Promise.all(writes);
}

/**
 * Reads from the section of the current login, not of settingsOwner.
 */
export const loadChartCurrency = async (engine: Connection): Promise<InstrumentId> =>
  (await getSettingInt(
    getLoginPreferences(engine),
    CHART_CURRENCY,
    engine.chart_currency_default,
  )) as InstrumentId;

/** Everything that is read once, when the app starts. */
export async function loadSettings(engine: Connection): Promise<void> {
  // Has to come first: loadDefaults picks the packaged server list by engine.language.
  await initLanguage(engine);
  engine.reconnect = await getSettingInt(names.REG_SETTINGS_CONNECT, "Reconnect", 10);
  engine.auto_sort_addresses = await getSettingBool(names.REG_SETTINGS_CONNECT, "AutoSort", true);
  engine.login.user = await getSafeLoginName();
  await loadLogins(engine, await getSettingList(names.REG_SETTINGS_LOGINS, "logins", ""));

  // The defaults come before the lists in use, which fall back on them.
  engine.srv_real_def = await loadDefaults(engine, names.REG_SETTINGS_REAL_DEF_SERVERS, "def_addr_list_real");
  engine.srv_demo_def = await loadDefaults(engine, names.REG_SETTINGS_DEMO_DEF_SERVERS, "def_addr_list_demo");
  engine.srv_real = await loadAddresses(names.REG_SETTINGS_REAL_SERVERS, engine.srv_real_def);
  engine.srv_demo = await loadAddresses(names.REG_SETTINGS_DEMO_SERVERS, engine.srv_demo_def);
  await loadCommonSettings(engine);
}

async function loadAddresses(section: string, otherwise: readonly ConnAddr[]): Promise<ConnAddr[]> {
  const addresses: ConnAddr[] = [];
  for (const stored of await getSettingList(section, "", "")) {
    if (stored === "") continue;
    const address = new ConnAddr();
    address.parse(stored);
    addresses.push(address);
  }
  // With nothing stored, the result is a new array, so adding or removing entries leaves the
  // default list as it is.
  return addresses.length > 0 ? addresses : otherwise.map(ConnAddr.createCopy);
}

/** The list that the server sent last, else the one that came with the app. */
async function loadDefaults(engine: Connection, section: string, resource: string): Promise<ConnAddr[]> {
  // The empty fallback lets a length of 0 tell that nothing is stored.
  const stored = await loadAddresses(section, []);
  if (stored.length > 0) return stored;
  const packed = await loadCompany(resource, getLocale(engine.language).languageTag).catch(() => {
    platform.warn(`The app package holds no ${resource}`);
    return "";
  });
  // Entries are "host:port" joined by "|"; one that does not split into exactly two parts is
  // dropped. "host:443|junk" gives a single address with port 443, and a port that is no number
  // becomes 0.
  return packed
    .split("|")
    .map((entry) => entry.split(":"))
    .filter((parts) => parts.length === 2)
    .map(([host, port]) => new ConnAddr(host, Number.parseInt(port, 10) || 0, true, true));
}

/**
 * Read in both directions: getLocale looks up the tag of a language, deviceLanguage the language
 * of a tag. English is absent, being the fallback of both.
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

/**
 * In lower case, as deviceLanguage lowers the tag before it compares.
 */
const SIMPLIFIED = ["zh-cn", "zh-hans-cn", "zh-hans-mo", "zh-hans-hk", "zh-hans-sg"];
const TRADITIONAL = ["zh-tw", "zh-hant-tw", "zh-hant-hk", "zh-hant-mo"];

/** What the device speaks. Arabic must be chosen by hand. */
function deviceLanguage(): number {
  const [locale] = platform.device.locales;
  if (!locale) return LANG_ENGLISH;
  const code = locale.languageCode.toLowerCase();
  const tag = locale.languageTag.toLowerCase();
  // The code "zh" does not tell the script, so the whole tag decides; a bare "zh" ends in English.
  if (code === "zh") {
    if (SIMPLIFIED.includes(tag)) return LANG_CHINESE_SIMPLIFIED;
    return TRADITIONAL.includes(tag) ? LANG_CHINESE_TRADITIONAL : LANG_ENGLISH;
  }
  for (const [language, name] of TAGS) if (name === code && language !== LANG_ARABIC) return language;
  return LANG_ENGLISH;
}

async function initLanguage(engine: Connection): Promise<void> {
  // setLanguage stores what it is given, so the device's language counts only until a first value
  // is stored.
  await setLanguage(
    engine,
    await getSettingInt(names.REG_SETTINGS_COMMON, "languageID", deviceLanguage()),
    true,
  );
}

export async function setLanguage(engine: Connection, language: number, startUp: boolean): Promise<void> {
  // Set before the first wait, so the engine already names the new language while the setting is
  // written and the texts are switched.
  engine.language = language;
  await setSettingInt(names.REG_SETTINGS_COMMON, "languageID", language);
  await setI18nConfig(getLocale(language), startUp);
}
