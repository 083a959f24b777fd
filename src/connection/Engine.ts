import { type ClOperType, LANG_ENGLISH } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId, Int64, OperId } from "#/core/ids";
import { _LONG_NULL_ } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { TVersion } from "#/core/version";
import { platform } from "#/platform";
import { Transaction } from "#/protocol/frame";
import type { TranTTConnectNew4 } from "#/protocol/messages/login";
import { TTResults } from "#/protocol/model/resultCodes";
import { Storage } from "#/protocol/model/storage";
import type { EngineContext } from "./context";
import type { ConnAddr } from "./line/addresses";
import * as funnel from "./line/funnel";
import { handlers } from "./line/handlers";
import { Link } from "./line/link";
import type { UDPTester } from "./line/probe";
import * as reconnection from "./line/reconnection";
import { NetState } from "./line/state";
import { ConnLogin } from "./logon/logins";
import { startAuthorization } from "./logon/logon";
import { initAppVersion, initProtocolVersion } from "./logon/versions";
import { LoginSettings } from "./settings/settings";
import { NO_REQUEST, Registry, type TRequest } from "./trading/registry";
import { noteUnanswered, UnansweredNote } from "./trading/unanswered";

/**
 * The engine from within: the account, the line to the server, who is logged in, and the ways out, `send` to the
 * server and `onProcess` to the app root. The files beside this one are functions over it. The app root sees it as
 * `Connection`, screens as `Kernel`.
 */
export class Engine extends LoginSettings {
  /** The account. Only the engine writes it. */
  readonly storage: Storage;
  /** The server's texts for its result codes. */
  ttResults = new TTResults();

  // the line
  state = NetState.stClosed;
  /** Changes whenever what is under way for the connection no longer counts. */
  attempt = 0;
  link: Link | undefined;
  readonly registry = new Registry();
  note = new UnansweredNote();
  /** Of the current or last attempt; empty while the next address is chosen. */
  host = "";
  port = 0;
  ping_time = 0;
  ping_time_recv = 0;
  /** When the newest ping that has been answered was sent. */
  answered_ping_time = 0;
  isLongConnection = false;
  /** The first subscriptions are answered: from now on the tick alone watches for silence. */
  ignoreTimeoutEvent = false;
  /** Seconds by which the device's clock is ahead of the server's trade time. */
  time_offset = 0;
  trade_time = new CTTime();

  // the way back to it
  /** Milliseconds; the reconnect countdown runs from here. */
  lastConnect = 0;
  /** Seconds until a new round over the addresses, after all have failed. */
  reconnect = 10;
  /** Asks the app root's next tick to call `connect`. */
  enableReconnect = false;

  // the initial load
  /** The parts that are there, as bits of `Load`. */
  recv_state = 0;
  /** To be subscribed when the load is complete. */
  subscribeList: InstrumentId[] = [];
  /** When the last of it came, by `performance.now`; 0 while no load is watched. */
  lastTransactionTime = 0;

  // addresses and logins
  /** Real or demo: the account's kind and the list of addresses in use. */
  isReal = false;
  srv_real: ConnAddr[] = [];
  srv_demo: ConnAddr[] = [];
  srv_real_def: ConnAddr[] = [];
  srv_demo_def: ConnAddr[] = [];
  /** The list's length or any other index outside it: no address is chosen. */
  conn_addr_r_it = 0;
  conn_addr_d_it = 0;
  auto_sort_addresses = true;
  udp: UDPTester | undefined;
  logins: ConnLogin[] = [];
  /** The login in use, or the one used last. */
  readonly login = new ConnLogin();
  /** Another user than last time; still set while the screens hear `eAuthorized`. */
  login_changed = false;
  /** The user whose settings are in memory: while another logs in, they are still those of the one before. */
  settingsOwner = "";
  /** Sent in place of the login. */
  newAccountTrans: TranTTConnectNew4 | undefined;

  // the device
  language = LANG_ENGLISH;
  readonly currentDir = platform.files.documents;
  readonly appVersion: TVersion = initAppVersion();
  readonly prtVersion: TVersion = initProtocolVersion();

  // the chart
  readonly chart_currency_default = 6 as InstrumentId;
  /** The null marker while none is chosen. */
  chart_currency = _LONG_NULL_ as InstrumentId;

  // histories: a load stops because its packets are no longer acknowledged
  stopLoadingAH = false;
  stopLoadingOH = false;
  /** The history screens load anew at their next opening. */
  first_ac_connection = false;
  first_oh_connection = false;

  constructor(readonly context: EngineContext) {
    super();
    this.storage = new Storage(this);
    Transaction.initCRC32();
  }

  isConnected(): boolean {
    return this.state === NetState.stLogged;
  }

  /**
   * Raises an event. Wait for it: when the connection is given up meanwhile, the caller is given up with it
   * and does not return from the wait.
   */
  onProcess(event: AppEvent): Promise<void> | undefined {
    return funnel.onProcess(this, event);
  }

  /** Waits for anything else (store, files) with the same promise: who returns from it still has its connection. */
  whileCurrent<Result>(wait: Promise<Result>): Promise<Result> {
    return funnel.whileCurrent(this, wait);
  }

  /** Opens the line: the login goes out when it stands, messages go to their handlers, its end to the reconnection. */
  openLink(host: string, port: number): void {
    const link: Link = new Link(
      {
        onConnect: () => void startAuthorization(this),
        onLife: () => {
          this.ping_time_recv = Date.now();
          // On a slow line a single packet of the load takes longer than the pause between two may be.
          if (this.lastTransactionTime !== 0 && link.receives) this.lastTransactionTime = performance.now();
        },
        onFrame: (type, body) => {
          const wait = handlers.get(type)?.(this, body);
          if (this.note.types !== "") noteUnanswered(this);
          return wait;
        },
        onIdle: () => {
          if (!this.ignoreTimeoutEvent) link.drop();
        },
        onEnd: () => {
          if (this.link === link) void reconnection.onReconnect(this);
        },
      },
      host,
      port,
    );
    this.link = link;
  }

  /** The id under which the next `send` will register. Build the message with it and send it in the same breath. */
  getNextOperId(): OperId {
    return this.registry.getNextOperId();
  }

  send(
    message: Transaction,
    type: ClOperType,
    reserved = 0,
    reserved2: number | Int64 = 0,
    description = "",
    extended = 0,
  ): OperId {
    const operId = this.registry.register(type, reserved, reserved2, description, extended);
    const built = this.sendTran(message);
    if (built && this.link?.alive) return operId;
    if (!built) this.closeConnection();
    return NO_REQUEST;
  }

  /** Sends without registering a request, as acknowledgements do. */
  sendTran(message: Transaction): boolean {
    return this.link?.send(message) ?? false;
  }

  getRequest(operId: OperId, remove = true): TRequest {
    return this.registry.getRequest(operId, remove);
  }

  /** Closes for a fault: what the state asks for follows, such as the next address. */
  closeConnection(): void {
    reconnection.closeConnection(this);
  }

  /** Ends whatever the connection is doing, at once, and nothing reconnects. */
  disconnect(): void {
    reconnection.disconnect(this);
  }

  clearCasheDatas(): void {
    this.recv_state = 0;
    this.subscribeList = [];
    this.storage.clear();
    this.registry.clear();
  }
}
