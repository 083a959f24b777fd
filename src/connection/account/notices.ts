/*
 * Turns the server's notices about the session and the account into engine state and events for
 * the listeners. Where an answer carries an operation id, the handler looks its request up with
 * `getRequest` and copies values stored there into the event. State is written before the event is
 * raised, so a listener already reads the new figures. Handlers hand back the promise of
 * `onProcess`, which lets the caller wait until the event has been dealt with.
 */
import { ClOperType, NS_TsTTCmds } from "#/core/enums";
import { appEvent } from "#/core/events";
import { intIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TranTTAccSettings } from "#/protocol/messages/account";
import type { TranTTInstrInfo } from "#/protocol/messages/instrument";
import type { TranCmd32, TranCmd32Ex, TranNewTTVersion, TranPingEx } from "#/protocol/messages/session";
import type { Engine } from "../Engine";
import { onAuthorizeErrorEx } from "../logon/logon";
import { recalcMarginData } from "./recalculation";

type Raised = Promise<void> | undefined;

/**
 * Commands other than these two raise nothing and give undefined. The stop command disconnects
 * first and reports the error afterwards, so the line is already being closed when the error is
 * told.
 */
export function onTr_Command32(engine: Engine, { cmd, text }: TranCmd32): Raised {
  if (cmd === NS_TsTTCmds.cmdSysMsgBox) {
    return engine.onProcess(appEvent(ClOperType.eSystemMessage, { text1: text }));
  }
  if (cmd === NS_TsTTCmds.cmdConnectErrorStop) {
    engine.disconnect();
    // With `||` an empty text, too, falls back to the app's own message.
    return onAuthorizeErrorEx(engine, text || loadString("IDS_ABORTED_NETWORK_ERROR"));
  }
}

const passwordEvents: ReadonlyMap<number, ClOperType> = new Map([
  [NS_TsTTCmds.cmdChangePwd, ClOperType.eChangePassword],
  [NS_TsTTCmds.cmdChangePhonePwd, ClOperType.eChangePhonePassword],
]);

/** The server has set another password and tells it. */
export function onTr_Command32Ex(engine: Engine, { cmd, text }: TranCmd32Ex): Raised {
  // A command outside the map ends here, before the registry is touched. The reply is matched by
  // event type, as no operation id is taken from this message.
  const code = passwordEvents.get(cmd);
  if (code === undefined) return;
  engine.registry.replied(code);
  return engine.onProcess(appEvent(code, { text1: text }));
}

export function onTr_PingEx(engine: Engine, ping: TranPingEx): Raised {
  const request = engine.getRequest(ping.operId);
  // A ping whose request is no longer valid leaves the time alone but is still told. The event
  // carries half the measured value: 80 gives 40.
  if (request.valid()) engine.answered_ping_time = Number(request.Reserved2);
  return engine.onProcess(appEvent(ClOperType.ePing, { objectId: ping.GetPing() / 2 }));
}

/** There is a newer version of the app. */
export function onTr_NewTTVersion(engine: Engine, offer: TranNewTTVersion): Raised {
  const { OperId, Reserved2 } = engine.getRequest(offer.operId);
  return engine.onProcess(
    appEvent(ClOperType.eNewTTVersion, {
      operId: OperId,
      objectId: offer.progVer.get(),
      error: Reserved2,
      extra: offer.crc,
      text1: offer.fileURL,
    }),
  );
}

export async function onTr_AccountSettings(engine: Engine, settings: TranTTAccSettings): Promise<void> {
  const { accountInfo, margin } = engine.storage;
  accountInfo.set(settings);
  const { leverage } = settings;
  // Settings may come without one; that of the login's answer then stays in force.
  if (leverage !== 0 && !intIs_NL(leverage) && leverage !== margin.leverage) {
    margin.leverage = leverage;
    recalcMarginData(engine);
    await engine.onProcess(appEvent(ClOperType.eChangeMarginData));
  }
  const { OperId, Reserved } = engine.getRequest(settings.operId);
  // Id 0 means that no request stands behind these settings: they are stored, but no
  // `eAccountInfo` follows.
  if (OperId === 0) return;
  await engine.onProcess(appEvent(ClOperType.eAccountInfo, { operId: OperId, error: Reserved }));
}

/** The request stays registered until the sheet closes, so that no second one is sent. */
export function onTr_InstrInfo(engine: Engine, info: TranTTInstrInfo): Raised {
  engine.storage.instrumentInfo.set(info);
  return engine.onProcess(appEvent(ClOperType.eInstrumentInfo));
}
