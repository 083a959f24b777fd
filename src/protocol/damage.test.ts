/*
 * Feeds random and damaged bytes to the message classes and to the frame reader, to show that bad
 * input ends in odd values and not in exceptions. The classes are collected from the module's
 * exports, so a newly exported message is tested without a change here. Each test seeds its own
 * generator and does not depend on the others.
 */
import { expect, test } from "vitest";
import { ByteBuffer } from "./codec";
import { FrameReader, Transaction } from "./frame";
import * as messages from "./messages";

type Kind = new () => Transaction;
const kinds = Object.values<unknown>(messages).filter(
  (each): each is Kind => typeof each === "function" && each.prototype instanceof Transaction,
);

/** The same numbers in every run, so that a failure can be seen again. */
function randomFrom(seed: number): (below: number) => number {
  let state = seed;
  return (below) => {
    // Math.imul keeps the product exact in 32 bits and the shift makes it unsigned, so the result
    // runs from 0 to below - 1.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return Math.floor((state / 4294967296) * below);
  };
}

/** Bytes that hurt more often than others: lengths, signs, null markers. */
function randomBytes(random: (below: number) => number, length: number): Uint8Array {
  const nasty = [0, 1, 127, 128, 255];
  return Uint8Array.from({ length }, () => (random(3) === 0 ? nasty[random(nasty.length)] : random(256)));
}

test("no body makes a message fail, hang or grow beyond what was sent", () => {
  // If the filter found nothing, the loops would pass without testing anything.
  expect(kinds.length).toBeGreaterThan(60);
  const random = randomFrom(1);
  for (const kind of kinds) {
    for (let round = 0; round < 200; round++) {
      const body = ByteBuffer.over(randomBytes(random, random(400)));
      const message = new kind();
      expect(message.parseRecv(body)).toBe(true);
      expect(body.remain()).toBeGreaterThanOrEqual(0);
      // A count in the body may promise far more items than follow; this bounds what is built from
      // it.
      expect(JSON.stringify(message).length).toBeLessThan(100_000);
    }
  }
});

test("what a message has read from a damaged body, it writes in the size that it tells", () => {
  const random = randomFrom(2);
  for (const kind of kinds) {
    const whole = new kind();
    whole.prepareSend();
    for (let round = 0; round < 50; round++) {
      // Drops the 8 header bytes and copies the rest, so damage from one round does not reach the
      // next.
      const bytes = whole.getData().array().slice(8);
      // Changes one to four bytes, and none in an empty body.
      for (let i = random(4); i >= 0 && bytes.length > 0; i--) bytes[random(bytes.length)] = random(256);
      const message = new kind();
      message.parseRecv(ByteBuffer.over(bytes.subarray(0, random(bytes.length + 1))));
      expect(message.prepareSend()).toBe(true);
      // The buffer is allotted by `bodySize` before `writeBody` fills it: too small would throw,
      // too large would leave a rest here.
      expect(message.getData().remain()).toBe(0);
    }
  }
});

test("no stream of bytes makes the frame reader fail or lose what is whole", () => {
  const random = randomFrom(3);
  for (let round = 0; round < 300; round++) {
    const reader = new FrameReader();
    let sent = 0;
    let read = 0;
    for (let piece = 0; piece < 20; piece++) {
      const bytes = randomBytes(random, random(3000));
      sent += bytes.length;
      reader.push(bytes);
      for (let frame = reader.next(); frame; frame = reader.next()) read += 8 + frame.body.capacity();
    }
    expect(read).toBeLessThanOrEqual(sent);
    expect(sent - read).toBeLessThan(8 + 65_535);
  }
});
