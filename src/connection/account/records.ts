/*
 * Asks for histories and takes in the lists of records that the server sends, whether asked for or
 * part of the initial load. Each packet enters through onTr_RecsPacket, which acknowledges it,
 * finds its request by operId and passes both to the stream registered for the record type. A
 * stream stores the records in engine.storage and, for most lists, raises an event once the list
 * ends. Asking again for a history removes the earlier request first, which is how its late
 * packets come to be ignored. The stop flags on the engine cut a history short by withholding the
 * acknowledgement.
 */
import { NO_REQUEST, type TRequest } from "#/connection/trading/registry";
import {
  ClOperType,
  eMarked4Subscribe,
  ePreUnSubscribe,
  eUnSubscribed,
  TOrdState,
  TOrdType,
} from "#/core/enums";
import { appEvent } from "#/core/events";
import type { InstrumentId, OperId } from "#/core/ids";
import { _LONG_NULL_, volumeIs_NL } from "#/core/nulls";
import { CTTime } from "#/core/time";
import type { TVersion } from "#/core/version";
import type { Transaction } from "#/protocol/frame";
import type { TranRecsPacket } from "#/protocol/messages/packets";
import {
  TrRec_CatInstrDict,
  TrRec_CatInstrLink,
  TrRec_CurDict2,
  TrRec_CurDict3,
  TrRec_CurrentOP2,
  TrRec_GraphBar,
  TrRec_OrdHist4,
  TrRec_SumOPData,
  TrRec_TTAccHist4,
  TrRec_ValDict2,
} from "#/protocol/messages/records";
import { TranTTAccHistReq2, TranTTOrdHistReq } from "#/protocol/messages/requests";
import { TranOperConfirm } from "#/protocol/messages/session";
import type { Storage } from "#/protocol/model/storage";
import { NS_TTRecs_RecType } from "#/protocol/types";
import type { Engine } from "../Engine";
import { Load } from "../line/state";
import {
  saveCatInstrDictionary,
  saveCatInstrLinks,
  saveCurrencyDictionary,
  saveValutaDictionary,
} from "../logon/caches";
import { formNewestBar, isAnyInState, subscribeQuote, subscribeUsedInstruments } from "./quotes";
import { recalcCurrencyDataByPositions, recalcMarginData } from "./recalculation";

/** Times may be empty; a count left out is the null marker. */
export interface OrderHistoryFilter {
  /**
   * An empty time sets no bound, so either end of each of the three ranges may stay open.
   */
  setFrom: CTTime;
  setTo: CTTime;
  activatedFrom: CTTime;
  activatedTo: CTTime;
  closedFrom: CTTime;
  closedTo: CTTime;
  /**
   * Both are bit masks. The value that stands for all types or all states is left out of the
   * message.
   */
  types: number;
  states: number;
  /**
   * Only a count above 0 is sent.
   */
  lastCount: number;
}

/**
 * Returns the operId under which the rows will come. Without a connection it returns NO_REQUEST
 * before anything is cleared, so the rows of the last history stay.
 */
export function requestAccountHistory(
  engine: Engine,
  from: CTTime,
  to: CTTime,
  types: number,
  lastCount: number,
  description: string,
): OperId {
  if (!engine.isConnected()) return NO_REQUEST;
  // Must come before the new request is sent, since both have the same type. Packets that still
  // arrive for the old one are then acknowledged but not stored.
  engine.registry.removeFirst(ClOperType.eAccountHistory);
  engine.storage.clearAccHistories();
  // An empty end time or a null count goes out as it is; this message has no mask of the fields in
  // use, unlike the order history's.
  const message = new TranTTAccHistReq2({
    operId: engine.getNextOperId(),
    tmFrom: from,
    tmTo: to,
    typesMask: types,
    lastCount,
  });
  return engine.send(message, ClOperType.eAccountHistory, 0, 0, description);
}

/**
 * Works like requestAccountHistory, but calls a setter only for the filters in use, because each
 * setter also marks its field in the message's mask. A filter set without need would narrow the
 * list.
 */
