import type { Socket as UdpSocket } from "node:dgram";
import { once } from "node:events";
import type { Server as WebServer } from "node:http";
import { type AddressInfo, createServer, type Server, type Socket } from "node:net";
import { NS_TsTTCmds, TOrdDuration, TOrdSubtype, TOrdType } from "#/core/enums";
import { type DealId, type InstrumentId, Int64, type OperId, type OrderId } from "#/core/ids";
import type { Transaction } from "#/protocol/frame";
import { TAddr, TranAddrList, TranCmd32, TranCmd64_2, TranTTQuote } from "#/protocol/messages";
import type { PasswordConstants } from "#/protocol/password";
import { trt } from "#/protocol/types";
import { type Account, Accounts } from "./accounts/accounts";
import { openFirstAccounts } from "./accounts/firstAccounts";
import { type Asker, Ledger } from "./accounts/ledger";
import { Figures } from "./accounts/worth";
import { makeDictionaries } from "./clients/dictionaries";
import { Line } from "./clients/line";
import { startProbe } from "./clients/probe";
import { Session } from "./clients/session";
import { toId } from "./clients/wire";
import type {
  Broker,
  BrokerOptions,
  Faults,
  GivenOrder,
  GivenPosition,
  Received,
  Requote,
} from "./interface";
import { toTime } from "./market/clock";
import { Market, type Quoted } from "./market/market";
import type { Office } from "./office";
import resources from "./resources.json";
import { Dealer } from "./trading/dealer";
import { Orders } from "./trading/orders";
import { termsOfStops } from "./trading/orderTerms";
import { Trading } from "./trading/positions";
import { EntryType, Refusal } from "./trading/refusals";
import { Triggers } from "./trading/triggers";
import { createWebServer } from "./web/server";

const MOST_RECEIVED = 1000;

/** Puts the parts together and lets clients in. */
export class BrokerInABox implements Broker {
  port = 0;
  realPort = 0;
  webPort = 0;
  readonly faults: Faults = {
    silence: false,
    singleBytes: false,
    loadDelay: 0,
    historyDelay: 0,
    deafToProbes: false,
    damageNextFrame: false,
    cutAfter: Number.POSITIVE_INFINITY,
  };
  readonly received: Received[] = [];
  private readonly office: Office;
  private readonly triggers: Triggers;
  private readonly sessions = new Set<Session>();
  private readonly servers: (Server | UdpSocket)[] = [];
  private readonly web: WebServer;
  private readonly clock: NodeJS.Timeout;

  constructor(
    readonly host: string,
    { seed = 1, dataDir, walk = true, extraInstruments = 0, extraHistory = 0 }: BrokerOptions,
  ) {
    const market = new Market(seed, walk, extraInstruments);
    const accounts = new Accounts(dataDir);
    const figures = new Figures(market);
    const report = (account: Account, message: Transaction & { operId: OperId }, asker?: Asker) =>
      this.report(account, message, asker);
    const ledger = new Ledger(market, figures, accounts, report);
    const trading = new Trading(market, figures, accounts, ledger);
    const orders = new Orders(accounts, trading, report);
    this.office = {
      market,
      accounts,
      figures,
      ledger,
      trading,
      orders,
      dealer: new Dealer(),
      dictionaries: makeDictionaries(market.instruments),
      passwordConstants: resources.password_constants as unknown as PasswordConstants,
      faults: this.faults,
      refusal: undefined,
    };
    this.triggers = new Triggers(this.office, report);
    this.web = createWebServer(this.office);
    openFirstAccounts(this.office, extraHistory);
    market.onQuote = (quoted) => this.onQuote(quoted);
    this.clock = setInterval(() => this.onSecond(), 1000);
  }

  async listen(port: number): Promise<void> {
    this.port = await this.openPort(port, false);
    this.realPort = await this.openPort(port && port + 1, true);
    await once(this.web.listen(port && port + 2, this.host), "listening");
    this.servers.push(this.web);
    this.webPort = (this.web.address() as AddressInfo).port;
  }

  /** TCP for trading and UDP for probes, on the same number. */
  private async openPort(port: number, real: boolean): Promise<number> {
    const server = createServer((socket) => this.onClient(socket, real));
    server.listen(port, this.host);
    await once(server, "listening");
    const taken = (server.address() as AddressInfo).port;
    try {
      this.servers.push(await startProbe(this.host, taken, this.faults), server);
    } catch (fault) {
      server.close();
      // Any number will do: the next one is free for both.
      if (port === 0 && (fault as NodeJS.ErrnoException).code === "EADDRINUSE") return this.openPort(0, real);
      throw fault;
    }
    return taken;
  }

  private onClient(socket: Socket, real: boolean): void {
    const line = new Line(
      socket,
      this.faults,
      (type, body) => this.onFrame(session, type, body),
      () => this.sessions.delete(session),
    );
    const session = new Session(this.office, line, real);
    this.sessions.add(session);
  }

