/*
 * Collects the colours the view needs from the chart's own colour slots, converting each with
 * colorValue. The result is a fresh plain object, so after a slot changes it has to be built and
 * sent again.
 */
import { COLOR_INDEX, ColorId, colorValue } from "#/chart/colors";
import type { ChartColors } from "#/chart/view/inputs";
import type { Chart } from "../model/Chart";

/**
 * Some names share a slot: a change of CI_GRID recolours both the grid and the axis line.
 * Object.fromEntries doesn't check names, so the satisfies clause does it: a missing or misspelt
 * colour fails to compile. ellipseSelColor is left out because it comes from a default colour and
 * not from a slot.
 */
const slots = {
  textColor: COLOR_INDEX.CI_TEXT,
  backGroundColor: COLOR_INDEX.CI_BACKGROUND,
  gridColor: COLOR_INDEX.CI_GRID,
  axisLineColor: COLOR_INDEX.CI_GRID,
  borderColor: COLOR_INDEX.CI_BORDER,
  activeBorderColor: COLOR_INDEX.CI_ACTIVEBORDER,
  periodColor: COLOR_INDEX.CI_BACKGROUND,
  periodActiveColor: COLOR_INDEX.CI_BORDER,
  scaleSliderColor: COLOR_INDEX.CI_SCALE_SLIDER,
  barColor: COLOR_INDEX.CI_BAR,
  up: COLOR_INDEX.CI_CANDLE_UP,
  down: COLOR_INDEX.CI_CANDLE_DN,
  crossHairColor: COLOR_INDEX.CI_CROSSHAIR,
  crossHairSelColor: COLOR_INDEX.CI_CROSSHAIR_SEL,
  crossHairBackColor: COLOR_INDEX.CI_CROSSHAIR_BACK,
  crossHairTextColor: COLOR_INDEX.CI_CROSSHAIR_TEXT,
  priceLineColor: COLOR_INDEX.CI_PRICE_LINE,
  priceLineBackColor: COLOR_INDEX.CI_PRICE_LINE_BACK,
  priceLineTextColor: COLOR_INDEX.CI_PRICE_LINE_TEXT,
  quoteColor: COLOR_INDEX.CI_QUOTE,
  quoteTextColor: COLOR_INDEX.CI_QUOTE_TEXT,
  orderColorBuy: COLOR_INDEX.CI_ORDER_BUY,
  orderColorSell: COLOR_INDEX.CI_ORDER_SELL,
  positionColorBuy: COLOR_INDEX.CI_POSITION_BUY,
  positionColorSell: COLOR_INDEX.CI_POSITION_SELL,
} satisfies Record<Exclude<keyof ChartColors, "ellipseSelColor">, COLOR_INDEX>;

/** The chart's colours as the view takes them. */
export const chartColors = (chart: Chart): ChartColors =>
  Object.fromEntries([
    ...Object.entries(slots).map(([name, slot]) => [name, colorValue(chart.slot(slot).color)]),
    ["ellipseSelColor", colorValue(chart.getDefaultColor(ColorId.color_chart_go_1))],
  ]);
