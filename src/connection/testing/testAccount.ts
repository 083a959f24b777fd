/*
 * Gives the tests a logged-in account on a scripted server and a short notation for the events
 * that the app hears. `open` starts server and engine, answers the login and waits for the
 * positions. `tell` then sends messages down the line and returns the events they led to, which
 * `brief` turns into one line each.
 */
import { ClOperType, NS_TsTTCmds } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { type DealKey, type InstrumentId, Int64, type OrderKey } from "#/core/ids";
import { _INT64_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { Transaction } from "#/protocol/frame";
import { TranCmd32 } from "#/protocol/messages/session";
import type { Connection } from "../Connection";
import { acceptLogin, type Listener, ScriptedServer, type ServerLine, startEngine } from "./testEngine";

/** Instruments of the account, with 5 decimals; bid 1.25, ask 1.5. */
export const EURUSD = 6 as InstrumentId;
export const GBPUSD = 12 as InstrumentId;

export const dealId = (low: number, high = 0) => new Int64<DealKey>(low, high);
export const orderId = (low: number, high = 0) => new Int64<OrderKey>(low, high);
export const at = (text: string): CTTime => {
  const time = new CTTime();
  // The `Z` makes the text UTC, so that results do not depend on the time zone of the machine.
  time.ttime.gmtime(Date.parse(`${text}Z`) / 1000);
  return time;
};

/** A logged-in account on a server that says only what the test says. */
export class TestAccount {
  private constructor(
    readonly engine: Connection,
    readonly root: Listener,
    readonly server: ScriptedServer,
    readonly line: ServerLine,
  ) {}

  static async open(): Promise<TestAccount> {
    const server = await ScriptedServer.start();
    const { engine, root } = await startEngine([server.address]);
    await engine.log_in("1001", "secret", false, false);
    const line = await server.accept();
    await acceptLogin(line);
    await root.heard(ClOperType.eOpenPositions);
    return new TestAccount(engine, root, server, line);
  }

  close(): void {
    this.engine.disconnect();
    this.server.stop();
  }

  /** What the app hears of these messages. */
  async tell(...messages: Transaction[]): Promise<AppEvent[]> {
    const { all } = this.root.events;
    const before = all.length;
    // The system message goes last on purpose: once its event is heard, those of the messages
    // before it are in `all` too. `slice` then drops the system message's own event.
    this.line.send(...messages, new TranCmd32({ cmd: NS_TsTTCmds.cmdSysMsgBox }));
    await this.root.heard(ClOperType.eSystemMessage);
    return all.slice(before, -1);
  }
}

/** An event in one line: its name and those of its numbers that are not 0. */
export function brief({ code, operId, objectId, error, extra }: AppEvent): string {
  // An `Int64` is shown by its value, so a deal id reads `error 42`.
  const numbers = { operId, objectId, error: error instanceof Int64 ? error.get() : error, extra };
  const given = Object.entries(numbers)
    .filter(([, value]) => value !== 0)
    .map(([name, value]) => ` ${name} ${value === _INT64_NULL_ ? "none" : value}`);
  return ClOperType[code] + given.join("");
}
