/*
 * Maps the type number of a received message to the code that acts on it. Each row pairs a message
 * class with its handler, and the wrapper around them builds the message, parses the frame's body
 * into it and calls the handler only if that succeeds. The shared type parameter makes the
 * compiler refuse a row whose class does not fit its handler. The table itself holds no state of a
 * connection: the engine comes in with each call. As in any Map, a second row for the same type
 * would replace the first.
 */
import { onTr_BalanceChanged, onTr_RecsPacketEx } from "#/connection/trading/dealResults";
import { onTr_OrderRes } from "#/connection/trading/orderResults";
import { onTr_CliOperErr, onTr_NewClosePosPrice, onTr_NewDealPrice } from "#/connection/trading/replies";
import type { ByteBuffer } from "#/protocol/codec";
import type { Transaction } from "#/protocol/frame";
import {
  TranTTAccSettings,
  TranTTBalanceChanged,
  TranTTNewClosePosPrice,
  TranTTNewDealPrice,
} from "#/protocol/messages/account";
import { TranTTAnswer } from "#/protocol/messages/answer";
import { TranTTInstrInfo } from "#/protocol/messages/instrument";
import { TranOrderRes } from "#/protocol/messages/orderResult";
import { TranRecsPacket, TranRecsPacketEx } from "#/protocol/messages/packets";
import { TranTTQuote, TranTTSubscrInit } from "#/protocol/messages/records";
import {
  TranAddrList,
  TranCliOperErr,
  TranCmd32,
  TranCmd32Ex,
  TranCmd64_2,
  TranConnectErr,
  TranNewTTVersion,
  TranOperConfirm,
  TranPingEx,
  TranTTCurParam,
  TranTTCurPLvb,
  TranTTMargOPvb,
  TranTTNewAccount,
} from "#/protocol/messages/session";
import { trt } from "#/protocol/types";
import {
  onTr_AccountSettings,
  onTr_Command32,
  onTr_Command32Ex,
  onTr_InstrInfo,
  onTr_NewTTVersion,
  onTr_PingEx,
} from "../account/notices";
import { onTr_Command64_2, onTr_CurParam, onTr_SubscrInit, onTr_TTQuote } from "../account/quotes";
import { onTr_CurPLvb, onTr_MargOPvb } from "../account/recalculation";
import { onTr_OperConfirm, onTr_RecsPacket } from "../account/records";
import type { Engine } from "../Engine";
import { onTr_ConnectError, onTr_TTAnswer } from "../logon/logon";
import { onTr_TTNewAccount } from "../logon/newAccount";
import { onTr_AddrList } from "./addresses";

/**
 * The result matters although its type is unknown: it may be a promise, and a caller that drops it
 * can neither wait for the handler nor hear of its failure.
 */
type Handler = (engine: Engine, body: ByteBuffer) => unknown;

/** A handler that is given the message itself. One that cannot be read ends the connection. */
function reads<Message extends Transaction>(
  Type: new () => Message,
  handle: (engine: Engine, message: Message) => unknown,
): Handler {
  // Only the class and the handler are bound when the table is built; this inner function runs
  // once for each message.
  return (engine, body) => {
    // A new object for each body, so that a handler which still waits, or keeps the message, does
    // not see it overwritten by the next one.
    const message = new Type();
    // The handler's result is passed on as it is. For an address list that is a promise which
    // settles once the lists are saved. When parsing fails, the handler is not called at all.
    return message.parseRecv(body) ? handle(engine, message) : engine.disconnect();
  };
}

/** Who takes which message. What has no row here is dropped. */
export const handlers: ReadonlyMap<number, Handler> = new Map<number, Handler>([
  [trt.trtTTAnswer5, reads(TranTTAnswer, onTr_TTAnswer)],
  [trt.trtTTNewAccount, reads(TranTTNewAccount, onTr_TTNewAccount)],
  [trt.trtConnectErr, reads(TranConnectErr, onTr_ConnectError)],
  [trt.trtAddrList, reads(TranAddrList, onTr_AddrList)],
  [trt.trtPingEx, reads(TranPingEx, onTr_PingEx)],
  [trt.trtNewTTVersion, reads(TranNewTTVersion, onTr_NewTTVersion)],
  [trt.trtCommand32, reads(TranCmd32, onTr_Command32)],
  [trt.trtCommand32Ex, reads(TranCmd32Ex, onTr_Command32Ex)],
  [trt.trtTTAccSettings2, reads(TranTTAccSettings, onTr_AccountSettings)],
  [trt.trtTTInstrInfo, reads(TranTTInstrInfo, onTr_InstrInfo)],
  [trt.trtTTQuote3, reads(TranTTQuote, onTr_TTQuote)],
  [trt.trtTTSubscrInit, reads(TranTTSubscrInit, onTr_SubscrInit)],
  [trt.trtCommand64_2, reads(TranCmd64_2, onTr_Command64_2)],
  [trt.trtTTCurParam, reads(TranTTCurParam, onTr_CurParam)],
  [trt.trtTTCurPLvb, reads(TranTTCurPLvb, onTr_CurPLvb)],
  [trt.trtTTMargOPvb, reads(TranTTMargOPvb, onTr_MargOPvb)],
  [trt.trtRecsPacket, reads(TranRecsPacket, onTr_RecsPacket)],
  [trt.trtOperConfirm, reads(TranOperConfirm, onTr_OperConfirm)],
  [trt.trtRecsPacketEx, reads(TranRecsPacketEx, onTr_RecsPacketEx)],
  [trt.trtCliOperErr, reads(TranCliOperErr, onTr_CliOperErr)],
  [trt.trtTTNewDealPrice, reads(TranTTNewDealPrice, onTr_NewDealPrice)],
  [trt.trtTTNewClosePosPrice, reads(TranTTNewClosePosPrice, onTr_NewClosePosPrice)],
  [trt.trtTTBalanceChanged, reads(TranTTBalanceChanged, onTr_BalanceChanged)],
  [trt.trtOrderRes4, reads(TranOrderRes, onTr_OrderRes)],
]);
