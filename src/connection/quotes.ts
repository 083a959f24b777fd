/*
 * Gives the quote and chart operations their signatures, each bound to one shared function that
 * throws when called.
 */
import type { TGraphInterval } from "#/core/enums";
import type { InstrumentId, OperId } from "#/core/ids";
import type { TCurrency } from "#/protocol/model/currency";
import type { Connection } from "./Connection";

/**
 * Returning never lets it fit exports of differing result types. It throws at the call itself, so
 * there is no promise to catch on.
 */
const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const subscribeQuote: (engine: Connection, currency: InstrumentId, startUp: boolean) => OperId =
  notBuilt;
export const unsubscribeQuote: (engine: Connection, currency: InstrumentId) => OperId = notBuilt;
export const loadChart: (engine: Connection, currency: InstrumentId, interval: TGraphInterval) => OperId =
  notBuilt;

/** Does nothing until the initial load is complete. */
export const subscribeUsedInstruments: (engine: Connection) => void = notBuilt;

/** Takes the instrument's quote into its forming bars. */
export const onQuote: (engine: Connection, currency: TCurrency) => Promise<void> = notBuilt;
