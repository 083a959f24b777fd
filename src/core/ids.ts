/**
 * Ids that look alike as numbers must not be swapped: an order closed in place of a deal costs money.
 * Each kind is a type of its own; `as InstrumentId` and the like stand only where a number enters the app.
 */
declare const kind: unique symbol;
type Id<Kind extends string> = number & { readonly [kind]: Kind };

/** 32 bits unsigned; 4294967295 is no instrument. */
export type InstrumentId = Id<"instrument">;
/** 2 to 4294967294; 0 belongs to no request. */
export type OperId = Id<"operation">;
/** The numeric value of a 64-bit id, as the maps of the account model and the events use it. */
export type DealKey = Id<"deal">;
export type OrderKey = Id<"order">;

const TWO_32 = 4294967296;

/** A 64-bit identifier as two unsigned halves, the low one first. Made without arguments it is the null id. */
export class Int64<Key extends number = number> {
  /** Keeps a deal's id from being assigned to an order's. */
  declare readonly key: Key;

  constructor(
    public left = 4294967295,
    public right = 4294967295,
  ) {}

  copy(other?: Int64<Key>): void {
    this.left = other ? other.left : 0;
    this.right = other ? other.right : 0;
  }

  /** Exact below 2^53; the null id gives 2^64. */
  get(): Key {
    return (this.left + TWO_32 * this.right) as Key;
  }

  put(left: number, right: number): void {
    this.left = left >>> 0;
    this.right = right >>> 0;
  }

  empty(): void {
    this.left = 0;
    this.right = 0;
  }

  isEmpty(): boolean {
    return this.left === 0 && this.right === 0;
  }

  valid(): boolean {
    return this.get() !== TWO_32 * TWO_32;
  }
}

export type DealId = Int64<DealKey>;
export type OrderId = Int64<OrderKey>;
