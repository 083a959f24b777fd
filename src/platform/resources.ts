/*
 * Checks a broker's file from its unknown JSON form, then turns it into the resources that the
 * rest of the program asks for. The check goes through the fields in a fixed order and tells the
 * first fault as text instead of throwing. The second step takes the typed file as it is and fills
 * in defaults, so the check has to come before it. Texts are looked up in the file at each
 * request, not when the resources are made.
 */
import type { BrokerResources, WebHosts } from "./platform";

/** The broker's file: its resources (each a text, or texts by language tag) and what marks its build. */
export interface BrokerFile {
  readonly package_id: string;
  readonly password_constants?: BrokerResources["passwordConstants"];
  readonly web?: Pick<WebHosts, "domains"> & Partial<WebHosts> & { readonly routes?: Routes };
  readonly [resource: string]: unknown;
}

/** Servers of this machine, as "http://127.0.0.1:4412", by the host name that they stand for; "*.name" is all names below one. */
export type Routes = Readonly<Record<string, string>>;

/**
 * Used when a file leaves out password_constants; a given set replaces all four numbers together.
 */
const DEFAULT_PASSWORD_CONSTANTS = [19088743, 69069, 12345, 8388736] as const;

const RESOURCE_KEYS = [
  "company_name",
  "product_name",
  "company_site_link",
  "company_support_mail",
  "copyright",
  "def_addr_list_real",
  "def_addr_list_demo",
  "bal_currency_list_demo",
  "new_acc_types_demo",
] as const;

/** What is wrong with the file, in words for whoever wrote it; undefined when nothing is. */
export function brokerFileFault(file: unknown): string | undefined {
  // An array gets past this line, but then fails for want of a package_id.
  if (typeof file !== "object" || file === null) return "it holds no JSON object";
  const fields = file as Record<string, unknown>;
  // It names a directory of the device's as well.
  if (typeof fields.package_id !== "string" || !/^\w[\w.-]*$/.test(fields.package_id)) {
    return "package_id must be a name such as com.example.terminal";
  }
  for (const key of RESOURCE_KEYS) {
    const value = fields[key];
    // A plain text is wrapped as its own "en" entry, so one check covers both shapes. A missing
    // key becomes { en: undefined } and is refused below, which makes every key in the list
    // required.
    const texts: object = typeof value === "object" && value !== null ? value : { en: value };
    if (!("en" in texts) || Object.values(texts).some((text) => typeof text !== "string")) {
      return `${key} must be a text, or an object of texts by language tag with one for "en"`;
    }
    // Holds for the real and the demo list, in every language given.
    if (key.startsWith("def_addr_list") && !Object.values(texts).every(isAddressList)) {
      return `${key} must list its servers as host:port, with a bar between them: "one.example:443|two.example:443"`;
    }
  }
  const constants = fields.password_constants;
  const fourNumbers = Array.isArray(constants) && constants.length === 4 && constants.every(Number.isInteger);
  if (constants !== undefined && !fourNumbers) return "password_constants must be four whole numbers";
  return fields.web === undefined ? undefined : webFault(fields.web);
}

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value);
/**
 * Empty entries pass, so "one.example:443|" and an empty text are lists too. Spaces around an
 * entry are ignored.
 */
const isAddressList = (value: unknown) =>
  typeof value === "string" && value.split("|").every((entry) => /^([^\s:/]+:\d+)?$/.test(entry.trim()));
const isHost = (value: unknown) => typeof value === "string" && /^[a-z\d-]+(\.[a-z\d-]+)*$/.test(value);
const isDomain = (value: unknown) => isObject(value) && [value.site, value.area, value.chat].every(isHost);
/**
 * The leading "*." is cut off before the host check: "*.example" is tested as "example", while a
 * bare "*" fails. URL.canParse refuses what the pattern lets through, such as port 70000.
 */
const isRoute = ([name, server]: [string, unknown]) =>
  isHost(name.replace(/^\*\./, "")) &&
  typeof server === "string" &&
  /^http:\/\/(127\.0\.0\.1|\[::1\]|localhost):\d+\/?$/.test(server) &&
  URL.canParse(server);

function webFault(web: unknown): string | undefined {
  if (!isObject(web)) return "web must be an object";
  const { domains, routes = {} } = web;
  if (!Array.isArray(domains) || domains.length < 1 || domains.length > 4 || !domains.every(isDomain)) {
    return 'web.domains must list one to four objects with the host names "site", "area" and "chat", in lower case';
  }
  for (const key of ["services", "deep_links"]) {
    // The default replaces only a missing list; null is still a fault.
    const { [key]: hosts = [] } = web;
    if (!Array.isArray(hosts) || !hosts.every(isHost)) return `web.${key} must list host names in lower case`;
  }
  if (!isObject(routes) || !Object.entries(routes).every(isRoute)) {
    return 'web.routes must give servers of this machine by host name, as in "*.example": "http://127.0.0.1:4412"';
  }
  return undefined;
}

export function brokerResources(file: BrokerFile): BrokerResources {
  const { web } = file;
  return {
    web: web && { domains: web.domains, services: web.services ?? [], deep_links: web.deep_links ?? [] },
    passwordConstants: file.password_constants ?? DEFAULT_PASSWORD_CONSTANTS,
    async packageName() {
      return file.package_id;
    },
    async get(key, languageTag) {
      const value = file[key];
      const byLanguage = typeof value === "object" ? (value as Record<string, string>) : undefined;
      // The tag must match exactly: "de-AT" without a text goes straight to "en", not to "de". An
      // empty text counts as present.
      const text = byLanguage ? (byLanguage[languageTag] ?? byLanguage.en) : value;
      // As the method is async, the caller gets a rejected promise, not a direct throw.
      if (typeof text !== "string") throw new Error(`No resource "${key}" for "${languageTag}"`);
      return text;
    },
  };
}
