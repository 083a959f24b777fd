/**
 * The slots of the chart page's colour, width, style and level arrays. 0 to 38 hold colours, 18 to 33 also the look
 * that the last object of the kind had, 39 to 42 line widths only.
 */
export enum COLOR_INDEX {
  /**
   * The members are numbered by position and `slotColors` lists its ids in the same order, so a
   * member moved or inserted here gives the later slots a neighbour's colour unless that list
   * moves too. For example, CI_CANDLE_UP is 11, and `slotColors[11]` is color_chart_gen_3.
   */
  CI_BACKGROUND,
  CI_TEXT,
  CI_GRID,
  CI_BORDER,
  CI_ACTIVEBORDER,
  CI_SCALE_SLIDER,
  CI_CROSSHAIR,
  CI_CROSSHAIR_TEXT,
  /**
   * Starts with the same id as CI_BACKGROUND, so a change to that row of the table changes the
   * start colour of both.
   */
  CI_CHART_FRAME,
  CI_BAR,
  /**
   * Down comes before up, but the ids run the other way: slot 10 starts with color_chart_gen_4 and
   * slot 11 with color_chart_gen_3.
   */
  CI_CANDLE_DN,
  CI_CANDLE_UP,
  CI_QUOTE,
  CI_QUOTE_TEXT,
  CI_ORDER_BUY,
  CI_ORDER_SELL,
  /**
   * Positions have ids of their own, though their rows hold the same texts as those of the orders.
   * To keep the two alike, a change to color_chart_gen_11 or 12 has to be made in 13 or 14 as
   * well.
   */
  CI_POSITION_BUY,
  CI_POSITION_SELL,
  /**
   * Slot 18, the first whose look follows the last object. Line and ray start with one id, as do
   * those of the channel, but they are separate slots and can part later.
   */
  CI_TRENDLINE,
  CI_TRENDLINE_RAY,
  CI_HORZLINE,
  CI_HORZLINE_TEXT,
  CI_CHANNEL,
  CI_CHANNEL_RAY,
  CI_FIBONACCI,
  CI_FIBONACCIEXT,
  /**
   * Starts like the horizontal line: color_chart_go_3 for the line, color_chart_go_5 for its text.
   */
  CI_VERTLINE,
  CI_VERTLINE_TEXT,
  CI_RECTANGLE,
  /**
   * Outline and fill start with the same id, color_chart_go_4, here and for the triangle and the
   * ellipse.
   */
  CI_RECTANGLE_FILL,
  CI_TRIANGLE,
  CI_TRIANGLE_FILL,
  CI_ELLIPSE,
  CI_ELLIPSE_FILL,
  /**
   * Slot 34, past the slots of the objects. Its id has the same texts as that of CI_CROSSHAIR, so
   * line and back start in one colour, with CI_CROSSHAIR_TEXT on top.
   */
  CI_CROSSHAIR_BACK,
  CI_CROSSHAIR_SEL,
  CI_PRICE_LINE,
  /**
   * Differs from CI_PRICE_LINE only in the last column of the table: rgb(32,178,170) against
   * rgb(67,173,230). In the five numbered schemes the two start alike.
   */
  CI_PRICE_LINE_BACK,
  CI_PRICE_LINE_TEXT,
  /**
   * `slotColors` ends before this slot: it has 39 entries, 0 to 38, and reading it at 39 gives
   * undefined.
   */
  CI_EXIS_LINE_WIDTH,
  CI_STANDARD_LINE_WIDTH,
  CI_INCREASED_LINE_WIDTH,
  CI_HIGHLIGHT_LINE_WIDTH,
  /**
   * Comes to 43, the number of slots, because counting starts at 0. It has to stay last, with new
   * slots put before it.
   */
  CI_COUNT,
}

