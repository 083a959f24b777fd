import { expect, test } from "vitest";
import { openTerminal } from "./support/journey";

test("the first screen shows", async () => {
  const terminal = await openTerminal();
  await terminal.shot("first-screen");
  expect(await terminal.page.title()).toBe("Quilo");
});
