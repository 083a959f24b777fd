/*
 * Builds a complete login frame under a fixed clock and compares header and body with literal
 * bytes. The scrambled password contains the time, so the bytes can be repeated only while the
 * clock stands still.
 */
import { crc32 } from "node:zlib";
import { afterEach, expect, test, vi } from "vitest";
import { TVersion } from "#/core/version";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { toHex } from "../hex";
import { TranTTConnect3 } from "./login";

afterEach(() => void vi.useRealTimers());

const version = (last: number): TVersion => TVersion.create(0, 0, 0, last);

test("a login, byte by byte, with the password of one letter at second 10", () => {
  // 10,999 ms is cut down to second 10, the 0000000a at the end of the password block.
  vi.useFakeTimers({ now: 10_999 });
  setPlatform(createNodePlatform({}));
  const login = new TranTTConnect3({
    ProtocolVer: TVersion.create(1, 2, 4, 17),
    ProgVer: TVersion.create(1, 2, 3, 4),
    lcid: 1033,
    ConnectionSettings: 1536,
    dvValDict: version(2),
    dvCurDict: version(3),
    dvResultsDictLCID: version(4),
    dvAHTypesDictLCID: version(5),
    dvOHTypesExDictLCID: version(6),
    strLogin: "L",
    dvCatInstrDict: version(7),
    dvCatInstrLinks: version(8),
  });
  login.strPass = "a";
  expect(login.prepareSend()).toBe(true);

  const frame = login.getData().array();
  const body = `11040201 04030201 09040000 00060000 00000000 02000000 03000000 04000000 05000000 06000000
    0200 4c00 24000000
    0080008a 0080008a 0080008a a0b0008a c2de4aea f9abfebe 01a3458c fffffff4 0000000a
    0000 00000000 00000000 07000000 08000000 00000000`.replaceAll(/\s/g, "");
  // The length 6a is 106, the body alone without the eight header bytes. The checksum in bytes 4
  // to 7 likewise covers only the body.
  expect(toHex(frame.subarray(0, 4))).toBe("6a00ee03");
  expect(toHex(frame.subarray(8))).toBe(body);
  expect(new DataView(frame.buffer).getUint32(4, true)).toBe(crc32(frame.subarray(8)));
});
