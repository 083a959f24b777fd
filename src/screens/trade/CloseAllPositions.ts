import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { LongOperationProps } from "#/app/kit/root";
import { signedAmount } from "#/connection/trading/resultTexts";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { fromRate, fromVolume, fromVolumeInt, sprintf, toRate } from "#/core/format";
import { type DealId, type InstrumentId, Int64, type OperId } from "#/core/ids";
import { _TVOLUME_NULL_, intIs_NL, parseBigID2, volumeIs_NL } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TPosition } from "#/protocol/model/positions";
import { type RequoteOffer, requoteOffer } from "#/trading/dialog/requote";
import { ANSWER_MS } from "#/trading/dialog/TradeDialog";
import { type Deletion, deleteEverything, plainOrderNumbers } from "#/trading/orderGroups";
import { failureText, isolated } from "#/trading/texts";

/** One request of the run: the positions of one instrument and side, or an order with those that go with it. */
type Entry = PositionEntry | OrderEntry;

interface Step {
  readonly currency: InstrumentId;
  /** 0 until it is sent. */
  requestID: OperId;
}

export interface PositionEntry extends Step {
  /** The side of the positions; the closing deal has the other one. */
  readonly buy: boolean;
  // As of the moment when the request went out.
  order: DealId;
  vol: number;
  price: number;
}

interface OrderEntry extends Step {
  readonly deletion: Deletion;
}

/** What lies above the form. */
export enum modalEnum {
  nothing = 0,
  continue_proc = 2,
  broker_price = 3,
  network_error = 4,
}

/** Zero counts as a buy here. */
const isOfSide = (buy: boolean) => (position: TPosition) => position.vol1 >= 0 === buy;

/** Closes all positions or deletes all orders, one request after the other, and keeps a log of it. */
export class CloseAllPositions extends ListeningScreen<LongOperationProps> {
  readonly title: string;
  description = "";
  logText = "";
  /** Entries that are done, whatever came of them. */
  processed = 0;
  readonly count: number;
  modal = modalEnum.nothing;
  /** The broker's new price for the request under way. */
  offer: RequoteOffer | undefined;
  /** The user wants the run to end. */
  paused = false;
  finished = false;

  /** The first one is the one under way. */
  private entries: Entry[];
  private errors = 0;
  /** Money, or a number of orders. */
  private totalBal = _TVOLUME_NULL_;
  /** A new price was refused: whether to go on is to be asked. */
  private rejected = false;
  private started = false;
  /** Runs while the answer to the request under way may still come. */
  private patience: ReturnType<typeof setTimeout> | undefined;
  private aborted = false;
  private readonly balCurrency: string;

  constructor(owner: LongOperationProps) {
    super(owner);
    const { storage } = this.kernel;
    this.balCurrency = storage.getValutaShortName(storage.accountInfo.balanceCurrencyID);
    this.title = this.titleText();
    this.entries = owner.isClosingPositions ? this.positionEntries() : this.orderEntries();
    this.count = this.entries.length;
  }

  get current(): Entry | undefined {
    return this.entries[0];
  }

  private titleText(): string {
    const { isClosingPositions, currency } = this.owner;
    if (!isClosingPositions) return loadString("IDS_CLOSE_ALLORDERS_TITLE");
    if (intIs_NL(currency)) return loadString("IDS_CLOSE_ALLPOSITIONS_TITLE");
    return sprintf(loadString("IDS_CLOSE_ALLPOSITIONS_CUR_TITLE"), this.nameOf(currency));
  }

  private nameOf(currency: InstrumentId): string {
    return this.kernel.storage.getCurrencyName(currency);
  }

  /** The side of an instrument's first position comes first. */
  private positionEntries(): Entry[] {
    const { currency: only } = this.owner;
    const entries: Entry[] = [];
    for (const { id, positions } of this.kernel.storage.currencies.values()) {
      if (!intIs_NL(only) && id !== only) continue;
      const sides = new Set([...positions.values()].map(isOfSide(true)));
      for (const buy of sides) {
        entries.push({ currency: id, buy, order: new Int64(), vol: 0, price: 0, requestID: 0 as OperId });
      }
    }
    return entries;
  }

  private orderEntries(): Entry[] {
    return deleteEverything(this.kernel.storage).map((deletion) => ({
      currency: deletion.order.idCurrency,
      deletion,
      requestID: 0 as OperId,
    }));
  }

  override shown(): void {
    super.shown();
    // Shown twice, it must not send twice.
    if (this.started) return;
    this.started = true;
    this.kernel.setRunning(true);
    this.processNext();
  }

  override removed(): void {
    clearTimeout(this.patience);
    super.removed();
  }

  // the run

