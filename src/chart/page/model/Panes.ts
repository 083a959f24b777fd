import type { IChart } from "#/chart/indicators/IChart";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { shareRemoved, shareWithNew } from "#/chart/view/model/layout";
import { type BarFrame, DrawFrame } from "./DrawFrame";

/** The panes of a chart and what they hold. The view keeps its own by the same rules. */
export class Panes {
  /** From top to bottom, the price pane first. */
  draw_frames: DrawFrame[];
  /** New objects go there. */
  current_frame: DrawFrame;

  constructor(readonly chart_frame: BarFrame) {
    this.draw_frames = [chart_frame];
    this.current_frame = chart_frame;
  }

  get gobjects(): IGraphObject[] {
    return this.draw_frames.flatMap((pane) => pane.gobject_list);
  }

  get indicators(): IChart[] {
    return this.draw_frames.flatMap((pane) => pane.indicators);
  }

  byTag(tag: unknown): DrawFrame | undefined {
    return this.draw_frames.find((pane) => pane.getTag() === tag);
  }

  getIndicatorsNextId(): number {
    return 1 + Math.max(0, ...this.indicators.map(({ id }) => id));
  }

  /** Over the prices, or in a new pane at the bottom. */
  addIndicator(indicator: IChart): void {
    if (!indicator.isHasWindow()) {
      this.chart_frame.indicators.push(indicator);
      return;
    }
    const pane = new DrawFrame();
    pane.indicators.push(indicator);
    this.draw_frames.push(pane);
    shareWithNew(this.draw_frames);
  }

  /** A pane of its own goes with it, and so do the objects there. */
  deleteIndicator(indicator: IChart): void {
    const pane = this.draw_frames.find(({ indicators }) => indicators.includes(indicator));
    if (!pane) return;
    if (pane.isChartFrame) {
      pane.indicators = pane.indicators.filter((other) => other !== indicator);
      return;
    }
    this.draw_frames = this.draw_frames.filter((other) => other !== pane);
    this.current_frame = this.chart_frame;
    shareRemoved(this.draw_frames, pane.share);
  }

  deleteGObject(gobject: IGraphObject): void {
    for (const pane of this.draw_frames) {
      pane.gobject_list = pane.gobject_list.filter((other) => other !== gobject);
    }
  }

  sortIndicators(ids: readonly number[]): void {
    this.chart_frame.indicators = sortListed(this.chart_frame.indicators, ids, ({ id }) => id);
  }

  sortIndicatorsFrames(ids: readonly number[]): void {
    const [prices, ...below] = this.draw_frames;
    this.draw_frames = [prices, ...sortListed(below, ids, ({ indicators }) => indicators[0].id)];
  }
}

/** Those that are listed change places among themselves; the others stay where they are. */
function sortListed<Item>(items: readonly Item[], ids: readonly number[], idOf: (item: Item) => number) {
  const turn = (item: Item) => ids.indexOf(idOf(item));
  const listed = items.filter((item) => turn(item) >= 0).sort((one, other) => turn(one) - turn(other));
  return items.map((item) => (turn(item) < 0 ? item : (listed.shift() as Item)));
}
