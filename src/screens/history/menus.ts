/*
 * Builds the menus of the history screen: one while a load runs, one for the whole screen and one
 * for a single row. The rows carry `MENU` numbers, by which the chosen command is recognised.
 */
import type { MenuItem } from "#/app/kit/overlays/PopupMenu";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { instrumentRows, menuRow } from "#/trading/lists/menuRows";
import { isolated } from "#/trading/texts";

/**
 * Sorts take the numbers from `firstSort` upwards, 10 to 14 for the five account sorts, so a new
 * fixed command must stay below 10.
 */
export enum MENU {
  deal = 0,
  order = 1,
  chart = 2,
  info = 3,
  filter = 4,
  refresh = 5,
  sort = 7,
  stopLoading = 8,
  /** The first of the history's sorts; the others follow. */
  firstSort = 10,
}

const loadRows = (separator: boolean): MenuItem[] => [
  menuRow(MENU.filter, loadString("IDS_FILTER"), "filter"),
  menuRow(MENU.refresh, loadString("IDS_REFRESH"), "refresh", { separator }),
];

export const loadingMenu = (): MenuItem[] => [
  menuRow(MENU.stopLoading, loadString("IDS_STOP_LOADING"), "close"),
];

export const screenMenu = (): MenuItem[] => [
  ...loadRows(false),
  menuRow(MENU.sort, loadString("IDS_SORT"), "sort"),
];

/** Without an instrument there is nothing to trade. */
export function rowMenu(instrument: string | undefined): MenuItem[] {
  // Only undefined means no instrument; an empty name still gets the trading rows, with a general
  // label for its properties.
  if (instrument === undefined) return loadRows(false);
  const info = instrument
    ? sprintf(loadString("IDS_INSTRUMENT_PROPERTY_FORMAT"), isolated(instrument))
    : loadString("IDS_PROPERTY");
  return [
    ...loadRows(true),
    ...instrumentRows(MENU).map((item) => ({ ...item, separator: item.command === MENU.chart })),
    menuRow(MENU.info, info, "properties"),
  ];
}
