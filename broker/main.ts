import { fileURLToPath } from "node:url";
import { FIRST_LOGINS, startBroker } from "./index";

const PORT = 4410;

try {
  const broker = await startBroker({
    port: PORT,
    dataDir: fileURLToPath(new URL("../.data", import.meta.url)),
  });
  const { login, password } = FIRST_LOGINS.demo;
  console.log(`The simulated broker has a demo account. Login: ${login}, password: ${password}`);
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"])
    process.once(signal, () => broker.close().then(() => process.exit()));
} catch (fault) {
  if ((fault as NodeJS.ErrnoException).code !== "EADDRINUSE") throw fault;
  console.error(
    `Port ${PORT} or ${PORT + 1} is in use: another broker may be running. ` +
      "BROKER=broker/resources.json npm start connects to that one.",
  );
  process.exit(1);
}
