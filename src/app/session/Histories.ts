/*
 * Passes history requests to the connection and holds the last rows of each history, tagged with
 * the login they belong to. Reading them back compares that tag with the present login.
 */
import type { HistoryName, KeptHistory, OrderHistoryFilter } from "#/app/kit/root";
import type { Connection } from "#/connection/Connection";
import type { OperId } from "#/core/ids";
import { loadString } from "#/core/strings";
import type { CTTime } from "#/core/time";

/** Asks for the two histories, and keeps their rows for the login while no screen shows them. */
export class Histories {
  private readonly held = new Map<HistoryName, { user: string; isReal: boolean; kept: KeptHistory }>();

  constructor(private readonly kernel: Connection) {}

  requestAccountHistory(from: CTTime, to: CTTime, types: number, lastCount: number): OperId {
    const description = loadString("IDS_ACCOUNT_HISTORY_REQUEST");
    return this.kernel.requestAccountHistory(from, to, types, lastCount, description);
  }

  requestOrderHistory(filter: OrderHistoryFilter): OperId {
    return this.kernel.requestOrderHistory(filter, loadString("IDS_ORDER_HISTORY_REQUEST"));
  }

  keepHistory(history: HistoryName, kept: KeptHistory): void {
    // Replaces the earlier entry for this history, whichever login it was for.
    this.held.set(history, { user: this.kernel.login.user, isReal: this.kernel.isReal, kept });
  }

  keptHistory(history: HistoryName): KeptHistory {
    const held = this.held.get(history);
    // Another login's rows are hidden, not deleted: kept on real, they read as empty on demo and
    // return on real unless replaced meanwhile.
    const isOwn = held?.user === this.kernel.login.user && held.isReal === this.kernel.isReal;
    return isOwn ? held.kept : { rows: [], isComplete: false };
  }
}
