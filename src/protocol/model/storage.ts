import type { DealKey, InstrumentId, OrderKey } from "#/core/ids";
import { TVersion } from "#/core/version";
import type { TranTTAnswer } from "#/protocol/messages/answer";
import type {
  TrRec_CatInstrDict,
  TrRec_CatInstrLink,
  TrRec_CurDict2,
  TrRec_CurDict3,
  TrRec_GraphBar,
  TrRec_OrdHist4,
  TrRec_TTAccHist4,
  TrRec_ValDict2,
} from "#/protocol/messages/records";
import { TAccountInfo, TInstrumentInfo, TMarginData } from "./accountInfo";
import { TBar } from "./bars";
import { type CachedEntry, readEntries, readRecords, writeRecords } from "./cache";
import { TCurrency } from "./currency";
import { TAHType, TCatInstr, TCatInstrLink, TOHTypeEx, TValuta } from "./dictionaries";
import { TAccHistory, TOrdHistory } from "./histories";
import { TOrder, TPosition } from "./positions";

/**
 * The logged-in account as the server last described it. The connection writes it, screens read it.
 *
 * Lookups that miss give a shared empty object, whose `valid` is false: test it before you change what you got.
 * Maps keep the order in which entries came; lists, filters and cache files follow it.
 */
export class Storage {
  ah_types_ver = TVersion.createNone();
  ah_types_LCID = 0;
  oh_types_ver = TVersion.createNone();
  oh_types_LCID = 0;
  valutas_ver = TVersion.createNone();
  currencies_ver = TVersion.createNone();
  instr_categories_ver = TVersion.createNone();
  instr_category_links_ver = TVersion.createNone();
  next_acchist_index = 1;
  next_ordhist_index = 1;
  ah_types = new Map<number, TAHType>();
  oh_types = new Map<number, TOHTypeEx>();
  valutas = new Map<number, TValuta>();
  currencies = new Map<InstrumentId, TCurrency>();
  orders = new Map<OrderKey, TOrder>();
  /** The server lists the working orders some time after the logon. Until then a missing order may still exist. */
  orders_complete = false;
  /** The chart's bars, newest first. */
  graph_bars: TBar[] = [];
  /** The forming bars of each instrument by their minutes. */
  current_bars = new Map<InstrumentId, Map<number, TBar>>();
  acchistories = new Map<number, TAccHistory>();
  ordhistories = new Map<number, TOrdHistory>();
  instr_categories = new Map<number, TCatInstr>();
  instr_category_links: TCatInstrLink[] = [];
  accountInfo = new TAccountInfo();
  margin = new TMarginData();
  instrumentInfo = new TInstrumentInfo();

  readonly emptyValuta = new TValuta();
  readonly emptyCurrency = new TCurrency();
  readonly emptyOrder = new TOrder();
  readonly emptyAHType = new TAHType();
  readonly emptyOHType = new TOHTypeEx();
  readonly emptyAccHistory = new TAccHistory();
  readonly emptyOrdHistory = new TOrdHistory();
  readonly emptyPosition = new TPosition();
  readonly emptyBar = new TBar();
  readonly emptyCatInstr = new TCatInstr();

  /** Counts the accounts that this model has held, so that a file read for an earlier one is not taken for this one's. */
  private account = 0;

  constructor(private readonly kernel: { readonly chart_depths: number }) {}

  /** Empties everything but the account's figures, which stay on the screen until new ones come. */
  clear(): void {
    this.account++;
    this.clearValutas();
    this.clearCurrencies();
    this.clearOrders();
    this.clearAccHistories();
    this.clearOrdHistories();
    this.clearGraphBars();
    this.current_bars.clear();
    this.clearCatInstrs();
    this.clearCatInstrLinks();
    this.clearAHTypes();
    this.clearOHTypes();
    this.valutas_ver.putNone();
    this.currencies_ver.putNone();
    this.instr_categories_ver.putNone();
    this.instr_category_links_ver.putNone();
  }

  // Instruments and positions

  /** True when the instrument is new; a known one keeps its quote, its states and its positions. */
  addCurrency(record: TrRec_CurDict2 | TrRec_CurDict3): boolean {
    const held = this.currencies.get(record.IdCurrency);
    const currency = held ?? new TCurrency();
    currency.set(record);
    if (!held) this.currencies.set(currency.id, currency);
    return !held;
  }

  isCurrencyExists(id: InstrumentId): boolean {
    return this.currencies.has(id);
  }

  getCurrency(id: InstrumentId): TCurrency {
    return this.currencies.get(id) ?? this.emptyCurrency;
  }

  getCurrencyDecDigCount(id: InstrumentId): number {
    return this.getCurrency(id).decDigCount;
  }

  getCurrencySmallDigCount(id: InstrumentId): number {
    return this.getCurrency(id).smallDigCount;
  }

  getCurrencyName(id: InstrumentId): string {
    return this.currencies.get(id)?.name ?? "???";
  }

  getCurrencyCount(): number {
    return this.currencies.size;
  }

  clearCurrencies(): void {
    this.currencies.clear();
  }

