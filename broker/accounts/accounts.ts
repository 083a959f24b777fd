import { randomBytes, randomInt, scryptSync, timingSafeEqual } from "node:crypto";
import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import type { DealKey, InstrumentId, OrderKey } from "#/core/ids";

interface Credentials {
  login: string;
  password: string;
  phonePassword: string;
}

/** The logins that a new broker has. */
export const FIRST_LOGINS: Readonly<Record<"demo" | "real", Credentials>> = {
  /** Holds positions, working orders and a history. */
  demo: { login: "demo", password: "demo", phonePassword: "1111" },
  real: { login: "real", password: "real", phonePassword: "2222" },
};

/** Ids of deals, orders and balance operations count from here. Above 32 bits, so that a client which loses the upper half shows it. */
const FIRST_ID = 5_000_000_001;

export interface Position {
  deal: DealKey;
  instrument: InstrumentId;
  buy: boolean;
  volume: number;
  price: number;
  opened: number;
  /** What was last charged for keeping it over night, in the account's currency. */
  swap?: number;
  stopLoss?: OrderKey;
  takeProfit?: OrderKey;
}

export interface Order {
  id: OrderKey;
  instrument: InstrumentId;
  type: TOrdType;
  subType: TOrdSubtype;
  buy: boolean;
  limit: boolean;
  lock: boolean;
  volume: number;
  /** Left out by a stop loss that only trails and has not begun to. */
  price?: number;
  /** Followed by the market; an attached order waits for its main order first. */
  active: boolean;
  /** A `TOrdState`. */
  state: number;
  duration: TOrdDuration;
  set: number;
  activated?: number;
  closed?: number;
  /** A main order names its attached orders, an attached one its main order and then its sibling. */
  link1?: OrderKey;
  link2?: OrderKey;
  /** The deal that it made. */
  deal?: DealKey;
  /** The position that it closes. */
  position?: DealKey;
  /** Points that a trailing stop keeps from the price. */
  trailing?: number;
  trails?: boolean;
}

/** A row of the account history: a deal, or a change of the balance by `volume1`. */
export interface Entry {
  id: DealKey;
  time: number;
  /** An id of the account-history types. */
  type: number;
  instrument?: InstrumentId;
  /** The currency of a balance operation. */
  currency?: number;
  volume1: number;
  volume2: number;
  order?: OrderKey;
  lock: boolean;
  reference: string;
}

export interface Owner {
  title: string;
  firstName: string;
  lastName: string;
  country: string;
  city: string;
  state: string;
  postIndex: string;
  address: string;
  phones: string;
  email: string;
}

export interface Account {
  id: number;
  login: string;
  real: boolean;
  password: string;
  phonePassword: string;
  /** An id of the assets. */
  currency: number;
  leverage: number;
  type: number;
  opened: number;
  owner: Owner;
  balance: number;
  positions: Position[];
  orders: Order[];
  /** Orders that no longer work. */
  pastOrders: Order[];
  entries: Entry[];
}

const HASH_COST = { N: 4096 };

function hash(password: string): string {
  const salt = randomBytes(16);
  return `${salt.toString("hex")}:${scryptSync(password, salt, 32, HASH_COST).toString("hex")}`;
}

export function isPassword(stored: string, password: string): boolean {
  const [salt, key] = stored.split(":").map((part) => Buffer.from(part, "hex"));
  return timingSafeEqual(key, scryptSync(password, salt, 32, HASH_COST));
}

/** Letters and digits that cannot be taken for one another. */
export function newPassword(length = 8): string {
  const signs = "abcdefghkmnpqrstuvwxyz23456789";
  return Array.from({ length }, () => signs[randomInt(signs.length)]).join("");
}

type Terms = Pick<Account, "real" | "currency" | "leverage" | "type" | "opened" | "owner" | "balance">;

interface Book {
  nextId: number;
  accounts: Account[];
}

/** All accounts, kept in one file when there is a folder for it. */
export class Accounts {
  private readonly file: string | undefined;
  private readonly book: Book;
  private saving: NodeJS.Timeout | undefined;

  constructor(folder?: string) {
    this.file = folder && join(folder, "accounts.json");
    this.book = this.read() ?? { nextId: FIRST_ID, accounts: [] };
  }

  private read(): Book | undefined {
    if (!this.file) return undefined;
    try {
      return JSON.parse(readFileSync(this.file, "utf8"));
    } catch (fault) {
      if ((fault as NodeJS.ErrnoException).code === "ENOENT") return undefined;
      throw new Error(`${this.file} cannot be read: ${(fault as Error).message}. Remove it to start afresh.`);
    }
  }

  get all(): readonly Account[] {
    return this.book.accounts;
  }

  newId<Key extends DealKey | OrderKey>(): Key {
    this.changed();
    return this.book.nextId++ as Key;
  }

  /** A login that nobody has yet. */
  newLogin(kind: "demo" | "real" = "demo"): string {
    return `${kind}${1001 + this.book.accounts.length}`;
  }

  find(login: string): Account | undefined {
    return this.book.accounts.find((account) => account.login === login);
  }

  add(login: string, password: string, phonePassword: string, terms: Terms): Account {
    const account: Account = {
      ...terms,
      id: 1001 + this.book.accounts.length,
      login,
      password: hash(password),
      phonePassword: hash(phonePassword),
      positions: [],
      orders: [],
      pastOrders: [],
      entries: [],
    };
    this.book.accounts.push(account);
    this.changed();
    return account;
  }

  setPassword(account: Account, which: "password" | "phonePassword", password: string): void {
    account[which] = hash(password);
    this.changed();
  }

  /** Many changes come at once; they are written together a moment later. */
  changed(): void {
    if (this.file) this.saving ??= setTimeout(() => this.save(), 200);
  }

  save(): void {
    clearTimeout(this.saving);
    this.saving = undefined;
    if (!this.file) return;
    const written = `${this.file}.new`;
    try {
      mkdirSync(join(this.file, ".."), { recursive: true });
      writeFileSync(written, JSON.stringify(this.book), { mode: 0o600 });
      renameSync(written, this.file);
    } catch (fault) {
      console.warn(`The simulated broker's accounts were not saved: ${(fault as Error).message}`);
    }
  }
}
