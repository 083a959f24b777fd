/*
 * Runs the simulated broker as a process of its own: starts it on a fixed port, prints the logins,
 * and closes it before exiting when a signal comes.
 */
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
  const { real } = FIRST_LOGINS;
  console.log(
    `Deposits need its real account (server type Live): "${real.login}", password "${real.password}"`,
  );
  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"])
    process.once(signal, () => broker.close().then(() => process.exit()));
} catch (fault) {
  // Only a port in use becomes a hint; other failures are thrown on unchanged.
  if ((fault as NodeJS.ErrnoException).code !== "EADDRINUSE") throw fault;
  const port = process.env.PORT ? `PORT=${process.env.PORT} ` : "";
  console.error(
    `One of the ports ${PORT} to ${PORT + 2} is in use: another broker may be running. ` +
      `${port}BROKER=broker/resources.json npm start connects to that one.`,
  );
  process.exit(1);
}
