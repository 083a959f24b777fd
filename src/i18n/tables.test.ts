/*
 * Checks each translation against the English table: the same keys, values filled in, blanks, line
 * breaks, final marks and countries. What may differ is written down by language in the rules, and
 * the suite loads one table after another and reads its rules by the same tag. The lists of
 * untranslated rows are exact, so a row that gets translated must leave its list just as one left
 * in English must enter it. Most checks gather the offending rows and expect none, so that a
 * failure shows them with their texts.
 */
import { describe, expect, test } from "vitest";
import { sprintf } from "#/core/format";
import { en } from "./en";
import { type Table, tables } from "./tables";

/**
 * Turns a list of names, parted by blanks or line breaks, into keys. A name that is itself a key
 * of English stays as it is, and any other gets IDS_ in front. Without the trim a list that begins
 * with a line break would yield an empty name.
 */
const keys = (list: string): string[] =>
  list
    .trim()
    .split(/\s+/)
    .map((name) => (name in en ? name : `IDS_${name}`));

/** Codes, timeframes and names of the broker that every table repeats. */
const fixed = keys(`
  CHART_COLOR_SCHEME_LIST CHART_INTERVAL_M1 CHART_INTERVAL_M5 CHART_INTERVAL_M15 CHART_INTERVAL_M30
  CHART_INTERVAL_H1 CHART_INTERVAL_H4 CHART_INTERVAL_D1 CHART_INTERVAL_W1 GTC NUM HTML MACD_FORMAT ADX_FORMAT
  RSI_FORMAT ACBEG ACMAX ACSTEP ACCTYPE_ID_DEMO_FIXED ACCTYPE_ID_DEMO_FLOATING ACCTYPE_ID_REAL_BEGINNER_FIXED
  ACCTYPE_ID_REAL_STANDARD_FIXED ACCTYPE_ID_REAL_BEGINNER_FLOATING ACCTYPE_ID_REAL_STANDARD_FLOATING`);

/** Traders know the indicators by their English names; only Chinese has its own. */
const indicators = `
  INDICATORS_WILLIAMS INDICATORS_OSCILLATORS INDICATORS_TRENDS INDICATORS_ENVELOPE INDICATORS_BOLLINGER
  INDICATORS_MOMENTUM INDICATORS_MACD INDICATORS_CCI INDICATORS_RSI INDICATORS_STOCHASTIC INDICATORS_PARABOLIC
  INDICATORS_ADX INDICATORS_AWESOME INDICATORS_ACCELERATOR INDICATORS_FRACTALS INDICATORS_ALLIGATOR
  INDICATORS_ICHIMOKU INDICATORS_GATOR INDICATORS_BW_MFI INDICATORS_ACCUMULATION INDICATORS_ATR INDICATORS_DEM
  INDICATORS_FRC INDICATORS_MFI MFI_FORMAT INDICATORS_OBV INDICATORS_OSMA INDICATORS_RVI INDICATORS_MA
  INDICATORS_VOLUMES INDICATORS_BEARS INDICATORS_BULLS INDICATORS_TEA INDICATORS_CHO INDICATORS_AMA
  INDICATORS_DEMA INDICATORS_FAMA INDICATORS_SD INDICATORS_TEMA INDICATORS_VIDA MOVING_AVERAGE_FORMAT OBV_FORMAT
  OSMA_FORMAT ACCUMULATION_FORMAT VOLUMES_FORMAT STOCHASTIC_FORMAT MOMENTUM_FORMAT DEM_FORMAT ATR_FORMAT
  CCI_FORMAT FRC_FORMAT RVI_FORMAT BOLLINGER_FORMAT ENVELOPES_FORMAT PARABOLIC_FORMAT ICHIMOKU_FORMAT
  ALLIGATOR_FORMAT BW_MFI_FORMAT AWESOME_FORMAT FRACTALS_FORMAT GATOR_FORMAT ACCELERATOR_FORMAT`;
/**
 * Vietnamese, Persian and Chinese have texts of their own for some of these and so list the others
 * one by one; Arabic keeps none of them.
 */
const tradeCodes = "PIP PIP_ TP SL TSD TP_QUOTES SL_QUOTES TSD_QUOTES OCO OCO_";
/**
 * Kept by every language here but Persian and Arabic.
 */
const chartLabels = "POSITION_ORDER_CHART_FORMAT COMMON_ORDER_CHART_FORMAT ID";
/**
 * Chinese writes these differently from English but without a Chinese character, so there they
 * stand under latin and not under kept.
 */
