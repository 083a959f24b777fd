import type { NewAccount, NewPassword } from "#/app/kit/root";
import { queued } from "#/connection/settings/storeQueue";
import { platform } from "#/platform";

/** What the server has issued to a login, while the user has not confirmed that it is stored. */
interface Issued {
  readonly passwords?: readonly NewPassword[];
  readonly account?: NewAccount;
}

/** Beside the login's remembered password: no login has a line break in it. */
const keyOf = (user: string): string => `${user}\nissued`;

/** A phone may take the page away while its user writes them down, and no other place has them. */
export const keepIssued = (user: string, issued: Issued): Promise<void> =>
  queued(() => platform.secrets.put(keyOf(user), JSON.stringify(issued))).catch(() => {});

export const forgetIssued = (user: string): Promise<void> =>
  queued(() => platform.secrets.remove(keyOf(user))).catch(() => {});

export async function keptIssued(user: string): Promise<Issued> {
  try {
    return JSON.parse((await platform.secrets.get(keyOf(user))) ?? "{}");
  } catch {
    return {};
  }
}
