/*
 * Checks the values of the indicators against the trading-signals library, against worked figures
 * and against themselves when computed in another order. The same bars go to both sides: newest
 * first into Bars, and reversed into candles and closes for the library, so that index i means the
 * same bar everywhere. make builds an indicator and reveals its values, while references gives the
 * library's answer in the order of the plots. The later tests need no library: they compare one
 * indicator filled bar by bar, or from a late bar on, with one filled as a whole, and try ties and
 * wild settings.
 */
import {
  AC,
  AD,
  ADX,
  Alligator,
  AO,
  ATR,
  BollingerBands,
  CCI,
  DeMarker,
  EMA,
  ForceIndex,
  GatorOscillator,
  IchimokuCloud,
  MACD,
  MarketFacilitationIndex,
  MFI,
  OBV,
  PSAR,
  RelativeVigorIndex,
  ROC,
  RSI,
  SMA,
  StochasticOscillator,
  SwingHigh,
  SwingLow,
  WilliamsR,
  WSMA,
} from "trading-signals";
import { describe, expect, it } from "vitest";
import { TChartCalcType, TChartType, TMAType } from "#/chart/enums";
import { Bars } from "../model/bars";
import { makeBars } from "../testing/market";
import { Indicator } from "./Indicator";
import { Settings } from "./Settings";

const COUNT = 700;

const newestFirst = makeBars(COUNT, 1.1, 60);
const bars = new Bars(newestFirst, 3600);
/**
 * reverse works in place, so it is given a copy; newestFirst has to keep its order for the tests
 * below.
 */
const candles = [...newestFirst].reverse().map((bar) => ({
  open: bar.openPrice,
  high: bar.highPrice,
  low: bar.lowPrice,
  close: bar.closePrice,
  volume: bar.volume,
}));
const closes = candles.map(({ close }) => close);

const { eMASimple: simple, eMAExponential: exponential, eSmoothed: smoothed } = TMAType;
const typical = TChartCalcType.eTypical;
const teeth = { offsetBA: 8, offsetRA: 5, offsetGA: 3, periodBA: 13, periodRA: 8, periodGA: 5 };

/** Every kind as the app makes it, with the settings under which the other implementation says the same. */
const settings: Record<number, Record<string, number>> = {
  [TChartType.eMovingAverage]: { period: 14, offset: 0, method: exponential, applyTo: 0 },
  [TChartType.eMACD]: {
    periodQuick: 12,
    periodSlow: 26,
    periodSignal: 9,
    maTypeMain: exponential,
    maTypeSignal: exponential,
    calcType: 0,
  },
  [TChartType.eBollinger]: { period: 20, fluctuation: 2, maType: simple, calcType: 0 },
  [TChartType.eEnvelopes]: { period: 21, deviation: 0.3, maType: simple, calcType: 0 },
  [TChartType.eMomentum]: { period: 14, calcType: 0 },
  [TChartType.eCCI]: { period: 14, maType: simple, calcType: typical },
  [TChartType.eRSI]: { period: 14, calcType: 0 },
  [TChartType.eStochastic]: { periodQuick: 5, periodSlow: 3, periodBase: 3, maType: simple },
  [TChartType.eParabolic]: { acbeg: 0.02, acmax: 0.2, acstep: 0.02 },
  [TChartType.eADX]: { period: 21, maType: smoothed },
  [TChartType.eIchimoku]: { periodTS: 9, periodKS: 26, periodSSB: 52 },
  [TChartType.eAwesome]: { maType: simple },
  [TChartType.eAccelerator]: { maType: simple },
  [TChartType.eFractals]: { type: 5 },
  [TChartType.eAlligator]: { ...teeth, maType: smoothed, calcType: TChartCalcType.eMedian },
  [TChartType.eGator]: { ...teeth, maType: smoothed, calcType: TChartCalcType.eMedian },
  [TChartType.eBW_MFI]: {},
  [TChartType.eATR]: { period: 14 },
  [TChartType.eDeMarker]: { period: 14 },
  [TChartType.eRVI]: { period: 10 },
  [TChartType.ePercentRange]: { period: 14 },
  [TChartType.eOsMA]: {
    periodQuick: 12,
    periodSlow: 26,
    periodSignal: 9,
    maTypeMain: exponential,
    calcType: 0,
  },
  [TChartType.eAccumulation]: {},
  [TChartType.eMFI]: { period: 14 },
  [TChartType.eFRC]: { period: 13, maType: exponential, calcType: 0 },
  [TChartType.eOBV]: { calcType: 0 },
  [TChartType.eVolumes]: {},
};
const kinds = Object.keys(settings).map(Number);

