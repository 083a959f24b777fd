/*
 * Tests the text files in which dictionaries and result texts are kept on the device: their exact
 * content, what loading restores and what damage does. Most tests start from `filled` or an empty
 * `model`, write or save to one common path and load it again. Each test gets a new platform
 * first, since files are reached through that global object.
 */
import { beforeEach, expect, test } from "vitest";
import type { InstrumentId } from "#/core/ids";
import { TVersion } from "#/core/version";
import { platform, setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import {
  TrRec_CatInstrDict,
  TrRec_CatInstrLink,
  TrRec_CurDict3,
  TrRec_ValDict2,
} from "#/protocol/messages/records";
import { TTResults } from "./resultCodes";
import { Storage } from "./storage";

const FILE = "/documents/1001/dictionary";
const model = () => new Storage({ chart_depths: 1000 });
const version = TVersion.create(1, 0, 2, 17);
const fileText = () => platform.files.readText(FILE);
const instrument = (id: number) => id as InstrumentId;

beforeEach(() => setPlatform(createNodePlatform()));

/**
 * Builds a storage with awkward entries: separators inside texts, a record with hardly any fields,
 * a link given twice and Cyrillic names. The order of the calls matters, because the expected
 * texts list the entries in the order they were added.
 */
function filled(): Storage {
  const storage = model();
  storage.valutas_ver = storage.currencies_ver = storage.instr_categories_ver = version;
  storage.instr_category_links_ver = storage.ah_types_ver = storage.oh_types_ver = version;
  storage.ah_types_LCID = storage.oh_types_LCID = 1049;
  storage.addValuta(new TrRec_ValDict2({ Id: 5, Name: "Euro", ShortName: "EUR" }));
  // Holds both separators, ";" and "|", which must come out as control characters in the file, or
  // the record would break apart on loading.
  storage.addValuta(new TrRec_ValDict2({ Id: 2, Name: "Dollar; of the USA | old", ShortName: "USD" }));
  storage.addCurrency(
    new TrRec_CurDict3({
      IdCurrency: instrument(12),
      IdValuta1: 5,
      IdValuta2: 2,
      DecDigCount_: 5,
      BigDigCount: 2,
      SmallDigCount: 1,
      Leverage_f: 33.333332,
      MinDealVolume: 0.01,
      MaxDealVolume: 1e7,
      Attributes: 2,
      LotSizeTypical: 100000,
      Name: "EURUSD",
      FullName: "Euro | Dollar",
      Descr: "",
      DescrURL: "https://broker.example/?a=1;b=2",
    }),
  );
  // Only the id and the name are given; the other numbers are saved as 0 and the other texts as
  // empty fields.
  storage.addCurrency(new TrRec_CurDict3({ IdCurrency: instrument(3), Name: "XAU" }));
  // The subscription state is no part of the dictionary record, yet it is cached as the last field
  // of the line, the 4 after the URL.
  storage.getCurrency(instrument(12)).subscrState = 4;
  storage.addCatInstr(new TrRec_CatInstrDict({ Id: 9, ParentId: 4294967295, Name: "Forex", DescrURL: "U" }));
  storage.addCatInstrLink(new TrRec_CatInstrLink({ ObjId: instrument(12), CategoryId: 9 }));
  // The same link again: both are kept, so the file reads "12;9|12;9".
  storage.addCatInstrLink(new TrRec_CatInstrLink({ ObjId: instrument(12), CategoryId: 9 }));
  storage.addAHType({ Id: 7, FilterMask: 64, Attributes: 2, IconNum: 3, strName: "Сделка" } as never);
  storage.addOHTypeEx({ Id: 8, Attributes: 1, strName: "Ждёт" } as never);
  return storage;
}

// The texts that other versions of the app have written and will read.
const dictionaries = [
  [
    "valutas",
    "saveValutaDictionary",
    "loadValutaDictionary",
    "1, 0, 2, 17|5;Euro;EUR|2;Dollar\u0002 of the USA \u0001 old;USD",
  ],
  [
    "currencies",
    "saveCurrencyDictionary",
    "loadCurrencyDictionary",
    "1, 0, 2, 17|12;5;2;5;2;1;33.33;0.01;10000000;2;100000;EURUSD;Euro \u0001 Dollar;;https://broker.example/?a=1\u0002b=2;4" +
      "|3;0;0;0;0;0;0;0;0;0;0;XAU;;;;0",
  ],
  [
    "instr_categories",
    "saveCatInstrDictionary",
    "loadCatInstrDictionary",
    "1, 0, 2, 17|9;4294967295;Forex;;U",
  ],
  ["instr_category_links", "saveCatInstrLinks", "loadCatInstrLinks", "1, 0, 2, 17|12;9|12;9"],
  ["ah_types", "saveAccountHistoryTypes", "loadAccountHistoryTypes", "1, 0, 2, 17|1049|7;64;2;3;Сделка"],
  ["oh_types", "saveOrdersHistoryTypes", "loadOrdersHistoryTypes", "1, 0, 2, 17|1049|8;1;Ждёт"],
] as const;

// The table supplies method names, so one body covers six dictionaries. The leverage 33.333332 is
// already rounded to 33.33 when the record is added, which is why saving and loading lose nothing
// more.
test.each(dictionaries)("%s come back from the device as they were saved", async (name, save, load, text) => {
  const before = filled();
  await before[save](FILE);
  expect(await fileText()).toBe(text);

  const after = model();
  expect((await after[load](FILE)).toString()).toBe("1, 0, 2, 17");
  // Entries are compared by their saved lines, which leaves out what the cache does not keep, such
  // as live quotes.
  expect([...after[name].values()].map((entry) => entry.save())).toEqual(
    [...before[name].values()].map((entry) => entry.save()),
  );
  // Passes when either language has the expected value: 1049 for the two type files, which carry
  // it as their second record, and 0 for the others, which carry none.
  expect([after.ah_types_LCID, after.oh_types_LCID]).toContain(name.endsWith("_types") ? 1049 : 0);
});

test.each([
  ["a short record", "1, 0, 0, 3|1;US Dollar;USD|2;Euro"],
  ["an id that is no number", "1, 0, 0, 3|1;US Dollar;USD|x;Euro;EUR"],
  ["an empty file", ""],
])("%s makes a file count as missing, so that the server sends all of it", async (_, text) => {
  await platform.files.writeText(FILE, text);
  // The storage is filled beforehand to show that a failed load also drops the entries held until
  // then.
  const storage = filled();
  expect((await storage.loadValutaDictionary(FILE)).isNone()).toBe(true);
  expect(storage.valutas.size).toBe(0);
});

test("an instrument whose prices would have a hundred decimals is damage too", async () => {
  // All sixteen fields are present and every number is readable; only the fourth, 100 decimals, is
  // over the limit of 15 that `TCurrency.load` accepts.
  await platform.files.writeText(FILE, "1, 0, 0, 3|6;1;2;100;2;1;50;0.01;1;0;1;EURUSD;;;;4");
  const storage = model();
  expect((await storage.loadCurrencyDictionary(FILE)).isNone()).toBe(true);
  expect(storage.currencies.size).toBe(0);
});

test("what is odd but whole in a file counts", async () => {
  // The missing fourth part of the version becomes 0 and the surplus field "more" is ignored. Id 1
  // comes twice: the later "C" replaces "A" but keeps its place in the map, so it still stands
  // before "B".
  await platform.files.writeText(FILE, "1, 0, 2|1;A;a|2;B;b|1;C;c;more");
  const storage = model();
  expect((await storage.loadValutaDictionary(FILE)).toString()).toBe("1, 0, 2, 0");
  expect([...storage.valutas.values()].map(({ name }) => name)).toEqual(["C", "B"]);

  // A version without entries is a valid list of links, but not a valid currency dictionary; the
  // history types also lack their language record.
  await platform.files.writeText(FILE, "1, 0, 0, 3");
  expect((await storage.loadCatInstrLinks(FILE)).toString()).toBe("1, 0, 0, 3");
  expect((await storage.loadCurrencyDictionary(FILE)).isNone()).toBe(true);
  expect((await storage.loadAccountHistoryTypes(FILE)).isNone()).toBe(true);
});

test("a save holds the moment of its call, and a load for an account that is gone is dropped", async () => {
  const storage = filled();
  // Not awaited on purpose: `clear` runs while the write is pending, so the text must be put
  // together before the save first waits.
  const saving = storage.saveCurrencyDictionary(FILE);
  storage.clear();
  await saving;
  expect(await fileText()).toContain("EURUSD");

  // The file holds two currencies, but `clear` comes between the start and the end of the load, so
  // its result must not reach the storage.
  const loading = storage.loadCurrencyDictionary(FILE);
  storage.clear();
  await loading;
  expect(storage.currencies.size).toBe(0);
});

test("result texts are kept in one language with their codes", async () => {
  const results = new TTResults();
  results.set({
    dv: TVersion.create(3, 1, 0, 2),
    LCID: 1049,
    keys: new Map([
      [12, "No; money|"],
      [5, "B"],
    ]),
  });
  await results.save(FILE);
  expect(await fileText()).toBe("1|3, 1, 0, 2|1049|12;No\u0002 money\u0001|5;B");

  const read = new TTResults();
  await read.load(FILE);
  expect([...read.keys]).toEqual([...results.keys]);
  // Language 0 and the stored 1049 both give the kept version; 1033 gives the empty one, so texts
  // in another language count as missing.
  expect([0, 1049, 1033].map((language) => read.getVer(language).toString())).toEqual([
    "3, 1, 0, 2",
    "3, 1, 0, 2",
    "0, 0, 0, 0",
  ]);

  // Unlike in the dictionaries, bad records are skipped one by one: "no text" has no second field
  // and "x" is no number. "four;more" keeps its first text, and the entries loaded before are
  // gone.
  await platform.files.writeText(FILE, "1|2, 0, 7|1033|no text|4;four;more|x;y");
  await read.load(FILE);
  expect(read.getVer(0).toString()).toBe("2, 0, 7, 0");
  expect([...read.keys]).toEqual([[4, "four"]]);

  // A file that cannot be read empties the object as well.
  await read.load("/nowhere");
  expect(read.getVer(0).isNone()).toBe(true);
  expect(read.getResultStr(4)).toBeUndefined();
});
