/*
 * Describes the account history to the generic history screen: what to ask the server for, how to
 * turn the records into rows, and how to draw, sort and filter them. After a load `buildData`
 * passes each stored record through `toRow`, which does the formatting once, and `drawCard` later
 * works from that row alone. Deals and balance operations share one row type, told apart by
 * `isDeal`.
 */
import type { Kernel } from "#/connection/Kernel";
import * as names from "#/connection/settings/names";
import { ClOperType } from "#/core/enums";
import { fromNumber, fromNumber1, fromVolume, toDateTime } from "#/core/format";
import { _LONG_NULL_, intIs_NL, isVolZero, volumeIs_NL } from "#/core/nulls";
import { getSettingBool, getSettingInt, setSettingBool, setSettingInt } from "#/core/settings";
import { loadString } from "#/core/strings";
import type { TAccHistory } from "#/protocol/model/histories";
import { Lock } from "#/trading/dialog/Lock";
import { priceParts } from "#/trading/prices/prices";
import { isolated } from "#/trading/texts";
import { AtPrice, Card, Deal, Figure, Line } from "./Card";
import { timeOf } from "./filter";
import type { HistoryKind } from "./kind";

const UNKNOWN = "???";

/**
 * Keeps numbers for sorting (`time`, `amount`) beside the texts for drawing. A deal's volume loses
 * its sign, since `buy` already tells the side; a balance operation keeps it, as in "-500.00".
 */
function toRow(record: TAccHistory, kernel: Kernel) {
  const { idCurrency, volume1, volume2, reference, descr } = record;
  const hasInstrument = !intIs_NL(idCurrency);
  const currency = kernel.getCurrency(idCurrency);
  // Without an instrument the row is named by the record's `idValuta`. If the lookup gives nothing
  // valid, the name is "???".
  const named = hasInstrument ? currency : kernel.storage.getValuta(record.idValuta);
  const isDeal = !kernel.isBalanceOperation(record.type);
  // A null volume counts as 0, so it can neither distort the total nor upset the sort by volume.
  const amount = volumeIs_NL(volume1) ? 0 : volume1;
  // A nonzero `amount` rules out both a null volume and a division by zero in the price. With
  // volume1 = -2000 and volume2 = 2469.12 the price is -2469.12 / -2000 = 1.23456.
  const hasPrice = isDeal && hasInstrument && amount !== 0 && !volumeIs_NL(volume2);
  return {
    index: record.index,
    currency: hasInstrument ? idCurrency : undefined,
    instrument: named.valid() ? named.name : UNKNOWN,
    type: kernel.toStringAH(record.type),
    time: record.dttm.get(),
    date: toDateTime(record.dttm),
    /** Otherwise a balance operation. */
    isDeal,
    buy: volume1 > 0,
    amount,
    volume: fromVolume(isDeal ? Math.abs(volume1) : volume1),
    isLocked: record.lock,
    price: hasPrice && priceParts(-volume2 / volume1, currency),
    deal: record.idDeal.valid() ? fromNumber1(record.idDeal.get()) : "",
    ref: reference && ` (${loadString("IDS_REF")} ${isolated(reference)})`,
    ord: record.idOrder.valid() ? `${loadString("IDS_ORD")} ${fromNumber(record.idOrder.get())}` : "",
    descr: descr && `${loadString("IDS_DETAILS")} ${isolated(descr)}`,
  };
}

type AccountRow = ReturnType<typeof toRow>;

/**
 * The type stands at the end of the first line unless a price takes that place; then it moves down
 * beside the lock. Only deals can have a price, so a balance operation shows its type once, above.
 */
function drawCard(row: AccountRow, select: () => void) {
  const type = <bdi>{row.type}</bdi>;
  return (
    <Card
      instrument={row.instrument}
      head={row.isDeal ? <Deal buy={row.buy} volume={row.volume} /> : <Figure text={row.volume} />}
      select={select}
    >
      <Line start={<Figure text={row.date} />} end={row.price ? <AtPrice parts={row.price} /> : type} />
      <Line
        start={
          <>
            <Figure text={row.deal} />
            {row.ref}
          </>
        }
        end={
          row.isDeal && (
            <>
              <Lock on={row.isLocked} /> {row.price && type}
            </>
          )
        }
      />
      <Line start={row.ord} />
      <Line start={row.descr} />
    </Card>
  );
}

