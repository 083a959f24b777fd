import { ToolViewComponent } from "#/app/kit/overlays/ToolView";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { fromNumber, sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import type { App } from "../App";
import { formType } from "../navigation/Forms";

type Owner = Pick<
  App,
  | "kernel"
  | "redraw"
  | "onProcess"
  | "forms"
  | "tabs"
  | "dialogs"
  | "currencyChoice"
  | "results"
  | "notifications"
  | "passwords"
>;

type Progress = Partial<Pick<Line, "connecting" | "netWait" | "netServer" | "netStatus" | "netError">>;

const countdown = (seconds: number) => sprintf(loadString("IDS_LOGIN_RECONNECT_FORMAT"), fromNumber(seconds));

/** The line to the server as the user sees it: the connecting dialog, the banner on its return, and the ways to end it. */
export class Line {
  /** The connecting dialog is on show. */
  connecting = false;
  /** All addresses have failed: the tick counts down to the next round. */
  netWait = false;
  netServer = "";
  netStatus = "";
  netError = "";
  readonly banner = new ToolViewComponent({ onToolActivationEvent: () => this.app.redraw() });
  /** The next automatic logon is worth a banner; the user's own is not. */
  private enableToolView = false;

  constructor(private readonly app: Owner) {}

  show(progress: Progress): void {
    Object.assign(this, progress);
    this.app.redraw();
  }

  /** The user asks for a connection. */
  begin(progress: Progress = {}): void {
    this.enableToolView = false;
    this.show({ connecting: true, netWait: false, netError: "", ...progress });
  }

  /** Every second. */
  countDown(): void {
    const { kernel } = this.app;
    if (!this.netWait && !kernel.enableReconnect) return;
    kernel.enableReconnect = false;
    const remain = kernel.getRemainToReconnect();
    if (remain > 0) {
      this.show({ netServer: sprintf("%s : %d", kernel.host, kernel.port), netStatus: countdown(remain) });
      return;
    }
    // One attempt, also when it finds no address and says so.
    this.show({ netWait: false });
    void kernel.connect();
  }

  // what the engine reports

  private get server(): string {
    return this.app.kernel.getCurrentAddressStr(this.app.kernel.isReal);
  }

  onConnecting(): void {
    this.show({ netWait: false, netServer: this.server, netStatus: loadString("IDS_LOGIN_CONNECTING") });
  }

  onWaitingConnect(): void {
    const netStatus = countdown(this.app.kernel.getRemainToReconnect());
    this.show({ netWait: true, netServer: this.server, netStatus });
  }

  onAuthorized(): void {
    const { kernel, forms, passwords } = this.app;
    void passwords.settle();
    this.tellUnanswered();
    // The user may have hidden the dialog, or given up while the screens took the news.
    if (!this.connecting || !kernel.isConnected()) return;
    this.hideDialog();
    if (forms.formType === formType.register || forms.formType === formType.logon) {
      forms.showForm(formType.nothing);
    }
    if (this.enableToolView) this.banner.showToolView();
    this.enableToolView = true;
  }

  /** The server may also end a connection that stands: without the dialog the user would trust dead prices. */
  onAuthorizationFailed(netError: string): void {
    this.show({ connecting: true, netWait: false, netError });
    this.tellUnanswered();
  }

  onLineLost(): void {
    this.show({ connecting: true, netWait: false });
    this.app.currencyChoice.onLineLost();
    this.app.forms.stopWaitingForForm();
    this.tellUnanswered();
  }

  onTotalDisconnected(): void {
    this.show({ connecting: false, netWait: false });
    this.app.dialogs.setInstrumentInfo(false);
    this.tellUnanswered();
  }

  /** The request may have been carried out all the same: who does not know that repeats it. */
  private tellUnanswered(): void {
    const { kernel, passwords } = this.app;
    const texts = passwords.unanswered();
    if (kernel.takeLostTrade()) texts.unshift(loadString("IDS_REQUEST_UNANSWERED"));
    // In one box: a second one would take its place.
    if (texts.length > 0) messageBox(texts.join("\n\n"), () => kernel.unansweredRead());
  }

  // the user ends it

  /** From wherever. The line goes first: nothing may log in while the screens are told. */
  async onDisconnect(): Promise<void> {
    const { kernel, forms, tabs, dialogs, results } = this.app;
    this.hangUp();
    await dialogs.closeFormEx();
    await this.app.onProcess(appEvent(ClOperType.eTotalDisconnected));
    results.clearResults();
    this.show({ netWait: false, netError: "" });
    tabs.showQuotes();
    forms.showWelcome({ login: kernel.login.user });
  }

  /** From the connecting dialog: gives up and opens the server addresses. */
  changeAddresses(): void {
    this.hangUp();
    this.hideDialog();
    this.app.forms.netSettings();
  }

  async onExit(): Promise<void> {
    this.hangUp();
    await this.app.onProcess(appEvent(ClOperType.eTotalDisconnected));
  }

  private hangUp(): void {
    this.app.kernel.closeSocketConnection();
    void this.app.notifications.cancelNotifications();
    this.app.tabs.setMenuOpened(false);
  }

  private hideDialog(): void {
    this.show({ connecting: false, netWait: false, netError: "" });
  }
}
