import { isModalOpenBelow, setRootBackHandler } from "#/app/kit/backKeys";
import { ModalLayer } from "#/app/kit/overlays/Modal";
import { ToolViewComponent } from "#/app/kit/overlays/ToolView";
import { type Root, tabEnum } from "#/app/kit/root";
import { ConnLogin } from "#/connection/Connection";
import { speakUserLanguage } from "#/connection/settings/language";
import { confirmationBox, messageBox } from "#/core/dialogs";
import { ClOperType, TAutoAccountType, TGraphInterval } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import { fromNumber, sprintf } from "#/core/format";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import { TTTradeInfo } from "#/trading/accountTypes";
import { isolated } from "#/trading/texts";
import { processEvent } from "./events";
import { currencyChoice, formExType, formTopType, formType } from "./forms";
import { Notifications } from "./notifications";
import { Services } from "./services";

const TICK_MS = 1000;

/** The root of the app: one for its life. It starts the engine, drives it every second, hears its events and ends it. */
export class App extends Services implements Root {
  readonly notifications = new Notifications(() => this.isUserBusy());
  readonly banner = new ToolViewComponent({ onToolActivationEvent: () => this.redraw() });
  private isFoldingDevice = false;
  private stops: (() => void)[] = [];

  async start(): Promise<void> {
    await platform.claimStorage(async () => {
      await speakUserLanguage();
      this.setState({ hadToWait: true });
    });
    void this.readInsets();
    platform.device.isFolding().then(
      (folds) => {
        this.isFoldingDevice = folds;
      },
      () => {},
    );
    await this.kernel.loadSettings().catch((error) => platform.warn(`Started without settings: ${error}`));
    void this.kernel.CheckAddressesState();
    this.showWelcome({
      mounted: true,
      settings_loaded: true,
      login: this.kernel.login.user,
    });
    this.addRecipient(this.personalArea);
    void this.lkSettings.init();
    this.stops = [
      this.notifications.start(),
      platform.startInterval(TICK_MS, () => void this.onTimer()),
      setRootBackHandler(() => this.onBackPressed()),
      platform.window.onChange(() => void this.readInsets()),
      platform.onAppState((state) => {
        if (state === "inactive") void this.saveStates();
      }),
    ];
  }

  /** The root is taken down. */
  async end(): Promise<void> {
    await this.saveStates();
    this.state.mounted = false;
    for (const stop of this.stops) stop();
    this.kernel.close();
  }

  private async readInsets(): Promise<void> {
    const insets = await platform.window.insets().catch(() => undefined);
    if (insets) this.setState({ insets });
  }

  isFoldingDev(): boolean {
    return this.isFoldingDevice;
  }

  webSettingsVersion(): number {
    return this.lkSettings.flVersion();
  }

  async saveStates(): Promise<void> {
    this.kernel.view_page = this.state.tabPage;
    await this.kernel.saveCommonSettings();
  }

  async loadStates(): Promise<void> {
    await this.kernel.loadCommonSettings();
  }

  // the tick

  /** Ticks may overlap while the engine takes its time. */
  async onTimer(): Promise<void> {
    if (!this.state.mounted) return;
    void this.notifications.showList();
    await this.kernel.onTimer();
    if (!this.state.netWait && !this.kernel.enableReconnect) return;
    this.kernel.enableReconnect = false;
    const remain = this.kernel.getRemainToReconnect();
    if (remain <= 0) {
      // One attempt, also when it finds no address and says so.
      this.setState({ netWait: false });
      void this.kernel.connect();
      return;
    }
    this.setState({
      netServer: sprintf("%s : %d", this.kernel.host, this.kernel.port),
      netStatus: this.countdown(remain),
    });
  }

  private countdown(seconds: number): string {
    return sprintf(loadString("IDS_LOGIN_RECONNECT_FORMAT"), fromNumber(seconds));
  }

  /** With a dialog, a question or a result, or with a run in which a new price may come up at any moment. */
  private isUserBusy(): boolean {
    const { state } = this;
    return (
      state.formExType !== formExType.nothing ||
      state.formTopType !== formTopType.nothing ||
      state.formType === formType.long_operation ||
      isModalOpenBelow(ModalLayer.global)
    );
  }

  // events

  async onProcess(event: AppEvent): Promise<boolean> {
    return this.state.mounted && processEvent(this, event);
  }

  onConnecting(): void {
    this.setState({
      netWait: false,
      netServer: this.kernel.getCurrentAddressStr(this.kernel.isReal),
      netStatus: loadString("IDS_LOGIN_CONNECTING"),
    });
  }

  onWaitingConnect(): void {
    this.setState({
      netWait: true,
      netServer: this.kernel.getCurrentAddressStr(this.kernel.isReal),
      netStatus: this.countdown(this.kernel.getRemainToReconnect()),
    });
  }

  onLineLost(): void {
    const choice = this.state.currencyChoice;
    this.setState({
      netWait: false,
      connecting: true,
      currencyChoice: choice === currencyChoice.subscribed ? currencyChoice.nothing : choice,
    });
    this.stopWaitingForForm();
    this.tellUnanswered();
  }

