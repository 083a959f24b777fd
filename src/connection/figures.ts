/*
 * Gives typed entry points for an engine's account figures, all bound to one function that throws
 * at the call itself, so even those typed as promises never return one.
 */
import type { TCurrency } from "#/protocol/model/currency";
import type { Connection } from "./Connection";

const notBuilt = (): never => {
  throw new Error("not built yet");
};

/** Equity, free margin and what follows from them, with this balance. */
export const applyBalance: (engine: Connection, balance: number) => void = notBuilt;
export const recalcMarginData: (engine: Connection) => void = notBuilt;
export const recalcCurrencyDataByPositions: (engine: Connection, currency: TCurrency) => Promise<void> =
  notBuilt;
export const recalcPositions: (engine: Connection, currency: TCurrency) => Promise<void> = notBuilt;
