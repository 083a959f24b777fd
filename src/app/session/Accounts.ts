import type { DemoAccountRequest, NewAccount } from "#/app/kit/root";
import { ConnLogin, NetState } from "#/connection/Connection";
import { TAutoAccountType, TEmailType, TGraphInterval } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { loadString } from "#/core/strings";
import { platform } from "#/platform";
import { TTTradeInfo } from "#/trading/accountTypes";
import type { App } from "../App";
import { formType } from "../navigation/Forms";
import { forgetIssued, keepIssued, keptIssued } from "./issued";

type Owner = Pick<App, "kernel" | "forms" | "tabs" | "line" | "passwords" | "notifications">;

/** Logging on, the saved logins, and the way to a new demo account. */
export class Accounts {
  /** From the request for a demo account to its answer; the address form then leads back to the demo form. */
  registerNewDemoAccount = false;
  /** The one that the server has opened last. */
  newAccount: NewAccount = {
    accountId: 0,
    accountType: "",
    account: "",
    accountPassword: "",
    accountPhone: "",
  };

  constructor(private readonly app: Owner) {}

  async logon(user: string, password: string, real: boolean, save: boolean): Promise<boolean> {
    const { kernel, tabs, line, notifications } = this.app;
    if (user !== kernel.login.user) notifications.forgetWaiting();
    // Browsers let only a tap ask.
    void platform.notifications.requestPermission();
    this.giveUpDemoAccount();
    kernel.initFlags();
    tabs.showQuotes();
    line.begin({ netStatus: "", netServer: kernel.getInitialServer(real) });
    return kernel.log_in(user, password, real, save);
  }

  async registerExist(user: string, password: string, real: boolean, save: boolean): Promise<void> {
    const { kernel, forms } = this.app;
    await kernel.appendLogin(new ConnLogin(user, password, real, save), true);
    forms.showForm(formType.logon, { login: kernel.login.user });
  }

  async deleteLogin(user: string): Promise<boolean> {
    const { kernel, forms } = this.app;
    await kernel.deleteLogin(user);
    const remain = kernel.logins.length > 0;
    if (remain) forms.selectLogin(kernel.login.user);
    else forms.showForm(formType.register, { login: "" });
    return remain;
  }

  // a new demo account: request, answer, the user's confirmation

  async registerDemo(account: DemoAccountRequest): Promise<void> {
    const { kernel, line } = this.app;
    void platform.notifications.requestPermission();
    await line.onDisconnect();
    this.registerNewDemoAccount = true;
    line.begin();
    await kernel.requestNewDemoAccount({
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

  giveUpDemoAccount(): void {
    this.registerNewDemoAccount = false;
  }

  async onNewAccountOpened(event: AppEvent): Promise<void> {
    const { kernel, forms, line } = this.app;
    const { objectId: accountId, text1: account, text2: accountPassword, text3: accountPhone } = event;
    const accountType = demoAccountName(Number(event.error));
    this.newAccount = { accountId, accountType, account, accountPassword, accountPhone };
    void keepIssued(account, { account: this.newAccount });
    await kernel.appendLogin(new ConnLogin(account, accountPassword, false, false), true);
    kernel.chart_interval = TGraphInterval.FixedGraphInterval_M1;
    // The others are still those of the login before, whose timeframe this is not.
    kernel.settingsOwner = "";
    this.registerNewDemoAccount = false;
    line.show({ connecting: false });
    forms.showForm(formType.confirmAccount);
  }

  async accountConfirm(save: boolean, password: string): Promise<void> {
    const { kernel, forms, line } = this.app;
    const { user } = kernel.login;
    await kernel.saveCurrentLoginPass(save, password);
    void forgetIssued(user);
    if (kernel.state === NetState.stClosed && !line.connecting) {
      // The app has started anew in between, and nothing leads to the main page by itself.
      forms.showWelcome({ login: user });
      await this.logon(user, password, false, save);
      return;
    }
    if (!kernel.isConnected()) line.show({ connecting: true });
    forms.showForm(formType.nothing);
  }

  /** At start: what the user had not stored yet when the app ended. */
  async showIssued(): Promise<void> {
    const { kernel, forms, passwords } = this.app;
    const issued = await keptIssued(kernel.login.user);
    if (issued.passwords) passwords.show(issued.passwords);
    if (!issued.account) return;
    this.newAccount = issued.account;
    forms.showForm(formType.confirmAccount);
  }
}

function demoAccountName(type: number): string {
  const known = new TTTradeInfo().AccountTypeInfoFindByID(TAutoAccountType.aatDemo, type);
  return known.name || loadString("IDS_DEMO_ACCOUNT");
}
