import { fileURLToPath } from "node:url";
import { readAppFiles } from "./files";
import { startHost } from "./server";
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
    console.error(
      `Port ${PORT ?? 4400} is in use: Quilo may be running already. PORT=4500 npm start takes another.`,
    );
  } else if (fault instanceof SettingFault) console.error(fault.message);
  else throw fault;
  process.exit(1);
}
