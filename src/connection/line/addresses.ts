import { sprintf } from "#/core/format";
import { loadCompany } from "#/core/resources";
import { getSettingList, setSettingBool, setSettingValue } from "#/core/settings";
import { platform } from "#/platform";
import type { TranAddrList } from "#/protocol/messages/session";
import type { Engine } from "../Engine";
import { saveLogins } from "../logon/logins";
import { escapeField, unescapeField } from "../settings/escape";
import { getLocale } from "../settings/language";
import * as names from "../settings/names";
import { queued } from "../settings/storeQueue";

/** Round trips in milliseconds: not measured yet, and of an address that did not answer. */
const RTT_UNKNOWN = 9999;
export const RTT_SLOW = 19999;

const ACTIVE = 1;
const SYSTEM = 2;
const SLOW = 4;

/** One address of the trading server. */
export class ConnAddr {
  rtt: number;

  constructor(
    public host = "",
    public port = 0,
    public active = true,
    /** Came from the broker, not from the user. */
    public system = false,
    /** Stalled during a logon or did not answer the probe. */
    public slow = false,
  ) {
    this.rtt = slow ? RTT_UNKNOWN + RTT_SLOW : RTT_UNKNOWN;
  }

  static createCopy({ host, port, active, system, slow }: ConnAddr): ConnAddr {
    return new ConnAddr(host, port, active, system, slow);
  }

  compose(): string {
    const flags = (this.active ? ACTIVE : 0) + (this.system ? SYSTEM : 0) + (this.slow ? SLOW : 0);
    return `${escapeField(this.host)}:${this.port}:${flags}`;
  }

  /** A text that is no address leaves this one as it is. */
  parse(text: string): void {
    const [host, port, flags] = text.split(":");
    if (flags === undefined) return;
    const bits = Number.parseInt(flags, 10);
    this.host = unescapeField(host);
    this.port = Number.parseInt(port, 10) || 0;
    if (!(bits & ACTIVE)) this.active = false;
    if (bits & SYSTEM) this.system = true;
    if (bits & SLOW) this.slow = true;
  }

  toString(): string {
    return `${this.host}:${this.port}`;
  }
}

export const addressList = (engine: Engine, real: boolean): ConnAddr[] =>
  real ? engine.srv_real : engine.srv_demo;

export const addressIndex = (engine: Engine, real: boolean): number =>
  real ? engine.conn_addr_r_it : engine.conn_addr_d_it;

function setAddressIndex(engine: Engine, real: boolean, index: number): void {
  if (real) engine.conn_addr_r_it = index;
  else engine.conn_addr_d_it = index;
}

/** An empty one while no address is chosen. */
export const getCurrentAddress = (engine: Engine, real: boolean): ConnAddr =>
  addressList(engine, real)[addressIndex(engine, real)] ?? new ConnAddr();

const firstActive = (list: readonly ConnAddr[], from = 0): number => {
  const index = list.findIndex((address, i) => i >= from && address.active);
  return index < 0 ? list.length : index;
};

/** Chooses the first active address from that place on. */
function choose(engine: Engine, real: boolean, from: number): boolean {
  const list = addressList(engine, real);
  const index = firstActive(list, from);
  setAddressIndex(engine, real, index);
  if (index === list.length) return false;
  engine.host = list[index].host;
  engine.port = list[index].port;
  return true;
}

function isFirstAddress(engine: Engine, real: boolean): boolean {
  const list = addressList(engine, real);
  const first = firstActive(list);
  return first < list.length && first === addressIndex(engine, real);
}

/**
 * Chooses the first active address or the one after the present. The best stands first in a sorted list,
 * so after a long connection elsewhere the round begins anew there.
 */
export function nextAddress(engine: Engine, first: boolean, real: boolean): boolean {
  engine.host = "";
  engine.port = 0;
  const startAnew =
    !first && engine.auto_sort_addresses && engine.isLongConnection && !isFirstAddress(engine, real);
  engine.isLongConnection = false;
  if (first || startAnew) return choose(engine, real, 0);
  const index = addressIndex(engine, real);
  return index < addressList(engine, real).length - 1 && choose(engine, real, index + 1);
}

export function getCurrentAddressStr(engine: Engine, real: boolean): string {
  const { host, port } = getCurrentAddress(engine, real);
  return sprintf("%s : %d", host, port);
}

export function getInitialServer(engine: Engine, real: boolean): string {
  engine.conn_addr_r_it = engine.conn_addr_d_it = 0;
  return nextAddress(engine, true, real) ? getCurrentAddressStr(engine, real) : "";
}

const isSame = (a: ConnAddr, b: ConnAddr): boolean => a.host === b.host && a.port === b.port;

export const isAddressExists = (engine: Engine, address: ConnAddr, real: boolean): boolean =>
  addressList(engine, real).some((held) => isSame(held, address));

