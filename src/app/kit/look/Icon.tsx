/*
 * Draws line icons as inline SVG from a table of path strings keyed by name. The type of the
 * allowed names is derived from that table, so a new entry can be used at once, without a second
 * list to keep in step. Each picture is a single path, in which every `M` lifts the pen and starts
 * another stroke; that is how one `d` attribute holds separate lines. `Icon` looks the path up and
 * scales the fixed field to the wanted size. No stroke or fill is set on the elements, which
 * leaves both to the style class.
 */
import styles from "./Icon.module.css";

/** Drawn with a pen of 2 on a field of 24 by 24. A point is a line of no length. */
const drawings = {
  /* Tool bars and controls */
  burger: "M4 6h16M4 12h16M4 18h16",
  back: "M20 12H5M11 6l-6 6 6 6",
  close: "M6 6l12 12M18 6L6 18",
  approve: "M4 12.5l5.5 5.5L20 7",
  dots: "M12 4.4a.6.6 0 1 0 .01 0zM12 11.4a.6.6 0 1 0 .01 0zM12 18.4a.6.6 0 1 0 .01 0z",
  edit: "M4 20l1-4.5L16.5 4l3.5 3.5L8.5 19zM14 6.5l3.5 3.5",
  add: "M12 5v14M5 12h14",
  remove: "M5 12h14",
  delete: "M4 7h16M9 7V4h6v3M6 7l1 13h10l1-13M10 11v5M14 11v5",
  refresh: "M20 5v5h-5M4 19v-5h5M19.4 10A8 8 0 0 0 5.6 7.2M4.6 14a8 8 0 0 0 13.8 2.8",
  search: "M16 10.5a5.5 5.5 0 1 1-11 0 5.5 5.5 0 0 1 11 0zM14.5 14.5L20 20",
  drag: "M5 9h14M5 15h14",
  open: "M9 5l7 7-7 7",
  select_arrow: "M6 9.5l6 6 6-6",
  eye: "M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12zM15 12a3 3 0 1 1-6 0 3 3 0 0 1 6 0z",
  eye_off:
    "M4 4l16 16M9.9 5.8A8.6 8.6 0 0 1 12 5.5c6 0 9.5 6.5 9.5 6.5a17 17 0 0 1-2.7 3.4M6.3 7.2A16 16 0 0 0 2.5 12S6 18.5 12 18.5a9 9 0 0 0 4.4-1.2M9.9 9.9a3 3 0 0 0 4.2 4.2",
  info: "M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0zM12 11v5M12 7.8v.01",
  checked: "M5 4h14a1 1 0 0 1 1 1v14a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1zM8 12.3l3 3 5.5-6",
  unchecked: "M5 4h14a1 1 0 0 1 1 1v14a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V5a1 1 0 0 1 1-1z",
  date_picker:
    "M5 6h14a1 1 0 0 1 1 1v12a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V7a1 1 0 0 1 1-1zM4 10.5h16M8 3.5V8M16 3.5V8",
  filter: "M4 6h16M7 12h10M10 18h4",
  sort: "M7 5v14M3.5 15.5L7 19l3.5-3.5M17 19V5M13.5 8.5L17 5l3.5 3.5",
  home: "M4 11l8-7 8 7M6 9.5V20h12V9.5M10 20v-6h4v6",
  language: "M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0zM3 12h18M12 3c5 5.5 5 12.5 0 18M12 3c-5 5.5-5 12.5 0 18",
  lock: "M6 11h12v9H6zM8.5 11V8a3.5 3.5 0 0 1 7 0v3M12 15v1.5",
  exit: "M14 4H5v16h9M10 12h11M17 8l4 4-4 4",

  /* Tabs */
  quotes: "M4 9l3.5-4L11 9zM4 15l3.5 4 3.5-4zM15 7h5M15 17h5M15 12h5",
  chart: "M4 4v16h16M8 15l3.5-5 3.5 3 5-7",
  account_info:
    "M4 7.5h15a1 1 0 0 1 1 1V19a1 1 0 0 1-1 1H5a1 1 0 0 1-1-1V6.5A2.5 2.5 0 0 1 6.5 4H17v3.5M16 13.8v.01",
  profile: "M4 8h16v11H4zM9 8V5h6v3M4 13h16M12 12v2.5",
  settings:
    "M4 7h9M17 7h3M17 7a2 2 0 1 1-4 0 2 2 0 0 1 4 0zM4 17h3M11 17h9M11 17a2 2 0 1 1-4 0 2 2 0 0 1 4 0zM4 12h16",

  /* Side menu */
  margin_analysis: "M12 3.5a8.5 8.5 0 1 0 8.5 8.5H12zM15.5 3.5a8.5 8.5 0 0 1 5 5h-5z",
  open_positions: "M5 20V10M10 20V5M15 20v-7M20 20V8",
  order: "M6 4h12v16H6zM9 9h6M9 13h6M9 17h3",
  account_history: "M4.5 9A8 8 0 1 1 4 12.5M4 5v4.5h4.5M12 8v4.5l3 2",
  order_history: "M19 10V4H5v16h6M8.5 8h7M8.5 12h3M21 17a4 4 0 1 1-8 0 4 4 0 0 1 8 0zM17 15.2V17l1 .8",
  account_properties:
    "M3 5h18v14H3zM10.5 10.5a2 2 0 1 1-4 0 2 2 0 0 1 4 0zM5.5 16c.5-3 5.5-3 6 0M14.5 10H18M14.5 14H18",
  deposit: "M12 4v10M8 10l4 4 4-4M4 15v5h16v-5",
  withdrawal: "M12 14V4M8 8l4-4 4 4M4 15v5h16v-5",

  /* Trading */
  make_deal: "M7 20V4M3.5 7.5L7 4l3.5 3.5M17 4v16M13.5 16.5L17 20l3.5-3.5",
  set_order: "M6 4h12v7M6 4v16h5M9 8.5h6M9 12.5h3M17 14v6M14 17h6",
  properties: "M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0zM12 11v5M12 7.8v.01",
  close_position: "M21 12a9 9 0 1 1-18 0 9 9 0 0 1 18 0zM9 9l6 6M15 9l-6 6",
  position_orders: "M4 6h16M4 18h16M4 12h3M10.5 12h3M17 12h3",
  unlock_positions: "M6 11h12v9H6zM8.5 11V7.5a3.5 3.5 0 0 1 6.8-1M12 15v1.5",
  close_all_positions: "M4 6h9M4 12h7M4 18h7M14.5 12.5l6 6M20.5 12.5l-6 6",
  close_all_currency_positions: "M4 5h16M4 10h7M4 15h7M4 20h7M15 12.5l5.5 5.5M20.5 12.5L15 18",
  expand_all: "M7 8.5l5-5 5 5M7 15.5l5 5 5-5",
  collapse_all: "M7 3.5l5 5 5-5M7 20.5l5-5 5 5",
  pips: "M3 8h18v8H3zM7 8v3M11 8v4M15 8v3M18.5 8v3",
  absolute:
    "M16.5 6.5c-1-1.5-2.7-2-4.5-2-2.5 0-4.5 1.3-4.5 3.5 0 5 9.5 2.5 9.5 7.5 0 2.5-2 4-5 4-2.2 0-4-.8-5-2.5M12 2.5v19",

  /* Chart */
  indicators: "M3 15c3 0 3-8 6-8s3 10 6 10 3-7 6-7",
  chart_instruments:
    "M5.5 18.5l13-13M7.5 18.5a2 2 0 1 1-4 0 2 2 0 0 1 4 0zM20.5 5.5a2 2 0 1 1-4 0 2 2 0 0 1 4 0z",
  chart_mesurement: "M12 3v5M12 16v5M3 12h5M16 12h5M12 12v.01",
  candlestick_chart: "M7 4v3M7 16v4M4.5 7h5v9h-5zM17 3v5M17 14v6M14.5 8h5v6h-5z",
  bar_chart: "M8 4v16M5 8h3M8 16h3M16 4v16M13 7h3M16 13h3",
  show_chart: "M3 17l6-7 4 4 8-9",
  autoscroll: "M4 12h11M11 7.5l4.5 4.5L11 16.5M20 5v14",
  configurations:
    "M15.2 12a3.2 3.2 0 1 1-6.4 0 3.2 3.2 0 0 1 6.4 0zM12 3v2.8M12 18.2V21M3 12h2.8M18.2 12H21M5.6 5.6l2 2M16.4 16.4l2 2M5.6 18.4l2-2M16.4 7.6l2-2",
  instruments: "M4 6h16M4 12h16M4 18h10",
  objects: "M4 4h7v7H4zM20.5 16.5a4 4 0 1 1-8 0 4 4 0 0 1 8 0zM16.5 3.5l4 7h-8z",
  none: "",
} as const;

/**
 * Follows the keys of the table: renaming or removing a drawing turns the uses of its old name
 * into compile errors. The check ends there, as the type does not exist at run time, so a name put
 * together from plain strings needs a cast and loses this protection.
 */
export type IconName = keyof typeof drawings;

/** A picture of 24 in the colour of its text. It says nothing to a screen reader: its button carries the name. */
export function Icon(props: { name: IconName; size?: number; className?: string }) {
  // One size serves as width and height, which keeps the picture square. The view box stays at 24
  // whatever the size, so the coordinates scale along: at 20, a point at 12 lands at 10, still the
  // middle.
  const { name, size = 24 } = props;
  // Three drawings that point sideways carry `data-mirrored` as a hook for the styles. For the
  // other names `|| undefined` makes React leave the attribute out; a plain `false` would be
  // written as the text "false" and still match a selector that tests only for presence. A new
  // drawing that needs the same treatment has to be added to this condition by name.
  return (
    <svg
      className={`${styles.icon} ${props.className ?? ""}`}
      data-mirrored={name === "back" || name === "open" || name === "exit" || undefined}
      viewBox="0 0 24 24"
      width={size}
      height={size}
      aria-hidden="true"
    >
      <path d={drawings[name]} />
    </svg>
  );
}
