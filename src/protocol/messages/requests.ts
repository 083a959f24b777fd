import { _TVOLUME_NULL_ } from "#/core/nulls";
import type { CTTime } from "#/core/time";
import {
  double,
  flag,
  group,
  initially,
  instrumentId,
  list,
  message,
  nested,
  operId,
  time32,
  u8,
  u16,
  u32,
  when,
} from "../fields";
import { trt } from "../types";

/** Subscribes to the quotes of an instrument. */
export class TranTTSubscrQuotes extends message(trt.trtTTSubscrQuotes, {
  operId,
  idCurrency: instrumentId,
  volume1: initially(double, () => _TVOLUME_NULL_),
}) {}

export enum TResultType {
  RESULT_AH4 = 0,
  RESULT_AH = 1,
}

/** Asks for deals and balance operations; a time that is not set does not limit them. */
export class TranTTAccHistReq2 extends message(trt.trtTTAccHistReq2, {
  operId,
  tmFrom: time32,
  tmTo: time32,
  /** The filter bits of the account-history types wanted. */
  typesMask: u32,
  lastCount: u32,
  reserved1: u16,
  reserved2: u16,
  /** `TResultType`. */
  resultType: u8,
}) {}

/** Which filters an order-history request carries. */
export enum TFldsMask {
  fldTtmSetFrom = 1,
  fldTtmSetTo = 2,
  fldTtmActFrom = 4,
  fldTtmActTo = 8,
  fldTtmCloseFrom = 16,
  fldTtmCloseTo = 32,
  fldLastCount = 64,
  fldStates = 128,
  fldTypes = 256,
}

/** Asks for the order history. A filter counts from the moment that it is set. */
export class TranTTOrdHistReq extends message(trt.trtTTOrdHistReq, {
  operId,
  fldsMask: u16,
  tmSetFrom: when("fldsMask", TFldsMask.fldTtmSetFrom, time32),
  tmSetTo: when("fldsMask", TFldsMask.fldTtmSetTo, time32),
  tmActFrom: when("fldsMask", TFldsMask.fldTtmActFrom, time32),
  tmActTo: when("fldsMask", TFldsMask.fldTtmActTo, time32),
  tmCloseFrom: when("fldsMask", TFldsMask.fldTtmCloseFrom, time32),
  tmCloseTo: when("fldsMask", TFldsMask.fldTtmCloseTo, time32),
  lastCount: when("fldsMask", TFldsMask.fldLastCount, u32),
  /** `TOrdState` bits. */
  statesMask: when("fldsMask", TFldsMask.fldStates, u8),
  /** `TOrdType` bits. */
  typesMask: when("fldsMask", TFldsMask.fldTypes, u8),
  reserved: u16,
}) {
  has(filter: TFldsMask): boolean {
    return (this.fldsMask & filter) !== 0;
  }

  Set_TtmSetFrom(time: CTTime): void {
    this.tmSetFrom = time;
    this.fldsMask |= TFldsMask.fldTtmSetFrom;
  }

  Set_TtmSetTo(time: CTTime): void {
    this.tmSetTo = time;
    this.fldsMask |= TFldsMask.fldTtmSetTo;
  }

  Set_TtmActFrom(time: CTTime): void {
    this.tmActFrom = time;
    this.fldsMask |= TFldsMask.fldTtmActFrom;
  }

  Set_TtmActTo(time: CTTime): void {
    this.tmActTo = time;
    this.fldsMask |= TFldsMask.fldTtmActTo;
  }

  Set_TtmCloseFrom(time: CTTime): void {
    this.tmCloseFrom = time;
    this.fldsMask |= TFldsMask.fldTtmCloseFrom;
  }

  Set_TtmCloseTo(time: CTTime): void {
    this.tmCloseTo = time;
    this.fldsMask |= TFldsMask.fldTtmCloseTo;
  }

  Set_LastCount(count: number): void {
    this.lastCount = count;
    this.fldsMask |= TFldsMask.fldLastCount;
  }

  Set_StatesMask(states: number): void {
    this.statesMask = states;
    this.fldsMask |= TFldsMask.fldStates;
  }

  Set_TypesMask(types: number): void {
    this.typesMask = types;
    this.fldsMask |= TFldsMask.fldTypes;
  }
}

export const ANY_COUNT = 1_000_000_000;

export class TTimeInterval extends group({ tmFrom: time32, tmTo: time32 }) {}

/** Asks for bars of an instrument. */
export class TranGraphHistReq extends message(trt.trtGraphHistReq2, {
  operId,
  curID: instrumentId,
  /** `TGraphInterval`. */
  interval: u32,
  maxCount32: initially(u32, () => ANY_COUNT),
  /** The oldest bar first. */
  timeOrderASC: initially(flag, () => true),
  tmFrom: time32,
  tmTo: time32,
  excludes: list(u16, nested(TTimeInterval)),
  reserved: u16,
}) {}
