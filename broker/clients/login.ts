import type { InstrumentId, OperId } from "#/core/ids";
import { TVersion } from "#/core/version";
import {
  ConnectionSettings,
  OptionalData,
  TError_type,
  TranTTAnswer,
  type TranTTConnect3,
  type TranTTConnectNew4,
  TrRec_SumOPData,
} from "#/protocol/messages";
import { unscramblePassword } from "#/protocol/password";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { type Account, isPassword, newPassword } from "../accounts/accounts";
import { serverSeconds, TIME_OFFSET_MINUTES, toTime } from "../market/clock";
import { ASSETS } from "../market/instruments";
import type { Office } from "../office";
import { accountSettings } from "./answers";
import {
  ENTRY_TYPE_LIST,
  ENTRY_TYPES_VERSION,
  ORDER_TYPE_LIST,
  ORDER_TYPES_VERSION,
  RESULTS_VERSION,
  resultTextsIn,
} from "./dictionaries";
import type { Line } from "./line";
import { packetsOf } from "./streams";
import { orderRecord, positionRecord } from "./wire";

const PROTOCOL = 1;

export class LoginRefusal extends Error {
  constructor(readonly code: TError_type) {
    super(TError_type[code]);
  }
}

/** The account of a login; who names another kind of account than the port is for is refused like a wrong password. */
export function logIn(office: Office, real: boolean, request: TranTTConnect3): Account {
  if (request.ProtocolVer.nVer1 !== PROTOCOL) throw new LoginRefusal(TError_type.ERR_NOT_SUPPORTED_VERSION);
  const account = office.accounts.find(request.strLogin);
  const password = unscramblePassword(request.pwdBuf, office.passwordConstants);
  if (account?.real !== real || password === undefined || !isPassword(account.password, password)) {
    throw new LoginRefusal(TError_type.ERR_WRONG_LOGIN_OR_PWD);
  }
  return account;
}

const DEMO_TYPES = [1, 2, 3, 4];
const MOST_LEVERAGE = 400;
const MOST_DEPOSIT = 1e9;

interface NewAccount {
  account: Account;
  password: string;
  phonePassword: string;
}

/** Real accounts are not opened from a terminal. */
export function openAccount(office: Office, real: boolean, request: TranTTConnectNew4): NewAccount {
  const { Leverage: leverage, Balance: balance, IdValBal: currency, AccTypeID: type } = request;
  const isPossible =
    !real &&
    !request.real &&
    DEMO_TYPES.includes(type) &&
    leverage >= 1 &&
    leverage <= MOST_LEVERAGE &&
    balance > 0 &&
    balance <= MOST_DEPOSIT &&
    ASSETS.some((asset) => asset.id === currency && asset.isMoney);
  if (!isPossible) throw new LoginRefusal(TError_type.ERR_CANT_CREATE_SUCH_TYPE_ACCOUNT);
  const password = newPassword();
  const phonePassword = newPassword(6);
  const account = office.accounts.add(office.accounts.newLogin(), password, phonePassword, {
    real,
    currency,
    leverage,
    type,
    opened: serverSeconds(),
    balance: 0,
    owner: {
      title: request.Title,
      firstName: request.FirstName,
      lastName: request.LastName,
      country: request.Country,
      city: request.City,
      state: request.State,
      postIndex: request.PostIndex,
      address: request.PostAddress,
      phones: request.Phones,
      email: request.Email,
    },
  });
  office.ledger.transfer(account, balance, "First deposit");
  return { account, password, phonePassword };
}

/** What a client has kept from its last time here. */
export interface Kept {
  language: number;
  /** `ConnectionSettings` bits of what it does not want. */
  unwanted: number;
  versions: Partial<Record<OptionalData, TVersion>>;
}

export const keptBy = (request: TranTTConnect3): Kept => ({
  language: request.lcid,
  unwanted: request.ConnectionSettings,
  versions: {
    [OptionalData.valDict]: request.dvValDict,
    [OptionalData.curDict]: request.dvCurDict,
    [OptionalData.catInstrDict]: request.dvCatInstrDict,
    [OptionalData.catInstrLinks]: request.dvCatInstrLinks,
    [OptionalData.resultsDict]: request.dvResultsDictLCID,
    [OptionalData.ahTypesDict]: request.dvAHTypesDictLCID,
    [OptionalData.ohTypesExDict]: request.dvOHTypesExDictLCID,
  },
});

