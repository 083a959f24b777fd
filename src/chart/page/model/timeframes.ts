import { TGraphInterval, TIMEFRAMES } from "#/core/enums";

/** "M1" to "W1", the same in every language; empty for any other number of minutes. */
export const getChartIntervallabel = (minutes: number): string =>
  TIMEFRAMES.includes(minutes) ? TGraphInterval[minutes].replace("FixedGraphInterval_", "") : "";
