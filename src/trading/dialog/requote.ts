import type { AppEvent } from "#/core/events";
import { toRate } from "#/core/format";
import { Int64, type OperId } from "#/core/ids";

/** The broker's new price for a deal, and what the answer to it must carry. */
export interface RequoteOffer {
  readonly price: number;
  readonly oper: OperId;
  readonly req: Int64;
  /** Seconds. */
  readonly timeout: number;
}

/**
 * Reads `eNewBrokerPrice`; nothing when it brings a refusal instead of a price.
 * `buy` is the side of the deal to be made: a sell position is closed by a buy.
 */
export function requoteOffer(event: AppEvent, buy: boolean): RequoteOffer | undefined {
  const req = event.error;
  if (!(req instanceof Int64) || req.isEmpty()) return undefined;
  return {
    price: toRate(buy ? event.text1 : event.text2),
    oper: event.extra as OperId,
    req,
    timeout: event.objectId,
  };
}
