/*
 * Each entry turns bars and settings into plots on the price scale: lines, dots, a cloud or marks.
 * Most are built from column formulas of the sheet. The parabolic stops and the fractals instead
 * fill blank columns in a `step`, because they keep several values for a bar or write to an
 * earlier one. Both must give the same result when the newest bar is computed again.
 */
import { TChartType } from "#/chart/enums";
import type { Kind } from "./Kind";
import { reaches, type Sheet } from "./sheet";

/** Indicators that lie over the prices. */
export const overlays: Readonly<Record<number, Kind>> = {
  [TChartType.eMovingAverage]: {
    build: (sheet, set) => [
      set.line(sheet.average(set.whole("method"), sheet.price(set.whole("applyTo")), set.whole("period"))),
    ],
  },

  [TChartType.eBollinger]: {
    // The bands stand `factor` standard deviations from the middle line. The deviation is taken
    // around the simple mean, whichever method draws the middle.
    build(sheet, set) {
      const period = set.whole("period");
      const factor = set.real("fluctuation");
      const price = sheet.price(set.whole("calcType"));
      const middle = sheet.average(set.whole("maType"), price, period);
      const distance = sheet.column((i) => {
        if (!reaches(i, period)) return Number.NaN;
        // Measured from the newest price, so that one pass is enough and high prices lose nothing to rounding.
        let total = 0;
        let squares = 0;
        // Stops before bar i, whose distance from itself is 0.
        for (let j = i - period + 1; j < i; j++) {
          const away = price[j] - price[i];
          total += away;
          squares += away * away;
        }
        // Subtracting `total * total / period` moves the reference from the newest price to the
        // mean. For 10 and 14 the sums are -4 and 16, so (16 - 8) / 2 = 4 and the deviation is 2.
        return factor * Math.sqrt((squares - (total * total) / period) / period);
      });
      return [
        set.line(middle),
        set.line(sheet.combine(middle, distance, 1)),
        set.line(sheet.combine(middle, distance, -1)),
      ];
    },
  },

  [TChartType.eEnvelopes]: {
    build(sheet, set) {
      // A percentage: 2 becomes 0.02, which puts the lines at 102 and 98 around a middle of 100.
      const part = set.real("deviation") / 100;
      const middle = sheet.average(
        set.whole("maType"),
        sheet.price(set.whole("calcType")),
        set.whole("period"),
      );
      return [
        set.line(middle, "MA"),
        set.line(sheet.combine(middle, middle, part), "Upper"),
        set.line(sheet.combine(middle, middle, -part), "Lower"),
      ];
    },
  },

  [TChartType.eParabolic]: {
    build: (sheet, set) => [
      {
        kind: "dots",
        values: stopAndReverse(sheet, set.real("acbeg"), set.real("acstep"), set.real("acmax")),
        shift: 0,
        pen: set.pen(),
      },
    ],
  },

  [TChartType.eIchimoku]: {
    build(sheet, set) {
      const middle = (period: number) => sheet.range(period, (bottom, top) => (top + bottom) / 2);
      // One setting serves as the period of the slow line and as the shift of the cloud and the
      // close. Without a number it is 0, which leaves the slow line and `first` without values.
      const shift = set.whole("periodKS") || 0;
      const quick = middle(set.whole("periodTS"));
      const slow = middle(shift);
      const first = sheet.column((i) => (quick[i] + slow[i]) / 2);
      const second = middle(set.whole("periodSSB"));
      return [
        { kind: "cloud", values: first, other: second, shift, pens: [set.pen("HUK"), set.pen("HDK")] },
        set.line(first, "HUK", shift),
        set.line(second, "HDK", shift),
        set.line(sheet.bars.close, "CS", -shift),
        set.line(slow, "KS"),
        set.line(quick, "TS"),
      ];
    },
  },

  [TChartType.eFractals]: {
    build(sheet, set) {
      // The bars needed on either side: 5 gives 2. Below 3 it is less than 1 and `peaks` finds
      // nothing.
      const reach = Math.floor((set.whole("type") - 1) / 2);
      const { high, low } = sheet.bars;
      return [
        {
          kind: "marks",
          values: peaks(sheet, high, 1, reach),
          shift: 0,
          reach,
          up: true,
          pen: set.pen("Buy"),
        },
        {
          kind: "marks",
          values: peaks(sheet, low, -1, reach),
          shift: 0,
          reach,
          up: false,
          pen: set.pen("Sell"),
        },
      ];
    },
  },

  [TChartType.eAlligator]: {
    build: (sheet, set) =>
      ["BA", "RA", "GA"].map((name) =>
        set.line(
          sheet.average(set.whole("maType"), sheet.price(set.whole("calcType")), set.whole(`period${name}`)),
          name,
          set.whole(`offset${name}`) || 0,
        ),
      ),
  },
};

