/*
 * Checks how site policies and page markup are translated for one https page shown at its relayed
 * origin. The tables compare exact output, so the order of sources and directives counts as well.
 * The remaining tests hold the limits that keep one page from occupying the thread: length,
 * abandoned requests and markup that never closes.
 */
import { expect, test } from "vitest";
import { RelayedNames } from "#/platform/relayedNames";
import { rewritePage } from "./html";
import { translatePolicies } from "./policy";

/**
 * In relayed names "s" marks an https origin and "h" a plain one. A port other than the scheme's
 * own follows the letter, so 8443 gives "s8443".
 */
const place = {
  names: new RelayedNames("quilo.localhost:1", "account"),
  url: new URL("https://my.bank.example/a"),
};
/** "~" stands for the end of the relayed names. */
const long = (text: string) => text.replaceAll("~", place.names.ending);
const HOST = "http://my.bank.example.s~/.quilo/";

// Rows with 'none' show that it has to go once a source is added, since it only counts alone. In
// the IMG-SRC row the first of two equal directives wins whatever its case, as browsers read it.
test.each([
  ["img-src 'self' data:", "img-src 'self' data: https://my.bank.example"],
  ["img-src https: *", "img-src https: * http://*.s~"],
  ["img-src *.cdn.example:8443/a/", "img-src *.cdn.example:8443/a/ http://*.cdn.example.s8443~/a/"],
  ["img-src http://a.example:80", "img-src http://a.example:80 http://a.example.h~ http://a.example.s~"],
  ["connect-src wss://feed.example", `connect-src wss://feed.example ws://feed.example.s~ ${HOST}`],
  ["default-src 'none'", `default-src 'none'; connect-src ${HOST}; script-src 'nonce-N'`],
  ["script-src 'unsafe-inline'", `script-src 'unsafe-inline' ${HOST}`],
  ["script-src 'unsafe-inline' 'strict-dynamic'", "script-src 'unsafe-inline' 'strict-dynamic' 'nonce-N'"],
  ["script-src 'none'; script-src-elem 'none'", "script-src 'none'; script-src-elem 'nonce-N'"],
  ["frame-ancestors 'none'", "frame-ancestors http://quilo.localhost:1"],
  ["frame-ancestors a.example", "frame-ancestors a.example http://a.example.s~ http://quilo.localhost:1"],
  ["IMG-SRC 'none'; img-src *; report-uri /r; upgrade-insecure-requests", "img-src 'none'"],
  ["sandbox allow-forms, script-src 'none'", "sandbox allow-forms, script-src 'nonce-N'"],
])("the policy %s", (policy, translated) => {
  expect(translatePolicies(policy, place, "N")).toBe(long(translated));
});

/**
 * Latin-1 both ways keeps one letter per byte, so \xE9 has to come out unchanged.
 */
const rewritten = async (page: string) =>
  (await rewritePage(Buffer.from(page, "latin1"), "<S>", place, new AbortController().signal)).toString(
    "latin1",
  );

// The page's own site, bank.example, is turned in links; cdn.example only gains a scheme, while a
// frame is turned for any site. Text inside a script stays as it is.
test.each([
  ["<!-- a -->\n<!DOCTYPE html><script>\xE9</script>", "<!-- a -->\n<!DOCTYPE html><S><script>\xE9</script>"],
  ['<a href="https://bank.example/x">', '<S><a href="http://bank.example.s~/x">'],
  ["<img src=//cdn.example/x>", "<S><img src=https://cdn.example/x>"],
  ["<iframe src='https://pay.example'>", "<S><iframe src='http://pay.example.s~'>"],
  ['<a href="https://bank.example@evil.example/">', '<S><a href="https://bank.example@evil.example/">'],
  [
    `<script src="https://bank.example/s">'<a href="https://bank.example/">'</script>`,
    `<S><script src="http://bank.example.s~/s">'<a href="https://bank.example/">'</script>`,
  ],
  [
    `<meta http-equiv="Content-Security-Policy" content="img-src 'self'">`,
    `<S><meta http-equiv="Content-Security-Policy" content="img-src 'self' https://my.bank.example">`,
  ],
])("the page %s", async (page, result) => {
  expect(await rewritten(page)).toBe(long(result));
});

// The first policy fails by its 1002 words, not its length. With 900 repeats one tag passes, but
// twenty of about 1860 letters exceed the 32768 allowed for a whole page.
test("there is a limit for a policy, and one for all in a page", async () => {
  expect(() => translatePolicies(`img-src ${"a ".repeat(1000)}`, place)).toThrow("too long");
  const long = `<meta http-equiv="Content-Security-Policy" content="img-src ${"a ".repeat(900)}">`;
  await rewritten(long);
  await expect(rewritten(long.repeat(20))).rejects.toThrow("too long");
});

// The 4 MiB are worked through in pieces of 32768 letters; the abort lands in a pause between them
// and is noticed at the next check.
test("a page for which nobody waits any more costs nothing more", async () => {
  const left = new AbortController();
  const page = rewritePage(Buffer.alloc(1 << 22, "<a>"), "<S>", place, left.signal);
  setImmediate(() => left.abort());
  await expect(page).rejects.toThrow("aborted");
});

// Most of these pieces never close, so one match can span the whole page. Only the script may be
// added: even "<a href=//a " keeps its address, as a tag beyond 65536 letters is left alone.
test.each(["<a ", "<!--", "<script>", "<script ", "<?", " ", '<meta content="', "<a href=//a "])(
  "megabytes of %j do not hang the host",
  async (piece) => {
    const page = piece.repeat((4 << 20) / piece.length);
    expect((await rewritten(page)).length).toBe(page.length + "<S>".length);
  },
);