  /** The next request, the question whether to go on, or the end. */
  private processNext(): void {
    while (this.current && !this.paused && !this.sendRequest(this.current)) {
      // Its positions were closed elsewhere.
      this.processed++;
      this.entries.shift();
    }
    const entry = this.current;
    if (!entry || (this.paused && !this.rejected)) this.summarize();
    else if (this.paused) this.modal = modalEnum.continue_proc;
    // Nothing went out, so nothing will come back.
    else if (entry.requestID === 0) this.abort();
    this.redraw();
  }

  /** A run that is to stop waits no longer for its last answer. Should that still come, the log tells it. */
  private awaitAnswer(): void {
    clearTimeout(this.patience);
    this.patience = setTimeout(() => {
      this.patience = undefined;
      if (this.paused) this.processNext();
    }, ANSWER_MS);
  }

  /** False when there is nothing to do. */
  private sendRequest(entry: Entry): boolean {
    const { kernel } = this;
    this.awaitAnswer();
    if ("deletion" in entry) {
      const { order, ids } = entry.deletion;
      const numbers = plainOrderNumbers(ids);
      this.description = sprintf(loadString("IDS_CLOSE_ALLORDERS_DESCR"), numbers);
      entry.requestID = kernel.deleteOrder(entry.currency, order.idOrder, numbers);
      return true;
    }
    const { bid, ask, name, positions } = kernel.getCurrency(entry.currency);
    const open = [...positions.values()].filter(isOfSide(entry.buy));
    const last = open.at(-1);
    if (!last) return false;
    entry.order.copy(last.idDeal);
    entry.vol = open.reduce((sum, { vol1 }) => sum + Math.abs(vol1), 0);
    entry.price = entry.buy ? bid : ask;
    const side = loadString(entry.buy ? "IDS_BUY_" : "IDS_SELL_");
    this.description = sprintf(loadString("IDS_CLOSE_ALLPOSITIONS_DESCR"), side, name);
    entry.requestID = kernel.closeAllPositions(entry.currency, entry.buy);
    return true;
  }

  private next(): void {
    this.processed++;
    this.entries.shift();
    this.modal = modalEnum.nothing;
    this.offer = undefined;
    this.processNext();
  }

  private failed(): void {
    this.errors++;
    this.next();
  }

  private summarize(): void {
    if (this.finished) return;
    this.finish();
    this.modal = modalEnum.nothing;
    this.description = loadString(this.paused ? "IDS_OPER_STOPPED" : "IDS_OPER_FINISHED");
    this.logText += this.paused
      ? `\n\n${loadString("IDS_OPERATION_STOPPED_BY_USER")}\n`
      : `\n\n${loadString("IDS_TOTAL")}:\n${this.totalText()}${loadString("IDS_ERRORS")}: ${this.errors}`;
    if (this.errors === 0) return;
    const { isClosingPositions } = this.owner;
    messageBox(
      loadString(isClosingPositions ? "IDS_CLOSE_ALLPOSITIONS_ERRORS" : "IDS_CLOSE_ALLORDERS_ERRORS"),
    );
  }

  private finish(): void {
    this.finished = true;
    this.kernel.setRunning(false);
  }

  private totalText(): string {
    const { totalBal } = this;
    if (volumeIs_NL(totalBal)) return "";
    if (!this.owner.isClosingPositions) return `${loadString("IDS_DELETED")}: ${fromVolumeInt(totalBal)}\n`;
    const format = loadString("IDS_BALANCE_OPERATIONS_SUM_FORMAT");
    return `${sprintf(format, signedAmount(totalBal), this.balCurrency)}\n`;
  }

  // the log

  /** A new line. `apart`: below an empty one, unless it is the first. */
  private add(text: string, { apart = false } = {}): void {
    this.logText += `\n${apart && this.logText !== "" ? "\n" : ""}${text}`;
  }

  /** In a log that has begun a reason stands on a line of its own. */
  private reasonLine(reason: string): string {
    return reason !== "" && this.logText !== "" ? `\n${reason}` : reason;
  }

  private addTotal(amount: number): void {
    this.totalBal = (volumeIs_NL(this.totalBal) ? 0 : this.totalBal) + amount;
  }

  // events

  override onProcess(event: AppEvent): boolean {
    switch (event.code) {
      case ClOperType.eDisconnected:
      case ClOperType.eTotalDisconnected:
        this.abort();
        return false;
      case ClOperType.eAuthorized:
        if (this.aborted) this.show(modalEnum.network_error);
        this.aborted = false;
        return false;
    }
    const entry = this.current;
    if (!entry || event.operId === 0 || event.operId !== entry.requestID) return false;
    return "deletion" in entry ? this.onDeletion(event, entry) : this.onClosing(event, entry);
  }

