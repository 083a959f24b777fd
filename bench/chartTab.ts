/*
 * Measures the full chart tab of the real app in a slowed browser. A script that is put into the
 * page notes when a new canvas is drawn after the last socket message, and how long after the
 * finger lifts each write to IndexedDB is done. The set-up draws the objects and adds the
 * indicators at full speed; then three series of rounds drag a line, switch the timeframe and
 * switch the instrument. `noted` collects one note for each round, and the medians are printed.
 */
import { chromium } from "playwright-core";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { addIndicator, chooseInstrument, chooseTimeframe, drag, draw, seeChart } from "../e2e/support/chart";
import { Terminal } from "../e2e/support/terminal";

// The chart tab of a slow phone with as much on it as it can hold: how soon it shows, and what a save costs.
const SLOWDOWN = 4;
/**
 * Odd, so that the median is a value that was measured: 9 >> 1 is 4, the fifth of nine.
 */
const ROUNDS = 9;
/**
 * Printed beside the result to compare with; a slower run does not fail. The same holds for the
 * longest save.
 */
const LATEST_SHOWN_MS = 500;
const LONGEST_SAVE_MS = 10;

const OVER_PRICES = ["Moving Average", "Bollinger Bands", "Envelopes", "Alligator", "Fractals", "Ichimoku"];
/**
 * Each takes a pane of its own: nine of these and the price pane make the ten panes of the report.
 */
const IN_PANES = [
  "MACD",
  "RSI",
  "CCI",
  "Stochastic",
  "Momentum",
  "ADX",
  "Force Index (FRC)",
  "Money Flow Index (MFI)",
  "DeMarker (DeM)",
];
/**
 * The order matters: with 40 objects the last is number 39, and 39 % 5 = 4 picks the horizontal
 * line, which the drags below take hold of. Another count or order may leave something else on
 * top.
 */
const TOOLS = ["Trendline", "Channel", "Fibonacci Retracement", "Rectangle", "Horizontal Line"];
const OBJECTS = 40;

/** Runs in the page before the app, and notes there when things happen. */
const STOPWATCH = `
  const times = (globalThis.times = { shown: [], saves: [] });
  let arrived = 0, released = 0, save;
  globalThis.WebSocket = class extends WebSocket {
    constructor(...all) {
      super(...all);
      this.addEventListener("message", (event) => { arrived = event.timeStamp; });
    }
  };
  new MutationObserver((changes) => {
    if (!changes.some(({ addedNodes }) => addedNodes[0]?.nodeName === "CANVAS")) return;
    const last = arrived;
    requestAnimationFrame(() => setTimeout(() => times.shown.push(performance.now() - last)));
  }).observe(document, { childList: true, subtree: true });
  addEventListener("pointerup", () => { released = performance.now(); save = undefined; }, true);
  const { put } = IDBObjectStore.prototype;
  IDBObjectStore.prototype.put = function (...all) {
    const request = put.apply(this, all);
    if (!save) times.saves.push((save = { keys: 0 }));
    save.keys++;
    save.ms = performance.now() - released;
    return request;
  };
`;

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory);
try {
  const { page } = terminal;
  // An init script runs in documents that load after it was added, hence the reload; the socket
  // and the storage must be wrapped before the app uses them.
  await page.addInitScript(STOPWATCH);
  await page.reload();
  await terminal.logIn();
  await terminal.tap("Chart");
  await seeChart(terminal, "EURUSD, M1");
  await chooseTimeframe(terminal, "H4");
  await seeChart(terminal, "EURUSD, H4");
  for (let k = 0; k < OBJECTS; k++) await draw(terminal, TOOLS[k % TOOLS.length]);
  for (const name of [...OVER_PRICES, ...IN_PANES]) await addIndicator(terminal, name);
  // Slowed from here on, so that the long set-up does not take four times as long.
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

  /** What the stopwatch noted last in each round. */
  async function noted<Note>(list: string, round: (k: number) => Promise<void>): Promise<Note[]> {
    const notes: Note[] = [];
    for (let k = 0; k < ROUNDS; k++) {
      await round(k);
      // Gives late writes and drawings time to be noted before the list is read.
      await page.waitForTimeout(500);
      // `splice(0)` empties the list, so a round cannot pick up a note of the one before it, and a
      // round that noted nothing stops the run.
      const note = await page.evaluate<Note>(`times.${list}.splice(0).at(-1)`);
      if (note === undefined) throw new Error(`Nothing in "${list}"`);
      notes.push(note);
    }
    return notes;
  }

  // The horizontal line that was drawn last lies in the middle of the price pane.
  const area = await page.getByRole("img", { name: "EURUSD, H4" }).boundingBox();
  const y = (area?.y ?? 0) + 75;
  const saves = await noted<{ keys: number; ms: number }>("saves", (k) =>
    drag(terminal, [20, k % 2 ? y + 25 : y], [20, k % 2 ? y : y + 25]),
  );
  await terminal.shot("chart-bench");
  const timeframes = await noted<number>("shown", async (k) => {
    // The chart stands at H4, so round 0 goes to H1 and each round is a real change. Nine rounds
    // end at H1, which the instruments below count on.
    const label = k % 2 ? "H4" : "H1";
    await chooseTimeframe(terminal, label);
    await seeChart(terminal, `EURUSD, ${label}`);
  });
  // A round goes to the other instrument and back, so the next can start alike. Two drawings are
  // noted, and `noted` keeps the last, that of EURUSD.
  const instruments = await noted<number>("shown", async () => {
    for (const name of ["GBPUSD", "EURUSD"]) {
      await chooseInstrument(terminal, name);
      await seeChart(terminal, `${name}, H1`);
    }
  });

  const middle = (values: number[]) => values.sort((a, b) => a - b)[ROUNDS >> 1].toFixed(1);
  console.log(
    `chart tab, 15 indicators, 10 panes, ${OBJECTS} objects, CPU slowed ${SLOWDOWN} times:\n` +
      `  shown ${middle(timeframes)} ms after the last bar of another timeframe, ` +
      `${middle(instruments)} ms of another instrument (at most ${LATEST_SHOWN_MS})\n` +
      `  from the end of a drag to its last write ${middle(saves.map(({ ms }) => ms))} ms ` +
      `(at most ${LONGEST_SAVE_MS}), ${Math.max(...saves.map(({ keys }) => keys))} keys`,
  );
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
