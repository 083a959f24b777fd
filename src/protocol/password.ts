import type { BrokerResources } from "#/platform";

export type PasswordConstants = BrokerResources["passwordConstants"];

/** These only vary the length of the block. */
const TIME_MODULUS = 5;
const TEXT_MODULUS = 7;

const HEAD_WORDS = 2;
const HEAD_BYTES = 4 * HEAD_WORDS;

/** Writes the key words behind the head of the block. They follow from its time alone. */
function writeKeys(
  view: DataView,
  seconds: number,
  [seed, factor, increment, mask]: PasswordConstants,
): void {
  let key = seed;
  for (let at = HEAD_BYTES; at < view.byteLength; at += 4) {
    view.setInt32(at, (seconds ^ key) | mask, true);
    key = key * factor + increment;
  }
}

/** The block in which a password travels. It hides it from a glance, not from an attacker. */
export function scramblePassword(
  password: string,
  seconds: number,
  constants: PasswordConstants,
): Uint8Array {
  const extra = (seconds % TIME_MODULUS) + (password ? password.charCodeAt(0) % TEXT_MODULUS : 0);
  const block = new Uint8Array(4 * (HEAD_WORDS + Math.ceil(password.length / 2) + extra));
  const view = new DataView(block.buffer);
  view.setInt32(0, seconds, true);
  view.setInt32(4, password.length ^ ~seconds, true);
  writeKeys(view, seconds, constants);
  for (let i = 0; i < password.length; i++) {
    const at = HEAD_BYTES + 2 * i;
    view.setUint16(at, view.getUint16(at, true) ^ password.charCodeAt(i), true);
  }
  return block.reverse();
}

/** The password in such a block; undefined when it is none. */
export function unscramblePassword(block: Uint8Array, constants: PasswordConstants): string | undefined {
  if (block.length < HEAD_BYTES || block.length % 4 !== 0) return undefined;
  const view = new DataView(Uint8Array.from(block).reverse().buffer);
  const seconds = view.getInt32(0, true);
  const length = view.getInt32(4, true) ^ ~seconds;
  if (length < 0 || HEAD_BYTES + 2 * length > block.length) return undefined;

  const keys = new DataView(new ArrayBuffer(block.length));
  writeKeys(keys, seconds, constants);
  let password = "";
  for (let i = 0; i < length; i++) {
    const at = HEAD_BYTES + 2 * i;
    password += String.fromCharCode(view.getUint16(at, true) ^ keys.getUint16(at, true));
  }
  return password;
}
