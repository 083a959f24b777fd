/*
 * Builds the rows of the page's three menus; `Orders` opens them and gets the chosen command back
 * in `run`.
 */
import type { MenuItem } from "#/app/kit/overlays/PopupMenu";
import { loadString } from "#/core/strings";
import { instrumentRows, menuRow, propertyRow } from "#/trading/lists/menuRows";
import { MENU } from "./commands";
import { sorts } from "./sortOrder";

/**
 * The row for deletion is disabled while a request for this order waits, which keeps the user from
 * sending a second one.
 */
export function orderMenu(instrument: string, isDeleting: boolean): MenuItem[] {
  const [deal, order, chart] = instrumentRows(MENU);
  return [
    menuRow(MENU.edit, loadString("IDS_EDIT_ORDER"), "edit"),
    menuRow(MENU.delete, loadString("IDS_DELETE_ORDER"), "delete", { disabled: isDeleting, separator: true }),
    deal,
    order,
    { ...chart, separator: true },
    menuRow(MENU.delete_all, loadString("IDS_DELETE_ALLORDERS"), "close_all_positions", { separator: true }),
    propertyRow(MENU.info, instrument),
  ];
}

/**
 * Without cards both rows stay visible but disabled.
 */
export const pageMenu = (enabled: boolean): MenuItem[] => [
  menuRow(MENU.delete_all, loadString("IDS_DELETE_ALLORDERS"), "close_all_positions", {
    disabled: !enabled,
    separator: true,
  }),
  menuRow(MENU.sort, loadString("IDS_SORT"), "sort", { disabled: !enabled }),
];

/**
 * The rows follow the sequence of `sorts`.
 */
export const sortMenu = (): MenuItem[] =>
  sorts.map(({ command, label }) => ({ command, label: loadString(label) }));
