/*
 * Checks what can be read off a chart: labels and numbers in the price margin, the measurer's
 * difference, and the legend. The tests get a chart of generated bars from open, may change its
 * state or send commands, and then call the layout functions directly, so that places and texts
 * are compared and not pixels. Index 499 is the newest of the 500 bars. State and values are
 * overwritten in place, so each case needs a chart of its own.
 */
import { describe, expect, it } from "vitest";
import { TChartType } from "#/chart/enums";
import { chartInputs, type Wishes } from "../testing/inputs";
import { makeBars } from "../testing/market";
import { TestChart } from "../testing/testChart";
import { touches } from "./apart";
import { legendOf } from "./legend";
import { measure } from "./measurer";
import { exactText, priceMargin } from "./priceMargin";

/**
 * Every character is 6 wide whatever the font, so the legend's layout does not hang on installed
 * fonts.
 */
const ruler = { font() {}, widthOf: (text: string) => text.length * 6 };

function open(wishes: Partial<Wishes>, width = 360, height = 600) {
  const bars = makeBars(500, 1.07, 5);
  return new TestChart(chartInputs({ bars, minutes: 5, precision: 5, scheme: 5, ...wishes }), width, height);
}

describe("the margin of prices", () => {
  it.each([
    ["close to the bid", 1],
    ["all over the pane", 15],
  ])("keeps the bid at its line and a scale with twenty orders %s", (_, distance) => {
    const { state } = open({}, 740, 300);
    const [pane] = state.panes;
    state.bid = pane.price(150);
    // The orders lie evenly around the bid: a distance of 1 spreads them over 19 pixels, 15 over
    // 285. At 17 pixels each, twenty labels would need 340, more than the chart's height of 300,
    // so some have to give way.
    state.orders = Array.from({ length: 20 }, (_, k) => ({
      priceABS: pane.price(150 + (k - 9.5) * distance),
      description: "",
      buy: true,
      color: 0,
    }));
    const { labels, numbers } = priceMargin(state, pane);
    const away = labels.map(({ price, from, to }) => Math.abs((from + to) / 2 - pane.y(price)));
    // The bid comes first and may not be moved by its neighbours.
    expect([labels[0].price, away[0]]).toEqual([state.bid, expect.closeTo(0, 6)]);
    expect(labels.length).toBeGreaterThan(2);
    // A label's height of 16 and the gap of 1 make 17; the rest allows for rounding.
    expect(Math.max(...away)).toBeLessThan(17.1);
    expect(numbers.length).toBeGreaterThanOrEqual(2);
    const all = [...labels, ...numbers];
    // Each span is held against those after it, which covers every pair once.
    expect(all.filter((span, k) => touches(span, all.slice(k + 1)))).toEqual([]);
  });

  it("has two numbers beside low panes too", () => {
    const indicators = [TChartType.eMACD, TChartType.eRSI, TChartType.eATR];
    const { state } = open({ indicators }, 740, 330);
    for (const pane of state.panes.slice(1))
      expect(priceMargin(state, pane).numbers.length).toBeGreaterThan(1);
  });
});

it("the measurer's difference is that of the two prices beside it", () => {
  const { state, commands } = open({ indicators: [TChartType.eOBV, TChartType.eMACD] });
  commands.addMeasure({ show: true, switched: false });
  const numberOf = (text: string) => Number(text.replace(/[^\d.-]/g, ""));
  for (const pane of state.panes) {
    state.toolPane = pane;
    for (let k = 0; k < 50; k++) {
      const prices = [0.2 + k / 970, 0.7 - k / 730].map((part) =>
        pane.price(pane.top + part * (pane.bottom - pane.top)),
      );
      state.toolPoints = prices.map((price) => ({ time: state.bars.timeAt(490), price }));
      const [start, end] = prices.map((price) => numberOf(exactText(state, pane, price)));
      const told = numberOf(measure(state)[0].split("  ")[0]);
      // The difference is taken after rounding: in whole numbers 1.4 and 2.6 are shown as 1 and 3,
      // so 2 has to be told, though 1.2 would round to 1.
      expect(told, `${pane.tag} ${start} ${end}`).toBeCloseTo(end - start, 8);
    }
  }
});

describe("the legend", () => {
  it("tells the newest value, follows a quote, and reads at the crosshair while there is one", () => {
    const { state, commands } = open({ indicators: [TChartType.eRSI] });
    const pane = state.panes[1];
    const { values } = pane.indicators[0].plots[0];
    const shown = () => Number(legendOf(ruler, state, pane)[1].text);
    const before = shown();
    expect(before).toBeCloseTo(values[499], 0);
    commands.onQuote({ bid: state.bid * 1.002, ask: state.bid * 1.003 });
    expect(shown()).toBeGreaterThan(before + 1);
    commands.addCrossHair({ show: true, switched: false });
    state.toolPoints = [{ time: state.bars.timeAt(490), price: 1 }];
    expect(shown()).toBeCloseTo(values[490], 0);
  });

  it("gives no sign to a value that rounds to zero", () => {
    const { state } = open({ indicators: [TChartType.eMACD] });
    const pane = state.panes[1];
    const { values } = pane.indicators[0].plots[0];
    // The newest value is replaced in the plot's own array, and legendOf reads it anew each time.
    // Six decimals would leave nothing of the second value but its minus.
    const texts = [-0.0006, -0.0000004].map((value) => {
      values[499] = value;
      return legendOf(ruler, state, pane)[1].text;
    });
    expect(texts).toEqual(["-0.000600", "0.000000"]);
  });

  it.each([
    [360, false],
    [740, true],
  ])("covers no name at a width of %d", (width, isOneRow) => {
    const { state, commands } = open({ indicators: [TChartType.eIchimoku], scroll: 300 }, width);
    commands.addCrossHair({ show: true, switched: false });
    state.toolPoints = [{ time: state.bars.timeAt(460), price: 1 }];
    const legend = legendOf(ruler, state, state.panes[0]);
    const rowOf = (start: string) => legend.find(({ text }) => text.startsWith(start))?.top;
    const values = legend.filter(({ mark }) => mark);
    expect(values).toHaveLength(5);
    // At 360 the values stand in another row than the name; at 740 there is room beside it.
    expect(values[0].top === rowOf("Ichimoku")).toBe(isOneRow);
    expect(rowOf("O ") === legend[0].top).toBe(isOneRow);
    expect(Math.max(...legend.map(({ right }) => right))).toBeLessThan(state.axis.right);
  });
});
