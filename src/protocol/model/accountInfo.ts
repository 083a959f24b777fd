/*
 * Keeps the account's settings, its margin figures and instrument specifications between messages.
 * The account and instrument classes start with defaults and take over a whole message through
 * `set`, which overwrites every field, so nothing of an earlier message stays. The margin class
 * takes no message here and offers only a reset to its starting values.
 */
import { QB_ACCTYPE_ID_NONE, TEmailType } from "#/core/enums";
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, _TVOLUME_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { TranTTAccSettings } from "../messages/account";
import type { TDividend, TranTTInstrInfo, TSes } from "../messages/instrument";

/** Settings and owner of the logged-in account. */
export class TAccountInfo {
  accountID = 0;
  leverage = 0;
  marginCall = 0;
  shortMargin = 0;
  minDealVol = 0;
  maxDealVol = 0;
  dateOpen = new CTTime();
  /**
   * Until the settings arrive, the account counts as a demo account.
   */
  isDemo = true;
  eMailType: number = TEmailType.etDefault;
  dateOfBirth = new CTTime();
  /** `TGender`. */
  gender = 0;
  /** `TMaritalStatus`. */
  maritalStatus = 0;
  balanceCurrencyID = 0;
  title = "";
  firstName = "";
  middleName = "";
  lastName = "";
  citizenship = "";
  ssnOrPassport = "";
  country = "";
  postaddress = "";
  city = "";
  state = "";
  postIndex = "";
  street = "";
  house = "";
  apartment = "";
  phones = "";
  email = "";
  account_type = QB_ACCTYPE_ID_NONE;

  /**
   * Names differ between the two sides, such as `idValBal` and `balanceCurrencyID`, so the fields
   * are assigned one by one; a new field needs its own line here.
   */
  set(message: TranTTAccSettings): void {
    this.accountID = message.account;
    this.leverage = message.leverage;
    this.marginCall = message.marginCall;
    this.shortMargin = message.shortMargin;
    this.minDealVol = message.minDealVol;
    this.maxDealVol = message.maxDealVol;
    // The time is written into the existing `CTTime`, so whoever holds `dateOpen` sees the new
    // value after the call. `dateOfBirth` works the same way.
    this.dateOpen.initFromOther(message.tmOpen);
    this.isDemo = message.demo;
    this.eMailType = message.emailType;
    this.dateOfBirth.initFromOther(message.dateOfBirth);
    this.gender = message.gender;
    this.maritalStatus = message.maritalStatus;
    this.balanceCurrencyID = message.idValBal;
    this.title = message.strTitle;
    this.firstName = message.strFirstName;
    this.middleName = message.strMiddleName;
    this.lastName = message.strLastName;
    this.citizenship = message.strCitizenship;
    this.ssnOrPassport = message.strSSN_or_Passport;
    this.country = message.strCountry;
    this.postaddress = message.strPostaddress;
    this.city = message.strCity;
    this.state = message.strState;
    this.postIndex = message.strPostIndex;
    this.street = message.strStreet;
    this.house = message.strHouse;
    this.apartment = message.strApartment;
    this.phones = message.strPhones;
    this.email = message.strEmail;
    // The account type is asked from a method of the message, unlike the other values, which are
    // read from its fields.
    this.account_type = message.getAccTypeID();
  }
}

/** Balance and margin, in the balance currency. */
export class TMarginData {
  /**
   * Amounts start as the null volume and not as 0, so that a balance of 0 can be told from one
   * that is not known yet.
   */
  balance = _TVOLUME_NULL_;
  leverage = 0;
  profitLoss = _TVOLUME_NULL_;
  equity = _TVOLUME_NULL_;
  /** As the server states it. */
  marginSumOpenPosition = _TVOLUME_NULL_;
  neededMargin = _TVOLUME_NULL_;
  freeMargin = _TVOLUME_NULL_;
  maxAvailablePosition = _TVOLUME_NULL_;
  /** Percent. */
  marginLevel = 0;

  /**
   * Copies the fields of a fresh instance over this one. The object itself stays the same, so
   * references to it remain valid, and a field added with an initial value is reset without a
   * change here.
   */
  empty(): void {
    Object.assign(this, new TMarginData());
  }
}

/** The specification of an instrument. */
export class TInstrumentInfo {
  /**
   * No instrument until `set` has run; the cast is needed because the null constant is not typed
   * as an instrument id.
   */
  idCurrency = _LONG_NULL_ as InstrumentId;
  /** `TInstrumentTradeState`. */
  tradesState = 0;
  spread = 0;
  spreadMin = 0;
  minOrderDist = 0;
  /** `TTDFInstrumentFlags_type`. */
  attributes2 = 0;
  firstTrade = new CTTime();
  lastTrade = new CTTime();
  swapLong = _TVOLUME_NULL_;
  swapShort = _TVOLUME_NULL_;
  swapBaseVol = _TVOLUME_NULL_;
  /** `TWeekDay`. */
  swapTripleDay = 0;
  /** `TInstrumentCommissionType`. */
  commissType = 0;
  commissParam1 = _TVOLUME_NULL_;
  commissParam2 = _TVOLUME_NULL_;
  commissParam3 = _TVOLUME_NULL_;
  commissParam4 = _TVOLUME_NULL_;
  /**
   * Undefined as long as no next dividend is known.
   */
  divNext: TDividend | undefined;
  divLast: TDividend[] = [];
  contractSize = "";
  asset1UnitName = "";
  asset2UnitName = "";
  asset1FullName = "";
  asset2FullName = "";
  sessions: TSes[] = [];

  set(message: TranTTInstrInfo): void {
    this.idCurrency = message.idCurrency;
    this.tradesState = message.tradesState;
    this.spread = message.spread;
    this.spreadMin = message.spreadMin;
    this.minOrderDist = message.minOrderDist;
    this.attributes2 = message.attributes2;
    // Here a new `CTTime` replaces the old one, unlike in `TAccountInfo.set`: a reference taken to
    // `firstTrade` or `lastTrade` before the call keeps the old time.
    this.firstTrade = new CTTime(message.firstTrade);
    this.lastTrade = new CTTime(message.lastTrade);
    this.swapLong = message.swapLong;
    this.swapShort = message.swapShort;
    this.swapBaseVol = message.swapBaseVol;
    this.swapTripleDay = message.swapTripleDay;
    this.commissType = message.commissType;
    this.commissParam1 = message.commissParam1;
    this.commissParam2 = message.commissParam2;
    this.commissParam3 = message.commissParam3;
    this.commissParam4 = message.commissParam4;
    // The dividend object is shared with the message, not copied.
    this.divNext = message.divNext;
    // The list is a copy, so adding to or removing from the message's list later has no effect
    // here. The entries are still the same objects, and a change inside one shows on both sides.
    // The same holds for `sessions`.
    this.divLast = [...message.divLast];
    this.contractSize = message.contractSize;
    this.asset1UnitName = message.asset1UnitName;
    this.asset2UnitName = message.asset2UnitName;
    this.asset1FullName = message.asset1FullName;
    this.asset2FullName = message.asset2FullName;
    this.sessions = [...message.sessions];
  }
}
