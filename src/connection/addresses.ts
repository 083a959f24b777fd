import type { Connection } from "./Connection";

export const RTT_UNKNOWN = 9999;
export const RTT_SLOW = 19999;

/** One address of the trading server. */
export class ConnAddr {
  /** Milliseconds there and back. */
  rtt: number;

  constructor(
    public host = "",
    public port = 0,
    public active = true,
    /** Came from the broker, not from the user. */
    public system = false,
    /** Stalled or did not answer. */
    public slow = false,
  ) {
    this.rtt = slow ? RTT_UNKNOWN + RTT_SLOW : RTT_UNKNOWN;
  }
}

const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const getCurrentAddress: (engine: Connection, real: boolean) => ConnAddr = notBuilt;
export const getInitialServer: (engine: Connection, real: boolean) => string = notBuilt;
export const isAddressExists: (engine: Connection, address: ConnAddr, real: boolean) => boolean = notBuilt;
export const saveNetSettings: (
  engine: Connection,
  demo: readonly ConnAddr[],
  real: readonly ConnAddr[],
  sorting: boolean,
) => Promise<void> = notBuilt;
