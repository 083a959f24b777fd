import type { BrokerResources } from "./platform";

/** The broker's file: its resources (each a text, or texts by language tag) and what marks its build. */
export interface BrokerFile {
  readonly package_id: string;
  readonly password_constants?: BrokerResources["passwordConstants"];
  readonly [resource: string]: unknown;
}

const DEFAULT_PASSWORD_CONSTANTS = [19088743, 69069, 12345, 8388736] as const;

export const RESOURCE_KEYS = [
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
  if (typeof file !== "object" || file === null) return "it holds no JSON object";
  const fields = file as Record<string, unknown>;
  // It names a directory of the device's as well.
  if (typeof fields.package_id !== "string" || !/^\w[\w.-]*$/.test(fields.package_id)) {
    return "package_id must be a name such as com.example.terminal";
  }
  for (const key of RESOURCE_KEYS) {
    const value = fields[key];
    const texts: object = typeof value === "object" && value !== null ? value : { en: value };
    if (!("en" in texts) || Object.values(texts).some((text) => typeof text !== "string")) {
      return `${key} must be a text, or an object of texts by language tag with one for "en"`;
    }
  }
  const constants = fields.password_constants;
  const fourNumbers = Array.isArray(constants) && constants.length === 4 && constants.every(Number.isInteger);
  if (constants !== undefined && !fourNumbers) return "password_constants must be four whole numbers";
  return undefined;
}

export function brokerResources(file: BrokerFile): BrokerResources {
  return {
    passwordConstants: file.password_constants ?? DEFAULT_PASSWORD_CONSTANTS,
    async packageName() {
      return file.package_id;
    },
    async get(key, languageTag) {
      const value = file[key];
      const byLanguage = typeof value === "object" ? (value as Record<string, string>) : undefined;
      const text = byLanguage ? (byLanguage[languageTag] ?? byLanguage.en) : value;
      if (typeof text !== "string") throw new Error(`No resource "${key}" for "${languageTag}"`);
      return text;
    },
  };
}
