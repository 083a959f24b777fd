/*
 * Checks the translation between real and relayed addresses in both directions, for single
 * addresses and inside longer texts, with one view of one app host as the fixed frame.
 */
import { expect, test } from "vitest";
import { RelayedNames, withRealAddresses } from "./relayedNames";

const names = new RelayedNames("quilo.localhost:4400", "account");
const END = "account.quilo.localhost:4400";

// The letter tells https from http, and a port follows it only where the parsed URL keeps one:
// https on 8443 gives s8443, http on 443 gives h443.
test.each([
  ["https://my.site.example:8443/a?b=c#d", `http://my.site.example.s8443.${END}/a?b=c#d`],
  ["https://site.example/", `http://site.example.s.${END}/`],
  ["http://site.example//other.example/", `http://site.example.h.${END}//other.example/`],
  ["http://203.0.113.5:443/", `http://203.0.113.5.h443.${END}/`],
  ["https://a.s.browser.example/", `http://a.s.browser.example.s.${END}/`],
])("%s is relayed and comes back the same", (real, relayed) => {
  expect(names.toRelayed(real)?.href).toBe(relayed);
  expect(names.toRelayed(relayed)?.href).toBe(relayed);
  expect(names.toReal(relayed)?.href).toBe(real);
});

test("sockets are relayed; what is not on the web is not", () => {
  expect(names.toRelayed("wss://site.example/feed")?.href).toBe(`ws://site.example.s.${END}/feed`);
  for (const address of ["", "/a", "file:///etc/passwd", "javascript:1", "http://[::1]/", "about:blank"]) {
    expect(names.toRelayed(address), address).toBeUndefined();
  }
});

test("a site has one relayed origin in a view, and nothing else passes for it", () => {
  for (const host of [
    `site.example.s443.${END}`,
    `site.example.s08443.${END}`,
    `site.example.s99999.${END}`,
    `2130706433.h.${END}`,
    `site.example.${END}`,
    "site.example.s.browser.quilo.localhost:4400",
    "site.example.s.account.quilo.localhost:4401",
    "site.example.s.account.quilo.localhost.evil.example",
  ]) {
    expect(names.toReal(`http://${host}/`), host).toBeUndefined();
  }
});

test("relayed addresses in a text become the real ones, encoded as they were", () => {
  const forms = [
    (address: string) => address,
    (address: string) => `to=${encodeURIComponent(address)}&x=1`,
    (address: string) => encodeURIComponent(encodeURIComponent(address)),
    (address: string) => JSON.stringify({ address }).replaceAll("/", "\\/"),
  ];
  // The new port takes the encoding of the colon after the scheme: %3A4400 goes and %3A8443 comes.
  for (const form of forms) {
    const text = form(`http://site.example.s8443.${END}/done`);
    expect(withRealAddresses(text)).toBe(form("https://site.example:8443/done"));
  }
});
