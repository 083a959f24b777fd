/*
 * Takes one client's messages and passes each to the handler that a table holds for its type. The
 * table first holds the two ways to log in. A login that succeeds sets the account, puts a table
 * bound to that account in place of the first and starts the initial load. From then on, all
 * requests but pings and confirmations go through a wrapper that parses them, runs them and
 * answers a Refusal with the operId of the request. Deals and orders go to a Desk, long lists to
 * Streams.
 */
import { NS_TsTTCmds } from "#/core/enums";
import type { InstrumentId, OperId } from "#/core/ids";
import { ByteBuffer } from "#/protocol/codec";
import type { Transaction } from "#/protocol/frame";
import * as messages from "#/protocol/messages";
import { NS_TTRecs_RecType, trt } from "#/protocol/types";
import { type Account, isPassword, newPassword } from "../accounts/accounts";
import { accountHistory, chartHistory, orderHistory } from "../accounts/histories";
import type { Asker } from "../accounts/ledger";
import type { Quoted } from "../market/market";
import type { Office } from "../office";
import { Desk } from "../trading/desk";
import { Refusal, Result } from "../trading/refusals";
import { accountSettings, specification, subscriptionAnswer } from "./answers";
import type { Line } from "./line";
import { type Kept, keptBy, LoginRefusal, load, logIn, openAccount } from "./login";
import { Streams } from "./streams";

type Handler = (body: ByteBuffer) => void;
/**
 * A refusal is sent back under the operId, so `on` accepts only messages that have one.
 */
type Request = Transaction & { operId: OperId };

/** One client: its login, and then its requests. */
export class Session {
  account: Account | undefined;
  /**
   * Replaced as a whole at login. A type that is missing from the current table gets no answer,
   * which covers requests before the login as well as a second login after it.
   */
  private handlers: Partial<Record<trt, Handler>>;
  private readonly streams: Streams;
  private readonly subscribed = new Set<InstrumentId>();
  /** The figures that the client knows, to send only what has changed. */
  private readonly profits = new Map<InstrumentId, number>();
  /**
   * Starts at 0, so an account that holds nothing is sent no message about it. `profits` starts
   * empty instead, so the first profit of an instrument goes out even when it is 0.
   */
  private heldValue = 0;

  constructor(
    private readonly office: Office,
    readonly line: Line,
    private readonly real: boolean,
  ) {
    this.streams = new Streams(line, office.faults);
    this.handlers = {
      [trt.trtTTConnect3]: (body) => this.enter(() => this.logIn(body)),
      [trt.trtTTConnectNew4]: (body) => this.enter(() => this.openAccount(body)),
    };
  }

  /** Types that this server does not know are passed over. */
  receive(type: trt, body: Uint8Array): void {
    // The optional call skips its argument too, so no buffer is made for a type without a handler.
    this.handlers[type]?.(ByteBuffer.over(body));
  }

  /**
   * A LoginRefusal is answered with its code and ends the line. Any other error goes on to the
   * caller of `receive`.
   */
  private enter(start: () => void): void {
    try {
      start();
    } catch (refusal) {
      if (!(refusal instanceof LoginRefusal)) throw refusal;
      this.line.send(new messages.TranConnectErr({ error: refusal.code }));
      this.line.end();
    }
  }

  private logIn(body: ByteBuffer): void {
    const request = new messages.TranTTConnect3();
    request.parseRecv(body);
    // The login is checked while the arguments are worked out. If it throws, `begin` does not run,
    // and the session stays without an account.
    this.begin(logIn(this.office, this.real, request), keptBy(request));
  }

  /** The new account is logged in at once, on the same line. */
  private openAccount(body: ByteBuffer): void {
    const request = new messages.TranTTConnectNew4();
    request.parseRecv(body);
    const { account, password, phonePassword } = openAccount(this.office, this.real, request);
    // Sent before `begin`, so that the client has its login and passwords ahead of anything the
    // load sends.
    this.line.send(
      new messages.TranTTNewAccount({
        AccountID: account.id,
        strLogin: account.login,
        strPass: password,
        strPhonePass: phonePassword,
      }),
    );
    this.begin(account, { language: request.lcid, unwanted: request.ConnectionSettings, versions: {} });
  }

