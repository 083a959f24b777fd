/*
 * Turns the broker's last answer about an instrument into labelled groups of rows for display. The
 * function buildItems gathers the answer, the instrument and the storage into one source and hands
 * it to a builder for each group. Builders put false where a row has nothing to say, and
 * buildItems sifts those out at the end. Null numbers are tested with the helpers for null and not
 * by truthiness, because 0 is a valid spread, swap or distance. Texts are put together by a few
 * joining helpers that drop empty pieces and keep each piece whole in right-to-left languages.
 */
import {
  isInstrumentFixed,
  isInstrumentType_Usual,
  TInstrumentCommissionType,
  TInstrumentTradeState,
  TTDFInstrumentFlags_type,
} from "#/core/enums";
import { fromNumber, fromVolume, toDate, toSwapPrice } from "#/core/format";
import { intIs_NL, volumeIs_NL } from "#/core/nulls";
import { isRTL, loadString } from "#/core/strings";
import type { CTTime } from "#/core/time";
import type { TDividend, TSes } from "#/protocol/messages/instrument";
import type { TInstrumentInfo } from "#/protocol/model/accountInfo";
import type { TCurrency } from "#/protocol/model/currency";
import type { StorageView } from "#/protocol/model/storageView";
import { isolated } from "#/trading/texts";

/**
 * Carries either a text or a distance: when points is set, value is empty and the view draws the
 * points instead.
 */
export interface InfoRow {
  readonly label: string;
  /** Its lines are divided by "\n". */
  readonly value: string;
  /** In place of the value: a distance. */
  readonly points?: number;
  /** Where the user can read more. */
  readonly url?: string;
}

export interface InfoGroup {
  readonly label: string;
  readonly childs: readonly InfoRow[];
}

/** What the groups are made of: the broker's answer, its instrument, and the account. */
interface Source {
  readonly info: TInstrumentInfo;
  readonly currency: TCurrency;
  readonly storage: StorageView;
}

/** A group's rows; those without a value are left out. */
type Rows = readonly (InfoRow | false)[];

/** The terms that the broker answered last, as the user reads them. */
export function buildItems(storage: StorageView): InfoGroup[] {
  const info = storage.instrumentInfo;
  // Leaves before the currency is looked up. This covers the time before any answer as well as
  // instruments that are not of the usual type.
  if (!isInstrumentType_Usual(info.idCurrency)) return [];
  const source = { info, currency: storage.getCurrency(info.idCurrency), storage };
  // The order here is the order on screen. A builder that gives false removes its group with the
  // title, whereas an array keeps the title even if no row is left in it.
  const groups: [string, Rows | false][] = [
    ["IDS_INSTRUMENT_GENERAL", general(source)],
    ["IDS_INSTRUMENT_TRADING", trading(source)],
    ["IDS_INSTRUMENT_TRADING_TIME", tradingTime(source)],
    ["IDS_INSTRUMENT_SWAP", swap(source)],
    ["IDS_INSTRUMENT_COMMISSION", !intIs_NL(info.commissType) && commission(source)],
    ["IDS_INSTRUMENT_DIVIDENDS", dividends(source)],
  ];
  return groups.flatMap(([label, rows]) =>
    rows ? { label: loadString(label), childs: rows.filter((row) => row !== false) } : [],
  );
}

const row = (label: string, value: string): InfoRow => ({ label: loadString(label), value });

/**
 * Only the null marker drops the row, so a distance of 0 is still shown.
 */
const pointsRow = (label: string, points: number): InfoRow | false =>
  !intIs_NL(points) && { label: loadString(label), value: "", points };

/**
 * Empty pieces go before the separator is put in: "2", "USD" and "" become "2 USD" without a
 * trailing space. Each remaining piece is isolated on its own, so its direction cannot reorder its
 * neighbours.
 */
const join = (separator: string, pieces: readonly string[]): string =>
  pieces.filter(Boolean).map(isolated).join(separator);
const words = (...pieces: string[]): string => join(" ", pieces);
const list = (...pieces: string[]): string => join(", ", pieces);

/** A name and what it stands for are one phrase, also where it wraps. */
const named = (name: string, meaning: string): string => isolated([name, meaning].filter(Boolean).join(", "));

/**
 * The unit may be empty and then disappears in words. With "USD" and "cent" a swap reads "-0.75
 * USD cent".
 */
const unitsOf = ({ currency, storage, info }: Source): [valuta: string, unit: string] => [
  storage.getValutaShortName(currency.idValuta2),
  info.asset2UnitName,
];

