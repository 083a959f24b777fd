/*
 * Translates the chart model and the account's market into the plain structure that a view is
 * created with. Objects and indicators are also exported on their own, because the bridge sends
 * them again when colours change; the operation argument tells the two uses apart. Nothing here
 * changes the model.
 */
import { Operation } from "#/chart/enums";
import type { ChartInputs, IndicatorEntry, ObjectEntry } from "#/chart/view/inputs";
import type { TOrder, TPosition } from "#/protocol/model/positions";
import { type Chart, DRAW_TYPES } from "../model/Chart";
import { VISIBLE_BARS } from "../model/TimeScale";
import { chartColors } from "./colors";
import { getOrders, getPositions } from "./tradeLevels";

const BORDER_WIDTH = 1.05;
const ACTIVE_BORDER_WIDTH = 1.75;

/**
 * The markup must be encoded because the # of its colours would otherwise begin the URL's fragment
 * and cut the image short.
 */
const infoImage = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 18 18"><circle cx="9" cy="9" r="8" fill="none" stroke="#3da8e4" stroke-width="1.5"/><path d="M9 8v5M9 5v1" stroke="#3da8e4" stroke-width="1.8"/></svg>',
)}`;

/** What the account has in the chart's instrument. */
export interface Market {
  readonly ask: number;
  /**
   * Must already be narrowed to the chart's instrument, since nothing below filters by it.
   */
  readonly orders: readonly TOrder[];
  readonly positions: readonly TPosition[];
}

/**
 * Gives one entry for each object, in the order of the panes' list, all with the same operation.
 */
export const getGraphObgectParams = ({ panes }: Chart, operation: Operation): ObjectEntry[] =>
  panes.gobjects.map((gobject) => ({ operation, params: gobject.getParams() }));

/**
 * Flattens the panes into one list, pane by pane. Two indicators in one pane give two entries with
 * equal frameParams, and a pane without indicators gives none.
 */
export const getIndicatorsParams = ({ panes }: Chart, operation: Operation): IndicatorEntry[] =>
  panes.draw_frames.flatMap((pane) =>
    pane.indicators.map((indicator) => ({
      operation,
      chartType: indicator.getChartType(),
      params: indicator.getParams(),
      frameParams: JSON.stringify({ data: pane.getFrameParams() }),
    })),
  );

/** Everything that a new view starts from. */
export function viewInputs(chart: Chart, market: Market): ChartInputs {
  const { panes, switches, time } = chart;
  // Taken once, so that the bars, levels, axis and borders all use the same set.
  const colors = chartColors(chart);
  // The candle colours go in twice: as up and down with the rest, and again under the increasing
  // and decreasing names.
  const prices = {
    values: chart.bar_chart.getBars(),
    drawType: DRAW_TYPES[chart.bar_view],
    orders: getOrders(market.orders, colors),
    positions: getPositions(market.positions, colors),
    config: { ...colors, increasingColor: colors.up, decreasingColor: colors.down },
  };
  // Scroll, bar width and visible indices come from the chart's time scale, so a new view opens
  // where the model stands. In chartFrameParams they follow the spread and win over frame
  // parameters of the same name. frameHeights has a share for each draw frame, even one without
  // indicators, so its length can differ from that of addIndicators.
  return {
    data: { candleData: { dataSets: [prices] } },
    xAxis: {
      ...colors,
      timeframe: chart.interval,
      showGrid: switches.show_grid,
      showPeriods: switches.show_periods,
      activeFrameTag: panes.current_frame.getTag(),
    },
    graphObjects: getGraphObgectParams(chart, Operation.list),
    addIndicators: getIndicatorsParams(chart, Operation.list),
    frameHeights: panes.draw_frames.map(({ share }) => ({ initHeight: share })),
    chartFrameParams: {
      ...panes.chart_frame.getFrameParams(),
      niceIndex: time.nice_index,
      firstPos: time.axis.firstPos,
      chartScrollPos: time.axis.scroll,
      firstVisibleIndex: time.first_visible_index,
      lastVisibleIndex: time.last_visible_index,
      barWidth: time.axis.barWidth,
      barSpace: time.axis.barSpace,
      showOrders: switches.show_orders,
      showPositions: switches.show_positions,
      showAskLine: switches.show_ask_line,
      crosshairMode: chart.crosshair,
      crosshairModeTag: chart.crosshairModeTag,
    },
    enableIndent: switches.indent_on,
    enableAutoScroll: switches.autoscroll,
    visibleRange: { x: VISIBLE_BARS },
    precision: chart.decDigCount,
    chartCaption: panes.chart_frame.getCaption(),
    askPrice: market.ask,
    infoImage,
    chartBackgroundColor: colors.backGroundColor,
    borderColor: colors.borderColor,
    activeBorderColor: colors.activeBorderColor,
    ellipseSelColor: colors.ellipseSelColor,
    sliderColor: colors.scaleSliderColor,
    borderWidth: BORDER_WIDTH,
    activeBorderWidth: ACTIVE_BORDER_WIDTH,
  };
}
