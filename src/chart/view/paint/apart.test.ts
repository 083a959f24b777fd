/*
 * Runs `apart` for labels of size 10 in a margin from 0 to 100 and compares the places, which come
 * back in input order.
 */
import { expect, it } from "vitest";
import { apart } from "./apart";

const cases: [string, number[], (number | undefined)[]][] = [
  ["stay where there is room", [50, 10, 20], [50, 10, 20]],
  ["give way to the first, each to its own side", [30, 31, 29], [30, 40, 20]],
  ["are left out rather than stand far from their line", [30, 31, 32, 45], [30, 40, undefined, 50]],
  ["do not squeeze between two others", [30, 45, 38], [30, 45, undefined]],
  ["stay within the margin", [1, 99, 0], [5, 95, undefined]],
];

it.each(cases)("labels %s", (_, lines, expected) => {
  // In the third case 32 would need place 50, 18 away, so it is left out.
  expect(apart(lines, 10, { from: 0, to: 100 })).toEqual(expected);
});