const pixels = "1PX 2PX 3PX";
/**
 * Rows that differ from English and yet hold no letter of the language's own script.
 */
const latinNames = "INDICATORS_VOLUME INDICATORS_PERCENT_RANGE PERCENT_RANGE_FORMAT";

/**
 * What one language may do differently from English. An entry is a licence for the rows it names,
 * and kept and latin are also a duty: a row named there that no longer fits fails the test.
 */
interface Rules {
  /** Rows that stay as in English, beside the fixed ones. */
  readonly kept: string;
  /** Characters that slip in from another keyboard, font or language. */
  readonly never: RegExp;
  /** The language's own letters where they are not Latin, and the rows that do without them though not kept. */
  readonly letters?: RegExp;
  /**
   * Read only together with letters; without that pattern it has no effect.
   */
  readonly latin?: string;
  /** Rows whose final mark is not that of English. */
  readonly endings?: Readonly<Record<string, string>>;
  /** Rows whose blanks at the ends or line breaks are not those of English. */
  readonly shapes?: string;
}

/**
 * The mark expected in place of the English one, for the languages that end all three of these
 * labels with a colon. Russian, Portuguese and Persian name only those that they need.
 */
const labelled = { IDS_PRICE: ":", IDS_ACT: ":", IDS_PL: ":" };

/**
 * Each tag in tables needs an entry here, or the suite fails while it takes the rules apart. The
 * patterns for foreign characters tell close neighbours apart: Arabic and Persian each forbid the
 * other's forms of yeh and kaf, and a Latin comma after an Arabic letter. Vietnamese forbids
 * combining marks, so its accented letters must be single characters. Chinese forbids a blank
 * between two Chinese characters. An empty string under endings means that no mark is expected.
 */