/** Deals and changes of the balance. */
export const accountHistory: HistoryKind<AccountRow> = {
  name: "account",
  titles: {
    notLoaded: "IDS_ACCHISTORY",
    loading: "IDS_ACCHISTORY_L",
    complete: "IDS_ACCHISTORY_T",
    interrupted: "IDS_ACCHISTORY_E",
  },
  filter: {
    title: "IDS_ACCOUNT_HISTORY_TITLE",
    ranges: [
      {
        from: { key: names.REG_ACCHIST_DATE_FROM, label: "IDS_FROM_FIELD" },
        to: { key: names.REG_ACCHIST_DATE_TO, label: "IDS_TO_FIELD" },
        isToday: true,
      },
    ],
    masks: [
      {
        key: names.REG_ACCHIST_TYPES,
        title: "IDS_TYPES_FIELD",
        initial: _LONG_NULL_,
        // Types with "QMO" in their name are not offered. `MultiSelect` builds its mask from
        // listed items only, so a mask taken from this list lacks their bits.
        items: ({ storage }) =>
          [...storage.ah_types.values()]
            .filter((type) => !type.strName.includes("QMO"))
            .map((type) => ({ label: type.strName, id: type.filterMask })),
      },
    ],
    keys: {
      firstLoad: names.REG_ACCHIST_FIRST_LOAD,
      isLastChecked: names.REG_ACCHIST_LAST_CHECKED,
      last: names.REG_ACCHIST_LAST,
    },
    takesDateOffline: false,
  },
  firstConnection: "first_ac_connection",
  resumesFilter: false,

  // The count comes as an argument of its own; `filter.last` and `filter.isLastChecked` are not
  // looked at here.
  request: (root, filter, lastCount) =>
    root.requestAccountHistory(
      timeOf(filter, names.REG_ACCHIST_DATE_FROM),
      timeOf(filter, names.REG_ACCHIST_DATE_TO),
      filter.values[names.REG_ACCHIST_TYPES],
      lastCount,
    ),
  stop: "stopLoadingAHistory",
  event: ClOperType.eAccountHistory,
  showsPart: true,
  // Reads whatever the model holds at the moment of the call, so the records must be in place
  // before it.
  buildData(kernel) {
    const rows = Array.from(kernel.storage.acchistories.values(), (record) => toRow(record, kernel));
    // Deals are left out: the total sums balance operations alone.
    const total = rows.reduce((sum, row) => (row.isDeal ? sum : sum + row.amount), 0);
    // Amounts that cancel out must not leave "-0.00".
    return { rows, total: isVolZero(total) ? 0 : total };
  },
  drawCard,

  sorts: [
    ["IDS_DEALID", (row) => -row.index],
    ["IDS_DATETIME", (row) => row.time],
    ["IDS_RECORDTYPE", (row) => row.type],
    ["IDS_VOLUME", (row) => Math.abs(row.amount)],
    ["IDS_INSTR", (row) => row.instrument],
  ],
  // A login without saved settings gets the first sort in direct order. Its key is the negated
  // index, so the record with the highest index comes first.
  loadSort: async (section) => ({
    index: await getSettingInt(section, names.REG_ACCHIST_SORT_INDEX, 0),
    direct: await getSettingBool(section, names.REG_ACCHIST_SORT_ORDER, true),
  }),
  // The two settings are written side by side; the promise fulfils once both are stored.
  saveSort: (section, { index, direct }) =>
    Promise.all([
      setSettingInt(section, names.REG_ACCHIST_SORT_INDEX, index),
      setSettingBool(section, names.REG_ACCHIST_SORT_ORDER, direct),
    ]),
};
