/*
 * Checks which page the personal area loads and remembers across logons, reconnections and
 * disconnections. A mock view records the loads, while the tests play the web view's part by
 * reporting page states themselves. Several tests hold back the await on the settings to let
 * something else happen during loading.
 */
import { expect, test, vi } from "vitest";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { PersonalArea } from "./PersonalArea";
import { newSettings, remoteFile } from "./testing";

const HOME = "https://my.d2.test";
const DEPOSIT = "https://my.d2.test/en/deposits";

/** As at a logon: the settings have been loaded once. */
async function newArea() {
  const device = newSettings();
  await device.settings.init();
  const area = new PersonalArea({ lkSettings: device.settings, webBrowser() {} });
  const view = { load: vi.fn(), back: vi.fn(), reload: vi.fn() };
  area.attach(view);
  // Reports a page that has finished loading without failure, unless state overrides that; it
  // stands in for the view, whose load does nothing.
  const reach = (url: string, state = {}) =>
    area.onStateChanged({ url, certain: true, loading: false, failed: false, canGoBack: false, ...state });
  return { ...device, area, view, reach };
}

test("a logon opens the home page; a reconnection leaves the page on show alone, also a failed one with its bar", async () => {
  const { area, view, reach } = await newArea();
  await area.initLkSettings();
  reach(DEPOSIT, { failed: true });
  await area.initLkSettings();
  // Two calls of initLkSettings, one load: the second found a page on show and left it, error
  // included.
  expect(view.load.mock.calls).toEqual([[HOME]]);
  expect(area).toMatchObject({ url: DEPOSIT, error: true });
});

test("a page that is asked for while the settings load wins over the home page", async () => {
  const { area, view, settings } = await newArea();
  // Not awaited yet, so the deposit page is asked for while loading is under way; the home page
  // must then not be loaded at all.
  const loaded = area.initLkSettings();
  area.updatePageState(settings.depositUrl());
  await loaded;
  expect(view.load.mock.calls).toEqual([[DEPOSIT]]);
});

test("a disconnection forgets the page, whatever arrives after it", async () => {
  const { area, reach } = await newArea();
  reach(DEPOSIT, { canGoBack: true });
  const loaded = area.initLkSettings();
  area.onProcess(appEvent(ClOperType.eTotalDisconnected));
  // A page state that comes after the disconnection must not bring the address back, nor may the
  // settings that finish loading next.
  reach(DEPOSIT);
  await loaded;
  expect(area).toMatchObject({ ready: false, url: "" });
  expect(area.onBackPressed()).toBe(false);
});

test("a deposit page for the system's browser opens there each time, and is not the area's page", async () => {
  const { area, sites, settings, opened } = await newArea();
  // Must be in place before the settings load; its pattern matches addresses that end in "/in", as
  // the deposit page does here.
  sites["d2.test"] = remoteFile({ ExtBrowser_URLs: ["/in$"] });
  await area.initLkSettings();
  area.updatePageState(settings.depositUrl());
  // Asked twice on purpose: the second request must open the system's browser again, though the
  // address is the same.
  area.updatePageState(settings.depositUrl());
  expect(opened).toEqual(["https://new.test/in", "https://new.test/in"]);
  // The area's own address is still the home page.
  expect(area.url).toBe("https://new.test/");
});

test("a file that calls for a newer app is heeded until the next logon", async () => {
  const { area, sites } = await newArea();
  sites["d2.test"] = remoteFile({ Web_Support_Ver: 2 });
  await area.initLkSettings();
  expect(area.versionSupported).toBe(false);
  await area.initLkSettings();
  expect(area.versionSupported).toBe(true);
});
