/*
 * Asks for a demo account over the same connecting path as a logon. The built message waits in
 * engine.newAccountTrans until authorize finds it and sends it. The server's reply clears that
 * field and passes the new credentials on as an eOpenNewAccount event.
 */
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { TVersion } from "#/core/version";
import { TranTTConnectNew4 } from "#/protocol/messages/login";
import type { TranTTNewAccount } from "#/protocol/messages/session";
import type { Engine } from "../Engine";
import { nextAddress } from "../line/addresses";
import { unlessGivenUp } from "../line/funnel";
import { loadTTResults } from "./caches";
import { EXCLUDED, noActiveAddress, startConnecting } from "./logon";

/** What the demo-account form asks. */
export interface NewDemoAccount {
  firstName: string;
  lastName: string;
  country: string;
  city: string;
  state: string;
  postIndex: string;
  email: string;
  postAddress: string;
  phones: string;
  emailType: number;
  leverage: number;
  accountType: number;
  balance: number;
  balanceCurrency: number;
}

/** Connects like a logon, with this request in place of the login. */
export const requestNewDemoAccount = (engine: Engine, account: NewDemoAccount): Promise<void> =>
  unlessGivenUp(() => openAccount(engine, account));

async function openAccount(engine: Engine, account: NewDemoAccount): Promise<void> {
  // Unlike log_in, which refuses unless the engine is closed, this ends the present line itself.
  engine.disconnect();
  await loadTTResults(engine);

  const message = new TranTTConnectNew4({
    ProtocolVer: engine.prtVersion,
    ProgVer: engine.appVersion,
    lcid: engine.language,
    dvResults: TVersion.createNone(),
    ConnectionSettings: EXCLUDED,
    IdValBal: account.balanceCurrency,
    Leverage: account.leverage,
    Balance: account.balance,
    EMailType: account.emailType,
    FirstName: account.firstName,
    LastName: account.lastName,
    Country: account.country,
    State: account.state,
    City: account.city,
    PostIndex: account.postIndex,
    PostAddress: account.postAddress,
    Phones: account.phones,
    Email: account.email,
  });
  message.setAccTypeID(account.accountType);

  // openLine reads this flag to choose between the address lists, so it must be set before
  // connecting.
  engine.isReal = false;
  if (!nextAddress(engine, true, false)) {
    noActiveAddress();
    return;
  }
  // Set only once an address is found, so a failed search leaves no request behind for a later
  // logon to send.
  engine.newAccountTrans = message;
  void startConnecting(engine);
}

/** What the server sends next on this line, such as the answer to a login, counts as ever. */
export function onTr_TTNewAccount(engine: Engine, answer: TranTTNewAccount): Promise<void> | undefined {
  // Cleared so that a later reconnect sends the login and does not ask for a second account.
  engine.newAccountTrans = undefined;
  const { OperId: operId, Extended: accountType } = engine.registry.removeFirst(ClOperType.eOpenNewAccount);
  // Listeners find the account type under error, and login, password and phone password in text1
  // to text3.
  return engine.onProcess(
    appEvent(ClOperType.eOpenNewAccount, {
      operId,
      objectId: answer.AccountID,
      error: accountType,
      text1: answer.strLogin,
      text2: answer.strPass,
      text3: answer.strPhonePass,
    }),
  );
}
