/*
 * Builds the menu items that the lists have in common, all through one helper that pairs a command
 * number with a label and an icon. The numbers come from the calling page, which has to recognise
 * them when a row is chosen.
 */
import { Icon, type IconName } from "#/app/kit/look/Icon";
import type { MenuItem } from "#/app/kit/overlays/PopupMenu";
import { loadString } from "#/core/strings";
import { isolated } from "../texts";

/**
 * Commands for a PageMenu must be 0 or greater, since it closes on a negative one without running
 * it.
 */
export const menuRow = (
  command: number,
  label: string,
  icon: IconName,
  more: Pick<MenuItem, "disabled" | "separator"> = {},
): MenuItem => ({ command, label, icon: <Icon name={icon} />, ...more });

/** What every list offers for an instrument. Each page has its own command numbers. */
export const instrumentRows = (commands: { deal: number; order: number; chart: number }): MenuItem[] => [
  menuRow(commands.deal, loadString("IDS_MAKE_DEAL"), "make_deal"),
  menuRow(commands.order, loadString("IDS_SET_ORDER"), "set_order"),
  menuRow(commands.chart, loadString("IDS_CHART"), "chart"),
];

export const propertyRow = (command: number, name: string): MenuItem =>
  menuRow(command, `${loadString("IDS_PROPERTY")} ${isolated(name)}`, "properties");