  onTotalDisconnected(): void {
    this.setState({ netWait: false, connecting: false, instrumentInfo: false });
    this.tellUnanswered();
  }

  /** The server may also end a connection that stands: without the dialog the user would trust dead prices. */
  onAuthorizationFailed(netError: string): void {
    this.setState({ netWait: false, netError, connecting: true });
    this.tellUnanswered();
  }

  /** The request may have been carried out all the same: who does not know that repeats it. */
  private tellUnanswered(): void {
    if (this.kernel.takeLostTrade()) messageBox(loadString("IDS_REQUEST_UNANSWERED"));
  }

  onAuthorized(): void {
    // The user may have hidden the dialog, or given up while the screens took the news.
    if (!this.state.connecting || !this.kernel.isConnected()) return;
    const { formType: form } = this.state;
    const welcome = form === formType.register || form === formType.logon;
    const change = { netWait: false, netError: "", connecting: false };
    if (welcome) this.showForm(formType.nothing, change);
    else this.setState(change);

    if (this.enableToolView) this.banner.showToolView();
    this.enableToolView = true;
  }

  /** The server has made the new password, and its answer is the only copy. */
  async onPasswordChanged({ code, error, text1: password, text2: reason }: AppEvent): Promise<void> {
    const isPhone = code === ClOperType.eChangePhonePassword;
    if (error !== 0) {
      const title = loadString(isPhone ? "IDS_CHANGE_PHONE_PASSWORD_ERROR" : "IDS_CHANGE_PASSWORD_ERROR");
      messageBox(reason === "" ? title : `${title}\n${loadString("IDS_REASON_IS")} ${isolated(reason)}`);
      return;
    }
    this.setState({ menuOpened: false, newPasswords: [...this.state.newPasswords, { isPhone, password }] });
    // Reconnecting needs it before the user has read it.
    if (!isPhone) await this.kernel.saveCurrentLoginEx(this.kernel.login.save, password);
  }

  passwordConfirmed(): void {
    this.setState({ newPasswords: this.state.newPasswords.slice(1) });
  }

  /** The sheet opens above a dialog, but not above one that waits for an answer or shows a new password. */
  async onInstrumentInfo({ error, text2: reason }: AppEvent): Promise<void> {
    if (error !== 0) {
      this.kernel.cancelInstrumentInfo();
      messageBox(reason);
      return;
    }
    if (this.showsNewPassword || (await this.isFormExDisabled())) {
      this.kernel.cancelInstrumentInfo();
      return;
    }
    this.setState({ instrumentInfo: true });
  }

  async onNewAccountOpened(event: AppEvent): Promise<void> {
    const { objectId, error: accountType, text1: user, text2: password, text3: phonePassword } = event;
    await this.kernel.appendLogin(new ConnLogin(user, password, false, false), true);
    this.registerNewDemoAccount = false;
    this.kernel.chart_interval = TGraphInterval.FixedGraphInterval_M1;
    this.showForm(formType.confirmAccount, {
      connecting: false,
      newAccountId: objectId,
      newAccountType: this.demoAccountName(Number(accountType)),
      newAccount: user,
      newAccountPass: password,
      newAccountPhone: phonePassword,
    });
  }

  private demoAccountName(type: number): string {
    const known = new TTTradeInfo().AccountTypeInfoFindByID(TAutoAccountType.aatDemo, type);
    return known.name || loadString("IDS_DEMO_ACCOUNT");
  }

  // leaving

  /** No other place has the password that is on show. */
  get showsNewPassword(): boolean {
    return this.state.formType === formType.confirmAccount || this.state.newPasswords.length > 0;
  }

  onBackPressed(): void {
    if (this.showsNewPassword) return;
    if (this.state.menuOpened) {
      this.setState({ menuOpened: false });
      return;
    }
    if (this.stopWaitingForForm()) return;
    const exit = async () => {
      await this.saveStates();
      await this.onExit();
      platform.exitApp(loadString("IDS_START_AGAIN"));
    };
    confirmationBox(
      loadString("IDS_DO_YOU_WANT_EXIT"),
      loadString("IDS_NO"),
      loadString("IDS_YES"),
      () => {},
      () => void exit(),
    );
  }

  private async onExit(): Promise<void> {
    this.kernel.closeSocketConnection();
    void this.notifications.cancelNotifications();
    this.setState({ menuOpened: false });
    await this.onProcess(appEvent(ClOperType.eTotalDisconnected));
  }

  /** From the connecting dialog: gives up and opens the server addresses. */
  changeAddresses(): void {
    this.kernel.closeSocketConnection();
    void this.notifications.cancelNotifications();
    this.setState({ connecting: false, netWait: false, netError: "" });
    this.netSettings();
  }

  /** The user's disconnection, from wherever. The line goes first: nothing may log in while the screens are told. */
  async onDisconnect(): Promise<void> {
    this.kernel.closeSocketConnection();
    void this.notifications.cancelNotifications();
    this.setState({ menuOpened: false });
    await this.closeFormEx();
    await this.onProcess(appEvent(ClOperType.eTotalDisconnected));
    this.clearResults();
    this.showWelcome({
      netWait: false,
      netError: "",
      login: this.kernel.login.user,
      tabPage: tabEnum.quotes,
    });
  }
}
