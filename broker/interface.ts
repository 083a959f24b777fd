import type { DealId, InstrumentId, OrderId } from "#/core/ids";

export interface BrokerOptions {
  /** TCP and UDP port of the demo accounts; real accounts have the next one, web pages the third. 0 takes any free ports. */
  port?: number;
  host?: string;
  /** The same seed gives the same prices. */
  seed?: number;
  /** Folder that keeps the accounts over a restart. Without one they live as long as the broker. */
  dataDir?: string;
  /** False keeps every price where it is until `setPrice` moves it. */
  walk?: boolean;
  /** So many instruments on top of the usual ones, to measure with. */
  extraInstruments?: number;
  /** So many rows more in both histories of the demo account, all of today. */
  extraHistory?: number;
}

/** A position or a working order that a test puts into an account as if it had always been there. */
export interface GivenPosition {
  instrument: InstrumentId;
  buy: boolean;
  volume: number;
  /** The current price when left out. */
  price?: number;
  stopLoss?: number;
  takeProfit?: number;
  trailingDistance?: number;
}

export interface GivenOrder {
  instrument: InstrumentId;
  buy: boolean;
  limit: boolean;
  volume: number;
  price: number;
  stopLoss?: number;
  takeProfit?: number;
}

/** The dealer's answer to the next deal or close. */
export interface Requote {
  bid: number;
  ask: number;
  /** Seconds; 10 when left out. */
  timeout?: number;
}

/** What goes wrong on purpose. Each stays until it is set back. */
export interface Faults {
  /** Lines stay open, but nothing more is sent. */
  silence: boolean;
  /** Every byte is a packet of its own. */
  singleBytes: boolean;
  /** Milliseconds before each packet of the initial load. */
  loadDelay: number;
  /** Milliseconds before each further packet of an account or order history. */
  historyDelay: number;
  /** Round-trip probes get no answer. */
  deafToProbes: boolean;
  /** The next frame leaves with a wrong byte in it; then false again. */
  damageNextFrame: boolean;
  /** The line breaks when so many more bytes are sent; then Infinity again. */
  cutAfter: number;
}

/** What a client has sent, by its type in `trt`. */
export interface Received {
  readonly type: number;
  readonly body: Uint8Array;
}

export interface Broker {
  readonly host: string;
  /** TCP and UDP, for demo accounts. */
  readonly port: number;
  /** TCP and UDP, for real accounts. */
  readonly realPort: number;
  /** HTTP, for all of its web sites. */
  readonly webPort: number;
  readonly faults: Faults;
  /** The last thousand messages received, in order; pings left out. */
  readonly received: readonly Received[];

  price(instrument: InstrumentId): { bid: number; ask: number };
  /** Moves the price and tells it at once. Orders are triggered by it. */
  setPrice(instrument: InstrumentId, bid: number): void;
  /** Bits of `TInstrumentTradeState`. */
  setTradeState(instrument: InstrumentId, state: number): void;

  addPosition(login: string, position: GivenPosition): DealId;
  addOrder(login: string, order: GivenOrder): OrderId;

  /** Money that comes in or, below 0, goes out. */
  transfer(login: string, amount: number, reference: string): void;
  /** Does at once what midnight does: daily orders expire and positions are charged their swaps. */
  endDay(): void;

  requoteNext(offer: Requote): void;
  /** The next request is refused with this code of the result texts. */
  refuseNext(code: number, text?: string): void;

  sendSystemMessage(text: string): void;
  sendAddresses(addresses: readonly { host: string; port: number }[]): void;
  /** Ends every connection with a reason; the clients shall not come back by themselves. */
  stopClients(reason: string): void;
  /** Cuts every line without a word. */
  cutLines(): void;
  /** Writes raw bytes to every client. */
  sendRaw(bytes: Uint8Array): void;

  close(): Promise<void>;
}
