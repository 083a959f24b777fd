/*
 * Turns the order records held in the kernel's storage into flat display rows, and describes how
 * their history is filtered, requested, drawn and sorted. Data passes from a stored record through
 * toRow to drawCard and to the sort getters, which read the finished row and never the record. The
 * filter's settings keys link its fields to the request: what is kept under a key there is read
 * back under the same key when the broker is asked. The chosen sort is kept apart from the filter,
 * as one signed number.
 */
import type { Kernel } from "#/connection/Kernel";
import * as names from "#/connection/settings/names";
import { toOCO, toOrderType, toReference } from "#/core/descriptions";
import { ClOperType, TOrdDuration, TOrdState, TOrdSubtype, TOrdType } from "#/core/enums";
import { fromNumber1, fromVolume, toDateTime, toPrice2 } from "#/core/format";
import { _LONG_NULL_, _SHORT_NULL_, intIs_NL, rateIs_NL, volumeIs_NL } from "#/core/nulls";
import { getSettingInt, setSettingInt } from "#/core/settings";
import { loadString } from "#/core/strings";
import type { TOrdHistory } from "#/protocol/model/histories";
import { Lock } from "#/trading/dialog/Lock";
import { PointsText } from "#/trading/prices/PointsText";
import { AtPrice, Card, Deal, Figure, Line } from "./Card";
import { timeOf } from "./filter";
import type { HistoryKind } from "./kind";

const { otActivation, otOCO, otPending, otPosition } = TOrdType;

/**
 * Each id is paired with its label key, and the filter offers the types in this order.
 */
const TYPES = [
  [otActivation, "IDS_ACTIVATION"],
  [otOCO, "IDS_OCO"],
  [otPending, "IDS_PENDING"],
  [otPosition, "IDS_POSITION"],
] as const;

const FINAL_STATES = [
  TOrdState.osDeleted_byVol,
  TOrdState.osDeleted_byMargin,
  TOrdState.osChanged,
  TOrdState.osDeleted_byTimeout,
  TOrdState.osDeleted_byUser,
  TOrdState.osCancelled,
  TOrdState.osCompleted,
];

/**
 * A lookup that may miss: toRow puts an empty key in place of a duration that is not listed here.
 */
const DURATIONS: Readonly<Record<number, string>> = {
  [TOrdDuration.odDaily]: "IDS_DAILY",
  [TOrdDuration.odGTC]: "IDS_GTC",
};

/**
 * Null markers are settled here, so that drawCard can test fields by truthiness: an invalid id
 * becomes an empty text, a null price false, a null volume 0. Where a sort needs a number, the row
 * carries it beside the formatted text, as order beside number and closeTime beside closed,
 * because formatted texts would not sort by size.
 */