/** The colours that a scheme defines: general, of the indicators, of the graphical objects. */
export enum ColorId {
  /**
   * An id is the key of a row in `colors`, not a position in it. The three groups start at fixed
   * numbers, so a general colour added after color_chart_gen_21, which is 20, leaves the later
   * groups as they are while it stays below 40. An id without a row comes out as black.
   */
  color_chart_gen_1 = 0,
  color_chart_gen_2,
  color_chart_gen_3,
  color_chart_gen_4,
  color_chart_gen_5,
  color_chart_gen_6,
  /**
   * White in all six columns, so what starts with it needs a background that white shows on.
   */
  color_chart_gen_7,
  color_chart_gen_8,
  color_chart_gen_9,
  color_chart_gen_10,
  color_chart_gen_11,
  color_chart_gen_12,
  color_chart_gen_13,
  color_chart_gen_14,
  color_chart_gen_15,
  color_chart_gen_16,
  color_chart_gen_17,
  color_chart_gen_18,
  color_chart_gen_19,
  /**
   * Five of its six texts have an alpha part, which `colorValue` does not read: it gives undefined
   * for them. The dark blue scheme has a plain rgb text.
   */
  color_chart_gen_20,
  color_chart_gen_21,
  /**
   * The background of the green scheme starts as rgb(0,128,0), the very green that this id has in
   * the white one. There it is rgb(0,255,0) instead, or a line in it would vanish.
   */
  color_chart_ind_1 = 40,
  color_chart_ind_2,
  color_chart_ind_3,
  color_chart_ind_4,
  color_chart_ind_5,
  /**
   * Black in the white scheme and white in the black one, so it shows on both backgrounds.
   */
  color_chart_ind_6,
  color_chart_ind_7,
  color_chart_ind_8,
  color_chart_ind_9,
  color_chart_ind_10,
  color_chart_ind_11,
  color_chart_ind_12,
  /**
   * The group runs from 70 to 74; the indicators end at 51, which leaves 52 to 69 between them.
   */
  color_chart_go_1 = 70,
  color_chart_go_2,
  color_chart_go_3,
  color_chart_go_4,
  color_chart_go_5,
}

/** The colour that each colour slot starts with. */
export const slotColors: readonly ColorId[] = [
  ColorId.color_chart_gen_1,
  ColorId.color_chart_gen_16,
  ColorId.color_chart_gen_10,
  ColorId.color_chart_gen_9,
  ColorId.color_chart_gen_8,
  ColorId.color_chart_gen_15,
  ColorId.color_chart_gen_17,
  ColorId.color_chart_gen_19,
  ColorId.color_chart_gen_1,
  ColorId.color_chart_gen_2,
  ColorId.color_chart_gen_4,
  ColorId.color_chart_gen_3,
  ColorId.color_chart_gen_5,
  ColorId.color_chart_gen_7,
  ColorId.color_chart_gen_11,
  ColorId.color_chart_gen_12,
  ColorId.color_chart_gen_13,
  ColorId.color_chart_gen_14,
  ColorId.color_chart_go_2,
  ColorId.color_chart_go_2,
  ColorId.color_chart_go_3,
  ColorId.color_chart_go_5,
  ColorId.color_chart_go_2,
  ColorId.color_chart_go_2,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_3,
  ColorId.color_chart_go_5,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_4,
  ColorId.color_chart_go_4,
  ColorId.color_chart_gen_18,
  ColorId.color_chart_gen_7,
  ColorId.color_chart_gen_5,
  ColorId.color_chart_gen_6,
  ColorId.color_chart_gen_7,
];