  /**
   * The account and its handlers are in place before the load starts, so requests that come in
   * while it is still running find their handlers.
   */
  private begin(account: Account, kept: Kept): void {
    this.account = account;
    this.handlers = this.handlersFor(account);
    // The load is not awaited, so `enter` cannot catch its later failures. They are logged here
    // and the line is cut, as the client would otherwise wait with half of its data.
    load(this.office, this.line, account, kept).catch((fault) => {
      console.error("The first load failed:", fault);
      this.line.cut();
    });
  }

  private handlersFor(account: Account): Partial<Record<trt, Handler>> {
    // One desk serves all handlers of this login. They close over the account, so none of them has
    // to check whether there is one.
    const desk = new Desk(this.office, account, (message) => this.line.send(message));
    const on =
      <T extends Request>(Kind: new () => T, handle: (request: T, asker: Asker) => void): Handler =>
      (body) => {
        // Parsing stays outside the `try`: a body that cannot be read has no operId to answer
        // with, and its error goes to the caller.
        const request = new Kind();
        request.parseRecv(body);
        const { operId } = request;
        try {
          // Inside the `try`, so that a refusal set from outside is answered like a real one, and
          // before `handle`, so that the refused request has changed nothing.
          this.refuseIfWanted();
          handle(request, { line: this.line, operId });
        } catch (refusal) {
          // Only what `handle` throws before it returns gets here. A Refusal thrown later, from a
          // timer or a promise, would not be answered.
          if (!(refusal instanceof Refusal)) throw refusal;
          const { code: errCode, text } = refusal;
          this.line.send(new messages.TranCliOperErr({ operId, errCode, text }));
        }
      };
    const { streams } = this;
    // Streams holds back the packets of the first two types by `historyDelay`; chart bars go out
    // without that delay.
    const { rtAccHist4, rtOrdHist4, rtGraphBar } = NS_TTRecs_RecType;
    return {
      [trt.trtPingEx]: (body) => this.ping(body),
      [trt.trtOperConfirm]: (body) => this.confirmed(body),
      [trt.trtTTSubscrQuotes]: on(messages.TranTTSubscrQuotes, (request) => this.subscribe(request)),
      [trt.trtCommand32Ex]: on(messages.TranCmd32Ex, (request) => this.command(account, request)),
      [trt.trtCommand64]: on(messages.TranCmd64, (request, asker) => desk.command(request, asker)),
      [trt.trtGraphHistReq2]: on(messages.TranGraphHistReq, (request) =>
        streams.start(request.operId, rtGraphBar, chartHistory(this.quoted(request.curID), request)),
      ),
      [trt.trtTTAccHistReq2]: on(messages.TranTTAccHistReq2, (request) =>
        streams.start(request.operId, rtAccHist4, accountHistory(account, request)),
      ),
      [trt.trtTTOrdHistReq]: on(messages.TranTTOrdHistReq, (request) =>
        streams.start(request.operId, rtOrdHist4, orderHistory(account, request)),
      ),
      [trt.trtTTDeal3]: on(messages.TranTTDeal, (request, asker) => desk.deal(request, asker)),
      [trt.trtClosePos]: on(messages.TranClosePos, (request, asker) => desk.close(request, asker)),
      [trt.trtCloseSumPos]: on(messages.TranCloseSumPos, (request, asker) => desk.closeSum(request, asker)),
      [trt.trtUnlockPos]: on(messages.TranUnlockPos, (request, asker) => desk.unlock(request, asker)),
      [trt.trtOrderPend4]: on(messages.TranOrderPend, (request, asker) => desk.setPending(request, asker)),
      [trt.trtOrderOCO2]: on(messages.TranOrderOCO, (request, asker) => desk.setPair(request, asker)),
      [trt.trtOrderAct2]: on(messages.TranOrderAct, (request, asker) => desk.setActivation(request, asker)),
      [trt.trtSetPosOrders2]: on(messages.TranSetPosOrders, (request, asker) =>
        desk.setStops(request, asker),
      ),
      [trt.trtOrdersChange2]: on(messages.TranOrdersChange, (request, asker) => desk.change(request, asker)),
      [trt.trtTTOrderDel]: on(messages.TranTTOrderDel, (request, asker) => desk.delete(request, asker)),
    };
  }

