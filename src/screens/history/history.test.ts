/*
 * Tests both histories, their filter dialog and the multi-select list against a simulated market.
 * `Books` supplies a fresh login and a root that records requests instead of sending them. A
 * typical test opens a `History`, commits its filter, puts records into the model and then tells
 * the screen the event that ends the load. Rows, status, menu and log are compared afterwards.
 */
import { expect, test } from "vitest";
import type { KeptHistory } from "#/app/kit/root";
import { NetState } from "#/connection/Connection";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { ClOperType, eSubscribed, TAccHistAttr, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import { toDateTimeS } from "#/core/format";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, _TTIME_UNDEF_ } from "#/core/nulls";
import { setSettingValue } from "#/core/settings";
import { TranTTSubscrQuotes } from "#/protocol/messages/requests";
import { TAHType } from "#/protocol/model/dictionaries";
import { TAccHistory, TOrdHistory } from "#/protocol/model/histories";
import { Market, tell } from "#/trading/testMarket";
import { accountHistory } from "./accountHistory";
import { FilterDialog } from "./FilterDialog";
import { type Filter, loadFilter, timeOf } from "./filter";
import { History } from "./History";
import type { HistoryKind, Row } from "./kind";
import { MultiSelect } from "./MultiSelect";
import { MENU } from "./menus";
import { orderHistory } from "./orderHistory";

/**
 * GONE is never added to the market, so it plays an instrument that no longer exists. GOLD and
 * HIDDEN are added as not in use, and HIDDEN has no categories either.
 */
const [EURO, GOLD, HIDDEN, GONE] = [6, 30, 31, 99] as InstrumentId[];
const [DEAL, DEPOSIT] = [1, 5];
/**
 * The cast is needed because the sort keys of each kind take that kind's own row type, which plain
 * `Row` does not satisfy.
 */
const kinds = [accountHistory, orderHistory] as unknown as HistoryKind<Row>[];

/**
 * Gives each `Books` another login name, so that settings saved by one test are not read by the
 * next.
 */
let logins = 0;

/** A login of its own, with a root that keeps rows and notes requests. */
class Books extends Market {
  readonly requests: unknown[][] = [];

  constructor() {
    super(`reader${logins++}`);
    this.add(EURO, "EURUSD", { categories: [1] });
    this.add(GOLD, "XAUUSD", { categories: [1], used: false });
    this.add(HIDDEN, "XAGUSD", { used: false });
    for (const type of [
      { id: DEAL, filterMask: 1, strName: "Deal" },
      { id: DEPOSIT, filterMask: 2 ** 31, strName: "Deposit", attributes: TAccHistAttr.ahaBalOper },
      { id: 9, filterMask: 8, strName: "Old QMO deal" },
    ]) {
      this.kernel.storage.ah_types.set(type.id, Object.assign(new TAHType(), type));
    }
    // One slot serves whichever history is open, as the name given to `keepHistory` is ignored.
    // Use one kind per `Books`.
    let kept: KeptHistory = { rows: [], isComplete: false };
    // `push` returns the new length, which doubles as the operation id: 1 for the first request, 2
    // for the second.
    const request = (...values: unknown[]) => this.requests.push(values);
    Object.assign(this.root, {
      subscribeQuote: (id: InstrumentId) => this.kernel.subscribeQuote(id),
      keptHistory: () => kept,
      keepHistory: (_: string, next: KeptHistory) => {
        kept = next;
      },
      requestAccountHistory: request,
      requestOrderHistory: request,
    });
  }

  /**
   * Waits for `shown`, so that the callers find the filter and any kept rows already in place.
   */
  async show<R extends Row>(kind: HistoryKind<R>): Promise<History<R>> {
    const screen = new History({ root: this.root, kind, cancel() {} });
    await screen.shown();
    return screen;
  }

  /** The same records in both histories. */
  receive(...records: Partial<TAccHistory & TOrdHistory>[]): void {
    const { acchistories, ordhistories } = this.kernel.storage;
    // Emptied first, or a shorter second answer would leave records of the first behind.
    acchistories.clear();
    ordhistories.clear();
    // Numbering starts at 1, so the indexes expected in the tests are the positions of the
    // arguments.
    for (const [i, record] of records.entries()) {
      acchistories.set(i + 1, Object.assign(new TAccHistory(i + 1), record));
      ordhistories.set(i + 1, Object.assign(new TOrdHistory(i + 1), record));
    }
  }

