import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { FormProps } from "#/app/kit/root";
import { messageBox } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import { sprintf } from "#/core/format";
import type { OperId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { focusEnum } from "../exits/ExitFields";
import { failureText } from "../texts";
import { type RequoteOffer, requoteOffer } from "./requote";

const NOTHING = 0 as OperId;
/** A finger that rests for longer means no price any more. */
const TOUCH_MS = 3000;
/** The click comes a moment after the finger has gone. */
const CLICK_MS = 350;
/** A broker that has not answered by then may never do so: nobody has to wait for it any longer. */
export const ANSWER_MS = 30_000;

/** The events that a request ends with. */
const results: ReadonlySet<ClOperType> = new Set([
  ClOperType.eMakeDeal,
  ClOperType.eClosePosition,
  ClOperType.eUnlockPositions,
  ClOperType.eMakeOrder,
]);

/**
 * A dialog that sends one request at a time and waits for its outcome. While it waits, nothing in it can be changed
 * or pressed, its prices stand still, and the back key does not close it.
 */
export abstract class TradeDialog<Owner extends FormProps = FormProps> extends ListeningScreen<Owner> {
  /** A request is under way. Set before anything is sent: a second tap finds it set. */
  processing = false;
  /** Cancel closes the dialog. */
  cancelable = true;
  /** Of the request under way, else 0. */
  requestID = NOTHING;
  focus = focusEnum.nothing;
  /** The broker's new price, while the user has not answered it. */
  offer: RequoteOffer | undefined;
  private patience: ReturnType<typeof setTimeout> | undefined;
  private touch: ReturnType<typeof setTimeout> | undefined;
  private heldQuotes: AppEvent[] = [];

  /** Takes new prices. Runs when the dialog opens, whenever it becomes free and on the quotes that `onEvent` passes to it. */
  protected abstract refresh(): void;

  /** The outcome of the dialog's own request, also after its new price was accepted. True claims it. */
  protected abstract onResult(event: AppEvent): boolean;

  /** Everything but results, new prices and the connection's state. True claims the event. */
  protected abstract onEvent(event: AppEvent): boolean;

  /** The broker's new price for the dialog's own request. One that cannot show it is free again, and the root tells. */
  protected onNewPrice(_event: AppEvent): boolean {
    this.unblock();
    return false;
  }

  protected lineLost(_event: AppEvent): void {
    this.unblock();
    this.owner.cancel();
  }

  override shown(): void {
    this.refresh();
    super.shown();
    this.redraw();
  }

  override removed(): void {
    clearTimeout(this.touch);
    clearTimeout(this.patience);
    super.removed();
  }

  /** A finger comes down on an answer. Until its click, prices stand still: it means the one that it met. */
  touched(): void {
    this.holdQuotes(TOUCH_MS);
  }

  /** The finger lifts, or moves on to scroll. */
  lifted(): void {
    if (this.touch !== undefined) this.holdQuotes(CLICK_MS);
  }

  private holdQuotes(time: number): void {
    clearTimeout(this.touch);
    this.touch = setTimeout(() => {
      this.touch = undefined;
      for (const quote of this.heldQuotes.splice(0)) this.onEvent(quote);
    }, time);
  }

  override onProcess(event: AppEvent): boolean {
    switch (event.code) {
      case ClOperType.eQuote:
        if (this.touch === undefined) return this.onEvent(event);
        this.heldQuotes.push(event);
        return false;
      case ClOperType.eIsDisabled:
        return this.processing;
      case ClOperType.eAuthorized:
        this.unblock();
        return false;
      case ClOperType.eDisconnected:
      case ClOperType.eTotalDisconnected:
        this.lineLost(event);
        return false;
      case ClOperType.eNewBrokerPrice:
        // An offer for another request must not be answered under this dialog's labels.
        return this.isAnswer(event) && this.onNewPrice(event);
      default:
        if (!results.has(event.code)) return this.onEvent(event);
        // Any other outcome, be it a stop loss that fired or an earlier request, is the root's to show.
        return this.isAnswer(event) && this.onResult(event);
    }
  }

  private isAnswer({ operId }: AppEvent): boolean {
    return this.requestID !== NOTHING && operId === this.requestID;
  }

  block(): void {
    this.set(true, false);
  }

  /** Also takes back an offer that nobody answered: the request that it belonged to is over. */
  unblock(): void {
    this.offer = undefined;
    this.requestID = NOTHING;
    this.set(false, true);
    this.refresh();
  }

  /** Nothing is under way, and there is a connection. */
  protected get canSend(): boolean {
    return !this.processing && this.kernel.isConnected();
  }

  /** Sends what the function sends, if anything can be sent. */
  protected send(request: () => OperId): void {
    if (!this.canSend) return;
    this.block();
    this.requestID = request();
    // Nothing went out although the line stands: no answer would ever release the dialog.
    if (this.requestID === NOTHING && this.kernel.isConnected()) this.unblock();
  }

  /** The Cancel button. The request that it leaves may still be carried out: who does not know that repeats it. */
  close(): void {
    if (!this.cancelable) return;
    const { requestID, kernel } = this;
    // What a lost line leaves unanswered is told by the root.
    if (requestID !== NOTHING && kernel.isConnected()) {
      messageBox(loadString("IDS_REQUEST_UNANSWERED"), () => kernel.unansweredRead(requestID));
    }
    this.owner.cancel();
  }

  /** The request has failed: the input stays for another attempt. The header may name a kind of order. */
  protected fail(header: string, reason: string, kind?: string): void {
    this.unblock();
    const failure = kind ? sprintf(loadString(header), loadString(kind)) : loadString(header);
    this.owner.root.showError(failureText(failure, reason));
  }

  /** Shows the new price; `buy` is the side of the deal. An answer without a price is a refusal. */
  protected takeOffer(event: AppEvent, buy: boolean, errorHeader: string): true {
    this.offer = requoteOffer(event, buy);
    this.focus = focusEnum.nothing;
    if (this.offer) this.redraw();
    else this.fail(errorHeader, event.text2);
    return true;
  }

  /** The user took the price: its result is awaited, but the dialog may be left. */
  readonly offerAccepted = (): void => {
    this.offer = undefined;
    this.set(true, true);
  };

  readonly offerRefused = (): void => this.unblock();

  /** One of the dialog's `ExitFields` was changed. */
  exitsChanged(): void {
    this.redraw();
  }

  protected set(processing: boolean, cancelable: boolean): void {
    clearTimeout(this.patience);
    if (!cancelable) this.patience = setTimeout(() => this.set(true, true), ANSWER_MS);
    this.processing = processing;
    this.cancelable = cancelable;
    this.focus = focusEnum.nothing;
    this.redraw();
  }
}
