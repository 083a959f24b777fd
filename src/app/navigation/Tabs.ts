/*
 * Holds the tab, the portfolio page and the menu state of the main page, and moves between them.
 * The bars use the select methods, which redraw and then save the states; the side menu uses the
 * show methods, which go through showTab, close the menu and save nothing. The chart takes a
 * longer way: an instrument is settled first, the recipients are told of it, and only then does
 * the tab change.
 */
import { portfolioEnum, tabEnum } from "#/app/kit/root";
import { ClOperType, ePreSubscribe } from "#/core/enums";
import { appEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { intIs_NL } from "#/core/nulls";
import { getSettingInt } from "#/core/settings";
import type { TCurrency } from "#/protocol/model/currency";
import type { App } from "../App";
import { formType } from "./Forms";
import { firstInstrument, NO_INSTRUMENT } from "./instruments";

type Owner = Pick<
  App,
  "kernel" | "redraw" | "forms" | "preferences" | "recipients" | "lkSettings" | "personalArea"
>;

/**
 * The ePreSubscribe state counts too, so the chart can open on an instrument whose isSubscribed()
 * is still false.
 */
const isSubscribing = (currency: TCurrency) =>
  currency.isSubscribed() || currency.subscrState === ePreSubscribe;

/** The main page: which of its tabs shows, and whether the side menu lies above it. */
export class Tabs {
  tabPage = tabEnum.quotes;
  portfolioPage = portfolioEnum.balance;
  menuOpened = false;
  askedChart = NO_INSTRUMENT;

  constructor(private readonly app: Owner) {}

  setMenuOpened(opened: boolean): void {
    this.menuOpened = opened;
    this.app.redraw();
  }

  // from the bars; the choice is saved

  async selectTabPage(tab: tabEnum): Promise<void> {
    // openChart sets tabPage itself after its awaits, so the old tab stays current until then;
    // other tabs switch at once.
    if (tab === tabEnum.chart) await this.openChart();
    else this.tabPage = tab;
    this.app.redraw();
    await this.app.preferences.saveStates();
  }

  async selectPortfolioPage(page: portfolioEnum): Promise<void> {
    this.portfolioPage = page;
    this.app.redraw();
    await this.app.preferences.saveStates();
  }

  /** The menu button of the portfolio: the list that is shown opens its menu. */
  portfolioMenu(): void {
    if (this.portfolioPage === portfolioEnum.balance) return;
    // Balance has returned above, so whatever is not positions here is orders.
    const code =
      this.portfolioPage === portfolioEnum.positions ? ClOperType.ePositionsMenu : ClOperType.eOrdersMenu;
    void this.app.recipients.process(appEvent(code));
  }

  // from the side menu

  private showTab(tab: tabEnum, page = this.portfolioPage): void {
    // Both fields are set before setMenuOpened, because its redraw is what brings them to the
    // screen.
    this.tabPage = tab;
    this.portfolioPage = page;
    this.setMenuOpened(false);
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
    this.app.personalArea.updatePageState(this.app.lkSettings.depositUrl());
    this.showProfile();
  }

  showWithdrawal(): void {
    this.app.personalArea.updatePageState(this.app.lkSettings.withDrawUrl());
    this.showProfile();
  }

  showSettings(): void {
    this.showTab(tabEnum.platform);
  }

  // the chart

  async openChart(currency = NO_INSTRUMENT): Promise<void> {
    // The null id, also the default, means that the caller leaves the choice to lastChartCurrency.
    const objectId = intIs_NL(currency) ? await this.lastChartCurrency() : currency;
    // Stored before the event goes out, so whoever reads askedChart while the recipients work
    // already finds the new id.
    this.askedChart = objectId;
    await this.app.recipients.process(appEvent(ClOperType.eSetCurrency, { objectId }));
    this.tabPage = tabEnum.chart;
    this.app.forms.showForm(formType.nothing);
  }

  /** The one that was charted last, as long as it has quotes. */
  private async lastChartCurrency(): Promise<InstrumentId> {
    const { kernel } = this.app;
    const saved = await getSettingInt(kernel.getLoginPreferences(), "chart_currency", NO_INSTRUMENT);
    for (const id of [saved as InstrumentId, kernel.chart_currency]) {
      if (intIs_NL(id)) break;
      if (isSubscribing(kernel.getCurrency(id))) return id;
    }
    // With nothing subscribed this is NO_INSTRUMENT, and openChart then passes that null id on
    // like any other.
    return firstInstrument(kernel.storage, isSubscribing);
  }

  /** The chart has changed its instrument. */
  updateCurrency(): void {
    this.app.redraw();
  }
}
