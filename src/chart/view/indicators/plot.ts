import { cssColor } from "../color";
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

type Values = Readonly<Record<string, unknown>>;

/** The two records of an indicator's parameter text. Any member may be missing or beyond all measure. */
export class Settings {
  constructor(
    readonly view: Values,
    readonly data: Values,
  ) {}

  real(key: string): number {
    const value = this.data[key];
    return typeof value === "number" ? value : Number.NaN;
  }

  whole(key: string): number {
    return Math.trunc(this.real(key));
  }

  /** The shift of the whole indicator; 0 where it has none. */
  get offset(): number {
    return this.whole("offset") || 0;
  }

  /** The look under the keys with that ending, or what the whole indicator shares. */
  pen(name = ""): Pen {
    const { view } = this;
    const width = Number(view[`width${name}`] ?? view.width ?? 1);
    return {
      color: cssColor(view[`color${name}`] ?? view.color) ?? "#808080",
      width: width >= 1 && width <= 10 ? width : 1,
      dashed: (view[`style${name}`] ?? view.style ?? 0) !== 0,
    };
  }

  line(values: Column, name = "", shift = this.offset): Line {
    return { kind: "line", values, shift, pen: this.pen(name) };
  }

  histogram(values: Column, names: readonly string[], pick: (i: number) => number = () => 0): Histogram {
    return { kind: "histogram", values, shift: this.offset, pens: names.map((name) => this.pen(name)), pick };
  }
}
