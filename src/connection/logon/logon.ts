/*
 * Takes a closed connection through address choice, link opening and authorization to a logged-in
 * or refused account. The engine carries the shared state: its state field moves from stConnecting
 * through stAuthoriting to stLogged, and newAccountTrans decides whether a login or an account
 * request goes out once the line stands. An accepted login refreshes the stored account figures
 * and dictionaries and marks in recv_state the parts that will not be sent. A refusal drops the
 * pending account request and is reported through engine.onProcess.
 */
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { loadString } from "#/core/strings";
import { TVersion } from "#/core/version";
import type { TranTTAnswer } from "#/protocol/messages/answer";
import { ConnectionSettings, TranTTConnect3 } from "#/protocol/messages/login";
import { TError_type, type TranConnectErr } from "#/protocol/messages/session";
import { TTResults } from "#/protocol/model/resultCodes";
import { subscribeUsedInstruments } from "../account/quotes";
import { recalcMarginData } from "../account/recalculation";
import type { Engine } from "../Engine";
import { addressIndex, addressList, getCurrentAddress, nextAddress } from "../line/addresses";
import { abandon, GivenUp, unlessGivenUp } from "../line/funnel";
import { stopSortAddresses } from "../line/probe";
import { Load, NetState } from "../line/state";
import { loadChartCurrency } from "../settings/settings";
import * as caches from "./caches";
import { ConnLogin, resetLoginChanged, saveCurrentLogin, setCurrentLogin } from "./logins";

/** What the server need not send. */
export const EXCLUDED = ConnectionSettings.exclCatAssetDict | ConnectionSettings.exclCatAssetLinks;

export const noActiveAddress = (): void => messageBox(loadString("IDS_NO_ACTIVE_ADDRESS"));

/**
 * True means only that connecting has begun; acceptance or refusal arrives later through
 * onTr_TTAnswer or onTr_ConnectError. False means the engine was not closed or no address was
 * active.
 */
export async function log_in(
  engine: Engine,
  user: string,
  password: string,
  real: boolean,
  save: boolean,
): Promise<boolean> {
  if (engine.state !== NetState.stClosed) return false;
  // A second tap finds the state unchanged while the first still prepares: the later one counts.
  abandon(engine);
  // authorize prefers a pending account request to the login, so a leftover one would be sent in
  // place of this logon.
  engine.newAccountTrans = undefined;
  engine.isReal = real;
  if (!nextAddress(engine, true, real)) {
    noActiveAddress();
    return false;
  }
  // Reached only with an address in hand, so a failed search above leaves the current login as it
  // was.
  void startConnecting(engine, new ConnLogin(user, password, real, save));
  return true;
}

/** Without a login it is the current one's turn again. */
export function startConnecting(engine: Engine, login?: ConnLogin): Promise<void> {
  void stopSortAddresses(engine);
  // loginMessage reads the user and password from engine.login much later, so they have to be in
  // place before the line opens.
  if (login) setCurrentLogin(engine, login);
  return connect(engine);
}

/** Connects to the present address, or to the first active one when there is none. */
export const connect = (engine: Engine): Promise<void> => unlessGivenUp(() => openLine(engine));

async function openLine(engine: Engine): Promise<void> {
  abandon(engine);
  // The packet that would have cleared them may never have come, and one of them also stops the working orders.
  engine.stopLoadingAH = engine.stopLoadingOH = false;
  // The state is still unchanged during this wait. The address is looked up afterwards, so the
  // list and index are read as they stand then.
  engine.chart_currency = await engine.whileCurrent(loadChartCurrency(engine));

  const real = engine.isReal;
  const chosen = addressList(engine, real)[addressIndex(engine, real)];
  // An active chosen address is kept and nextAddress is not called. An index outside the list
  // counts as inactive: with three addresses and index 3, chosen is undefined, the test is true
  // and the search runs.
  if (!chosen?.active && !nextAddress(engine, true, real)) {
    noActiveAddress();
    return;
  }
  const { host, port } = getCurrentAddress(engine, real);
  engine.host = host;
  engine.port = port;
  // Set before the event, so that its listeners already see the connecting state.
  engine.state = NetState.stConnecting;
  await engine.onProcess(appEvent(ClOperType.eConnecting));

  engine.lastTransactionTime = 0;
  // One moment for all four clocks, so that no time left from an earlier connection makes this one
  // look overdue.
  engine.lastConnect = engine.ping_time = engine.ping_time_recv = engine.answered_ping_time = Date.now();
  engine.isLongConnection = false;
  engine.ignoreTimeoutEvent = false;
  // Operations registered on an earlier link go before the new one opens, so that no answer on it
  // is matched to them.
  engine.registry.clear();
  engine.openLink(host, port);
}