  private refuseIfWanted(): void {
    const { refusal } = this.office;
    // Cleared before it is thrown, so it hits one request only. The office is shared, so that is
    // the next wrapped request of whichever session comes first.
    this.office.refusal = undefined;
    if (refusal) throw refusal;
  }

  /**
   * For use inside `on`, which turns the Refusal for an unknown instrument into an answer.
   */
  private quoted(id: InstrumentId): Quoted {
    const quoted = this.office.market.find(id);
    if (!quoted) throw new Refusal(Result.noInstrument);
    return quoted;
  }

  /**
   * Pings and confirmations bypass `on`, so they neither get refused nor use up a refusal that is
   * meant for the next request.
   */
  private ping(body: ByteBuffer): void {
    const ping = new messages.TranPingEx();
    ping.parseRecv(body);
    this.line.send(ping);
  }

  private confirmed(body: ByteBuffer): void {
    const confirmation = new messages.TranOperConfirm();
    confirmation.parseRecv(body);
    // Each confirmation releases one packet. The first went out at the start, so a list of three
    // packets takes two confirmations; a further one finds nothing waiting and sends nothing.
    this.streams.next(confirmation.operId);
  }

  private subscribe({ operId, idCurrency }: messages.TranTTSubscrQuotes): void {
    // An unknown instrument throws here, before it can get into `subscribed`.
    this.line.send(subscriptionAnswer(this.quoted(idCurrency), operId));
    this.subscribed.add(idCurrency);
  }

  private command(account: Account, request: messages.TranCmd32Ex): void {
    const { cmd, param, operId, text } = request;
    // Only the first two commands read `param` as an instrument; the others leave `id` unused. A
    // command without a case gets no answer.
    const id = param as InstrumentId;
    switch (cmd) {
      case NS_TsTTCmds.cmdUnsubscrQuotes:
        // Confirmed even if the client was not subscribed, so repeating the command does no harm.
        this.subscribed.delete(id);
        this.line.send(new messages.TranOperConfirm({ operId }));
        break;
      case NS_TsTTCmds.cmdGetInstrInfo:
        this.line.send(specification(this.quoted(id)));
        break;
      case NS_TsTTCmds.cmdGetAccountSettings:
        this.line.send(accountSettings(account, operId));
        break;
      case NS_TsTTCmds.cmdChangePwd:
        this.changePassword(account, "password", text, request);
        break;
      case NS_TsTTCmds.cmdChangePhonePwd:
        this.changePassword(account, "phonePassword", text, request);
        break;
    }
  }

  /** The client proves that it knows the old password; the server makes the new one. */
  private changePassword(
    account: Account,
    which: "password" | "phonePassword",
    old: string,
    { cmd, operId }: messages.TranCmd32Ex,
  ): void {
    // Thrown before a new password is made, so a wrong guess leaves the account as it was.
    if (!isPassword(account[which], old)) throw new Refusal(Result.wrongPassword);
    const text = newPassword();
    // Stored before it is sent, so the client does not learn a password that failed to be set.
    this.office.accounts.setPassword(account, which, text);
    this.line.send(new messages.TranCmd32Ex({ cmd, operId, text }));
  }

  follows(id: InstrumentId): boolean {
    return this.subscribed.has(id);
  }

  /** Sends the figures that have changed since the last time. */
  sendFigures(): void {
    const { account, office } = this;
    if (!account) return;
    const held = office.figures.heldValue(account);
    // With figures of 0, 500, 500 and 0 in turn, the second and the last are sent. The return to 0
    // counts as a change like any other.
    if (held !== this.heldValue) this.line.send(new messages.TranTTMargOPvb({ OP1MargABS_VB_acc: held }));
    this.heldValue = held;
    // The set visits an instrument once, however many positions the account has in it, as the
    // profit is asked for per instrument.
    for (const id of new Set(account.positions.map((position) => position.instrument))) {
      const profit = office.figures.profit(account, id);
      if (profit === this.profits.get(id)) continue;
      this.profits.set(id, profit);
      this.line.send(new messages.TranTTCurPLvb({ curID: id, fPL_VB_cur: profit }));
    }
  }
}