  clearPositions(): void {
    for (const currency of this.currencies.values()) currency.clearPositions();
  }

  getPosition(instrument: InstrumentId, deal: DealKey): TPosition {
    return this.currencies.get(instrument)?.getPosition(deal) ?? this.emptyPosition;
  }

  /** Searches every instrument. */
  getPositionEx(deal: DealKey): TPosition {
    for (const currency of this.currencies.values()) {
      const position = currency.positions.get(deal);
      if (position?.valid()) return position;
    }
    return this.emptyPosition;
  }

  // Dictionaries

  addValuta(record: TrRec_ValDict2): void {
    const valuta = new TValuta();
    valuta.set(record);
    this.valutas.set(valuta.id, valuta);
  }

  getValuta(id: number): TValuta {
    return this.valutas.get(id) ?? this.emptyValuta;
  }

  getValutaName(id: number): string {
    return this.getValuta(id).name;
  }

  getValutaShortName(id: number): string {
    return this.getValuta(id).shortName;
  }

  clearValutas(): void {
    this.valutas.clear();
  }

  addCatInstr(record: TrRec_CatInstrDict): void {
    const category = new TCatInstr();
    category.set(record);
    this.instr_categories.set(category.id, category);
  }

  getCatInstr(id: number): TCatInstr {
    return this.instr_categories.get(id) ?? this.emptyCatInstr;
  }

  clearCatInstrs(): void {
    this.instr_categories.clear();
  }

  addCatInstrLink(record: TrRec_CatInstrLink): void {
    const link = new TCatInstrLink();
    link.set(record);
    this.instr_category_links.push(link);
  }

  clearCatInstrLinks(): void {
    this.instr_category_links = [];
  }

  addAHType(type: TranTTAnswer.TAHType): void {
    this.ah_types.set(type.Id, new TAHType(type));
  }

  getAHType(id: number): TAHType {
    return this.ah_types.get(id) ?? this.emptyAHType;
  }

  clearAHTypes(): void {
    this.ah_types.clear();
    this.ah_types_ver.putNone();
  }

  addOHTypeEx(type: TranTTAnswer.TOHTypeEx): void {
    this.oh_types.set(type.Id, new TOHTypeEx(type));
  }

  getOHType(id: number): TOHTypeEx {
    return this.oh_types.get(id) ?? this.emptyOHType;
  }

  clearOHTypes(): void {
    this.oh_types.clear();
    this.oh_types_ver.putNone();
  }

  // Working orders

  /** True when the order is new. The model keeps a copy. */
  addOrder(order: TOrder): boolean {
    const held = this.orders.get(order.idOrder.get());
    if (held) held.copy(order);
    else this.orders.set(order.idOrder.get(), new TOrder(order));
    return !held;
  }

  /** True when the order is new. */
  insertOrder(record: TrRec_OrdHist4): boolean {
    const held = this.orders.get(record.Id.get());
    const order = held ?? new TOrder();
    order.set(record);
    if (!held) this.orders.set(order.idOrder.get(), order);
    return !held;
  }

  getOrder(id: OrderKey): TOrder {
    return this.orders.get(id) ?? this.emptyOrder;
  }

  deleteOrder(id: OrderKey): boolean {
    return this.orders.delete(id);
  }

  clearOrders(): void {
    this.orders.clear();
    this.orders_complete = false;
  }

  // Histories: the rows of the latest request

  addAccHistory(record: TrRec_TTAccHist4): boolean {
    const row = new TAccHistory(this.next_acchist_index++);
    row.set(record);
    this.acchistories.set(row.index, row);
    return true;
  }

  getAccHistory(index: number): TAccHistory {
    return this.acchistories.get(index) ?? this.emptyAccHistory;
  }

  clearAccHistories(): void {
    this.acchistories.clear();
    this.next_acchist_index = 1;
  }

  addOrdHistory(record: TrRec_OrdHist4): boolean {
    const row = new TOrdHistory(this.next_ordhist_index++);
    row.set(record);
    this.ordhistories.set(row.index, row);
    return true;
  }

  /** The first row of that order. */
  getOrdHistory(id: OrderKey): TOrdHistory {
    for (const row of this.ordhistories.values()) if (row.idOrder.get() === id) return row;
    return this.emptyOrdHistory;
  }

  clearOrdHistories(): void {
    this.ordhistories.clear();
    this.next_ordhist_index = 1;
  }

  // Bars

  addGraphBar(instrument: InstrumentId, record: TrRec_GraphBar, front = false): boolean {
    const bar = new TBar();
    bar.idCurrency = instrument;
    bar.openPrice = record.OpenBid;
    bar.closePrice = record.CloseBid;
    bar.highPrice = record.HighBid;
    bar.lowPrice = record.LowBid;
    bar.time.initFromOther(record.Tm);
    bar.volume = record.Volume;
    return this.setGraphBar(bar, front);
  }