function toRow(record: TOrdHistory, kernel: Kernel) {
  const { storage } = kernel;
  const { idCurrency, idOrder, type, subType, priceABS, vol1ABS, trlStopDist, boundDealId } = record;
  const smallDigits = storage.getCurrencySmallDigCount(idCurrency);
  const [head, small] = toPrice2(priceABS, storage.getCurrencyDecDigCount(idCurrency), smallDigits);
  // A trigger gets neither a deal nor a lock on its card.
  const isTrigger = type === otActivation && subType === TOrdSubtype.osbtFirst;
  // Position orders of either subtype count as exits, pending ones only in their second subtype.
  // Exits keep their deal but show no lock.
  const isExit = type === otPosition || (type === otPending && subType === TOrdSubtype.osbtSecond);
  const orderType = toOrderType(type, subType, record.stop);
  // Stop or limit comes first, then the duration. A record without stop and with odGTC loads
  // IDS_LIMIT and IDS_GTC, and the type line reads order type, limit, duration, divided by commas.
  // Empty pieces are filtered out before joining, so no stray comma remains.
  const terms = [record.stop ? "IDS_STOP" : "IDS_LIMIT", DURATIONS[record.duration] ?? ""].map(loadString);
  // The tuple type lets the same four arguments be spread into both toReference and toOCO.
  const links = [type, subType, record.linkedOrderId1.get(), record.linkedOrderId2.get()] as const;
  return {
    index: record.index,
    currency: idCurrency,
    instrument: storage.getCurrencyName(idCurrency),
    order: idOrder.valid() ? idOrder.get() : 0,
    number: idOrder.valid() ? fromNumber1(idOrder.get()) : "",
    recType: kernel.toOrderState(record.state),
    orderType,
    type: [orderType, ...terms].filter(Boolean).join(", "),
    /** An activation's first leg makes no deal. */
    deal: !isTrigger && { buy: record.buy, volume: fromVolume(vol1ABS) },
    amount: volumeIs_NL(vol1ABS) ? 0 : vol1ABS,
    enableLock: !isTrigger && !isExit,
    isLocked: record.lock,
    price: !rateIs_NL(priceABS) && ([head, "", small] as const),
    trailing: !intIs_NL(trlStopDist) && trlStopDist > 0 && { points: trlStopDist, smallDigits },
    placed: toDateTime(record.timeSet),
    activated: toDateTime(record.timeAct),
    closed: toDateTime(record.timeClose),
    closeTime: record.timeClose.get(),
    reference: toReference(...links),
    oco: toOCO(...links),
    boundDealId: boundDealId.valid() ? fromNumber1(boundDealId.get()) : "",
  };
}

/**
 * Derived from toRow, so a field added or renamed there is checked at once in drawCard and in the
 * sorts.
 */
type OrderRow = ReturnType<typeof toRow>;

/**
 * An empty text is returned as it is, and React draws nothing for it, so the label vanishes
 * together with its value.
 */
const labelled = (label: string, text: string) =>
  text && (
    <>
      {loadString(label)} <Figure text={text} />{" "}
    </>
  );

/**
 * Deal, price and trailing are either false or ready to be passed on as props, which is why each
 * is tested before it is spread or handed over.
 */
function drawCard(row: OrderRow, select: () => void) {
  const { deal, price, trailing, reference, oco } = row;
  return (
    <Card
      instrument={row.instrument}
      head={
        <>
          {deal && <Deal {...deal} />} {price && <AtPrice parts={price} />}
        </>
      }
      select={select}
    >
      <Line start={<Figure text={row.closed} />} end={<bdi>{row.recType}</bdi>} />
      <Line
        start={<Figure text={row.number} />}
        end={
          <>
            {row.type} {row.enableLock && <Lock on={row.isLocked} />}
          </>
        }
      />
      <Line
        start={labelled("IDS_PL", row.placed)}
        end={trailing && <PointsText {...trailing} prefix={`${loadString("IDS_TSD_QUOTES")} `} />}
      />
      <Line start={labelled("IDS_ACT", row.activated)} />
      <Line
        start={
          (reference || oco) && (
            <>
              {labelled("IDS_REF", reference)}
              {labelled("IDS_OCO_", oco)}
            </>
          )
        }
        end={labelled("IDS_POS_NUMBER", row.boundDealId)}
      />
    </Card>
  );
}

