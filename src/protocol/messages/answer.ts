/*
 * Reads and writes the answer to a login: a fixed head, a mask, and the parts whose bits are set
 * in that mask. The mask is read before those parts, because each condition looks at it to decide
 * whether its field takes bytes at all. Three parts lie in the message itself; the remaining bits
 * only announce data. The methods of the answer test single bits of the mask and do not look at
 * the parts.
 */
import { LANG_ENGLISH } from "#/core/enums";
import { TVersion } from "#/core/version";
import {
  double,
  type Field,
  flag,
  group,
  i32,
  initially,
  list,
  message,
  nested,
  str,
  time32,
  u16,
  u32,
  ver32,
  when,
} from "../fields";
import { trt } from "../types";

/** What the login answer brings, or announces to follow it. */
export enum OptionalData {
  /**
   * Members are bits to be combined, so 17 means 1 and 16. The values have gaps, such as 32, and
   * cannot be numbered by position.
   */
  ahTypesDict = 1,
  ohTypesExDict = 2,
  valDict = 4,
  curDict = 8,
  resultsDict = 16,
  /**
   * From here on the bits differ from those of `ConnectionSettings` in the login: open positions
   * are 64 here and 32 there.
   */
  openPositions = 64,
  sumOPs = 128,
  orders = 256,
  addrList = 512,
  catInstrDict = 8192,
  catInstrLinks = 16384,
}

class AHType extends group({ Id: i32, FilterMask: i32, Attributes: i32, IconNum: i32, strName: str }) {}
class OHTypeEx extends group({ Id: i32, Attributes: i32, strName: str }) {}

/** A code and an empty text. */
const SHORTEST_TEXT = u16.width + str.width;

/** Texts by result code, in the order in which they were sent. */
const texts: Field<Map<number, string>> = {
  width: 2,
  // A function, so that each record gets a map of its own.
  initial: () => new Map(),
  read: (buffer) => {
    const keys = new Map<number, string>();
    // The count is not relied on alone: reading ends when fewer bytes remain than a code and an
    // empty text need. A zero count gives an empty map.
    for (let left = buffer.getShort(); left > 0 && buffer.remain() >= SHORTEST_TEXT; left--) {
      const code = buffer.getShort();
      // A repeated code replaces the earlier text but keeps its first place in the map.
      keys.set(code, str.read(buffer, keys));
    }
    return keys;
  },
  write: (buffer, keys) => {
    buffer.putShort(keys.size);
    for (const [code, text] of keys) {
      buffer.putShort(code);
      str.write(buffer, text, keys);
    }
  },
  // Must agree with `write`. For 5 → "X" and 12 → "" it is 2 + (4 + 2) + 4 = 12 bytes.
  size: (keys) => [...keys.values()].reduce((size, text) => size + SHORTEST_TEXT + 2 * text.length, 2),
};

/** The server's texts for its result codes, in one language. */
export class ResultTexts extends group({
  dv: initially(ver32, () => new TVersion()),
  LCID: initially(i32, () => LANG_ENGLISH),
  keys: texts,
}) {}

/** The answer to a successful login. */
export class TranTTAnswer extends message(trt.trtTTAnswer5, {
  TSVer: ver32,
  /** The server's present trade time. */
  ttmTS: time32,
  TimeOffsetMin: i32,
  IdAccount: u32,
  TSInstanceID: u32,
  TradeSessionOpened: flag,
  Balance: double,
  /** Margin of all open positions, in the balance currency. */
  OPMarg_VB: double,
  Leverage: u32,
  dvAHTypesDict: ver32,
  lcidAHTypesDict: i32,
  dvOHTypesExDict: ver32,
  lcidOHTypesExDict: i32,
  /** `OptionalData`. */
  OptionalDataMask: u32,
  ahTypesDict: when("OptionalDataMask", OptionalData.ahTypesDict, list(i32, nested(AHType))),
  ohTypesExDict: when("OptionalDataMask", OptionalData.ohTypesExDict, list(i32, nested(OHTypeEx))),
  ttResults: when("OptionalDataMask", OptionalData.resultsDict, nested(ResultTexts)),
}) {
  /**
   * The two classes are private to the module; these make them usable as values, the namespace
   * below as types.
   */
  static readonly TAHType = AHType;
  static readonly TOHTypeEx = OHTypeEx;

  private has(part: OptionalData): boolean {
    return (this.OptionalDataMask & part) !== 0;
  }

  /**
   * Arrow functions keep their `this`, so they can be passed on as callbacks.
   */
  getAHTypesDict = (): boolean => this.has(OptionalData.ahTypesDict);
  getOHTypesExDict = (): boolean => this.has(OptionalData.ohTypesExDict);
  /**
   * No field here holds this dictionary; the bit is all the answer says of it.
   */
  isValDictSent = (): boolean => this.has(OptionalData.valDict);
  isCurDictSent = (): boolean => this.has(OptionalData.curDict);
  getResultsDict = (): boolean => this.has(OptionalData.resultsDict);
  isOpenPositionsSent = (): boolean => this.has(OptionalData.openPositions);
  isSumOPsSent = (): boolean => this.has(OptionalData.sumOPs);
  isOrdersSent = (): boolean => this.has(OptionalData.orders);
  isAddrListSent = (): boolean => this.has(OptionalData.addrList);
  isCatInstrDictSent = (): boolean => this.has(OptionalData.catInstrDict);
  isCatInstrLinksSent = (): boolean => this.has(OptionalData.catInstrLinks);
}

/**
 * Holds types only, so it merges with the class and adds nothing at run time.
 */
export namespace TranTTAnswer {
  export type TAHType = AHType;
  export type TOHTypeEx = OHTypeEx;
}
