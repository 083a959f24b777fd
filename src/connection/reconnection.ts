/*
 * Binds the timer, connecting and closing operations to one function that throws at the call, even
 * where a promise is declared.
 */
import type { Connection } from "./Connection";

const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const onTimer: (engine: Connection) => Promise<void> = notBuilt;
export const disconnect: (engine: Connection) => void = notBuilt;
export const cancelConnecting: (engine: Connection) => Promise<void> = notBuilt;
export const reconnectTerm: (engine: Connection) => void = notBuilt;
export const closeConnection: (engine: Connection) => void = notBuilt;
