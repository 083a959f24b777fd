import type { ModelBar } from "./model/bars";

/** A packed alpha-red-green-blue colour. */
type Argb = number;

export interface OrderLevel {
  readonly priceABS: number;
  readonly description: string;
  readonly buy: boolean;
  readonly color: Argb;
}

export interface PositionLevel {
  readonly openRate: number;
  /** Above 0 for a buy. */
  readonly vol1: number;
  readonly description: string;
  readonly color: Argb;
}

/** 0 add, 1 update, 2 delete, 3 there from the start. `params` is the object's or the indicator's own text. */
export interface ObjectEntry {
  readonly operation: number;
  readonly params: string;
}

export interface IndicatorEntry extends ObjectEntry {
  readonly chartType: number;
  /** The scale of its pane. */
  readonly frameParams?: string;
}

interface PriceConfig {
  readonly crossHairColor: Argb;
  readonly crossHairSelColor: Argb;
  readonly crossHairBackColor: Argb;
  readonly crossHairTextColor: Argb;
  readonly priceLineColor: Argb;
  readonly priceLineBackColor: Argb;
  readonly priceLineTextColor: Argb;
  readonly quoteColor: Argb;
  readonly quoteTextColor: Argb;
  readonly increasingColor: Argb;
  readonly decreasingColor: Argb;
  readonly barColor: Argb;
}

interface PriceSet {
  /** The account model's own list, newest first. The view copies it, but reads the forming bar there at each quote. */
  readonly values: readonly ModelBar[];
  /** 0 candles, 1 bars, 2 line. */
  readonly drawType: number;
  readonly positions: readonly PositionLevel[];
  readonly orders: readonly OrderLevel[];
  readonly config: PriceConfig;
}

/** What the page keeps of the view's state and gives back to the next view. */
interface FrameParams {
  readonly autoscale: boolean;
  readonly scalefactor: number;
  readonly scrollpos: number;
  readonly scrollheight: number;
  readonly niceIndex: number;
  readonly firstPos: number;
  readonly chartScrollPos: number;
  readonly firstVisibleIndex: number;
  readonly lastVisibleIndex: number;
  readonly barWidth: number;
  readonly barSpace: number;
  readonly showOrders: boolean;
  readonly showPositions: boolean;
  readonly showAskLine: boolean;
  readonly crosshairMode: number;
  readonly crosshairModeTag: string;
}

export interface ChartInputs {
  readonly chartBackgroundColor: Argb;
  readonly borderColor: Argb;
  readonly activeBorderColor: Argb;
  readonly sliderColor: Argb;
  readonly borderWidth: number;
  readonly activeBorderWidth: number;
  readonly data: { readonly candleData: { readonly dataSets: readonly [PriceSet] } };
  readonly xAxis: {
    /** What a bar lasts, in minutes. */
    readonly timeframe: number;
    readonly showGrid: boolean;
    readonly showPeriods: boolean;
    readonly activeFrameTag: string;
    readonly textColor: Argb;
    readonly gridColor: Argb;
    readonly axisLineColor: Argb;
    readonly periodColor: Argb;
    readonly periodActiveColor: Argb;
  };
  readonly graphObjects: readonly ObjectEntry[];
  readonly addIndicators: readonly IndicatorEntry[];
  readonly frameHeights: readonly { readonly initHeight: number }[];
  readonly chartFrameParams: FrameParams;
  readonly enableIndent: boolean;
  readonly enableAutoScroll: boolean;
  /** How many bars may be seen at once. */
  readonly visibleRange: { readonly x: { readonly min: number; readonly max: number } };
  readonly precision: number;
  readonly chartCaption: string;
  readonly askPrice: number;
  /** Of the handles of a selected ellipse. */
  readonly ellipseSelColor: Argb;
  /** The address of the picture that opens the instrument's specification. */
  readonly infoImage?: string;
}

export interface ChartEvent {
  readonly action: string;
  readonly id: string;
  readonly [member: string]: unknown;
}

/** The colours that the chart is drawn with. */
export interface Theme {
  readonly textColor: Argb;
  readonly backGroundColor: Argb;
  readonly gridColor: Argb;
  readonly axisLineColor: Argb;
  readonly borderColor: Argb;
  readonly activeBorderColor: Argb;
  readonly periodColor: Argb;
  readonly periodActiveColor: Argb;
  readonly scaleSliderColor: Argb;
  readonly barColor: Argb;
  readonly up: Argb;
  readonly down: Argb;
  readonly crossHairColor: Argb;
  readonly crossHairSelColor: Argb;
  readonly crossHairBackColor: Argb;
  readonly crossHairTextColor: Argb;
  readonly ellipseSelColor: Argb;
  readonly priceLineColor: Argb;
  readonly priceLineBackColor: Argb;
  readonly priceLineTextColor: Argb;
  readonly quoteColor: Argb;
  readonly quoteTextColor: Argb;
}

/** A new colour scheme. */
export interface ChartColors extends Theme {
  readonly orderColorBuy: Argb;
  readonly orderColorSell: Argb;
  readonly positionColorBuy: Argb;
  readonly positionColorSell: Argb;
}
