/** What happened, or what a request asked for: the code of every event between engine, app root and screens. */
export enum ClOperType {
  eNone = 0,
  eTimer = 1,
  eStartConnect = 2,
  eDisconnected = 3,
  eConnecting = 4,
  eWaitingConnect = 5,
  eConnected = 6,
  eAuthoriting = 7,
  eAuthorized = 8,
  eAuthorizationFailed = 9,
  eAuthorizationFailedEx = 10,
  eTotalDisconnected = 11,
  ePing = 12,
  eNewTTVersion = 13,
  eChangePassword = 14,
  eChangePhonePassword = 15,
  eSystemMessage = 16,
  eQuote = 17,
  eBar = 18,
  eQuoteVal1 = 19,
  eOrders = 20,
  eOpenPositions = 21,
  eAccountInfo = 22,
  eAccountPaymentInfo = 23,
  eGraphHistory = 24,
  eGraphHistoryInit = 25,
  eCurrencies = 26,
  eQuoteSubscribe = 27,
  eQuoteUnSubscribe = 28,
  eMakeDeal = 29,
  eClosePosition = 30,
  eUnlockPositions = 31,
  eDeletePosition = 32,
  eChangeBalance = 33,
  eChangeMarginData = 34,
  eNewBrokerPrice = 35,
  eMakeOrder = 36,
  eSetOrder = 37,
  eChangeOrder = 38,
  eChangeTSOrder = 39,
  eDeleteOrder = 40,
  eExecuteOrder = 41,
  eOpenNewAccount = 42,
  eWithdrawals = 43,
  eBreakWithdrawals = 44,
  eCreateWithdrawal = 45,
  eCancelWithdrawal = 46,
  eAccountHistory = 47,
  eOrderHistory = 48,
  eBreakAccountHistory = 49,
  eBreakOrderHistory = 50,
  eUDPRecv = 51,
  eInstrumentInfo = 52,
  eSumOpenPositions = 53,
  eQuoteReset = 54,
  eSetCurrency = 55,
  eQuotesOrder = 56,
  eChartSchema = 57,
  eIsDisabled = 58,
  eIsMineRequest = 59,
  ePositionsMenu = 60,
  eOrdersMenu = 61,
  eForceUpdate = 62,
  eTradeState = 63,
}

/** Command codes of the command messages. */
export enum NS_TsTTCmds {
  cmdGetOrders = 2,
  cmdBreakLoading = 4,
  cmdWMRefreshOperState = 5,
  cmdGetAccountSettings = 6,
  cmdChangePwd = 7,
  cmdChangePhonePwd = 8,
  cmdTradeSessionOpen = 9,
  cmdTradeSessionClose = 10,
  cmdTradeTime = 11,
  cmdCloseOpenPosition = 14,
  cmdCancelMoneyBackReq = 15,
  cmdSysMsgBox = 16,
  cmdGetLastTTVersion = 17,
  cmdAcceptBrokerPrice = 20,
  cmdRejectBrokerPrice = 21,
  cmdGetAccountPaymentInfo = 22,
  cmdUnsubscrQuotes = 23,
  cmdCurTradeState = 24,
  cmdCurDeleted = 25,
  cmdNewsAccessibility = 26,
  cmdConfirmPayNews = 27,
  cmdCloseNewsStream = 28,
  cmdGetNewsBody = 29,
  cmdConnectErrorStop = 30,
  cmdGetSomeLastPrices = 31,
  cmdGetSomeLastPricesAndVols = 32,
  cmdGetSomeLastPricesMid = 33,
  cmdQmoRename = 34,
  cmdQmoDel = 35,
  cmdQmoPositionBreakdown = 36,
  cmdSubscrManyQuotes = 37,
  cmdUnsubscrManyQuotes = 38,
  cmdRequestStopped = 39,
  cmdGetAccountSettings3 = 40,
  cmdIpRename = 41,
  cmdIpDel = 42,
  cmdGetInstrInfo = 43,
  cmdCloseAllOPsOfInstrDirection = 44,
}

/** What a result packet reports. */
export enum NS_RecPacketType {
  rptNONE = 0,
  rptDealRes = 1,
  rptSwapRes = 2,
  rptBalOperRes = 3,
}

export enum TOrdType {
  otMarket = 1,
  otPending = 2,
  otOCO = 4,
  otActivation = 8,
  otPosition = 16,
  ot_mask_ALL_ = 255,
}

/** Main order or first leg; attached order or second leg. */
export enum TOrdSubtype {
  osbtFirst = 1,
  osbtSecond = 2,
  osbt_mask_ALL_ = 255,
}

