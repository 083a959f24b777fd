/*
 * Sets up a Connection that counts as logged in, with two instruments and a link that stores
 * messages instead of sending them. Screens get their root from the props and register with it;
 * events raised here go to those screens, and their answers show up in the log, among the sent
 * messages or as a dialog. Prices, positions and orders are written straight into the kernel's
 * model, past the protocol.
 */
import type { EventRecipient, Root } from "#/app/kit/root";
import { Connection, NetState } from "#/connection/Connection";
import type { Link } from "#/connection/line/link";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { ClOperType, eSubscribed, TInstrumentTradeState, TOrdType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import { type DealKey, type InstrumentId, Int64, type OperId, type OrderKey } from "#/core/ids";
import type { Transaction } from "#/protocol/frame";
import { TrRec_CurDict3 } from "#/protocol/messages/records";
import type { TCurrency } from "#/protocol/model/currency";
import { TOrder, TPosition } from "#/protocol/model/positions";

export const EURUSD = 6 as InstrumentId;
export const XAUUSD = 12 as InstrumentId;

const { itsTradeSessionStarted } = TInstrumentTradeState;

/** A logged-in engine without a line: what it sends is kept here. And a root that notes what it is asked to show. */
export class Desk {
  readonly sent: Transaction[] = [];
  readonly log: string[] = [];
  readonly kernel: Connection;
  /**
   * In order of registration, which is the order in which raise asks them.
   */
  private readonly screens = new Set<EventRecipient>();

  constructor() {
    this.kernel = new Connection({
      onProcess() {},
      state: { mounted: true, tabPage: 0, portfolioPage: 0 },
      get_default_color: () => "",
    });
    this.kernel.state = NetState.stLogged;
    const link: Pick<Link, "alive" | "send"> = {
      alive: true,
      // push returns the new length, at least 1, so sending reports success.
      send: (message) => this.sent.push(message) > 0,
    };
    // The cast hides that just two members exist; code that uses another member of the link finds
    // undefined.
    this.kernel.link = link as Link;
    this.list(EURUSD, "EURUSD", 5, 1.1, 1.1002);
    this.list(XAUUSD, "XAUUSD", 2, 1234.5, 1235);
    // The list of open dialogs belongs to a module, not to this desk, so those left by an earlier
    // test would still be there.
    while (openDialogs().length > 0) dismissTopDialog();
  }

  private list(id: InstrumentId, name: string, decimals: number, bid: number, ask: number): void {
    const { storage } = this.kernel;
    storage.addCurrency(new TrRec_CurDict3({ IdCurrency: id, Name: name, DecDigCount_: decimals }));
    const tradeState = itsTradeSessionStarted;
    Object.assign(storage.getCurrency(id), {
      bid,
      ask,
      tradeState,
      minOrderDist: 10,
      subscrState: eSubscribed,
    });
  }

  /** What every dialog is drawn with. */
  get props() {
    // Built anew at each read, but all these roots share the desk's kernel, screens and log, so a
    // screen may be removed through another root than the one that added it.
    const root = {
      kernel: this.kernel,
      addRecipient: (screen: EventRecipient) => this.screens.add(screen),
      removeRecipient: (screen: EventRecipient) => this.screens.delete(screen),
      showError: (text: string) => this.log.push(`error: ${text}`),
      showDealSuccess: (text: string) => this.log.push(`deal: ${text}`),
      showOrderSuccess: (text: string) => this.log.push(`order: ${text}`),
    };
    return { root: root as unknown as Root, cancel: () => void this.log.push("closed") };
  }

  get eurusd(): TCurrency {
    return this.kernel.getCurrency(EURUSD);
  }

  /** Raises an event as the root does; true when a screen has claimed it. */
  raise(code: ClOperType, values: Parameters<typeof appEvent>[1] = {}): boolean {
    const event: AppEvent = appEvent(code, values);
    // Stops at the first screen that claims the event; later ones do not see it. The set is copied
    // first, so a screen that registers while this runs is not asked.
    return [...this.screens].some((screen) => screen.onProcess(event));
  }

  quote(bid: number, ask: number, currency = EURUSD): void {
    // The prices change before the event goes out, so a screen that handles it reads the new ones.
    Object.assign(this.kernel.getCurrency(currency), { bid, ask });
    this.raise(ClOperType.eQuote, { objectId: currency });
  }

  /** The broker's new price for a request; true when a screen has taken it. */
  offer(operId: OperId, ask: string, bid: string, seconds = 10): boolean {
    // The seconds travel as objectId and the prices as texts, ask first, while quote takes the bid
    // first.
    const req = new Int64(4294967295, 7);
    return this.raise(ClOperType.eNewBrokerPrice, {
      operId,
      objectId: seconds,
      error: req,
      extra: 99,
      text1: ask,
      text2: bid,
    });
  }

  open(deal: number, vol1: number, currency = EURUSD, rate = 1.1): TPosition {
    const position = new TPosition();
    position.idDeal = new Int64<DealKey>(deal, 0);
    position.vol1 = vol1;
    // The second volume has the opposite sign: 100 at a rate of 1.5 gives -150, and a sale of 100
    // gives 150.
    position.vol2 = -vol1 * rate;
    this.kernel.getCurrency(currency).addPosition(position);
    return position;
  }

  order(id: number, values: Partial<TOrder> = {}): TOrder {
    const order = Object.assign(new TOrder(), {
      idOrder: new Int64<OrderKey>(id, 0),
      idCurrency: EURUSD,
      type: TOrdType.otPosition,
      ...values,
    });
    // No event is raised here, nor in open, so a screen that is already drawn has to be told
    // separately.
    this.kernel.storage.addOrder(order);
    return order;
  }

  /** The text of the message box, if one is open. */
  get message(): string | undefined {
    const top = openDialogs().at(-1);
    return top?.kind === "message" ? top.text : undefined;
  }
}