// biome-ignore format: a table
const colors: Readonly<Partial<Record<number, readonly string[]>>> = {
  // White, Black, Grey, Green, Dark blue, any other scheme
  [ColorId.color_chart_gen_1]:   ["rgb(255,255,255)",          "rgb(0,0,0)",                "rgb(216,216,216)",          "rgb(0,128,0)",              "rgb(21,34,50)",      "#152232"],
  [ColorId.color_chart_gen_2]:   ["rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(159,159,159)",          "rgb(0,0,0)",                "rgb(198,210,225)",   "rgb(192,192,192)"],
  [ColorId.color_chart_gen_3]:   ["rgb(0,128,0)",              "rgb(0,255,0)",              "rgb(0,128,0)",              "rgb(255,255,255)",          "rgb(0,209,126)",     "rgb(31,197,0)"],
  [ColorId.color_chart_gen_4]:   ["rgb(128,0,0)",              "rgb(0,64,0)",               "rgb(128,0,0)",              "rgb(0,0,0)",                "rgb(232,86,65)",     "rgb(190,0,0)"],
  [ColorId.color_chart_gen_5]:   ["rgb(32,178,170)",           "rgb(0,128,0)",              "rgb(32,178,170)",           "rgb(255,0,0)",              "rgb(61,168,228)",    "rgb(67,173,230)"],
  [ColorId.color_chart_gen_6]:   ["rgb(32,178,170)",           "rgb(0,128,0)",              "rgb(32,178,170)",           "rgb(255,0,0)",              "rgb(61,168,228)",    "rgb(32,178,170)"],
  [ColorId.color_chart_gen_7]:   ["rgb(255,255,255)",          "rgb(255,255,255)",          "rgb(255,255,255)",          "rgb(255,255,255)",          "rgb(255,255,255)",   "rgb(255,255,255)"],
  [ColorId.color_chart_gen_8]:   ["rgb(0,0,128)",              "rgb(255,255,255)",          "rgb(0,0,128)",              "rgb(0,0,128)",              "rgb(9,121,255)",     "rgb(40,63,88)"],
  [ColorId.color_chart_gen_9]:   ["rgb(192,192,192)",          "rgb(192,192,192)",          "rgb(0,0,0)",                "rgb(192,192,192)",          "rgb(47,76,109)",     "rgb(192,192,192)"],
  [ColorId.color_chart_gen_10]:  ["rgb(192,192,192)",          "rgb(192,192,192)",          "rgb(0,0,0)",                "rgb(192,192,192)",          "rgb(9,121,255)",     "rgb(9,121,255)"],
  [ColorId.color_chart_gen_11]:  ["rgb(0,128,0)",              "rgb(128,255,255)",          "rgb(0,128,0)",              "rgb(0,255,0)",              "rgb(0,209,126)",     "rgb(0,128,0)"],
  [ColorId.color_chart_gen_12]:  ["rgb(204,0,0)",              "rgb(255,128,255)",          "rgb(204,0,0)",              "rgb(255,170,255)",          "rgb(232,86,65)",     "rgb(255,0,0)"],
  [ColorId.color_chart_gen_13]:  ["rgb(0,128,0)",              "rgb(128,255,255)",          "rgb(0,128,0)",              "rgb(0,255,0)",              "rgb(0,209,126)",     "rgb(0,128,0)"],
  [ColorId.color_chart_gen_14]:  ["rgb(204,0,0)",              "rgb(255,128,255)",          "rgb(204,0,0)",              "rgb(255,170,255)",          "rgb(232,86,65)",     "rgb(255,0,0)"],
  [ColorId.color_chart_gen_15]:  ["rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(148,185,227)",   "rgb(255,255,255)"],
  [ColorId.color_chart_gen_16]:  ["rgb(0,0,0)",                "rgb(0,255,0)",              "rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(255,255,255)",   "rgb(137,170,207)"],
  [ColorId.color_chart_gen_17]:  ["rgb(0,0,128)",              "rgb(255,255,255)",          "rgb(0,0,128)",              "rgb(0,0,128)",              "rgb(9,121,255)",     "rgb(9,121,255)"],
  [ColorId.color_chart_gen_18]:  ["rgb(0,0,128)",              "rgb(255,255,255)",          "rgb(0,0,128)",              "rgb(0,0,128)",              "rgb(9,121,255)",     "rgb(9,121,255)"],
  [ColorId.color_chart_gen_19]:  ["rgb(255,255,255)",          "rgb(255,0,0)",              "rgb(255,255,255)",          "rgb(255,255,255)",          "rgb(255,255,255)",   "rgb(255,255,255)"],
  [ColorId.color_chart_gen_20]:  ["argb(0xBB, 214, 214, 214)", "argb(0xBB, 214, 214, 214)", "argb(0xBB, 255, 255, 255)", "argb(0xBB, 214, 214, 214)", "rgb(214, 214, 214)", "argb(0xBB, 214, 214, 214)"],
  [ColorId.color_chart_gen_21]:  ["rgb(0,0,0)",                "rgb(0,0,0)",                "rgb(0,0,0)",                "rgb(0,0,0)",                "rgb(21,34,50)",      "rgb(0,0,0)"],
  [ColorId.color_chart_ind_1]:   ["rgb(0,128,0)",              "rgb(0,128,0)",              "rgb(0,128,0)",              "rgb(0,255,0)",              "rgb(0,209,126)",     "rgb(0,128,0)"],
  [ColorId.color_chart_ind_2]:   ["rgb(255,0,0)",              "rgb(255,0,0)",              "rgb(255,0,0)",              "rgb(255,0,0)",              "rgb(232,86,65)",     "rgb(255,0,0)"],
  [ColorId.color_chart_ind_3]:   ["rgb(0,0,255)",              "rgb(0,0,255)",              "rgb(0,0,255)",              "rgb(0,0,255)",              "rgb(128,128,255)",   "rgb(0,0,255)"],
  [ColorId.color_chart_ind_4]:   ["rgb(0,255,255)",            "rgb(0,255,255)",            "rgb(0,255,255)",            "rgb(0,255,255)",            "rgb(61,168,228)",    "rgb(0,255,255)"],
  [ColorId.color_chart_ind_5]:   ["rgb(255,255,0)",            "rgb(255,255,0)",            "rgb(255,255,0)",            "rgb(255,255,0)",            "rgb(255,255,179)",   "rgb(255,255,0)"],
  [ColorId.color_chart_ind_6]:   ["rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(0,0,0)",                "rgb(0,0,0)",                "rgb(128,128,128)",   "rgb(128,128,128)"],
  [ColorId.color_chart_ind_7]:   ["rgb(128,0,0)",              "rgb(128,0,0)",              "rgb(128,0,0)",              "rgb(128,0,0)",              "rgb(128,64,64)",     "rgb(128,0,0)"],
  [ColorId.color_chart_ind_8]:   ["rgb(255,153,153)",          "rgb(255,153,153)",          "rgb(255,153,153)",          "rgb(255,153,153)",          "rgb(255,153,153)",   "rgb(255,153,153)"],
  [ColorId.color_chart_ind_9]:   ["rgb(210,180,140)",          "rgb(210,180,140)",          "rgb(210,180,140)",          "rgb(210,180,140)",          "rgb(210,180,140)",   "rgb(210,180,140)"],
  [ColorId.color_chart_ind_10]:  ["rgb(0,102,51)",             "rgb(0,102,51)",             "rgb(0,102,51)",             "rgb(202,255,14)",           "rgb(0,102,51)",      "rgb(0,102,51)"],
  [ColorId.color_chart_ind_11]:  ["rgb(128,0,128)",            "rgb(128,0,128)",            "rgb(128,0,128)",            "rgb(128,0,128)",            "rgb(128,0,128)",     "rgb(128,0,128)"],
  [ColorId.color_chart_ind_12]:  ["rgb(192,192,192)",          "rgb(192,192,192)",          "rgb(128,128,128)",          "rgb(192,192,192)",          "rgb(192,192,192)",   "rgb(192,192,192)"],
  [ColorId.color_chart_go_1]:    ["rgb(255,127,39)",           "rgb(255,255,0)",            "rgb(255,255,0)",            "rgb(255,255, 0)",           "rgb(255,255, 0)",    "rgb(255,255, 0)"],
  [ColorId.color_chart_go_2]:    ["rgb(0,0,0)",                "rgb(192,192,192)",          "rgb(0,0,0)",                "rgb(0,0,0)",                "rgb(255,173,91)",    "rgb(255,173,91)"],
  [ColorId.color_chart_go_3]:    ["rgb(128,128,128)",          "rgb(255,0,0)",              "rgb(128,128,128)",          "rgb(0,0,0)",                "rgb(128,128,128)",   "rgb(128,128,128)"],
  [ColorId.color_chart_go_4]:    ["rgb(255,0,0)",              "rgb(255,0,0)",              "rgb(255,0,0)",              "rgb(255,0,0)",              "rgb(232,86,65)",     "rgb(255,0,0)"],
  [ColorId.color_chart_go_5]:    ["rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(0,0,0)",                "rgb(255,255,255)",          "rgb(21,34,50)",      "rgb(0,0,0)"],
};

