import { ClOperType, TAccHistAttr } from "#/core/enums";
import type { DealId, InstrumentId, Int64, OperId, OrderId } from "#/core/ids";
import { _FLOAT_NULL_EDGE_, intIs_NL } from "#/core/nulls";
import type { Locale } from "#/core/strings";
import type { CTTime } from "#/core/time";
import type { TCurrency } from "#/protocol/model/currency";
import * as quotes from "./account/quotes";
import type { OrderHistoryFilter } from "./account/records";
import * as records from "./account/records";
import type { EngineContext } from "./context";
import { Engine } from "./Engine";
import type { Kernel } from "./Kernel";
import * as addresses from "./line/addresses";
import { ConnAddr } from "./line/addresses";
import * as probe from "./line/probe";
import * as reconnection from "./line/reconnection";
import * as logins from "./logon/logins";
import { ConnLogin } from "./logon/logins";
import * as logon from "./logon/logon";
import { type NewDemoAccount, requestNewDemoAccount } from "./logon/newAccount";
import { getLocale, setLanguage } from "./settings/language";
import * as settings from "./settings/settings";
import { NO_REQUEST, TRADING } from "./trading/registry";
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
import * as requests from "./trading/requests";
import * as unanswered from "./trading/unanswered";

export type { EngineContext } from "./context";
export { NetState } from "./line/state";
export { ConnAddr, ConnLogin };

/**
 * The engine that keeps the account alive: it logs in, holds the model of the account (`storage`), sends the
 * screens' requests and reports everything as events to the app root. The root holds all of it; screens get the
 * part that `Kernel` describes.
 *
 * This is its face. What it knows stands in `Engine`; the work lies in the files beside it, as functions over that.
 */
export class Connection extends Engine implements Kernel {
  static myInstance: Connection | undefined;

  /** The app's one engine. The app root empties `myInstance` and calls this with itself; everybody else without. */
  static getInstance(context?: EngineContext): Connection {
    if (!Connection.myInstance) {
      if (!context) throw new Error("No app root has made the connection yet");
      previous?.retire();
      previous = Connection.myInstance = new Connection(context);
    }
    return Connection.myInstance;
  }

  // state

  getPage(): number {
    return this.context.state.tabPage;
  }

  getPortfolioIndex(): number {
    return this.context.state.portfolioPage;
  }

  getCurrentAddress(real: boolean): ConnAddr {
    return addresses.getCurrentAddress(this, real);
  }

  getCurrentAddressStr(real: boolean): string {
    return addresses.getCurrentAddressStr(this, real);
  }

  /** Starts the list anew and names its first active address, or nothing. */
  getInitialServer(real: boolean): string {
    return addresses.getInitialServer(this, real);
  }

  getReconnectTime(): number {
    return this.reconnect;
  }

  /** Seconds, with a fraction; 0 or less: it is time. */
  getRemainToReconnect(): number {
    return this.lastConnect / 1000 + this.reconnect - Math.trunc(Date.now() / 1000);
  }

  // connecting; the outcome comes as events

  /** False when a connection exists or no address is active. */
  log_in(user: string, password: string, real: boolean, save: boolean): Promise<boolean> {
    return logon.log_in(this, user, password, real, save);
  }

  /** Connects with the current login to the current address. */
  connect(): Promise<void> {
    return logon.connect(this);
  }

  /** The answer is `eOpenNewAccount`. */
  requestNewDemoAccount(account: NewDemoAccount): Promise<void> {
    return requestNewDemoAccount(this, account);
  }

  /** The app root's tick, every second. */
  onTimer(): Promise<void> {
    return reconnection.onTimer(this);
  }

  /** The app ends. */
  close(): void {
    this.disconnect();
  }

  /** The user logs out. */
  closeSocketConnection(): void {
    this.disconnect();
  }

  /** The user has given up waiting; raises `eTotalDisconnected`. */
  cancelConnecting(): Promise<void> {
    return reconnection.cancelConnecting(this);
  }

  /** Disconnects and has the app root's next tick connect again. */
  reconnectTerm(): void {
    reconnection.reconnectTerm(this);
  }

  /** Measures the addresses and sorts them by it; takes a second. */
  CheckAddressesState(): Promise<void> {
    return probe.CheckAddressesState(this);
  }

