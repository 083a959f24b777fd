import type { DeviceFacts, WebHosts } from "#/platform";
import { fileKey, type PageKey, type WebSettings } from "./format";

const VERSIONS = {
  broker: { android: 11003, ios: 21003 },
  others: { android: 12003, ios: 22003 },
};

const LANGUAGES = ["fa", "tr", "ru", "ja", "es", "zh_CN", "zh_TW", "vi", "pt", "fr", "ar"];

/** What follows the language in a page's address. */
const PATHS: Readonly<Record<PageKey, string>> = {
  Home_URL: "",
  OpenRealAcc_URL: "/accounts/create-account/real",
  DepositReal_URL: "/deposits",
  WithdrawReal_URL: "/withdrawal",
};

/** Other firms' web terminals, which the personal area offers and the system's browser opens. */
const TERMINALS = ["metatrader4-webterminal", "metatrader5-webterminal"];

/** The table that the app starts from, in the broker's own build or in any other. */
export function InitialWebSettings(
  hosts: WebHosts,
  brokerBuild: boolean,
  os: DeviceFacts["os"],
): WebSettings {
  const domains = [0, 1, 2, 3].map((index) => hosts.domains[index] ?? hosts.domains[0]);
  const [first, second, third, fourth] = domains;
  const areaOf = (language: string) =>
    (brokerBuild ? ({ fa: third, tr: fourth }[language] ?? first) : second).area;

  const filePath = `/mobile_apps/zeplo_${os}_settings${brokerBuild ? 1 : 2}.json`;
  const files = (brokerBuild ? domains : [second, first, third, fourth]).map(({ site }, index) => [
    fileKey(index + 1),
    `https://${site}${filePath}`,
  ]);
  const pages = Object.entries(PATHS).flatMap(([key, path]) => [
    [key, `https://${areaOf("en")}${path && `/en${path}`}`],
    [`${key}_lang`, LANGUAGES.map((Lang) => ({ Lang, URL: `https://${areaOf(Lang)}/${Lang}${path}` }))],
  ]);
  const areas = domains.map(({ area }) => area);
  return {
    Ver: VERSIONS[brokerBuild ? "broker" : "others"][os],
    ...Object.fromEntries([...files, ...pages]),
    Internal_Domains: [...areas, ...hosts.services, ...domains.map(({ chat }) => chat)],
    ExtBrowser_URLs: areas.flatMap((area) =>
      TERMINALS.map((name) => `^${area.replaceAll(".", "\\.")}\\/[^\\/]*\\/${name}$`),
    ),
  };
}
