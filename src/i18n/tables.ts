/**
 * Maps each language tag to a function that imports its module when called and resolves to the
 * table in it. English has no entry, and the tags with a hyphen export names without one.
 */
export type Table = Readonly<Record<string, string>>;

/** The translations by their tag; only the one in use is loaded. */
export const tables: Readonly<Record<string, () => Promise<Table>>> = {
  ru: async () => (await import("./ru")).ru,
  es: async () => (await import("./es")).es,
  ja: async () => (await import("./ja")).ja,
  vi: async () => (await import("./vi")).vi,
  tr: async () => (await import("./tr")).tr,
  pt: async () => (await import("./pt")).pt,
  fr: async () => (await import("./fr")).fr,
  ar: async () => (await import("./ar")).ar,
  fa: async () => (await import("./fa")).fa,
  "zh-rTW": async () => (await import("./zh-rTW")).zhTW,
  "zh-rCN": async () => (await import("./zh-rCN")).zhCN,
};
