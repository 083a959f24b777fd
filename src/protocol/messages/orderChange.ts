/*
 * Builds the request that changes an order through three slots for legs and three for deletions.
 * The `SetOrd_` methods choose a slot and a kind and pass through `set`, which builds the leg; the
 * `DelOrd_` methods put an id into the deletion slot. Pending, OCO and activation legs share the
 * slots, so calls for different order types overwrite one another. Slots left alone are still
 * sent, with their null defaults.
 */
import { TOrdDuration } from "#/core/enums";
import type { OrderId } from "#/core/ids";
import { _LONG_NULL_, _TRATE_NULL_, _TVOLUME_NULL_ } from "#/core/nulls";
import {
  double,
  flag,
  float,
  group,
  initially,
  instrumentId,
  message,
  nested,
  operId,
  orderId,
  repeated,
  u8,
  u32,
} from "../fields";
import { trt } from "../types";

/** What a leg is to its order. */
export enum TOrdersChangeSot {
  /**
   * The position is the number on the wire, from 0 up to 8 for `sot_NONE_`; a member inserted in
   * between would shift those after it.
   */
  sotPending_1st,
  sotPending_2nd_SL,
  sotPending_2nd_TP,
  sotOCO_1,
  sotOCO_2,
  sotActivation_1st_Price,
  sotActivation_2nd_1,
  sotActivation_2nd_2,
  sot_NONE_,
}

/** The slot of each leg; the same one names it for deletion. */
export const TOrdersChangeIdx = {
  idxPending_1st: 0,
  idxPending_2nd_SL: 1,
  idxPending_2nd_TP: 2,
  idxOCO_1: 0,
  idxOCO_2: 1,
  idxActivation_1st_Price: 0,
  idxActivation_2nd_1: 1,
  idxActivation_2nd_2: 2,
} as const;

/**
 * The defaults describe an empty slot: kind 8 and null price, volume, id and distance.
 */
class Leg extends group({
  /** `TOrdersChangeSot`. */
  sot: initially(u32, () => TOrdersChangeSot.sot_NONE_),
  priceABS: initially(float, () => _TRATE_NULL_),
  vol1ABS: initially(double, () => _TVOLUME_NULL_),
  buy: flag,
  limit: flag,
  lock: flag,
  /** The null id for a leg that is new. */
  idOrder: orderId,
  trlStopDist: initially(u32, () => _LONG_NULL_),
}) {}

/**
 * Makes the compiler demand exactly the values that a kind of leg needs.
 */
type Terms<Names extends keyof Leg> = Pick<Leg, Names>;
type Order = Terms<"priceABS" | "vol1ABS" | "buy" | "limit" | "lock" | "idOrder">;

/** Changes an order: each leg in its slot as it shall be, each leg that shall go in the deletion slot. */
export class TranOrdersChange extends message(trt.trtOrdersChange2, {
  operId,
  curId: instrumentId,
  /** `TOrdType`. */
  type: u8,
  duration: initially(u8, () => TOrdDuration.odGTC),
  oco: flag,
  orders: repeated(3, nested(Leg)),
  delOrders: repeated(3, orderId),
}) {
  private set(slot: number, sot: TOrdersChangeSot, leg: Partial<Leg>): void {
    // Replaces the whole slot, so nothing of an earlier leg survives. A leg given without a volume
    // gets 0, not the null of an empty slot. `sot` comes last so that the leg cannot override it.
    this.orders[slot] = new Leg({ vol1ABS: 0, ...leg, sot });
  }

  SetOrd_Pending_1st(leg: Order): void {
    this.set(TOrdersChangeIdx.idxPending_1st, TOrdersChangeSot.sotPending_1st, leg);
  }

  SetOrd_Pending_2nd_SL(leg: Terms<"priceABS" | "idOrder" | "trlStopDist">): void {
    this.set(TOrdersChangeIdx.idxPending_2nd_SL, TOrdersChangeSot.sotPending_2nd_SL, leg);
  }

  SetOrd_Pending_2nd_TP(leg: Terms<"priceABS" | "idOrder">): void {
    // The take profit is marked as a limit order; the stop loss above leaves the flag at its
    // default.
    this.set(TOrdersChangeIdx.idxPending_2nd_TP, TOrdersChangeSot.sotPending_2nd_TP, { ...leg, limit: true });
  }

  SetOrd_OCO_1(leg: Order): void {
    this.set(TOrdersChangeIdx.idxOCO_1, TOrdersChangeSot.sotOCO_1, leg);
  }

  SetOrd_OCO_2(leg: Order): void {
    this.set(TOrdersChangeIdx.idxOCO_2, TOrdersChangeSot.sotOCO_2, leg);
  }

  SetOrd_Activation_1st_Price(leg: Terms<"priceABS" | "buy" | "limit" | "idOrder">): void {
    // Neither volume nor lock is given, so the volume goes out as 0.
    this.set(TOrdersChangeIdx.idxActivation_1st_Price, TOrdersChangeSot.sotActivation_1st_Price, leg);
  }

  SetOrd_Activation_2nd_1(leg: Order): void {
    this.set(TOrdersChangeIdx.idxActivation_2nd_1, TOrdersChangeSot.sotActivation_2nd_1, leg);
  }

  SetOrd_Activation_2nd_2(leg: Order): void {
    this.set(TOrdersChangeIdx.idxActivation_2nd_2, TOrdersChangeSot.sotActivation_2nd_2, leg);
  }

  DelOrd_Pending_2nd_SL(id: OrderId): void {
    // Only the deletion slot changes; a leg already set in the same slot of `orders` stays.
    this.delOrders[TOrdersChangeIdx.idxPending_2nd_SL] = id;
  }

  DelOrd_Pending_2nd_TP(id: OrderId): void {
    this.delOrders[TOrdersChangeIdx.idxPending_2nd_TP] = id;
  }

  DelOrd_Activation_2nd_2(id: OrderId): void {
    this.delOrders[TOrdersChangeIdx.idxActivation_2nd_2] = id;
  }
}

export namespace TranOrdersChange {
  export type TOrder = Leg;
}
