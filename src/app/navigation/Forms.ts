import type { App } from "../App";
import { NO_INSTRUMENT } from "./instruments";

/** The full-page form. Without one the main page shows. */
export enum formType {
  nothing = 0,
  logon = 1,
  register = 2,
  createAccount = 3,
  confirmAccount = 4,
  currencies = 5,
  account = 6,
  accHistory = 8,
  ordHistory = 9,
  net_settings = 10,
  trade_settings = 11,
  misc_settings = 12,
  chart_settings = 13,
  long_operation = 14,
  createDemoAccount = 15,
  real_account = 16,
}

export enum AppPage {
  main = 0,
  welcome = 1,
  forms = 2,
}

function pageOf(form: formType): AppPage {
  switch (form) {
    case formType.nothing:
      return AppPage.main;
    case formType.logon:
    case formType.register:
    case formType.real_account:
      return AppPage.welcome;
    default:
      return AppPage.forms;
  }
}

type Owner = Pick<
  App,
  | "kernel"
  | "redraw"
  | "tabs"
  | "currencyChoice"
  | "line"
  | "accounts"
  | "results"
  | "lkSettings"
  | "personalArea"
>;

type Opening = Partial<Pick<Forms, "page" | "login" | "manageRealAccount" | "longOperation">>;

/** Which page and which full-page form the user sees, and where each form leads back to. */
export class Forms {
  page = AppPage.welcome;
  formType = formType.register;
  /** The login that the logon form selects. */
  login = "";
  /** Back from the broker's page: the welcome form opens on the choice of accounts. */
  manageRealAccount = false;
  /** What the close-all run is about. */
  longOperation = { isClosingPositions: false, currency: NO_INSTRUMENT };

  constructor(private readonly app: Owner) {}

  /** Turns to the form, or with `nothing` to the main page. */
  showForm(form: formType, opening: Opening = {}): void {
    this.app.tabs.setMenuOpened(false);
    this.app.currencyChoice.close();
    this.formType = form;
    this.page = pageOf(form);
    this.manageRealAccount = false;
    Object.assign(this, opening);
    this.app.redraw();
  }

  /** The logon form, or the start form while no login is saved. */
  showWelcome(opening: Opening): void {
    this.showForm(this.app.kernel.logins.length > 0 ? formType.logon : formType.register, opening);
  }

  selectLogin(login: string): void {
    this.login = login;
    this.app.redraw();
  }

  onNewAccount(): void {
    this.showForm(formType.createAccount);
  }

  registerReal(): void {
    const { personalArea, lkSettings } = this.app;
    void personalArea.initLkSettings();
    personalArea.updatePageState(lkSettings.realAccountUrl());
    this.showForm(formType.real_account);
  }

  editCurrencies(): void {
    this.showForm(formType.currencies);
  }

  showAccHistory(): void {
    this.showForm(formType.accHistory);
  }

  showOrdHistory(): void {
    this.showForm(formType.ordHistory);
  }

  netSettings(): void {
    this.showForm(formType.net_settings);
  }

  tradeSettings(): void {
    this.showForm(formType.trade_settings);
  }

  miscSettings(): void {
    this.showForm(formType.misc_settings);
  }

  chartSettings(): void {
    this.showForm(formType.chart_settings);
  }

  closeAllPositions(currency = NO_INSTRUMENT): void {
    this.startLongOperation({ isClosingPositions: true, currency });
  }

  deleteAllOrders(): void {
    this.startLongOperation({ isClosingPositions: false, currency: NO_INSTRUMENT });
  }

  private startLongOperation(longOperation: Forms["longOperation"]): void {
    this.app.results.clearResults();
    this.showForm(formType.long_operation, { longOperation });
  }

  /** Until the answer opens the form, its page shows that it is on its way. */
  showAccProperty(): void {
    const sent = this.app.kernel.requestAccountInfo() !== 0;
    this.showForm(formType.nothing, { page: sent ? AppPage.forms : AppPage.main });
  }

  /** A late answer must not take the form away that the user has opened meanwhile, such as a close-all run. */
  onAccountInfo(): void {
    if (this.formType === formType.nothing) this.showForm(formType.account);
  }

  /** The answer that the empty page waits for will not come. False when it waits for none. */
  stopWaitingForForm(): boolean {
    const waiting = this.page === AppPage.forms && this.formType === formType.nothing;
    if (waiting) this.showForm(formType.nothing);
    return waiting;
  }

  /** Leaves the form in the way that suits it; one that is left already, not again. */
  async closeForm(form = this.formType): Promise<void> {
    if (form !== this.formType) return;
    const { kernel, line, accounts, results } = this.app;
    switch (form) {
      case formType.net_settings:
        if (kernel.isConnected()) break;
        if (accounts.registerNewDemoAccount) return this.showForm(formType.createDemoAccount);
        return line.onDisconnect();
      case formType.createDemoAccount:
        accounts.giveUpDemoAccount();
        return line.onDisconnect();
      case formType.long_operation:
        results.showCollected();
        break;
      case formType.real_account:
        if (kernel.isConnected()) break;
        return this.showWelcome({ manageRealAccount: true });
    }
    this.showForm(formType.nothing);
  }
}
