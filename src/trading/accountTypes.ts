import { QB_ACCTYPE_ID_NONE, TAutoAccountType } from "#/core/enums";
import { loadString } from "#/core/strings";

export interface TAccountTypeInfo {
  /** As the server knows it; 0 for none. Demo and real accounts count separately. */
  readonly id: number;
  readonly name: string;
  /** A leverage of n stands for 1:n. */
  readonly leverage_min: number;
  readonly leverage_max: number;
  /** Proposed when none is chosen. */
  readonly leverage_def: number;
}

type Row = readonly [id: number, name: string, leverage_max: number];

const USUAL_LEVERAGE = 100;

const demoTypes: readonly Row[] = [
  [1, "IDS_ACCTYPE_ID_DEMO_FIXED", 400],
  [2, "IDS_ACCTYPE_ID_DEMO_FLOATING", 400],
  [3, "IDS_ACCTYPE_ID_DEMO_FIXED", 400],
  [4, "IDS_ACCTYPE_ID_DEMO_FLOATING", 400],
];

const realTypes: readonly Row[] = [
  [1, "IDS_ACCTYPE_ID_REAL_BEGINNER_FIXED", 400],
  [2, "IDS_ACCTYPE_ID_REAL_STANDARD_FIXED", 200],
  [4, "IDS_ACCTYPE_ID_REAL_BEGINNER_FLOATING", 400],
  [5, "IDS_ACCTYPE_ID_REAL_STANDARD_FLOATING", 200],
  [6, "IDS_ACCTYPE_ID_REAL_BEGINNER_FIXED", 400],
  [7, "IDS_ACCTYPE_ID_REAL_STANDARD_FIXED", 200],
  [8, "IDS_ACCTYPE_ID_REAL_BEGINNER_FLOATING", 400],
  [9, "IDS_ACCTYPE_ID_REAL_STANDARD_FLOATING", 200],
  [11, "IDS_ACCTYPE_ID_REAL_BEGINNER_FIXED", 400],
  [12, "IDS_ACCTYPE_ID_REAL_STANDARD_FIXED", 200],
  [13, "IDS_ACCTYPE_ID_REAL_BEGINNER_FLOATING", 400],
  [14, "IDS_ACCTYPE_ID_REAL_STANDARD_FLOATING", 200],
];

const inCurrentLanguage = ([id, name, leverage_max]: Row): TAccountTypeInfo => ({
  id,
  name: loadString(name),
  leverage_min: 1,
  leverage_max,
  leverage_def: USUAL_LEVERAGE,
});

const noType = (leverage_max: number, leverage_def: number): TAccountTypeInfo => ({
  id: QB_ACCTYPE_ID_NONE,
  name: "",
  leverage_min: 1,
  leverage_max,
  leverage_def,
});

/** The broker's account types, named in the language that is current when the table is made. */
export class TTTradeInfo {
  readonly accountTypeInfo_Demo = demoTypes.map(inCurrentLanguage);
  readonly accountTypeInfo_Real = realTypes.map(inCurrentLanguage);

  private list(kind: TAutoAccountType): readonly TAccountTypeInfo[] {
    if (kind === TAutoAccountType.aatDemo) return this.accountTypeInfo_Demo;
    return kind === TAutoAccountType.aatReal ? this.accountTypeInfo_Real : [];
  }

  AccountTypeInfoGetByIdx(kind: TAutoAccountType, index: number): TAccountTypeInfo {
    return this.list(kind)[index] ?? noType(1, 1);
  }

  /** A type that is not there has the id 0 and the widest limits. */
  AccountTypeInfoFindByID(kind: TAutoAccountType, id: number): TAccountTypeInfo {
    return this.list(kind).find((type) => type.id === id) ?? noType(400, 0);
  }

  static AccountTypeGetCount(kind: TAutoAccountType): number {
    if (kind === TAutoAccountType.aatDemo) return demoTypes.length;
    return kind === TAutoAccountType.aatReal ? realTypes.length : 0;
  }
}
