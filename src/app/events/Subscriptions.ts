import { ClOperType, ePreSubscribe } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId, OperId } from "#/core/ids";
import { failureText, isolated } from "#/trading/texts";
import type { App } from "../App";

type Owner = Pick<App, "kernel" | "results">;

/**
 * Tells of refused quotes. Many are asked for without the user, again and again as long as the server refuses them:
 * among the results of what the user does such a refusal would pass for one of them, so it is told only once.
 */
export class Subscriptions {
  /** Asked for by the user, and not answered yet. */
  private readonly awaited = new Set<InstrumentId>();
  /** Refused since the logon. */
  private readonly refused = new Set<InstrumentId>();

  constructor(private readonly app: Owner) {}

  /** The user's own request. It may find another one on its way, whose answer is then the user's as well. */
  subscribeQuote(currency: InstrumentId): OperId {
    const { kernel } = this.app;
    const operId = kernel.subscribeQuote(currency);
    if (kernel.getCurrency(currency).subscrState === ePreSubscribe) this.awaited.add(currency);
    return operId;
  }

  onConnecting(): void {
    this.awaited.clear();
    this.refused.clear();
  }

  onAnswer({ code, objectId, error, text2: reason }: AppEvent): void {
    const currency = objectId as InstrumentId;
    const isAwaited = code === ClOperType.eQuoteUnSubscribe || this.awaited.delete(currency);
    if (error === 0 || (this.refused.has(currency) && !isAwaited)) return;
    this.refused.add(currency);
    const name = this.app.kernel.storage.getCurrencyName(currency);
    this.app.results.showError(failureText(isolated(name), reason));
  }
}
