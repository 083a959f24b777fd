import { QB_ACCTYPE_ID_NONE } from "#/core/enums";
import { _LONG_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import { platform } from "#/platform";
import type { ByteBuffer } from "../codec";
import {
  double,
  type Field,
  flag,
  i32,
  initially,
  message,
  str,
  time32,
  u8,
  u16,
  u32,
  ver32,
} from "../fields";
import { scramblePassword } from "../password";
import { trt } from "../types";

/** What the server shall leave out after the login. */
export enum ConnectionSettings {
  exclNONE = 0,
  exclAHTypesDict = 1,
  exclOHTypesExDict = 2,
  exclValDict = 4,
  exclCurDict = 8,
  exclResultsDict = 16,
  exclOpenPositions = 32,
  exclSumOPs = 64,
  exclOrders = 128,
  exclAddrList = 256,
  // biome-ignore lint/suspicious/noDuplicateEnumValues: the protocol has two names for this bit
  mskAddrList = 256,
  exclCatAssetDict = 512,
  exclCatAssetLinks = 1024,
  exclCatInstrDict = 2048,
  exclCatInstrLinks = 4096,
  exclQmoDict = 8192,
  exclMAX__ = 0x10000000,
  getExtQmoTrading = 0x40000000,
}

const block: Field<Uint8Array> = {
  width: 4,
  initial: () => new Uint8Array(0),
  read: (buffer) => {
    const size = Math.min(Math.max(buffer.getInt(), 0), buffer.remain());
    const start = buffer.getPosition();
    buffer.position(start + size);
    return buffer.array().slice(start, start + size);
  },
  write: (buffer, value) => {
    buffer.putInt(value.length);
    for (const byte of value) buffer.putByte(byte);
  },
  size: (value) => 4 + value.length,
};

/** Logs in, and says which dictionaries are already here; a version of none asks for all of one. */
export class TranTTConnect3 extends message(trt.trtTTConnect3, {
  ProtocolVer: ver32,
  ProgVer: ver32,
  lcid: i32,
  ConnectionSettings: u32,
  dvAccSet: ver32,
  dvValDict: ver32,
  dvCurDict: ver32,
  dvResultsDictLCID: ver32,
  dvAHTypesDictLCID: ver32,
  dvOHTypesExDictLCID: ver32,
  strLogin: str,
  /** The scrambled password. */
  pwdBuf: block,
  reserved: u16,
  dvCatAssetDict: ver32,
  dvCatAssetLinks: ver32,
  dvCatInstrDict: ver32,
  dvCatInstrLinks: ver32,
  dvQmoDict: ver32,
}) {
  /** As entered; it never leaves the device like this. */
  strPass = "";

  /** The block carries the time, so each attempt sends another one. */
  hash_password(): void {
    this.pwdBuf = scramblePassword(this.strPass, CTTime.Now(), platform.resources.passwordConstants);
  }

  override getSendDataSize(): number {
    this.hash_password();
    return super.getSendDataSize();
  }
}

/** Asks for a new account. */
export class TranTTConnectNew4 extends message(trt.trtTTConnectNew4, {
  ProtocolVer: ver32,
  ProgVer: ver32,
  lcid: i32,
  dvResults: ver32,
  real: flag,
  Leverage: u32,
  Balance: double,
  EMailType: u8,
  DateOfBirth: time32,
  /** The gender in the lower two bits, the account type above them. */
  genderAndType: u8,
  MaritalStatus: u8,
  TradingExpir: u8,
  IdIB: initially(u32, () => _LONG_NULL_),
  Title: str,
  FirstName: str,
  MiddleName: str,
  LastName: str,
  Citizenship: str,
  SSN_or_Passport: str,
  Country: str,
  PostAddress: str,
  City: str,
  State: str,
  PostIndex: str,
  Street: str,
  Apartment: str,
  Phones: str,
  Email: str,
  ChngAccInfoPwd: str,
  PMSValuesCount: u8,
  reserved: u16,
  ConnectionSettings: u32,
  IdValBal: u32,
}) {
  Gender = 0;
  AccTypeID = QB_ACCTYPE_ID_NONE;

  setAccTypeID(id: number): void {
    this.AccTypeID = id;
  }

  getAccTypeID(): number {
    return this.AccTypeID;
  }

  override writeBody(buffer: ByteBuffer): void {
    this.genderAndType = (this.Gender & 3) | (this.AccTypeID << 2);
    super.writeBody(buffer);
  }

  override parseRecv(body: ByteBuffer): boolean {
    super.parseRecv(body);
    this.Gender = this.genderAndType & 3;
    this.AccTypeID = this.genderAndType >> 2;
    return true;
  }
}
