import { readFileSync } from "node:fs";
import { type BrokerFile, brokerFileFault } from "#/platform/resources";

/** A setting that cannot be used, in words for the person who gave it. */
export class SettingFault extends Error {}

export function readPort(text: string | undefined): number {
  if (!text) return 4400;
  const port = Number(text);
  if (!/^\d+$/.test(text) || port > 65535) throw new SettingFault(`PORT=${text} is no port (0 to 65535).`);
  return port;
}

export function readHost(text: string | undefined): string {
  if (!text) return "127.0.0.1";
  // Browsers look for the app's name at the first two.
  if (["127.0.0.1", "::1", "localhost"].includes(text)) return text;
  throw new SettingFault(
    `HOST=${text} cannot be used, only 127.0.0.1, ::1 or localhost. Anywhere else the terminal needs HTTPS, ` +
      "since browsers withhold storage and encryption from plain HTTP. " +
      "To use it from another machine, forward its port there: ssh -L 4400:127.0.0.1:4400 THIS-MACHINE",
  );
}

export function readBrokerFile(path: string): BrokerFile {
  let file: BrokerFile;
  try {
    file = JSON.parse(readFileSync(path, "utf8"));
  } catch (fault) {
    throw new SettingFault(`The broker's file ${path} cannot be read: ${(fault as Error).message}`);
  }
  const fault = brokerFileFault(file);
  if (fault) throw new SettingFault(`The broker's file ${path} cannot be used: ${fault}.`);
  return file;
}