function general({ info, currency, storage }: Source): Rows {
  // The currency's short name leads and the full name follows if there is one. The unit name only
  // helps to decide whether the row appears and is not itself shown.
  const asset = (valuta: number, fullName: string) => named(storage.getValutaShortName(valuta), fullName);
  const { name, fullname, descr, descrURL } = currency;
  return [
    row("IDS_INSTRUMENT_INSTRUMENT", named(name, fullname)),
    (info.asset1UnitName || info.asset1FullName) !== "" &&
      row("IDS_INSTRUMENT_BASE_ASSET", asset(currency.idValuta1, info.asset1FullName)),
    (info.asset2UnitName || info.asset2FullName) !== "" &&
      row("IDS_INSTRUMENT_QUOT_ASSET", asset(currency.idValuta2, info.asset2FullName)),
    (descr || descrURL) !== "" && {
      ...row("IDS_INSTRUMENT_DESCRIPTION", descr),
      url: descrURL || undefined,
    },
  ];
}

function trading({ info, currency, storage }: Source): Rows {
  // A floating spread replaces the number with a word, even when the answer holds a number. The
  // least spread has a row of its own and does not depend on this flag.
  const isFloating = (info.attributes2 & TTDFInstrumentFlags_type.itdfFloatingSpread) !== 0;
  // The lower of the instrument's and the account's leverage applies: 50 against 100 gives 1:50,
  // and 400 against 100 gives 1:100. A null leverage of the instrument leaves the account's.
  const own = currency.leverage;
  const ofAccount = storage.margin.leverage;
  return [
    row("IDS_INSTRUMENT_TRADE", loadString(tradeText(info.tradesState))),
    row("IDS_INSTRUMENT_DIGIDS", fromNumber(currency.decDigCount)),
    isFloating
      ? row("IDS_INSTRUMENT_SPREAD_PIPS", loadString("IDS_INSTRUMENT_SPREAD_FLOATING"))
      : pointsRow("IDS_INSTRUMENT_SPREAD_PIPS", info.spread),
    pointsRow("IDS_INSTRUMENT_MIN_SPREAD", info.spreadMin),
    pointsRow("IDS_INSTRUMENT_MIN_DISTANCE", info.minOrderDist),
    row("IDS_INSTRUMENT_DEAL_VOLUMES", volumesText(currency)),
    row("IDS_INSTRUMENT_LEVERAGE", `1:${fromNumber(intIs_NL(own) ? ofAccount : Math.min(own, ofAccount))}`),
    info.contractSize !== "" && row("IDS_INSTRUMENT_CONTRACT", info.contractSize),
  ];
}

/**
 * The order of the tests is the precedence: no open session outweighs everything, then a ban on
 * trades, then closing only. A state with both of the latter bits set therefore reads as disabled.
 */
function tradeText(state: number): string {
  const { itsTradeSessionStarted, itsNoTrades, itsCloseOnly } = TInstrumentTradeState;
  if ((state & itsTradeSessionStarted) === 0) return "IDS_INSTRUMENT_OUT_OFF_SESSION";
  if (state & itsNoTrades) return "IDS_INSTRUMENT_DISABLED";
  return state & itsCloseOnly ? "IDS_INSTRUMENT_ONLY_CLOSURE" : "IDS_INSTRUMENT_ENABLED";
}

/**
 * With a most of 50 and no least the text is "0 - 50.00". With a least of 0.1 and no most it is "≥
 * 0.10", and with neither it is "≥ 0.01".
 */
function volumesText({ minDealVolume, maxDealVolume }: TCurrency): string {
  const least = volumeIs_NL(minDealVolume) ? "" : fromVolume(minDealVolume);
  if (!volumeIs_NL(maxDealVolume)) return `${least || "0"} - ${fromVolume(maxDealVolume)}`;
  return `≥ ${least || "0.01"}`;
}

/**
 * Index 0 is Monday. Both the wd of a session and swapTripleDay are used as indexes into this
 * list, so its order must not change.
 */
const WEEKDAYS = ["MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY", "SUNDAY"].map(
  (day) => `IDS_INSTRUMENT_${day}`,
);

function tradingTime({ info }: Source): Rows {
  // A time that is not valid gives false, and the row is left out.
  const date = (label: string, time: CTTime) => time.valid() && row(label, toDate(time));
  return [
    date("IDS_INSTRUMENT_FIRST_TRADE", info.firstTrade),
    date("IDS_INSTRUMENT_LAST_TRADE", info.lastTrade),
    ...WEEKDAYS.map((label, day) => {
      // A day without sessions gets no row. Several sessions share one row in the order of the
      // answer, as in "09:00 - 12:00, 13:05 - 17:30".
      const sessions = info.sessions.filter(({ wd }) => wd === day);
      return sessions.length > 0 && row(label, list(...sessions.map(toSession)));
    }),
  ];
}

/** In the server's time, as it comes. Its own direction keeps the beginning first, also where the line breaks within. */
function toSession({ h1, m1, h2, m2 }: TSes): string {
  // Pads hours and minutes to two digits, so 9 and 0 become "09:00".
  const times = [
    [h1, m1],
    [h2, m2],
  ].map((time) => time.map((part) => String(part).padStart(2, "0")).join(":"));
  const session = times.join(" - ");
  return isRTL() ? `\u2067${session}\u2069` : session;
}

