/*
 * Puts the requests of screens in front of the engine and keeps the pages in step with them. Most
 * methods pass the call to the kernel and then show a form or set state; the settings methods
 * write fields on the kernel and have it save them. Logging on and registering first reset the
 * flags that decide how the coming connection is shown, so these must be set before the kernel
 * starts. History rows are held here per login, apart from the kernel.
 */
import type {
  DemoAccountRequest,
  HistoryName,
  KeptHistory,
  OrderHistoryFilter,
  TradeSettings,
} from "#/app/kit/root";
import { ConnLogin } from "#/connection/Connection";
import { ClOperType, TEmailType } from "#/core/enums";
import { appEvent } from "#/core/events";
import type { InstrumentId, OperId } from "#/core/ids";
import { loadString } from "#/core/strings";
import type { CTTime } from "#/core/time";
import { platform } from "#/platform";
import { formType } from "./forms";
import { Navigation } from "./navigation";

/** What screens ask of the engine and what the root then does about its pages. */
export abstract class Services extends Navigation {
  /** The next automatic logon is worth a banner; the user's own is not. */
  protected enableToolView = false;
  /**
   * One entry per history name, tagged with its login and server kind so that keptHistory can tell
   * whose rows they are.
   */
  private readonly histories: {
    [name in HistoryName]?: { user: string; isReal: boolean; kept: KeptHistory };
  } = {};

  // logins and accounts

  async logon(user: string, password: string, real: boolean, save: boolean): Promise<boolean> {
    // Browsers let only a tap ask.
    void platform.notifications.requestPermission();
    // The flags, the page and the connecting state are set before log_in, so that progress
    // reported during the logon meets a clean start. The old error and status texts would
    // otherwise stay on show.
    this.enableToolView = false;
    this.registerNewDemoAccount = false;
    this.kernel.initFlags();
    this.showQuotes();
    this.setState({
      connecting: true,
      netWait: false,
      netError: "",
      netStatus: "",
      netServer: this.kernel.getInitialServer(real),
    });
    return this.kernel.log_in(user, password, real, save);
  }

  async registerDemo(account: DemoAccountRequest): Promise<void> {
    void platform.notifications.requestPermission();
    // The old connection is ended first; the flags and the connecting state come after the await,
    // so that the disconnect cannot overwrite them.
    await this.onDisconnect();
    this.enableToolView = false;
    this.registerNewDemoAccount = true;
    this.setState({ connecting: true });
    await this.kernel.requestNewDemoAccount({
      firstName: account.firstName,
      lastName: account.lastName,
      country: account.country,
      city: "",
      state: "",
      postIndex: "",
      email: account.email,
      postAddress: "",
      phones: account.phone,
      emailType: TEmailType.etDefault,
      leverage: account.leverage,
      accountType: account.accountType,
      balance: account.deposit,
      balanceCurrency: account.balanceCurrency,
    });
  }

  async registerExist(user: string, password: string, real: boolean, save: boolean): Promise<void> {
    await this.kernel.appendLogin(new ConnLogin(user, password, real, save), true);
    // Shows the login that the kernel holds after the append, not the `user` argument.
    this.showForm(formType.logon, { login: this.kernel.login.user });
  }

  async deleteLogin(user: string): Promise<boolean> {
    await this.kernel.deleteLogin(user);
    // Counted after the deletion. If logins remain, the kernel's current one is shown; with none
    // left, the register form opens with an empty login.
    const remain = this.kernel.logins.length > 0;
    if (remain) this.setState({ login: this.kernel.login.user });
    else this.showForm(formType.register, { login: "" });
    return remain;
  }

  async accountConfirm(save: boolean, password: string): Promise<void> {
    await this.kernel.saveCurrentLoginPass(save, password);
    // A connecting state already on show is kept, and it is also turned on when the kernel is not
    // connected.
    this.showForm(formType.nothing, { connecting: this.state.connecting || !this.kernel.isConnected() });
  }

  async languageChanged(language: number): Promise<void> {
    await this.onDisconnect();
    await this.kernel.setLanguage(language);
  }

  // settings

  async applyTradeSettings(settings: TradeSettings): Promise<void> {
    // Copies every own field of settings onto the kernel under the same name, so the names in
    // TradeSettings must match the kernel's.
    Object.assign(this.kernel, settings);
    await this.kernel.saveCommonSettings();
  }

  async applyMiscSettings(deals: boolean, orders: boolean, balance: boolean): Promise<void> {
    this.kernel.show_deal_res = deals;
    this.kernel.show_order_res = orders;
    this.kernel.show_balance_res = balance;
    await this.kernel.saveCommonSettings();
  }

  async applyChartSettings(depth: number, scheme: string, schemeIndex: number): Promise<void> {
    // Compared before the next line overwrites the old depth. With 500 stored, applying 500 gives
    // 0 and applying 1000 gives 1; the event carries this to the recipients.
    const error = depth === this.kernel.chart_depths ? 0 : 1;
    this.kernel.chart_depths = depth;
    this.kernel.chart_scheme = scheme;
    this.kernel.chart_scheme_index = schemeIndex;
    await this.kernel.saveCommonSettings();
    // Sent after the save, so recipients already find the new depth and scheme on the kernel.
    await this.recipients.process(appEvent(ClOperType.eChartSchema, { error }));
  }

  // quotes and instruments

  subscribeQuote(currency: InstrumentId): OperId {
    return this.kernel.subscribeQuote(currency);
  }

  unsubscribeQuote(currency: InstrumentId): OperId {
    return this.kernel.unsubscribeQuote(currency);
  }

  removeInstrument(currency: InstrumentId): OperId {
    return this.kernel.unsubscribeQuote(currency);
  }

  async applyQuotesOrder(): Promise<void> {
    await this.onProcess(appEvent(ClOperType.eQuotesOrder));
  }

  showInstrumentInfo(currency: InstrumentId): OperId {
    return this.kernel.requestInstrumentInfo(currency);
  }

  // histories

  requestAccountHistory(from: CTTime, to: CTTime, types: number, lastCount: number): OperId {
    const description = loadString("IDS_ACCOUNT_HISTORY_REQUEST");
    return this.kernel.requestAccountHistory(from, to, types, lastCount, description);
  }

  requestOrderHistory(filter: OrderHistoryFilter): OperId {
    return this.kernel.requestOrderHistory(filter, loadString("IDS_ORDER_HISTORY_REQUEST"));
  }

  keepHistory(history: HistoryName, kept: KeptHistory): void {
    const { user } = this.kernel.login;
    this.histories[history] = { user, isReal: this.kernel.isReal, kept };
  }

  keptHistory(history: HistoryName): KeptHistory {
    const held = this.histories[history];
    // Both user and server kind must match, since the same user name may exist on each. With
    // nothing kept, the first comparison fails and held.isReal is not read.
    const isOwn = held?.user === this.kernel.login.user && held.isReal === this.kernel.isReal;
    return isOwn ? held.kept : { rows: [], isComplete: false };
  }
}
