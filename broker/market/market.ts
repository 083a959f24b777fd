import type { InstrumentId } from "#/core/ids";
import { Bars } from "./bars";
import { serverSeconds } from "./clock";
import { type Asset, type Instrument, makeInstruments, pointOf, roundPrice } from "./instruments";
import { DAY, PricePath } from "./path";

/** The instruments take turns, so that a second's quotes do not come all at once. */
const TURNS = 10;

/** After a longer pause, as when the machine slept, the missed quotes are not made up for. */
const LONGEST_GAP = 60;

/** An instrument with its live price. */
export class Quoted {
  bid: number;
  second: number;
  state: number;
  private readonly path: PricePath;
  private book: Bars;
  /** How far `setPrice` has moved the price off its path. */
  private shift = 0;

  constructor(
    readonly instrument: Instrument,
    seed: number,
  ) {
    this.path = new PricePath(instrument, seed);
    this.second = serverSeconds();
    this.bid = this.path.lastQuote(this.second);
    this.state = instrument.state;
    this.book = new Bars(this.path, this.second);
  }

  get spread(): number {
    const { spread, floatingSpread } = this.instrument;
    return floatingSpread ? spread + (this.second % 3) * Math.ceil(spread / 4) : spread;
  }

  get ask(): number {
    return roundPrice(this.instrument, this.bid + this.spread * pointOf(this.instrument));
  }

  get bars(): Bars {
    return this.book;
  }

  /** Takes the quotes up to this second; `onQuote` hears of each. */
  advance(now: number, onQuote: (quoted: Quoted) => void): void {
    if (now - this.second > LONGEST_GAP) {
      this.second = now - 1;
      this.shift = 0;
      this.book = new Bars(this.path, this.second);
    }
    while (this.second < now) {
      this.second++;
      const bid = this.path.quoteAt(this.second);
      if (bid === undefined) continue;
      this.take(bid + this.shift);
      onQuote(this);
    }
  }

  moveTo(bid: number): void {
    this.shift += bid - this.bid;
    this.take(bid);
  }

  private take(bid: number): void {
    this.bid = roundPrice(this.instrument, bid);
    this.book.onQuote(this.second, this.bid);
  }

  /** Open, high and low of today and the close of yesterday. */
  today(): { open: number; high: number; low: number; yesterday: number } {
    const day = this.second - (this.second % DAY);
    const [today, yesterday] = this.book.history(DAY / 60, 0, day, 2);
    return { open: today.open, high: today.high, low: today.low, yesterday: yesterday.close };
  }
}

/** All instruments and their prices. A price begins to move when somebody first looks at it. */
export class Market {
  readonly instruments: readonly Instrument[];
  /** Called for every new price. */
  onQuote: (quoted: Quoted) => void = () => {};
  private readonly byId: Map<InstrumentId, Instrument>;
  private readonly quoted = new Map<InstrumentId, Quoted>();
  private readonly timer: NodeJS.Timeout | undefined;
  private turn = 0;

  constructor(
    private readonly seed: number,
    walk: boolean,
    extraInstruments: number,
  ) {
    this.instruments = makeInstruments(extraInstruments);
    this.byId = new Map(this.instruments.map((instrument) => [instrument.id, instrument]));
    if (walk) this.timer = setInterval(() => this.tick(), 1000 / TURNS);
  }

  close(): void {
    clearInterval(this.timer);
  }

  private tick(): void {
    this.turn = (this.turn + 1) % TURNS;
    const now = serverSeconds();
    for (const [id, quoted] of this.quoted) {
      if (id % TURNS === this.turn) quoted.advance(now, this.onQuote);
    }
  }

  find(id: InstrumentId): Quoted | undefined {
    const known = this.quoted.get(id);
    if (known) return known;
    const instrument = this.byId.get(id);
    if (!instrument) return undefined;
    const quoted = new Quoted(instrument, this.seed);
    this.quoted.set(id, quoted);
    return quoted;
  }

  get(id: InstrumentId): Quoted {
    const quoted = this.find(id);
    if (!quoted) throw new Error(`No instrument ${id}`);
    return quoted;
  }

  setPrice(id: InstrumentId, bid: number): void {
    const quoted = this.get(id);
    quoted.second = Math.max(quoted.second, serverSeconds());
    quoted.moveTo(bid);
    this.onQuote(quoted);
  }

  /** What one unit of an asset is worth in another. */
  rate(from: Asset, to: Asset): number {
    return this.inDollars(from) / this.inDollars(to);
  }

  private inDollars(asset: Asset): number {
    if (asset.code === "USD") return 1;
    for (const { id, base, quote } of this.instruments) {
      if (base === asset && quote.code === "USD") return this.get(id).bid;
      if (quote === asset && base.code === "USD") return 1 / this.get(id).bid;
    }
    throw new Error(`${asset.code} has no price in dollars`);
  }
}
