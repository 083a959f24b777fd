import { setImmediate as breathe } from "node:timers/promises";
import { parseAddress } from "#/platform/relayedNames";
import { HOST_PATH } from "#/platform/webViewMessages";
import { siteOf } from "./cookies";
import { LONGEST_POLICIES, type Place, translatePolicies } from "./policy";

// None of these can fail after a long way, which is what would let a crafted page keep the host busy.
const PROLOGUE = /^(?:\xEF\xBB\xBF)?(?:\s|<!--.*?(?:-->|$)|<\?[^>]*>?){0,500}(?:<!doctype[^>]*>?)?/is;
const TAG = /<!--.*?(?:-->|$)|(<(script|style|textarea|title)\b[^>]*)(.*?)(?=<\/\2|$)|<[a-z][^>]*/gis;
const ADDRESS =
  /(\s(?:href|src|action|formaction|poster)\s?=\s?["']?)((?:https?:)?\/\/[\w.:-]+)(?=[/?#"'\s]|$)/gi;
const META_POLICY = /^<meta\s.*http-equiv=["']?content-security-policy/is;
const LONGEST_TAG = 1 << 16;
/** The trading connection runs on the same thread. */
const LETTERS_AT_A_TIME = 1 << 15;

const escaped = (text: string): string => text.replace(/[&"<]/g, (sign) => `&#${sign.charCodeAt(0)};`);

export function pageScriptTag(nonce: string, userAgentSuffix: string, referrer = ""): string {
  const data = `data-suffix="${escaped(userAgentSuffix)}" data-referrer="${escaped(referrer)}"`;
  return `<script src="${HOST_PATH}page.js" nonce="${nonce}" ${data}></script>`;
}

let latest: Promise<unknown> = Promise.resolve();

/** A page can have hundreds of frames. Rewritten together, they would leave the trading connection few turns. */
export function oneByOne<T>(work: () => Promise<T>): Promise<T> {
  const done = latest.then(work);
  latest = done.catch(() => {});
  return done;
}

/** Puts the script first and turns addresses in attributes. Byte for byte, so the page's encoding does not matter. */
export async function rewritePage(
  page: Buffer,
  script: string,
  place: Place,
  awaited: AbortSignal,
): Promise<Buffer> {
  await breathe();
  awaited.throwIfAborted();
  const text = page.toString("latin1");
  let done = PROLOGUE.exec(text)?.[0].length ?? 0;
  let pause = LETTERS_AT_A_TIME;
  let policies = 0;
  let parts = [text.slice(0, done), script];
  const written: Buffer[] = [];
  const write = () => written.push(Buffer.from(parts.join(""), "latin1"));
  for (const { 0: whole, 1: tag = whole, index } of text.matchAll(TAG)) {
    if (index > pause) {
      pause = index + LETTERS_AT_A_TIME;
      write();
      parts = [];
      await breathe();
      awaited.throwIfAborted();
    }
    if (META_POLICY.test(tag)) policies += tag.length;
    if (policies > LONGEST_POLICIES) throw new Error("The content policies are too long");
    const turned = tag.startsWith("<!") || tag.length > LONGEST_TAG ? tag : rewriteTag(tag, place);
    if (turned === tag || index < done) continue;
    parts.push(text.slice(done, index), turned);
    done = index + tag.length;
  }
  parts.push(text.slice(done));
  write();
  return Buffer.concat(written);
}

function rewriteTag(tag: string, place: Place): string {
  if (META_POLICY.test(tag)) {
    return tag.replace(/(\scontent=)(?:"([^"]*)"|'([^']*)')/i, (_, name, double, single) => {
      const policy = (double ?? single).replace(/&(#39|#x27|apos);/gi, "'");
      return `${name}"${escaped(translatePolicies(policy, place))}"`;
    });
  }
  const { names, url } = place;
  return tag.replace(ADDRESS, (whole, attribute, origin) => {
    const real = parseAddress(origin, url);
    if (!real) return whole;
    // What the service worker never gets to see: frames, and plain http.
    const pastWorker = /^<i?frame\s/i.test(tag) || (url.protocol === "http:" && real.protocol === "http:");
    const turn = pastWorker || siteOf(real.hostname) === siteOf(url.hostname);
    // In any case "//name" gets its scheme, or it would take the relayed page's.
    return attribute + ((turn && names.toRelayed(real)) || real).origin;
  });
}