function swap(source: Source): Rows {
  const { info, currency } = source;
  const isFixed = isInstrumentFixed(currency.attributes);
  // Without a base volume both this and the phrase built from it are empty, and a swap of 2 reads
  // just "2 USD". With 100000 it goes on with "per 100000 XAUUSD".
  const base = volumeIs_NL(info.swapBaseVol) ? "" : words(toSwapPrice(info.swapBaseVol), currency.name);
  const per = base && ` ${loadString("IDS_INSTRUMENT_PER")}${isRTL() ? "\n" : " "}${base}`;
  // Amounts appear for a fixed swap alone. In percent mode both rows are dropped, even if the
  // answer holds numbers for them.
  const amount = (label: string, value: number) =>
    isFixed && !volumeIs_NL(value) && row(label, words(toSwapPrice(value), ...unitsOf(source)) + per);
  // The row for the triple swap day is kept in any case: a day outside 0 to 6 finds no weekday,
  // and its text is then empty.
  return [
    row(
      "IDS_INSTRUMENT_SWAP_TYPE",
      loadString(isFixed ? "IDS_INSTRUMENT_SWAP_FIXED" : "IDS_INSTRUMENT_SWAP_PERCENT"),
    ),
    amount("IDS_INSTRUMENT_SWAP_LONG", info.swapLong),
    amount("IDS_INSTRUMENT_SWAP_SHORT", info.swapShort),
    row("IDS_INSTRUMENT_TRIPLE", loadString(WEEKDAYS[info.swapTripleDay] ?? "")),
  ];
}

const { icmtPercentPerDeal, icmtPercents2, icmtMoney2, icmtPoints2 } = TInstrumentCommissionType;

/**
 * Two commission types share the percent label. A type that is not listed gives undefined, and
 * commission then leaves out the row that names it.
 */
const COMMISSION_TYPES: Readonly<Record<number, string>> = {
  [icmtPercentPerDeal]: "IDS_INSTRUMENT_PERCENT",
  [icmtPercents2]: "IDS_INSTRUMENT_PERCENT",
  [icmtMoney2]: "IDS_INSTRUMENT_MONEY",
  [icmtPoints2]: "IDS_INSTRUMENT_POINTS",
};

function commission(source: Source): Rows {
  const { info, currency } = source;
  const type = COMMISSION_TYPES[info.commissType];
  // The unit follows the commission type: 2.5 in money reads "2.5 USD per 1 XAUUSD", 3 in points
  // "3 point(s)", and a percentage stays a bare number because the type row already says percent.
  const amount = (value: number): string => {
    const number = toSwapPrice(value);
    switch (info.commissType) {
      case icmtPercentPerDeal:
      case icmtPercents2:
        return number;
      case icmtMoney2:
        return words(number, ...unitsOf(source), loadString("IDS_INSTRUMENT_PER"), "1", currency.name);
      case icmtPoints2:
        return words(number, loadString("IDS_INSTRUMENT_POINTS_"));
      // For an unknown type the unit cannot be told, so the opening and closure rows stay but
      // without a number.
      default:
        return "";
    }
  };
  // The third parameter is always written as money with two decimals, whatever the type, and so
  // does not pass through amount.
  const { commissParam1: opening, commissParam2: closure, commissParam3: least } = info;
  return [
    type !== undefined && row("IDS_INSTRUMENT_COMMISSION_TYPE", loadString(type)),
    !volumeIs_NL(opening) && row("IDS_INSTRUMENT_POS_OPENING", amount(opening)),
    !volumeIs_NL(closure) && row("IDS_INSTRUMENT_POS_CLOSURE", amount(closure)),
    !volumeIs_NL(least) && row("IDS_INSTRUMENT_MIN_COMMISSION", words(fromVolume(least), ...unitsOf(source))),
  ];
}

/**
 * The one builder that can drop its own title: it gives false when neither a past nor a coming
 * dividend has an amount.
 */
function dividends({ info, storage }: Source): Rows | false {
  // An entry may exist with a null amount, so its presence alone does not count as a dividend.
  const paid = (dividend?: TDividend) => dividend !== undefined && !volumeIs_NL(dividend.amount);
  const text = ({ amount, id_val, dttm }: TDividend) =>
    list(words(toSwapPrice(amount), storage.getValutaShortName(id_val)), toDate(dttm));
  // Null entries are sifted out before the texts are joined, so no blank lines arise: 0.4, null
  // and 0.38 give two lines, in the order of the answer.
  const last = info.divLast.filter(paid);
  const { divNext: next } = info;
  if (last.length === 0 && !paid(next)) return false;
  return [
    next !== undefined && paid(next) && row("IDS_INSTRUMENT_NEXT_DIVIDEND", text(next)),
    last.length > 0 && row("IDS_INSTRUMENT_LAST_DIVIDEND", last.map(text).join("\n")),
  ];
}
