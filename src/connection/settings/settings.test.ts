/*
 * Tests the stored logins, the settings of each login, the choice of language and the escaping of
 * names against an engine with a device store in memory. Each test starts a fresh engine; a
 * restart builds another one from the memory of the first, so only what was stored survives.
 * Logons are simulated by setting login and state and sending the event, without a server.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { ConnLogin, NetState } from "../Connection";
import { setCurrentLogin } from "../logon/logins";
import { memoryOf, type Started, startEngine } from "../testing/testEngine";
import { escapeField, escapeFolder, unescapeField } from "./escape";

const NOWHERE = ["127.0.0.1:1"];

/**
 * Carries over the old device's memory, but nothing that only the old engine held.
 */
const restart = ({ device }: Started) => startEngine(NOWHERE, memoryOf(device));

/** Everything but the sockets: this user is logged in. */
async function logged({ engine }: Started, user: string): Promise<void> {
  // Login and state have to be set before the event, since loading the settings goes by both.
  setCurrentLogin(engine, new ConnLogin(user, "", true, false));
  engine.state = NetState.stLogged;
  await engine.onProcess(appEvent(ClOperType.eAuthorized));
}

let app: Started;
beforeEach(async () => {
  app = await startEngine(NOWHERE);
});

describe("logins", () => {
  const stored = () => app.device.store.get("LOGINS/logins");
  const password = (user: string) => app.device.secrets.get(user);

  test("come back with the passwords that are to be remembered, which the settings never hold", async () => {
    const { engine } = app;
    await engine.appendLogin(new ConnLogin("anna", "a-word", true, true), true);
    await engine.appendLogin(new ConnLogin("b:o|b", "b-word", false, true), false);
    await engine.appendLogin(new ConnLogin("carl", "c-word", false, false), false);
    // The password field stays blank, and the last two digits are the constructor's two flags. The
    // ":" and "|" within the second name are written as %3A and %7C, or they would split the
    // entry.
    expect(await stored()).toBe("anna::1:1|b%3Ao%7Cb::0:1|carl::0:0|");

    const again = (await restart(app)).engine;
    // Carl's password was not to be remembered, so it comes back empty.
    expect(again.logins).toEqual([
      new ConnLogin("anna", "a-word", true, true),
      new ConnLogin("b:o|b", "b-word", false, true),
      new ConnLogin("carl", "", false, false),
    ]);
    expect(again.login).toEqual(again.logins[0]);

    await again.saveCurrentLoginPass(false, "");
    expect(await password("anna")).toBeUndefined();
  });

  test("written by earlier versions lose their password to the device's own store", async () => {
    await app.device.store.set("LOGINS/logins", "anna:old:1:1|bob::0:0|junk|anna:new:0:1|");
    await app.device.store.set("LOGINS/current_login", "anna");
    const { engine } = await restart(app);
    // The second "anna" is merged into the first, and "junk", which has no fields, becomes a login
    // with an empty name.
    expect(engine.logins.map(({ user }) => user)).toEqual(["anna", "bob", ""]);
    // Of two entries with the same name, the later one gives the password and the flags.
    expect(engine.login).toEqual(new ConnLogin("anna", "new", false, true));
    expect(await stored()).toBe("anna::0:1|bob::0:0|::1:1|");
    expect(await password("anna")).toBe("new");
  });

  test("that are deleted leave no password behind, also when everything is saved at that moment", async () => {
    const { engine } = app;
    await engine.appendLogin(new ConnLogin("anna", "a", true, true), true);
    await engine.appendLogin(new ConnLogin("bob", "b", false, true), false);
    // The three calls overlap: one save begins before the deletion and one after it, and neither
    // may bring back anna's password or entry.
    await Promise.all([engine.saveSettings(), engine.deleteLogin("anna"), engine.saveSettings()]);
    expect(await password("anna")).toBeUndefined();
    expect(await stored()).toBe("bob::0:1|");
    // The remaining login becomes the current one; when the last is deleted, an empty login takes
    // its place.
    expect(engine.login.user).toBe("bob");
    await engine.deleteLogin("bob");
    expect(engine.login).toEqual(new ConnLogin("", "", true, true));
  });
});

