/*
 * Checks how Recipients walks its screens: in the order they joined, over registrations that
 * change during the walk, and up to the first one that claims the event. The first test logs the
 * names as they are asked; the second uses mocks to count warnings and to see who was left out.
 */
import { expect, test, vi } from "vitest";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { Recipients } from "./Recipients";

const event = appEvent(ClOperType.eQuote);

test("a walk survives screens that leave, rejoin and arrive meanwhile", async () => {
  const recipients = new Recipients();
  const asked: string[] = [];
  const screen = (name: string, act = () => {}) => ({
    async onProcess() {
      asked.push(name);
      act();
      return false;
    },
  });
  const a = screen("a", () => {
    // Without this stop the screen would rejoin at the end each time it is asked, and the walk
    // would not end.
    if (asked.length > 1) return;
    recipients.removeRecipient(a);
    recipients.addRecipient(a);
  });
  const b = screen("b", () => recipients.removeRecipient(c));
  const c = screen("c");
  const e = screen("e");
  for (const one of [a, b, c, e, e]) recipients.addRecipient(one);

  await recipients.process(event);
  expect(asked.join(" ")).toBe("a b e e a");

  asked.length = 0;
  // Takes out one of the two registrations of e, so the other is still asked.
  recipients.removeRecipient(e);
  await recipients.process(event);
  expect(asked.join(" ")).toBe("b e a");
});

test("the first to claim ends the walk, and a screen that fails does not", async () => {
  const warn = vi.fn();
  setPlatform(createNodePlatform({ warn }));
  const recipients = new Recipients();
  const late = { onProcess: vi.fn(() => false) };
  recipients.addRecipient({
    onProcess() {
      throw new Error("broken");
    },
  });
  recipients.addRecipient({ onProcess: () => Promise.reject(new Error("broken too")) });
  recipients.addRecipient({ onProcess: async () => true });
  recipients.addRecipient(late);

  expect(await recipients.process(event)).toBe(true);
  expect(late.onProcess).not.toHaveBeenCalled();
  // One warning for the throw and one for the rejected promise.
  expect(warn).toHaveBeenCalledTimes(2);
});
