import type { Connection } from "./Connection";

export interface Locale {
  languageTag: string;
  isRTL: boolean;
}

const notBuilt = (): never => {
  throw new Error("not built yet");
};

export const loadSettings: (engine: Connection) => Promise<void> = notBuilt;
export const saveSettings: (engine: Connection) => Promise<void> = notBuilt;
export const loadCommonSettings: (engine: Connection) => Promise<void> = notBuilt;
export const saveCommonSettings: (engine: Connection) => Promise<void> = notBuilt;
export const getLoginPreferences: (engine: Connection) => string = notBuilt;
export const getChartPreferences: (engine: Connection, name: string) => string = notBuilt;
export const getLocale: (language: number) => Locale = notBuilt;
export const setLanguage: (engine: Connection, language: number, startUp: boolean) => Promise<void> =
  notBuilt;