  /**
   * Runs a whole successful load, with the filter as the screen itself read it.
   */
  async load<R extends Row>(
    kind: HistoryKind<R>,
    ...records: Parameters<Books["receive"]>
  ): Promise<History<R>> {
    const screen = await this.show(kind);
    screen.commitFilter(screen.filter as Filter);
    this.receive(...records);
    // Told after `receive`, because the rows are built from what the model holds when the load
    // ends.
    await tell(screen, kind.event, { objectId: 1 });
    return screen;
  }

  /**
   * `change` is laid over the loaded settings, so a test names only the fields it cares about.
   */
  async dialog<R extends Row>({ filter: fields }: HistoryKind<R>, change: Partial<Filter> = {}) {
    const committed: Filter[] = [];
    const filter = { ...(await loadFilter(this.kernel, fields)), ...change };
    const dialog = new FilterDialog({
      kernel: this.kernel,
      fields,
      filter,
      commit: (one) => committed.push(one),
      cancel() {},
    });
    // Returns the latest committed filter. If the dialog refuses, that is the one from an earlier
    // call, or undefined when there was none.
    const ok = () => {
      dialog.ok();
      return committed[committed.length - 1];
    };
    return { dialog, ok };
  }
}

/**
 * Without a row it opens the menu of the whole screen, with a row the menu of that row.
 */
function choose<R extends Row>(screen: History<R>, command: number, row?: R): void {
  screen.selectItem(row);
  screen.menu.onCommand(command);
}

const indexes = ({ kept }: { kept: KeptHistory<Row> }) => kept.rows.map((row) => row.index);

test("account rows: a deal has a side and a price, a balance operation a sign and a share in the total", async () => {
  const screen = await new Books().load(
    accountHistory,
    { type: DEAL, idCurrency: EURO, volume1: -2000, volume2: 2469.12 },
    { type: DEPOSIT, volume1: -500 },
    { type: DEPOSIT },
    { type: 77, idCurrency: GONE, volume1: 0, volume2: 5 },
  );
  // The rows run from the last record to the first, the default order for accounts. The deposit
  // without a volume adds 0, so the total stays at -500.
  expect(screen.kept).toMatchObject({
    total: -500,
    rows: [
      { instrument: "???", type: "", price: false },
      { volume: "" },
      { currency: undefined, isDeal: false, volume: "-500.00", price: false },
      { instrument: "EURUSD", buy: false, volume: "2\u00a0000.00", price: ["", "1.2345", "6"] },
    ],
  });
});

test("order rows show only what their kind of order has", async () => {
  const { otActivation, otPending, otPosition } = TOrdType;
  const { osbtFirst, osbtSecond } = TOrdSubtype;
  const screen = await new Books().load(
    orderHistory,
    { type: otActivation, subType: osbtFirst, trlStopDist: _LONG_NULL_ },
    { type: otPending, subType: osbtSecond, stop: true, duration: 1, trlStopDist: 0 },
    { type: otPosition, subType: osbtFirst, idCurrency: EURO, trlStopDist: 250 },
    { type: otPending, subType: osbtFirst, state: TOrdState.osCompleted, buy: true },
    { type: otPending, subType: osbtFirst, idCurrency: GONE, priceABS: 1.2 },
  );
  // Here the default order is that of the records. A trailing distance gives no figure when it is
  // null or 0; only 250 does.
  expect(screen.kept.rows).toMatchObject([
    { deal: false, enableLock: false, trailing: false, price: false },
    { enableLock: false, trailing: false, type: "Stop loss, Stop, Daily" },
    { enableLock: false, trailing: { points: 250, smallDigits: 1 } },
    { enableLock: true, deal: { buy: true }, recType: "Executed" },
    { price: ["1.20000", "", ""] },
  ]);
});

test.each(kinds)("$name: a sort turns round when chosen again, and is remembered at once", async (kind) => {
  const books = new Books();
  // Both volume fields are filled so that the same records serve either kind.
  const volumes = [30, -10, 20].map((volume1) => ({ volume1, vol1ABS: Math.abs(volume1) }));
  const screen = await books.load(kind, ...volumes);
  // The menu numbers sorts by their place in `sorts`. For accounts volume is at place 3, so the
  // command is 10 + 3 = 13.
  const byVolume = MENU.firstSort + kind.sorts.findIndex(([label]) => label === "IDS_VOLUME");
  choose(screen, byVolume);
  // Sizes 30, 10 and 20 in rising order are records 2, 3 and 1; the sign of -10 does not count.
  expect(indexes(screen)).toEqual([2, 3, 1]);
  choose(screen, byVolume);
  expect(indexes(screen)).toEqual([1, 3, 2]);
  // The reversed list holds 20, -10 and 30. The remembered falling order gives 30, 20, 10, which
  // are records 3, 1 and 2.
  expect(indexes(await books.load(kind, ...volumes.reverse()))).toEqual([3, 1, 2]);
});

