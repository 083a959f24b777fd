import { openDialogs, renewMessages, type ServerMessage, systemMessage } from "#/core/dialogs";
import { platform } from "#/platform";

const SYSTEM = "system";
const CHANNEL = "sound_kavrel";

/** Collects the server's messages to the user in one notification. A press shows them all in the app. */
export class Notifications {
  private sysMessages: ServerMessage[] = [];
  /** For the list in the app, as soon as it may open. */
  private readonly due: ServerMessage[] = [];

  constructor(private readonly isUserBusy: () => boolean) {}

  /** Removes what an earlier run has left. Returns the stop function. */
  start(): () => void {
    void this.cancelNotifications();
    return platform.notifications.onPress(() => void this.onPress());
  }

  /** Returns at once: the engine waits for its events, and the device may take its time. */
  displaySysNotification(text: string): void {
    const collected = this.sysMessages.length > 0 ? `${this.sysMessages[0].body}\n${text}` : text;
    this.sysMessages = [{ id: SYSTEM, body: collected }];
    const notification = { id: SYSTEM, channel: CHANNEL, title: "", body: collected };
    // Where the device may not show it the app does: the user should read it all the same.
    platform.notifications.show(notification).catch(() => this.onPress());
  }

  async cancelNotifications(): Promise<void> {
    this.sysMessages = [];
    await platform.notifications.cancelAll().catch(() => {});
  }

  /** They were for the login before, and may be about its money. */
  forgetWaiting(): void {
    this.due.length = 0;
  }

  private async onPress(): Promise<void> {
    // Taken out first: a second press finds nothing, and a message that comes meanwhile starts anew.
    this.due.push(...this.sysMessages.splice(0));
    platform.invokeApp();
    await platform.notifications.cancel(SYSTEM).catch(() => {});
    await this.showList();
  }

  /** The list covers everything and takes the place of a warning, so it waits. The tick asks again. */
  async showList(): Promise<void> {
    if (this.due.length === 0 || this.isUserBusy()) return;
    // One list for all: a second one would lie above messages that nobody has read yet, and close them with it.
    const open = openDialogs().find((dialog) => dialog.kind === "serverMessages");
    if (openDialogs().some((dialog) => dialog !== open)) return;

    const texts = [...(open?.messages ?? []), ...this.due.splice(0)].map(({ body }) => body);
    const messages = [{ id: SYSTEM, body: texts.join("\n") }];
    if (open) renewMessages(open, messages);
    else await systemMessage(messages);
  }
}