export enum TOrdState {
  osWait = 1,
  osCompleted = 2,
  osCancelled = 4,
  osDeleted_byUser = 8,
  osDeleted_byTimeout = 16,
  osChanged = 32,
  osDeleted_byMargin = 64,
  osDeleted_byVol = 128,
  os_mask_ALL_ = 255,
}

export enum TOrdDuration {
  odDaily = 1,
  odGTC = 2,
  od_mask_ALL_ = 255,
}

export enum TInstrumentTradeState {
  itsNoTrades = 1,
  itsNoBars = 2,
  itsQuotesBlocked = 4,
  itsTradeSessionStarted = 8,
  itsCloseOnly = 16,
  itsWaitingMode = 32,
  its_NULL = 4294967295,
}

export enum TInstrumentFlags {
  ifFixedRollover = 1,
  ifMajor = 2,
  if_NULL = 4294967295,
}

/** The kind of an instrument stands in the top byte of its id. */
export enum TInstrumentIdType_type {
  INSTR_ID_GLOBAL_TYPE_USUAL = 0,
  INSTR_ID_GLOBAL_TYPE_USERLOCAL = 0x10000000,
  INSTR_ID_GLOBAL_TYPE_QMO = 0x40000000,
}

export enum TTDFInstrumentFlags_type {
  itdfUseExternalSpread = 1,
  itdfFloatingSpread = 2,
  itdf_NULL = 4294967295,
}

export enum TInstrumentCommissionType {
  icmtPercentPerDeal = 1,
  icmtPercents2 = 2,
  icmtMoney2 = 4,
  icmtPoints2 = 8,
  icmt_NULL = 4294967295,
}

export enum TInstrumentCategory {
  icFOREX = 1,
  icCFD = 2,
  ic_NULL = 4294967295,
}

export enum TWeekDay {
  wdMon = 0,
  wdTue = 1,
  wdWed = 2,
  wdThu = 3,
  wdFri = 4,
  wdSat = 5,
  wdSun = 6,
}

/** Chart periods in minutes. */
export enum TGraphInterval {
  FixedGraphInterval_M1 = 1,
  FixedGraphInterval_M5 = 5,
  FixedGraphInterval_M15 = 15,
  FixedGraphInterval_M30 = 30,
  FixedGraphInterval_H1 = 60,
  FixedGraphInterval_H4 = 240,
  FixedGraphInterval_D1 = 1440,
  FixedGraphInterval_W1 = 10080,
  /** The number of periods, itself none. */
  FixedGraphInterval_COUNT = 8,
}

/** In the order in which the protocol lists them. */
export const TIMEFRAMES: readonly TGraphInterval[] = [
  TGraphInterval.FixedGraphInterval_M1,
  TGraphInterval.FixedGraphInterval_M5,
  TGraphInterval.FixedGraphInterval_M15,
  TGraphInterval.FixedGraphInterval_M30,
  TGraphInterval.FixedGraphInterval_H1,
  TGraphInterval.FixedGraphInterval_H4,
  TGraphInterval.FixedGraphInterval_D1,
  TGraphInterval.FixedGraphInterval_W1,
];

/** Bits of an account-history record type. */
export enum TAccHistAttr {
  ahaDeal = 1,
  ahaBalOper = 2,
  ahaShortMargin = 4,
}

export enum TAutoAccountType {
  aatDemo = 0,
  aatReal = 1,
}

export enum TMoneyBackReqState {
  mbrsActive = 1,
  mbrsPerfomed = 2,
  mbrsCancelledByUser = 4,
  mbrsRejectedByManager = 8,
  mbrsProcessing = 16,
  mbrs_mask_ALL = 65535,
}

export enum TEmailType {
  etDefault = 0,
  etSimpleText = 1,
}

export enum TGender {
  genMale = 1,
  genFemale = 2,
  genNULL = 255,
}

export enum TMaritalStatus {
  msMarried = 1,
  msSingle = 2,
  msNULL = 255,
}

export enum TTitle {
  efntMr = 0,
  efntMrs = 1,
  efntMs = 2,
}

export enum TTradingExpir {
  TradingExpir_None = 1,
  TradingExpir_1 = 2,
  TradingExpir_3 = 3,
  TradingExpir_5 = 4,
  TradingExpir_10 = 5,
  TradingExpir_gt10 = 6,
  TradingExpir_NULL = 255,
}

