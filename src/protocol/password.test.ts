import { expect, test } from "vitest";
import { toHex } from "./hex";
import { type PasswordConstants, scramblePassword, unscramblePassword } from "./password";

const constants: PasswordConstants = [19088743, 69069, 12345, 8388736];

test("the block of a one-letter password, byte by byte", () => {
  // At time 10 with "a": (10 mod 5) + (97 mod 7) = 6 extra words, 9 words in all.
  // Word 0 is 10, word 1 is 1 xor not 10, word 2 is ((10 xor 0x01234567) or 0x00800080) xor 0x61.
  const block = scramblePassword("a", 10, constants);
  expect(block.length).toBe(36);
  expect(toHex(block.slice(-12))).toBe("01a3458cfffffff40000000a");
});

test.each(["", "a", "secret", "пароль€😀", "x".repeat(20), "long ".repeat(20), "y".repeat(500)])(
  "%j can be read back",
  (password) => {
    for (const time of [0, 1_700_000_003, 4_294_967_290]) {
      expect(unscramblePassword(scramblePassword(password, time, constants), constants)).toBe(password);
    }
  },
);

test("what is no such block gives no password", () => {
  const block = scramblePassword("secret", 1_700_000_000, constants);
  expect(unscramblePassword(block.slice(0, 7), constants)).toBeUndefined();
  expect(unscramblePassword(block.slice(4), [1, 2, 3, 4])).not.toBe("secret");
  expect(unscramblePassword(new Uint8Array(64).fill(255), constants)).toBeUndefined();
});
