/*
 * Checks what makes the in-app browser close, what it offers to save and which file names are
 * accepted. The tests drive Browser directly, without a view, and watch the cancel mock and the
 * list of opened addresses. Settings are loaded before a browser is built.
 */
import { expect, test, vi } from "vitest";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import type { NodePlatformOptions } from "#/platform/node";
import { Browser } from "./Browser";
import { newSettings } from "./testing";
import { webDownloadFile } from "./utilities";

async function newBrowser(device?: NodePlatformOptions) {
  const { settings, opened } = newSettings(device);
  await settings.init();
  const cancel = vi.fn();
  return {
    browser: new Browser({ url: "https://news.test/", lkSettings: settings, cancel }),
    cancel,
    opened,
  };
}

test("an external page leaves it open, a deep link closes it, an inner page closes it on the next turn", async () => {
  const { browser, cancel, opened } = await newBrowser();
  const urls = ["https://my.d1.test/en/metatrader4-webterminal", "https://talk.test/", "https://my.d1.test/"];
  // False keeps the view from loading the address itself; all three belong elsewhere.
  expect(urls.map((url) => browser.filterRequest(url))).toEqual([false, false, false]);
  // Two addresses were opened outside, yet cancel ran once, with "". The third address is not in
  // cancel's calls yet, since its call waits in a timer.
  expect([opened, cancel.mock.calls]).toEqual([urls.slice(0, 2), [[""]]]);
  await vi.waitFor(() => expect(cancel).toHaveBeenLastCalledWith(urls[2]));
});

test.each([
  ["android", ""],
  ["ios", "https://news.test/my.documents"],
] as const)("on %s a page that only looks like a file stays, with %j to save", async (os, toSave) => {
  const { browser, cancel } = await newBrowser({ device: { os } });
  const url = "https://news.test/my.documents";
  // This address ends like a file name but has loaded as a page, so cancel must not be called on
  // either system.
  browser.onNavigationStateChange({ url, certain: true, loading: false, failed: false, canGoBack: false });
  expect([browser.downloadUrl, cancel.mock.calls]).toEqual([toSave, []]);
});

test("a download closes it once it is saved, a failed one says so, and a late one closes nothing", async () => {
  // The first download fails, and the later ones succeed.
  const download = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true);
  const { browser, cancel } = await newBrowser({ download });
  const url = "https://news.test/files/a.pdf?year=1";
  await browser.onDownloadFile(url);
  // The name in the message is what follows the last slash, query included.
  expect(openDialogs()).toMatchObject([{ text: "a.pdf?year=1 download failed" }]);
  dismissTopDialog();
  expect(cancel).not.toHaveBeenCalled();

  await browser.onDownloadFile(url);
  // From here the browser counts as closed, so the third download, though saved, must not add a
  // second call of cancel.
  browser.removed();
  await browser.onDownloadFile(url);
  expect(cancel).toHaveBeenCalledOnce();
});

test("only a plain file name is downloaded", async () => {
  newSettings({ download: async () => true });
  // Two dots alone are refused, but "..a" is an ordinary name; it gives the single 0 at the end.
  const names = ["", ".", "..", "a/b", "a\\b", "a\nb", "..a"];
  const results = await Promise.all(names.map((name) => webDownloadFile("https://news.test/a", name)));
  expect(results).toEqual([-1, -1, -1, -1, -1, -1, 0]);
});
