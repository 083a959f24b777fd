/*
 * Pairs messages, built from field values, with the exact bytes that stand for them, and hands
 * each pair to `expectBytes`. Values and hex shared by related records are kept in constants: a
 * row spreads the values into the constructor and puts the matching hex in front of its own bytes.
 * A value and its hex therefore have to be changed together, and a change to a shared pair reaches
 * every row that uses it.
 */
import { test } from "vitest";
import { type InstrumentId, Int64, type OperId } from "#/core/ids";
import type { Transaction } from "../frame";
import { TranTTNewClosePosPrice, TranTTNewDealPrice } from "./account";
import { TrRec_GraphBar, TrRec_SumOPData, TrRec_TTAccHist4 } from "./records";
import {
  TrRec_ClosePosition5,
  TrRec_OpenPosition_SL5,
  TrRec_OpenPosition_TP5,
  TrRec_OpenPosition5,
  TrRec_PositionSwap,
  TrRec_TTBalOper,
  TrRec_TTBalOper2,
  TrRec_TTBalOper3,
  TrRec_TTDealRes2,
} from "./results";
import { TranCliOperErr, TranCmd64_2, TranTTCurParam, TranTTNewAccount } from "./session";
import { at, deal, expectBytes, FIVE, FOUR, LOT, order, THREE, TWO } from "./testing";

// What a server tells of an account. Every field has a value of its own, so that no two can change places unseen.

const operId = 9 as OperId;
/**
 * The cast matters only to the type checker; at run time this is the number 6, written as
 * `06000000`.
 */
const instrument = 6 as InstrumentId;
/**
 * The low half comes first, both in the arguments and in the bytes: `0c000000 00000000`.
 */
const tag = new Int64(12, 0);

/**
 * Spread into the three opening rows and the closing one. The closing record has no `lock` or
 * `idDealQMO`, so its hex leaves them out.
 */
const opened = {
  dealId: deal(5, 1),
  curId: instrument,
  ttmDeal: at(7),
  vol1: 2,
  vol2: 3,
  ahType: 4,
  lock: true,
  idBroker: 8,
  idOrder: order(10),
  idDealQMO: deal(11),
  userTag: tag,
  reference: "R",
  login: "L",
};
/**
 * The 62 bytes from `dealId` to `userTag`. `reference` and `login` are not among them, since the
 * stop loss or take profit fields come before the texts.
 */
const openedHead = `0500000001000000 06000000 07000000 ${TWO} ${THREE} 04 01 08000000
  0a00000000000000 0b00000000000000 0c00000000000000`;

/**
 * `reference` is left to the rows, because in the third form the tag stands between these fields
 * and the texts.
 */
const balance = {
  balOperId: new Int64(5, 1),
  ttmBalOper: at(7),
  ahType: 4,
  valId: 2,
  volume: 3,
  idBroker: 8,
};
/**
 * 29 bytes, the start of all three balance operations; `deal`-style ids and `balOperId` alike put
 * 5 before 1.
 */
const balanceHead = `0500000001000000 07000000 04 02000000 ${THREE} 08000000`;

/**
 * Has no shared hex: `timeout` (30, or `1e000000`) comes last in both offers, and the offer for a
 * deal has its own fields before it.
 */
const offer = { operId, reqId: new Int64(5, 1), priceBid: 0.5, priceAsk: 1.5, timeout: 30 };

