/*
 * Plays the device's back key through a fake platform and records who is asked. Handlers and
 * dialogs are added and removed step by step, and each press starts with an empty record, so the
 * expected text is the exact order of that press.
 */
import { expect, test } from "vitest";
import { setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { addBackHandler, addModalBack, pressBack, setRootBackHandler } from "./backKeys";

test("the back key goes to the top dialog alone, then to the newest screen that wants it, and last to the root", () => {
  let deviceKey = () => {};
  setPlatform(
    createNodePlatform({
      onBackKey(handler) {
        deviceKey = handler;
        return () => {};
      },
    }),
  );
  const asked: string[] = [];
  const screen = (name: string, taken: boolean) =>
    addBackHandler(() => {
      asked.push(name);
      return taken;
    });
  const press = () => {
    asked.length = 0;
    deviceKey();
    return asked.join(" ");
  };

  const leaveFirst = screen("first", true);
  // Hooked after the first screen, as at the start of the app, and still the last one asked.
  const unhook = setRootBackHandler(() => asked.push("root"));
  const leaveSecond = screen("second", false);
  expect(press()).toBe("second first");

  const closeMessage = addModalBack(50, () => asked.push("message"));
  // Opened later but on a lower layer, so the message at 50 still gets the key first.
  const closeDialog = addModalBack(10, () => asked.push("dialog"));
  // Joins and leaves at once while dialogs are open, which must not disturb their order.
  screen("beneath the dialogs", true)();
  expect(press()).toBe("message");
  closeMessage();
  expect(press()).toBe("dialog");
  closeDialog();

  leaveFirst();
  expect(press()).toBe("second root");
  leaveSecond();
  unhook();
  // Called directly, since press would empty the record: the unchanged text shows that nobody was
  // asked.
  pressBack();
  expect(asked.join(" ")).toBe("second root");
});
