/*
 * Stands between one chart model and the one view that draws it. The constructor takes a snapshot
 * of the chart and the market as the view's inputs; once the view hands over its commands through
 * setStockChartRef, later changes are pushed through those commands. Reports come back through
 * handleChange and end in the model, its objects or the page. Both directions first check that the
 * chart still points at this bridge's view, so calls for a view that was let go do nothing.
 */
import type { Root } from "#/app/kit/root";
import { Operation } from "#/chart/enums";
import type { IGraphObject } from "#/chart/objects/IGraphObject";
import type { ChartCommands } from "#/chart/view/commands";
import type { ChartEvent, ChartInputs } from "#/chart/view/inputs";
import { rateIs_NL } from "#/core/nulls";
import type { Chart } from "../model/Chart";
import { chartColors } from "./colors";
import { getGraphObgectParams, getIndicatorsParams, type Market, viewInputs } from "./inputs";
import { getOrders, getPositions } from "./tradeLevels";
import { updateChartState } from "./updateChartState";

/** Ids of object reports that name no object. */
const SAVE = "";
const SPECIFICATION = "-2";

export interface BridgeOwner {
  readonly root: Root;
  /** The bridge of the view that is shown. */
  bridge: StockChartScreen | undefined;
  setGOLongPressMenu(gobject: IGraphObject): void;
}

/** Joins one view to a chart: gives it its inputs, passes the market on to it and takes its reports. */
export class StockChartScreen {
  /**
   * Built once, in the constructor. Later quotes, bars, levels and colours don't change it but go
   * out as commands.
   */
  readonly inputs: ChartInputs;
  private commands: ChartCommands | undefined;
  /** The last bid that the view was told. */
  private quote = 0;

  constructor(
    private readonly chart: Chart,
    private readonly page: BridgeOwner,
  ) {
    this.inputs = viewInputs(chart, this.market);
  }

  /** None once the chart has let go of the view, which may stand on the page a moment longer. */
  private get view(): ChartCommands | undefined {
    // When another bridge has put its own commands on the chart, the two differ and this bridge
    // falls silent. Before any view has come, the result is undefined either way.
    return this.chart.stockChartRef === this.commands ? this.commands : undefined;
  }

  /**
   * Gathered anew at each read. Orders of all instruments lie in one store and are filtered by
   * currency, while positions are already kept per instrument.
   */
  private get market(): Market {
    const { storage } = this.page.root.kernel;
    const { currency } = this.chart;
    const { ask, positions } = storage.getCurrency(currency);
    const orders = [...storage.orders.values()].filter(({ idCurrency }) => idCurrency === currency);
    return { ask, orders, positions: [...positions.values()] };
  }

  /** The view stands and has not drawn yet, or it has gone. */
  readonly setStockChartRef = (commands: ChartCommands | null): void => {
    // A null arrives when the view goes. It clears the chart's reference only if that is still
    // this bridge's view, so a late null can't cut off a newer view.
    if (commands) {
      this.chart.stockChartRef = this.commands = commands;
      this.page.bridge = this;
      commands.showGoObjects(this.page.root.kernel.show_gobjects);
    } else if (this.view) this.chart.stockChartRef = undefined;
  };

  onQuote(): void {
    const { view } = this;
    if (!view) return;
    const { bid, ask } = this.page.root.kernel.getCurrency(this.chart.currency);
    // Only a changed bid is passed on: if 1.25 comes twice, the second is dropped. A null rate is
    // dropped too, before it can be remembered.
    if (bid === this.quote || rateIs_NL(bid)) return;
    this.quote = bid;
    view.onQuote({ bid, ask });
  }

  onNewBar(): void {
    const { storage } = this.page.root.kernel;
    const { currency, interval } = this.chart;
    const { time, openPrice, highPrice, lowPrice, closePrice, volume } = storage.getCurrentBar(
      currency,
      interval,
    );
    const closePriceAsk = storage.getCurrency(currency).ask;
    // The bar already brings this price to the view, so a following quote with the same bid is not
    // sent again.
    this.quote = closePrice;
    this.view?.onNewBar({ date: time, openPrice, highPrice, lowPrice, closePrice, closePriceAsk, volume });
  }

  /**
   * Sends the full lists, not differences: when one of three orders is gone, the view gets the two
   * that remain.
   */
  updateLevels(): void {
    const { view } = this;
    if (!view) return;
    const { orders, positions } = this.market;
    const colors = chartColors(this.chart);
    view.updateOrders(getOrders(orders, colors));
    view.updatePositions(getPositions(positions, colors));
  }

  updateColors(): void {
    this.view?.updateColors({
      chartColors: chartColors(this.chart),
      goParams: getGraphObgectParams(this.chart, Operation.update),
      indicatorParams: getIndicatorsParams(this.chart, Operation.update),
    });
  }

  /**
   * An arrow field, so it keeps its this when passed on as a bare callback.
   */
  readonly handleChange = (event: ChartEvent): void => {
    if (!this.view) return;
    const { chart, page } = this;
    const { action, id } = event;
    // Undefined when no object has the id; object events and long presses then have no effect.
    const gobject = chart.panes.gobjects.find((one) => one.id === id);
    if (action === "updateChartState") updateChartState(chart, event);
    else if (action === "graphObjectEvent") {
      if (id === SAVE) chart.saveStates();
      else if (id === SPECIFICATION) page.root.showInstrumentInfo(chart.currency);
      else gobject?.setParams(id, event);
    } else if (action === "graphObjectLongPressEvent" && gobject) {
      gobject.onLongPress();
      page.setGOLongPressMenu(gobject);
    }
  };
}