  /** The root is told nothing of a closing: the log has it. */
  private onClosing(event: AppEvent, entry: PositionEntry): boolean {
    const { error, text2: reason } = event;
    if (event.code === ClOperType.eNewBrokerPrice) {
      this.onOffer(event, entry);
      return true;
    }
    if (event.code !== ClOperType.eClosePosition) return false;
    this.addTotal(toRate(event.text3) || 0);
    if (error === 0) {
      this.add(reason, { apart: true });
      this.next();
      return true;
    }
    if (hasText(error)) {
      const header = sprintf(loadString("IDS_OPEN_POSITION_HEADER_FORMAT"), this.nameOf(entry.currency));
      const failure = failureText(loadString("IDS_CLOSE_POSITION_ERROR"), reason);
      this.add(`${header}\n${failure}`, { apart: true });
    }
    this.failed();
    return true;
  }

  private onOffer(event: AppEvent, entry: PositionEntry): void {
    const offer = requoteOffer(event, !entry.buy);
    if (!offer) {
      this.add(failureText(loadString("IDS_CLOSE_POSITION_ERROR"), this.reasonLine(event.text2)));
      this.failed();
      return;
    }
    const line = offerText(event, entry, this.kernel.getCurrency(entry.currency));
    if (this.paused) {
      this.logText += `\n\n${line}\n${loadString("IDS_NEW_PRICE_REJECTED")}`;
      this.processNext();
    } else {
      this.add(line, { apart: true });
      this.offer = offer;
      this.show(modalEnum.broker_price);
    }
  }

  private onDeletion({ code, error, text2: reason }: AppEvent, { deletion: { ids } }: OrderEntry): boolean {
    if (code === ClOperType.eMakeOrder && error === 0) {
      this.add(sprintf(loadString("IDS_CLOSE_ALLORDERS_SUCCESS"), plainOrderNumbers(ids)));
      this.addTotal(ids.length);
      this.next();
    } else if (code === ClOperType.eDeleteOrder && error !== 0) {
      const failure = sprintf(loadString("IDS_CLOSE_ALLORDERS_ERROR"), plainOrderNumbers(ids));
      if (hasText(error))
        this.add(reason === "" ? failure : `${failure} : ${this.reasonLine(isolated(reason))}`);
      this.failed();
    }
    return false;
  }

  private abort(): void {
    if (this.finished) return;
    this.finish();
    this.entries = [];
    this.aborted = true;
    this.offer = undefined;
    this.description = loadString("IDS_OPER_FINISHED");
    this.logText += `\n\n${loadString("IDS_ABORTED_NETWORK_ERROR")}\n`;
    this.show(modalEnum.nothing);
  }

  // the user

  private show(modal: modalEnum): void {
    this.modal = modal;
    this.redraw();
  }

  /** "Break" ends the run after the request under way, or at once if no answer comes. Then it closes the form. */
  onCancel(): void {
    if (this.finished) {
      this.owner.cancel();
      return;
    }
    this.paused = true;
    if (this.patience === undefined) this.processNext();
    this.redraw();
  }

  readonly offerAccepted = (): void => {
    this.offer = undefined;
    this.awaitAnswer();
    this.add(loadString("IDS_NEW_PRICE_CONFIRMED"));
    this.show(modalEnum.nothing);
  };

  readonly offerRefused = (expired: boolean): void => {
    this.add(loadString(expired ? "IDS_PRICE_HAS_EXPIRED" : "IDS_NEW_PRICE_REJECTED"));
    this.paused = this.rejected = this.entries.length > 1;
    this.failed();
  };

  readonly goOn = (): void => {
    // A second tap on Yes would send the next request twice.
    if (this.modal !== modalEnum.continue_proc) return;
    this.paused = this.rejected = false;
    this.modal = modalEnum.nothing;
    this.processNext();
  };

  readonly stop = (): void => {
    this.rejected = false;
    this.processNext();
  };

  readonly closeNotice = (): void => this.show(modalEnum.nothing);
}

/** Codes above 16 bits come without an explanation. */
const hasText = (error: AppEvent["error"]): boolean => parseBigID2(Number(error)) === 0;

function offerText(
  { text1: ask, text2: bid }: AppEvent,
  { buy: isBuyPosition, vol, price }: PositionEntry,
  { name, decDigCount }: { name: string; decDigCount: number },
): string {
  const side = loadString(isBuyPosition ? "IDS_SELL_" : "IDS_BUY_");
  const request = `${name} ${side} ${fromVolume(vol)} ${loadString("IDS_AT")} ${fromRate(price, decDigCount)}`;
  const offered = isBuyPosition ? bid : ask;
  return `${loadString("IDS_DEAL_REQUEST")} ${request} - ${loadString("IDS_NEW_PRICE_OFFERED")}: ${offered}`;
}
