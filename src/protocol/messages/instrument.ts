import {
  double,
  group,
  instrumentId,
  list,
  message,
  nested,
  repeated,
  str,
  time32,
  u8,
  u16,
  u32,
} from "../fields";
import { trt } from "../types";

export const DIV_LAST_MAX_COUNT = 3;

/** A dividend; its amount is the null marker when there is none. */
export class TDividend extends group({ amount: double, id_val: u32, dttm: time32 }) {}

/** A trading session of one weekday, from `h1`:`m1` to `h2`:`m2`. */
export class TSes extends group({ wd: u8, h1: u8, m1: u8, h2: u8, m2: u8 }) {}

/** The specification of an instrument. */
export class TranTTInstrInfo extends message(trt.trtTTInstrInfo, {
  idCurrency: instrumentId,
  /** `TInstrumentTradeState`. */
  tradesState: u32,
  spread: u32,
  spreadMin: u32,
  minOrderDist: u32,
  /** `TTDFInstrumentFlags_type`. */
  attributes2: u32,
  firstTrade: time32,
  lastTrade: time32,
  swapLong: double,
  swapShort: double,
  swapBaseVol: double,
  /** `TWeekDay`. */
  swapTripleDay: u8,
  /** `TInstrumentCommissionType`. */
  commissType: u32,
  commissParam1: double,
  commissParam2: double,
  commissParam3: double,
  commissParam4: double,
  divNext: nested(TDividend),
  divLast: repeated(DIV_LAST_MAX_COUNT, nested(TDividend)),
  contractSize: str,
  asset1UnitName: str,
  asset2UnitName: str,
  asset1FullName: str,
  asset2FullName: str,
  sessions: list(u16, nested(TSes)),
}) {}
