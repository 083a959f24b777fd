import type { OrderHistoryFilter } from "#/connection/account/records";
import type { Kernel } from "#/connection/Kernel";
import type { AppEvent } from "#/core/events";
import type { DealKey, InstrumentId, OperId, OrderKey } from "#/core/ids";
import type { CTTime } from "#/core/time";
import type { Insets } from "#/platform";
import type { TOrder } from "#/protocol/model/positions";

/** The tabs of the main page, in the order of the tab bar. */
export enum tabEnum {
  quotes = 0,
  chart = 1,
  portfolio = 2,
  account = 3,
  platform = 4,
}

/** The pages of the portfolio tab. */
export enum portfolioEnum {
  balance = 0,
  positions = 1,
  orders = 2,
}

/** Who hears the engine's events: a screen registers in `shown` and leaves in `removed`. */
export interface EventRecipient {
  /**
   * True claims the event: nobody after this one hears it, and the root shows no result of its own.
   * `eIsDisabled` asks whether the dialog must stay open, `eIsMineRequest` whether `operId` is a request of this screen.
   */
  onProcess(event: AppEvent): boolean | Promise<boolean>;
}

/**
 * What the app root does for its screens. Every screen is drawn with it as `root`.
 * Requests give their operation id, or 0 when nothing was sent; their outcome comes as an event. An instrument left out is the first subscribed one.
 */
export interface Root {
  readonly kernel: Kernel;

  // events
  addRecipient(screen: EventRecipient): void;
  removeRecipient(screen: EventRecipient): void;

  // logins and accounts
  logon(user: string, password: string, real: boolean, save: boolean): Promise<boolean>;
  registerDemo(account: DemoAccountRequest): Promise<void>;
  registerExist(user: string, password: string, real: boolean, save: boolean): Promise<void>;
  /** Opens the broker's page for real accounts. */
  registerReal(): void;
  /** False once no saved login remains; the start screen then replaces the caller. */
  deleteLogin(user: string): Promise<boolean>;
  accountConfirm(save: boolean, password: string): Promise<void>;
  /** Disconnects, then restarts the app in the other language. */
  languageChanged(language: number): Promise<void>;

  // tabs
  selectPortfolioPage(page: portfolioEnum): Promise<void>;
  /** Shows the chart tab with the instrument; left out, with the one that was charted last. */
  openChart(currency?: InstrumentId): Promise<void>;
  /** The instrument that `openChart` chose last, for a chart tab that was not there yet to hear of it. */
  readonly askedChart: InstrumentId;
  /** Opens the list from which an instrument is chosen: for the order dialog while that is open, else for the chart. */
  selectCurrency(): void;
  /** The chart has changed its instrument: the tool bar shows the new name. */
  updateCurrency(): void;

  // dialogs above the page
  makeDeal(currency?: InstrumentId): void;
  setOrder(currency?: InstrumentId): void;
  editOrder(order: OrderKey): void;
  posOrders(currency: InstrumentId, position: DealKey): void;
  closePosition(currency: InstrumentId, position: DealKey): void;
  unlockPositions(currency: InstrumentId): void;
  showInstrumentInfo(currency: InstrumentId): OperId;

  // full-page forms
  netSettings(): void;
  tradeSettings(): void;
  miscSettings(): void;
  chartSettings(): void;
  /** Left out: the positions of all instruments. */
  closeAllPositions(currency?: InstrumentId): void;
  deleteAllOrders(): void;

  // results of requests, shown above everything; successes only as the user's settings allow
  showError(text: string): void;
  showDealSuccess(text: string): void;
  showOrderSuccess(text: string): void;

  // quotes
  /** For the user: a refusal is told each time. */
  subscribeQuote(currency: InstrumentId): OperId;
  unsubscribeQuote(currency: InstrumentId): OperId;
  removeInstrument(currency: InstrumentId): OperId;
  /** The quotes list takes over the saved order of instruments. */
  applyQuotesOrder(): Promise<void>;

  // settings
  applyTradeSettings(settings: TradeSettings): Promise<void>;
  applyMiscSettings(deals: boolean, orders: boolean, balance: boolean): Promise<void>;
  applyChartSettings(depth: number, scheme: string, schemeIndex: number): Promise<void>;

