import { portfolioEnum, tabEnum } from "#/app/kit/root";
import { ClOperType, ePreSubscribe } from "#/core/enums";
import { appEvent } from "#/core/events";
import type { DealKey, InstrumentId, OrderKey } from "#/core/ids";
import { _LONG_NULL_, intIs_NL } from "#/core/nulls";
import { getSettingInt } from "#/core/settings";
import type { TCurrency } from "#/protocol/model/currency";
import { TPosition } from "#/protocol/model/positions";
import { PersonalArea } from "#/web/PersonalArea";
import { AppPage, currencyChoice, formExType, formTopType, formType } from "./forms";
import { orderToEdit } from "./orderToEdit";
import { Results } from "./results";
import type { AppState } from "./state";

const NO_INSTRUMENT = _LONG_NULL_ as InstrumentId;

const isSubscribed = (currency: TCurrency) => currency.isSubscribed();
const isSubscribing = (currency: TCurrency) =>
  currency.isSubscribed() || currency.subscrState === ePreSubscribe;

/** Which page, form, tab and dialog the user sees. */
export abstract class Navigation extends Results {
  /** From the request for a demo account to its answer; the address form then leads back to the demo form. */
  registerNewDemoAccount = false;
  askedChart = NO_INSTRUMENT;
  readonly personalArea: PersonalArea = new PersonalArea(this);

  abstract onDisconnect(): Promise<void>;
  abstract saveStates(): Promise<void>;

  private firstCurrency(counts: (currency: TCurrency) => boolean): InstrumentId {
    for (const currency of this.kernel.storage.currencies.values()) if (counts(currency)) return currency.id;
    return NO_INSTRUMENT;
  }

  // dialogs above the page

  private showDialog(dialog: formExType, about: Partial<AppState> = {}): void {
    this.setState({ menuOpened: false, formExType: dialog, ...about });
  }

  makeDeal(currency = NO_INSTRUMENT): void {
    this.showDialog(formExType.make_deal, {
      currency: intIs_NL(currency) ? this.firstCurrency(isSubscribed) : currency,
    });
  }

  setOrder(currency = NO_INSTRUMENT): void {
    this.setOrderCurrency(intIs_NL(currency) ? this.firstCurrency(isSubscribed) : currency);
  }

  /** The order dialog changes its instrument. */
  setOrderCurrency(currency: InstrumentId): void {
    this.showDialog(formExType.set_order, { currency });
  }

  posOrders(currency: InstrumentId, position: DealKey): void {
    this.showDialog(formExType.pos_orders, { currency, position });
  }

  closePosition(currency: InstrumentId, position: DealKey): void {
    this.showDialog(formExType.close_position, { currency, position });
  }

  unlockPositions(currency: InstrumentId): void {
    this.showDialog(formExType.unlock_positions, { currency });
  }

  /** Nothing opens for an order that the account no longer holds. */
  editOrder(id: OrderKey): void {
    const edited = orderToEdit(this.kernel.storage, id);
    if (edited instanceof TPosition) this.posOrders(edited.idCurrency, edited.idDeal.get());
    else if (edited) this.showDialog(formExType.edit_order, { order: edited });
  }

  showAbout(): void {
    this.showDialog(formExType.about);
  }

  /** A web page may ask for it at any time, and must not take a deal off the screen. */
  webBrowser(browserUrl: string): void {
    if (this.state.formExType === formExType.nothing) this.showDialog(formExType.web_browser, { browserUrl });
  }

  /** A dialog may ask for it late, when another one has taken its place. */
  closeDialog(dialog = this.state.formExType): void {
    if (dialog !== this.state.formExType) return;
    if (this.isChoosingForOrder) this.closeCurrencyChoice();
    this.setState({ formExType: formExType.nothing });
  }

  closeInstrumentInfo(): void {
    this.kernel.cancelInstrumentInfo();
    this.setState({ instrumentInfo: false });
  }

  /** Unless the dialog has a request under way. */
  async closeFormEx(): Promise<void> {
    const asked = this.state.formExType;
    if (asked === formExType.nothing || (await this.isFormExDisabled())) return;
    this.closeDialog(asked);
  }

  // tabs

  async selectTabPage(tab: tabEnum): Promise<void> {
    if (tab === tabEnum.chart) await this.openChart();
    else this.setState({ tabPage: tab });
    await this.saveStates();
  }

  async selectPortfolioPage(portfolioPage: portfolioEnum): Promise<void> {
    this.setState({ portfolioPage });
    await this.saveStates();
  }

  /** The menu button of the portfolio: the list that is shown opens its menu. */
  portfolioMenu(): void {
    const { portfolioPage } = this.state;
    if (portfolioPage === portfolioEnum.balance) return;
    const code =
      portfolioPage === portfolioEnum.positions ? ClOperType.ePositionsMenu : ClOperType.eOrdersMenu;
    void this.recipients.process(appEvent(code));
  }

  private showTab(tabPage: tabEnum, portfolioPage = this.state.portfolioPage): void {
    this.setState({ menuOpened: false, tabPage, portfolioPage });
  }

  showQuotes(): void {
    this.showTab(tabEnum.quotes);
  }

