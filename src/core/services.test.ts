/*
 * Exercises settings, dialogs, resource lookup and language switching against a Node platform,
 * which single tests swap for one whose store or URL opener fails or whose calls are recorded. The
 * current platform, the open dialogs and the current language outlive a test. The set-up renews
 * the first two but leaves the language, so the tests that expect English texts stand before those
 * that switch it.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { type Platform, platform, setPlatform } from "#/platform";
import { createNodePlatform } from "#/platform/node";
import { confirmationBox, dismissTopDialog, messageBox, openDialogs, systemMessage } from "./dialogs";
import { loadCompany, OpenURLFunc } from "./resources";
import {
  getSettingBool,
  getSettingFloat,
  getSettingInt,
  getSettingList,
  getSettingValue,
  setSettingBool,
  setSettingFloat,
  setSettingInt,
  setSettingValue,
} from "./settings";
import { isRTL, loadString, setI18nConfig, textCollator } from "./strings";

const use = (device: Platform): void => setPlatform(device);

beforeEach(() => {
  use(createNodePlatform({ resources: { company_name: "Broker" } }));
  while (openDialogs().length > 0) dismissTopDialog();
});

test("settings come back as they were stored, and as the default when they were not", async () => {
  expect([
    await getSettingValue("S", "a", "x"),
    await getSettingBool("S", "a", true),
    await getSettingInt("S", "a", 7),
    await getSettingFloat("S", "a", 0.5),
    await getSettingList("S", "a", "x|y"),
  ]).toEqual(["x", true, 7, 0.5, ["x", "y"]]);

  // Beyond the signed 32-bit range: the setter cuts with Math.trunc, where a bitwise cut would
  // store -1.
  await setSettingInt("S", "int", 4294967295);
  await setSettingInt("S", "int", undefined);
  await setSettingFloat("S", "float", 0.1);
  await setSettingBool("S", "flag", false);
  // An empty name makes a key too, and the empty part between two bars comes back as an item.
  await setSettingValue("S", "", "a||b");
  expect([await platform.store.get("S/int"), await platform.store.get("S/float")]).toEqual([
    "4294967295",
    "0.1",
  ]);
  expect([
    await getSettingInt("S", "int", 0),
    await getSettingFloat("S", "float", 0),
    await getSettingBool("S", "flag", true),
    await getSettingList("S", "", ""),
  ]).toEqual([4294967295, 0.1, false, ["a", "", "b"]]);

  // Reading stops at the first character that is no digit, leading zeros do not matter, and a text
  // that begins with no number gives the default 5.
  for (const [stored, number] of [
    ["12.7", 12],
    ["0012", 12],
    ["x", 5],
  ] as const) {
    await setSettingValue("S", "n", stored);
    expect(await getSettingInt("S", "n", 5)).toBe(number);
  }
  await setSettingValue("S", "flag", "true");
  // Just "1" counts as true; any other stored text is false, even against a default of true.
  expect(await getSettingBool("S", "flag", true)).toBe(false);
});

test("a broken store stops nobody", async () => {
  const fail = async () => {
    throw new Error("disk full");
  };
  // The failed write ends in platform.warn, which is silenced here; the read then gives its own
  // default 3, not the 1.
  use(createNodePlatform({ store: { get: fail, set: fail }, warn: () => {} }));
  await setSettingInt("S", "a", 1);
  expect(await getSettingInt("S", "a", 3)).toBe(3);
});

test("a later dialog replaces messages and questions, and stands on the server's messages", async () => {
  const answers: string[] = [];
  const ask = () =>
    confirmationBox(
      "Sure?",
      "No",
      "Yes",
      () => answers.push("no"),
      () => answers.push("yes"),
    );
  ask();
  messageBox("first");
  messageBox("second");
  // toMatchObject compares array lengths too, so this also proves that the question and the first
  // message are gone.
  expect(openDialogs()).toMatchObject([{ kind: "message", title: "Error", text: "second", button: "OK" }]);

  await systemMessage([{ id: "1", body: "Maintenance" }]);
  expect(openDialogs()).toMatchObject([{ kind: "serverMessages", title: "Broker message(s)" }]);

  ask();
  const [, question] = openDialogs();
  if (question.kind === "question") question.answerYes();
  expect([answers, openDialogs().length]).toEqual([["yes"], 1]);

  // Dismissing a question runs neither callback: answers still holds the one "yes", and the
  // server's messages stay open.
  ask();
  dismissTopDialog();
  expect([answers, openDialogs().length]).toEqual([["yes"], 1]);
});

test("says so when an address cannot be opened", async () => {
  use(createNodePlatform({ openUrl: () => Promise.reject(new Error("refused")) }));
  await OpenURLFunc("javascript:alert(1)");
  expect(openDialogs()).toMatchObject([{ text: "Don't know how to open this URL: javascript:alert(1)" }]);
});

test("asks the package in the tag that its system knows", async () => {
  for (const [os, tag] of [
    ["ios", "zh-Hant"],
    ["android", "zh-rTW"],
  ] as const) {
    const device = createNodePlatform({ device: { os } });
    const get = vi.spyOn(device.resources, "get").mockResolvedValue("");
    use(device);
    await loadCompany("def_addr_list_demo", "zh-rTW");
    expect(get).toHaveBeenCalledWith("def_addr_list_demo", tag);
  }
});

test("no text is ever a bare key", () => {
  expect(loadString("IDS_SHOW_ASK_LINE")).toBe("Show Ask line");
  expect(loadString("IDS_WAIT")).toBe("Waiting");
  expect(loadString("IDS_NO_SUCH_KEY")).toBe("");
});

test("a language switch turns the layout and restarts, unless the app is starting", async () => {
  const calls: unknown[] = [];
  use(
    createNodePlatform({
      // Both callbacks write to one list, so the order is checked as well: the layout turns before
      // the restart.
      setRightToLeft: (on) => calls.push(on),
      restart: () => calls.push("restart"),
      warn: () => {},
    }),
  );
  await setI18nConfig({ languageTag: "fa", isRTL: true }, true);
  expect([isRTL(), calls]).toEqual([true, [true]]);
  expect(loadString("IDS_WAIT")).toBe("در انتظار");
  await setI18nConfig({ languageTag: "en", isRTL: false });
  // Choosing the language already in use still sets the layout and restarts again.
  await setI18nConfig({ languageTag: "en", isRTL: false });
  expect([isRTL(), calls]).toEqual([false, [true, false, "restart", false, "restart"]]);
});

test.each(["en", "ru", "es", "ja", "vi", "tr", "pt", "fr", "fa", "ar", "zh-rTW", "zh-rCN"])(
  "sorts in %s, whatever case and accents",
  async (languageTag) => {
    await setI18nConfig({ languageTag, isRTL: false }, true);
    // Intl throws on a tag like zh-rTW, so both Chinese rows also depend on the mapping in
    // webLanguageTag.
    expect(textCollator().compare("Décès", "deces")).toBe(0);
  },
);
