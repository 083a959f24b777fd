import { recallUnanswered } from "#/connection/trading/unanswered";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { platform } from "#/platform";
import type { Engine } from "../Engine";
import { loadCommonSettings } from "../settings/settings";

/** Events about the connection itself; all others are heard only while logged in. */
const ALWAYS: ReadonlySet<ClOperType> = new Set([
  ClOperType.eDisconnected,
  ClOperType.eConnecting,
  ClOperType.eWaitingConnect,
  ClOperType.eConnected,
  ClOperType.eAuthoriting,
  ClOperType.eAuthorized,
  ClOperType.eAuthorizationFailed,
  ClOperType.eAuthorizationFailedEx,
  ClOperType.eTotalDisconnected,
  ClOperType.eOpenNewAccount,
]);

/**
 * Thrown where work for a connection resumes after a wait and that connection is gone. It ends the work;
 * `unlessGivenUp` stands where the work began.
 */
export class GivenUp extends Error {}

/** Whatever is under way for the connection is over, and nothing that it still brings counts. */
export function abandon(engine: Engine): void {
  const { link } = engine;
  engine.attempt++;
  engine.enableReconnect = false;
  engine.link = undefined;
  link?.drop();
}

export async function unlessGivenUp(work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (error) {
    if (!(error instanceof GivenUp)) throw error;
  }
}

export async function whileCurrent<Result>(engine: Engine, wait: Promise<Result>): Promise<Result> {
  const { attempt } = engine;
  const result = await wait;
  if (engine.attempt !== attempt) throw new GivenUp();
  return result;
}

/** Not an async function: a hundred thousand quotes a second pass here, and most have nothing to wait for. */
export function onProcess(engine: Engine, event: AppEvent): Promise<void> | undefined {
  if (event.code === ClOperType.eAuthorized) return onAuthorized(engine, event);
  if (!engine.isConnected() && !ALWAYS.has(event.code)) return undefined;
  return deliver(engine, event);
}

/** The screens must find the new login's settings, and still see that the login is new. */
async function onAuthorized(engine: Engine, event: AppEvent): Promise<void> {
  if (engine.login_changed) await whileCurrent(engine, loadCommonSettings(engine));
  await recallUnanswered(engine);
  await deliver(engine, event);
  engine.login_changed = false;
}

function deliver(engine: Engine, event: AppEvent): Promise<void> | undefined {
  const { attempt } = engine;
  let wait: unknown;
  try {
    wait = engine.context.onProcess(event);
  } catch (error) {
    complain(event, error);
  }
  if (wait instanceof Promise)
    return whileCurrent(
      engine,
      wait.catch((error) => complain(event, error)),
    );
  if (engine.attempt !== attempt) throw new GivenUp();
  return undefined;
}

/** A screen that cannot draw is no reason to lose the line. */
const complain = ({ code }: AppEvent, error: unknown): void =>
  platform.warn(`The app root failed on event ${code}: ${error}`);
