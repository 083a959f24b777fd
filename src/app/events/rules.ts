/*
 * Decides for each event code what the root does and whether the screens hear of it. processEvent
 * looks up the rule, drops the event if the rule needs a login that is missing, and then runs the
 * rule's before step, the walk through the screens and the after step. Each step is awaited before
 * the next begins, so the screens find the work of before finished, and after knows whether one of
 * them claimed the event.
 */
import { ClOperType } from "#/core/enums";
import type { AppEvent } from "#/core/events";
import type { InstrumentId } from "#/core/ids";
import { loadString } from "#/core/strings";
import { requoteOffer } from "#/trading/dialog/requote";
import type { App } from "../App";

interface Rule {
  /** Dropped while not logged in. */
  loggedIn?: boolean;
  /** The root's affair alone: the screens do not hear of it. */
  own?: boolean;
  /** Done before the screens hear of it. */
  before?(app: App, event: AppEvent): unknown;
  /** Done after the screens, and whether one of them has claimed it. */
  after?(app: App, event: AppEvent, claimed: boolean): unknown;
}

/**
 * An empty rule still matters: with it the event reaches the screens, while a code without a rule
 * is dropped.
 */
const passed: Rule = {};
const passedLoggedIn: Rule = { loggedIn: true };

const failed = (event: AppEvent) => event.error !== 0;

const dealResult: Rule = {
  loggedIn: true,
  // A screen that claims the result shows it itself. Otherwise one newline at the end is cut, so
  // "Done\n" becomes "Done"; further ones would stay.
  after(app, event, claimed) {
    if (!claimed) app.results.showDealResult(failed(event), event.text2.replace(/\n$/, ""));
  },
};

const newPrice: Rule = {
  loggedIn: true,
  after({ kernel, results }, event, claimed) {
    if (claimed) return;
    const { Reserved, Description } = kernel.getRequest(event.operId, false);
    // Rejected, since what the user reads must stay true: the dealer may hold the offer for a while.
    const offer = requoteOffer(event, true);
    // Without an offer there is nothing to reject, but the user is still told that the price was
    // missed.
    if (offer) kernel.rejectBrokerPrice(Reserved as InstrumentId, offer.oper, offer.req);
    results.showError(`${loadString("IDS_NEW_PRICE_MISSED")}\n${Description}`.trim());
  },
};

/**
 * Runs whether or not a screen has claimed the answer, and without a login too.
 */
const subscription: Rule = { after: (app, event) => app.subscriptions.onAnswer(event) };

