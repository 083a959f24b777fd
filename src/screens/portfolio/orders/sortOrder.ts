import type { Kernel } from "#/connection/Kernel";
import { TOrdType } from "#/core/enums";
import type { StorageView } from "#/protocol/model/storageView";
import { sorted } from "#/trading/lists/sorting";
import { MENU } from "./commands";
import type { Item } from "./OrderItem";

type Flag = Extract<keyof Kernel, `orders_sort_by_${string}`>;

interface Sort {
  readonly command: MENU;
  readonly label: string;
  /** The engine's setting that holds this sort's direction. */
  readonly flag: Flag;
  readonly key: (item: Item, storage: StorageView) => number | string | boolean;
  /** Sorts with the greatest first when the flag is true. */
  readonly descending?: boolean;
}

export const sorts: readonly Sort[] = [
  {
    command: MENU.sort_activation_time,
    label: "IDS_ACTIVATION_TIME",
    flag: "orders_sort_by_activation_time",
    key: ({ order }) => order.tmAct.get(),
    descending: true,
  },
  {
    command: MENU.sort_direction,
    label: "IDS_DIRECTION",
    flag: "orders_sort_by_direction",
    key: ({ order }) => order.buy,
  },
  {
    command: MENU.sort_duration,
    label: "IDS_DURATION",
    flag: "orders_sort_by_duration",
    key: ({ order }) => order.duration,
  },
  {
    command: MENU.sort_instrument,
    label: "IDS_INSTRUMENT",
    flag: "orders_sort_by_name",
    key: ({ order }, storage) => storage.getCurrencyName(order.idCurrency),
  },
  {
    command: MENU.sort_order_id,
    label: "IDS_ORDER_ID",
    flag: "orders_sort_by_order_id",
    key: ({ order, isDetached }) => (isDetached ? 0 : order.idOrder.get()),
  },
  {
    command: MENU.sort_volume,
    label: "IDS_VOLUME",
    flag: "orders_sort_by_volume",
    key: ({ order, ref1 }) => (order.type === TOrdType.otActivation ? ref1 : order).vol1ABS,
  },
];

const byOrderId = sorts[4];

export const sortInForce = (kernel: Kernel): Sort =>
  sorts.find(({ command }) => command === kernel.orders_selected_menu_item) ?? byOrderId;

/** The sort in force turns round; another begins as it was left. */
export function chooseSort(command: number, kernel: Kernel): void {
  kernel.orders_selected_menu_item = command;
  const { flag } = sortInForce(kernel);
  kernel[flag] = !kernel[flag];
}

/** A flag tells the direction that the next choice applies: what is shown is the other. */
export function sortItems(items: readonly Item[], kernel: Kernel): Item[] {
  const { key, flag, descending = false } = sortInForce(kernel);
  return sorted(items, (item) => key(item, kernel.storage), kernel[flag] !== descending);
}
