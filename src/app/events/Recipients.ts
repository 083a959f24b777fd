import type { EventRecipient } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import type { OperId } from "#/core/ids";
import { platform } from "#/platform";

/** The screens that hear events, in the order in which they registered. */
export class Recipients {
  /** One entry per registration. Walking a set goes on over what is added meanwhile and passes over what has left. */
  private readonly entries = new Set<{ readonly screen: EventRecipient }>();

  addRecipient(screen: EventRecipient): void {
    this.entries.add({ screen });
  }

  removeRecipient(screen: EventRecipient): void {
    for (const entry of this.entries) {
      if (entry.screen === screen) {
        this.entries.delete(entry);
        return;
      }
    }
  }

  /** Asks one after the other until one claims the event. A screen that fails costs neither the others the event nor the user the connection. */
  async process(event: AppEvent): Promise<boolean> {
    for (const { screen } of this.entries) {
      try {
        if (await screen.onProcess(event)) return true;
      } catch (error) {
        const where = error instanceof Error ? error.stack : String(error);
        platform.warn(`A screen failed on event ${event.code}: ${where}`);
      }
    }
    return false;
  }

  /** A request of one of the screens, which still waits for it. */
  isMineRequest(operId: OperId): Promise<boolean> {
    return this.process(appEvent(ClOperType.eIsMineRequest, { operId }));
  }

  /** A dialog has a request under way and must stay open. */
  isFormExDisabled(): Promise<boolean> {
    return this.process(appEvent(ClOperType.eIsDisabled));
  }
}