describe("a login's settings", () => {
  test("are its own: neither overwritten by those of the next one, nor taken over by it", async () => {
    const { engine } = app;
    await logged(app, "anna");
    engine.volume_start = 500;
    engine.chart_scheme = "White";
    engine.chart_currency = 12 as InstrumentId;
    await engine.saveCommonSettings();

    engine.disconnect();
    // Bob is current from here on, but the values in memory are still anna's, because his are
    // loaded only with the logon.
    setCurrentLogin(engine, new ConnLogin("bob", "", true, false));
    engine.chart_currency = 6 as InstrumentId;
    // The app goes to the background while bob still connects.
    await engine.saveCommonSettings();
    // The save went to anna's section, and without bob's instrument: 12 stays, not 6.
    expect(await app.device.store.get("LOGIN_bob/volume_start")).toBeUndefined();
    expect(await app.device.store.get("LOGIN_anna/chart_currency")).toBe("12");

    await logged(app, "bob");
    // Bob has nothing stored, so he gets the initial values and not anna's 500 and "White".
    expect([engine.volume_start, engine.chart_scheme]).toEqual([100000, "Dark blue"]);
    await logged(app, "anna");
    expect([engine.volume_start, engine.chart_scheme]).toEqual([500, "White"]);
  });

  test("keep their chart instrument when the next login is refused and removed, or added anew", async () => {
    const { engine } = app;
    await engine.appendLogin(new ConnLogin("anna"), true);
    await logged(app, "anna");
    engine.chart_currency = 12 as InstrumentId;
    await engine.saveCommonSettings();
    // Two ways back to anna: removing the refused login, or adding her again as the current one.
    for (const goBack of [
      () => engine.deleteLogin("bob"),
      () => engine.appendLogin(new ConnLogin("anna"), true),
    ]) {
      engine.disconnect();
      await engine.appendLogin(new ConnLogin("bob"), true);
      await engine.connect();
      engine.disconnect();
      await goBack();
      await engine.saveCommonSettings();
      expect(await app.device.store.get("LOGIN_anna/chart_currency")).toBe("12");
    }
  });

  test("are there when the screens hear of the logon, which still shows as new", async () => {
    await app.device.store.set("LOGIN_anna/deviation", "7");
    let seen: unknown;
    // Records what a screen would see at the moment of the event; reading the engine after the
    // logon would not show whether the values came in time.
    app.root.react = () => {
      seen = [app.engine.deviation, app.engine.isLoginChanged()];
    };
    await logged(app, "anna");
    expect(seen).toEqual([7, true]);
    expect(app.engine.isLoginChanged()).toBe(false);
  });

  test("are not taken for those of the login that follows a deleted one", async () => {
    await app.engine.appendLogin(new ConnLogin("bob"), false);
    await app.engine.appendLogin(new ConnLogin("anna"), false);
    await logged(app, "anna");
    app.engine.volume_start = 500;
    app.engine.disconnect();
    // Bob becomes current without a logon while anna's 500 is still in memory; his own logon must
    // replace it with the initial 100000.
    await app.engine.deleteLogin("anna");
    await logged(app, "bob");
    expect(app.engine.volume_start).toBe(100000);
  });

  test("never lose the chart's instrument to a start without connection", async () => {
    await logged(app, "anna");
    app.engine.chart_currency = 12 as InstrumentId;
    await app.engine.saveCommonSettings();
    // Makes anna the current login in the store, so that the restarted engine begins with her.
    await app.engine.appendLogin(new ConnLogin("anna"), true);
    const again = await restart(app);
    expect(again.engine.isChartCurrency(6 as InstrumentId)).toBe(true);
    // The restarted engine has no connection and so holds no instrument of its own; this save has
    // to leave the stored 12 alone.
    await again.engine.saveCommonSettings();
    expect(await app.device.store.get("LOGIN_anna/chart_currency")).toBe("12");
  });
});

// 1033 is the English fallback: it is expected for Arabic, which is not taken from the device, for
// a bare "zh" and for German, which has no entry.
test.each([
  ["ru", "ru-RU", 1049],
  ["pt", "pt-BR", 1046],
  ["ar", "ar-EG", 1033],
  ["zh", "zh-Hant-HK", 1028],
  ["zh", "zh-CN", 2052],
  ["zh", "zh", 1033],
  ["de", "de-DE", 1033],
])("a first start on a device that speaks %s (%s)", async (languageCode, languageTag, language) => {
  const device = { locales: [{ languageCode, languageTag }] };
  const first = await startEngine(NOWHERE, { device });
  expect(first.engine.getLanguage()).toBe(language);
  // A choice made by hand must win over the same device locale at the next start.
  await first.engine.setLanguage(1066);
  const second = await startEngine(NOWHERE, { device, ...memoryOf(first.device) });
  expect(second.engine.getLanguage()).toBe(1066);
});

// Names that look escaped are the hard cases: "%3A" is written as "%253A", so that reading gives
// back "%3A" and not ":".
test.each(["anna", "a:b", "a|b", "%3A", "%", "%%3a:%25", "a%2", "ä/ö", ""])(
  "the name %j survives",
  (name) => {
    expect(unescapeField(escapeField(name))).toBe(name);
    expect(escapeField(name)).not.toMatch(/[:|]/);
  },
);

test("every user has a folder of the documents, and none another's", () => {
  // Some names equal the escaped form of others: "a/b" becomes "a%2Fb", so the user "a%2Fb" has to
  // become "a%252Fb" to get a different folder.
  const users = ["12345", ".", "..", "%2E", "a/b", "a%2Fb", "a%252Fb", "..\\x", "..x"];
  const folders = users.map(escapeFolder);
  expect(new Set(folders).size).toBe(users.length);
  expect(folders[0]).toBe("12345");
  for (const folder of folders) expect(folder).not.toMatch(/[/\\]|^\.{1,2}$/);
});
