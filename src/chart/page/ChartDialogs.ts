import type { Root } from "#/app/kit/root";
import { Operation, type TChartType } from "#/chart/enums";
import { IChart } from "#/chart/indicators/IChart";
import { indicatorKindOf } from "#/chart/indicators/kinds";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import { hasOwnPane } from "#/chart/view/indicators/kinds";
import { type ChartHost, MOST_INDICATORS } from "./ChartHost";
import type { Chart } from "./model/Chart";

/** The price pane counts. */
const MOST_PANES = 10;

/** The screen that lies over the page, with what it was opened for. */
export type ChartModal =
  | { readonly screen: "gobjects" | "add_indicators" | "edit_indicators" }
  | { readonly screen: "gobject"; readonly gobject: IGraphObject }
  | { readonly screen: "indicator"; readonly kind: TChartType; readonly indicator: IChart | undefined }
  | { readonly screen: "too_many"; readonly message: string };

/** The lists and dialogs of one chart: which is open, and what they do to the chart. They end with it. */
export class ChartDialogs implements ChartHost {
  modal: ChartModal | undefined;

  constructor(
    readonly chart: Chart,
    readonly root: Root,
    private readonly redraw: () => void,
  ) {}

  get draw_frames() {
    return this.chart.panes.draw_frames;
  }

  getCurrencyFullName(): string {
    return this.chart.name;
  }

  show(modal: ChartModal | undefined): void {
    this.modal = modal;
    this.redraw();
  }

  /** A list leaves to the chart and a dialog to its list, but an object's that was committed to the chart. */
  readonly cancel = (committed?: boolean): void => {
    const screen = this.modal?.screen;
    if (screen === "gobject" && committed !== true) this.show({ screen: "gobjects" });
    else if (screen === "indicator" || screen === "too_many") this.show({ screen: "edit_indicators" });
    else this.show(undefined);
  };

  /** The line is lost. A dialog stays, with what the user has entered. */
  closeLists(): void {
    const screen = this.modal?.screen;
    if (screen !== "gobject" && screen !== "indicator") this.show(undefined);
  }

  // objects

  changeSelectedGObject(gobject: IGraphObject, selected: boolean): void {
    gobject.setSelected(selected);
    this.redraw();
  }

  editGObject(gobject: IGraphObject): void {
    this.show({ screen: "gobject", gobject });
  }

  deleteGObject(gobject: IGraphObject): void {
    this.chart.deleteGObject(gobject);
    this.redraw();
  }

  // indicators

  setIndicators(): void {
    this.show({ screen: this.chart.panes.indicators.length > 0 ? "edit_indicators" : "add_indicators" });
  }

  addIndicator(kind: TChartType, indicator?: IChart): void {
    const message = indicator ? undefined : this.limitFor(kind);
    if (message) this.show({ screen: "too_many", message });
    else this.show(indicatorKindOf(kind) && { screen: "indicator", kind, indicator });
  }

  private limitFor(kind: TChartType): string | undefined {
    if (hasOwnPane(kind) && this.draw_frames.length >= MOST_PANES) return "IDS_TOO_MANY_DET_INDICATORS";
    return this.chart.panes.indicators.length >= MOST_INDICATORS ? "IDS_TOO_MANY_INDICATORS" : undefined;
  }

  commitIndicator(type: TChartType, indicator: IChart | undefined, apply: (model: IChart) => void): void {
    const kind = indicatorKindOf(type);
    if (!kind) return;
    const model = indicator ?? new IChart(kind, this.chart);
    apply(model);
    if (indicator) this.chart.setIndicator(Operation.update, model);
    else this.chart.addIndicator(model);
    this.redraw();
  }

  deleteIndicator(indicator: IChart): void {
    this.chart.deleteIndicator(indicator);
    this.redraw();
  }

  sortIndicators(ids: readonly number[]): void {
    this.chart.sortIndicators(ids);
    this.redraw();
  }

  sortIndicatorsFrames(ids: readonly number[]): void {
    this.chart.sortIndicatorsFrames(ids);
    this.redraw();
  }
}