/** The lists as they were left; at first start those that came with the app. */
export async function loadAddresses(engine: Engine): Promise<void> {
  const { languageTag } = getLocale(engine.language);
  engine.srv_real_def =
    (await readList(names.REG_SETTINGS_REAL_DEF_SERVERS)) ??
    (await packaged("def_addr_list_real", languageTag));
  engine.srv_demo_def =
    (await readList(names.REG_SETTINGS_DEMO_DEF_SERVERS)) ??
    (await packaged("def_addr_list_demo", languageTag));
  engine.srv_real =
    (await readList(names.REG_SETTINGS_REAL_SERVERS)) ?? engine.srv_real_def.map(ConnAddr.createCopy);
  engine.srv_demo =
    (await readList(names.REG_SETTINGS_DEMO_SERVERS)) ?? engine.srv_demo_def.map(ConnAddr.createCopy);
}

async function readList(section: string): Promise<ConnAddr[] | undefined> {
  const stored = (await getSettingList(section, "", "")).filter((text) => text !== "");
  if (stored.length === 0) return undefined;
  return stored.map((text) => {
    const address = new ConnAddr();
    address.parse(text);
    return address;
  });
}

/** What the broker has put into the app package. */
async function packaged(resource: string, languageTag: string): Promise<ConnAddr[]> {
  const list = await loadCompany(resource, languageTag).catch(() => {
    platform.warn(`The app package holds no ${resource}`);
    return "";
  });
  return list
    .split("|")
    .map((entry) => entry.trim().split(":"))
    .filter((parts) => parts.length === 2)
    .map(([host, port]) => new ConnAddr(host, Number.parseInt(port, 10) || 0, true, true));
}

const saveList = (section: string, list: readonly ConnAddr[]): Promise<void> =>
  setSettingValue(section, "", list.map((address) => `${address.compose()}|`).join(""));

/** Writes both lists of one kind. */
const saveServers = (engine: Engine, real: boolean): Promise<void> =>
  queued(async () => {
    await (real
      ? Promise.all([
          saveList(names.REG_SETTINGS_REAL_SERVERS, engine.srv_real),
          saveList(names.REG_SETTINGS_REAL_DEF_SERVERS, engine.srv_real_def),
        ])
      : Promise.all([
          saveList(names.REG_SETTINGS_DEMO_SERVERS, engine.srv_demo),
          saveList(names.REG_SETTINGS_DEMO_DEF_SERVERS, engine.srv_demo_def),
        ]));
  });

/** Writes everything about addresses and logins. */
export async function saveSettings(engine: Engine): Promise<void> {
  await Promise.all([
    queued(() => setSettingBool(names.REG_SETTINGS_CONNECT, "AutoSort", engine.auto_sort_addresses)),
    saveLogins(engine),
    saveServers(engine, true),
    saveServers(engine, false),
  ]);
}

/** Takes the lists as they are given, without what was measured. */
export async function saveNetSettings(
  engine: Engine,
  demo: readonly ConnAddr[],
  real: readonly ConnAddr[],
  sorting: boolean,
): Promise<void> {
  const fresh = ({ host, port, active, system }: ConnAddr) => new ConnAddr(host, port, active, system);
  engine.srv_demo = demo.map(fresh);
  engine.srv_real = real.map(fresh);
  engine.auto_sort_addresses = sorting;
  if (!engine.isConnected()) nextAddress(engine, true, engine.isReal);
  await saveSettings(engine);
}

/** Hosts that a stored list could not tell from its own separators are not the server's to give. */
const isHost = (host: string): boolean => host !== "" && !/[:|]/.test(host);

/**
 * Takes over the server's list of its addresses: those it no longer names go, unless the user entered them
 * or the connection uses them.
 */
export async function onTr_AddrList(engine: Engine, message: TranAddrList): Promise<void> {
  const real = engine.isReal;
  const current = addressList(engine, real)[addressIndex(engine, real)];
  const received = message.addresses
    .filter(({ addr }) => isHost(addr))
    .map(({ addr, port }) => new ConnAddr(addr, port, true, true));

  const list = addressList(engine, real).filter((held) => {
    const named = received.some((address) => isSame(address, held));
    if (named) held.system = true;
    return named || !held.system;
  });
  for (const address of received) {
    const { host, port } = address;
    const holds = list.some(
      (held) => held.port === port && held.host.normalize("NFC") === host.normalize("NFC"),
    );
    if (!holds) list.push(ConnAddr.createCopy(address));
  }
  if (current && !list.some((held) => isSame(held, current))) {
    current.system = false;
    list.push(ConnAddr.createCopy(current));
  }

  if (real) {
    engine.srv_real = list;
    engine.srv_real_def = received;
  } else {
    engine.srv_demo = list;
    engine.srv_demo_def = received;
  }
  await saveServers(engine, real);
}

/** The address in use has stalled: it goes to the end of its list, and the one after it is next. */
export function setAddressSlow(engine: Engine): Promise<void> {
  const list = addressList(engine, engine.isReal);
  const index = addressIndex(engine, engine.isReal);
  const [address] = list[index] ? list.splice(index, 1) : [];
  if (!address) return Promise.resolve();
  address.slow = true;
  address.rtt += RTT_SLOW;
  list.push(address);
  if (index < list.length - 1) setAddressIndex(engine, engine.isReal, index - 1);
  return saveSettings(engine);
}

export function resetAddressSlow(engine: Engine): void {
  const address = getCurrentAddress(engine, engine.isReal);
  if (!address.slow) return;
  address.slow = false;
  address.rtt = Math.max(0, address.rtt - RTT_SLOW);
}
