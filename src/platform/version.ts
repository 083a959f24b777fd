/** Four numbers: the server reads the version from them. */
export const appVersion = "1.0.0.0";
export const buildVersion = "1";
