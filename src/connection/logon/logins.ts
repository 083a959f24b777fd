import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import { getSettingList, getSettingValue, setSettingValue } from "#/core/settings";
import { platform } from "#/platform";
import type { Engine } from "../Engine";
import { escapeField, unescapeField } from "../settings/escape";
import { REG_SETTINGS_LOGINS } from "../settings/names";
import { queued } from "../settings/storeQueue";

/** A saved login. Its password is kept in memory and, when remembered, by the device; never in the settings. */
export class ConnLogin {
  constructor(
    public user = "",
    public pass = "",
    public real = true,
    /** The password is remembered. */
    public save = true,
  ) {}

  copy({ user, pass, real, save }: ConnLogin): void {
    this.user = user;
    this.pass = pass;
    this.real = real;
    this.save = save;
  }

  empty(): void {
    this.copy(new ConnLogin("", "", false, false));
  }

  compose(): string {
    return `${escapeField(this.user)}::${this.real ? 1 : 0}:${this.save ? 1 : 0}`;
  }

  /** Older texts carry the password. A text that is no login leaves this one as it is. */
  parse(text: string): void {
    const [user, pass, real, save] = text.split(":");
    if (save === undefined) return;
    this.user = unescapeField(user);
    this.pass = pass;
    this.real = isSet(real);
    this.save = isSet(save);
  }

  toString(): string {
    return this.user;
  }
}

const isSet = (flag: string): boolean => (Number.parseInt(flag, 10) || 0) !== 0;

export const getSafeLoginName = (): Promise<string> =>
  getSettingValue(REG_SETTINGS_LOGINS, "current_login", "");

/** Writes the logins, and hands the device the passwords to remember and those to forget. */
export const saveLogins = (engine: Engine): Promise<void> =>
  queued(async () => {
    for (const { user, pass, save } of [...engine.logins]) {
      if (!save) await forget(user);
      else if (pass !== "") await platform.secrets.put(user, pass).catch(() => {});
    }
    const texts = engine.logins.map((login) => `${login.compose()}|`);
    await Promise.all([
      setSettingValue(REG_SETTINGS_LOGINS, "logins", texts.join("")),
      setSettingValue(REG_SETTINGS_LOGINS, "current_login", engine.login.user),
    ]);
  });

const forget = (user: string): Promise<void> => platform.secrets.remove(user).catch(() => {});

/** Reads the saved logins; the passwords come from the device. */
export async function loadLogins(engine: Engine): Promise<void> {
  engine.login.user = await getSafeLoginName();
  const byUser = new Map<string, ConnLogin>();
  for (const text of await getSettingList(REG_SETTINGS_LOGINS, "logins", "")) {
    if (text === "") continue;
    const login = new ConnLogin();
    login.parse(text);
    byUser.set(login.user, login);
  }
  engine.logins = [...byUser.values()];

  if (engine.logins.some((login) => login.pass !== "")) await saveLogins(engine);
  for (const login of engine.logins) {
    login.pass = login.save ? ((await platform.secrets.get(login.user).catch(() => undefined)) ?? "") : "";
    if (login.user === engine.login.user) engine.login.copy(login);
  }
}

function takeLogin(engine: Engine, login: ConnLogin): void {
  if (login.user !== engine.login.user) {
    engine.login_changed = true;
    // It was the other's, and would be stored as this one's.
    engine.chart_currency = _LONG_NULL_ as InstrumentId;
  }
  engine.login.copy(login);
}

export function setCurrentLogin(engine: Engine, login: ConnLogin): void {
  takeLogin(engine, login);
  engine.isReal = login.real;
}

export async function appendLogin(engine: Engine, login: ConnLogin, makeCurrent: boolean): Promise<boolean> {
  const changed = makeCurrent && !engine.login_changed && login.user !== engine.login.user;
  engine.logins.push(login);
  if (makeCurrent) setCurrentLogin(engine, login);
  await saveLogins(engine);
  return changed;
}

export async function deleteLogin(engine: Engine, user: string): Promise<void> {
  const index = engine.logins.findIndex((login) => login.user === user);
  if (index < 0) return;
  engine.logins.splice(index, 1);
  if (engine.login.user === user) takeLogin(engine, engine.logins[0] ?? new ConnLogin());
  await Promise.all([queued(() => forget(user)), saveLogins(engine)]);
}

/** The saved entry takes the password that has just proved right. */
export function saveCurrentLogin(engine: Engine): Promise<void> {
  const { login } = engine;
  const saved = engine.logins.find(({ user }) => user === login.user);
  if (saved) {
    saved.pass = login.pass;
    saved.save = login.save;
    platform.protectStorage();
  }
  engine.isReal = login.real;
  return saveLogins(engine);
}

export function saveCurrentLoginPass(engine: Engine, save: boolean, password: string): Promise<void> {
  for (const login of [engine.login, ...engine.logins]) {
    if (login.user !== engine.login.user) continue;
    login.save = save;
    if (save && password !== "") login.pass = password;
  }
  return saveLogins(engine);
}

export function saveCurrentLoginEx(engine: Engine, save: boolean, password: string): Promise<void> {
  engine.login.save = save;
  engine.login.pass = password;
  return saveCurrentLogin(engine);
}

/** Also another user than the one who was logged in when the app last ran counts as a change. */
export async function resetLoginChanged(engine: Engine): Promise<void> {
  if (!engine.login_changed) engine.login_changed = (await getSafeLoginName()) !== engine.login.user;
}