// `shown` follows from `showsPart`: accounts show the one record that came before the stop, while
// orders keep both rows of the earlier load.
test.each([
  { kind: kinds[0], shown: [1] },
  { kind: kinds[1], shown: [1, 2] },
])("$kind.name: an unfinished load never looks complete", async ({ kind, shown }) => {
  const books = new Books();
  const screen = await books.load(kind, {}, {});
  expect(await books.show(kind)).toMatchObject({ status: "complete", filterOpened: false });

  choose(screen, MENU.refresh);
  // A second screen opened while the refresh still runs must not take the kept rows for a complete
  // answer.
  expect((await books.show(kind)).status).toBe("interrupted");
  choose(screen, MENU.stopLoading);
  // Each kind has a stop flag of its own, so either one will do.
  expect(books.kernel.stopLoadingAH || books.kernel.stopLoadingOH).toBe(true);
  books.receive({});
  await tell(screen, kind.event, { error: 1 });
  const reopened = await books.show(kind);
  expect([screen.status, reopened.status, indexes(reopened)]).toEqual(["interrupted", "interrupted", shown]);

  // With the flags back at their start, the kept rows no longer count and the history opens on its
  // filter.
  books.kernel.initFlags();
  expect(await books.show(kind)).toMatchObject({ status: "notLoaded", filterOpened: true });
});

test.each(kinds)("$name: a load that the line has cut is repeated in full", async (kind) => {
  const books = new Books();
  const screen = await books.show(kind);
  screen.commitFilter({ ...(screen.filter as Filter), isLastChecked: true, last: 25 });
  await tell(screen, ClOperType.eDisconnected);
  expect(screen.status).toBe("interrupted");
  await tell(screen, ClOperType.eAuthorized);
  // The stop flags must be down as well, or the repeated load would be taken for a stopped one.
  expect([screen.status, books.kernel.stopLoadingAH, books.kernel.stopLoadingOH]).toEqual([
    "loading",
    false,
    false,
  ]);
  // Proves that there were exactly two requests and that the second had the same arguments as the
  // first.
  expect(books.requests).toEqual([books.requests[0], books.requests[0]]);
  // A newly opened screen reads the filter back from the settings, so this shows that the commit
  // saved it.
  expect((await books.show(kind)).filter).toEqual(screen.filter);
});

test.each(kinds)("$name: a row's action waits for the quotes of its own instrument", async (kind) => {
  const books = new Books();
  const screen = await books.load(kind, { idCurrency: GOLD }, { idCurrency: HIDDEN });
  const rowOf = (id: InstrumentId) => screen.kept.rows.find((row) => row.currency === id);
  // The model holds other records by now.
  books.receive({ idCurrency: EURO }, { idCurrency: EURO });

  choose(screen, MENU.chart, rowOf(GOLD));
  screen.menu.onCommand(MENU.deal);
  // News of another instrument, good or bad, must neither start the waiting action nor show its
  // message.
  await tell(screen, ClOperType.eQuoteSubscribe, { objectId: EURO });
  await tell(screen, ClOperType.eQuoteSubscribe, { objectId: EURO, error: 3, text2: "Not the euro" });
  expect([screen.menu.visible, books.message, books.log]).toEqual([true, undefined, []]);
  // Two actions were chosen but only one subscription went out: the second choice joins the wait
  // already begun.
  expect(books.sent).toEqual([expect.any(TranTTSubscrQuotes)]);

  // Set before the event is told, so that the instrument already counts as subscribed when the
  // screen reacts.
  books.kernel.getCurrency(GOLD).subscrState = eSubscribed;
  await tell(screen, ClOperType.eQuoteSubscribe, { objectId: GOLD });
  // Only the deal is logged, so the later choice has replaced the chart.
  expect([screen.menu.visible, books.log]).toEqual([false, [`makeDeal ${GOLD}`]]);

  choose(screen, MENU.deal, rowOf(HIDDEN));
  expect([books.message, books.log.length]).toEqual(["Instrument not found", 1]);
});

