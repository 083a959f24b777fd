/*
 * Each entry computes the figures of one indicator from a sheet of bars and its settings, and
 * hands them back as lines or histograms. A build chains columns: prices or volumes first, then
 * averages or sums of them, then the ratio or difference that is drawn. The sheet fills columns in
 * the order of their creation, so a column must be made after those it reads. A value that is not
 * number passes through the arithmetic, so a result starts where its slowest input does. The
 * helpers at the end are constants in part, so a build must not run before this module has loaded.
 */
import { TChartCalcType, TChartType, TDrawType, TMAType } from "#/chart/enums";
import type { Kind } from "./Kind";
import type { Settings } from "./Settings";
import { type Column, change, reaches, type Sheet, settled, sum } from "./sheet";

/**
 * `empty` stands in when there is nothing to divide by, mostly the neutral middle of a scale. A
 * `whole` that is not a number is not 0, so the result then stays not a number and no value
 * appears too early.
 */
const ratio = (part: number, whole: number, empty: number) => (whole === 0 ? empty : part / whole);

/** 0 for a value that rose or stayed, 1 for one that fell. */
const direction = (values: Column) => (i: number) => (change(values, i) < 0 ? 1 : 0);

/** Indicators with a pane of their own. */
export const oscillators: Readonly<Record<number, Kind>> = {
  [TChartType.eMACD]: {
    levels: [0],
    // The signal averages the main column, so it needs `periodSignal` values of that column and
    // starts `periodSignal - 1` bars after it.
    build(sheet, set) {
      const main = convergence(sheet, set);
      const signal = sheet.average(set.whole("maTypeSignal"), main, set.whole("periodSignal"));
      return [asDrawn(set, main), set.line(signal, "Signal")];
    },
  },

  [TChartType.eOsMA]: {
    levels: [0],
    // The signal is a simple average here whatever the settings name for the main lines. Only the
    // distance between main and signal is drawn.
    build(sheet, set) {
      const main = convergence(sheet, set);
      const signal = sheet.average(TMAType.eMASimple, main, set.whole("periodSignal"));
      return [asDrawn(set, sheet.combine(main, signal, -1))];
    },
  },

  [TChartType.eMomentum]: {
    levels: [100],
    // Price now as a percentage of the price `period` bars ago: 110 after 100 gives 110. That
    // needs `period + 1` bars, so period 14 has its first value at bar 14. The separate test of
    // `period` is needed because `reaches` would let 0 through as 1.
    build(sheet, set) {
      const price = sheet.price(set.whole("calcType"));
      const period = set.whole("period");
      return [
        set.line(
          sheet.column(
            (i) =>
              reaches(i, period + 1) && period >= 1
                ? ratio(price[i] * 100, price[i - period], 100)
                : Number.NaN,
            period,
          ),
        ),
      ];
    },
  },

  [TChartType.eCCI]: {
    levels: [-100, 0, 100],
    // Measures how far the price is from its average, in units of the usual distance within the
    // period. With prices 10, 11, 15 and a simple average of 12 the distances add up to 6, so the
    // unit is 0.015 * 6 / 3 = 0.03 and the result is 3 / 0.03 = 100.
    build(sheet, set) {
      const price = sheet.price(set.whole("calcType"));
      const period = set.whole("period");
      const middle = sheet.average(set.whole("maType"), price, period);
      return [
        set.line(
          sheet.column((i) => {
            // Before the average exists the loop below would read from before the first bar.
            if (Number.isNaN(middle[i])) return Number.NaN;
            let distance = 0;
            // Every price of the window is compared with the average at bar i, not with the
            // average of its own bar, so the sum cannot be carried over from the bar before.
            for (let j = i - period + 1; j <= i; j++) distance += Math.abs(price[j] - middle[i]);
            return ratio(settled(price[i] - middle[i], price[i]), (0.015 * distance) / period, 0);
          }),
        ),
      ];
    },
  },

  [TChartType.eRSI]: {
    range: [0, 100],
    levels: [30, 70],
    // The share of gains in all movement: average gains of 3 against losses of 1 give 75, and no
    // movement gives 50. Bar 0 has no rise, so the first value stands at bar `period`.
    build(sheet, set) {
      const price = sheet.price(set.whole("calcType"));
      const period = set.whole("period");
      const gains = sheet.average(TMAType.eSmoothed, sheet.rise(price), period);
      const losses = sheet.average(TMAType.eSmoothed, sheet.rise(price, -1), period);
      return [set.line(sheet.column((i) => ratio(100 * gains[i], gains[i] + losses[i], 50)))];
    },
  },

  [TChartType.eStochastic]: {
    range: [0, 100],
    levels: [20, 80],
    // `raw` tells where the close lies between the lowest low and the highest high: 18 between 10
    // and 20 gives 80, and a window without height gives 50. The quick line smooths it, and the
    // slow line smooths the quick one, so each starts later than its source.
    build(sheet, set) {
      const method = set.whole("maType");
      const { close } = sheet.bars;
      const raw = sheet.range(set.whole("periodQuick"), (bottom, top, i) =>
        ratio(100 * (close[i] - bottom), top - bottom, 50),
      );
      const quick = sheet.average(method, raw, set.whole("periodBase"));
      const slow = sheet.average(method, quick, set.whole("periodSlow"));
      return [set.line(quick, "Quick"), set.line(slow, "Slow")];
    },
  },

  [TChartType.eADX]: {
    build(sheet, set) {
      const { high, low } = sheet.bars;
      const method = set.whole("maType");
      const period = set.whole("period");
      const range = sheet.average(method, trueRange(sheet), period);
      // Only the larger move of a bar counts, and only when it leaves the range of the bar before.
      const move = (up: boolean) =>
        sheet.column((i) => {
          // A 0 rather than no value, because the true range has a value at bar 0 too. So both
          // averages start at the same bar.
          if (i === 0) return 0;
          const rise = high[i] - high[i - 1];
          // Turned round, so that a low that sinks gives a positive number.
          const fall = low[i - 1] - low[i];
          const [own, other] = up ? [rise, fall] : [fall, rise];
          // With a rise of 3 and a fall of 1 the upward column gets 3 and the downward one 0.
          // Equal moves give 0 in both, and `settled` keeps rounding from choosing a winner.
          return own > 0 && settled(own - other, high[i]) > 0 ? own : 0;
        });
      const index = (up: boolean) => {
        const moves = sheet.average(method, move(up), period);
        return sheet.column((i) => ratio(100 * moves[i], range[i], 0));
      };
      const plus = index(true);
      const minus = index(false);
      // The distance between the two indexes as a share of their sum: 30 and 10 give 50. It is
      // averaged once more below, so the ADX line starts later than the other two.
      const strength = sheet.column((i) => ratio(100 * Math.abs(plus[i] - minus[i]), plus[i] + minus[i], 0));
      return [
        set.line(plus, "DIp"),
        set.line(minus, "DIm"),
        set.line(sheet.average(method, strength, period), "ADX"),
      ];
    },
  },

  [TChartType.eAwesome]: {
    levels: [0],
    // The pen follows the change since the bar before, not the side of zero: a positive value that
    // shrinks takes "Dn".
    build(sheet, set) {
      const values = awesome(sheet, set);
      return [set.histogram(values, ["Up", "Dn"], direction(values))];
    },
  },

  [TChartType.eAccelerator]: {
    levels: [0],
    build(sheet, set) {
      const speed = awesome(sheet, set);
      // The average covers the last five values of `speed`, which themselves start late, so this
      // histogram starts after the one of `awesome`.
      const middle = sheet.average(set.whole("maType"), speed, 5);
      const values = sheet.combine(speed, middle, -1);
      return [set.histogram(values, ["Up", "Dn"], direction(values))];
    },
  },

  [TChartType.eGator]: {
    levels: [0],
    build(sheet, set) {
      const price = sheet.price(set.whole("calcType"));
      const names = ["BA", "RA", "GA"];
      // An offset that is missing or not a number counts as 0.
      const offsets = names.map((name) => set.whole(`offset${name}`) || 0);
      // A line that is shifted to the left is known for this bar only later: then the whole figure stands further left.
      const shift = Math.min(0, ...offsets);
      // Each function reads its average as it stands under the shifted figure. With offsets -2, 5
      // and 3 `shift` is -2, and bar i reads the averages at i, i - 7 and i - 5. As `shift` is
      // never above an offset, no read goes past bar i. An index before the first bar gives no
      // value.
      const [jaws, teeth, lips] = names.map((name, k) => {
        const line = sheet.average(set.whole("maType"), price, set.whole(`period${name}`));
        return (i: number) => line[i - offsets[k] + shift] ?? Number.NaN;
      });
      // The furthest look back of the three readers: 5 + 2 = 7 in that example.
      const memory = Math.max(...offsets) - shift;
      const upper = sheet.column((i) => Math.abs(jaws(i) - teeth(i)), memory);
      const lower = sheet.column((i) => -Math.abs(teeth(i) - lips(i)), memory);
      // The lower bars are negative, so one that rises towards zero is a gap that shrinks. It
      // takes "Dn", as a falling value does in the upper bars.
      return [
        { ...set.histogram(upper, ["Up", "Dn"], direction(upper)), shift },
        { ...set.histogram(lower, ["Up", "Dn"], (i) => (lower[i] > lower[i - 1] ? 1 : 0)), shift },
      ];
    },
  },

  [TChartType.eBW_MFI]: {
    build(sheet, set) {
      const { high, low, volume } = sheet.bars;
      const values = sheet.column((i) => ratio(high[i] - low[i], volume[i], 0));
      const falls = direction(values);
      const fades = direction(volume);
      // Two yes-or-no answers make one index into the four names: a value that fell on volume that
      // did not is 2 * 1 + 0 = 2, "DnVolUp".
      return [
        set.histogram(values, ["UpVolUp", "UpVolDn", "DnVolUp", "DnVolDn"], (i) => 2 * falls(i) + fades(i)),
      ];
    },
  },

  [TChartType.eATR]: {
    build: (sheet, set) => [
      set.line(sheet.average(TMAType.eSmoothed, trueRange(sheet), set.whole("period"))),
    ],
  },

  [TChartType.eDeMarker]: {
    range: [0, 1],
    levels: [0.3, 0.7],
    // Sums are enough, as dividing both by the period would not change their ratio. Rises of 3
    // against falls of 1 give 0.75. The first value stands at bar `period`, because bar 0 has no
    // rise.
    build(sheet, set) {
      const { high, low } = sheet.bars;
      const period = set.whole("period");
      const rise = sheet.rise(high);
      const fall = sheet.rise(low, -1);
      return [
        set.line(
          sheet.column((i) => {
            const rises = sum(rise, i, period);
            return ratio(rises, rises + sum(fall, i, period), 0.5);
          }, period),
        ),
      ];
    },
  },

  [TChartType.eRVI]: {
    levels: [0],
    build(sheet, set) {
      const { open, high, low, close } = sheet.bars;
      const period = set.whole("period");
      // Smooths over four bars with weights 1, 2, 2, 1, which add up to 6. The first three bars of
      // a source therefore get no value, so the main line starts at bar `period + 2` and its
      // signal three bars later.
      const weighted = (source: Column) =>
        sheet.column((i) => (source[i] + 2 * source[i - 1] + 2 * source[i - 2] + source[i - 3]) / 6, 3);
      const bodies = weighted(sheet.column((i) => close[i] - open[i]));
      const ranges = weighted(sheet.column((i) => high[i] - low[i]));
      const main = sheet.column((i) => ratio(sum(bodies, i, period), sum(ranges, i, period), 0), period);
      return [set.line(main), set.line(weighted(main), "Signal")];
    },
  },

  [TChartType.ePercentRange]: {
    range: [-100, 0],
    levels: [-80, -20],
    // Counted down from the top of the window: a close of 18 between 10 and 20 gives -20.
    build(sheet, set) {
      const { close } = sheet.bars;
      const values = sheet.range(set.whole("period"), (bottom, top, i) =>
        ratio(100 * (close[i] - top), top - bottom, -50),
      );
      return [set.line(values)];
    },
  },

  [TChartType.eAccumulation]: {
    build(sheet, set) {
      const { high, low, close, volume } = sheet.bars;
      return [
        set.line(
          sheet.column((i, own) => {
            // From -1 for a close at the low to 1 for one at the high: 18 between 10 and 20 gives
            // 0.6, which adds 60 on a volume of 100.
            const share = ratio(2 * close[i] - low[i] - high[i], high[i] - low[i], 0);
            // Adds to the total of the bar before, never to its own, so a new quote does not count
            // the volume twice. Each total holds all earlier bars, hence the endless memory.
            return (i > 0 ? own[i - 1] : 0) + share * volume[i];
          }, Number.POSITIVE_INFINITY),
          "AD",
        ),
      ];
    },
  },

  [TChartType.eMFI]: {
    range: [0, 100],
    levels: [20, 80],
    build(sheet, set) {
      const price = sheet.price(TChartCalcType.eTypical);
      const { volume } = sheet.bars;
      const period = set.whole("period");
      // An unchanged price flows to neither side. Bar 0 has no change to judge, so it gets no
      // value and keeps windows that contain it empty.
      const flow = (side: 1 | -1) =>
        sheet.column((i) => (i === 0 ? Number.NaN : change(price, i) * side > 0 ? price[i] * volume[i] : 0));
      const inflow = flow(1);
      const outflow = flow(-1);
      return [
        set.line(
          sheet.column((i) => {
            const gained = sum(inflow, i, period);
            return ratio(100 * gained, gained + sum(outflow, i, period), 50);
          }, period),
          "MFI",
        ),
      ];
    },
  },

  [TChartType.eFRC]: {
    levels: [0],
    build(sheet, set) {
      const price = sheet.price(set.whole("calcType"));
      const { volume } = sheet.bars;
      const force = sheet.column((i) => change(price, i) * volume[i]);
      return [set.line(sheet.average(set.whole("maType"), force, set.whole("period")))];
    },
  },

  [TChartType.eOBV]: {
    // Adds the whole volume when the price rose, subtracts it when it fell and leaves the total
    // alone on a tie. It starts from 0, so its level depends on the first loaded bar.
    build(sheet, set) {
      const price = sheet.price(set.whole("calcType"));
      const { volume } = sheet.bars;
      return [
        set.line(
          sheet.column(
            (i, own) => (i === 0 ? 0 : own[i - 1] + Math.sign(change(price, i)) * volume[i]),
            Number.POSITIVE_INFINITY,
          ),
          "OBV",
        ),
      ];
    },
  },

  [TChartType.eVolumes]: {
    // The colour compares the volume with that of the bar before and says nothing of the price.
    build: (sheet, set) => [set.histogram(sheet.bars.volume, ["Up", "Dn"], direction(sheet.bars.volume))],
  },
};

