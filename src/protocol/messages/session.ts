import { Int64 } from "#/core/ids";
import { CTTime } from "#/core/time";
import {
  double,
  group,
  i32,
  id64,
  initially,
  instrumentId,
  list,
  message,
  nested,
  operId,
  str,
  u8,
  u16,
  u32,
  ver32,
} from "../fields";
import { trt } from "../types";

export class TAddr extends group({ port: i32, addr: str }) {}

/** The server's own list of its addresses. */
export class TranAddrList extends message(trt.trtAddrList, { addresses: list(u8, nested(TAddr)) }) {
  getAddressCount(): number {
    return this.addresses.length;
  }

  getAddress(index: number): TAddr {
    return this.addresses[index] ?? new TAddr();
  }
}

/** A request has failed. */
export class TranCliOperErr extends message(trt.trtCliOperErr, { operId, errCode: u16, text: str }) {}

/** Confirms a request, or acknowledges a packet of records so that the next one comes. */
export class TranOperConfirm extends message(trt.trtOperConfirm, {
  operId,
  /** The record type, or the packet type, that is acknowledged. */
  objReq: u32,
  objID: initially(id64, () => new Int64(0, 0)),
}) {}

/** The margin of all open positions, in the balance currency. */
export class TranTTMargOPvb extends message(trt.trtTTMargOPvb, { OP1MargABS_VB_acc: double }) {}

/** The profit of an instrument's open positions, in the balance currency. */
export class TranTTCurPLvb extends message(trt.trtTTCurPLvb, { curID: instrumentId, fPL_VB_cur: double }) {}

/** An instrument's trading terms have changed. */
export class TranTTCurParam extends message(trt.trtTTCurParam, {
  curID: instrumentId,
  spread: u32,
  minOrderDist: u32,
  swapBuy: double,
  swapSell: double,
}) {}

/** The four forms of a command; `cmd` is one of `NS_TsTTCmds`. */
export class TranCmd32 extends message(trt.trtCommand32, { cmd: u16, param: u32, text: str }) {}
export class TranCmd32Ex extends message(trt.trtCommand32Ex, { cmd: u16, param: u32, operId, text: str }) {}

const none = initially(id64, () => new Int64(0, 0));
export class TranCmd64 extends message(trt.trtCommand64, { cmd: u16, param: none, operId, text: str }) {}
export class TranCmd64_2 extends message(trt.trtCommand64_2, {
  cmd: u16,
  param1: none,
  param2: none,
  operId,
  text: str,
}) {}

/** A new account and its passwords. */
export class TranTTNewAccount extends message(trt.trtTTNewAccount, {
  AccountID: u32,
  strLogin: str,
  strPass: str,
  strPhonePass: str,
}) {}

/** Keeps the line alive; the server sends it back as it is. */
export class TranPingEx extends message(trt.trtPingEx, {
  operId,
  /** The sender's clock in whole seconds. */
  startTime: initially(u32, () => CTTime.Now()),
}) {
  /** Seconds since the ping was built. */
  GetPing(): number {
    return CTTime.Now() - this.startTime;
  }
}

export enum TError_type {
  ERR_WRONG_LOGIN_OR_PWD = 0,
  ERR_NOT_SUPPORTED_VERSION = 1,
  ERR_LOGIN_DISABLED = 2,
  ERR_CANT_CREATE_SUCH_TYPE_ACCOUNT = 3,
}

/** A login or a new account was refused; `error` is a `TError_type`. */
export class TranConnectErr extends message(trt.trtConnectErr, { error: i32 }) {}

/** There is a newer version of the app. */
export class TranNewTTVersion extends message(trt.trtNewTTVersion, {
  operId,
  progVer: ver32,
  crc: u32,
  fileURL: str,
}) {}
