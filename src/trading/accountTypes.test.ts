/*
 * Checks the account type table by id and by index, including what comes back when nothing
 * matches.
 */
import { expect, test } from "vitest";
import { TAutoAccountType } from "#/core/enums";
import { TTTradeInfo } from "./accountTypes";

const { aatDemo, aatReal } = TAutoAccountType;

test("demo and real account types count separately, and an unknown one has no id", () => {
  const types = new TTTradeInfo();
  const found = [
    [aatDemo, 3, 3, "DEMO FIXED", 400, 100],
    [aatDemo, 2, 2, "DEMO FLOATING", 400, 100],
    [aatReal, 2, 2, "STANDARD FIXED", 200, 100],
    [aatReal, 13, 13, "BEGINNER FLOATING", 400, 100],
    [aatReal, 3, 0, "", 400, 0],
    [aatReal, 10, 0, "", 400, 0],
    [aatDemo, 0, 0, "", 400, 0],
  ] as const;
  for (const [kind, id, foundId, name, leverage_max, leverage_def] of found) {
    expect(types.AccountTypeInfoFindByID(kind, id)).toEqual({
      id: foundId,
      name,
      leverage_min: 1,
      leverage_max,
      leverage_def,
    });
  }
  // Four demo types end at index 3. A miss by index gives leverage limits of 1, unlike a miss by
  // id, which gives 400 and 0.
  expect(types.AccountTypeInfoGetByIdx(aatDemo, 4)).toMatchObject({
    id: 0,
    leverage_max: 1,
    leverage_def: 1,
  });
  expect(types.AccountTypeInfoGetByIdx(aatReal, -1).id).toBe(0);
  // The real ids leave out 3 and 10, so the last of twelve rows has the id 14.
  expect(types.AccountTypeInfoGetByIdx(aatReal, 11).id).toBe(14);
});
