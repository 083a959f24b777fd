/*
 * Stands in for the chart page when dialogs are tested. Models live in a plain array from which
 * the frames are worked out on each reading, and requests to add or sort are merely recorded in
 * `asked`, where a test can look them up.
 */
import { get_default_color } from "#/chart/colors";
import type { TChartType } from "#/chart/enums";
import { IChart } from "#/chart/indicators/IChart";
import { type IndicatorKind, indicatorKindOf } from "#/chart/indicators/kinds";
import type { ChartHost } from "#/chart/page/ChartHost";

/**
 * Shared by all hosts of the module, so each gets a section of its own, LOGIN_user0, LOGIN_user1
 * and so on, and reads nothing that another one stored.
 */
let logins = 0;

/** A chart page that only keeps its indicators, of a login that has stored nothing yet. */
export class TestHost {
  readonly section = `LOGIN_user${logins++}`;
  readonly root = {
    kernel: {
      getLoginPreferences: () => this.section,
      chart_scheme_index: 5,
      getDefaultColor: (id: number): string => get_default_color(this.root.kernel.chart_scheme_index, id),
    },
  };
  models: IChart[] = [];
  /** What else it was asked for. */
  readonly asked: unknown[][] = [];

  get chartView(): ChartHost {
    return this as unknown as ChartHost;
  }

  /**
   * The chart's own frame comes first even when it is empty; each model with its own pane then
   * gets a frame to itself.
   */
  get draw_frames() {
    return [
      { isChartFrame: true, indicators: this.models.filter((model) => !model.isHasWindow()) },
      ...this.models
        .filter((model) => model.isHasWindow())
        .map((model) => ({ isChartFrame: false, indicators: [model] })),
    ];
  }

  add(kind: TChartType, id = this.models.length + 1): IChart {
    const model = Object.assign(new IChart(indicatorKindOf(kind) as IndicatorKind, this.root.kernel), { id });
    this.models.push(model);
    return model;
  }

  /**
   * Without a model one is added first, so `apply` runs on a model the host already holds.
   */
  commitIndicator(kind: TChartType, model: IChart | undefined, apply: (model: IChart) => void): void {
    apply(model ?? this.add(kind));
  }

  deleteIndicator(model: IChart): void {
    this.models = this.models.filter((other) => other !== model);
  }

  addIndicator = (...given: unknown[]) => this.asked.push(["addIndicator", ...given]);
  sortIndicators = (ids: number[]) => this.asked.push(["sortIndicators", ids]);
  sortIndicatorsFrames = (ids: number[]) => this.asked.push(["sortIndicatorsFrames", ids]);
}