const rules: Readonly<Record<string, Rules>> = {
  ru: {
    kept: `${indicators} ${tradeCodes} ${chartLabels} OK`,
    never: /[«»„“”…\u00a0]/,
    letters: /[а-яё]/i,
    latin: latinNames,
    endings: { IDS_PRICE: ":" },
  },
  es: {
    kept: `${indicators} ${tradeCodes} ${chartLabels} ${pixels} DEMO OK TRADE BID ASK BID_ ASK_ GENERAL_SECTION
      MA_BAL INSTRUMENT_GENERAL INSTRUMENT_SPREAD_PIPS INSTRUMENT_SWAP ERROR LOCK LOCK_ STOP STOP_ LOCK1 LOCK2 VOL1
      PIPS BALANCE NO TOTAL LOCKS UNIT_PIPS COLOR MA_SIMPLE COLOR_UPPER COLOR_MA COLOR_LOWER DOWNLOAD_ERROR`,
    never: /['’“”«»…\u00a0]/,
    endings: {
      ...labelled,
      IDS_DEAL_REQUEST: ".",
      IDS_DELETE_ORDER_REQUEST_YESNO: "?",
      IDS_NEW_PHONE_PASSWORD: "",
    },
  },
  ja: {
    kept: `${indicators} ${tradeCodes} ${chartLabels} OK FIELD_IS_EMPTY_ FIELD_HAS_BAD_FORMAT_ POSITION_ID
      SET_DEVIATION CONNECTION_LOST_AND_RESTORED DOWNLOAD_ERROR`,
    never: /[，「」\u3000\u00a0]/,
    letters: /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]/u,
    latin: `${latinNames} TEETH_COLOR`,
    endings: {
      ...labelled,
      IDS_OPEN_PRICE: ":",
      IDS_BROKER_PRICE: ":",
      IDS_OPEN_POSITION_HEADER_FORMAT: ".",
      IDS_OPEN_POSITION_BY_ORD_HEADER_FORMAT: ".",
      IDS_DEAL_REQUEST: "",
      IDS_CURRENT_PHONE_PASS: "",
      IDS_DELETE_ORDER_REQUEST_YESNO: "?",
      IDS_CLOSE_ALLPOSITIONS_CUR_QUESTION: "?",
      IDS_GENDER_FIELD: "*",
      ...Object.fromEntries(
        keys(`DEAL_SUCCESS DEAL_ERROR CLOSE_POSITION_REQUEST CLOSE_POSITION_SUCCESS UNLOCK_POSITIONS_REQUEST
          UNLOCK_POSITIONS_SUCCESS UNLOCK_POSITIONS_ERROR SET_ORDER_SUCCESS SET_ORDER_ERROR CHANGE_ORDER_REQUEST
          CHANGE_ORDER_SUCCESS CHANGE_ORDER_ERROR CLOSE_ALLPOSITIONS_DESCR CLOSE_ALLORDERS_DESCR INSTRUMENT_MORE
          MORE_CURRENCIES`).map((key) => [key, ""]),
      ),
      IDS_LOADING_UPDATES_FIELD: ".",
    },
    shapes: "CURRENT",
  },
  vi: {
    kept: `${indicators} ${chartLabels} ${pixels} PIP PIP_ TP_QUOTES SL_QUOTES TSD_QUOTES OCO OCO_ CURRENT
      CHOOSE_LANGUAGE REAL DEMO LOGIN_FIELD SERVER_TYPE OK OPEN_NEW_ACCOUNT EMAIL_FIELD_ DELETE_NETWORK_ADDRESS
      PORT_FIELD ACTIVE_FIELD DELETE_ADDRESS CREDENTIAL_STORED CREATE_ACCOUNT TRADE MISC_SETTINGS_TITLE PLATFORM
      CONFIRM BID ASK BID_ ASK_ PORTFOLIO PERSONAL_INFO_SECTION TITLE_FIELD COUNTRY_ INSTRUMENT_SPREAD_PIPS
      INSTRUMENT_SWAP SELECT_LOGIN INSTRUMENTS PROPERTY VALUES POSSIBLE_VALUES MIN_VOLUME MAX_VOLUME DEVIATION_PIPS
      PRICE_DEVIATION NO_DEVIATION ANY_DEVIATION CHART_MEASURER CHART_SHOW_PERIODS ACTIVATION_1 ACTIVATION_2
      ACTIVATION_PRICE INSTRUMENT LIMIT LIMIT_ STOP STOP_ MUST_BE_MORE_X_PIPS MUST_BE_MORE MUST_BE_MORE_STRONG
      MUST_BE_LESS MUST_BE_LESS_STRONG FIELD_IS_EMPTY_ FIELD_HAS_BAD_FORMAT_ DEAL OPEN_FIELD POSITION_ID
      SET_DEVIATION BALANCE LAST_COUNT_RECORDS MENU RECORDTYPES BACK DELETE_ALLORDERS REMOVE_LOGIN PASSWORDS LOCKS
      USE_LOCKS DEFAULT_LOCK DEFAULT_VOLUME DEFAULT_DURATION DEFAULT_TSD DEFAULT_DEVIATION DEFAULTS_FOR_STOP_LOSS
      UNITS_OF_PRICE DISTANCE_FROM_MARKET DEFAULTS_FOR_TAKE_PROFIT UNIT_PIPS CHART_DEPTH COLOR_SCHEME CHANGE
      NEW_PASSWORD NEW_PHONE_PASSWORD OPEN_PRICE BROKER_PRICE PRICE_HAS_CHANGED BROKER_SET_NEW_PRICE
      BROKER_PRICE_EXPIRES_1 BROKER_PRICE_EXPIRES_2 CHART_GOBJECT_OVAL SELECT_COLOR VOLUME_SPIN_STEP PRICE_SPIN_STEP
      OTHER_SETTINGS MA_EXPONENTIAL EXPAND_ALL COLLAPSE_ALL POSITION_DIRECTION DO_YOU_WANT_EXIT INSTRUMENTS_BY_NAME
      INSTRUMENTS_BY_PROFIT_LOSS POSITIONS_BY_DEAL POSITIONS_BY_VOLUME POSITIONS_BY_PROFIT_LOSS
      POSITIONS_BY_DIRECTION UNSELECT_ALL MIN_ORDER_DIST ACTIVATION_TIME MUST_BE_LESS_OR_MORE FIELD_MUST_BE_LESS
      HISTOGRAM RESET_ADDRESS_LIST CLOSING_POSITION_ID CLOSING_DIRECTION DEVIATION_NONE DUBLICATED_LOGIN
      ABORTED_NETWORK_ERROR OPERATION_STOPPED_BY_USER SCHEMA_BLACK SCHEMA_DARK_BLUE SCHEMA_GREEN SCHEMA_GREY
      SCHEMA_WHITE ALL_TYPES CONNECTION_LOST_AND_RESTORED OPERATION_ABORTED_DUE_TO_NETWORK_ERROR
      INSTRUMENT_NOT_FOUND UPDATE_APP DOWNLOAD_ERROR`,
    never: /[\p{M}’“”–…\u00a0]/u,
    endings: {
      ...labelled,
      IDS_VERSION: ":",
      IDS_TP: ":",
      IDS_SL: ":",
      IDS_TSD: ":",
      IDS_DEAL_REQUEST: ".",
      IDS_USE_DEVIATION: "",
      IDS_PHONE_NUMBER_FIELD: "*",
      IDS_GENDER_FIELD: "*",
    },
    shapes: "REASON_IS CLOSE BORDER_WIDTH LOGIN_FAIL_AUTH LOGIN_FAIL_DISABLED LOGIN_FAIL_VERSION",
  },
  tr: {
    kept: `${indicators} ${tradeCodes} ${chartLabels} ${pixels} LOGIN DEMO LOGIN_FIELD OK PORT_FIELD BID ASK BID_
      ASK_ INSTRUMENT_SWAP LIMIT LIMIT_ STOP STOP_ CHART_GOBJECT_OVAL HISTOGRAM DOWNLOAD_ERROR`,
    never: /[’“”…\u00a0]/,
    endings: {
      ...labelled,
      IDS_AT: ":",
      IDS_CLOSE_ALLPOSITIONS_CUR_QUESTION: "?",
      IDS_GENDER_FIELD: "*",
    },
  },
  pt: {
    kept: `${indicators} ${tradeCodes} ${chartLabels} ${pixels} app_name LOGIN DEMO LOGIN_FIELD OK PORT_FIELD TRADE
      BID ASK BID_ ASK_ NEW_ACCOUNT MA_POS INSTRUMENT_SPREAD_PIPS INSTRUMENT_SWAP INSTRUMENT_PER STOP_LOSS
      TAKE_PROFIT VOLUME LOCK ON OFF REF VOLUME1 VOLUME2 VOL1 PIPS POS_NUMBER UNLOCK BUTTON_UP MENU DATETIME VOLUME_
      TOTAL UNIT_PIPS CHART_GOBJECT_FIBONACCI CHART_GOBJECT_OVAL MA_EXPONENTIAL DEVIATION_NONE STYLE_CS
      DOWNLOAD_ERROR`,
    never: /['’“”…\u00a0]/,
    endings: { IDS_ACT: ":", IDS_PL: ":", IDS_DEAL_REQUEST: "." },
  },
  fr: {
    kept: `${indicators} ${tradeCodes} ${chartLabels} ${pixels} VERSION LOGIN LOGIN_FIELD OK ADDRESS_FIELD
      PORT_FIELD TYPE TRADE BID ASK BID_ ASK_ CURRENCY TRADE_SECTION CONTACTS_SECTION TYPE_FIELD POSITIONS MA_BAL
      INSTRUMENT_INSTRUMENT INSTRUMENT_DESCRIPTION INSTRUMENT_TRADE INSTRUMENT_SPREAD_PIPS
      INSTRUMENT_SPREAD_FLOATING INSTRUMENT_SWAP INSTRUMENT_COMMISSION INSTRUMENT_POINTS CHART_TYPES CHART_TYPE_BARS
      STOP_LOSS TAKE_PROFIT VOLUME LOCK ACTIVATION ACTIVATION_1 ACTIVATION_2 INSTRUMENT STOP STOP_ VOLUME1 VOLUME2
      LOCK1 LOCK2 PIPS POSITION BALANCE MENU VOLUME_ INSTRUMENT_ TOTAL LOCKS UNIT_PIPS DIRECTION
      CHART_GOBJECT_RECTANGLE CHART_GOBJECT_TRIANGLE STYLE DASH INDICATORS_VOLUME MA_SIMPLE DOWNLOAD_ERROR`,
    never: /[“”«»…]/,
    endings: { ...labelled, IDS_DEAL_REQUEST: "." },
  },
  fa: {
    kept: `${indicators} TP SL TSD TP_QUOTES SL_QUOTES TSD_QUOTES OCO OCO_ ${pixels} BID_ ASK_ DOWNLOAD_ERROR`,
    never: /[يكةى?;…\u00a0]|\p{Script=Arabic},/u,
    letters: /\p{Script=Arabic}/u,
    latin: latinNames,
    endings: { IDS_ACT: ":", IDS_PL: ":" },
  },
  ar: {
    kept: `${indicators} DOWNLOAD_ERROR`,
    never: /[یکگپچژ٠-٩?;…\u00a0\u200c-\u200f]|\p{Script=Arabic},/u,
    letters: /\p{Script=Arabic}/u,
    latin: latinNames,
    endings: { ...labelled, IDS_DEAL_REQUEST: "." },
  },
  "zh-rTW": {
    kept: `${chartLabels} PIP PIP_ OCO_ EMAIL_FIELD EMAIL_FIELD_ DOWNLOAD_ERROR`,
    never: /[：？…\u3000]|\p{Script=Han} \p{Script=Han}/u,
    letters: /\p{Script=Han}/u,
    latin: pixels,
    endings: { ...labelled, IDS_DEAL_REQUEST: "." },
  },
  "zh-rCN": {
    kept: `${chartLabels} PIP PIP_ OCO_ EMAIL_FIELD EMAIL_FIELD_ DOWNLOAD_ERROR`,
    never: /[：？…\u3000]|\p{Script=Han} \p{Script=Han}/u,
    letters: /\p{Script=Han}/u,
    latin: pixels,
    endings: { ...labelled, IDS_DEAL_REQUEST: "." },
    shapes: "CLOSE_ALLPOSITIONS_CUR_QUESTION",
  },
};

/** The values that reach the reader, and the percent signs. */
const filled = (text: string): string[] =>
  (/%(\d\$)?s/.test(text) ? sprintf(text, "‹1›", "‹2›", "‹3›") : text).match(/‹\d›|%/g)?.sort() ?? [];

/**
 * Reduces the end of a text to a common mark, so that different scripts can be compared: "。"
 * counts as a full stop and "؟" as a question mark. Blanks at the end are passed over. A text with
 * another ending, or an empty one, gives an empty string.
 */
function finalMark(text: string): string {
  const end = text.trimEnd();
  // This comes before the single marks, or "Loading..." would count as ending in a full stop.
  if (/(\.\.\.|…)$/.test(end)) return "...";
  return { "。": ".", "：": ":", "？": "?", "؟": "?" }[end.slice(-1)] ?? end.match(/[.:?*]$/)?.[0] ?? "";
}

/**
 * Whether a blank stands at the start and at the end, and the number of lines: " a\nb" gives
 * "true,false,2".
 */
const shape = (text: string): string =>
  [text.startsWith(" "), text.endsWith(" "), text.split("\n").length].join();

/** Two labels that some languages set on two lines. */
const wrapped = keys("RESET_FIELD UNLOCK_POSITIONS_TITLE");

/**
 * Splits "code:name,code:name" into pairs. A comma or colon within a name would break its pair
 * into pieces of another length, which the test of the countries looks for. A table without the
 * list gives one item with an empty code.
 */
const countries = (table: Table): string[][] =>
  (table.country_list ?? "").split(",").map((item) => item.split(":"));

test("English is complete", () => {
  // A fixed number, to be changed with every row that is added or removed, so that none gets lost
  // unnoticed.
  expect(Object.keys(en)).toHaveLength(838);
  // The set counts different codes, so a code that is repeated adds nothing.
  expect(new Set(countries(en).map(([code]) => code)).size).toBe(243);
});

// The callback is asynchronous because the table must be there before the tests are declared: the
// rows are worked out once and shared by all of them.
describe.each(Object.entries(tables))("%s", async (tag, load) => {
  const table = await load();
  const { kept, never, letters, latin = "", endings = {}, shapes = "" } = rules[tag] as Rules;
  const text = (key: string): string => table[key] ?? "";
  // Only keys that the table holds, so that a missing one is reported by the test of the keys and
  // not by each of the others. The countries have a test of their own.
  const rows = Object.keys(en).filter((key) => key in table && key !== "country_list");
  // Gives the rows for which the check says true, each as its key and text, ready to be compared
  // with an empty list.
  const rowsWhere = (wrong: (key: string, english: string) => boolean): string[] =>
    rows.filter((key) => wrong(key, en[key] ?? "")).map((key) => `${key}: ${text(key)}`);

  test("holds the keys of English, each with a text", () => {
    // Only the Russian table has this row; the other languages keep theirs in untabled.ts.
    const expected = Object.keys(en).filter((key) => key !== "IDS_SHOW_ASK_LINE" || tag === "ru");
    expect(Object.keys(table).sort()).toEqual(expected.sort());
    // A text of nothing but blanks counts as missing too.
    expect(rowsWhere((key) => !text(key).trim())).toEqual([]);
  });

  test("shows every value once", () => {
    // The values are sorted, so a translation may put the second before the first. One that is
    // dropped or shown twice makes the lists differ, as does a lost percent sign. Both lists
    // become strings here, because two arrays are never equal by identity.
    expect(rowsWhere((key, english) => `${filled(text(key))}` !== `${filled(english)}`)).toEqual([]);
  });

  test("joins with other texts as English does: blanks, line breaks and final marks", () => {
    // These rows are free in their blanks and line breaks only; their final marks are still
    // checked.
    const free = [...wrapped, ...keys(shapes)];
    expect(rowsWhere((key, english) => !free.includes(key) && shape(text(key)) !== shape(english))).toEqual(
      [],
    );
    const wrongEnd = (key: string, english: string): boolean => {
      const mark = finalMark(text(key));
      // An empty string in endings must win over the English mark, which it does with ?? but would
      // not with ||.
      const expected = endings[key] ?? finalMark(english);
      // A full stop may also end an abbreviation, as in English in one row.
      return mark !== expected && !(mark === "." && !expected) && key !== "IDS_MA_POS";
    };
    expect(rowsWhere(wrongEnd)).toEqual([]);
  });

  test("leaves nothing in English but what traders know so", () => {
    // A row named both in fixed and in kept would stand here twice and fail the comparison, since
    // duplicates are not removed.
    const same = [...fixed, ...keys(kept)].sort();
    // Works both ways: it finds a row left in English that is not listed, and a listed row that
    // has been translated.
    expect(rows.filter((key) => text(key) === en[key]).sort()).toEqual(same);
    // Catches what the comparison above cannot: a row that differs from English but is still
    // written in Latin letters. The patterns must go without the g flag, or test() would start the
    // next row from where it stopped in the last.
    if (letters)
      expect(rows.filter((key) => !letters.test(text(key))).sort()).toEqual([...same, ...keys(latin)].sort());
  });

  test("holds no foreign characters", () => {
    // The straight double quote is forbidden in every language, whatever its own pattern says.
    expect(rowsWhere((key) => never.test(text(key)) || text(key).includes('"'))).toEqual([]);
  });

  test("survives what the screens cut, compare and read as numbers", () => {
    // A value, one blank and then something in brackets, of plain or full width: "%s (on)" fits,
    // while "%s" alone or with empty brackets does not.
    expect(text("IDS_TRAILING_STOP_ACTIVE")).toMatch(/^%s [(（].+[)）]$/);
    expect(text("IDS_TRAILING_STOP_NOTACTIVE")).toMatch(/^%s [(（].+[)）]$/);
    // All but the digits is removed, and what remains must read as zero. A text without digits
    // passes, since Number("") is 0, but "Any 5" would give 5.
    for (const key of ["IDS_ANY", "IDS_DEVIATION_NONE"])
      expect(Number(text(key).replace(/[^0-9]/g, ""))).toBe(0);
    // The names of the colour schemes must come to five different texts, so two schemes cannot
    // share one.
    expect(new Set(rows.filter((key) => key.startsWith("IDS_SCHEMA_")).map(text)).size).toBe(5);
    const languages = rows.filter((key) => key.startsWith("IDS_LANGUAGE_") && key !== "IDS_LANGUAGE_ENGLISH");
    // Each language is named in the reader's language with the English name in brackets behind it,
    // as in "Deutsch (German)". The split leaves "German)", hence the closing bracket in the
    // comparison. English itself is left out.
    expect(languages.filter((key) => text(key).split(" (")[1] !== `${en[key]})`)).toEqual([]);
    // In Persian the two labels together must hold the Latin letters MA twice.
    if (tag === "fa") expect(text("IDS_MAIN_METHOD_MA") + text("IDS_SIGNAL_METHOD_MA")).toMatch(/MA.*MA/);
  });

  test("names the 243 countries in the common order, each by a name of its own", () => {
    const list = countries(table);
    // Order counts here: the codes are compared one by one with those of English, so a list sorted
    // by its translated names fails.
    expect(list.map(([code]) => code)).toEqual(countries(en).map(([code]) => code));
    // Each item must be exactly a code and a name that is not blank.
    expect(list.filter((item) => item.length !== 2 || !item[1]?.trim())).toEqual([]);
    // Two countries under the same name would make the set smaller than 243.
    expect(new Set(list.map(([, name]) => name)).size).toBe(243);
  });
});