/** How far a quick average is above a slow one. */
function lead(sheet: Sheet, method: number, price: Column, quick: number, slow: number): Column {
  return sheet.combine(sheet.average(method, price, quick), sheet.average(method, price, slow), -1);
}

const convergence = (sheet: Sheet, set: Settings): Column =>
  lead(
    sheet,
    set.whole("maTypeMain"),
    sheet.price(set.whole("calcType")),
    set.whole("periodQuick"),
    set.whole("periodSlow"),
  );

/**
 * The periods are fixed, so the settings choose just the averaging method.
 */
const awesome = (sheet: Sheet, set: Settings): Column =>
  lead(sheet, set.whole("maType"), sheet.price(TChartCalcType.eMedian), 5, 34);

const asDrawn = (set: Settings, values: Column) =>
  set.view.drawType === TDrawType.eLine ? set.line(values, "Main") : set.histogram(values, ["Main"]);

/**
 * The range of a bar together with the gap from the last close: high 12 and low 11 after a close
 * of 9 give 3, not 1. Bar 0 has no close before it and uses its own range.
 */
function trueRange(sheet: Sheet): Column {
  const { high, low, close } = sheet.bars;
  return sheet.column((i) =>
    i === 0 ? high[i] - low[i] : Math.max(high[i], close[i - 1]) - Math.min(low[i], close[i - 1]),
  );
}