  // addresses and logins

  isAddressExists(address: ConnAddr, real: boolean): boolean {
    return addresses.isAddressExists(this, address, real);
  }

  saveNetSettings(demo: readonly ConnAddr[], real: readonly ConnAddr[], sorting: boolean): Promise<void> {
    return addresses.saveNetSettings(this, demo, real, sorting);
  }

  getCurrentLogin(): ConnLogin {
    return this.login;
  }

  isLoginChanged(): boolean {
    return this.login_changed;
  }

  /** True when this changed the current user. */
  appendLogin(login: ConnLogin, makeCurrent: boolean): Promise<boolean> {
    return logins.appendLogin(this, login, makeCurrent);
  }

  deleteLogin(user: string): Promise<void> {
    return logins.deleteLogin(this, user);
  }

  saveCurrentLoginPass(save: boolean, password: string): Promise<void> {
    return logins.saveCurrentLoginPass(this, save, password);
  }

  saveCurrentLoginEx(save: boolean, password: string): Promise<void> {
    return logins.saveCurrentLoginEx(this, save, password);
  }

  // settings

  /** Everything that is read once at start. */
  loadSettings(): Promise<void> {
    return settings.loadSettings(this);
  }

  saveSettings(): Promise<void> {
    return addresses.saveSettings(this);
  }

  loadCommonSettings(): Promise<void> {
    return settings.loadCommonSettings(this);
  }

  saveCommonSettings(): Promise<void> {
    return settings.saveCommonSettings(this);
  }

  getLoginPreferences(): string {
    return settings.getLoginPreferences(this);
  }

  getChartPreferences(name: string): string {
    return settings.getChartPreferences(this, name);
  }

  getLanguage(): number {
    return this.language;
  }

  getLocale(language: number): Locale {
    return getLocale(language);
  }

  /** Restarts the app, unless it is just starting. */
  setLanguage(language: number, startUp = false): Promise<void> {
    return setLanguage(this, language, startUp);
  }

  // the account

  getCurrency(currency: InstrumentId): TCurrency {
    return this.storage.getCurrency(currency);
  }

  getQuoteBA(currency: InstrumentId): { bid: number; ask: number } {
    if (!this.storage.isCurrencyExists(currency)) return { bid: _FLOAT_NULL_EDGE_, ask: _FLOAT_NULL_EDGE_ };
    const { bid, ask } = this.storage.getCurrency(currency);
    return { bid, ask };
  }

  isCurrencyBusy(currency: InstrumentId): boolean {
    if (this.storage.getCurrency(currency).positions.size > 0) return true;
    for (const order of this.storage.orders.values()) if (order.idCurrency === currency) return true;
    return false;
  }

  toStringAH(type: number): string {
    return this.storage.getAHType(type).strName;
  }

  isBalanceOperation(type: number): boolean {
    return (this.storage.getAHType(type).attributes & TAccHistAttr.ahaBalOper) !== 0;
  }

  toOrderState(state: number): string {
    return requests.toOrderState(this, state);
  }

  subscribeQuote(currency: InstrumentId, startUp = false): OperId {
    return quotes.subscribeQuote(this, currency, startUp);
  }

  unsubscribeQuote(currency: InstrumentId): OperId {
    return quotes.unsubscribeQuote(this, currency);
  }

  requestAccountInfo(): OperId {
    return requests.requestAccountInfo(this);
  }

  /** One at a time: 0 until `cancelInstrumentInfo`, which every way of closing the sheet must call. */
  requestInstrumentInfo(currency: InstrumentId): OperId {
    return requests.requestInstrumentInfo(this, currency);
  }

  cancelInstrumentInfo(): void {
    this.registry.removeFirst(ClOperType.eInstrumentInfo);
  }

  changePassword(current: string): OperId {
    return requests.changePassword(this, current);
  }

  changePhonePassword(current: string): OperId {
    return requests.changePhonePassword(this, current);
  }

  // the chart

  isChartCurrency(currency: InstrumentId): boolean {
    return currency === (intIs_NL(this.chart_currency) ? this.chart_currency_default : this.chart_currency);
  }

  getChartDecDigCount(): number {
    return this.storage.getCurrency(this.chart_currency).decDigCount;
  }

