/** The kind of a series. The numbers are stored with the chart and sent to the view. */
export enum TChartType {
  eNoChart = -1,
  eChart = 0,
  eMovingAverage,
  eMACD,
  eBollinger,
  eEnvelopes,
  eMomentum,
  eCCI,
  eRSI,
  eStochastic,
  eParabolic,
  eADX,
  eIchimoku,
  eAwesome,
  eAccelerator,
  eFractals,
  eAlligator,
  eGator,
  eBW_MFI,
  eATR,
  eDeMarker,
  eRVI,
  ePercentRange,
  eOsMA,
  eAccumulation,
  eMFI,
  eFRC,
  eOBV,
  eVolumes,
  eBears,
  eBulls,
  eTEA,
  eCHO,
  eAMA,
  eDEMA,
  eFAMA,
  eSD,
  eTEMA,
  eVIDA,
}

/** The kind stored under that number; any other number is no series. */
export function numberToTChartType(value: number): TChartType {
  return Number.isInteger(value) && value >= TChartType.eChart && value <= TChartType.eVIDA
    ? value
    : TChartType.eNoChart;
}

/** The price of a bar that an indicator is applied to. */
export enum TChartCalcType {
  eClose = 0,
  eHigh,
  eLow,
  eMedian,
  eOpen,
  eTypical,
  eWeightedClose,
}

/** How an average is taken. */
export enum TMAType {
  eMASimple = 1,
  eMAExponential = 2,
  eSmoothed = 4,
  eMAAll = 7,
}

/** How the main series of MACD and OsMA is drawn. */
export enum TDrawType {
  eLine = 1,
  eHistogram = 2,
}

/** How the prices are shown. The view has numbers of its own for these: 0 candles, 1 bars, 2 line. */
export enum BAR_VIEW {
  eBars = 0,
  eCandles = 1,
  eLines = 2,
}

/** The tool that follows the finger. */
export enum CrosshairMode {
  eNothing = 0,
  eCrosshair = 1,
  eMeasurer = 2,
}

/** The kinds of graphical objects. The numbers are stored with the chart and sent to the view. */
export enum TObjType_type {
  eTrendline = 1,
  eTrendlineRay,
  eHorizontalLevel,
  eChannel,
  eChannelRay,
  eFibonacciExt,
  eFibonacci,
  eVerticalLevel,
  eRectangle,
  eTriangle,
  eEllipse,
  eCrosshair,
  eMeasurer,
}

export const PS_SOLID = 0;
export const PS_DASH = 1;

/** What the view is to do with an object or an indicator. */
export enum Operation {
  add,
  update,
  delete,
  list,
}
