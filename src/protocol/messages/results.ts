import {
  dealId,
  double,
  flag,
  float,
  id64,
  instrumentId,
  message,
  orderId,
  str,
  time32,
  u8,
  u32,
} from "../fields";
import { NS_TTRecs_RecType } from "../types";

/** The account after a deal; a figure that is missing has not changed. */
export class TrRec_TTDealRes2 extends message(NS_TTRecs_RecType.rtTTDealRes2, {
  curId: instrumentId,
  reserved: u32,
  PL_VB_sum_cur: double,
  OPMarg_VB_acc: double,
  Balance: double,
  userTag: id64,
}) {}

const opened = {
  dealId,
  curId: instrumentId,
  ttmDeal: time32,
  /** Signed: above 0 for a buy. */
  vol1: double,
  vol2: double,
  /** An id of the account-history types. */
  ahType: u8,
  lock: flag,
  idBroker: u32,
  /** The order whose execution opened the position. */
  idOrder: orderId,
  idDealQMO: dealId,
  userTag: id64,
};
const stopLoss = { slOrderPrice: float, slOrderID: orderId };
const takeProfit = { tpOrderPrice: float, tpOrderID: orderId };
const trailing = { trlStopDist: u32, isTrlStopActive: flag };
const texts = { reference: str, login: str };

export class TrRec_OpenPosition5 extends message(NS_TTRecs_RecType.rtOpenPosition5, {
  ...opened,
  ...texts,
}) {}

export class TrRec_OpenPosition_SL5 extends message(NS_TTRecs_RecType.rtOpenPosition_SL5, {
  ...opened,
  ...stopLoss,
  ...trailing,
  ...texts,
}) {}

export class TrRec_OpenPosition_TP5 extends message(NS_TTRecs_RecType.rtOpenPosition_TP5, {
  ...opened,
  ...takeProfit,
  ...texts,
}) {}

export class TrRec_OpenPosition_SL_TP5 extends message(NS_TTRecs_RecType.rtOpenPosition_SL_TP5, {
  ...opened,
  ...stopLoss,
  ...takeProfit,
  ...trailing,
  ...texts,
}) {}

export class TrRec_ClosePosition5 extends message(NS_TTRecs_RecType.rtClosePosition5, {
  closedPosDealId: dealId,
  dealId,
  curId: instrumentId,
  ttmDeal: time32,
  vol1: double,
  vol2: double,
  /** An id of the account-history types. */
  ahType: u8,
  idBroker: u32,
  /** The order whose execution closed the position. */
  idOrder: orderId,
  userTag: id64,
  ...texts,
}) {}

const balanceOperation = {
  balOperId: id64,
  ttmBalOper: time32,
  /** An id of the account-history types. */
  ahType: u8,
  valId: u32,
  /** Signed: above 0 for a credit. */
  volume: double,
  idBroker: u32,
};

export class TrRec_TTBalOper extends message(NS_TTRecs_RecType.rtTTBalOper, {
  ...balanceOperation,
  reference: str,
}) {}

export class TrRec_TTBalOper2 extends message(NS_TTRecs_RecType.rtTTBalOper2, {
  ...balanceOperation,
  reference: str,
  descr: str,
}) {}

export class TrRec_TTBalOper3 extends message(NS_TTRecs_RecType.rtTTBalOper3, {
  ...balanceOperation,
  userTag: id64,
  reference: str,
  descr: str,
}) {}

/** The balance after the operations before it. */
export class TrRec_TTBalOperRes extends message(NS_TTRecs_RecType.rtTTBalOperRes, { balance: double }) {}

/** A swap charged to a position. */
export class TrRec_PositionSwap extends message(NS_TTRecs_RecType.rtPositionSwap, {
  dealId,
  lastSwap: double,
  curId: instrumentId,
}) {}