/**
 * By default everything is computed from bar 0. The view stays empty, since looks do not touch the
 * values.
 */
function make(type: number, data: object, on = bars, from = 0) {
  const indicator = new Indicator(type, new Settings({}, { ...data }), on);
  indicator.reveal(from);
  return indicator;
}
/**
 * Values are read at the bar they were computed from; the shift of a plot is kept apart and plays
 * no part here.
 */
const valuesAt = (indicator: Indicator, i: number) => indicator.plots.map((plot) => plot.values[i]);

/** The values of another implementation, one row for each bar. */
function others<T>(
  indicator: { update(input: never, replace: boolean): T | null },
  input: readonly unknown[],
): (T | null)[] {
  // With false each value is appended rather than put in place of the last one. Until the library
  // has enough input, the row is null.
  return input.map((value) => indicator.update(value as never, false));
}

/**
 * An average keeps its own state, so each use needs a new one.
 */
const ema = (period: number) => new EMA(period);

/** What the other implementation says for the plots of a kind, in their order, at a bar. */
const references: Record<number, (i: number) => (number | null | undefined)[]> = (() => {
  const one = (rows: (number | null)[]) => (i: number) => [rows[i]];
  const macd = others(new MACD(ema(12), ema(26), ema(9)), closes);
  const bands = others(new BollingerBands(20, 2), closes);
  const average = others(new SMA(21), closes);
  const stochastic = others(new StochasticOscillator({ kPeriod: 5, kSlowingPeriod: 3, dPeriod: 3 }), candles);
  const adx = new ADX(21, WSMA);
  // pdi and mdi only hold their latest state, so they must be read right after each update. They
  // are fractions, while the plots run to 100.
  const movement = candles.map((candle) => {
    const main = adx.update(candle, false);
    return [100 * Number(adx.pdi), 100 * Number(adx.mdi), main];
  });
  const cloud = others(new IchimokuCloud(), candles);
  // The library's shifts are set to 0 because the indicator, too, keeps its values unshifted.
  const alligator = others(new Alligator({ jawShift: 0, teethShift: 0, lipsShift: 0 }), candles);
  const gator = others(new GatorOscillator(), candles);
  const vigor = others(new RelativeVigorIndex(10), candles);
  const change = others(new ROC(14), closes);
  // The signal is averaged only over the rows that exist, so this list is shorter than the bars by
  // the missing rows at the start.
  const signal = others(
    new SMA(9),
    macd.flatMap((row) => (row ? [row.macd] : [])),
  );
  // The difference in length leads back to the bar: if 25 rows were missing, the signal of bar 450
  // would stand at 425.
  const osma = (i: number) => Number(macd[i]?.macd) - Number(signal[i - (COUNT - signal.length)]);
  return {
    [TChartType.eMovingAverage]: one(others(ema(14), closes)),
    [TChartType.eMACD]: (i) => [macd[i]?.macd, macd[i]?.signal],
    [TChartType.eBollinger]: (i) => [bands[i]?.middle, bands[i]?.upper, bands[i]?.lower],
    // A deviation of 0.3 is meant in percent, hence the factors 1.003 and 0.997.
    [TChartType.eEnvelopes]: (i) => [1, 1.003, 0.997].map((part) => Number(average[i]) * part),
    // The library gives the change as a fraction: 0.02 there is 102 here.
    [TChartType.eMomentum]: (i) => [100 * (1 + Number(change[i]))],
    [TChartType.eCCI]: one(others(new CCI(14), candles)),
    [TChartType.eRSI]: one(others(new RSI(14), closes)),
    [TChartType.eStochastic]: (i) => [stochastic[i]?.stochK, stochastic[i]?.stochD],
    [TChartType.eParabolic]: one(others(new PSAR({ accelerationStep: 0.02, accelerationMax: 0.2 }), candles)),
    [TChartType.eADX]: (i) => movement[i],
    [TChartType.eIchimoku]: (i) => {
      const row = cloud[i];
      // The first span comes twice because two plots carry it. The fourth value is simply the
      // close of the bar, as its shift is not applied.
      return [row?.spanA, row?.spanA, row?.spanB, closes[i], row?.base, row?.conversion];
    },
    [TChartType.eAwesome]: one(others(new AO(5, 34), candles)),
    [TChartType.eAccelerator]: one(others(new AC(5, 34, 5), candles)),
    [TChartType.eAlligator]: (i) => [alligator[i]?.jaw, alligator[i]?.teeth, alligator[i]?.lips],
    [TChartType.eGator]: (i) => [gator[i]?.upper, gator[i]?.lower],
    [TChartType.eBW_MFI]: one(others(new MarketFacilitationIndex(), candles)),
    [TChartType.eATR]: one(others(new ATR(14), candles)),
    [TChartType.eDeMarker]: one(others(new DeMarker({ interval: 14 }), candles)),
    [TChartType.eRVI]: (i) => [vigor[i]?.rvgi, vigor[i]?.signal],
    [TChartType.ePercentRange]: one(others(new WilliamsR(14), candles)),
    [TChartType.eOsMA]: (i) => [osma(i)],
    [TChartType.eAccumulation]: one(others(new AD(), candles)),
    [TChartType.eMFI]: one(others(new MFI(14), candles)),
    [TChartType.eFRC]: one(others(new ForceIndex(13), candles)),
    [TChartType.eOBV]: one(others(new OBV(2), candles)),
    [TChartType.eVolumes]: (i) => [candles[i].volume],
  };
})();

