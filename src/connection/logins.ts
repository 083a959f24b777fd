/*
 * Holds the record of one saved login and the signatures for adding, deleting and updating logins,
 * all bound to one function that throws at once and returns no promise.
 */
import type { Connection } from "./Connection";

/** A saved login. */
export class ConnLogin {
  constructor(
    public user = "",
    public pass = "",
    public real = true,
    /** The password is remembered. */
    public save = true,
  ) {}
}

/**
 * The result type never fits each signature below.
 */
const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const appendLogin: (engine: Connection, login: ConnLogin, makeCurrent: boolean) => Promise<boolean> =
  notBuilt;
export const deleteLogin: (engine: Connection, user: string) => Promise<void> = notBuilt;
export const saveCurrentLoginPass: (engine: Connection, save: boolean, password: string) => Promise<void> =
  notBuilt;
export const saveCurrentLoginEx: typeof saveCurrentLoginPass = notBuilt;
