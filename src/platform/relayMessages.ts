/**
 * What a page and its device host say to each other. One WebSocket carries all sockets of the page;
 * every message names its socket by a number that the page never uses twice.
 */
export type ToHost =
  | { do: "connect"; id: number; host: string; port: number; idleMilliseconds: number }
  | { do: "send"; id: number; host: string; port: number }
  | { do: "setTimeout"; id: number; milliseconds: number }
  | { do: "bind" | "write" | "end" | "destroy"; id: number };

export interface ToPage {
  on: "connect" | "bound" | "data" | "timeout" | "error" | "close";
  id: number;
}

const NO_BYTES = new Uint8Array();

/** A message: two bytes for the length of the note, the note as JSON, and the bytes that go with it. */
export function pack(note: ToHost | ToPage, bytes: Uint8Array = NO_BYTES): Uint8Array<ArrayBuffer> {
  const head = new TextEncoder().encode(JSON.stringify(note));
  const message = new Uint8Array(2 + head.length + bytes.length);
  new DataView(message.buffer).setUint16(0, head.length);
  message.set(head, 2);
  message.set(bytes, 2 + head.length);
  return message;
}

export function unpack<Note extends ToHost | ToPage>(message: Uint8Array): { note: Note; bytes: Uint8Array } {
  const start = 2 + new DataView(message.buffer, message.byteOffset, message.byteLength).getUint16(0);
  const note = JSON.parse(new TextDecoder().decode(message.subarray(2, start))) as Note;
  return { note, bytes: message.subarray(start) };
}
