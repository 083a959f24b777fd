import { decimalsNeeded, readDecimal, readInteger } from "#/core/numbers";

/** The levels of an object in their order, as parts of its height, each with 1 where it is shown and 0 where not. */
export type Levels = Map<number, number>;

/** "0.500:1;1.618:0;0.6185:1" */
export const composeLevels = (levels: Levels): string =>
  [...levels].map(([value, flag]) => `${value.toFixed(decimalsNeeded(value, 3))}:${flag}`).join(";");

/** Parts that are no level are skipped. */
export function parseLevels(text: string): Levels {
  const levels: Levels = new Map();
  for (const part of text.split(";")) {
    const [first, second = ""] = part.split(":");
    const value = readDecimal(first.trim());
    const flag = readInteger(second.trim());
    if (Number.isFinite(value) && Number.isFinite(flag)) levels.set(value, flag);
  }
  return levels;
}