export function requestOrderHistory(engine: Engine, filter: OrderHistoryFilter, description: string): OperId {
  if (!engine.isConnected()) return NO_REQUEST;
  engine.registry.removeFirst(ClOperType.eOrderHistory);
  engine.storage.clearOrdHistories();
  const message = new TranTTOrdHistReq({ operId: engine.getNextOperId() });
  if (filter.activatedFrom.valid()) message.Set_TtmActFrom(filter.activatedFrom);
  if (filter.activatedTo.valid()) message.Set_TtmActTo(filter.activatedTo);
  if (filter.closedFrom.valid()) message.Set_TtmCloseFrom(filter.closedFrom);
  if (filter.closedTo.valid()) message.Set_TtmCloseTo(filter.closedTo);
  if (filter.setFrom.valid()) message.Set_TtmSetFrom(filter.setFrom);
  if (filter.setTo.valid()) message.Set_TtmSetTo(filter.setTo);
  if (filter.types !== TOrdType.ot_mask_ALL_) message.Set_TypesMask(filter.types);
  if (filter.states !== TOrdState.os_mask_ALL_) message.Set_StatesMask(filter.states);
  if (filter.lastCount > 0) message.Set_LastCount(filter.lastCount);
  return engine.send(message, ClOperType.eOrderHistory, 0, 0, description);
}

/** True while the user has stopped the stream of these records: then the server is to send no more of them. */
const isStopped = (engine: Engine, type: number): boolean =>
  (type === NS_TTRecs_RecType.rtAccHist4 && engine.stopLoadingAH) ||
  (type === NS_TTRecs_RecType.rtOrdHist4 && engine.stopLoadingOH);

/** A packet of a list. The server sends the next one when this one is acknowledged. */
export async function onTr_RecsPacket(engine: Engine, packet: TranRecsPacket): Promise<void> {
  const { operId, recType, last } = packet;
  // A stop by the user ends the stream just as the last packet does: no acknowledgement goes out,
  // and the request is given up.
  const isEnd = last || isStopped(engine, recType);
  // Lists that come unasked have operId 0 and are not acknowledged.
  if (!isEnd && operId !== 0) {
    // If the acknowledgement cannot be sent, the next packet would never come and the list would
    // stay half loaded, so the connection is dropped and this packet's records are not stored.
    if (!engine.sendTran(new TranOperConfirm({ operId, objReq: recType }))) {
      engine.disconnect();
      return;
    }
  }
  // The flag decides whether the request is also removed. This happens before the type is looked
  // up, so a list of an unknown type still ends its request.
  const request = engine.getRequest(operId, isEnd);
  await streams.get(recType)?.(engine, packet, request);
}

/** The packet's records, one after the other in the same object: keep none. */
function* records<R extends Transaction>(packet: TranRecsPacket, Type: new () => R): Iterable<R> {
  const record = new Type();
  // The bytes left bound the loop too, so a packet that promises 65535 records but holds one
  // yields one.
  while (packet.data.remain() > 0 && packet.parseNextRec(record)) yield record;
}

/**
 * The result may be a promise or nothing, as the caller awaits either.
 */
type Stream = (engine: Engine, packet: TranRecsPacket, request: TRequest) => unknown;

/** A part of the initial load: what becomes of a record, and of the whole. */
function initialLoad<R extends Transaction>(
  part: Load,
  Type: new () => R,
  take: (engine: Engine, record: R) => unknown,
  complete: (engine: Engine) => unknown,
  version?: (model: Storage) => TVersion,
): Stream {
  return async (engine, packet) => {
    // Set by every packet and not just the last, so a long list keeps showing that data is coming
    // in.
    engine.lastTransactionTime = performance.now();
    // Lists without a version skip the whole expression, including the read of packet.dv.
    version?.(engine.storage).put(packet.dv.get());
    for (const record of records(packet, Type)) take(engine, record);
    if (!packet.last) return;
    // The bit is set before complete runs, so whatever that calls already sees this part as
    // loaded. Bits of other parts stay as they are.
    engine.recv_state |= part;
    await complete(engine);
    subscribeUsedInstruments(engine);
  };
}

/** The instrument dictionary in either form. */
const instruments = (Type: new () => TrRec_CurDict2 | TrRec_CurDict3): Stream =>
  initialLoad(
    Load.currencies,
    Type,
    (engine, record) => engine.storage.addCurrency(record),
    async (engine) => {
      const { currencies } = engine.storage;
      // Done before the event, so that its handlers find figures that match the dictionary.
      recalcMarginData(engine);
      // The chart's instrument may be gone from the dictionary; the null marker then stands for no
      // instrument.
      if (!currencies.has(engine.chart_currency)) engine.chart_currency = _LONG_NULL_ as InstrumentId;
      // Only marks the instruments and sends nothing. An id that the dictionary lacks is passed
      // over.
      for (const id of engine.subscribeList) {
        const currency = currencies.get(id);
        if (currency) currency.subscrState = eMarked4Subscribe;
      }
      await engine.onProcess(appEvent(ClOperType.eCurrencies));
    },
    (model) => model.currencies_ver,
  );

