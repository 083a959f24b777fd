import { getSettingFloat, getSettingInt, getSettingValue } from "#/core/settings";
import { colorValue } from "./colors";

/** The texts of one settings section by their keys, all taken at the same moment. */
export type StoredValues = Readonly<Record<string, string>>;

// A chart opens with whatever can be saved of it: a value that is damaged counts as missing.

const finiteOr = (otherwise: number, value: number) => (Number.isFinite(value) ? value : otherwise);

export const storedInt = async (section: string, key: string, otherwise: number): Promise<number> =>
  finiteOr(otherwise, await getSettingInt(section, key, otherwise));

export const storedFloat = async (section: string, key: string, otherwise: number): Promise<number> =>
  finiteOr(otherwise, await getSettingFloat(section, key, otherwise));

export async function storedColor(section: string, key: string, otherwise: string): Promise<string> {
  const text = await getSettingValue(section, key, otherwise);
  return colorValue(text) === undefined ? otherwise : text;
}