/** The line stands: the login goes out, or the request for a new account in its place. */
export const startAuthorization = (engine: Engine): Promise<void> => unlessGivenUp(() => authorize(engine));

async function authorize(engine: Engine): Promise<void> {
  try {
    engine.state = NetState.stAuthoriting;
    await engine.onProcess(appEvent(ClOperType.eAuthoriting));
    engine.clearCasheDatas();
    const account = engine.newAccountTrans;
    if (account) {
      engine.send(account, ClOperType.eOpenNewAccount, 0, Number(account.real), "", account.getAccTypeID());
    } else {
      engine.send(await loginMessage(engine), ClOperType.eNone);
    }
  } catch (error) {
    // Being given up is no failure of the line: it passes on to the unlessGivenUp wrapper in
    // startAuthorization. Any other error, such as a dictionary that fails to load, ends the
    // connection here and does not reach the caller.
    if (error instanceof GivenUp) throw error;
    engine.closeConnection();
  }
}

/** Says which dictionaries the device holds, so that the server sends only what is newer. */
async function loginMessage(engine: Engine): Promise<TranTTConnect3> {
  // The results are matched by position, so the names must keep the order of the loaders; swapping
  // two would report one dictionary's version as another's. The loads run together, and one
  // rejection fails them all.
  const [valutas, currencies, results, ahTypes, ohTypes, categories, categoryLinks] =
    await engine.whileCurrent(
      Promise.all([
        caches.loadValutaDictionary(engine),
        caches.loadCurrencyDictionary(engine),
        caches.loadTTResults(engine),
        caches.loadAccountHistoryTypes(engine),
        caches.loadOrdersHistoryTypes(engine),
        caches.loadCatInstrDictionary(engine),
        caches.loadCatInstrLinks(engine),
      ]),
    );
  const message = new TranTTConnect3({
    ProtocolVer: engine.prtVersion,
    ProgVer: engine.appVersion,
    lcid: engine.language,
    ConnectionSettings: EXCLUDED,
    dvAccSet: TVersion.createNone(),
    dvValDict: valutas,
    dvCurDict: currencies,
    dvResultsDictLCID: results,
    dvAHTypesDictLCID: ahTypes,
    dvOHTypesExDictLCID: ohTypes,
    strLogin: engine.login.user,
    dvCatInstrDict: categories,
    dvCatInstrLinks: categoryLinks,
  });
  message.strPass = engine.login.pass;
  return message;
}