/** Orders, and what became of them. */
export const orderHistory: HistoryKind<OrderRow> = {
  name: "orders",
  titles: {
    notLoaded: "IDS_ORDHISTORY",
    loading: "IDS_ORDHISTORY_L",
    complete: "IDS_ORDHISTORY_T",
    interrupted: "IDS_ORDHISTORY_E",
  },
  filter: {
    title: "IDS_ORDERS_HISTORY_FILTER",
    ranges: [
      {
        from: { key: names.REG_ORDHIST_CREATEDATE_FROM, label: "IDS_PLACED_FROM_FIELD" },
        to: { key: names.REG_ORDHIST_CREATEDATE_TO, label: "IDS_PLACED_TO_FIELD" },
      },
      {
        from: { key: names.REG_ORDHIST_ACTIVEDATE_FROM, label: "IDS_ACTIVATED_FROM_FIELD" },
        to: { key: names.REG_ORDHIST_ACTIVEDATE_TO, label: "IDS_ACTIVATED_TO_FIELD" },
      },
      {
        from: { key: names.REG_ORDHIST_CLOSEDATE_FROM, label: "IDS_CLOSED_FROM_FIELD" },
        to: { key: names.REG_ORDHIST_CLOSEDATE_TO, label: "IDS_CLOSED_TO_FIELD" },
        isToday: true,
      },
    ],
    masks: [
      {
        key: names.REG_ORDHIST_TYPES,
        title: "IDS_ORDER_TYPES",
        initial: _LONG_NULL_,
        // A function, so the labels are loaded when the filter asks for them and not when the
        // module is first evaluated.
        items: () => TYPES.map(([id, label]) => ({ id, label: loadString(label) })),
      },
      {
        key: names.REG_ORDHIST_STATES,
        title: "IDS_RECORDTYPES",
        initial: _SHORT_NULL_,
        items: (kernel) => FINAL_STATES.map((id) => ({ id, label: kernel.toOrderState(id) })),
      },
    ],
    keys: {
      firstLoad: names.REG_ORDHIST_FIRST_LOAD,
      isLastChecked: names.REG_ORDHIST_LAST_CHECKED,
      last: names.REG_ORDHIST_LAST,
    },
    takesDateOffline: true,
  },
  firstConnection: "first_oh_connection",
  resumesFilter: true,

  // The three date ranges and two masks are read under the keys that the filter above declares. A
  // key changed in one place only would leave its field without effect on the request.
  request: (root, filter, lastCount) =>
    root.requestOrderHistory({
      setFrom: timeOf(filter, names.REG_ORDHIST_CREATEDATE_FROM),
      setTo: timeOf(filter, names.REG_ORDHIST_CREATEDATE_TO),
      activatedFrom: timeOf(filter, names.REG_ORDHIST_ACTIVEDATE_FROM),
      activatedTo: timeOf(filter, names.REG_ORDHIST_ACTIVEDATE_TO),
      closedFrom: timeOf(filter, names.REG_ORDHIST_CLOSEDATE_FROM),
      closedTo: timeOf(filter, names.REG_ORDHIST_CLOSEDATE_TO),
      types: filter.values[names.REG_ORDHIST_TYPES],
      states: filter.values[names.REG_ORDHIST_STATES],
      lastCount,
    }),
  stop: "stopLoadingOHistory",
  event: ClOperType.eOrderHistory,
  showsPart: false,
  // Builds new rows from the whole stored history on each call, in the order in which the storage
  // yields its records.
  buildData: (kernel) => ({
    rows: Array.from(kernel.storage.ordhistories.values(), (record) => toRow(record, kernel)),
  }),
  drawCard,

  sorts: [
    ["IDS_ORDER_ID", (row) => row.order],
    ["IDS_DATETIME", (row) => row.closeTime],
    ["IDS_RECORDTYPE", (row) => row.recType],
    ["IDS_ORDER_TYPE", (row) => row.orderType],
    ["IDS_VOLUME", (row) => row.amount],
    ["IDS_CURRENCY", (row) => row.instrument],
  ],
  // One stored number: the sort counted from 1, negative when it is turned round.
  async loadSort(section) {
    // Nothing stored yet reads as 1, which is the first sort, direct. A stored -3 gives index 2
    // turned round. The index points into sorts, so reordering that list changes the meaning of
    // numbers already saved.
    const signed = await getSettingInt(section, names.REG_ORDHIST_SORT_INDEX, 1);
    return { index: Math.abs(signed) - 1, direct: signed > 0 };
  },
  // The inverse of loadSort. Counting from 1 gives the first sort a sign too: index 0 turned round
  // is saved as -1, whereas 0 could not be told from its negative.
  saveSort: (section, { index, direct }) =>
    setSettingInt(section, names.REG_ORDHIST_SORT_INDEX, direct ? index + 1 : -(index + 1)),
};
