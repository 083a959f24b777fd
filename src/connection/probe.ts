/*
 * Binds both address-check operations to a function that throws when called.
 */
import type { Connection } from "./Connection";

const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const CheckAddressesState: (engine: Connection) => Promise<void> = notBuilt;
export const stop: (engine: Connection) => void = notBuilt;
