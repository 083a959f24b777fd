/*
 * Checks the texts and rows that buildItems makes from a storage filled by hand. The sheet helper
 * builds a storage with one currency, one instrument and an answer whose amounts are mostly null,
 * lays a test's own fields over it and flattens the result into a record by label. Most cases sit
 * in one table that names just the labels it cares about. Expected texts are the English ones, so
 * the last test, which switches direction, has to put the configuration back.
 */
import { expect, onTestFinished, test } from "vitest";
import { TInstrumentCommissionType, TInstrumentFlags, TTDFInstrumentFlags_type } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, _TVOLUME_NULL_ } from "#/core/nulls";
import { setI18nConfig } from "#/core/strings";
import { CTTime } from "#/core/time";
import { TDividend, TranTTInstrInfo, TSes } from "#/protocol/messages/instrument";
import { TrRec_CurDict3, TrRec_ValDict2 } from "#/protocol/messages/records";
import { Storage } from "#/protocol/model/storage";
import { buildItems } from "./specification";

/**
 * An id that counts as a usual instrument. The second test uses 0x01000005 for one that does not.
 */
const GOLD = 30 as InstrumentId;
const none = _TVOLUME_NULL_;
/**
 * Date.parse reads a date without a time as UTC and gives milliseconds, while gmtime is fed
 * seconds: "2024-03-05" becomes 1709596800.
 */
const day = (text: string): CTTime => {
  const time = new CTTime();
  time.ttime.gmtime(Date.parse(text) / 1000);
  return time;
};
/**
 * The id_val of 1 matches the currency that sheet adds, which is how "USD" gets into the dividend
 * texts.
 */
const dividend = (amount: number) => new TDividend({ amount, id_val: 1, dttm: day("2024-03-05") });

/**
 * Taken from the constructors, so the partial fields that a test may give follow the message
 * classes.
 */
type Info = ConstructorParameters<typeof TranTTInstrInfo>[0];
type Terms = ConstructorParameters<typeof TrRec_CurDict3>[0];

/** The sheet's rows by their labels, after an answer that says nothing but what is given. */
function sheet(info: Info = {}, terms: Terms = {}): Record<string, string | number> {
  const storage = new Storage({ chart_depths: 10 });
  storage.addValuta(new TrRec_ValDict2({ Id: 1, Name: "US dollar", ShortName: "USD" }));
  // Terms are spread last and so override the defaults. The name, the two decimals and the
  // leverage of 50 are what the expected texts are built on.
  storage.addCurrency(
    new TrRec_CurDict3({
      IdCurrency: GOLD,
      Name: "XAUUSD",
      IdValuta2: 1,
      DecDigCount_: 2,
      MinDealVolume: none,
      MaxDealVolume: none,
      Leverage_f: 50,
      ...terms,
    }),
  );
  // Higher than the instrument's 50, so the default sheet shows 1:50. The cases with 400 or a null
  // leverage fall back to this 100.
  storage.margin.leverage = 100;
  // Set to null explicitly, so that each of these rows appears only in a test that gives its
  // amount.
  const amounts = { swapLong: none, swapShort: none, commissParam1: none, commissParam2: none };
  storage.instrumentInfo.set(
    new TranTTInstrInfo({
      idCurrency: GOLD,
      spread: _LONG_NULL_,
      spreadMin: _LONG_NULL_,
      minOrderDist: _LONG_NULL_,
      commissType: _LONG_NULL_,
      commissParam3: none,
      ...amounts,
      divNext: dividend(none),
      divLast: [none, none, none].map(dividend),
      ...info,
    }),
  );
  // Group titles and row labels share one flat record: a title maps to its number of rows, a row
  // to its points or its text. The ?? keeps a distance of 0, which || would replace with the empty
  // value.
  return Object.fromEntries(
    buildItems(storage).flatMap(({ label, childs }) => [
      [label, childs.length],
      ...childs.map((row) => [row.label, row.points ?? row.value]),
    ]),
  );
}

// Compares the whole sheet, so a row that appears without data fails here. Trading time stays as a
// title with 0 rows, while commission and dividends are missing altogether.
test("an answer that says little shows little", () => {
  expect(sheet()).toEqual({
    General: 1,
    Instrument: "XAUUSD",
    "Trading conditions": 4,
    Trade: "Out of session",
    Digits: "2",
    "Available deal volumes": "≥ 0.01",
    "Max. leverage": "1:50",
    "Trading time": 0,
    Swap: 2,
    "Swap type": "Percent",
    "Triple swap day": "Monday",
  });
});

// Two ways to the same early return: an untouched storage has no usual instrument id, and a
// composed one is refused even though the answer names it.
test("before any answer, and for instruments that are composed, there is only the title", () => {
  expect(buildItems(new Storage({ chart_depths: 10 }))).toEqual([]);
  expect(sheet({ idCurrency: 0x01000005 as InstrumentId })).toEqual({});
});

const { itdfFloatingSpread } = TTDFInstrumentFlags_type;
const { icmtMoney2, icmtPoints2, icmtPercents2 } = TInstrumentCommissionType;
/**
 * Goes into the terms and not into the answer, since buildItems reads the kind of swap from the
 * currency's attributes.
 */