  // histories; the rows outlive the screens that show them
  requestAccountHistory(from: CTTime, to: CTTime, types: number, lastCount: number): OperId;
  requestOrderHistory(filter: OrderHistoryFilter): OperId;
  keepHistory(history: HistoryName, kept: KeptHistory): void;
  /** Empty unless it was kept for the current login. */
  keptHistory(history: HistoryName): KeptHistory;

  /** The version of the broker's web settings in use, 0 without any. */
  webSettingsVersion(): number;

  // device
  getCurrentInsets(): Insets;
  isFoldingDev(): boolean;
}

export interface DemoAccountRequest {
  firstName: string;
  lastName: string;
  /** The two letters of the country. */
  country: string;
  email: string;
  phone: string;
  leverage: number;
  accountType: number;
  deposit: number;
  balanceCurrency: number;
}

/** The trade defaults, under the names that the engine keeps them by. */
export type TradeSettings = Pick<
  Kernel,
  | "use_lock"
  | "lock"
  | "volume_start"
  | "duration"
  | "tsd_start"
  | "deviation"
  | "stoploss_in_pips"
  | "stoploss_distance"
  | "takeprofit_in_pips"
  | "takeprofit_distance"
  | "volume_step"
  | "price_step"
>;

export type { OrderHistoryFilter };

export type HistoryName = "account" | "orders";

/** What a history screen shows when it opens again. */
export interface KeptHistory<Row = unknown> {
  readonly rows: readonly Row[];
  /** Of the account history's balance operations. */
  readonly total?: number;
  /** The last load has run to its end. */
  readonly isComplete: boolean;
}

// What the root draws its screens with. A screen's own name tells which it takes.

export interface ScreenProps {
  readonly root: Root;
}

/** Pages of the main page's tabs: `QuotesSheet`, `ChartPage`, `PlatformSheet`. */
export interface TabProps extends ScreenProps {
  /** The tab is the selected one. All tabs stay alive. */
  readonly active: boolean;
}

/** `PortfolioSheet`. */
export interface PortfolioProps extends TabProps {
  readonly portfolioPage: portfolioEnum;
}

/** Full-page forms and dialogs; `cancel` is how they leave. */
export interface FormProps extends ScreenProps {
  cancel(): void;
}

/** `CurrencyBrowser`: leaves with the last instrument that it subscribed, or 0. */
export interface CurrencyBrowserProps extends ScreenProps {
  cancel(currency: InstrumentId): void;
}

/** `InstrumentInfoView`: calls `close` when it is removed or the line is lost. */
export interface InstrumentInfoProps extends ScreenProps {
  close(): void;
}

/** `MakeDealView`, `UnlockPositionsView`: for one instrument, or the null marker. */
export interface CurrencyProps extends FormProps {
  readonly currency: InstrumentId;
}

/** `PositionOrdersView`, `ClosePositionView`. */
export interface PositionProps extends CurrencyProps {
  readonly position: DealKey;
}

/** `SetOrderView`: a new order, or the one to change. */
export interface SetOrderProps extends CurrencyProps {
  readonly order?: TOrder;
}

/** `CloseAllPositionsView`: closes positions, or deletes orders. */
export interface LongOperationProps extends CurrencyProps {
  readonly isClosingPositions: boolean;
}

/** `RegisterView`, and `LogonView` with the login to select. */
export interface WelcomeProps extends ScreenProps {
  readonly login: string;
  /** Back from the broker's page: open on the choice of accounts. */
  readonly manageRealAccount: boolean;
}

/** `CreateAccountView`. */
export interface CreateAccountProps extends FormProps {
  readonly isReal: boolean;
}

export interface NewAccount {
  readonly accountId: number;
  readonly accountType: string;
  readonly account: string;
  readonly accountPassword: string;
  readonly accountPhone: string;
}

/** `AccountConfirmView`; leaves through `accountConfirm`. */
export interface AccountConfirmProps extends ScreenProps, NewAccount {}

export interface NewPassword {
  readonly isPhone: boolean;
  readonly password: string;
}

/** `PasswordConfirmationView`. */
export interface PasswordConfirmProps extends FormProps, NewPassword {}

/** `ConnectingView`. */
export interface ConnectingProps {
  readonly netError: string;
  readonly netServer: string;
  readonly netStatus: string;
  disconnect(): void;
  netSettings(): void;
}
