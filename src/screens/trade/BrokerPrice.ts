import { ListeningScreen } from "#/app/kit/ListeningScreen";
import type { ScreenProps } from "#/app/kit/root";
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { DealId, InstrumentId, OperId } from "#/core/ids";
import type { RequoteOffer } from "#/trading/dialog/requote";

export interface BrokerPriceProps extends ScreenProps {
  /** The offer answers the closing of `idDeal`, not a new deal. */
  isClose: boolean;
  currency: InstrumentId;
  /** The side of the deal that is to be made; a sell position is closed by a buy. */
  buy: boolean;
  volume: number;
  idDeal?: DealId;
  /** What the request asked for. */
  reqPrice: number;
  offer: RequoteOffer;
  /** The price was accepted: its result is to come. */
  accept: () => void;
  /** It was rejected, or had run out. */
  cancel: (expired: boolean) => void;
  /** The back key rejects; otherwise it does nothing. */
  backCancels?: boolean;
}

const SECOND = 1000;
/** In seconds: a tick that comes a little early still counts as the full second. */
const TICK_TOLERANCE = 0.1;
/** The second half of a double tap on the request must not take a price that nobody has read yet. */
const UNREAD_MS = 400;

/** The broker's new price, to be taken or refused while it lasts. */
export class BrokerPrice extends ListeningScreen<BrokerPriceProps> {
  readonly offer = this.owner.offer;
  secondsToExpire = this.offer.timeout;
  expired = false;
  /** Of the answer. */
  requestID = 0 as OperId;

  private readonly since = [Date.now(), performance.now()];
  private unread = true;
  private answered = false;
  private timer: ReturnType<typeof setInterval> | undefined;
  private readTimer: ReturnType<typeof setTimeout> | undefined;

  override shown(): void {
    super.shown();
    this.timer = setInterval(() => this.onTimer(), SECOND);
    this.readTimer = setTimeout(() => {
      this.unread = false;
      this.redraw();
    }, UNREAD_MS);
  }

  override removed(): void {
    clearInterval(this.timer);
    clearTimeout(this.readTimer);
    super.removed();
  }

  override onProcess(event: AppEvent): boolean {
    return event.code === ClOperType.eIsMineRequest && event.operId === this.requestID;
  }

  get isAcceptEnabled(): boolean {
    return !this.expired && !this.unread;
  }

  /** Every second would be too much for the ear. At first the dialog itself is read. */
  get isTimeToSpeak(): boolean {
    const { secondsToExpire, offer } = this;
    if (this.unread) return false;
    return (
      this.expired || secondsToExpire === offer.timeout || secondsToExpire % 10 === 0 || secondsToExpire === 5
    );
  }

  /**
   * Goes by the clocks: in a hidden app the ticks come late or not at all, and the offer dies all the same. One clock
   * can be set back, and the other stands still while the device sleeps.
   */
  private onTimer(): void {
    const [time, uptime] = this.since;
    const age = Math.max(Date.now() - time, performance.now() - uptime) / SECOND + TICK_TOLERANCE;
    this.secondsToExpire = this.offer.timeout - Math.floor(age);
    this.expired = age >= Math.max(this.offer.timeout, 1);
    if (this.expired) clearInterval(this.timer);
    this.redraw();
  }

  accept(): void {
    this.onTimer();
    if (!this.isAcceptEnabled || !this.end()) return;
    const { oper, req } = this.offer;
    this.requestID = this.kernel.confirmBrokerPrice(this.owner.currency, oper, req);
    this.owner.accept();
  }

  cancel(): void {
    this.onTimer();
    if (!this.end()) return;
    const { oper, req } = this.offer;
    if (!this.expired && this.kernel.isConnected()) {
      this.requestID = this.kernel.rejectBrokerPrice(this.owner.currency, oper, req);
    }
    this.owner.cancel(this.expired);
  }

  /** False for a second tap: an offer has one answer. */
  private end(): boolean {
    if (this.answered) return false;
    this.answered = true;
    clearInterval(this.timer);
    return true;
  }
}
