export type Table = Readonly<Record<string, string>>;

/**
 * The translations by their tag; only the one in use is loaded. A new one is a line here, such as
 * `ru: async () => (await import("./ru")).ru`.
 */
export const tables: Readonly<Record<string, () => Promise<Table>>> = {};