  /** History goes to the old end until the chart's depth is reached; a bar that has just begun goes to the front. */
  setGraphBar(bar: TBar, front: boolean): boolean {
    const depth = this.kernel.chart_depths;
    if (front) {
      this.graph_bars.unshift(bar);
      if (this.graph_bars.length > depth) this.graph_bars.pop();
      return true;
    }
    if (this.graph_bars.length >= depth) return false;
    this.graph_bars.push(new TBar(bar));
    return true;
  }

  /** Makes the bar the newest one's present state. */
  setCurrGraphBar(bar: TBar): boolean {
    if (this.graph_bars.length === 0) this.graph_bars.push(new TBar(bar));
    else this.graph_bars[0].setPrices(bar);
    return true;
  }

  clearGraphBars(): void {
    this.graph_bars = [];
  }

  setCurrentBar(bar: TBar): boolean {
    let bars = this.current_bars.get(bar.idCurrency);
    if (!bars) {
      bars = new Map();
      this.current_bars.set(bar.idCurrency, bars);
    }
    const held = bars.get(bar.interval);
    if (held) held.copy(bar);
    else bars.set(bar.interval, bar);
    return true;
  }

  getCurrentBar(instrument: InstrumentId, interval: number): TBar {
    return this.current_bars.get(instrument)?.get(interval) ?? this.emptyBar;
  }

  // Copies of the dictionaries on the device, one file each. Every operation gives the version then held.

  loadValutaDictionary(path: string): Promise<TVersion> {
    this.clearValutas();
    return this.load(path, TValuta, this.valutas_ver, (valuta) => this.valutas.set(valuta.id, valuta));
  }

  saveValutaDictionary(path: string): Promise<TVersion> {
    return save(path, this.valutas_ver, this.valutas.values());
  }

  async loadCurrencyDictionary(path: string): Promise<TVersion> {
    this.clearCurrencies();
    await this.load(path, TCurrency, this.currencies_ver, (currency) =>
      this.currencies.set(currency.id, currency),
    );
    if (this.currencies.size === 0) this.currencies_ver.putNone();
    return this.currencies_ver;
  }

  saveCurrencyDictionary(path: string): Promise<TVersion> {
    return save(path, this.currencies_ver, this.currencies.values());
  }

  loadCatInstrDictionary(path: string): Promise<TVersion> {
    this.clearCatInstrs();
    return this.load(path, TCatInstr, this.instr_categories_ver, (category) =>
      this.instr_categories.set(category.id, category),
    );
  }

  saveCatInstrDictionary(path: string): Promise<TVersion> {
    return save(path, this.instr_categories_ver, this.instr_categories.values());
  }

  loadCatInstrLinks(path: string): Promise<TVersion> {
    this.clearCatInstrLinks();
    return this.load(path, TCatInstrLink, this.instr_category_links_ver, (link) =>
      this.instr_category_links.push(link),
    );
  }

  saveCatInstrLinks(path: string): Promise<TVersion> {
    return save(path, this.instr_category_links_ver, this.instr_category_links);
  }

  loadAccountHistoryTypes(path: string): Promise<TVersion> {
    this.clearAHTypes();
    return this.load(
      path,
      TAHType,
      this.ah_types_ver,
      (type) => this.ah_types.set(type.id, type),
      (language) => {
        this.ah_types_LCID = language;
      },
    );
  }

  saveAccountHistoryTypes(path: string): Promise<TVersion> {
    return save(path, this.ah_types_ver, this.ah_types.values(), this.ah_types_LCID);
  }

  loadOrdersHistoryTypes(path: string): Promise<TVersion> {
    this.clearOHTypes();
    return this.load(
      path,
      TOHTypeEx,
      this.oh_types_ver,
      (type) => this.oh_types.set(type.id, type),
      (language) => {
        this.oh_types_LCID = language;
      },
    );
  }

  saveOrdersHistoryTypes(path: string): Promise<TVersion> {
    return save(path, this.oh_types_ver, this.oh_types.values(), this.oh_types_LCID);
  }

  /** Reads a file into an emptied container. Where names have a language, its id follows the version. */
  private async load<E extends CachedEntry>(
    path: string,
    Entry: new () => E,
    version: TVersion,
    add: (entry: E) => void,
    setLanguage?: (language: number) => void,
  ): Promise<TVersion> {
    const { account } = this;
    version.putNone();
    const records = await readRecords(path);
    if (account !== this.account) return version;

    const head = setLanguage ? 2 : 1;
    const language = Number.parseInt(records[1], 10);
    const entries = readEntries(records.slice(head), Entry);
    if (records.length < head || !entries || (setLanguage && Number.isNaN(language))) return version;
    version.fromString(records[0]);
    setLanguage?.(language);
    entries.forEach(add);
    return version;
  }
}

/** The text is made before the first wait, so that it shows one moment and not what a disconnection leaves. */
async function save(
  path: string,
  version: TVersion,
  entries: Iterable<CachedEntry>,
  language?: number,
): Promise<TVersion> {
  const records = [version.toString()];
  if (language !== undefined) records.push(String(language));
  for (const entry of entries) records.push(entry.save());
  await writeRecords(path, records);
  return version;
}
