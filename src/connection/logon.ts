/*
 * Describes the demo-account form and gives the signatures for logging in, connecting and
 * requesting such an account, all bound to one function that throws at once and returns no
 * promise.
 */
import type { Connection } from "./Connection";

/** What the demo-account form asks. */
export interface NewDemoAccount {
  firstName: string;
  lastName: string;
  country: string;
  city: string;
  state: string;
  postIndex: string;
  email: string;
  postAddress: string;
  phones: string;
  emailType: number;
  leverage: number;
  accountType: number;
  balance: number;
  balanceCurrency: number;
}

/**
 * The result type never fits each signature below.
 */
const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const log_in: (
  engine: Connection,
  user: string,
  password: string,
  real: boolean,
  save: boolean,
) => Promise<boolean> = notBuilt;
export const connect: (engine: Connection) => Promise<void> = notBuilt;
export const requestNewDemoAccount: (engine: Connection, account: NewDemoAccount) => Promise<void> = notBuilt;