const EXCLUSIONS: readonly [OptionalData, ConnectionSettings][] = [
  [OptionalData.ahTypesDict, ConnectionSettings.exclAHTypesDict],
  [OptionalData.ohTypesExDict, ConnectionSettings.exclOHTypesExDict],
  [OptionalData.valDict, ConnectionSettings.exclValDict],
  [OptionalData.curDict, ConnectionSettings.exclCurDict],
  [OptionalData.resultsDict, ConnectionSettings.exclResultsDict],
  [OptionalData.openPositions, ConnectionSettings.exclOpenPositions],
  [OptionalData.sumOPs, ConnectionSettings.exclSumOPs],
  [OptionalData.orders, ConnectionSettings.exclOrders],
  [OptionalData.catInstrDict, ConnectionSettings.exclCatInstrDict],
  [OptionalData.catInstrLinks, ConnectionSettings.exclCatInstrLinks],
];

/** Answers a login and sends what the client lacks: the dictionaries first, since all else refers to them. */
export async function load(office: Office, line: Line, account: Account, kept: Kept): Promise<void> {
  const versions = new Map<OptionalData, TVersion>([
    [OptionalData.ahTypesDict, ENTRY_TYPES_VERSION],
    [OptionalData.ohTypesExDict, ORDER_TYPES_VERSION],
    [OptionalData.resultsDict, RESULTS_VERSION],
    ...office.dictionaries.map(({ bit, version }) => [bit, version] as const),
  ]);
  const isKept = (bit: OptionalData) => {
    const version = versions.get(bit);
    return version !== undefined && kept.versions[bit]?.get() === version.get();
  };
  const mask = EXCLUSIONS.filter(([bit, exclusion]) => !(kept.unwanted & exclusion) && !isKept(bit)).reduce(
    (bits, [bit]) => bits | bit,
    0,
  );
  line.send(
    new TranTTAnswer({
      TSVer: TVersion.create(1, 0, 0, 0),
      ttmTS: toTime(serverSeconds()),
      TimeOffsetMin: TIME_OFFSET_MINUTES,
      IdAccount: account.id,
      TSInstanceID: 1,
      TradeSessionOpened: true,
      Balance: account.balance,
      OPMarg_VB: office.figures.heldValue(account),
      Leverage: account.leverage,
      dvAHTypesDict: ENTRY_TYPES_VERSION,
      lcidAHTypesDict: kept.language,
      dvOHTypesExDict: ORDER_TYPES_VERSION,
      lcidOHTypesExDict: kept.language,
      OptionalDataMask: mask,
      ahTypesDict: ENTRY_TYPE_LIST,
      ohTypesExDict: ORDER_TYPE_LIST,
      ttResults: resultTextsIn(kept.language),
    }),
  );
  // Clients keep no account settings: they always lack them.
  line.send(accountSettings(account, 0 as OperId));
  for (const { bit, recType, version, records } of office.dictionaries) {
    if (mask & bit) await sendAll(line, packetsOf({ recType, dv: version }, records));
  }
  const { rtCurrentOP2, rtSumOPData, rtOrdHist4 } = NS_TTRecs_RecType;
  if (mask & OptionalData.openPositions) {
    await sendAll(line, packetsOf({ recType: rtCurrentOP2 }, account.positions.map(positionRecord)));
  }
  if (mask & OptionalData.sumOPs) {
    await sendAll(line, packetsOf({ recType: rtSumOPData }, profitRecords(office, account)));
  }
  if (mask & OptionalData.orders) {
    const orders = account.orders.map((order) => orderRecord(order, account.login));
    await sendAll(line, packetsOf({ recType: rtOrdHist4 }, orders));
  }
}

async function sendAll(line: Line, packets: ReturnType<typeof packetsOf>): Promise<void> {
  for (const packet of packets) {
    await line.loadDelay();
    line.send(packet);
  }
}

function profitRecords(office: Office, account: Account): TrRec_SumOPData[] {
  const instruments = new Set<InstrumentId>(account.positions.map((position) => position.instrument));
  return [...instruments].map(
    (id) => new TrRec_SumOPData({ currency: id, PL_VB: office.figures.profit(account, id) }),
  );
}
