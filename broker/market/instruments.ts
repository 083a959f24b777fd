/*
 * Holds the fixed tables of assets, categories and instruments, and builds the instrument objects
 * from them. A table row gives what is particular to an instrument, and the terms it names give
 * the rest. `makeInstruments` joins the two and replaces asset codes with the shared objects of
 * `ASSETS`, so assets can be compared by identity. The small functions at the end derive flags,
 * the point size and rounded prices from an instrument.
 */
import { TInstrumentFlags, TInstrumentTradeState } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";

/** What an instrument is made of: a currency, or a thing that is priced in one. */
export interface Asset {
  id: number;
  code: string;
  name: string;
  /** An account can be kept in it. */
  isMoney: boolean;
}

/** The ids below this one are currencies. */
const FIRST_GOODS = 20;

/**
 * The id alone decides whether an asset is money: 12 (ZAR) lies below 20 and is, 21 (XAU) is not.
 * A new currency therefore needs an id under 20.
 */
export const ASSETS: readonly Asset[] = [
  { id: 1, code: "USD", name: "US dollar" },
  { id: 2, code: "EUR", name: "Euro" },
  { id: 3, code: "GBP", name: "Pound sterling" },
  { id: 4, code: "JPY", name: "Japanese yen" },
  { id: 5, code: "CHF", name: "Swiss franc" },
  { id: 6, code: "AUD", name: "Australian dollar" },
  { id: 7, code: "CAD", name: "Canadian dollar" },
  { id: 8, code: "NZD", name: "New Zealand dollar" },
  { id: 9, code: "SEK", name: "Swedish krona" },
  { id: 10, code: "PLN", name: "Polish zloty" },
  { id: 11, code: "MXN", name: "Mexican peso" },
  { id: 12, code: "ZAR", name: "South African rand" },
  { id: 21, code: "XAU", name: "Gold, ounce" },
  { id: 22, code: "XAG", name: "Silver, ounce" },
  { id: 23, code: "OIL", name: "Crude oil, barrel" },
  { id: 24, code: "GAS", name: "Natural gas" },
  { id: 25, code: "CACAO", name: "Cocoa, tonne" },
  { id: 31, code: "US500", name: "US 500 index" },
  { id: 32, code: "EU50", name: "Europe 50 index" },
  { id: 33, code: "JP225", name: "Japan 225 index" },
  { id: 41, code: "BTC", name: "Bitcoin" },
  { id: 42, code: "ETH", name: "Ether" },
  { id: 51, code: "LIGHT", name: "Lighthouse Shipping, share" },
  { id: 52, code: "TIDE", name: "Tidewater Energy, share" },
].map((asset) => ({ ...asset, isMoney: asset.id < FIRST_GOODS }));

interface Category {
  id: number;
  /**
   * The id of the category above, or 0 at the top.
   */
  parent: number;
  name: string;
}

/**
 * The ids follow from the position in this list, so a name put in the middle would renumber all
 * that come after it.
 */
const [FOREX, MAJORS, CROSSES, CFD, METALS, GOODS, INDICES, CRYPTO, SHARES] = [1, 2, 3, 4, 5, 6, 7, 8, 9];

export const CATEGORIES: readonly Category[] = [
  { id: FOREX, parent: 0, name: "Currencies" },
  { id: MAJORS, parent: FOREX, name: "Majors" },
  { id: CROSSES, parent: FOREX, name: "Crosses" },
  { id: CFD, parent: 0, name: "Contracts for difference" },
  { id: METALS, parent: CFD, name: "Metals" },
  { id: GOODS, parent: CFD, name: "Commodities" },
  { id: INDICES, parent: CFD, name: "Indices" },
  { id: CRYPTO, parent: CFD, name: "Crypto" },
  { id: SHARES, parent: CFD, name: "Shares" },
];

/**
 * The price says how many units of `quote` one unit of `base` costs. Conversions between assets
 * depend on this direction.
 */
