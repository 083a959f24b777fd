import { QB_ACCTYPE_ID_NONE, TGender } from "#/core/enums";
import type { ByteBuffer } from "../codec";
import {
  double,
  type Field,
  flag,
  float,
  id64,
  instrumentId,
  message,
  operId,
  str,
  time32,
  u8,
  u32,
  ver32,
  when,
} from "../fields";
import { trt } from "../types";

const GENDER_BITS = 3;
const NO_ACCOUNT_TYPE = 63;

/** Settings and owner of the account. */
export class TranTTAccSettings extends message(trt.trtTTAccSettings2, {
  operId,
  account: u32,
  leverage: u32,
  marginCall: u32,
  shortMargin: u32,
  minDealVol: double,
  maxDealVol: double,
  tmOpen: time32,
  demo: flag,
  emailType: u8,
  dateOfBirth: time32,
  /** On the wire the account type stands in the upper six bits. */
  gender: u8,
  maritalStatus: u8,
  idValBal: u32,
  strTitle: str,
  strFirstName: str,
  strMiddleName: str,
  strLastName: str,
  strCitizenship: str,
  strSSN_or_Passport: str,
  strCountry: str,
  strPostaddress: str,
  strCity: str,
  strState: str,
  strPostIndex: str,
  strStreet: str,
  strHouse: str,
  strApartment: str,
  strPhones: str,
  strEmail: str,
}) {
  accTypeID = QB_ACCTYPE_ID_NONE;

  override parseRecv(body: ByteBuffer): boolean {
    super.parseRecv(body);
    const accountType = this.gender >> 2;
    this.accTypeID = accountType === NO_ACCOUNT_TYPE ? QB_ACCTYPE_ID_NONE : accountType;
    const gender = this.gender & GENDER_BITS;
    this.gender = gender === TGender.genMale || gender === TGender.genFemale ? gender : TGender.genNULL;
    return true;
  }

  getAccTypeID(): number {
    return this.accTypeID;
  }
}

/** The dealer offers another price for a deal; it stands for `timeout` seconds. */
export class TranTTNewDealPrice extends message(trt.trtTTNewDealPrice, {
  operId,
  /** Names the offer in the answer to it. */
  reqId: id64,
  priceBid: float,
  priceAsk: float,
  curId: instrumentId,
  vol1ABS: double,
  priceABS: float,
  buy: flag,
  lock: flag,
  timeout: u32,
}) {}

/** The dealer offers another price for closing a position. */
export class TranTTNewClosePosPrice extends message(trt.trtTTNewClosePosPrice, {
  operId,
  reqId: id64,
  priceBid: float,
  priceAsk: float,
  timeout: u32,
}) {}

/** Only a byte above 1 announces the extended part. */
const extended: Field<boolean> = {
  ...flag,
  read: (buffer) => buffer.getByte() > 1,
  write: (buffer, value) => buffer.putByte(value ? 2 : 0),
};
const ifExtended = <T>(field: Field<T>): Field<T> => when("extData", 1, field);

/** The balance has changed, perhaps by the operation that follows. */
export class TranTTBalanceChanged extends message(trt.trtTTBalanceChanged, {
  operId,
  balance: double,
  extData: extended,
  extOperId: ifExtended(operId),
  balOperId: ifExtended(id64),
  ttmBalOper: ifExtended(time32),
  ahType: ifExtended(u8),
  valId: ifExtended(u32),
  volume: ifExtended(double),
  dvAccHist: ifExtended(ver32),
  idBroker: ifExtended(u32),
  login: ifExtended(str),
  ref: ifExtended(str),
}) {
  override parseRecv(body: ByteBuffer): boolean {
    super.parseRecv(body);
    if (this.extData) this.operId = this.extOperId;
    return true;
  }
}
