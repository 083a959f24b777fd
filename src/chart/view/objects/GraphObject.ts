/*
 * Turns parameter texts into chart objects and these back into reports. Reading merges a text over
 * the raw values of an earlier object and makes anchors with times in seconds, using NaN where a
 * value is missing; the constructor derives the drawing fields from the merge. After a move only
 * the anchors and the tag are current, while the raw values are carried along for the next merge.
 */
import { PS_SOLID } from "#/chart/enums";
import { parseLevels } from "#/chart/objects/levels";
import { toRate } from "#/core/format";
import { rateSet_NL } from "#/core/nulls";
import { TTime } from "#/core/time";
import { cssColor } from "../color";
import type { Params, Values } from "../params";
import { type Anchor, type ObjectKind, objectKinds } from "./kinds";

/** What the page learns of an object that was moved or selected. */
export type ObjectReport = Record<string, string | number | boolean>;

function seconds(packed: unknown): number {
  const time = new TTime();
  if (typeof packed === "number") time.put(packed);
  return time.valid ? time.toSeconds() : Number.NaN;
}

function packed(seconds: number): number {
  const time = new TTime();
  time.gmtime(seconds);
  return time.get();
}

/**
 * Entries pair a level with a flag: 0.5 with 1 stays, 0.618 with 0 is dropped.
 */
const activeLevels = (text: unknown): number[] =>
  [...parseLevels(String(text ?? ""))].flatMap(([value, flag]) => (flag === 1 ? [value] : []));

/** A graphical object as the chart shows it. Made anew for every change. */
export class GraphObject {
  readonly kind: ObjectKind;
  readonly id: string;
  readonly type: number;
  readonly selected: boolean;
  readonly ray: boolean;
  readonly showValue: boolean;
  readonly levels: readonly number[];
  readonly color: string;
  readonly secondColor: unknown;
  readonly handleColor: string;
  readonly width: number;
  readonly dashed: boolean;

  private constructor(
    readonly view: Values,
    readonly data: Values,
    readonly anchors: readonly Anchor[],
    readonly tag: string,
  ) {
    this.type = Number(data.type);
    this.kind = objectKinds[this.type];
    this.id = String(data.id);
    this.selected = view.selected === true;
    this.ray = data.ray === true;
    this.showValue = data.showValue === true;
    this.levels = activeLevels(data.levels ?? view.levels);
    this.color = cssColor(view.bcolor) ?? "#808080";
    this.secondColor = view.fcolor;
    // Falls back on color, which must be set by then.
    this.handleColor = cssColor(view.pcolor) ?? this.color;
    // Zero, negative or unreadable widths become 1 and 14 becomes 10, while 0.5 stays.
    this.width = Number(view.bwidth) > 0 ? Math.min(Number(view.bwidth), 10) : 1;
    this.dashed = (view.style ?? PS_SOLID) !== PS_SOLID;
  }

  /** Reads a parameter text. What is missing there is taken from the object as it was. */
  static read(params: Params, before?: GraphObject): GraphObject | undefined {
    const data = { ...before?.data, ...params.data };
    const kind = objectKinds[Number(data.type)];
    // Checked after the merge, so an update may omit type and id if there is an object before.
    if (!kind || data.id === undefined) return undefined;
    const anchors = kind.places.map((_, k): Anchor => {
      // Taken from the new text alone: the merged data still has the values from before a move and
      // would undo it.
      const { [`time${k}`]: time, [`rate${k}`]: rate } = params.data;
      const old = before?.anchors[k];
      return {
        time: old && time === undefined ? old.time : seconds(time),
        price: old && rate === undefined ? old.price : toRate(String(rate ?? "")),
      };
    });
    const tag = String(data.frameTag || before?.tag || "");
    return new GraphObject({ ...before?.view, ...params.view }, data, anchors, tag);
  }

  moved(anchors: readonly Anchor[], tag = this.tag): GraphObject {
    return new GraphObject(this.view, this.data, anchors, tag);
  }

  /**
   * The flag goes into view, because the constructor reads it there and a later merge carries it
   * on.
   */
  chosen(selected: boolean): GraphObject {
    return new GraphObject({ ...this.view, selected }, this.data, this.anchors, this.tag);
  }

  report(): ObjectReport {
    const report: ObjectReport = { id: this.id, frameTag: this.tag, selected: this.selected };
    // A rectangle's second price goes out as LowerRate, a trend line's as rate1; times stay
    // numbered.
    this.anchors.forEach(({ time, price }, k) => {
      report[`time${k}`] = packed(time);
      report[this.kind.priceKeys?.[k] ?? `rate${k}`] = Number.isNaN(price) ? rateSet_NL() : price;
    });
    return report;
  }
}