test("a waiting action is given up when it is refused, and with its menu", async () => {
  const books = new Books();
  const screen = await books.load(accountHistory, { idCurrency: GOLD });
  choose(screen, MENU.deal, screen.kept.rows[0]);
  await tell(screen, ClOperType.eQuoteSubscribe, { objectId: GOLD, error: 3, text2: "No gold" });
  expect([screen.menu.visible, books.log]).toEqual([true, []]);

  // The refusal left the menu open, so the command can be given again without selecting the row.
  screen.menu.onCommand(MENU.deal);
  // -1 is no `MENU` command; it ends the wait, and the quotes that arrive afterwards start
  // nothing.
  screen.menu.onCommand(-1);
  books.kernel.getCurrency(GOLD).subscrState = eSubscribed;
  await tell(screen, ClOperType.eQuoteSubscribe, { objectId: GOLD });
  expect(books.log).toEqual([]);
});

test("an untouched filter hands back the server's day and the listed bits", async () => {
  const books = new Books();
  // Shifts the server's clock to noon on 31 March 2031; months count from 0 in `Date.UTC`. The
  // expected day then does not depend on when the test runs.
  books.kernel.time_offset = Math.round((Date.now() - Date.UTC(2031, 2, 31, 12)) / 1000);
  // A setting that is not a number must fall back to the start of the server's day.
  await setSettingValue(books.kernel.getLoginPreferences(), "REG_ORDHIST_CLOSEDATE_FROM", "damaged");
  const orders = (await books.dialog(orderHistory, { last: 25 })).ok();
  // The count of 25 comes back as the usual 10, because `isLastChecked` is off.
  expect(orders).toMatchObject({
    values: { REG_ORDHIST_TYPES: 30, REG_ORDHIST_STATES: 254, REG_ORDHIST_CREATEDATE_FROM: _TTIME_UNDEF_ },
    last: 10,
  });
  expect(["FROM", "TO"].map((end) => toDateTimeS(timeOf(orders, `REG_ORDHIST_CLOSEDATE_${end}`)))).toEqual([
    "2031-03-31 00:00:00",
    "2031-03-31 23:59:59",
  ]);
  // Deal gives bit 1 and Deposit bit 2 ** 31. The sum is positive only because `mask` ends in `>>>
  // 0`; as a signed number it would be -2147483647. The 8 of the QMO type is absent, since that
  // type is not listed.
  expect((await books.dialog(accountHistory)).ok().values.REG_ACCHIST_TYPES).toBe(2 ** 31 + 1);
});

// `taken` mirrors the `takesDateOffline` of each kind. Either way the pick closes the picker.
test.each([
  { kind: kinds[0], taken: false },
  { kind: kinds[1], taken: true },
])("$kind.name: a day picked while offline", async ({ kind, taken }) => {
  const books = new Books();
  const { dialog } = await books.dialog(kind);
  const [[from]] = dialog.ranges;
  books.kernel.state = NetState.stClosed;
  dialog.openPicker(from);
  dialog.pick({ year: 2024, month: 2, day: 15 });
  expect([from.text === "15.02.2024", dialog.picking]).toEqual([taken, undefined]);
});

test("the count stays as it is typed and is checked whole", async () => {
  const { dialog, ok } = await new Books().dialog(accountHistory, { isLastChecked: true, last: 25 });
  // Each of these is refused with one dialog, and the text stays as typed. Dismissing it lets the
  // next round count from none again.
  for (const typed of ["12x", "0", "2.5", "4294967295"]) {
    dialog.typeLast(typed);
    dialog.ok();
    expect([dialog.lastStr, openDialogs().length], typed).toEqual([typed, 1]);
    dismissTopDialog();
  }
  // Leading zeros are dropped, and an empty field means the usual 10, not the 25 the dialog began
  // with.
  for (const [typed, last] of [
    ["200", 200],
    ["007", 7],
    ["", 10],
  ] as const) {
    dialog.typeLast(typed);
    expect(ok().last, typed).toBe(last);
  }
});

test("the multi-select list sorts by the language, and items with the same bits go together", () => {
  const list = new MultiSelect(
    [
      { label: "Zero", id: 1 },
      { label: "échange", id: 2 },
      { label: "deal", id: 1 },
    ],
    3,
  );
  // Comparing by character codes would put "Zero" first and "échange" last.
  expect(list.items.map((item) => item.label)).toEqual(["deal", "échange", "Zero"]);
  // Switches off both "deal" and "Zero", which share bit 1, so only bit 2 remains.
  list.changeActive(1);
  expect([list.mask, list.isAllTypesChecked]).toEqual([2, false]);
  // With some items unchecked the click checks all of them; the next click, with all checked,
  // clears them.
  list.onAllTypesClick();
  expect(list.mask).toBe(3);
  list.onAllTypesClick();
  expect(list.mask).toBe(0);
});
