import { fromRate } from "#/core/format";
import { cssColor } from "../color";
import type { Indicator } from "../indicators/Indicator";
import type { ChartState } from "../model/ChartState";
import type { Pane } from "../model/pane";
import type { Area } from "../objects/geometry";
import type { Brush } from "./Brush";
import { exactText } from "./priceMargin";

const CAPTION = 13;
const TEXT = 11;
const ROW = 14;
const GAP = 7;
/** The room of the mark before a value. */
const MARK = 9;

interface Word {
  readonly text: string;
  readonly size: number;
  /** The colour of the line whose value this is. Many of them are too faint to write in. */
  readonly mark?: string;
}

/** A name or a value at the upper left of a pane. */
export type LegendEntry = Word & Area;

type Ruler = Pick<Brush, "font" | "widthOf">;

/**
 * The pane's caption and the names of its indicators, as many as it has room for, with their values at the crosshair
 * or else at the newest bar.
 */
export function legendOf(ruler: Ruler, state: ChartState, pane: Pane): LegendEntry[] {
  const { axis, caption, hasIcon, crosshairBar } = state;
  const { top, bottom, isPrice, indicators } = pane;
  const entries: LegendEntry[] = [];
  const start = axis.left + 8;
  const lowest = isPrice ? (top + bottom) / 2 : bottom - ROW / 2;
  let y = top + Math.min(Math.max((bottom - top) / 5, ROW / 2 + 1), 14, (bottom - top) / 2);
  let x = start;

  const widthOf = ({ text, size, mark }: Word) => {
    ruler.font(size);
    return (mark ? MARK : 0) + ruler.widthOf(text);
  };
  const fits = (words: readonly Word[]) =>
    words.reduce((right, word) => right + GAP + widthOf(word), x - GAP) <= axis.right - 4;
  const nextRow = (space = 0) => {
    x = start;
    y += ROW + space;
  };
  const write = (word: Word) => {
    const right = x + widthOf(word);
    entries.push({ ...word, left: x, right, top: y - ROW / 2, bottom: y + ROW / 2 });
    x = right + GAP;
  };
  const flow = (words: readonly Word[], limit: number) => {
    if (x > start && !fits(words) && y + ROW <= limit) nextRow();
    for (const word of words) {
      if (!fits([word])) nextRow();
      if (y <= Math.max(limit, entries[0].bottom)) write(word);
    }
  };

  let prices = isPrice && crosshairBar !== undefined ? barValues(state, crosshairBar) : [];
  if (isPrice) {
    if (hasIcon) x += 22;
    write({ text: caption, size: CAPTION });
    if (fits(prices)) {
      prices.forEach(write);
      prices = [];
    }
    nextRow(4);
  }
  for (const indicator of indicators) {
    if (isPrice && y > lowest) break;
    write({ text: indicator.name, size: TEXT });
    flow(indicatorValues(state, pane, indicator), lowest);
    nextRow();
  }
  // Below all names, so that none of them moves when the crosshair comes.
  flow(prices, bottom - ROW / 2);
  return entries;
}

function barValues({ bars, precision }: ChartState, index: number): Word[] {
  if (!(index >= 0 && index <= bars.last)) return [];
  return Object.entries({ O: bars.open, H: bars.high, L: bars.low, C: bars.close }).map(([name, column]) => ({
    text: `${name} ${fromRate(column[index], precision)}`,
    size: TEXT,
  }));
}

function indicatorValues(state: ChartState, pane: Pane, { plots }: Indicator): Word[] {
  const { bars, crosshairBar } = state;
  return plots.flatMap((plot) => {
    // A line that is shifted to the left ends before the newest bar: its present value is its last.
    const i = crosshairBar === undefined ? bars.last - Math.max(plot.shift, 0) : crosshairBar - plot.shift;
    if (plot.kind === "cloud" || !(i >= 0 && i <= bars.last) || Number.isNaN(plot.values[i])) return [];
    const pen = plot.kind === "histogram" ? plot.pens[plot.pick(i)] : plot.pen;
    return { text: exactText(state, pane, plot.values[i]), size: TEXT, mark: pen.color };
  });
}

/** What has to be drawn again for another legend: nothing, a part of the pane, or all, as other texts give way to it. */
export function legendChange(
  before: readonly LegendEntry[],
  now: readonly LegendEntry[],
): Area | "all" | undefined {
  const isMoved = (a: Area, b: Area) => a.left !== b.left || a.right !== b.right || a.top !== b.top;
  if (before.length !== now.length || now.some((entry, k) => isMoved(entry, before[k]))) return "all";
  const changed = now.filter(({ text, mark }, k) => text !== before[k].text || mark !== before[k].mark);
  if (changed.length === 0) return undefined;
  return {
    left: Math.min(...changed.map(({ left }) => left)) - 1,
    right: Math.max(...changed.map(({ right }) => right)) + 1,
    top: changed[0].top,
    bottom: changed[changed.length - 1].bottom,
  };
}

export function paintLegend(brush: Brush, { colors }: ChartState, entries: readonly LegendEntry[]): void {
  const { context } = brush;
  context.fillStyle = cssColor(colors.backGroundColor, 0.7) ?? "";
  for (const { left, top, right, bottom } of entries) brush.box(left - GAP / 2, top, right + GAP / 2, bottom);
  for (const { text, size, mark, left, top, bottom } of entries) {
    const y = (top + bottom) / 2;
    if (mark) {
      context.fillStyle = mark;
      brush.box(left, y - 3.5, left + 6, y + 2.5);
    }
    brush.font(size);
    context.fillStyle = cssColor(colors.textColor) ?? "";
    brush.text(text, mark ? left + MARK : left, y);
  }
}
