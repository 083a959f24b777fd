import { ClOperType, isPriceChanged, MaxPingPeriod, QM } from "#/core/enums";
import { appEvent } from "#/core/events";
import type { OperId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { TranPingEx } from "#/protocol/messages/session";
import type { Engine } from "../Engine";
import { connect, onAuthorizeErrorEx, startConnecting } from "../logon/logon";
import { nextAddress, resetAddressSlow, saveSettings, setAddressSlow } from "./addresses";
import { abandon, unlessGivenUp } from "./funnel";
import { CONNECT_ERR_CLOSED, Load, NetState } from "./state";

/** Milliseconds. */
const SILENCE = MaxPingPeriod * 1000;
const PING_PERIOD = SILENCE / 2;
/** More prices than a slow line carries come later and later. A ping waits among them, and tells how old they are. */
const LATENESS = PING_PERIOD + SILENCE;
const LOAD_PAUSE = 20000;
const PRICE_MARK_AGE = 2000;
const RETRY_DELAY = 100;
const LONG_CONNECTION = 60000;

/**
 * Goes by the clock that can be set: others stand still while the device sleeps, and after that a dead line would look
 * alive. When it is set, forwards or back, the line is renewed, as the offset of the server's time has to be.
 */
const since = (time: number): number => Math.abs(Date.now() - time);

export const onTimer = (engine: Engine): Promise<void> => unlessGivenUp(() => tick(engine));

/** Ticks overlap when one has to wait: what must happen once is marked as done before the wait. */
async function tick(engine: Engine): Promise<void> {
  // The countdown runs from here: set back by an hour, the clock would stretch it by an hour.
  engine.lastConnect = Math.min(engine.lastConnect, Date.now());
  if (engine.lastTransactionTime !== 0) {
    if (engine.recv_state === Load.complete) {
      engine.lastTransactionTime = 0;
      resetAddressSlow(engine);
      await engine.whileCurrent(saveSettings(engine));
    } else if (performance.now() - engine.lastTransactionTime > LOAD_PAUSE) {
      engine.lastTransactionTime = 0;
      engine.clearCasheDatas();
      const saved = setAddressSlow(engine);
      engine.closeConnection();
      return saved;
    }
  }
  if (!engine.isConnected()) return;

  if (since(engine.ping_time) >= PING_PERIOD) {
    const ping = new TranPingEx({ operId: engine.getNextOperId() });
    if (engine.send(ping, ClOperType.ePing, 0, Date.now()) > 0) engine.ping_time = Date.now();
  }
  if (isLoading(engine)) engine.answered_ping_time = Date.now();
  if (since(engine.ping_time_recv) >= SILENCE || since(engine.answered_ping_time) >= LATENESS) {
    engine.clearCasheDatas();
    engine.closeConnection();
    return;
  }
  for (const currency of engine.storage.currencies.values()) {
    if (since(currency.bidAskTime) <= PRICE_MARK_AGE || !isPriceChanged(currency.quoteState)) continue;
    currency.quoteState = QM.EMPTY;
    await engine.onProcess(appEvent(ClOperType.eQuoteReset, { objectId: currency.id }));
  }
}

const HISTORIES = [ClOperType.eGraphHistory, ClOperType.eAccountHistory, ClOperType.eOrderHistory];

/** What is long keeps a ping waiting on any slow line. */
const isLoading = ({ ignoreTimeoutEvent, registry }: Engine): boolean =>
  !ignoreTimeoutEvent || HISTORIES.some((type) => registry.findFirst(type)?.replied === false);

/** A fault ends the line; its close then decides what comes next. Nothing happens once the app root is gone. */
export function closeConnection(engine: Engine): void {
  if (engine.context.state.mounted) engine.link?.drop();
}

/** The line has closed by itself or for a fault, and all that it brought is handled. */
export function onReconnect(engine: Engine): Promise<void> {
  // The account may have been opened all the same, and the request sent again would open another.
  if (engine.registry.findFirst(ClOperType.eOpenNewAccount)) {
    // The user's next attempt begins elsewhere: this address may never answer.
    void setAddressSlow(engine);
    engine.disconnect();
    return unlessGivenUp(() => onAuthorizeErrorEx(engine, loadString("IDS_ABORTED_NETWORK_ERROR")));
  }
  const connectedAt = engine.link?.connectedAt ?? 0;
  abandon(engine);
  engine.isLongConnection = connectedAt > 0 && Date.now() - connectedAt >= LONG_CONNECTION;
  engine.ignoreTimeoutEvent = false;
  engine.lastConnect = engine.ping_time = engine.ping_time_recv = Date.now();
  engine.lastTransactionTime = 0;
  engine.registry.clear();
  return unlessGivenUp(() => onClose(engine));
}

async function onClose(engine: Engine): Promise<void> {
  if (!engine.context.state.mounted || engine.state === NetState.stClosed) return;
  const wasLogged = engine.isConnected();
  engine.state = NetState.stClosed;
  if (wasLogged) {
    await engine.onProcess(appEvent(ClOperType.eDisconnected, { objectId: CONNECT_ERR_CLOSED }));
    engine.time_offset = 0;
    engine.recv_state = 0;
    engine.storage.clearCurrencies();
    const real = engine.isReal;
    if (nextAddress(engine, false, real) || nextAddress(engine, true, real)) soon(engine, startConnecting);
    else await giveUp(engine);
  } else if (nextAddress(engine, false, engine.isReal)) {
    await engine.onProcess(appEvent(ClOperType.eConnecting));
    soon(engine, connect);
  } else if (nextAddress(engine, true, engine.isReal)) {
    await engine.onProcess(appEvent(ClOperType.eWaitingConnect));
  } else {
    await giveUp(engine);
  }
}

const giveUp = (engine: Engine) => onAuthorizeErrorEx(engine, loadString("IDS_NO_ACTIVE_ADDRESS"));

/** Not when the user has cancelled, or started something else, in the meantime. */
function soon(engine: Engine, retry: (engine: Engine) => unknown): void {
  const { attempt } = engine;
  setTimeout(() => {
    if (engine.attempt === attempt) retry(engine);
  }, RETRY_DELAY);
}

/** Ends everything at once, whatever the state, and nothing reconnects. */
export function disconnect(engine: Engine): void {
  engine.state = NetState.stClosed;
  abandon(engine);
  engine.ignoreTimeoutEvent = false;
  engine.lastTransactionTime = 0;
  engine.time_offset = 0;
  engine.clearCasheDatas();
}

export function cancelConnecting(engine: Engine): Promise<void> {
  engine.lastConnect = Date.now();
  disconnect(engine);
  engine.newAccountTrans = undefined;
  return unlessGivenUp(() =>
    engine.onProcess(appEvent(ClOperType.eTotalDisconnected, { operId: 1 as OperId })),
  );
}

export function reconnectTerm(engine: Engine): void {
  disconnect(engine);
  engine.lastConnect = 0;
  engine.enableReconnect = true;
}
