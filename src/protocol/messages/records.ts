import type { InstrumentId } from "#/core/ids";
import { TVersion } from "#/core/version";
import type { ByteBuffer } from "../codec";
import {
  dealId,
  double,
  flag,
  float,
  group,
  id64,
  initially,
  instrumentId,
  message,
  nested,
  operId,
  orderId,
  repeated,
  str,
  time32,
  u8,
  u16,
  u32,
  ver32,
} from "../fields";
import { NS_TTRecs_RecType, trt } from "../types";

/** An account currency. */
export class TrRec_ValDict2 extends message(NS_TTRecs_RecType.rtValDict2, {
  Id: u32,
  Name: str,
  ShortName: str,
  Descr: str,
  DescrURL: str,
}) {}

const instrumentHead = {
  IdCurrency: instrumentId,
  IdValuta1: u32,
  IdValuta2: u32,
  DecDigCount_: u32,
  BigDigCount: u8,
  SmallDigCount: u8,
};

const instrumentTail = {
  MinDealVolume: double,
  MaxDealVolume: double,
  /** `TInstrumentFlags`. */
  Attributes: u32,
  LotSizeTypical: double,
  Name: str,
  FullName: str,
  Descr: str,
  DescrURL: str,
};

export class TrRec_CurDict2 extends message(NS_TTRecs_RecType.rtCurDict2, {
  ...instrumentHead,
  Leverage: u32,
  ...instrumentTail,
}) {}

/** An instrument; its leverage may have a fraction. */
export class TrRec_CurDict3 extends message(NS_TTRecs_RecType.rtCurDict3, {
  ...instrumentHead,
  Leverage_f: float,
  ...instrumentTail,
}) {}

/** A node of the tree of instrument categories. */
export class TrRec_CatInstrDict extends message(NS_TTRecs_RecType.rtCatInstrDict, {
  Id: u32,
  ParentId: u32,
  Name: str,
  Descr: str,
  DescrURL: str,
}) {}

export class TrRec_CatInstrLink extends message(NS_TTRecs_RecType.rtCatInstrLink, {
  ObjId: instrumentId,
  CategoryId: u32,
}) {}

/** An open position. Its volumes are signed: the first is above 0 for a buy. */
export class TrRec_CurrentOP2 extends message(NS_TTRecs_RecType.rtCurrentOP2, {
  currency: instrumentId,
  reserved1: u32,
  vol1: double,
  vol2: double,
  idOrder_StopLoss: orderId,
  idOrder_TakeProfit: orderId,
  lastSwap: double,
  ttmOpenTime: time32,
  reserved2: u32,
  idDeal: dealId,
  idDealQMO: dealId,
  userTag: id64,
}) {}

/** A working order, or a row of the order history. */
export class TrRec_OrdHist4 extends message(NS_TTRecs_RecType.rtOrdHist4, {
  Id: orderId,
  CurId: instrumentId,
  PriceABS: float,
  Vol1ABS: double,
  Buy: flag,
  /** A stop order; otherwise a limit order. */
  Stop: flag,
  Active: flag,
  Type: u8,
  SubType: u8,
  State: u8,
  Duration: u8,
  timeSet: time32,
  Lock: flag,
  LinkedOrderId1: orderId,
  LinkedOrderId2: orderId,
  timeAct: time32,
  timeClose: time32,
  IdDeal: dealId,
  BoundDealId: dealId,
  TrlStopDist: u32,
  IsTrlStopActive: flag,
  IdBroker: u32,
  userTag: id64,
  Login: str,
  QMOName: str,
}) {}

/** Profit of an instrument's open positions, in the balance currency. */
export class TrRec_SumOPData extends message(NS_TTRecs_RecType.rtSumOPData, {
  currency: instrumentId,
  reserved: u32,
  PL_VB: double,
}) {}

/** A bar of the chart history. */
export class TrRec_GraphBar extends message(NS_TTRecs_RecType.rtGraphBar, {
  Tm: time32,
  OpenBid: float,
  HighBid: float,
  LowBid: float,
  CloseBid: float,
  OpenMid: float,
  HighMid: float,
  LowMid: float,
  CloseMid: float,
  reserved: u32,
  Volume: double,
}) {}

/** A row of the account history: a deal, or a balance operation with its amount in `volume1`. */
export class TrRec_TTAccHist4 extends message(NS_TTRecs_RecType.rtAccHist4, {
  iddeal: dealId,
  dttm: time32,
  idlogin: u32,
  /** An id of the account-history types. */
  type: u8,
  idcurrency: instrumentId,
  idvaluta: u32,
  volume1: double,
  volume2: double,
  pricenum: u16,
  idbroker: u32,
  lock: flag,
  idorder: orderId,
  iddealQMO: dealId,
  usertag: id64,
  reference: str,
  login: str,
  descr: str,
  qmoName: str,
}) {}

/** A withdrawal request. */
export class TrRec_TTMoneyBackReq extends message(NS_TTRecs_RecType.rtTTMoneyBackReq2, {
  id: id64,
  /** `TMoneyBackReqState`. */
  state: u16,
  ttmCreate: time32,
  ttmClose: time32,
  amount: double,
  idBalVal: u32,
  destType: u16,
  manComment: str,
  cliComment: str,
}) {}

/** The forming bar of one timeframe. */
export class TGraphBarInit extends group({
  Tm: time32,
  OpenBid: float,
  HighBid: float,
  LowBid: float,
  CloseBid: float,
  OpenAsk: float,
  HighAsk: float,
  LowAsk: float,
  CloseAsk: float,
  Volume: double,
  Version: initially(ver32, () => new TVersion()),
}) {}

/** The answer to a subscription: the instrument as it stands, with its forming bars from M1 to W1. */
export class TranTTSubscrInit extends message(trt.trtTTSubscrInit, {
  OperId: operId,
  CurID: instrumentId,
  Bid: float,
  Ask: float,
  tmQuote: time32,
  /** `TInstrumentTradeState`. */
  TradesState: u32,
  Spread: u32,
  MinOrderDist: u32,
  TodayOpen_Bid: float,
  TodayHigh_Bid: float,
  TodayLow_Bid: float,
  YesterdayClose_Bid: float,
  SwapBuy: double,
  SwapSell: double,
  llGraphBars: repeated(8, nested(TGraphBarInit)),
}) {}

/** A new price. */
export class TranTTQuote extends message(trt.trtTTQuote3, {
  CurID: instrumentId,
  Bid: float,
  Ask: float,
  tmQuote: time32,
}) {
  /** Written out: quotes are nearly all that a server sends. */
  override parseRecv(body: ByteBuffer): boolean {
    this.CurID = (body.getInt() >>> 0) as InstrumentId;
    this.Bid = body.getFloat();
    this.Ask = body.getFloat();
    this.tmQuote.put(body.getInt());
    return true;
  }
}
