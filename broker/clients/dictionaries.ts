import { TOrdState } from "#/core/enums";
import { TVersion } from "#/core/version";
import { ByteBuffer } from "#/protocol/codec";
import { crc32, type Transaction } from "#/protocol/frame";
import {
  OptionalData,
  ResultTexts,
  TranTTAnswer,
  TrRec_CatInstrDict,
  TrRec_CatInstrLink,
  TrRec_CurDict3,
  TrRec_ValDict2,
} from "#/protocol/messages";
import { NS_TTRecs_RecType } from "#/protocol/types";
import { ASSETS, attributesOf, CATEGORIES, type Instrument } from "../market/instruments";
import { ENTRY_TYPES, filterOf, RESULT_TEXTS } from "../trading/refusals";

/** A list that clients keep; they need it again only when its version changes. */
export interface Dictionary {
  readonly recType: NS_TTRecs_RecType;
  /** What announces it in the login answer. */
  readonly bit: OptionalData;
  readonly version: TVersion;
  readonly records: readonly Transaction[];
}

/** Whatever changes in the content changes the version, and nothing else does. */
function versionOf(records: readonly Transaction[]): TVersion {
  const content = new ByteBuffer(records.reduce((size, record) => size + record.bodySize(), 0));
  for (const record of records) record.writeBody(content);
  const version = new TVersion();
  version.put(crc32(content.array()));
  return version.isNone() ? new TVersion() : version;
}

const dictionary = (
  recType: NS_TTRecs_RecType,
  bit: OptionalData,
  records: readonly Transaction[],
): Dictionary => ({ recType, bit, records, version: versionOf(records) });

/** In the order in which they are sent. */
export function makeDictionaries(instruments: readonly Instrument[]): readonly Dictionary[] {
  return [
    dictionary(
      NS_TTRecs_RecType.rtValDict2,
      OptionalData.valDict,
      ASSETS.map(({ id, code, name }) => new TrRec_ValDict2({ Id: id, Name: name, ShortName: code })),
    ),
    dictionary(
      NS_TTRecs_RecType.rtCurDict3,
      OptionalData.curDict,
      instruments.map(
        (instrument) =>
          new TrRec_CurDict3({
            IdCurrency: instrument.id,
            IdValuta1: instrument.base.id,
            IdValuta2: instrument.quote.id,
            DecDigCount_: instrument.digits,
            BigDigCount: 2,
            SmallDigCount: instrument.digits === 5 || instrument.digits === 3 ? 1 : 0,
            Leverage_f: instrument.leverage,
            MinDealVolume: instrument.minVolume,
            MaxDealVolume: instrument.maxVolume,
            Attributes: attributesOf(instrument),
            LotSizeTypical: instrument.lot,
            Name: instrument.name,
            FullName: `${instrument.base.name} / ${instrument.quote.name}`,
          }),
      ),
    ),
    dictionary(
      NS_TTRecs_RecType.rtCatInstrDict,
      OptionalData.catInstrDict,
      CATEGORIES.map(
        ({ id, parent, name }) => new TrRec_CatInstrDict({ Id: id, ParentId: parent, Name: name }),
      ),
    ),
    dictionary(
      NS_TTRecs_RecType.rtCatInstrLink,
      OptionalData.catInstrLinks,
      instruments.map(({ id, category }) => new TrRec_CatInstrLink({ ObjId: id, CategoryId: category })),
    ),
  ];
}

/** The lists that stand in the login answer itself. The broker speaks English to everybody. */
const { TAHType, TOHTypeEx } = TranTTAnswer;

export const ENTRY_TYPE_LIST = ENTRY_TYPES.map(
  ({ id, attributes, name }, i) =>
    new TAHType({ Id: id, FilterMask: filterOf(id), Attributes: attributes, IconNum: i, strName: name }),
);
export const ENTRY_TYPES_VERSION = versionOf(ENTRY_TYPE_LIST);

export const ORDER_TYPE_LIST = [
  new TOHTypeEx({ Id: TOrdState.osWait, strName: "Working" }),
  new TOHTypeEx({ Id: TOrdState.osCompleted, strName: "Executed" }),
];
export const ORDER_TYPES_VERSION = versionOf(ORDER_TYPE_LIST);

const texts = new ResultTexts({ keys: new Map(RESULT_TEXTS) });
export const RESULTS_VERSION = versionOf([texts]);
export const resultTextsIn = (language: number) =>
  new ResultTexts({ dv: RESULTS_VERSION, LCID: language, keys: texts.keys });