/** The login is accepted. The answer tells which parts of the account follow; the others are already here. */
export async function onTr_TTAnswer(engine: Engine, answer: TranTTAnswer): Promise<void> {
  // Both are awaited because the dictionary saves below need the folder, and the login is saved
  // only after its reset.
  await engine.whileCurrent(Promise.all([resetLoginChanged(engine), caches.makeDictFolder(engine)]));
  void saveCurrentLogin(engine);

  const { storage } = engine;
  storage.accountInfo.accountID = answer.IdAccount;
  engine.trade_time.initFromOther(answer.ttmTS);
  engine.time_offset = answer.ttmTS.GetLocalOffset();
  engine.ping_time = engine.ping_time_recv = engine.answered_ping_time = Date.now();
  storage.margin.balance = answer.Balance;
  storage.margin.leverage = answer.Leverage;
  storage.margin.marginSumOpenPosition = answer.OPMarg_VB;
  // Comes after balance, leverage and open-position margin are stored, so that it works from the
  // new figures.
  recalcMarginData(engine);

  // A dictionary in the answer replaces the stored one whole, so types the server has dropped do
  // not linger. Version and language are set before the save starts. Without one, the stored types
  // stay.
  if (answer.getAHTypesDict()) {
    storage.clearAHTypes();
    for (const type of answer.ahTypesDict) storage.addAHType(type);
    storage.ah_types_ver = answer.dvAHTypesDict;
    storage.ah_types_LCID = answer.lcidAHTypesDict;
    void caches.saveAccountHistoryTypes(engine);
  }
  if (answer.getOHTypesExDict()) {
    storage.clearOHTypes();
    for (const type of answer.ohTypesExDict) storage.addOHTypeEx(type);
    storage.oh_types_ver = answer.dvOHTypesExDict;
    storage.oh_types_LCID = answer.lcidOHTypesExDict;
    void caches.saveOrdersHistoryTypes(engine);
  }
  if (answer.getResultsDict()) {
    engine.ttResults = new TTResults(answer.ttResults);
    void caches.saveTTResults(engine);
  }

  // A part still to come is emptied and its bit left alone; a part that will not come has its bit
  // set at once, or the load would wait for it. If only open positions are sent, the positions are
  // cleared and the other five bits are set: valutas, categories, category links, currencies and
  // totals.
  if (answer.isValDictSent()) storage.clearValutas();
  else engine.recv_state |= Load.valutas;
  if (answer.isCatInstrDictSent()) storage.clearCatInstrs();
  else engine.recv_state |= Load.categories;
  if (answer.isCatInstrLinksSent()) storage.clearCatInstrLinks();
  else engine.recv_state |= Load.categoryLinks;
  if (answer.isCurDictSent()) storage.clearCurrencies();
  else engine.recv_state |= Load.currencies;
  if (answer.isOpenPositionsSent()) storage.clearPositions();
  else engine.recv_state |= Load.positions;
  if (!answer.isSumOPsSent()) engine.recv_state |= Load.totals;

  engine.state = NetState.stLogged;
  subscribeUsedInstruments(engine);
}

/**
 * A code not listed here falls back to the wrong-login text in onTr_ConnectError.
 */
const REFUSALS: Readonly<Record<number, string>> = {
  [TError_type.ERR_WRONG_LOGIN_OR_PWD]: "IDS_LOGIN_FAIL_AUTH",
  [TError_type.ERR_NOT_SUPPORTED_VERSION]: "IDS_LOGIN_FAIL_VERSION",
  [TError_type.ERR_LOGIN_DISABLED]: "IDS_LOGIN_FAIL_DISABLED",
  [TError_type.ERR_CANT_CREATE_SUCH_TYPE_ACCOUNT]: "IDS_LOGIN_FAIL_EXISTS",
};

/** The login, or the new account, is refused. */
export function onTr_ConnectError(engine: Engine, { error }: TranConnectErr): Promise<void> | undefined {
  // The line is taken down before the event goes out, so listeners do not act on a refused
  // connection.
  engine.disconnect();
  return refused(
    engine,
    ClOperType.eAuthorizationFailed,
    loadString(REFUSALS[error] ?? REFUSALS[TError_type.ERR_WRONG_LOGIN_OR_PWD]),
  );
}

/** The connection has ended for this reason, and nothing brings it back. */
export function onAuthorizeErrorEx(engine: Engine, text: string): Promise<void> | undefined {
  return refused(engine, ClOperType.eAuthorizationFailedEx, text);
}

/**
 * Forgetting the account request matters for the next connect, which would otherwise send it again
 * instead of the login.
 */
function refused(engine: Engine, code: ClOperType, text1: string): Promise<void> | undefined {
  engine.newAccountTrans = undefined;
  return engine.onProcess(appEvent(code, { text1 }));
}