  getDefaultColor(slot: number): string {
    return this.context.get_default_color(this.chart_scheme_index, slot);
  }

  clearGraphBars(): void {
    this.storage.clearGraphBars();
  }

  loadChart(currency = this.chart_currency, interval = this.chart_interval): OperId {
    return quotes.loadChart(this, currency, interval);
  }

  stopLoadingChart(): void {
    this.registry.removeFirst(ClOperType.eGraphHistory);
  }

  // histories

  initFlags(): void {
    this.first_ac_connection = this.first_oh_connection = true;
  }

  requestAccountHistory(
    from: CTTime,
    to: CTTime,
    types: number,
    lastCount: number,
    description: string,
  ): OperId {
    return records.requestAccountHistory(this, from, to, types, lastCount, description);
  }

  requestOrderHistory(filter: OrderHistoryFilter, description: string): OperId {
    return records.requestOrderHistory(this, filter, description);
  }

  cancelAccountHistoryRequest(): void {
    if (this.isConnected()) this.registry.removeFirst(ClOperType.eAccountHistory);
  }

  cancelOrderHistoryRequest(): void {
    if (this.isConnected()) this.registry.removeFirst(ClOperType.eOrderHistory);
  }

  stopLoadingAHistory(stop: boolean): void {
    this.stopLoadingAH = stop;
  }

  stopLoadingOHistory(stop: boolean): void {
    this.stopLoadingOH = stop;
  }

  // trading

  /** True, once, after a connection, or the app itself, has ended with a trading request unanswered. */
  takeLostTrade(): boolean {
    return this.registry.takeLost(...TRADING);
  }

  /** True, once, after a connection has ended with a change of that password unanswered. */
  takeLostPassword(isPhone: boolean): boolean {
    return this.registry.takeLost(isPhone ? ClOperType.eChangePhonePassword : ClOperType.eChangePassword);
  }

  unansweredRead(operId = NO_REQUEST): void {
    unanswered.unansweredRead(this, operId);
  }

  setRunning(on: boolean): void {
    this.registry.running = on;
    if (this.isConnected()) unanswered.noteUnanswered(this);
  }

  requestDeal(deal: DealRequest): OperId {
    return requests.requestDeal(this, deal);
  }

  closePosition(close: CloseRequest): OperId {
    return requests.closePosition(this, close);
  }

  closeAllPositions(currency: InstrumentId, buy: boolean, description = ""): OperId {
    return requests.closeAllPositions(this, currency, buy, description);
  }

  unlockPositions(currency: InstrumentId, first: DealId, second: DealId, description: string): OperId {
    return requests.unlockPositions(this, currency, first, second, description);
  }

  confirmBrokerPrice(currency: InstrumentId, operId: OperId, offer: Int64): OperId {
    return requests.confirmBrokerPrice(this, currency, operId, offer);
  }

  rejectBrokerPrice(currency: InstrumentId, operId: OperId, offer: Int64): OperId {
    return requests.rejectBrokerPrice(this, currency, operId, offer);
  }

  requestPendingOrder(order: PendingOrderRequest): OperId {
    return requests.requestPendingOrder(this, order);
  }

  requestOCOOrder(order: OCOOrderRequest): OperId {
    return requests.requestOCOOrder(this, order);
  }

  requestActivationOrder(order: ActivationOrderRequest): OperId {
    return requests.requestActivationOrder(this, order);
  }

  changePendingOrder(change: PendingOrderChange): OperId {
    return requests.changePendingOrder(this, change);
  }

  changeOCOOrder(change: OCOOrderChange): OperId {
    return requests.changeOCOOrder(this, change);
  }

  changeActivationOrder(change: ActivationOrderChange): OperId {
    return requests.changeActivationOrder(this, change);
  }

  changePositionOrders(change: PositionOrdersRequest): OperId {
    return requests.changePositionOrders(this, change);
  }

  deleteOrder(currency: InstrumentId, order: OrderId, description: string): OperId {
    return requests.deleteOrder(this, currency, order, description);
  }

  /** Another engine has taken over. */
  retire(): void {
    this.disconnect();
    this.udp?.stop([]);
    this.udp = undefined;
  }
}

let previous: Connection | undefined;
