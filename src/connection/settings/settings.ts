import { CHART_DEPTHS, TGraphInterval, TOrdDuration } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, intIs_NL } from "#/core/nulls";
import {
  getSettingBool,
  getSettingFloat,
  getSettingInt,
  getSettingValue,
  setSettingBool,
  setSettingFloat,
  setSettingInt,
  setSettingValue,
} from "#/core/settings";
import type { Engine } from "../Engine";
import { loadAddresses } from "../line/addresses";
import { loadLogins } from "../logon/logins";
import { escapeFolder } from "./escape";
import { initLanguage } from "./language";
import { REG_SETTINGS_CHART, REG_SETTINGS_CONNECT, REG_SETTINGS_LOGIN } from "./names";

/**
 * What every login has its own values of, with those that a new one begins with. Screens set these fields and have
 * them stored by `saveCommonSettings`.
 */
export class LoginSettings {
  lock = true;
  /** The lock switch is offered. */
  use_lock = true;
  volume_start = 100000;
  volume_step = 100000;
  /** In points, as all distances and deviations here. */
  price_step = 1;
  stoploss_distance = 100;
  takeprofit_distance = 100;
  stoploss_in_pips = true;
  takeprofit_in_pips = true;
  duration = TOrdDuration.odGTC;
  tsd_start = 100;
  deviation = 5;
  show_deal_res = true;
  show_order_res = false;
  show_balance_res = true;
  view_page = 0;

  /** Bars that a load asks for, and the most that the model keeps. */
  chart_depths = 1000;
  chart_interval = TGraphInterval.FixedGraphInterval_M1;
  chart_interval_per_cur = false;
  chart_scheme = "Dark blue";
  chart_scheme_index = 5;
  show_gobjects = true;

  orders_selected_menu_item = 12;
  orders_sort_by_name = true;
  orders_sort_by_order_id = true;
  orders_sort_by_volume = true;
  orders_sort_by_direction = true;
  orders_sort_by_duration = true;
  orders_sort_by_activation_time = true;
}

type Field = keyof LoginSettings;
const INITIAL = new LoginSettings();
const FIELDS = Object.keys(INITIAL) as Field[];

/** All other numbers are whole. */
const DECIMALS: ReadonlySet<Field> = new Set<Field>(["volume_start", "volume_step"]);

const CHART_CURRENCY = "chart_currency";
const nameOf = (field: Field): string => (field === "chart_depths" ? "chart_maximum" : field);

function read(section: string, field: Field, otherwise: LoginSettings[Field]): Promise<LoginSettings[Field]> {
  const name = nameOf(field);
  if (typeof otherwise === "boolean") return getSettingBool(section, name, otherwise);
  if (typeof otherwise === "string") return getSettingValue(section, name, otherwise);
  return (DECIMALS.has(field) ? getSettingFloat : getSettingInt)(section, name, otherwise);
}

function write(section: string, field: Field, value: LoginSettings[Field]): Promise<void> {
  const name = nameOf(field);
  if (typeof value === "boolean") return setSettingBool(section, name, value);
  if (typeof value === "string") return setSettingValue(section, name, value);
  return (DECIMALS.has(field) ? setSettingFloat : setSettingInt)(section, name, value);
}

const sectionOf = (user: string): string => `${REG_SETTINGS_LOGIN}_${user}`;

export const getLoginPreferences = (engine: Engine): string => sectionOf(engine.login.user);

export function getChartPreferences(engine: Engine, name: string): string {
  const currency = String(engine.chart_currency).padStart(6, "0");
  return `${getLoginPreferences(engine)}/${REG_SETTINGS_CHART}_${currency}/${name}`;
}

/** The login's folder for what is kept from one logon to the next. */
export function getLoginPath(engine: Engine): string {
  const { user } = engine.login;
  if (user === "") return engine.currentDir;
  return `${engine.currentDir === "/" ? "" : engine.currentDir}/${escapeFolder(user)}`;
}

/** What a login without a stored value gets. */
function valueWithout(engine: Engine, field: Field): LoginSettings[Field] {
  // The chart page may have set its timeframe before the logon was complete.
  const isKept = field.startsWith("orders_") || (field === "chart_interval" && engine.isConnected());
  return isKept ? engine[field] : INITIAL[field];
}

/**
 * Takes the current login's values, all at once when the last is read: until then, what is in memory is whole
 * and belongs to the login that it is saved for.
 */
export async function loadCommonSettings(engine: Engine): Promise<void> {
  const { user } = engine.login;
  const logged = engine.isConnected();
  const values = await Promise.all(
    FIELDS.map(async (field) => {
      const otherwise = valueWithout(engine, field);
      return [field, user === "" ? otherwise : await read(sectionOf(user), field, otherwise)];
    }),
  );
  if (engine.login.user !== user) return;

  Object.assign(engine, Object.fromEntries(values));
  // The chart drops objects that are older than its depth: a damaged one would cost them all.
  const { chart_depths: depth } = engine;
  const isChosen = depth >= Math.min(...CHART_DEPTHS) && depth <= Math.max(...CHART_DEPTHS);
  if (!isChosen) engine.chart_depths = INITIAL.chart_depths;
  engine.settingsOwner = user;
  if (!logged) {
    engine.chart_currency = _LONG_NULL_ as InstrumentId;
    engine.storage.margin.empty();
  }
}

/**
 * Writes all values in one go, for the app may be frozen right afterwards. They go to the login that they were
 * loaded for: while another one connects, its own are not here yet.
 */
export async function saveCommonSettings(engine: Engine): Promise<void> {
  const owner = engine.settingsOwner;
  if (owner === "") return;
  const section = sectionOf(owner);
  const writes = FIELDS.map((field) => write(section, field, engine[field]));
  if (owner === engine.login.user && !intIs_NL(engine.chart_currency)) {
    writes.push(setSettingInt(section, CHART_CURRENCY, engine.chart_currency));
  }
  await Promise.all(writes);
}

export const loadChartCurrency = async (engine: Engine): Promise<InstrumentId> =>
  (await getSettingInt(
    getLoginPreferences(engine),
    CHART_CURRENCY,
    engine.chart_currency_default,
  )) as InstrumentId;

/** Everything that is read once, when the app starts. */
export async function loadSettings(engine: Engine): Promise<void> {
  await initLanguage(engine);
  engine.reconnect = await getSettingInt(REG_SETTINGS_CONNECT, "Reconnect", 10);
  engine.auto_sort_addresses = await getSettingBool(REG_SETTINGS_CONNECT, "AutoSort", true);
  await loadLogins(engine);
  await loadAddresses(engine);
  await loadCommonSettings(engine);
}
