/*
 * Keeps typed settings as texts in the platform's store. The getters end in read, where a failed
 * read looks like a key that was not stored, and the setters in setSettingValue, which warns and
 * still resolves, so callers are not told of a lost write. Getter and setter of a type must agree
 * on its text.
 */
import { platform } from "#/platform";
import { readDecimal, readInteger } from "./numbers";

/**
 * Settings are texts under "section/name". A read that fails gives the default and a write that fails is
 * dropped: no setting is worth stopping a trader for.
 */
const keyOf = (section: string, name: string): string => `${section}/${name}`;

/**
 * Not escaped anywhere, so a list item cannot contain it.
 */
const SEPARATOR = "|";

async function read(section: string, name: string): Promise<string | undefined> {
  try {
    // Awaited inside the try, since a bare returned promise would reject past this catch.
    return await platform.store.get(keyOf(section, name));
  } catch {
    return undefined;
  }
}

export async function getSettingValue(section: string, name: string, otherwise: string): Promise<string> {
  // A stored empty text counts as a value and wins over the default.
  return (await read(section, name)) ?? otherwise;
}

export async function getSettingBool(section: string, name: string, otherwise: boolean): Promise<boolean> {
  const text = await read(section, name);
  return text === undefined ? otherwise : text === "1";
}

export async function getSettingInt(section: string, name: string, otherwise: number): Promise<number> {
  return numberOr(otherwise, readInteger((await read(section, name)) ?? ""));
}

export async function getSettingFloat(section: string, name: string, otherwise: number): Promise<number> {
  return numberOr(otherwise, readDecimal((await read(section, name)) ?? ""));
}

export async function getSettingList(section: string, name: string, otherwise: string): Promise<string[]> {
  // An empty text gives one empty item, not an empty list.
  return (await getSettingValue(section, name, otherwise)).split(SEPARATOR);
}

export async function setSettingValue(section: string, name: string, text: string): Promise<void> {
  try {
    await platform.store.set(keyOf(section, name), text);
  } catch {
    platform.warn(`The setting ${keyOf(section, name)} was not stored`);
  }
}

export const setSettingBool = (section: string, name: string, on: boolean): Promise<void> =>
  setSettingValue(section, name, on ? "1" : "0");

/** Without a value the stored one stays. */
export async function setSettingInt(section: string, name: string, value?: number): Promise<void> {
  if (value !== undefined) await setSettingValue(section, name, String(Math.trunc(value)));
}

export const setSettingFloat = (section: string, name: string, value: number): Promise<void> =>
  setSettingValue(section, name, String(value));

/**
 * Tests for NaN and not for falsity, so that a stored 0 is kept.
 */
const numberOr = (otherwise: number, value: number): number => (Number.isNaN(value) ? otherwise : value);
