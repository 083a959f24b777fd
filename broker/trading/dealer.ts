import { Int64 } from "#/core/ids";
import type { Requote } from "../interface";
import { pointOf } from "../market/instruments";
import type { Quoted } from "../market/market";
import { Refusal, Result } from "./refusals";

const OFFER_SECONDS = 10;
/** The answer to an offer has a way to go. */
const GRACE_SECONDS = 1;

/** The price that a request was made at, and how far the deal may be from it. */
interface Wanted {
  /** The side that the deal is made on; the other one is of no account. */
  side: "bid" | "ask";
  price: number;
  byAnyPrice: boolean;
  /** Points; 0 sets no limit. */
  maxDeviation: number;
}

/** So large that a client which keeps the id of an offer as a plain number answers another one. */
const OFFER_ID_HIGH = 0x7fffffff;

export interface Offer {
  id: Int64;
  bid: number;
  ask: number;
  timeout: number;
}

/** Lets a deal through at the price that the client saw, and offers another one when the market has moved. */
export class Dealer {
  private nextId = 1;
  private readonly offers = new Map<number, { offer: Offer; until: number; deal: (price: Offer) => void }>();
  /** What the next request is answered with, whatever the market does. */
  forced: Requote | undefined;

  /** Makes the deal, or gives the offer that must be sent instead. */
  ask(
    quoted: Quoted,
    wanted: Wanted,
    deal: (price: { bid: number; ask: number }) => void,
  ): Offer | undefined {
    const { forced } = this;
    this.forced = undefined;
    const { bid, ask } = forced ?? quoted;
    if (!forced && isWithin(quoted, wanted)) {
      deal({ bid, ask });
      return undefined;
    }
    const id = this.nextId++;
    const offer = { id: new Int64(id, OFFER_ID_HIGH), bid, ask, timeout: forced?.timeout ?? OFFER_SECONDS };
    const until = Date.now() + (offer.timeout + GRACE_SECONDS) * 1000;
    this.offers.set(id, { offer, until, deal });
    return offer;
  }

  accept(id: Int64): void {
    const made = this.take(id);
    if (!made || Date.now() > made.until) throw new Refusal(Result.offerExpired);
    made.deal(made.offer);
  }

  reject(id: Int64): void {
    this.take(id);
  }

  private take(id: Int64) {
    const made = id.right === OFFER_ID_HIGH ? this.offers.get(id.left) : undefined;
    this.offers.delete(id.left);
    return made;
  }
}

function isWithin(quoted: Quoted, { side, price, byAnyPrice, maxDeviation }: Wanted): boolean {
  const points = Math.round(Math.abs(quoted[side] - price) / pointOf(quoted.instrument));
  if (points === 0) return true;
  return byAnyPrice && (maxDeviation === 0 || points <= maxDeviation);
}