/** The rows of a history that the user has asked for and may stop. */
function history<R extends Transaction>(
  Type: new () => R,
  take: (model: Storage, record: R) => unknown,
  event: ClOperType,
  stopFlag: "stopLoadingAH" | "stopLoadingOH",
): Stream {
  return async (engine, packet, request) => {
    // The user has asked anew since, and rows of the old request must not mix with the new ones.
    if (!request.valid()) return;
    // Stored before the end is looked at, so the packet that arrives after a stop still adds its
    // rows.
    for (const record of records(packet, Type)) take(engine.storage, record);
    await endsStream(engine, packet, event, stopFlag, request.OperId);
  };
}

/** Tells the screens that the rows are there, all of them or as many as came before the user stopped. */
async function endsStream(
  engine: Engine,
  { last }: TranRecsPacket,
  event: ClOperType,
  stopFlag: "stopLoadingAH" | "stopLoadingOH",
  operId = NO_REQUEST,
): Promise<void> {
  // Read once, before the await, so the event tells how things stood when the packet came.
  const stopped = engine[stopFlag];
  if (!last && !stopped) return;
  // Set before the event and again after it, so that it does not lag by the time the handlers
  // take.
  engine.ping_time_recv = CTTime.NowMS();
  // objectId is 1 when the list is complete and error is 1 when the user stopped it. Both are 1 if
  // the stop came just before the last packet.
  await engine.onProcess(appEvent(event, { operId, objectId: Number(last), error: Number(stopped) }));
  // Cleared after the event, so handlers can still read it. If it stayed set, the next history
  // would end with its first packet.
  engine[stopFlag] = false;
  engine.ping_time_recv = CTTime.NowMS();
}

/**
 * Serves the lists with a request. Working orders have the same record type, and the entry in the
 * streams map tells the two apart by operId.
 */
const orderHistory = history(
  TrRec_OrdHist4,
  (model, record) => model.addOrdHistory(record),
  ClOperType.eOrderHistory,
  "stopLoadingOH",
);

/** The account's working orders, which the server lists after a logon without being asked. */
const workingOrders: Stream = async (engine, packet) => {
  for (const record of records(packet, TrRec_OrdHist4)) {
    engine.storage.insertOrder(record);
    subscribeQuote(engine, record.CurId);
  }
  // Only the last packet sets this, and before the event, so the handlers of eOrders can rely on
  // it.
  if (packet.last) engine.storage.orders_complete = true;
  // No operId is passed, so the event carries NO_REQUEST.
  await endsStream(engine, packet, ClOperType.eOrders, "stopLoadingOH");
};

/** Who takes the records of which type; others are not read. */
const streams = new Map<number, Stream>([
  [
    NS_TTRecs_RecType.rtValDict2,
    initialLoad(
      Load.valutas,
      TrRec_ValDict2,
      (engine, record) => engine.storage.addValuta(record),
      (engine) => engine.whileCurrent(saveValutaDictionary(engine)),
      (model) => model.valutas_ver,
    ),
  ],
  [NS_TTRecs_RecType.rtCurDict2, instruments(TrRec_CurDict2)],
  [NS_TTRecs_RecType.rtCurDict3, instruments(TrRec_CurDict3)],
  [
    NS_TTRecs_RecType.rtCurrentOP2,
    initialLoad(
      Load.positions,
      TrRec_CurrentOP2,
      (engine, record) => engine.storage.currencies.get(record.currency)?.addPositionTr(record),
      async (engine) => {
        // The totals wait for the last packet, because each calculation goes over all positions of
        // the instrument. An instrument whose vol1Total changes also raises an event, which is
        // awaited before the next one.
        for (const currency of engine.storage.currencies.values()) {
          await recalcCurrencyDataByPositions(engine, currency);
        }
      },
    ),
  ],
  [
    NS_TTRecs_RecType.rtSumOPData,
    initialLoad(Load.totals, TrRec_SumOPData, addProfitTotal, (engine) =>
      engine.onProcess(appEvent(ClOperType.eSumOpenPositions)),
    ),
  ],
  [
    NS_TTRecs_RecType.rtCatInstrDict,
    initialLoad(
      Load.categories,
      TrRec_CatInstrDict,
      (engine, record) => engine.storage.addCatInstr(record),
      (engine) => engine.whileCurrent(saveCatInstrDictionary(engine)),
      (model) => model.instr_categories_ver,
    ),
  ],
  [
    NS_TTRecs_RecType.rtCatInstrLink,
    initialLoad(
      Load.categoryLinks,
      TrRec_CatInstrLink,
      (engine, record) => engine.storage.addCatInstrLink(record),
      (engine) => engine.whileCurrent(saveCatInstrLinks(engine)),
      (model) => model.instr_category_links_ver,
    ),
  ],
  [NS_TTRecs_RecType.rtGraphBar, onChartBars],
  [
    NS_TTRecs_RecType.rtAccHist4,
    history(
      TrRec_TTAccHist4,
      (model, record) => model.addAccHistory(record),
      ClOperType.eAccountHistory,
      "stopLoadingAH",
    ),
  ],
  [
    NS_TTRecs_RecType.rtOrdHist4,
    (engine, packet, request) =>
      (packet.operId === NO_REQUEST ? workingOrders : orderHistory)(engine, packet, request),
  ],
  [NS_TTRecs_RecType.rtTTMoneyBackReq2, onWithdrawals],
]);

