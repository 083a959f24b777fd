/*
 * Shows the chart view on a page of its own, with made-up bars, a row of controls and a market
 * that moves every 400 ms. The wishes are React state and become the view's inputs; ticks and most
 * menus go past React and call the chart's commands through a ref. What the chart reports is
 * gathered in `events`. A script drives the same page through the global `play`, whose `show`
 * changes the wishes and builds the chart anew.
 */
import { useEffect, useMemo, useRef, useState } from "react";
import { createRoot } from "react-dom/client";
import { TObjType_type } from "#/chart/enums";
import type { ChartCommands } from "#/chart/view/commands";
import type { ChartEvent } from "#/chart/view/inputs";
import type { ModelBar } from "#/chart/view/model/bars";
import { NativeChartView } from "#/chart/view/NativeChartView";
import { CTTime } from "#/core/time";
import "#/app/kit/look/fonts.css";
import "#/app/kit/look/tokens.css";
import { chartInputs, schemeColors, type Wishes } from "#/chart/view/testing/inputs";
import { dice, makeBars } from "#/chart/view/testing/market";
import {
  indicatorName,
  indicatorText,
  indicatorTypes,
  type ObjectType,
  objects,
  objectText,
} from "#/chart/view/testing/settings";
import "./play.css";

/** What a script that drives this page can ask for. */
export interface Play {
  /**
   * One list for the life of the page: `show` builds a new chart but does not empty it, so a
   * script has to allow for what earlier charts reported.
   */
  events: ChartEvent[];
  commands: ChartCommands;
  /**
   * New bars come through `market`, the arguments of `makeBars`. Without it the present bars stay,
   * even if `wishes` holds a `bars` of its own.
   */
  show(wishes: Partial<Wishes>, market?: Parameters<typeof makeBars>): void;
}

const schemes = ["White", "Black", "Grey", "Green", "Dark blue"];
const random = dice(11);
const events: ChartEvent[] = [];

/** Moves the newest bar as the account model does, and opens one now and then. */
function tick(bars: ModelBar[], chart: ChartCommands, precision: number): void {
  const [newest] = bars;
  // A tick moves the price by at most 0.02 percent: from 1.07123 that is about 0.00021 up or down,
  // rounded to the digits of the instrument.
  const bid = Number((newest.closePrice * (1 + (random() - 0.5) * 0.0004)).toFixed(precision));
  // About one tick in fifty opens a bar, which at 400 ms a tick is one in some twenty seconds.
  if (random() < 0.02) {
    const time = new CTTime(newest.time);
    // `Shift` changes the object it is called on, hence a second CTTime: the bar that closes must
    // keep its time. 300 seconds is the step of the 5-minute bars the page starts with.
    time.Shift(300);
    const bar = { time, openPrice: bid, highPrice: bid, lowPrice: bid, closePrice: bid, volume: 1 };
    // The newest bar comes first. The array itself is changed, and the wishes hold the same array,
    // so a chart that is built later from these wishes starts with the bars that ticks have added.
    bars.unshift(bar);
    chart.onNewBar({ ...bar, closePriceAsk: bar.closePrice * 1.0001, date: time });
  } else {
    // High and low may only widen, so that the close stays between them: a bid above the old high
    // becomes the new high and leaves the low alone.
    bars[0] = {
      ...newest,
      closePrice: bid,
      highPrice: Math.max(newest.highPrice, bid),
      lowPrice: Math.min(newest.lowPrice, bid),
      volume: newest.volume + 1,
    };
    chart.onQuote({ bid, ask: bid * 1.0001 });
  }
}

