/*
 * Turns environment variables into checked settings and starts the host with them. What
 * `readSettings` returns goes to `serve`, and a fault that can be told in a sentence ends the
 * program through `end`, with exit code 1.
 */
import { fileURLToPath } from "node:url";
import type { BrokerFile } from "#/platform/resources";
import { readAppFiles } from "./files";
import { addressAt, type Host, startHost } from "./server";
import { readBrokerFile, readHost, readPort, SettingFault } from "./settings";

interface Settings {
  readonly port: number;
  readonly host: string;
  readonly broker: BrokerFile;
}

/** Ends the program with a message when a setting cannot be used. */
export function readSettings({ PORT, HOST, BROKER }: NodeJS.ProcessEnv): Settings {
  try {
    // An empty BROKER counts as unset, hence `||` and not `??`.
    return {
      port: readPort(PORT),
      host: readHost(HOST),
      broker: readBrokerFile(BROKER || fileURLToPath(new URL("../broker/resources.json", import.meta.url))),
    };
  } catch (fault) {
    // `end` never returns, so only a fault of another kind gets to the `throw`, and keeps its
    // stack.
    if (fault instanceof SettingFault) end(fault.message);
    throw fault;
  }
}

/** Serves the app that was built into that folder. */
export async function serve(folder: string, settings: Settings): Promise<Host> {
  const { host, port } = settings;
  // Outside the `try`: a fault in reading the files would otherwise be reported as a port that
  // cannot be opened.
  const files = readAppFiles(folder);
  const dataDir = fileURLToPath(new URL("../.data", import.meta.url));
  try {
    return await startHost({ ...settings, files, dataDir });
  } catch (fault) {
    const { code, message } = fault as NodeJS.ErrnoException;
    return end(
      code === "EADDRINUSE"
        ? `Port ${port} is in use. If Quilo runs already, it is at ${addressAt(port)}, and ` +
            `PORT=4500 BROKER=${process.env.BROKER || "broker/resources.json"} npm start opens another beside it. ` +
            "If not, PORT=4500 npm start takes another port."
        : `Port ${port} at ${host} cannot be opened: ${message}. PORT and HOST say where to listen.`,
    );
  }
}

function end(reason: string): never {
  console.error(reason);
  process.exit(1);
}