const fixed = { Attributes: TInstrumentFlags.ifFixedRollover };

// Each case gives a name, fields of the answer, terms of the instrument and the rows expected. An
// expected undefined means that the row must be missing, which differs from "", a row that is
// present with no text.
test.each<[string, Info, Terms, Record<string, string | number | undefined>]>([
  ["names", {}, { FullName: "Gold" }, { Instrument: "XAUUSD, Gold" }],
  [
    "assets",
    { asset1FullName: "Ounce", asset2UnitName: "c" },
    {},
    { "Base asset": "Ounce", "Quotation asset": "USD" },
  ],
  ["trade, closing only", { tradesState: 8 | 16 }, {}, { Trade: "Only closure" }],
  ["trade, none before closing only", { tradesState: 1 | 8 | 16 }, {}, { Trade: "Disabled" }],
  ["a spread", { spread: 15, minOrderDist: 0 }, {}, { "Spread (pips)": 15, "Min. order distance (pips)": 0 }],
  [
    "a floating spread has its least",
    { attributes2: itdfFloatingSpread, spread: 15, spreadMin: 3 },
    {},
    { "Spread (pips)": "Floating", "Min. spread (pips)": 3 },
  ],
  ["the most per deal", {}, { MaxDealVolume: 50 }, { "Available deal volumes": "0 - 50.00" }],
  ["the least per deal", {}, { MinDealVolume: 0.1 }, { "Available deal volumes": "≥ 0.10" }],
  ["leverage of the account", {}, { Leverage_f: 400 }, { "Max. leverage": "1:100" }],
  ["no leverage of its own", {}, { Leverage_f: _LONG_NULL_ }, { "Max. leverage": "1:100" }],
  [
    "two sessions a day",
    {
      firstTrade: day("2024-03-05"),
      sessions: [
        new TSes({ wd: 2, h1: 9, m1: 0, h2: 12, m2: 0 }),
        new TSes({ wd: 2, h1: 13, m1: 5, h2: 17, m2: 30 }),
      ],
    },
    {},
    { "First trade": "2024-03-05", Wednesday: "09:00 - 12:00, 13:05 - 17:30", Thursday: undefined },
  ],
  [
    "fixed swap",
    { swapLong: -0.75, swapBaseVol: 100_000, swapTripleDay: 9, asset2UnitName: "cent" },
    fixed,
    {
      "Swap type": "Fixed",
      "Swap long": "-0.75 USD cent per 100000 XAUUSD",
      "Swap short": undefined,
      "Triple swap day": "",
    },
  ],
  [
    "fixed swap for a volume that is not told",
    { swapLong: 2, swapBaseVol: none },
    fixed,
    { "Swap long": "2 USD" },
  ],
  ["swap in percent has no amounts", { swapLong: -0.75 }, {}, { "Swap long": undefined }],
  [
    "commission in money",
    { commissType: icmtMoney2, commissParam1: 2.5, commissParam3: 1000 },
    {},
    {
      "Commission type": "Money",
      "For position opening": "2.5 USD per 1 XAUUSD",
      "For position closure": undefined,
      "Min. commission": "1\u00a0000.00 USD",
    },
  ],
  [
    "commission in points",
    { commissType: icmtPoints2, commissParam2: 3 },
    {},
    { "For position closure": "3 point(s)" },
  ],
  [
    "commission in percent",
    { commissType: icmtPercents2, commissParam1: 0.1 },
    {},
    { "For position opening": "0.1" },
  ],
  [
    "a commission of a kind not known",
    { commissType: 16, commissParam1: 0.1 },
    {},
    { Commission: 1, "Commission type": undefined, "For position opening": "" },
  ],
  [
    "dividends",
    { divLast: [0.4, none, 0.38].map(dividend) },
    {},
    { "Next dividend": undefined, "Last dividend": "0.4 USD, 2024-03-05\n0.38 USD, 2024-03-05" },
  ],
])("%s", (_, info, terms, rows) => {
  const all = sheet(info, terms);
  // Picks just the labels that the case names. A missing row reads as undefined and so matches an
  // expected undefined, while a row that should not be there brings its text and fails.
  expect(Object.fromEntries(Object.keys(rows).map((label) => [label, all[label]]))).toEqual(rows);
});

test("from right to left, a name and its meaning stay one phrase, and a session begins with its beginning", async () => {
  await setI18nConfig({ languageTag: "en", isRTL: true }, true);
  // Registered before the assertions, so the direction is restored even when one of them fails.
  // The configuration is shared, and later tests would otherwise see isolation marks in their
  // texts.
  onTestFinished(() => setI18nConfig({ languageTag: "en", isRTL: false }, true));
  // Day 2 is Wednesday, because the weekdays count from 0 for Monday. The session is wrapped twice
  // in the result: inside by its own right-to-left mark, outside by the joining of the list.
  const sessions = [new TSes({ wd: 2, h1: 9, m1: 0, h2: 12, m2: 0 })];
  expect(sheet({ sessions }, { FullName: "Gold in US dollars" })).toMatchObject({
    Instrument: "\u2068XAUUSD, Gold in US dollars\u2069",
    Wednesday: "\u2068\u206709:00 - 12:00\u2069\u2069",
  });
});