  showPortfolio(): void {
    this.showTab(tabEnum.portfolio);
  }

  showBalance(): void {
    this.showTab(tabEnum.portfolio, portfolioEnum.balance);
  }

  showPositions(): void {
    this.showTab(tabEnum.portfolio, portfolioEnum.positions);
  }

  showOrders(): void {
    this.showTab(tabEnum.portfolio, portfolioEnum.orders);
  }

  showProfile(): void {
    this.showTab(tabEnum.account);
  }

  showDeposit(): void {
    this.personalArea.updatePageState(this.lkSettings.depositUrl());
    this.showProfile();
  }

  showWithdrawal(): void {
    this.personalArea.updatePageState(this.lkSettings.withDrawUrl());
    this.showProfile();
  }

  showSettings(): void {
    this.showTab(tabEnum.platform);
  }

  async openChart(currency = NO_INSTRUMENT): Promise<void> {
    const objectId = intIs_NL(currency) ? await this.lastChartCurrency() : currency;
    this.askedChart = objectId;
    await this.recipients.process(appEvent(ClOperType.eSetCurrency, { objectId }));
    this.showForm(formType.nothing, { tabPage: tabEnum.chart });
  }

  /** The one that was charted last, as long as it has quotes. */
  private async lastChartCurrency(): Promise<InstrumentId> {
    const { kernel } = this;
    const saved = await getSettingInt(kernel.getLoginPreferences(), "chart_currency", _LONG_NULL_);
    for (const id of [saved as InstrumentId, kernel.chart_currency]) {
      if (intIs_NL(id)) break;
      if (isSubscribing(kernel.getCurrency(id))) return id;
    }
    return this.firstCurrency(isSubscribing);
  }

  /** Lets the user choose among the instruments with quotes. */
  selectCurrency(): void {
    this.setState({ currencyChoice: currencyChoice.subscribed });
  }

  /** The choice serves the order dialog while that is open, else the chart. */
  get isChoosingForOrder(): boolean {
    return this.state.formExType === formExType.set_order;
  }

  async chooseCurrency(currency: InstrumentId): Promise<void> {
    if (this.isChoosingForOrder) this.setOrderCurrency(currency);
    else await this.openChart(currency);
  }

  closeCurrencyChoice(): void {
    this.setState({ currencyChoice: currencyChoice.nothing });
  }

  /** The chart has changed its instrument. */
  updateCurrency(): void {
    this.redraw();
  }

  /** The browser of all instruments closes with the last one that it has subscribed, or 0. */
  async addedCurrency(currency: InstrumentId): Promise<void> {
    this.closeCurrencyChoice();
    if (this.kernel.getCurrency(currency).isSubscribed()) await this.chooseCurrency(currency);
  }

  // full-page forms

  editCurrencies(): void {
    this.showForm(formType.currencies);
  }

  showAccHistory(): void {
    this.showForm(formType.accHistory);
  }

  showOrdHistory(): void {
    this.showForm(formType.ordHistory);
  }

  /** Until the answer opens the form, its page shows that it is on its way. */
  showAccProperty(): void {
    const sent = this.kernel.requestAccountInfo() !== 0;
    this.showForm(formType.nothing, { page: sent ? AppPage.forms : AppPage.main });
  }

  /** The answer that the empty page waits for will not come. */
  protected stopWaitingForForm(): boolean {
    const waiting = this.state.page === AppPage.forms && this.state.formType === formType.nothing;
    if (waiting) this.showForm(formType.nothing);
    return waiting;
  }

  onNewAccount(): void {
    this.showForm(formType.createAccount);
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
    this.longOperation({ isClosingPositions: true, currency });
  }

  deleteAllOrders(): void {
    this.longOperation({ isClosingPositions: false, currency: NO_INSTRUMENT });
  }

  private longOperation(about: Partial<AppState>): void {
    this.clearResults();
    this.showForm(formType.long_operation, about);
  }

  registerReal(): void {
    void this.personalArea.initLkSettings();
    this.personalArea.updatePageState(this.lkSettings.realAccountUrl());
    this.showForm(formType.real_account);
  }

  /** The logon form, or the start form while no login is saved. */
  showWelcome(change: Partial<AppState> = {}): void {
    this.showForm(this.kernel.logins.length > 0 ? formType.logon : formType.register, change);
  }

  /** Leaves the full-page form in the way that suits it; one that is left already, not again. */
  async closeForm(form = this.state.formType): Promise<void> {
    if (form !== this.state.formType) return;
    switch (form) {
      case formType.net_settings:
        if (this.kernel.isConnected()) break;
        if (this.registerNewDemoAccount) return this.showForm(formType.createDemoAccount);
        return this.onDisconnect();
      case formType.createDemoAccount:
        this.registerNewDemoAccount = false;
        return this.onDisconnect();
      case formType.long_operation: {
        const shown = this.message === "" ? formTopType.nothing : formTopType.oper_result;
        return this.showForm(formType.nothing, { formTopType: shown });
      }
      case formType.real_account:
        if (this.kernel.isConnected()) break;
        return this.showWelcome({ manageRealAccount: true });
    }
    this.showForm(formType.nothing);
  }
}
