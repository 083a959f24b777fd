/** The commands of the page's menus. The numbers of the sorts are also stored. */
export enum MENU {
  edit = 0,
  delete = 1,
  deal = 2,
  order = 3,
  chart = 4,
  info = 5,
  sort = 7,
  sort_activation_time = 8,
  sort_direction = 9,
  sort_duration = 10,
  sort_instrument = 11,
  sort_order_id = 12,
  sort_volume = 13,
  delete_all = 14,
}
