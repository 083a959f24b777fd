/*
 * Checks how request ids are handed out and wrap round, and how requests are looked up, taken and
 * removed by type.
 */
import { expect, test } from "vitest";
import { ClOperType } from "#/core/enums";
import type { OperId } from "#/core/ids";
import { Registry } from "./registry";

const register = (registry: Registry, type = ClOperType.ePing) => registry.register(type, 7, 8, "text", 9);

test("ids run from 2 to 4294967294 and begin again, each announced before it is taken", () => {
  const registry = new Registry();
  expect([register(registry), register(registry)]).toEqual([2, 3]);
  // One below the limit, so the next id is 4294967294 and the one after it is 2. Asking for an id
  // does not take it, which is why register then gets the same 2.
  registry.lastOperId = 4294967293 as OperId;
  expect([register(registry), registry.getNextOperId(), register(registry)]).toEqual([4294967294, 2, 2]);
});

test("a request stays until it is taken; what nobody asked for is an empty one", () => {
  const registry = new Registry();
  const operId = register(registry);
  const other = register(registry, ClOperType.eGraphHistory);
  expect(registry.getRequest(operId, false)).toMatchObject({ Reserved: 7, Reserved2: 8, Extended: 9 });
  expect(registry.getRequest(operId, true).valid()).toBe(true);
  expect(registry.getRequest(operId, true)).toMatchObject({
    OperId: 0,
    Type: ClOperType.eNone,
    Description: "",
  });
  // The only ePing request was taken above, and the eGraphHistory one must not be given in its
  // place.
  expect(registry.removeFirst(ClOperType.ePing).valid()).toBe(false);
  expect(registry.removeFirst(ClOperType.eGraphHistory).OperId).toBe(other);
  expect(registry.requests.size).toBe(0);
});
