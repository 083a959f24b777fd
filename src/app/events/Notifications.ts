import { openDialogs, renewMessages, type ServerMessage, systemMessage } from "#/core/dialogs";
import { platform } from "#/platform";

const SYSTEM = "system";
const CHANNEL = "sound_kavrel";
/** A finger that closes the list sooner was on its way before the text had come. */
const SEEN_MS = 500;

const openList = () => openDialogs().find((dialog) => dialog.kind === "serverMessages");

/** Collects the server's messages to the user in one notification. A press shows them all in the app. */
export class Notifications {
  private sysMessages: ServerMessage[] = [];
  /** For the list in the app, as soon as it may open. */
  private readonly due: ServerMessage[] = [];
  /** Have just joined the open list. If that closes now they are due again. */
  private unseen: ServerMessage[] = [];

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
    this.unseen = [];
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
    // One list for all: a second one would lie above messages that nobody has read yet, and close them with it.
    const open = openList();
    if (!open) this.due.unshift(...this.unseen.splice(0));
    if (this.due.length === 0 || this.isUserBusy()) return;
    if (openDialogs().some((dialog) => dialog !== open)) return;

    const added = this.due.splice(0);
    const texts = [...(open?.messages ?? []), ...added].map(({ body }) => body);
    const messages = [{ id: SYSTEM, body: texts.join("\n") }];
    if (!open) return systemMessage(messages);
    renewMessages(open, messages);
    this.unseen.push(...added);
    setTimeout(() => {
      if (openList()) this.unseen = this.unseen.filter((message) => !added.includes(message));
    }, SEEN_MS);
  }
}
