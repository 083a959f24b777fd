import { expect, it } from "vitest";
import { apart } from "./apart";

const cases: [string, { at: number; weight?: number }[], number[]][] = [
  ["stay where there is room", [{ at: 50 }, { at: 10 }, { at: 20 }], [50, 10, 20]],
  ["share the way", [{ at: 30 }, { at: 30 }, { at: 30 }], [20, 30, 40]],
  ["push others in turn", [{ at: 0 }, { at: 8 }, { at: 10 }, { at: 40 }], [-4, 6, 16, 40]],
  ["give way to a firm one", [{ at: 31 }, { at: 30, weight: 1e9 }, { at: 29 }], [40, 30, 20]],
];

it.each(cases)("labels %s", (_, places, expected) => {
  const result = apart(
    places.map(({ at, weight = 1 }) => ({ at, weight })),
    10,
  );
  expect(result).toEqual(expected.map((at) => expect.closeTo(at, 3)));
});
