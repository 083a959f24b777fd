import type { Kernel } from "#/connection/Kernel";
import { _TTIME_UNDEF_ } from "#/core/nulls";
import { getSettingBool, getSettingInt, setSettingBool, setSettingInt } from "#/core/settings";
import { CTTime, serverNow } from "#/core/time";

export const USUAL_COUNT = 10;

/** `key` names the value in the filter and in the login's settings. */
export interface BoundField {
  readonly key: string;
  readonly label: string;
}

interface RangeField {
  readonly from: BoundField;
  readonly to: BoundField;
  /** It begins as the server's present day; otherwise without bounds. */
  readonly isToday?: boolean;
}

interface MaskField {
  readonly key: string;
  readonly title: string;
  readonly initial: number;
  /** `id` is the item's bit or bits. */
  items(kernel: Kernel): { label: string; id: number }[];
}

/** What a history can be filtered by. */
export interface FilterFields {
  readonly title: string;
  readonly ranges: readonly RangeField[];
  readonly masks: readonly MaskField[];
  readonly keys: Readonly<Record<"firstLoad" | "isLastChecked" | "last", string>>;
  readonly takesDateOffline: boolean;
}

export interface Filter {
  /** Packed times and masks, by their keys. */
  readonly values: Readonly<Record<string, number>>;
  /** Only the `last` latest records are wanted. */
  readonly isLastChecked: boolean;
  readonly last: number;
}

export function timeOf(filter: Filter, key: string): CTTime {
  const time = new CTTime();
  time.put(filter.values[key]);
  return time;
}

/** The packed first or last second of that day. */
export function edgeOfDay(day: CTTime, edge: "from" | "to"): number {
  const time = new CTTime(day);
  if (edge === "from") time.SetStartTime();
  else time.SetEndTime();
  return time.get();
}

export async function loadFilter(kernel: Kernel, { ranges, masks, keys }: FilterFields): Promise<Filter> {
  const section = kernel.getLoginPreferences();
  const today = serverNow(kernel);
  const values: Record<string, number> = {};
  for (const range of ranges) {
    for (const edge of ["from", "to"] as const) {
      const { key } = range[edge];
      values[key] = await getSettingInt(section, key, range.isToday ? edgeOfDay(today, edge) : _TTIME_UNDEF_);
    }
  }
  for (const { key, initial } of masks) values[key] = await getSettingInt(section, key, initial);
  return {
    values,
    isLastChecked: await getSettingBool(section, keys.isLastChecked, false),
    last: await getSettingInt(section, keys.last, USUAL_COUNT),
  };
}

export async function saveFilter(section: string, { keys }: FilterFields, filter: Filter): Promise<void> {
  await Promise.all([
    setSettingBool(section, keys.firstLoad, false),
    setSettingBool(section, keys.isLastChecked, filter.isLastChecked),
    setSettingInt(section, keys.last, filter.last),
    ...Object.entries(filter.values).map(([key, value]) => setSettingInt(section, key, value)),
  ]);
}
