import type { DealId, InstrumentId, Int64, OperId, OrderId } from "#/core/ids";
import type { Locale } from "#/core/strings";
import type { TVersion } from "#/core/version";
import type { TCurrency } from "#/protocol/model/currency";
import type { StorageView } from "#/protocol/model/storageView";
import type { ConnAddr } from "./line/addresses";
import type { ConnLogin } from "./logon/logins";
import type { LoginSettings } from "./settings/settings";
import type {
  ActivationOrderChange,
  ActivationOrderRequest,
  CloseRequest,
  DealRequest,
  OCOOrderChange,
  OCOOrderRequest,
  PendingOrderChange,
  PendingOrderRequest,
  PositionOrdersRequest,
} from "./trading/requests";

/**
 * The engine as screens get it: all that they may read, set and ask for. Connecting and the saved logins are the app
 * root's business, which holds the whole `Connection`.
 *
 * A request gives its operation id at once, or 0 when nothing was sent; its outcome comes as an event with that id.
 */
export interface Kernel extends Session, Settings, Account, Trading, Chart, Histories {}

/** Who is logged in, and where. */
interface Session {
  isConnected(): boolean;
  readonly isReal: boolean;
  /** The login in use, or the one used last. */
  readonly login: Login;
  readonly logins: readonly Login[];
  /** Another user than last time; still true while the screens hear `eAuthorized`. */
  isLoginChanged(): boolean;
  /** Each is answered by an event with the password that the server has chosen. */
  changePassword(current: string): OperId;
  changePhonePassword(current: string): OperId;
  saveCurrentLoginEx(save: boolean, password: string): Promise<void>;

  readonly host: string;
  readonly port: number;
  /** Seconds by which the device's clock is ahead of the server's trade time. */
  readonly time_offset: number;
  readonly srv_real: readonly Readonly<ConnAddr>[];
  readonly srv_demo: readonly Readonly<ConnAddr>[];
  readonly auto_sort_addresses: boolean;
  saveNetSettings(demo: readonly ConnAddr[], real: readonly ConnAddr[], sorting: boolean): Promise<void>;
}

type Login = Readonly<Pick<ConnLogin, "user" | "pass" | "real" | "save">>;

/** The settings that screens set themselves. The others they change through the app root. */
type SetByScreens =
  | "chart_interval"
  | "chart_interval_per_cur"
  | "show_gobjects"
  | Extract<keyof LoginSettings, `orders_${string}`>;

interface Settings extends Readonly<Omit<LoginSettings, SetByScreens>>, Pick<LoginSettings, SetByScreens> {
  saveCommonSettings(): Promise<void>;
  /** The settings section of the current login. */
  getLoginPreferences(): string;
  readonly language: number;
  getLanguage(): number;
  getLocale(language: number): Locale;
  readonly appVersion: TVersion;
}

interface Account {
  /** Instruments, quotes, positions, orders and figures, as the server last described them. */
  readonly storage: StorageView;
  getCurrency(currency: InstrumentId): Readonly<TCurrency>;
  /** The instrument has open positions or working orders. */
  isCurrencyBusy(currency: InstrumentId): boolean;
  /** For a screen that needs the quotes. What the user asks for goes through the root, which tells every refusal. */
  subscribeQuote(currency: InstrumentId): OperId;
  /** The answer is `eAccountInfo`; the figures are then in the model's `accountInfo`. */
  requestAccountInfo(): OperId;
  /** Every way of closing an instrument's sheet must call it: until then no other can be asked for. */
  cancelInstrumentInfo(): void;
}

interface Trading {
  requestDeal(deal: DealRequest): OperId;
  closePosition(close: CloseRequest): OperId;
  /** All positions of one instrument and side. */
  closeAllPositions(currency: InstrumentId, buy: boolean, description?: string): OperId;
  /** Closes two opposite positions against each other. */
  unlockPositions(currency: InstrumentId, first: DealId, second: DealId, description: string): OperId;
  /** `operId` and `offer` are those of `eNewBrokerPrice`. The result arrives under the id of the first request. */
  confirmBrokerPrice(currency: InstrumentId, operId: OperId, offer: Int64): OperId;
  rejectBrokerPrice(currency: InstrumentId, operId: OperId, offer: Int64): OperId;

  requestPendingOrder(order: PendingOrderRequest): OperId;
  requestOCOOrder(order: OCOOrderRequest): OperId;
  requestActivationOrder(order: ActivationOrderRequest): OperId;
  changePendingOrder(change: PendingOrderChange): OperId;
  changeOCOOrder(change: OCOOrderChange): OperId;
  changeActivationOrder(change: ActivationOrderChange): OperId;
  /** The stop loss, take profit and trailing stop of an open position. */
  changePositionOrders(change: PositionOrdersRequest): OperId;
  deleteOrder(currency: InstrumentId, order: OrderId, description: string): OperId;
  /** A run of closings or deletions begins or ends. Should the app be lost in it, the next logon says so. */
  setRunning(on: boolean): void;
  /** The user has read which requests a line has left unanswered, or that this one still is. It is not told again. */
  unansweredRead(operId?: OperId): void;
}

interface Chart {
  /** The null marker while none is chosen. */
  chart_currency: InstrumentId;
  isChartCurrency(currency: InstrumentId): boolean;
  /** Makes the instrument the chart's; every packet of its bars raises `eGraphHistory`. */
  loadChart(currency?: InstrumentId, interval?: LoginSettings["chart_interval"]): OperId;
  stopLoadingChart(): void;
  clearGraphBars(): void;
  /** A section of the chart's instrument below that of the login. */
  getChartPreferences(name: string): string;
  getDefaultColor(slot: number): string;
}

/** Their loads are asked for through the app root. */
interface Histories {
  /** Set by the user's logon: the history loads anew at its next opening, and clears this. */
  first_ac_connection: boolean;
  first_oh_connection: boolean;
  stopLoadingAHistory(stop: boolean): void;
  stopLoadingOHistory(stop: boolean): void;
  /** The name of an account-history type. */
  toStringAH(type: number): string;
  isBalanceOperation(type: number): boolean;
  /** The text of an order state, or the name of an order-history type. */
  toOrderState(state: number): string;
}
