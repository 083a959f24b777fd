import type { Column } from "./sheet";

/** One look of a plot; what is drawn as coloured bars has several. */
export interface Pen {
  readonly color: string;
  /** In CSS pixels. */
  readonly width: number;
  readonly dashed: boolean;
}

interface Plotted {
  readonly values: Column;
  /** How many bars to the right of its own bar a value stands. */
  readonly shift: number;
}

export interface Line extends Plotted {
  readonly kind: "line";
  readonly pen: Pen;
}

/** Bars from zero. `pick` tells the pen of a bar. */
export interface Histogram extends Plotted {
  readonly kind: "histogram";
  readonly pens: readonly Pen[];
  readonly pick: (i: number) => number;
}

export interface Dots extends Plotted {
  readonly kind: "dots";
  readonly pen: Pen;
}

/** Arrow heads that point away from the bars. */
export interface Marks extends Plotted {
  readonly kind: "marks";
  readonly pen: Pen;
  readonly up: boolean;
  /** How many bars back a new price can still change a mark. */
  readonly reach: number;
}

/** The area between two lines, coloured by the one that is above. */
export interface Cloud extends Plotted {
  readonly kind: "cloud";
  readonly other: Column;
  readonly pens: readonly [above: Pen, below: Pen];
}

export type Plot = Line | Histogram | Dots | Marks | Cloud;
