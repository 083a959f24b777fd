/*
 * Declares the order history filter and two history requests, both bound to a function that throws
 * instead of returning an OperId.
 */
import type { OperId } from "#/core/ids";
import type { CTTime } from "#/core/time";
import type { Connection } from "./Connection";

/** Times may be empty; a count left out is the null marker. */
export interface OrderHistoryFilter {
  setFrom: CTTime;
  setTo: CTTime;
  activatedFrom: CTTime;
  activatedTo: CTTime;
  closedFrom: CTTime;
  closedTo: CTTime;
  types: number;
  states: number;
  lastCount: number;
}

/**
 * The never result fits both signatures below without a cast.
 */
const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const requestAccountHistory: (
  engine: Connection,
  from: CTTime,
  to: CTTime,
  types: number,
  lastCount: number,
  description: string,
) => OperId = notBuilt;

export const requestOrderHistory: (
  engine: Connection,
  filter: OrderHistoryFilter,
  description: string,
) => OperId = notBuilt;