/** How an instrument's quote changed; prices are coloured by it. */
export enum QM {
  EMPTY = 0,
  BID_UP = 1,
  BID_DN = 2,
  ASK_UP = 4,
  ASK_DN = 8,
  HIGH_UP = 16,
  HIGH_DN = 32,
  LOW_UP = 64,
  LOW_DN = 128,
  VOLUME = 256,
  TIME = 512,
}

/** Quote subscription of an instrument: chosen, asked for, running, being ended. */
export const eUnSubscribed = 0;
export const eMarked4Subscribe = 1;
export const ePreSubscribe = 2;
export const eSubscribed = 4;
export const ePreUnSubscribe = 8;

export const QB_ACCTYPE_ID_NONE = 0;

/** Seconds without received data after which the line is given up; half of it without a ping brings a ping. */
export const MaxPingPeriod = 20;
export const PRX_TEST_PACKET_REQ_RTT = 1;
/** The trade settings' deviation was left empty. */
export const DEVIATION_VALUE_NONE = -2;

/** Client platforms, as the login names them. */
export const piTT_PCWindows = 0;
export const piTT_PocketPC = 1;
export const piTT_Lumbra = 2;
export const piTT_Android = 4;
export const piTT_iOS = 8;

/** Languages by the ids that the server knows. */
export const LANG_ENGLISH = 1033;
export const LANG_RUSSIAN = 1049;
export const LANG_SPANISH = 3082;
export const LANG_JAPANESE = 1041;
export const LANG_VIETNAMESE = 1066;
export const LANG_TURKISH = 1055;
export const LANG_PORTUGUESE = 1046;
export const LANG_FRENCH = 1036;
export const LANG_FARSI = 1065;
export const LANG_ARABIC = 1025;
export const LANG_CHINESE_TRADITIONAL = 1028;
export const LANG_CHINESE_SIMPLIFIED = 2052;
export const LANG_GERMAN = 1031;
export const LANG_POLISH = 1045;
export const LANG_INDONESIAN = 1057;
export const LANG_CZECH = 1029;
export const LANG_HINDI = 1081;

/** Files that keep a login's dictionaries from one logon to the next. */
export const VALUTA_DICT = "ValutaDict.dat";
export const CURRENCY_DICT = "CurrenciesDict.dat";
export const ACCOUNH_HISTORY_TYPES = "AHTypesDict.dat";
export const ORDERS_HISTORY_TYPES = "OHTypesDict.dat";
export const CATINSTR_DICT = "CatInstrDict.dat";
export const CATINSTR_LINKS = "CatInstrLinks.dat";
export const TT_RESULTS = "res.txt";

/** Decimals of volumes and amounts, of prices, and of prices that need more. */
export const DIG_VOLUME = 2;
export const DIG_PRICE = 5;
export const DIG_LONGPRICE = 8;

/** How many bars a chart can be chosen to keep. */
export const CHART_DEPTHS = [50, 100, 200, 300, 500, 1000, 2000, 4000, 8000];

/** Pages of the portfolio tab. */
export enum portfolioPage {
  balance = 0,
  positions = 1,
  orders = 2,
}

const SESSION_BITS =
  TInstrumentTradeState.itsNoTrades |
  TInstrumentTradeState.itsTradeSessionStarted |
  TInstrumentTradeState.itsCloseOnly;

export const isTradeStarted = (tradeState: number): boolean =>
  isTradeEnabled(tradeState) || isCloseOnly(tradeState);

/** New deals and orders are allowed. */
export const isTradeEnabled = (tradeState: number): boolean =>
  (tradeState & SESSION_BITS) === TInstrumentTradeState.itsTradeSessionStarted;

/** Positions can be closed, but nothing opened. */
export const isCloseOnly = (tradeState: number): boolean =>
  (tradeState & SESSION_BITS) ===
  (TInstrumentTradeState.itsTradeSessionStarted | TInstrumentTradeState.itsCloseOnly);

export const isInstrumentFixed = (attributes: number): boolean =>
  (attributes & TInstrumentFlags.ifFixedRollover) !== 0;

export const isInstrumentType_Usual = (instrumentId: number): boolean => instrumentId >>> 24 === 0;
export const isInstrumentType_UserLocal = (instrumentId: number): boolean =>
  (instrumentId & TInstrumentIdType_type.INSTR_ID_GLOBAL_TYPE_USERLOCAL) !== 0;
export const isInstrumentType_QMO = (instrumentId: number): boolean =>
  (instrumentId & TInstrumentIdType_type.INSTR_ID_GLOBAL_TYPE_QMO) !== 0;

export const isPriceChanged = (marks: number): boolean =>
  (marks & (QM.BID_UP | QM.BID_DN | QM.ASK_UP | QM.ASK_DN)) !== 0;
