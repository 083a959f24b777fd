import {
  ACCOUNH_HISTORY_TYPES,
  CATINSTR_DICT,
  CATINSTR_LINKS,
  CURRENCY_DICT,
  eMarked4Subscribe,
  eUnSubscribed,
  ORDERS_HISTORY_TYPES,
  TT_RESULTS,
  VALUTA_DICT,
} from "#/core/enums";
import type { TVersion } from "#/core/version";
import { platform } from "#/platform";
import { TTResults } from "#/protocol/model/resultCodes";
import type { Engine } from "../Engine";
import { Load } from "../line/state";
import { getLoginPath } from "../settings/settings";

/**
 * The dictionaries of a login, kept from one logon to the next: the server sends only what is newer.
 * A save takes its text at once, so a disconnection while it is written does no harm.
 */
const fileOf = (engine: Engine, name: string): string => `${getLoginPath(engine)}/${name}`;

/** Saves need the folder; it is made as soon as the login has proved right. */
export const makeDictFolder = (engine: Engine): Promise<void> =>
  platform.files.makeDirectory(getLoginPath(engine)).catch(() => {});

export const loadValutaDictionary = (engine: Engine): Promise<TVersion> =>
  engine.storage.loadValutaDictionary(fileOf(engine, VALUTA_DICT));

/** What this login had subscribed is to be subscribed again. */
export async function loadCurrencyDictionary(engine: Engine): Promise<TVersion> {
  const loading = engine.storage.loadCurrencyDictionary(fileOf(engine, CURRENCY_DICT));
  const version = await engine.whileCurrent(loading);
  engine.subscribeList = [];
  for (const currency of engine.storage.currencies.values()) {
    if (currency.subscrState === eUnSubscribed) continue;
    currency.subscrState = eMarked4Subscribe;
    engine.subscribeList.push(currency.id);
  }
  return version;
}

export const loadCatInstrDictionary = (engine: Engine): Promise<TVersion> =>
  engine.storage.loadCatInstrDictionary(fileOf(engine, CATINSTR_DICT));

export const loadCatInstrLinks = (engine: Engine): Promise<TVersion> =>
  engine.storage.loadCatInstrLinks(fileOf(engine, CATINSTR_LINKS));

// Texts count as held only in the language that the app speaks now.

export async function loadAccountHistoryTypes(engine: Engine): Promise<TVersion> {
  const { storage, language } = engine;
  const version = await storage.loadAccountHistoryTypes(fileOf(engine, ACCOUNH_HISTORY_TYPES));
  return version.getVerForLCID(storage.ah_types_LCID, language);
}

export async function loadOrdersHistoryTypes(engine: Engine): Promise<TVersion> {
  const { storage, language } = engine;
  const version = await storage.loadOrdersHistoryTypes(fileOf(engine, ORDERS_HISTORY_TYPES));
  return version.getVerForLCID(storage.oh_types_LCID, language);
}

export async function loadTTResults(engine: Engine): Promise<TVersion> {
  const results = new TTResults();
  await engine.whileCurrent(results.load(fileOf(engine, TT_RESULTS)));
  engine.ttResults = results;
  return results.getVerForLCID(engine.language);
}

export const saveValutaDictionary = (engine: Engine): Promise<TVersion> =>
  engine.storage.saveValutaDictionary(fileOf(engine, VALUTA_DICT));

/** Not while the list still arrives: a part of it would be kept under the version of the whole. */
export async function saveCurrencyDictionary(engine: Engine): Promise<void> {
  if (engine.recv_state & Load.currencies)
    await engine.storage.saveCurrencyDictionary(fileOf(engine, CURRENCY_DICT));
}

export const saveCatInstrDictionary = (engine: Engine): Promise<TVersion> =>
  engine.storage.saveCatInstrDictionary(fileOf(engine, CATINSTR_DICT));

export const saveCatInstrLinks = (engine: Engine): Promise<TVersion> =>
  engine.storage.saveCatInstrLinks(fileOf(engine, CATINSTR_LINKS));

export const saveAccountHistoryTypes = (engine: Engine): Promise<TVersion> =>
  engine.storage.saveAccountHistoryTypes(fileOf(engine, ACCOUNH_HISTORY_TYPES));

export const saveOrdersHistoryTypes = (engine: Engine): Promise<TVersion> =>
  engine.storage.saveOrdersHistoryTypes(fileOf(engine, ORDERS_HISTORY_TYPES));

export const saveTTResults = (engine: Engine): Promise<void> =>
  engine.ttResults.save(fileOf(engine, TT_RESULTS));
