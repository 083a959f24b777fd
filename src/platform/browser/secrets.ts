import type { SecretStore } from "../platform";
import type { Shelf } from "./shelf";

interface Sealed {
  readonly iv: Uint8Array<ArrayBuffer>;
  readonly text: ArrayBuffer;
}

const KEY = "key";
const ALGORITHM = "AES-GCM";

/** Passwords lie on the shelf encrypted, with a key that the browser uses but never gives out. */
export function createSecretStore(shelf: Shelf<CryptoKey | Sealed>): SecretStore {
  let key: Promise<CryptoKey> | undefined;

  async function loadKey(): Promise<CryptoKey> {
    const kept = await shelf.get(KEY);
    if (kept) return kept as CryptoKey;
    const fresh = await crypto.subtle.generateKey({ name: ALGORITHM, length: 256 }, false, [
      "encrypt",
      "decrypt",
    ]);
    return (await shelf.setIfMissing(KEY, fresh)) as CryptoKey;
  }

  function theKey(): Promise<CryptoKey> {
    key ??= loadKey().catch((fault) => {
      key = undefined;
      throw fault;
    });
    return key;
  }

  /** The user is sealed in as well, so that one user's password cannot be put under another's name. */
  function sealing(user: string, iv: Uint8Array<ArrayBuffer>) {
    return { name: ALGORITHM, iv, additionalData: new TextEncoder().encode(user) };
  }

  return {
    async put(user, password) {
      const iv = crypto.getRandomValues(new Uint8Array(12));
      const bytes = new TextEncoder().encode(password);
      const text = await crypto.subtle.encrypt(sealing(user, iv), await theKey(), bytes);
      await shelf.setMany([[`user/${user}`, { iv, text }]]);
    },
    async get(user) {
      const sealed = (await shelf.get(`user/${user}`)) as Sealed | undefined;
      if (!sealed) return undefined;
      const bytes = await crypto.subtle.decrypt(sealing(user, sealed.iv), await theKey(), sealed.text);
      return new TextDecoder().decode(bytes);
    },
    async remove(user) {
      await shelf.setMany([[`user/${user}`, undefined]]);
    },
  };
}
