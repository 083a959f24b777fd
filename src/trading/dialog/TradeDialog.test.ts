/*
 * Runs a bare subclass of the abstract dialog against a fake kernel and root, and checks what it
 * sends, when it can be left and what it tells the user. Requests, error texts and the closing all
 * go to one shared log, so an expectation on it also fixes their order. A test opens a dialog,
 * confirms, feeds broker events through `onProcess` and then compares the log and the dialog's
 * state.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import type { FormProps } from "#/app/kit/root";
import { dismissTopDialog, openDialogs } from "#/core/dialogs";
import { ClOperType } from "#/core/enums";
import { type AppEvent, appEvent } from "#/core/events";
import { Int64, type OperId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { TradeDialog } from "./TradeDialog";

/**
 * Claims no results or other events, so what the tests see comes from the base class.
 */
class Sale extends TradeDialog {
  confirm(): void {
    this.send(() => this.kernel.deleteOrder(1 as never, new Int64(), ""));
  }

  protected refresh(): void {}

  protected onResult(): boolean {
    return false;
  }

  protected onEvent(): boolean {
    return false;
  }

  /**
   * The side is a sell, so the price is read from `text2`, 1234.50, and not from `text1`.
   */
  protected override onNewPrice(event: AppEvent): boolean {
    return this.takeOffer(event, false, "IDS_DEAL_ERROR");
  }
}

/**
 * `operIds` are handed out one for each request; when they run out, 0 says that nothing was sent.
 * The default array is made anew on each call, so no test uses up another's ids.
 */
function open(operIds: number[] = [7, 8]) {
  const log: string[] = [];
  const kernel = {
    connected: true,
    isConnected: () => kernel.connected,
    deleteOrder: () => {
      log.push("sent");
      return (operIds.shift() ?? 0) as OperId;
    },
    unansweredRead: (operId: OperId) => log.push(`read ${operId}`),
  };
  const root = {
    kernel,
    showError: (text: string) => log.push(text),
    addRecipient() {},
    removeRecipient() {},
  };
  const dialog = new Sale({ root, cancel: () => log.push("closed") } as unknown as FormProps);
  dialog.shown();
  return { dialog, kernel, log };
}

/**
 * The non-empty `req` marks a real price; with `Int64(0, 0)` the same event is a refusal whose
 * reason stands in `text2`.
 */
const offer = (operId: number, req = new Int64(5, 1)): AppEvent =>
  appEvent(ClOperType.eNewBrokerPrice, {
    operId: operId as OperId,
    objectId: 20,
    error: req,
    extra: 99,
    text1: "1\u00a0234.57",
    text2: "1\u00a0234.50",
  });

const isDisabled = appEvent(ClOperType.eIsDisabled);

afterEach(dismissTopDialog);

test("two taps in one turn send one request, and the dialog cannot be left until its outcome", () => {
  const { dialog, log } = open();
  dialog.confirm();
  dialog.confirm();
  dialog.close();
  expect([log, dialog.onProcess(isDisabled)]).toEqual([["sent"], true]);
});

test("sends nothing without a connection, and does not wait for what was never sent", () => {
  // Id 0 on a standing line makes `send` unblock at once. The second try stops at `canSend`,
  // before the kernel is asked to send.
  const { dialog, kernel, log } = open([0]);
  dialog.confirm();
  expect([log, dialog.processing]).toEqual([["sent"], false]);
  kernel.connected = false;
  dialog.confirm();
  expect(log).toEqual(["sent"]);
});

test("takes only the offer for its own request, with the whole price and the whole id", () => {
  const { dialog } = open();
  dialog.onProcess(offer(7));
  expect(dialog.offer).toBeUndefined();
  dialog.confirm();
  dialog.onProcess(offer(6));
  expect(dialog.offer).toBeUndefined();
  dialog.onProcess(offer(7));
  expect(dialog.offer).toEqual({ price: 1234.5, oper: 99, req: new Int64(5, 1), timeout: 20 });
});

test("an accepted offer keeps the dialog busy but lets it go; a refused one frees it", () => {
  const { dialog, log } = open();
  dialog.confirm();
  dialog.onProcess(offer(7));
  dialog.offerAccepted();
  expect([dialog.offer, dialog.processing, dialog.cancelable]).toEqual([undefined, true, true]);
  dialog.offerRefused();
  dialog.confirm();
  expect([log, dialog.requestID]).toEqual([["sent", "sent"], 8]);
});

test("a dialog whose request is not answered in half a minute can be left, and says so, but sends no other", () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { dialog, log } = open();
  dialog.confirm();
  vi.advanceTimersByTime(20_000);
  // This refusal at 20 s must stop the first request's timer. Request 8 then starts its own 30 s:
  // a timer left over would fire 10 s into the next 29 and let `close` through.
  dialog.onProcess({ ...offer(7, new Int64(0, 0)), text2: "No money" });
  dialog.confirm();
  log.splice(0);
  vi.advanceTimersByTime(29_000);
  dialog.close();
  expect([log, openDialogs()]).toEqual([[], []]);
  vi.advanceTimersByTime(1000);
  // The dialog is cancelable by now, but `processing` is still true, so this sends nothing.
  dialog.confirm();
  dialog.close();
  expect([log, dialog.requestID]).toEqual([["closed"], 8]);
  expect(openDialogs()).toMatchObject([{ text: loadString("IDS_REQUEST_UNANSWERED") }]);
  dismissTopDialog();
  expect(log).toEqual(["closed", "read 8"]);
});

type Opened = ReturnType<typeof open>;

// `close` shows its message only while the request id is kept and the line stands: accepting keeps
// id 7, refusing sets it to 0.
test.each<[string, number, (opened: Opened) => void]>([
  ["its new price was accepted", 1, ({ dialog }) => dialog.offerAccepted()],
  ["its new price was refused", 0, ({ dialog }) => dialog.offerRefused()],
  [
    "the line was lost, which the root tells",
    0,
    ({ dialog, kernel }) => {
      // Makes the dialog cancelable; without it `close` would do nothing.
      dialog.offerAccepted();
      kernel.connected = false;
    },
  ],
])("a request that is left when %s is called unanswered %i times", (_, times, end) => {
  const opened = open();
  const { dialog, log } = opened;
  dialog.confirm();
  dialog.onProcess(offer(7));
  end(opened);
  dialog.close();
  expect([log, openDialogs().length]).toEqual([["sent", "closed"], times]);
});

test("an answer without a price is a failure, and the user can try again", () => {
  const { dialog, log } = open();
  dialog.confirm();
  dialog.onProcess({ ...offer(7, new Int64(0, 0)), text2: "No money" });
  expect(log).toEqual(["sent", "Deal error.\nThe reason is:\nNo money"]);
  expect(dialog.processing).toBe(false);
});

test.each([
  ["with its offer", offer(7)],
  ["while it waits", undefined],
])("a lost line closes the dialog %s", (_, event) => {
  const { dialog, log } = open();
  dialog.confirm();
  if (event) dialog.onProcess(event);
  // `lineLost` calls the owner's `cancel` directly, so the dialog goes even while `close` would
  // still refuse.
  dialog.onProcess(appEvent(ClOperType.eDisconnected));
  expect([log, dialog.offer]).toEqual([["sent", "closed"], undefined]);
});
