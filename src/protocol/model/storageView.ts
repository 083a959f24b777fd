import type { Storage } from "./storage";

type Contents =
  | "currencies"
  | "orders"
  | "orders_complete"
  | "margin"
  | "accountInfo"
  | "instrumentInfo"
  | "graph_bars"
  | "acchistories"
  | "ordhistories"
  | "ah_types"
  | "instr_categories"
  | "instr_category_links";

type Lookups = Extract<keyof Storage, `get${string}`>;

type ReadOnly<T> =
  T extends Map<infer Key, infer Value>
    ? ReadonlyMap<Key, Readonly<Value>>
    : T extends (infer Item)[]
      ? readonly Readonly<Item>[]
      : T extends (...args: infer Args) => infer Found
        ? (...args: Args) => Readonly<Found>
        : Readonly<T>;

/** The account for those who only read it: what it holds and its lookups, and nothing that adds, clears or loads. */
export type StorageView = { readonly [Name in Contents | Lookups]: ReadOnly<Storage[Name]> };