describe("values", () => {
  // Fractals have no entry in references; they are checked in a test of their own below.
  it.each(Object.keys(references).map(Number))("agree with another implementation: kind %i", (type) => {
    const indicator = make(type, settings[type]);
    // The first bars are left out: averages of the other implementation start from the first price.
    for (let i = 450; i < COUNT; i++) {
      const expected = references[type](i);
      valuesAt(indicator, i).forEach((value, k) => {
        // A row that is missing turns into NaN and fails the comparison, so a gap on the other
        // side cannot pass unnoticed.
        const other = Number(expected[k]);
        // The tolerance is relative for large values and fixed at 1e-9 below 1, where a relative
        // one would ask too much near 0.
        expect(Math.abs(value - other), `bar ${i}, line ${k}: ${value} and ${other}`).toBeLessThan(
          1e-9 * Math.max(1, Math.abs(other)),
        );
      });
    }
  });
});

it("starts from the first bars as the textbook does", () => {
  const closes = [
    44.34, 44.09, 44.15, 43.61, 44.33, 44.83, 45.1, 45.42, 45.84, 46.08, 45.89, 46.03, 45.61, 46.28, 46.28,
    46, 46.03, 46.41, 46.22, 45.64,
  ];
  // Only the closes matter here; the other members are borrowed from real bars. The list is built
  // oldest first and then turned, since Bars takes the newest first.
  const few = new Bars(
    closes.map((closePrice, k) => ({ ...newestFirst[closes.length - 1 - k], closePrice })).reverse(),
    3600,
  );
  const [{ values }] = make(TChartType.eRSI, { period: 14, calcType: 0 }, few).plots;
  const texts = [...values.slice(0, closes.length)].map((value) => value.toFixed(2));
  // Fourteen changes need fifteen closes, so bar 13 has no value yet. Up to bar 14 the gains add
  // up to 3.34 and the losses to 1.40, and 100 * 3.34 / 4.74 is 70.46.
  expect(texts.slice(13)).toEqual(["NaN", "70.46", "66.25", "66.48", "69.35", "66.29", "57.92"]);
});

it("marks the bars that stand out from those beside them", () => {
  const [up, down] = make(TChartType.eFractals, { type: 5 }).plots;
  const highs = others(new SwingHigh({ lookback: 2 }), candles);
  const lows = others(new SwingLow({ lookback: 2 }), candles);
  // The two bars at each end lack neighbours on one side, and i + 2 must still be a bar.
  for (let i = 2; i < COUNT - 2; i++) {
    // It is known only two bars later.
    expect([up.values[i], down.values[i]]).toEqual([highs[i + 2] ?? Number.NaN, lows[i + 2] ?? Number.NaN]);
  }
});

it.each(kinds)("are the same one by one as all at once: kind %i", (type) => {
  const known = 600;
  // The array has the newest first, so leaving out its first 100 leaves the 600 oldest bars.
  const growing = new Bars(newestFirst.slice(COUNT - known), 3600);
  const indicator = make(type, settings[type], growing);
  for (let i = known; i < COUNT; i++) {
    const bar = newestFirst[COUNT - 1 - i];
    // The bar opens, moves beyond where it will end, and takes its last form.
    growing.add({
      ...bar,
      closePrice: bar.openPrice,
      highPrice: bar.openPrice,
      lowPrice: bar.openPrice,
      volume: 1,
    });
    // An update follows each of the three forms of the bar. A kind that added to a running state,
    // rather than starting again from the bar before, would count the bar three times.
    indicator.update(i);
    // This price lies above the final high, so a maximum taken from it has to be given up again
    // when the bar gets its last form.
    growing.quote(bar.highPrice * 1.01);
    indicator.update(i);
    growing.put(i, bar);
    indicator.update(i);
  }
  const whole = make(type, settings[type]);
  indicator.plots.forEach((plot, k) => {
    // Both sides must agree to the last bit, without a tolerance, as both start from the same
    // first bar.
    expect(plot.values.slice(0, COUNT)).toEqual(whole.plots[k].values.slice(0, COUNT));
  });
});

