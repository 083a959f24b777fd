/*
 * Shows how busy the page's main thread is while a broker moves the prices of every instrument in
 * the quotes list. The list is first filled through the user interface, and the ids found there
 * are the ones that get quotes. Quotes keep flowing from a timer in this process while several
 * rounds are traced one after another. Each round yields an idle share and a longest task, and the
 * medians are printed beside the wanted limits.
 */
import { performance } from "node:perf_hooks";
import { setTimeout as sleep } from "node:timers/promises";
import { chromium } from "playwright-core";
import type { InstrumentId } from "#/core/ids";
import type { Broker } from "../broker";
import { makeInstruments } from "../broker/market/instruments";
import { LAUNCH_OPTIONS } from "../e2e/support/browser";
import { buildApp } from "../e2e/support/build";
import { Terminal } from "../e2e/support/terminal";
import { record, tasks } from "./support/trace";

// The quotes list of a slow phone in a fast market: how much of the main thread it leaves idle.
const SLOWDOWN = 4;
const INSTRUMENTS = 50;
const QUOTES_A_SECOND = 500;
const ROUNDS = 5;
const ROUND_MS = 4000;
const LEAST_IDLE = 80;
const LONGEST_TASK_MS = 50;

const all = makeInstruments(INSTRUMENTS);

/** The account begins with some; the rest are picked in the browser, as a user would. */
async function chooseInstruments(terminal: Terminal): Promise<InstrumentId[]> {
  const { page } = terminal;
  await terminal.tap("Edit");
  const rows = page.getByRole("listitem");
  await rows.first().waitFor();
  // If the list begins with 7 rows, for instance, the last 43 instruments of `all` are picked.
  const missing = INSTRUMENTS - (await rows.count());
  await terminal.tap("Add");
  const browser = page.getByRole("dialog");
  for (const { name } of all.slice(-missing)) {
    await browser.getByRole("searchbox").fill(name);
    await terminal.touch(browser.getByRole("checkbox").first());
  }
  await terminal.touch(browser.getByRole("button", { name: "Add" }));
  // The index counts from 0, so this is the fiftieth row. It need only be attached, as the dialog
  // is still open and the row may lie outside the screen.
  await rows.nth(INSTRUMENTS - 1).waitFor({ state: "attached" });
  await terminal.touch(browser.getByRole("button", { name: "Close" }));
  // The name is the first line of a row's label. The ids returned below follow the order of `all`,
  // not that of the list.
  const used = (await rows.locator("label").allInnerTexts()).map((text) => text.split("\n")[0]);
  await terminal.tap("Back");
  return all.filter(({ name }) => used.includes(name)).map(({ id }) => id);
}

/** Every instrument moves in turn, up and down by a few points. */
function quote(broker: Broker, ids: readonly InstrumentId[]): () => void {
  // Starting prices are kept, so each quote is an offset from them and the prices do not drift
  // away during a long run.
  const market = ids.map((id) => ({ id, bid: broker.price(id).bid }));
  const start = performance.now();
  let sent = 0;
  const timer = setInterval(() => {
    // The count due comes from the time elapsed, not from the number of ticks, so a late timer
    // catches up: 20 ms after the start 10 quotes are due, however many ticks there were.
    const due = ((performance.now() - start) / 1000) * QUOTES_A_SECOND;
    for (; sent < due; sent++) {
      const { id, bid } = market[sent % market.length];
      // For the first of 50 instruments `sent` is 0, 50, 100, so the factor alternates between 1
      // and 1.0005 and each quote is a real change.
      broker.setPrice(id, bid * (1 + ((sent * 7919) % 100) / 1e5));
    }
  }, 1);
  return () => clearInterval(timer);
}

const [app, browser] = await Promise.all([buildApp(), chromium.launch(LAUNCH_OPTIONS)]);
const terminal = await Terminal.open(browser, app.directory, { broker: { extraInstruments: INSTRUMENTS } });
try {
  const { page } = terminal;
  await terminal.logIn();
  const ids = await chooseInstruments(terminal);
  // Fewer instruments would mean less work for the page and a better result than it deserves.
  if (ids.length !== INSTRUMENTS) throw new Error(`${ids.length} instruments in use`);
  const session = await page.context().newCDPSession(page);
  await session.send("Emulation.setCPUThrottlingRate", { rate: SLOWDOWN });

  const stop = quote(terminal.broker, ids);
  // Lets the quotes run for a while, so that the first round does not record the start of the
  // stream.
  await sleep(2000);
  const idle: number[] = [];
  const longest: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    const lengths = tasks(await record(page, () => sleep(ROUND_MS)));
    // Tasks that add up to 800 ms in a round of 4000 ms leave 80 % idle.
    idle.push(100 - (lengths.reduce((sum, one) => sum + one, 0) / ROUND_MS) * 100);
    longest.push(Math.max(...lengths));
  }
  stop();
  await terminal.shot("quotes-bench");
  // The middle round counts: the machine may have been busy with something else in one.
  const middle = (values: number[]) => values.sort((a, b) => a - b)[ROUNDS >> 1];
  // `middle` sorts the array it is given in place and takes index 5 >> 1 = 2, the third of five.
  // The maximum printed below does not depend on the order.
  const [idleShare, longestTask] = [middle(idle), middle(longest)];
  console.log(
    `quotes list, ${INSTRUMENTS} instruments, ${QUOTES_A_SECOND} quotes a second, CPU slowed ${SLOWDOWN} times:\n` +
      `  main thread idle ${idleShare.toFixed(1)} % (at least ${LEAST_IDLE}), ` +
      `longest task ${longestTask.toFixed(1)} ms (at most ${LONGEST_TASK_MS}), in the worst round ${Math.max(...longest).toFixed(1)}`,
  );
} finally {
  await terminal.close();
  await browser.close();
  app.remove();
}
