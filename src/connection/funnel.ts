/*
 * Gives two typed entry points for an engine's events and waits, both bound to one throwing
 * function.
 */
import type { AppEvent } from "#/core/events";
import type { Connection } from "./Connection";

const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const onProcess: (engine: Connection, event: AppEvent) => Promise<void> | undefined = notBuilt;
export const whileCurrent: <Result>(engine: Connection, wait: Promise<Result>) => Promise<Result> = notBuilt;
