import type { IChart } from "#/chart/indicators/IChart";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { PRICE_PANE } from "#/chart/view/model/ChartState";
import { TIMES_HEIGHT } from "#/chart/view/model/timeAxis";
import { rateIs_NL, rateSet_NL } from "#/core/nulls";

/** Left free above and below the prices. */
const MARGIN = 5;

/** One band of the chart: its indicator, the objects drawn in it, its height and its price scale. */
export class DrawFrame {
  readonly isChartFrame: boolean = false;
  indicators: IChart[] = [];
  gobject_list: IGraphObject[] = [];

  /** Its part of the chart's height. */
  share = 0.3;
  top = 0;
  bottom = 0;

  autoscale = true;
  /** The manual scale: the price in the middle, and the span at factor 1, which the factor divides. */
  scroll_pos = 0;
  scroll_height = 0;
  scale_factor = 1;
  /** The automatic range. */
  private min = rateSet_NL();
  private max = rateSet_NL();

  getTag(): string {
    return this.indicators[0]?.tag ?? "";
  }

  getCaption(): string {
    return this.indicators[0]?.getChartName() ?? "";
  }

  /** The scale as the view takes it. */
  getFrameParams() {
    return {
      autoscale: this.autoscale,
      scalefactor: this.scale_factor,
      scrollpos: this.scroll_pos,
      scrollheight: this.scroll_height,
    };
  }

  /** Takes the range of its visible values; without any it is 0 to 1. */
  recalcMaxMin({ max, min } = { max: rateSet_NL(), min: rateSet_NL() }): void {
    if (rateIs_NL(max) || rateIs_NL(min) || (max === 0 && min === 0)) [this.min, this.max] = [0, 1];
    else {
      const spread = max === min ? min * 0.005 : 0;
      [this.min, this.max] = [min - spread, max + spread];
    }
    this.scroll_height ||= this.max - this.min;
  }

  /** The price at a height of the chart area. */
  getValue(y: number): number {
    const lower = this.bottom - MARGIN;
    const inner = lower - (this.top + TIMES_HEIGHT + MARGIN);
    if (inner === 0) return this.max;
    const up = (lower - y) / inner;
    if (this.autoscale) return this.min + up * (this.max - this.min);
    return this.scroll_pos + ((up - 0.5) * this.scroll_height) / this.scale_factor;
  }
}

/** The pane of the prices and of the indicators that are drawn over them. */
export class BarFrame extends DrawFrame {
  override readonly isChartFrame = true;
  override share = 1;

  constructor(override readonly getCaption: () => string) {
    super();
  }

  override getTag(): string {
    return PRICE_PANE;
  }
}