/** Each stop follows from the state at the bar before: side, extreme price and acceleration. */
function stopAndReverse(sheet: Sheet, begin: number, step: number, limit: number) {
  const { high, low } = sheet.bars;
  // The state is kept for each bar, not in running variables, so a new quote starts again from the
  // finished bar before.
  const stops = sheet.blank();
  const extremes = sheet.blank();
  const speeds = sheet.blank();
  const rising = sheet.blank();
  sheet.step((i) => {
    if (i === 0) return;
    const before = i - 1;
    let up: boolean;
    let stop: number;
    let extreme: number;
    let speed: number;
    if (i === 1) {
      // With no earlier state, the midpoints of the first two bars decide the side, and the stop
      // starts at the far end of bar 0.
      up = high[1] + low[1] >= high[0] + low[0];
      stop = up ? low[0] : high[0];
      extreme = up ? high[1] : low[1];
      speed = begin;
    } else {
      up = rising[before] === 1;
      extreme = extremes[before];
      speed = speeds[before];
      // Closes a part of the gap to the extreme: from 100 towards 110 at speed 0.02 the stop goes
      // to 100.2.
      stop = stops[before] + speed * (extreme - stops[before]);
      // The stop may not enter the range of the two bars before.
      stop = up
        ? Math.min(stop, low[before], low[before - 1])
        : Math.max(stop, high[before], high[before - 1]);
      // Comes after the stop is set, so a new extreme speeds up the next bar's stop, not this one.
      if (up ? high[i] > extreme : low[i] < extreme) {
        extreme = up ? high[i] : low[i];
        speed = Math.min(speed + step, limit);
      }
      if (up ? low[i] < stop : high[i] > stop) {
        up = !up;
        // The stop takes the extreme of the ended move, so this must come before that is
        // overwritten. The next line already sees the new side.
        stop = extreme;
        extreme = up ? high[i] : low[i];
        speed = begin;
      }
    }
    stops[i] = stop;
    extremes[i] = extreme;
    speeds[i] = speed;
    rising[i] = up ? 1 : 0;
  });
  return stops;
}

/** Bars that stand out from as many bars on either side. A bar is known to be one only that many bars later. */
function peaks(sheet: Sheet, price: Float64Array, side: 1 | -1, reach: number) {
  const found = sheet.blank();
  sheet.step((i) => {
    const center = i - reach;
    // The center needs `reach` bars before it. The negated test also turns away a reach that is
    // not a number.
    if (!(reach >= 1) || !reaches(center, reach + 1)) return;
    // Set first and cleared below if a neighbour matches or passes it, so each pass over the
    // newest bar decides the mark afresh.
    found[center] = price[center];
    for (let j = center - reach; j <= i; j++) {
      // `side` turns the comparison round for lows. An equal price also rules the center out, so
      // two level tops within reach get no mark.
      if (j !== center && (price[j] - price[center]) * side >= 0) {
        found[center] = Number.NaN;
        return;
      }
    }
  });
  return found;
}
