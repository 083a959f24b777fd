import type { Transaction } from "#/protocol/frame";

/** One TCP connection, from the first byte to the last. */
export class Link {
  send(_message: Transaction): boolean {
    return false;
  }
}