it.each(kinds)("show the same before the older bars are computed: kind %i", (type) => {
  const many = new Bars(makeBars(6000, 1.1, 60), 3600);
  const seen = 5900;
  const indicator = make(type, settings[type], many, seen);
  const whole = make(type, settings[type], many);
  // For these kinds a value can depend on bars any distance back, so reveal fills them from bar 0
  // at once and they are complete from the start. A new kind of that sort has to be added here.
  const lookBackToTheStart = [
    TChartType.eParabolic,
    TChartType.eFractals,
    TChartType.eAccumulation,
    TChartType.eOBV,
  ];
  expect(indicator.isComplete).toBe(lookBackToTheStart.includes(type));
  const expectSame = (from: number) =>
    indicator.plots.forEach(({ values }, k) => {
      const other = whole.plots[k].values;
      // Object.is lets NaN match NaN. The small tolerance is for averages that were begun at a
      // later bar and differ in their last digits.
      const isSame = (value: number, i: number) =>
        Object.is(value, other[from + i]) ||
        Math.abs(value - other[from + i]) < 1e-11 * Math.abs(value) + 1e-15;
      expect(values.subarray(from, many.length)).toSatisfy((seen: Float64Array) => seen.every(isSame));
    });
  expectSame(seen);
  // The first round adds a few bars before those already known, the second all the rest, so both
  // seams between separately filled stretches are checked.
  for (const from of [seen - 60, 0]) {
    indicator.reveal(from);
    expectSame(from);
  }
});

it("lets no rounding decide a tie", () => {
  const of = (prices: (k: number) => [high: number, low: number, close: number]) =>
    new Bars(
      newestFirst.slice(0, 60).map((bar, k) => {
        const [highPrice, lowPrice, closePrice] = prices(k);
        return { ...bar, highPrice, lowPrice, closePrice, openPrice: closePrice };
      }),
      3600,
    );
  const newest = (type: number, on: Bars) => valuesAt(make(type, settings[type], on), 59);
  const flat = of(() => [1.1, 1.1, 1.1]);
  // The same typical price throughout, and every second bar leaves the one before equally far on both sides.
  const even = of((k) => (k % 2 ? [1.0713, 1.0711, 1.0712] : [1.0717, 1.0707, 1.0712]));
  // Without any deviation the formula would divide 0 by 0; the expected answer is 0 and not NaN.
  expect.soft(newest(TChartType.eCCI, flat)).toEqual([0]);
  // The typical price is 1.0712 in both sorts of bar, but their sums may round differently.
  // Neither side has any flow then, which is 50.
  expect.soft(newest(TChartType.eMFI, even)).toEqual([50]);
  // A wider bar leaves the one before by 0.0004 above and below. Such a tie counts for neither
  // direction, so all three lines stay at 0.
  expect.soft(newest(TChartType.eADX, even)).toEqual([0, 0, 0]);
});

it("takes any period, offset and missing member without hanging or failing", () => {
  const started = performance.now();
  for (const type of kinds) {
    // Every member gets the same value, even those that name a method. 2147483646 would make any
    // loop or array as long as the period show at once.
    for (const value of [0, -3, 1, COUNT, 2147483646, Number.NaN, 0.5]) {
      const wild = Object.fromEntries(Object.keys(settings[type]).map((key) => [key, value]));
      const indicator = make(type, wild);
      indicator.update(COUNT - 1);
      // The arrays are sized by the bars and never by a setting.
      for (const plot of indicator.plots) expect(plot.values.length).toBe(bars.capacity);
    }
    make(type, {});
  }
  // An average over one bar more than there are has no value anywhere.
  expect(make(TChartType.eMovingAverage, { period: COUNT + 1, method: 1 }).plots[0].values).toSatisfy(
    (values: Float64Array) => values.subarray(0, COUNT).every(Number.isNaN),
  );
  expect(performance.now() - started).toBeLessThan(5000);
});
