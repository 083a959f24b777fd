import { BrokerInABox } from "./broker";
import type { Broker, BrokerOptions } from "./interface";

export { FIRST_LOGINS } from "./accounts/accounts";
export type * from "./interface";
export { Result } from "./trading/refusals";

export async function startBroker(options: BrokerOptions = {}): Promise<Broker> {
  const broker = new BrokerInABox(options.host ?? "127.0.0.1", options);
  try {
    await broker.listen(options.port ?? 0);
  } catch (fault) {
    await broker.close();
    throw fault;
  }
  return broker;
}
