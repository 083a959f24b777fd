import { fileURLToPath } from "node:url";
import { readAppFiles } from "./files";
import { addressAt, startHost } from "./server";
import { readBrokerFile, readHost, readPort, SettingFault } from "./settings";

const { PORT, HOST, BROKER } = process.env;

/** Where to open the app. */
export let address: string;

try {
  const port = readPort(PORT);
  const host = readHost(HOST);
  const broker = readBrokerFile(
    BROKER || fileURLToPath(new URL("../broker/resources.json", import.meta.url)),
  );
  const files = readAppFiles(fileURLToPath(new URL("../dist", import.meta.url)));
  ({ address } = await startHost({ files, broker, host, port }));
} catch (fault) {
  if ((fault as NodeJS.ErrnoException).code === "EADDRINUSE") {
    const port = readPort(PORT);
    console.error(
      `Port ${port} is in use. If Quilo runs already, it is at ${addressAt(port)}. PORT=4500 npm start takes another port.`,
    );
  } else if (fault instanceof SettingFault) console.error(fault.message);
  else throw fault;
  process.exit(1);
}
