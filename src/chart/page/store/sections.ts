import { storedInt } from "#/chart/stored";
import { getSettingValue } from "#/core/settings";

/** Where one login keeps the chart of one instrument. */
export interface ChartSections {
  /** What all of the login's charts share. */
  readonly login: string;
  readonly common: string;
  /** A pane's section is this and its position. */
  readonly frames: string;
}

export const objectSections = (pane: string): string => `${pane}/GObject_`;
export const indicatorSections = (pane: string): string => `${pane}/Indicator_`;

/** So many sections in a row that were never written show that their count is damaged. */
const LONGEST_GAP = 20;

/** The numbered sections that a count stands for, without those that lack the key `probe`. */
export async function storedSections(
  prefix: string,
  [section, count]: [section: string, key: string],
  probe: string,
): Promise<string[]> {
  const found: string[] = [];
  const end = await storedInt(section, count, 0);
  for (let k = 0, gap = 0; k < end && gap < LONGEST_GAP; k++) {
    const isThere = (await getSettingValue(prefix + k, probe, "")) !== "";
    gap = isThere ? 0 : gap + 1;
    if (isThere) found.push(prefix + k);
  }
  return found;
}
