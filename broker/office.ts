/*
 * Describes the one object through which the parts of a broker are shared by its clients. The
 * services are fixed once it is made, while `refusal` can be set and cleared, and being shared it
 * is not tied to one client.
 */
import type { PasswordConstants } from "#/protocol/password";
import type { Accounts } from "./accounts/accounts";
import type { Ledger } from "./accounts/ledger";
import type { Figures } from "./accounts/worth";
import type { Dictionary } from "./clients/dictionaries";
import type { Faults } from "./interface";
import type { Market } from "./market/market";
import type { Dealer } from "./trading/dealer";
import type { Orders } from "./trading/orders";
import type { Trading } from "./trading/positions";
import type { Refusal } from "./trading/refusals";

/** What all clients share. */
export interface Office {
  readonly market: Market;
  readonly accounts: Accounts;
  readonly figures: Figures;
  readonly ledger: Ledger;
  readonly trading: Trading;
  readonly orders: Orders;
  readonly dealer: Dealer;
  readonly dictionaries: readonly Dictionary[];
  readonly passwordConstants: PasswordConstants;
  /**
   * `readonly` fixes only the reference, not what the object holds.
   */
  readonly faults: Faults;
  /** What the next request is refused with. */
  refusal: Refusal | undefined;
}
