/*
 * Checks that a byte stream cut into chunks of a fixed size comes out of the reader as the same
 * frames in the same order, by rebuilding each header and comparing the bytes.
 */
import { expect, test } from "vitest";
import { TranCmd32, TranPingEx } from "#/protocol/messages/session";
import { FrameReader } from "./frames";
import { frameOf } from "./testing";

test.each([1, 2, 3, 7, 8, 9, 20, 1000])("frames come whole out of chunks of %i bytes", (size) => {
  // Length 0, type 0x0412, CRC 0: a frame that is complete with its header alone.
  const empty = Uint8Array.of(0, 0, 0x12, 4, 0, 0, 0, 0);
  const sent = [
    frameOf(new TranPingEx({ startTime: 5 })),
    empty,
    frameOf(new TranCmd32({ text: "x".repeat(300) })),
    empty,
    empty,
  ];
  const stream = Buffer.concat(sent);
  const reader = new FrameReader();
  const read: Uint8Array[] = [];
  for (let at = 0; at < stream.length; at += size) {
    reader.take(stream.subarray(at, at + size));
    // Must run dry before the next take, which replaces the chunk.
    for (let frame = reader.next(); frame; frame = reader.next()) {
      const head = Buffer.alloc(8);
      head.writeUInt16LE(frame.body.length, 0);
      head.writeUInt16LE(frame.type, 2);
      head.writeUInt32LE(frame.crc, 4);
      read.push(Buffer.concat([head, frame.body]));
    }
  }
  expect(read.map((bytes) => Buffer.from(bytes).toString("hex"))).toEqual(
    sent.map((bytes) => Buffer.from(bytes).toString("hex")),
  );
});
