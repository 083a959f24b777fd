/*
 * Runs `init` on devices whose sites are plain strings, then reads the outcome from the getters
 * and from the list of fetched addresses. `newSettings` replaces the platform, so a test calls it
 * before touching `platform.files`. A site without an entry fails, which leaves the built-in or
 * saved settings in use.
 */
import { describe, expect, test } from "vitest";
import { LANG_CHINESE_TRADITIONAL, LANG_ENGLISH, LANG_FARSI, LANG_RUSSIAN, LANG_TURKISH } from "#/core/enums";
import { platform } from "#/platform";
import { newSettings, remoteFile, web } from "#/web/testing";

/**
 * Has to equal the path that `LkSettings` builds, or the texts written here would not be read
 * back.
 */
const SAVED = "/documents/webSettings.dat";

describe("the built-in tables", () => {
  // The digits are the domains in the order their files are asked for: the broker's build starts
  // with its first, the others with the second. No site answers, so all four are tried.
  test.each([
    ["com.quilo.terminal", "android", 11003, "1234", "zeplo_android_settings1"],
    ["com.quilo.terminal.ios", "ios", 21003, "1234", "zeplo_ios_settings1"],
    ["quilo.box", "android", 12003, "2134", "zeplo_android_settings2"],
    ["quilo.box", "ios", 22003, "2134", "zeplo_ios_settings2"],
  ] as const)("%s on %s", async (package_id, os, version, order, file) => {
    const { settings, fetched } = newSettings({ device: { os }, resources: { package_id } });
    expect([settings.flVersion(), settings.realAccountUrl()]).toEqual([0, ""]);
    await settings.init();
    expect(settings.flVersion()).toBe(version);
    expect(fetched).toEqual([...order].map((n) => `https://d${n}.test/mobile_apps/${file}.json`));
  });

  // `base` differs from `home` in English alone: the table has no English list, and its default
  // home page carries no language while its other default pages carry /en.
  test.each([
    ["com.quilo.terminal", LANG_ENGLISH, "https://my.d1.test", "https://my.d1.test/en"],
    ["com.quilo.terminal", LANG_FARSI, "https://my.d3.test/fa"],
    ["com.quilo.terminal", LANG_TURKISH, "https://my.d4.test/tr"],
    ["quilo.box", LANG_FARSI, "https://my.d2.test/fa"],
    ["quilo.box", LANG_CHINESE_TRADITIONAL, "https://my.d2.test/zh_TW"],
  ])("the pages of %s in language %d", async (package_id, language, home, base = home) => {
    const { settings } = newSettings({ resources: { package_id } }, language);
    await settings.init();
    expect([
      settings.getHomeUrl(),
      settings.realAccountUrl(),
      settings.depositUrl(),
      settings.withDrawUrl(),
    ]).toEqual([home, `${base}/accounts/create-account/real`, `${base}/deposits`, `${base}/withdrawal`]);
  });

  test("a missing domain stands for the first; without any there are no settings", async () => {
    const one = newSettings({ resources: { web: { domains: [web.domains[0]] } } });
    await one.settings.init();
    expect(one.settings.getHomeUrl()).toBe("https://my.d1.test");
    const none = newSettings({ resources: { web: undefined } });
    await none.settings.init();
    expect([none.settings.getHomeUrl(), none.fetched]).toEqual(["", []]);
  });
});