// Fields that a row leaves out still take up space: `reserved` appears as four zero bytes, and the
// unset text of the trade state as a zero length, `0000`. Error code 300 fills both bytes of its
// field, `2c01`, so it also shows the byte order. In the bar, the mid prices are negative to tell
// them from the bid prices of the same size: 1 is `0000803f` and -1 is `000080bf`.
test.each<[string, Transaction, string]>([
  ["opened position", new TrRec_OpenPosition5(opened), `${openedHead} 0200 5200 0200 4c00`],
  [
    "opened position with a stop loss",
    new TrRec_OpenPosition_SL5({
      ...opened,
      slOrderPrice: 0.5,
      slOrderID: order(13),
      trlStopDist: 50,
      isTrlStopActive: true,
    }),
    `${openedHead} 0000003f 0d00000000000000 32000000 01 0200 5200 0200 4c00`,
  ],
  [
    "opened position with a take profit",
    new TrRec_OpenPosition_TP5({ ...opened, tpOrderPrice: 1.5, tpOrderID: order(14) }),
    `${openedHead} 0000c03f 0e00000000000000 0200 5200 0200 4c00`,
  ],
  [
    "closed position",
    new TrRec_ClosePosition5({ ...opened, closedPosDealId: deal(3) }),
    `0300000000000000 0500000001000000 06000000 07000000 ${TWO} ${THREE} 04 08000000
     0a00000000000000 0c00000000000000 0200 5200 0200 4c00`,
  ],
  [
    "account after a deal",
    new TrRec_TTDealRes2({
      curId: instrument,
      PL_VB_sum_cur: 2,
      OPMarg_VB_acc: 3,
      Balance: 100_000,
      userTag: tag,
    }),
    `06000000 00000000 ${TWO} ${THREE} ${LOT} 0c00000000000000`,
  ],
  ["balance operation", new TrRec_TTBalOper({ ...balance, reference: "R" }), `${balanceHead} 0200 5200`],
  [
    "balance operation with details",
    new TrRec_TTBalOper2({ ...balance, reference: "R", descr: "D" }),
    `${balanceHead} 0200 5200 0200 4400`,
  ],
  [
    "balance operation with details and a tag",
    new TrRec_TTBalOper3({ ...balance, userTag: tag, reference: "R", descr: "D" }),
    `${balanceHead} 0c00000000000000 0200 5200 0200 4400`,
  ],
  [
    "swap",
    new TrRec_PositionSwap({ dealId: deal(5, 1), lastSwap: 2, curId: instrument }),
    `0500000001000000 ${TWO} 06000000`,
  ],
  [
    "row of the account history",
    new TrRec_TTAccHist4({
      iddeal: deal(5, 1),
      dttm: at(7),
      idlogin: 1,
      type: 4,
      idcurrency: instrument,
      idvaluta: 2,
      volume1: 2,
      volume2: 3,
      pricenum: 3,
      idbroker: 8,
      lock: true,
      idorder: order(10),
      iddealQMO: deal(11),
      usertag: tag,
      reference: "R",
      login: "L",
      descr: "D",
      qmoName: "Q",
    }),
    `0500000001000000 07000000 01000000 04 06000000 02000000 ${TWO} ${THREE} 0300 08000000 01
     0a00000000000000 0b00000000000000 0c00000000000000 0200 5200 0200 4c00 0200 4400 0200 5100`,
  ],
  [
    "bar",
    new TrRec_GraphBar({
      Tm: at(7),
      OpenBid: 1,
      HighBid: 2,
      LowBid: 0.5,
      CloseBid: 1.5,
      OpenMid: -1,
      HighMid: -2,
      LowMid: -0.5,
      CloseMid: -1.5,
      Volume: 5,
    }),
    `07000000 0000803f 00000040 0000003f 0000c03f 000080bf 000000c0 000000bf 0000c0bf 00000000 ${FIVE}`,
  ],
  ["profit", new TrRec_SumOPData({ currency: instrument, PL_VB: 2 }), `06000000 00000000 ${TWO}`],
  [
    "other price for a deal",
    new TranTTNewDealPrice({ ...offer, curId: instrument, vol1ABS: 2, priceABS: 1, buy: true }),
    `09000000 0500000001000000 0000003f 0000c03f 06000000 ${TWO} 0000803f 01 00 1e000000`,
  ],
  [
    "other price for a close",
    new TranTTNewClosePosPrice(offer),
    "09000000 0500000001000000 0000003f 0000c03f 1e000000",
  ],
  [
    "changed terms of an instrument",
    new TranTTCurParam({ curID: instrument, spread: 2, minOrderDist: 3, swapBuy: 4, swapSell: 5 }),
    `06000000 02000000 03000000 ${FOUR} ${FIVE}`,
  ],
  ["error", new TranCliOperErr({ operId, errCode: 300, text: "T" }), "09000000 2c01 0200 5400"],
  [
    "trade state",
    new TranCmd64_2({ cmd: 24, param1: new Int64(6, 0), param2: new Int64(8, 0), operId }),
    "1800 0600000000000000 0800000000000000 09000000 0000",
  ],
  [
    "new account",
    new TranTTNewAccount({ AccountID: 42, strLogin: "L", strPass: "P", strPhonePass: "Q" }),
    "2a000000 0200 4c00 0200 5000 0200 5100",
  ],
])("%s", (_name, message, hex) => expectBytes(message, hex));