/**
 * Keeps the profit with its instrument and adds it to the account's. An instrument that the
 * dictionary lacks counts in neither.
 */
function addProfitTotal({ storage }: Engine, record: TrRec_SumOPData): void {
  const currency = storage.currencies.get(record.currency);
  if (!currency) return;
  const { margin } = storage;
  const profit = record.PL_VB;
  // An unknown profit is stored as well, so the instrument does not keep an outdated one; it is
  // just not added up.
  currency.profitLossBalTotal = profit;
  if (volumeIs_NL(profit)) return;
  // The null marker is no number to add to, so the first profit replaces it: null, then 30, then
  // 30 - 10 = 20.
  margin.profitLoss = volumeIs_NL(margin.profitLoss) ? profit : margin.profitLoss + profit;
}

/** Without its request the chart has moved on to another instrument or timeframe. */
async function onChartBars(engine: Engine, packet: TranRecsPacket, request: TRequest): Promise<void> {
  if (!request.valid()) return;
  // The records do not name their instrument here; the request kept its id in Reserved.
  const objectId = request.Reserved as InstrumentId;
  for (const record of records(packet, TrRec_GraphBar)) engine.storage.addGraphBar(objectId, record);
  // The newest bar waits until the whole history is stored.
  if (packet.last) formNewestBar(engine, objectId);
  // Raised for each packet, so a chart can fill up step by step; extra is 1 on the last.
  await engine.onProcess(appEvent(ClOperType.eGraphHistory, { objectId, extra: Number(packet.last) }));
}

/**
 * The records are not read. The first event answers the request under its own type and operId, the
 * second tells of withdrawals in general.
 */
async function onWithdrawals(engine: Engine, _packet: TranRecsPacket, request: TRequest): Promise<void> {
  if (!request.valid()) return;
  await engine.onProcess(appEvent(request.Type, { operId: request.OperId }));
  await engine.onProcess(appEvent(ClOperType.eWithdrawals));
}

/** A request is done. Only the end of a quote subscription has something to do here. */
export async function onTr_OperConfirm(engine: Engine, message: TranOperConfirm): Promise<void> {
  const { OperId: operId, Type, Reserved2 } = engine.getRequest(message.operId);
  if (Type !== ClOperType.eQuoteUnSubscribe) return;
  // This kind of request keeps the instrument's id in Reserved2, where a chart request uses
  // Reserved.
  const objectId = Reserved2 as InstrumentId;
  const currency = engine.storage.currencies.get(objectId);
  // Has to precede the check below, or this instrument could itself still count as waiting.
  if (currency) currency.subscrState = eUnSubscribed;
  const isLast = !isAnyInState(engine, ePreUnSubscribe);
  // Saves the dictionary once for a group of instruments: with three waiting, the first two
  // confirmations save nothing and the third does.
  if (isLast) await engine.whileCurrent(saveCurrencyDictionary(engine));
  await engine.onProcess(appEvent(ClOperType.eQuoteUnSubscribe, { operId, objectId }));
  // A second event without an objectId says that no instrument is waiting any longer.
  if (isLast) await engine.onProcess(appEvent(ClOperType.eQuoteUnSubscribe, { operId }));
}