  private onFrame(session: Session, type: trt, body: Uint8Array): void {
    if (type !== trt.trtPingEx) this.received.push({ type, body });
    if (this.received.length > MOST_RECEIVED) this.received.shift();
    try {
      session.receive(type, body);
    } catch (fault) {
      // One client must not end the server for all.
      console.error(`A message of type ${type} failed:`, fault);
      session.line.cut();
    }
  }

  private onQuote(quoted: Quoted): void {
    const quote = new TranTTQuote({
      CurID: quoted.instrument.id,
      Bid: quoted.bid,
      Ask: quoted.ask,
      tmQuote: toTime(quoted.second),
    });
    quote.prepareSend();
    for (const session of this.sessions) {
      if (session.follows(quoted.instrument.id)) session.line.write(quote.getData().array());
    }
    this.triggers.onQuote(quoted);
  }

  private onSecond(): void {
    this.triggers.onTick();
    for (const session of this.sessions) session.sendFigures();
  }

  private report(account: Account, message: Transaction & { operId: OperId }, asker?: Asker): void {
    for (const { account: owner, line } of this.sessions) {
      if (owner !== account) continue;
      message.operId = line === asker?.line ? asker.operId : (0 as OperId);
      line.send(message);
    }
  }

  private send(message: Transaction): void {
    for (const { account, line } of this.sessions) if (account) line.send(message);
  }

  price(instrument: InstrumentId): { bid: number; ask: number } {
    const { bid, ask } = this.office.market.get(instrument);
    return { bid, ask };
  }

  setPrice(instrument: InstrumentId, bid: number): void {
    this.office.market.setPrice(instrument, bid);
  }

  setTradeState(instrument: InstrumentId, state: number): void {
    this.office.market.get(instrument).state = state;
    const cmd = NS_TsTTCmds.cmdCurTradeState;
    this.send(new TranCmd64_2({ cmd, param1: new Int64(instrument, 0), param2: new Int64(state, 0) }));
  }

  private account(login: string): Account {
    const account = this.office.accounts.find(login);
    if (!account) throw new Error(`No login ${login}`);
    return account;
  }

  addPosition(login: string, given: GivenPosition): DealId {
    const { market, orders, trading } = this.office;
    const account = this.account(login);
    const quoted = market.get(given.instrument);
    const { buy, volume, stopLoss, takeProfit, trailingDistance: trailing } = given;
    const price = given.price ?? (buy ? quoted.ask : quoted.bid);
    const stops = orders.makeStops(account, quoted, { buy, volume }, { stopLoss, takeProfit, trailing });
    const reason = { type: EntryType.deal };
    return toId(trading.open(account, quoted, { buy, volume, lock: true, price, reason }, stops));
  }

  addOrder(login: string, given: GivenOrder): OrderId {
    const { buy, limit, volume, price, stopLoss, takeProfit } = given;
    const main = {
      type: TOrdType.otPending,
      subType: TOrdSubtype.osbtFirst,
      duration: TOrdDuration.odGTC,
      lock: true,
      buy,
      limit,
      volume,
      price,
    };
    const quoted = this.office.market.get(given.instrument);
    const group = [main, ...termsOfStops(main, { stopLoss, takeProfit })];
    const [order] = this.office.orders.set(this.account(login), quoted, group, true);
    return toId(order.id);
  }

  transfer(login: string, amount: number, reference: string): void {
    this.office.ledger.transfer(this.account(login), amount, reference);
  }

  endDay(): void {
    this.triggers.endDay();
  }

  requoteNext(offer: Requote): void {
    this.office.dealer.forced = offer;
  }

  refuseNext(code: number, text?: string): void {
    this.office.refusal = new Refusal(code, text);
  }

  sendSystemMessage(text: string): void {
    this.send(new TranCmd32({ cmd: NS_TsTTCmds.cmdSysMsgBox, text }));
  }

  sendAddresses(addresses: readonly { host: string; port: number }[]): void {
    this.send(
      new TranAddrList({ addresses: addresses.map(({ host, port }) => new TAddr({ addr: host, port })) }),
    );
  }

  stopClients(reason: string): void {
    this.send(new TranCmd32({ cmd: NS_TsTTCmds.cmdConnectErrorStop, text: reason }));
    for (const { line } of this.sessions) line.end();
  }

  cutLines(): void {
    for (const { line } of this.sessions) line.cut();
  }

  sendRaw(bytes: Uint8Array): void {
    for (const { line } of this.sessions) line.write(bytes);
  }

  async close(): Promise<void> {
    clearInterval(this.clock);
    this.office.market.close();
    this.office.accounts.save();
    const closed = this.servers.map((server) => new Promise<void>((done) => server.close(() => done())));
    this.cutLines();
    this.web.closeAllConnections();
    await Promise.all(closed);
  }
}
