/*
 * Checks frames from building to reading: header layout, checksum, size limit, and reassembly from
 * pieces. Some tests go down to the byte buffer, whose handling of short input the frames rely on.
 * The checksum is compared with Node's own zlib, so the table in the frame code is not measured
 * against itself.
 */
import { crc32 as zlibCrc32 } from "node:zlib";
import { expect, test } from "vitest";
import { Int64 } from "#/core/ids";
import { ByteBuffer } from "./codec";
import { FrameReader, MAX_BODY, Transaction } from "./frame";
import { toHex } from "./hex";
import { TranCmd32, TranPingEx, TranTTNewAccount } from "./messages";
import { trt } from "./types";

test("a transaction without a body is its header alone", () => {
  const ping = new Transaction(trt.trtPingEx);
  expect(ping.prepareSend()).toBe(true);
  // Length 0, then the type 1042 as 12 04, then the checksum, which is 0 over no bytes.
  expect(toHex(ping.getData().array())).toBe("0000120400000000");
});

test("the checksum is that of zlib, over all bytes whatever the cursor", () => {
  const body = new ByteBuffer(300);
  for (let i = 0; i < 300; i++) body.putByte(i * 7);
  const crc = zlibCrc32(body.array());
  expect(Transaction.calcCRC(body.array(), 300)).toBe(crc);
  // `| 0` gives the checksum as a signed number, which must match as well.
  expect(Transaction.checkCRC(crc | 0, body)).toBe(true);
  expect(Transaction.checkCRC(crc ^ 1, body)).toBe(false);
});

test("reads past the end give nothing and leave the cursor", () => {
  const buffer = new ByteBuffer(3);
  // Two bytes are left, fewer than any of the reads below needs.
  buffer.position(1);
  expect([buffer.getInt(), buffer.getFloat(), buffer.getDouble(), buffer.getString(2)]).toEqual([
    0,
    0,
    0,
    "",
  ]);
  expect(buffer.getLong().isEmpty()).toBe(true);
  expect(buffer.getPosition()).toBe(1);
  buffer.position(99);
  expect([buffer.getByte(), buffer.getUint64(-1, true).get(), buffer.remain()]).toEqual([0, 0, -96]);
  expect(() => buffer.putInt(1)).toThrow(RangeError);
});

test("a missing id keeps its bits", () => {
  const buffer = new ByteBuffer(20);
  buffer.putInt(4294967295);
  buffer.putInt(-1);
  buffer.putLong(new Int64());
  // The three writes fill 16 of the 20 bytes; the last four stay zero.
  expect(toHex(buffer.array())).toBe("ffffffffffffffffffffffffffffffff00000000");
  buffer.position(0);
  expect(buffer.getInt()).toBe(-1);
  expect(buffer.getUint64(8, true).valid()).toBe(false);
});

test("a body longer than a frame can say is not sent", () => {
  // A character takes two bytes. If the empty body is even, the two lengths below give 65534 and
  // 65536 bytes, on either side of 65535; if it is odd, 65533 and 65537.
  const longest = (MAX_BODY - 1 - new TranCmd32().bodySize()) / 2;
  expect(new TranCmd32({ text: "x".repeat(Math.floor(longest)) }).prepareSend()).toBe(true);
  expect(new TranCmd32({ text: "x".repeat(Math.ceil(longest) + 1) }).prepareSend()).toBe(false);
  // Each text takes 40,000 bytes and would fit alone; together they do not.
  const half = "x".repeat(20_000);
  expect(new TranTTNewAccount({ strLogin: half, strPass: half }).prepareSend()).toBe(false);
});

test.each([1, 3, 8, 13, 1000])("frames arrive whole in pieces of %i bytes", (size) => {
  const sent = [
    new TranPingEx({ startTime: 5 }),
    new Transaction(1050),
    new TranCmd32({ cmd: 16, text: "Good morning" }),
  ];
  const stream = Buffer.concat(
    sent.map((message) => {
      // Must come first, as the frame's bytes exist only after it.
      message.prepareSend();
      return message.getData().array();
    }),
  );
  const reader = new FrameReader();
  const types: number[] = [];
  let text = "";
  for (let at = 0; at < stream.length; at += size) {
    reader.push(stream.subarray(at, at + size));
    // One piece can complete several frames, so the reader is emptied after each push.
    for (let frame = reader.next(); frame; frame = reader.next()) {
      expect(frame.intact).toBe(true);
      types.push(frame.type);
      // Every body is read as this class, whatever its type; the text that stays is that of the
      // last frame.
      const command = new TranCmd32();
      command.parseRecv(frame.body);
      text = command.text;
    }
  }
  expect(types).toEqual([trt.trtPingEx, 1050, trt.trtCommand32]);
  expect(text).toBe("Good morning");
});

test("a damaged body is told apart", () => {
  const command = new TranCmd32({ text: "x" });
  command.prepareSend();
  const bytes = command.getData().array();
  // The last byte belongs to the body, so the length in the header still holds and the frame is
  // delivered, only marked.
  bytes[bytes.length - 1] ^= 1;
  const reader = new FrameReader();
  reader.push(bytes);
  expect(reader.next()?.intact).toBe(false);
});