/** The default colour text of the id in that scheme: 1 white, 2 black, 3 grey, 4 green, 5 dark blue. */
export function get_default_color(scheme: number, id: number): string {
  // Undefined for a number in the gaps between the groups, such as 30.
  const row = colors[id];
  // Schemes count from 1, columns from 0. A scheme outside 1 to 5 falls to the last column: for id
  // 2, scheme 5 reads column 4, rgb(0,209,126), while scheme 0 or 9 gives rgb(31,197,0).
  return row ? (row[scheme - 1] ?? row[5]) : "rgb(0,0,0)";
}

/** Red, green and blue of a hexadecimal colour text with three or six digits. */
export function hexToRgb(text: string): { r: number; g: number; b: number } | null {
  // The first group is filled by three digits, the second by six, in either case and with or
  // without the hash. Other lengths, such as eight digits with alpha, give null.
  const digits = /^#?(?:([0-9a-f]{3})|([0-9a-f]{6}))$/i.exec(text);
  if (!digits) return null;
  // Three digits are doubled one by one: 1af becomes 11aaff.
  const six = digits[2] ?? digits[1].replace(/./g, "$&$&");
  const value = Number.parseInt(six, 16);
  // Six digits fill at most 24 bits, so red needs no mask after the shift. 11aaff gives 17, 170
  // and 255.
  return { r: value >> 16, g: (value >> 8) & 255, b: value & 255 };
}

/** The colour as the signed 32-bit alpha-red-green-blue number that the chart view takes; none for a text it cannot read. */
export function colorValue(text: string): number | undefined {
  // Takes whole numbers without a sign, with spaces allowed around them, and nothing before or
  // after.
  const parts = /^rgb\(\s*(\d+)\s*,\s*(\d+)\s*,\s*(\d+)\s*\)$/.exec(text);
  const rgb = parts
    ? { r: +parts[1], g: +parts[2], b: +parts[3] }
    : hexToRgb(text === "black" ? "#000" : text);
  // The pattern lets 256 and more through. Shifted, such a part would spill into its neighbour: a
  // green of 256 would set the lowest bit of red. Hexadecimal parts cannot exceed 255.
  if (!rgb || Math.max(rgb.r, rgb.g, rgb.b) > 255) return undefined;
  // Alpha is full, which sets the sign bit, so a result is negative and never 0: white is -1,
  // black -16777216 and rgb(0,128,0) -16744448.
  return (255 << 24) | (rgb.r << 16) | (rgb.g << 8) | rgb.b;
}
