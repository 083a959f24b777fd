import type { PasswordConstants } from "#/protocol/password";
import type { Accounts } from "./accounts";
import type { Dealer } from "./dealer";
import type { Dictionary } from "./dictionaries";
import type { Figures } from "./figures";
import type { Faults } from "./interface";
import type { Ledger } from "./ledger";
import type { Market } from "./market";
import type { Orders } from "./orders";
import type { Refusal } from "./results";
import type { Trading } from "./trading";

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
  readonly faults: Faults;
  /** What the next request is refused with. */
  refusal: Refusal | undefined;
}