function Page() {
  const chart = useRef<ChartCommands>(null);
  const [wishes, setWishes] = useState<Wishes>(() => ({
    bars: makeBars(5000, 1.07123, 5),
    minutes: 5,
    precision: 5,
    scheme: 5,
    orders: 2,
    positions: 1,
    indicators: [1, 3, 2, 7],
  }));
  // Serves as the key of the chart view: a higher number makes React drop the mounted chart and
  // mount a new one, instead of handing new inputs to the old one.
  const [build, setBuild] = useState(0);
  // With "still" in the address's hash the page starts without ticks, so a script can look at a
  // chart that does not move.
  const [isLive, setLive] = useState(!location.hash.includes("still"));
  // Numbers what the menus add, so that two indicators or objects do not share one. A ref, since
  // counting up need not render the page.
  const next = useRef(100);
  const inputs = useMemo(() => chartInputs(wishes), [wishes]);

  useEffect(() => {
    const play: Play = {
      events,
      // A getter, because the ref changes whenever the chart is mounted anew; a value stored here
      // once would go on pointing at the first chart.
      get commands() {
        return chart.current as ChartCommands;
      },
      show(change, market) {
        setWishes((old) => ({ ...old, ...change, bars: market ? makeBars(...market) : old.bars }));
        setBuild((old) => old + 1);
      },
    };
    Object.assign(globalThis, { play });
  }, []);

  // Starts over with each change of the wishes, since the timer's closure holds their bars and
  // precision; an old timer would go on ticking bars that are no longer shown. A tick is skipped
  // while no chart is mounted.
  useEffect(() => {
    if (!isLive) return;
    const timer = setInterval(
      () => chart.current && tick(wishes.bars as ModelBar[], chart.current, wishes.precision),
      400,
    );
    return () => clearInterval(timer);
  }, [wishes, isLive]);

  // The value stays empty, so the list falls back to its title after each choice and the same
  // option can be chosen twice in a row, as for adding a second indicator of one type.
  const choice = (
    title: string,
    options: readonly (readonly [string, number])[],
    on: (value: number) => void,
  ) => (
    <select aria-label={title} value="" onChange={(event) => on(Number(event.target.value))}>
      <option value="">{title}</option>
      {options.map(([name, value]) => (
        <option key={value} value={value}>
          {name}
        </option>
      ))}
    </select>
  );
  // Colours go two ways: the command recolours the chart that stands, and the wish gives the
  // scheme to indicators and objects that are added later.
  const recolor = (scheme: number) => {
    const colors = schemeColors(scheme);
    setWishes({ ...wishes, scheme });
    chart.current?.updateColors({ chartColors: colors, goParams: [], indicatorParams: [] });
  };

  return (
    <>
      <nav>
        {choice(
          "Scheme",
          schemes.map((name, k) => [name, k + 1] as const),
          recolor,
        )}
        {choice(
          "Prices",
          [
            ["Candles", 0],
            ["Bars", 1],
            ["Line", 2],
          ],
          (type) => chart.current?.setDrawType(type),
        )}
        {choice(
          "Indicator",
          indicatorTypes.map((type) => [indicatorName(type), type] as const),
          (chartType) =>
            chart.current?.addIndicator({
              operation: 0,
              chartType,
              params: indicatorText(chartType, wishes.scheme, next.current++),
            }),
        )}
        {choice(
          "Object",
          Object.keys(objects).map((type) => [TObjType_type[Number(type)], Number(type)] as const),
          (type) =>
            chart.current?.[objects[type as ObjectType].command]({
              operation: 0,
              params: objectText(type as ObjectType, wishes.scheme, `object-${next.current++}`),
            }),
        )}
        {choice(
          "Tool",
          [
            ["None", 0],
            ["Crosshair", 1],
            ["Measurer", 2],
          ],
          (mode) => {
            // "None" hides both tools and "Crosshair" hides the measurer first. For the measurer
            // the crosshair's command is left out, so nothing follows that could undo the choice.
            chart.current?.addMeasure({ show: mode === 2, switched: false });
            if (mode !== 2) chart.current?.addCrossHair({ show: mode === 1, switched: false });
          },
        )}
        <button type="button" onClick={() => chart.current?.scrollToMarket()}>
          Newest
        </button>
        <button type="button" onClick={() => setLive(!isLive)}>
          {isLive ? "Stop" : "Live"}
        </button>
      </nav>
      <main>
        <NativeChartView
          key={build}
          ref={chart}
          {...inputs}
          infoName="Properties"
          onChange={(event) => void events.push(event)}
        />
      </main>
    </>
  );
}

createRoot(document.getElementById("root") as HTMLElement).render(<Page />);
