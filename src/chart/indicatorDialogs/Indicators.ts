import { Screen } from "#/app/kit/Screen";
import type { TChartType } from "#/chart/enums";
import type { IChart } from "#/chart/indicators/IChart";
import { type ChartListProps, MOST_INDICATORS } from "#/chart/page/ChartHost";
import { REG_FRAME_INDICATORS_ORDER, REG_INDICATORS_ORDER } from "#/connection/settings/names";
import { messageBox } from "#/core/dialogs";
import { loadString } from "#/core/strings";
import { OrderedList } from "./OrderedList";

/** The chart's indicators: to order, to open, to delete, and to add another. */
export class Indicators extends Screen<ChartListProps> {
  readonly overPrices = this.listOf(REG_INDICATORS_ORDER, true);
  readonly inPanes = this.listOf(REG_FRAME_INDICATORS_ORDER, false);
  /** The catalogue lies over the list. */
  adding = false;

  override async shown(): Promise<void> {
    await Promise.all([this.overPrices.load(), this.inPanes.load()]);
    this.redraw();
  }

  /** For screen readers: twins are told apart by their places. */
  nameOf(model: IChart): string {
    const name = model.getChartName();
    const twins = [...this.overPrices.rows, ...this.inPanes.rows].filter(
      (row) => row.getChartName() === name,
    );
    return twins.length > 1 ? `${name} ${twins.indexOf(model) + 1}` : name;
  }

  onDragEnd(rows: IChart[]): void {
    this.owner.chartView.sortIndicators(this.overPrices.save(rows));
    this.redraw();
  }

  onFrameDragEnd(rows: IChart[]): void {
    this.owner.chartView.sortIndicatorsFrames(this.inPanes.save(rows));
    this.redraw();
  }

  editIndicator(model: IChart): void {
    this.owner.chartView.addIndicator(model.getChartType(), model);
  }

  deleteIndicator(model: IChart): void {
    this.owner.chartView.deleteIndicator(model);
    // The next new indicator may get this id, and must not inherit its place.
    this.saveOrders();
    this.redraw();
  }

  setAdding(adding: boolean): void {
    this.adding = adding;
    this.redraw();
  }

  /** The page has limits of its own, over all panes. */
  addIndicator(kind: TChartType): void {
    if (this.overPrices.rows.length >= MOST_INDICATORS) messageBox(loadString("IDS_TOO_MANY_INDICATORS"));
    else this.owner.chartView.addIndicator(kind);
  }

  commit(): void {
    this.saveOrders();
    this.owner.cancel();
  }

  private saveOrders(): void {
    this.overPrices.save();
    this.inPanes.save();
  }

  private listOf(key: string, ofPricePane: boolean): OrderedList {
    return new OrderedList(this.owner.chartView.root.kernel.getLoginPreferences(), key, () =>
      this.owner.chartView.draw_frames.flatMap((pane) =>
        pane.isChartFrame === ofPricePane ? pane.indicators : [],
      ),
    );
  }
}
