/*
 * Gathers the outcomes of deals, orders and balance changes in one growing text and decides which
 * overlay shows it. The show…Result methods receive an outcome and turn it into an error, a
 * success or, during a long operation, a silent addition to the text. Whatever is to be seen goes
 * through showOverlay, which sets the overlay and redraws. The text grows until clearResults
 * empties it, so showCollected can later show what was gathered silently.
 */
import { MessageType } from "#/app/kit/overlays/OperResultView";
import { toOrderErrorDescription } from "#/core/descriptions";
import { ClOperType } from "#/core/enums";
import { appEvent } from "#/core/events";
import { toDateTimeS } from "#/core/format";
import { loadString } from "#/core/strings";
import { serverNow } from "#/core/time";
import { failureText, isolated } from "#/trading/texts";
import type { App } from "../App";
import { formType } from "../navigation/Forms";

/** The overlay with the results of requests. */
export enum formTopType {
  nothing = 0,
  oper_result = 1,
  oper_error = 2,
}

type Owner = Pick<App, "kernel" | "redraw" | "onProcess" | "forms">;

/** What came of the user's requests: collected in one text, shown in one overlay until the user closes it. */
export class Results {
  formTopType = formTopType.nothing;
  message = "";
  /** The text that came last is an error. */
  isError = false;
  /** Kind of the last success. */
  showMessageType = MessageType.deal;

  constructor(private readonly app: Owner) {}

  private showOverlay(overlay: formTopType): void {
    this.formTopType = overlay;
    this.app.redraw();
  }

  private appendMessage(text: string): void {
    // A blank line parts the results: "A" followed by "B" gives "A\n\nB".
    this.message = this.message === "" ? text : `${this.message}\n\n${text}`;
  }

  private addSuccess(text: string, type: MessageType): void {
    this.isError = false;
    this.showMessageType = type;
    this.appendMessage(text);
  }

  private showSuccess(text: string, type: MessageType): void {
    // An empty text leaves the overlay and the kind of the last success as they were. addSuccess
    // has no such check, so those who call it directly test the text themselves.
    if (text === "") return;
    this.addSuccess(text, type);
    this.showOverlay(formTopType.oper_result);
  }

  showError(text: string): void {
    this.isError = true;
    this.appendMessage(text);
    const shown = this.formTopType;
    // An overlay that is already up keeps its kind: an error that follows a success is added under
    // oper_result, and isError alone tells that the newest text is a failure.
    this.showOverlay(shown === formTopType.nothing ? formTopType.oper_error : shown);
  }

  showDealSuccess(text: string): void {
    if (this.app.kernel.show_deal_res) this.showSuccess(text, MessageType.deal);
  }

  showOrderSuccess(text: string): void {
    if (this.app.kernel.show_order_res) this.showSuccess(text, MessageType.order);
  }

  showBalanceSuccess(text: string): void {
    if (this.app.kernel.show_balance_res) this.showSuccess(text, MessageType.balance);
  }

  /** The close-all run keeps a log of its own: meanwhile successes are only collected. */
  private get isCollecting(): boolean {
    return this.app.forms.formType === formType.long_operation;
  }

  showDealResult(failed: boolean, text: string): void {
    if (this.isCollecting) {
      // A failed deal adds nothing here. The kernel's setting is tested on this path too, because
      // addSuccess does not go through showDealSuccess.
      if (!failed && this.app.kernel.show_deal_res && text !== "") this.addSuccess(text, MessageType.deal);
    } else if (failed) {
      this.showError(failureText(loadString("IDS_DEAL_ERROR"), text));
    } else {
      this.showDealSuccess(text);
    }
  }

  showOrderResult(failed: boolean, requestTag: number, description: string, reason: string): void {
    // Unlike deals and balance changes, orders are dropped altogether during the run, failures
    // included.
    if (this.isCollecting) return;
    if (failed) this.showError(toOrderErrorDescription(requestTag, description, isolated(reason)));
    else this.showOrderSuccess(description);
  }

  showBalanceResult(text: string): void {
    if (this.isCollecting) {
      if (this.app.kernel.show_balance_res && text !== "") this.addSuccess(text, MessageType.balance);
    } else {
      this.showBalanceSuccess(text);
    }
  }

  updateDeleteOrderDescription(failed: boolean, description: string): string {
    // The result has two lines, the server's time and then the outcome with the description. It
    // serves as the description for showOrderResult, which is why it is built for failures as
    // well.
    const outcome = loadString(failed ? "IDS_DELETE_ORDER_ERROR" : "IDS_DELETE_ORDER_SUCCESS");
    return `${toDateTimeS(serverNow(this.app.kernel))}\n${outcome} ${description}`;
  }

  /** The close-all run is left. */
  showCollected(): void {
    // Without a collected text the overlay is closed, so the user does not get an empty one.
    this.showOverlay(this.message === "" ? formTopType.nothing : formTopType.oper_result);
  }

  clearResults(): void {
    this.message = "";
    this.showMessageType = MessageType.none;
  }

  async closeResults(): Promise<void> {
    // The text goes before the redraw, and the screens are told to update after the overlay has
    // closed.
    this.clearResults();
    this.showOverlay(formTopType.nothing);
    await this.app.onProcess(appEvent(ClOperType.eForceUpdate));
  }
}