describe("the saved copy", () => {
  // A copy gives way to the built-in table when that is strictly newer: 12003 stays, 12002 is
  // replaced. One without a version stays too, as it cannot be compared, and the first of two keys
  // that differ in case wins.
  test.each([
    ['{"ver":12003,"home_url":"https://saved.test"}', "https://saved.test"],
    ['{"Home_URL":"https://saved.test","HOME_URL":"https://second.test"}', "https://saved.test"],
    ['{"Ver":12002,"Home_URL":"https://saved.test"}', "https://my.d2.test"],
    ["[1]", "https://my.d2.test"],
    ["{", "https://my.d2.test"],
  ])("%s gives %s", async (saved, home) => {
    const { settings } = newSettings();
    // This run stores the hosts; without them the next would not read the copy at all.
    await settings.init();
    await platform.files.writeText(SAVED, saved);
    await settings.init();
    expect(settings.getHomeUrl()).toBe(home);
    expect(await platform.files.readText(SAVED)).toContain(home);
  });

  test("keeps a remote file over a restart, until the broker's hosts are edited", async () => {
    const first = newSettings();
    first.sites["d2.test"] = remoteFile();
    await first.settings.init();
    // Taken before `versionWith` installs another platform, so that each later device finds what
    // the first one saved. Its own sites are empty: 30000 can come from the copy alone.
    const { files, store } = platform;
    const versionWith = async (hosts: typeof web) => {
      const { settings } = newSettings({ files, store, resources: { web: hosts } });
      await settings.init();
      return settings.flVersion();
    };
    expect(await versionWith(web)).toBe(30000);
    expect(await versionWith({ ...web, services: [] })).toBe(12003);
  });

  test("is not needed", async () => {
    const { settings, sites } = newSettings();
    // The settings are put to use before they are written, so a failed write costs the copy and
    // not the run.
    platform.files.writeText = () => Promise.reject(new Error("The disk is full"));
    sites["d2.test"] = remoteFile();
    await settings.init();
    expect(settings.flVersion()).toBe(30000);
  });
});

describe("a remote file", () => {
  // Each file fails one check and d1.test is asked next. Its 20000 beats the built-in 12003, so
  // the search stops after two requests.
  test.each([
    ["no JSON", "<html>"],
    ["the same version", remoteFile({ Ver: 12003 })],
    ["a version in quotes", remoteFile({ Ver: "30000" })],
    ["no deposit page", remoteFile({ DepositReal_URL: undefined })],
    ["a script for a page", remoteFile({ Home_URL: "javascript:alert(1)" })],
    ["no list of domains", remoteFile({ Internal_Domains: "new.test" })],
    ["a home page without its language", remoteFile({ Home_URL_lang: [{ URL: "https://new.test/ru" }] })],
  ])("with %s gives way to the next, which ends the search", async (_, text) => {
    const { settings, sites, fetched } = newSettings();
    sites["d2.test"] = text;
    sites["d1.test"] = remoteFile({ Ver: 20000 });
    await settings.init();
    expect([settings.flVersion(), fetched.length]).toEqual([20000, 2]);
  });

  test("is read in any case, without its white space and its bad entries", async () => {
    const { settings, sites } = newSettings({}, LANG_RUSSIAN);
    const DepositReal_URL_lang = [
      null,
      { Lang: 5 },
      { Lang: "ru", URL: "file:///etc" },
      { Lang: "rú", URL: "https://new.test/ r\u00a0u" },
      { Lang: "ru", URL: "https://new.test/later" },
    ];
    // Lower case reaches keys and values alike. "rú" equals "ru" as accents are ignored, its
    // address loses both kinds of space, and it wins over /later by coming first; the file:
    // address is passed over.
    sites["d2.test"] = remoteFile({ DepositReal_URL_lang }).toLowerCase();
    await settings.init();
    expect([settings.depositUrl(), settings.withDrawUrl()]).toEqual([
      "https://new.test/ru",
      "https://new.test/out",
    ]);
  });

  test("serves its addresses from the next run on, up to the first gap; its call for an update lasts until then", async () => {
    const { settings, sites, fetched } = newSettings();
    sites["d2.test"] = remoteFile({ Web_Support_Ver: 2, Settings_File_URL3: "https://third.test/" });
    await settings.init();
    expect(settings.isWebVerSupported()).toBe(false);
    // Starts from the saved 30000 and asks for the file's own first address, which fails. There is
    // no second key, so the third is not reached, and with no file taken the flag stays true.
    await settings.init();
    expect(settings.isWebVerSupported()).toBe(true);
    expect(fetched.slice(1)).toEqual(["https://new.test/file"]);
  });
});