export interface Instrument {
  /**
   * It also goes into the seed of the price walk, so another id means another price history. Its
   * last digit picks the turn in which quotes are taken: 6 and 16 share one.
   */
  id: InstrumentId;
  name: string;
  base: Asset;
  quote: Asset;
  category: number;
  kind: "currency" | "contract" | "crypto" | "share";
  digits: number;
  /** Where the walk of the price began. */
  start: number;
  /** How far the price goes in a usual day, as a share of it. */
  volatility: number;
  /** Points between bid and ask, and the least between the market and an order. */
  spread: number;
  minDistance: number;
  /**
   * If set, the spread changes with the second, by none, one or two quarters of itself, each
   * quarter rounded up. Gold with 35 points gets 35, 44 or 53.
   */
  floatingSpread: boolean;
  minVolume: number;
  maxVolume: number;
  lot: number;
  leverage: number;
  /**
   * Besides the flag in `attributesOf`, this allows more quotes: up to nine extra ones in a busy
   * step of ten seconds, against four for the others.
   */
  major: boolean;
  /** Per day and `lot`, in the quote asset. */
  swapBuy: number;
  swapSell: number;
  /** `TInstrumentTradeState`. */
  state: number;
}

/**
 * These are combined as bits: USDMXN is open and close-only at once, while CACAOUSD has no bit
 * set.
 */
const { itsTradeSessionStarted, itsCloseOnly, itsNoTrades, itsWaitingMode } = TInstrumentTradeState;
const OPEN = itsTradeSessionStarted;

/**
 * What instruments of one sort have in common. The omitted fields come from the row, so terms
 * cannot set them.
 */
type Terms = Omit<Instrument, "id" | "name" | "base" | "quote" | "start" | "spread" | "digits">;

/**
 * The root of all terms. A value changed here also reaches the contracts, unless they override it,
 * as they do not for `state`.
 */
const currencies: Terms = {
  category: CROSSES,
  kind: "currency",
  volatility: 0.006,
  minDistance: 50,
  floatingSpread: false,
  minVolume: 1000,
  maxVolume: 10_000_000,
  lot: 100_000,
  leverage: 400,
  major: false,
  swapBuy: -4.5,
  swapSell: 1.2,
  state: OPEN,
};
const majors: Terms = { ...currencies, category: MAJORS, major: true, volatility: 0.005 };
/**
 * The category inherited here is still that of the crosses, so each set of terms built on this one
 * has to name its own.
 */
const contracts: Terms = {
  ...currencies,
  kind: "contract",
  volatility: 0.012,
  minDistance: 20,
  floatingSpread: true,
  minVolume: 1,
  maxVolume: 10_000,
  lot: 100,
  leverage: 50,
  swapBuy: -1.5,
  swapSell: -0.5,
};
const metals: Terms = { ...contracts, category: METALS, leverage: 100 };
const goods: Terms = { ...contracts, category: GOODS, volatility: 0.02 };
const indices: Terms = { ...contracts, category: INDICES };
const crypto: Terms = {
  ...contracts,
  category: CRYPTO,
  kind: "crypto",
  volatility: 0.03,
  leverage: 5,
  minVolume: 0.01,
  lot: 1,
};
const shares: Terms = { ...contracts, category: SHARES, kind: "share", volatility: 0.018, leverage: 20 };

