import { COLOR_INDEX, ColorId, colorValue, get_default_color, slotColors } from "#/chart/colors";
import type { ChartColors, ChartInputs, IndicatorEntry, ObjectEntry } from "../inputs";
import type { ModelBar } from "../model/bars";
import { indicatorText } from "./settings";

const color = (scheme: number, slot: COLOR_INDEX) =>
  colorValue(get_default_color(scheme, slotColors[slot])) as number;

export function chartColors(scheme: number): ChartColors {
  const of = (slot: COLOR_INDEX) => color(scheme, slot);
  return {
    textColor: of(COLOR_INDEX.CI_TEXT),
    backGroundColor: of(COLOR_INDEX.CI_BACKGROUND),
    gridColor: of(COLOR_INDEX.CI_GRID),
    axisLineColor: of(COLOR_INDEX.CI_GRID),
    borderColor: of(COLOR_INDEX.CI_BORDER),
    activeBorderColor: of(COLOR_INDEX.CI_ACTIVEBORDER),
    periodColor: of(COLOR_INDEX.CI_BACKGROUND),
    periodActiveColor: of(COLOR_INDEX.CI_BORDER),
    scaleSliderColor: of(COLOR_INDEX.CI_SCALE_SLIDER),
    barColor: of(COLOR_INDEX.CI_BAR),
    up: of(COLOR_INDEX.CI_CANDLE_UP),
    down: of(COLOR_INDEX.CI_CANDLE_DN),
    crossHairColor: of(COLOR_INDEX.CI_CROSSHAIR),
    crossHairSelColor: of(COLOR_INDEX.CI_CROSSHAIR_SEL),
    crossHairBackColor: of(COLOR_INDEX.CI_CROSSHAIR_BACK),
    crossHairTextColor: of(COLOR_INDEX.CI_CROSSHAIR_TEXT),
    ellipseSelColor: colorValue(get_default_color(scheme, ColorId.color_chart_go_1)) as number,
    priceLineColor: of(COLOR_INDEX.CI_PRICE_LINE),
    priceLineBackColor: of(COLOR_INDEX.CI_PRICE_LINE_BACK),
    priceLineTextColor: of(COLOR_INDEX.CI_PRICE_LINE_TEXT),
    quoteColor: of(COLOR_INDEX.CI_QUOTE),
    quoteTextColor: of(COLOR_INDEX.CI_QUOTE_TEXT),
    orderColorBuy: of(COLOR_INDEX.CI_ORDER_BUY),
    orderColorSell: of(COLOR_INDEX.CI_ORDER_SELL),
    positionColorBuy: of(COLOR_INDEX.CI_POSITION_BUY),
    positionColorSell: of(COLOR_INDEX.CI_POSITION_SELL),
  };
}

export interface Wishes {
  readonly bars: readonly ModelBar[];
  readonly minutes: number;
  readonly precision: number;
  readonly scheme: number;
  readonly indicators?: readonly (number | readonly [type: number, change: object])[];
  readonly objects?: readonly ObjectEntry[];
  readonly orders?: number;
  readonly positions?: number;
  readonly drawType?: number;
  readonly barWidth?: number;
  readonly scroll?: number;
}

/** What the chart page gives the view. */
export function chartInputs(wishes: Wishes): ChartInputs {
  const { bars, minutes, precision, scheme, indicators = [], barWidth = 8.4, scroll = 0 } = wishes;
  const colors = chartColors(scheme);
  const newest = bars[0].closePrice;
  const near = (k: number) => newest * (1 + (k % 2 ? 1 : -1) * 0.0006 * (k + 1));
  const entries = indicators.map((wish, k): IndicatorEntry => {
    const [type, change] = typeof wish === "number" ? [wish, {}] : wish;
    return { operation: 3, chartType: type, params: indicatorText(type, scheme, k + 1, change) };
  });
  return {
    data: {
      candleData: {
        dataSets: [
          {
            values: bars,
            drawType: wishes.drawType ?? 0,
            orders: Array.from({ length: wishes.orders ?? 0 }, (_, k) => ({
              priceABS: near(k),
              description: `ID ${123 + k} ${k % 2 ? "Sell Limit" : "Buy Stop"}`,
              buy: k % 2 === 0,
              color: k % 2 ? colors.orderColorSell : colors.orderColorBuy,
            })),
            positions: Array.from({ length: wishes.positions ?? 0 }, (_, k) => ({
              openRate: near(k + 2),
              vol1: k % 2 ? -1 : 1,
              description: `ID ${77 + k} ${k % 2 ? "Sell" : "Buy"}`,
              color: k % 2 ? colors.positionColorSell : colors.positionColorBuy,
            })),
            config: { ...colors, increasingColor: colors.up, decreasingColor: colors.down },
          },
        ],
      },
    },
    xAxis: {
      timeframe: minutes,
      showGrid: true,
      showPeriods: true,
      activeFrameTag: "chartFrame",
      textColor: colors.textColor,
      gridColor: colors.gridColor,
      axisLineColor: colors.axisLineColor,
      periodColor: colors.periodColor,
      periodActiveColor: colors.periodActiveColor,
    },
    graphObjects: wishes.objects ?? [],
    addIndicators: entries,
    frameHeights: [],
    chartFrameParams: {
      autoscale: true,
      scalefactor: 1,
      scrollpos: 0,
      scrollheight: 0,
      niceIndex: 0,
      firstPos: 0,
      chartScrollPos: scroll,
      firstVisibleIndex: -1,
      lastVisibleIndex: -1,
      barWidth,
      barSpace: 1.05 * Math.min(Math.max(Math.ceil((barWidth / 1.05 - 3) / 5), 0), 4),
      showOrders: true,
      showPositions: true,
      showAskLine: false,
      crosshairMode: 0,
      crosshairModeTag: "",
    },
    enableIndent: true,
    enableAutoScroll: true,
    visibleRange: { x: { min: 2, max: 1000 } },
    precision,
    chartCaption: "EURUSD, M5",
    askPrice: newest * 1.0001,
    infoImage,
    chartBackgroundColor: colors.backGroundColor,
    borderColor: colors.borderColor,
    activeBorderColor: colors.activeBorderColor,
    ellipseSelColor: colors.ellipseSelColor,
    sliderColor: colors.scaleSliderColor,
    borderWidth: 1.05,
    activeBorderWidth: 1.75,
  };
}

const infoImage = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 18 18"><circle cx="9" cy="9" r="8" fill="none" stroke="#3da8e4" stroke-width="1.5"/><path d="M9 8v5M9 5v1" stroke="#3da8e4" stroke-width="1.8"/></svg>',
)}`;