/** What the root does about each event. Codes without a row are of no interest here. */
const rules: Partial<Record<ClOperType, Rule>> = {
  [ClOperType.eDisconnected]: { before: (app) => app.line.onLineLost() },
  [ClOperType.eConnecting]: {
    own: true,
    // Forgets the refusals of the last connection, so that a quote refused again after this one is
    // reported once more.
    before(app) {
      app.subscriptions.onConnecting();
      app.line.onConnecting();
    },
  },
  [ClOperType.eWaitingConnect]: { own: true, before: (app) => app.line.onWaitingConnect() },
  [ClOperType.eAuthorized]: {
    // Awaited, so the states are loaded before the screens hear of the logon; the line is told
    // last.
    before: (app) => app.preferences.loadStates(),
    after: (app) => app.line.onAuthorized(),
  },
  [ClOperType.eAuthorizationFailed]: {
    own: true,
    // The explanation is awaited first, so the line receives the finished text. The Ex event below
    // hands its text over as it came.
    before: async (app, event) => app.line.onAuthorizationFailed(await app.passwords.explained(event.text1)),
  },
  [ClOperType.eAuthorizationFailedEx]: {
    own: true,
    before: (app, event) => app.line.onAuthorizationFailed(event.text1),
  },
  [ClOperType.eTotalDisconnected]: { before: (app) => app.line.onTotalDisconnected() },

  [ClOperType.eChangePassword]: {
    loggedIn: true,
    own: true,
    before: (app, event) => app.passwords.onPasswordChanged(event),
  },
  [ClOperType.eChangePhonePassword]: {
    loggedIn: true,
    own: true,
    before: (app, event) => app.passwords.onPasswordChanged(event),
  },
  [ClOperType.eSystemMessage]: {
    own: true,
    // The call does not wait for the device, so a slow notification does not hold up this event.
    before: (app, event) => app.notifications.displaySysNotification(event.text1),
  },
  [ClOperType.eAccountInfo]: { loggedIn: true, after: (app) => app.forms.onAccountInfo() },
  [ClOperType.eInstrumentInfo]: {
    loggedIn: true,
    own: true,
    before: (app, event) => app.dialogs.onInstrumentInfo(event),
  },
  [ClOperType.eOpenNewAccount]: { own: true, before: (app, event) => app.accounts.onNewAccountOpened(event) },

  [ClOperType.eMakeDeal]: dealResult,
  [ClOperType.eClosePosition]: dealResult,
  [ClOperType.eUnlockPositions]: dealResult,
  [ClOperType.eChangeBalance]: {
    loggedIn: true,
    // Ignores the claim: the balance text goes to the results even when a screen has taken the
    // event.
    after: (app, event) => app.results.showBalanceResult(event.text2),
  },
  // Without an operation id the server reports what the user has not asked for here.
  [ClOperType.eMakeOrder]: {
    loggedIn: true,
    after(app, event, claimed) {
      // The extra value is passed on as the request tag from which an error description is made,
      // so an event with 0 there is left out.
      if (claimed || event.operId === 0 || event.extra === 0) return;
      app.results.showOrderResult(failed(event), event.extra, event.text1, event.text2);
    },
  },
  [ClOperType.eDeleteOrder]: {
    loggedIn: true,
    after(app, event, claimed) {
      if (claimed || event.operId === 0) return;
      // The outcome is put into the description here, since showOrderResult shows a success with
      // nothing but the description it is given.
      const description = app.results.updateDeleteOrderDescription(failed(event), event.text1);
      app.results.showOrderResult(failed(event), event.extra, description, event.text2);
    },
  },

  [ClOperType.eBar]: passedLoggedIn,
  [ClOperType.eQuoteVal1]: passedLoggedIn,
  [ClOperType.eOrders]: passedLoggedIn,
  [ClOperType.eOpenPositions]: passedLoggedIn,
  [ClOperType.eGraphHistory]: passedLoggedIn,
  [ClOperType.eDeletePosition]: passedLoggedIn,
  [ClOperType.eChangeMarginData]: passedLoggedIn,
  [ClOperType.eNewBrokerPrice]: newPrice,
  [ClOperType.eSetOrder]: passedLoggedIn,
  [ClOperType.eChangeOrder]: passedLoggedIn,
  [ClOperType.eChangeTSOrder]: passedLoggedIn,
  [ClOperType.eAccountHistory]: passedLoggedIn,
  [ClOperType.eOrderHistory]: passedLoggedIn,
  [ClOperType.eSumOpenPositions]: passedLoggedIn,

  [ClOperType.eQuote]: passed,
  [ClOperType.eQuoteSubscribe]: subscription,
  [ClOperType.eQuoteUnSubscribe]: subscription,
  [ClOperType.eQuoteReset]: passed,
  [ClOperType.eQuotesOrder]: passed,
  [ClOperType.eForceUpdate]: passed,
  [ClOperType.eTradeState]: passed,
};

/** True when a screen has claimed the event. */
export async function processEvent(app: App, event: AppEvent): Promise<boolean> {
  const rule = rules[event.code];
  // The login is checked once, at the start. The steps below may wait, so an after step can run
  // when the connection has gone meanwhile.
  if (!rule || (rule.loggedIn && !app.kernel.isConnected())) return false;
  // If this step fails, the whole call rejects: neither the screens nor the after step get their
  // turn.
  if (rule.before) await rule.before(app, event);
  // For a rule marked own the walk is skipped and the result is false, whatever the root has done
  // with the event.
  const claimed = !rule.own && (await app.recipients.process(event));
  if (rule.after) await rule.after(app, event, claimed);
  return claimed;
}
