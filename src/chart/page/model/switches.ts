/** What the user can switch on and off, by settings key: how a login begins, and the view's command. */
export const viewSwitches = {
  indent_on: { initial: true, command: "setIndent" },
  autoscroll: { initial: true, command: "setAutoScroll" },
  show_grid: { initial: true, command: "showGrid" },
  show_periods: { initial: true, command: "showPeriods" },
  show_orders: { initial: true, command: "showOrders" },
  show_positions: { initial: true, command: "showPositions" },
  show_ask_line: { initial: false, command: "showAskLine" },
} as const;

export type ViewSwitch = keyof typeof viewSwitches;

export const SWITCHES = Object.keys(viewSwitches) as ViewSwitch[];

export const initialSwitches = () =>
  Object.fromEntries(SWITCHES.map((name) => [name, viewSwitches[name].initial])) as Record<
    ViewSwitch,
    boolean
  >;
