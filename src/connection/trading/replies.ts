/*
 * Handles answers that are not a result: an error, or a dealer's new price for a deal or a
 * closing. Each handler looks up the request without removing it, marks it as replied and raises
 * an event. The mark keeps Registry.waiting from listing the request and Registry.clear from
 * counting it as lost.
 */
import { ClOperType, ePreSubscribe, eSubscribed, eUnSubscribed } from "#/core/enums";
import { appEvent } from "#/core/events";
import { fromRate } from "#/core/format";
import { type InstrumentId, Int64 } from "#/core/ids";
import { _SHORT_NULL_ } from "#/core/nulls";
import { loadString } from "#/core/strings";
import type { TranTTNewClosePosPrice, TranTTNewDealPrice } from "#/protocol/messages/account";
import type { TranCliOperErr } from "#/protocol/messages/session";
import { endSubscriptions, isAnyInState } from "../account/quotes";
import { recalcMarginData } from "../account/recalculation";
import type { Engine } from "../Engine";
import type { TRequest } from "./registry";

// What comes in place of a result. The request stays registered: a result may still follow.

/** A request has failed. It stays registered: a result may still follow. */
export async function onTr_CliOperErr(engine: Engine, message: TranCliOperErr): Promise<void> {
  const { errCode, text } = message;
  const request = engine.getRequest(message.operId, false);
  if (!request.valid()) return;
  request.replied = true;

  // Reserved2 is a plain number or a 64-bit id, depending on the request; the currency lookup
  // below needs the plain value.
  const object = request.Reserved2 instanceof Int64 ? request.Reserved2.get() : request.Reserved2;
  const currency = engine.storage.currencies.get(object as InstrumentId);
  // Undoes the refused change: a failed subscription leaves the currency unsubscribed, a failed
  // unsubscription leaves it subscribed.
  if (currency && request.Type === ClOperType.eQuoteSubscribe) currency.subscrState = eUnSubscribed;
  if (currency && request.Type === ClOperType.eQuoteUnSubscribe) currency.subscrState = eSubscribed;

  // Empty parts are dropped: two texts join as "a , b", one stands alone, and with neither the
  // event falls back on the general error text and the code.
  const known = [engine.ttResults.getResultStr(errCode), text].filter(Boolean).join(" , ");
  await engine.onProcess(
    appEvent(request.Type, {
      operId: request.OperId,
      objectId: object,
      // Screens take 0 for success, whatever the server may mean by it here.
      error: errCode || _SHORT_NULL_,
      extra: object,
      text1: request.Description,
      text2: known || `${loadString("IDS_ERROR")} ${errCode}`,
    }),
  );
  // Has to follow the change of state above, or this currency could still count as pending and
  // keep the round of subscriptions from ending.
  if (request.Type === ClOperType.eQuoteSubscribe && !isAnyInState(engine, ePreSubscribe)) {
    recalcMarginData(engine);
    await endSubscriptions(engine, request.Extended);
  }
}

/** The dealer offers another price; the dialog accepts or rejects it. */
export async function onTr_NewDealPrice(engine: Engine, offer: TranTTNewDealPrice): Promise<void> {
  const request = engine.getRequest(offer.operId, false);
  await offerPrice(engine, offer, request, offer.curId);
}

export async function onTr_NewClosePosPrice(engine: Engine, offer: TranTTNewClosePosPrice): Promise<void> {
  const request = engine.getRequest(offer.operId, false);
  // The instrument comes from the request, which kept it in Reserved.
  await offerPrice(engine, offer, request, request.Reserved as InstrumentId);
}

async function offerPrice(
  engine: Engine,
  offer: TranTTNewDealPrice | TranTTNewClosePosPrice,
  request: TRequest,
  currency: InstrumentId,
): Promise<void> {
  request.replied = true;
  const decimals = engine.storage.getCurrencyDecDigCount(currency);
  // Some fields carry other things here: objectId is the timeout, and error is the offer's reqId,
  // not a failure.
  await engine.onProcess(
    appEvent(ClOperType.eNewBrokerPrice, {
      operId: request.OperId,
      objectId: offer.timeout,
      error: offer.reqId,
      extra: offer.operId,
      text1: fromRate(offer.priceAsk, decimals),
      text2: fromRate(offer.priceBid, decimals),
    }),
  );
}
