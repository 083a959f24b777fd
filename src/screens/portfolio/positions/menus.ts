/*
 * Builds the rows of the page's four menus from command numbers and loaded texts. The functions
 * keep no state and run no command; the rows are built anew for each opening, so whether a row is
 * disabled reflects that moment.
 */
import type { MenuItem } from "#/app/kit/overlays/PopupMenu";
import { checkPosition } from "#/core/descriptions";
import { sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import type { TCurrency } from "#/protocol/model/currency";
import { instrumentRows, menuRow, propertyRow } from "#/trading/lists/menuRows";
import { isolated } from "#/trading/texts";
import { MENU } from "./commands";

export function instrumentMenu(currency: TCurrency): MenuItem[] {
  const { name } = currency;
  // Taken by place, so this relies on `instrumentRows` returning deal, order and chart in that
  // order.
  const [deal, order, chart] = instrumentRows(MENU);
  const closeAll = sprintf(loadString("IDS_CLOSE_ALLPOSITIONS_CUR"), isolated(name));
  return [
    menuRow(MENU.unlock_pos, loadString("IDS_UNLOCK_POSITION"), "unlock_positions", {
      disabled: !checkPosition(currency),
    }),
    deal,
    order,
    { ...chart, separator: true },
    menuRow(MENU.close_cur, closeAll, "close_all_currency_positions"),
    menuRow(MENU.close_all, loadString("IDS_CLOSE_ALLPOSITIONS"), "close_all_positions", { separator: true }),
    propertyRow(MENU.info, name),
  ];
}

/**
 * Puts two rows for the single deal on top of the whole instrument menu, so a target with a
 * position must also serve every instrument command.
 */
export const positionMenu = (currency: TCurrency): MenuItem[] => [
  menuRow(MENU.close_pos, loadString("IDS_CLOSE_POSITION"), "close_position"),
  menuRow(MENU.orders, loadString("IDS_POSITION_ORDER"), "position_orders", { separator: true }),
  ...instrumentMenu(currency),
];

/**
 * Without cards all four rows are shown but disabled.
 */
export function toolMenu(enabled: boolean): MenuItem[] {
  const disabled = !enabled;
  return [
    menuRow(MENU.close_all, loadString("IDS_CLOSE_ALLPOSITIONS"), "close_all_positions", {
      disabled,
      separator: true,
    }),
    menuRow(MENU.sort, loadString("IDS_SORT"), "sort", { disabled }),
    menuRow(MENU.expand_all, loadString("IDS_EXPAND_ALL"), "expand_all", { disabled }),
    menuRow(MENU.collapse_all, loadString("IDS_COLLAPSE_ALL"), "collapse_all", { disabled }),
  ];
}

/**
 * The row to mark is not set here; the caller passes it when it opens the menu.
 */
export const sortMenu = (): MenuItem[] =>
  (
    [
      [MENU.instruments_by_name, "IDS_INSTRUMENTS_BY_NAME"],
      [MENU.instruments_by_profit_loss, "IDS_INSTRUMENTS_BY_PROFIT_LOSS"],
      [MENU.positions_by_deal, "IDS_POSITIONS_BY_DEAL"],
      [MENU.positions_by_volume, "IDS_POSITIONS_BY_VOLUME"],
      [MENU.positions_by_profit_loss, "IDS_POSITIONS_BY_PROFIT_LOSS"],
      [MENU.positions_by_direction, "IDS_POSITIONS_BY_DIRECTION"],
    ] as const
  ).map(([command, label]) => ({ command, label: loadString(label) }));
