/*
 * Checks where addresses are sent, first by the built-in table, then by a remote file with
 * patterns of its own. Both tests wait for `init`, since there are no rules before it.
 */
import { expect, test } from "vitest";
import { destinationOf } from "./filter";
import { newSettings, remoteFile } from "./testing";

// Hosts are compared whole: pay.test is listed, yet sub.pay.test is a stranger. A terminal's
// pattern allows one path segment before the name, so /ru/ matches and /a/b/ does not.
test.each([
  // address, in the personal area, in the browser, in a frame
  ["https://MY.d3.test/en", "here", "account", "here"],
  ["https://chat.d1.test/", "here", "account", "here"],
  ["https://pay.test/", "here", "account", "here"],
  ["https://sub.pay.test/", "browser", "here", "here"],
  ["https://myd1.test/", "browser", "here", "here"],
  ["https://my.d1.test@evil.test/", "browser", "here", "here"],
  ["https://my.d1.test/ru/metatrader5-webterminal?a=b#c", "system", "system", "nowhere"],
  ["https://my.d1.test/a/b/metatrader5-webterminal", "here", "account", "here"],
  ["https://my.d1.test/go?to=talk.test", "app", "app", "nowhere"],
  ["about:blank", "nowhere", "here", "here"],
  ["ftp://my.d1.test/", "nowhere", "nowhere", "nowhere"],
  ["https://[", "nowhere", "nowhere", "nowhere"],
])("%s", async (url, ...destinations) => {
  const { settings } = newSettings();
  await settings.init();
  const views = ["account", "browser", "frame"] as const;
  expect(views.map((view) => destinationOf(url, settings, view))).toEqual(destinations);
});

test("ignoring comes first; a bad pattern ends that list but is skipped among the external ones", async () => {
  const { settings, sites } = newSettings();
  sites["d2.test"] = remoteFile({
    Ignore_URLs: ["/a$", "(", "/b$"],
    ExtBrowser_URLs: ["(", "/[ab]$", "^https"],
  });
  await settings.init();
  // For b, "(" ends the ignoring before "/b$" is reached, and "/[ab]$" sends it to the system.
  // "^https" misses c, as patterns see new.test/c without its scheme.
  const destinations = ["a", "b", "c"].map((path) =>
    destinationOf(`https://new.test/${path}`, settings, "account"),
  );
  expect(destinations).toEqual(["nowhere", "system", "here"]);
});
