import resources from "../resources.json";
import { type Answer, type Asked, links, notFound, page } from "./answers";

const { domains, services, deep_links } = resources.web;

/** The domain that the terminal's own table begins with. */
const { site, area } = domains[1];

const OUTSIDE = "news.example";

/** One link for each thing that the terminal does with an address outside the personal area. */
export const OUTSIDE_LINKS = {
  [`https://${OUTSIDE}/`]: "Market news",
  [`https://${site}/terms`]: "Terms of business",
  [`https://${deep_links[2]}/harbour`]: "Talk to us",
};

function pageKeys(key: string, path: string) {
  const languages = ["fa", "tr", "ru", "ja", "es", "zh_CN", "zh_TW", "vi", "pt", "fr", "ar"];
  return {
    [key]: `https://${area}/en${path}`,
    [`${key}_lang`]: languages.map((Lang) => ({ Lang, URL: `https://${area}/${Lang}${path}` })),
  };
}

const SETTINGS_PATH = "/mobile_apps/zeplo_android_settings2.json";

const settings = {
  Ver: 12004,
  Settings_File_URL: `https://${site}${SETTINGS_PATH}`,
  ...pageKeys("Home_URL", ""),
  ...pageKeys("OpenRealAcc_URL", "/accounts/create-account/real"),
  ...pageKeys("DepositReal_URL", "/deposits"),
  ...pageKeys("WithdrawReal_URL", "/withdrawal"),
  Internal_Domains: [...domains.flatMap((domain) => [domain.area, domain.chat]), ...services],
  ExtBrowser_URLs: ["\\.example/terms$"],
  Ignore_URLs: ["^ads\\.example/"],
};

/** Everything but the personal area: the settings file on the broker's sites, and somebody else's page. */
export function answerOfSites({ host, path }: Asked): Answer {
  if (path === SETTINGS_PATH && domains.some((domain) => domain.site === host)) {
    return { headers: { "content-type": "application/json" }, body: JSON.stringify(settings, null, 2) };
  }
  if (host !== OUTSIDE || path !== "/") return notFound();
  const ways = links({
    [`https://${area}/en/deposits`]: "Fund your account",
    "https://ads.example/offer": "An advertisement",
  });
  return page("Markets are calm", `<p>This page is not the broker's.</p>${ways}`, 200, "The Daily Pip");
}
