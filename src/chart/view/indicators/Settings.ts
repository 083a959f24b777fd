import { cssColor } from "../color";
import type { Values } from "../params";
import type { Histogram, Line, Pen } from "./plot";
import type { Column } from "./sheet";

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