/** Id, base, quote, first price, decimals, spread in points, terms. The order is the one in which clients get them. */
const ROWS: readonly [number, string, string, number, number, number, Terms][] = [
  [6, "EUR", "USD", 1.0862, 5, 12, majors],
  [7, "GBP", "USD", 1.2715, 5, 15, majors],
  [8, "USD", "JPY", 149.42, 3, 14, majors],
  [9, "USD", "CHF", 0.8847, 5, 16, majors],
  [10, "AUD", "USD", 0.6588, 5, 14, majors],
  [11, "USD", "CAD", 1.3561, 5, 17, majors],
  [12, "NZD", "USD", 0.6104, 5, 19, majors],
  [13, "EUR", "JPY", 162.3, 3, 18, majors],
  [14, "EUR", "GBP", 0.8543, 5, 14, majors],
  [15, "GBP", "JPY", 189.98, 3, 26, majors],
  [16, "EUR", "CHF", 0.961, 5, 20, currencies],
  [17, "EUR", "AUD", 1.6488, 5, 27, currencies],
  [18, "AUD", "JPY", 98.43, 3, 21, currencies],
  [19, "AUD", "NZD", 1.0793, 5, 28, currencies],
  [20, "GBP", "CHF", 1.1249, 5, 30, currencies],
  [21, "USD", "SEK", 10.4127, 4, 35, { ...currencies, leverage: 100 }],
  [22, "USD", "PLN", 3.9864, 4, 30, { ...currencies, leverage: 100 }],
  [23, "USD", "MXN", 17.0455, 4, 60, { ...currencies, leverage: 50, state: OPEN | itsCloseOnly }],
  [24, "USD", "ZAR", 18.914, 4, 80, { ...currencies, leverage: 50, state: itsWaitingMode }],
  [30, "XAU", "USD", 2034.5, 2, 35, metals],
  [31, "XAG", "USD", 22.91, 3, 25, metals],
  [32, "OIL", "USD", 82.35, 2, 4, goods],
  [33, "GAS", "USD", 2.714, 3, 6, goods],
  [34, "CACAO", "USD", 5840, 0, 12, { ...goods, state: 0 }],
  [40, "US500", "USD", 5012.4, 1, 6, indices],
  [41, "EU50", "EUR", 4715.2, 1, 15, indices],
  [42, "JP225", "JPY", 37_780, 0, 10, indices],
  [50, "BTC", "USD", 51_620, 0, 45, crypto],
  [51, "ETH", "USD", 2791.5, 1, 22, crypto],
  [60, "LIGHT", "EUR", 48.36, 2, 5, shares],
  [61, "TIDE", "USD", 127.9, 2, 6, shares],
  [62, "TIDE", "EUR", 117.75, 2, 9, { ...shares, state: OPEN | itsNoTrades }],
];

/**
 * An unknown code throws while the instruments are being built, so a misspelt row cannot yield an
 * instrument without an asset.
 */
const assetOf = (code: string): Asset => {
  const asset = ASSETS.find((each) => each.code === code);
  if (!asset) throw new Error(`No asset ${code}`);
  return asset;
};

function instrumentOf([id, base, quote, start, digits, spread, terms]: (typeof ROWS)[number]): Instrument {
  return {
    ...terms,
    id: id as InstrumentId,
    name: base + quote,
    base: assetOf(base),
    quote: assetOf(quote),
    start,
    digits,
    spread,
  };
}

/** `extra` adds copies under other names, to measure with. */
export function makeInstruments(extra = 0): Instrument[] {
  // The usual instruments stay in front, so a search in order, as for a dollar rate, meets them
  // before their copies.
  const usual = ROWS.map(instrumentOf);
  // Copies go round the table again when `extra` exceeds its 32 rows: number 0 is EURUSD.0 with id
  // 1000, number 32 is EURUSD.32 with id 1032. They start at the same price as their models but
  // walk differently, since the id is part of the seed.
  const copies = Array.from({ length: extra }, (_, i) => ({
    ...usual[i % usual.length],
    id: (1000 + i) as InstrumentId,
    name: `${usual[i % usual.length].name}.${i}`,
    major: false,
  }));
  return [...usual, ...copies];
}

export const attributesOf = (instrument: Instrument): number =>
  TInstrumentFlags.ifFixedRollover | (instrument.major ? TInstrumentFlags.ifMajor : 0);

/**
 * The size of one point: 0.001 with 3 digits, 1 with none. Spreads are multiplied by it.
 */
export const pointOf = (instrument: Instrument): number => 10 ** -instrument.digits;

/**
 * Going through text drops the floating-point tail that adding a spread can leave, so 1.0862 plus
 * 12 points is exactly the number 1.08632.
 */
export const roundPrice = (instrument: Instrument, price: number): number =>
  Number(price.toFixed(instrument.digits));
