/*
 * Shared helpers for message tests: they build ids and times, name hex texts for common values and
 * compare messages with the bytes they stand for. `expectBytes` sends a message through `bodyOf`,
 * parses the same hex with `read` and serializes the result again.
 */
import { expect } from "vitest";
import { type DealKey, Int64, type OrderKey } from "#/core/ids";
import { CTTime } from "#/core/time";
import { ByteBuffer } from "../codec";
import { HEADER_SIZE, type Transaction } from "../frame";
import { fromHex, toHex } from "../hex";

export const deal = (low: number, high = 0) => new Int64<DealKey>(low, high);
export const order = (low: number, high = 0) => new Int64<OrderKey>(low, high);
export const at = (packed: number): CTTime => {
  const time = new CTTime();
  time.put(packed);
  return time;
};

export const NO_PRICE = "6566667f";
export const NO_VOLUME = "ccccccccccccec7f";
export const NO_ID = "ffffffffffffffff";
/**
 * Lowest byte first, like the amounts below.
 */
export const LOT = "00000000006af840"; // 100000
/** Amounts of 2 to 5. */
export const [TWO, THREE, FOUR, FIVE] = [
  "0000000000000040",
  "0000000000000840",
  "0000000000001040",
  "0000000000001440",
];

/**
 * `prepareSend` comes first because it gets the data ready; the header is cut off, so the expected
 * hex holds the body alone.
 */
export function bodyOf(message: Transaction): string {
  expect(message.prepareSend()).toBe(true);
  expect(message.getSendDataSize()).toBe(message.getData().capacity());
  return toHex(message.getData().array().subarray(HEADER_SIZE));
}

/**
 * Fails on leftover bytes too, which a successful parse alone would not show.
 */
export function read<T extends Transaction>(message: T, hex: string): T {
  const body = ByteBuffer.over(fromHex(hex));
  expect(message.parseRecv(body)).toBe(true);
  expect(body.remain()).toBe(0);
  return message;
}

/** The message stands on the wire as these bytes, and they give it back. */
export function expectBytes(message: Transaction, hex: string): void {
  const bytes = hex.replaceAll(/\s/g, "");
  expect(bodyOf(message)).toBe(bytes);
  // A new, empty instance, so that the second comparison depends on the parsed bytes and not on
  // fields already set.
  const Kind = message.constructor as new () => Transaction;
  expect(bodyOf(read(new Kind(), hex))).toBe(bytes);
}
