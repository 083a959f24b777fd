import { readFileSync } from "node:fs";
import { type BrokerFile, brokerFileFault } from "#/platform/resources";

/** A setting that cannot be used, in words for the person who gave it. */
export class SettingFault extends Error {}

export function readPort(text = "4400"): number {
  const port = Number(text);
  if (!/^\d+$/.test(text) || port > 65535) throw new SettingFault(`PORT=${text} is no port (0 to 65535).`);
  return port;
}

export function readHost(text = "127.0.0.1"): string {
  if (/^(127\.\d+\.\d+\.\d+|::1|localhost)$/.test(text)) return text;
  throw new SettingFault(
    `HOST=${text} would open the terminal to other machines. Browsers give storage and encryption only to ` +
      "HTTPS pages and to this machine's own, so it would not run there. " +
      "To use it from elsewhere, forward its port, for instance with ssh -L 4400:127.0.0.1:4400.",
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
