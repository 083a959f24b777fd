/*
 * Holds the reference entries that the storage keeps in maps by id or in a list. An entry is
 * filled by `set` from a server message, or by `load` from a cached line that `save` made earlier.
 * Both cache methods pass the class's own `CACHED` list to the shared helpers, so writing and
 * reading agree on the fields.
 */
import type { InstrumentId } from "#/core/ids";
import { _LONG_NULL_, intIs_NL } from "#/core/nulls";
import type { TranTTAnswer } from "#/protocol/messages/answer";
import type { TrRec_CatInstrDict, TrRec_CatInstrLink, TrRec_ValDict2 } from "#/protocol/messages/records";
import { readLine, writeLine } from "./cache";

/** A currency of accounts and instruments. */
export class TValuta {
  /**
   * `save` and `load` both go by this list: a field added to the class does not reach the cache
   * until it is named here too.
   */
  private static readonly CACHED = ["id", "name", "shortName"] as const;

  id = _LONG_NULL_;
  name = "";
  shortName = "";

  /**
   * Copies a fresh instance's defaults over this one, so references to the object stay good and a
   * new field is reset without a change here.
   */
  empty(): void {
    Object.assign(this, new TValuta());
  }

  /**
   * False until an id is set; this tells a hit from the shared unfilled entry that a failed lookup
   * gives.
   */
  valid(): boolean {
    return !intIs_NL(this.id);
  }

  set(record: TrRec_ValDict2): void {
    this.id = record.Id;
    this.name = record.Name;
    this.shortName = record.ShortName;
  }

  save(): string {
    return writeLine(this, TValuta.CACHED);
  }

  load(line: string): boolean {
    return readLine(this, TValuta.CACHED, line);
  }
}

/** A node of the tree by which instruments are browsed. */
export class TCatInstr {
  private static readonly CACHED = ["id", "parentId", "name", "descr", "descrURL"] as const;

  id = _LONG_NULL_;
  parentId = _LONG_NULL_;
  name = "";
  descr = "";
  descrURL = "";

  empty(): void {
    Object.assign(this, new TCatInstr());
  }

  valid(): boolean {
    return !intIs_NL(this.id);
  }

  set(record: TrRec_CatInstrDict): void {
    this.id = record.Id;
    this.parentId = record.ParentId;
    this.name = record.Name;
    this.descr = record.Descr;
    this.descrURL = record.DescrURL;
  }

  save(): string {
    return writeLine(this, TCatInstr.CACHED);
  }

  load(line: string): boolean {
    return readLine(this, TCatInstr.CACHED, line);
  }
}

/** An instrument's place in a category; it may have several. */
export class TCatInstrLink {
  /**
   * A link has no id of its own: the storage appends links to a list, so one that comes twice
   * stands there twice.
   */
  private static readonly CACHED = ["objId", "categoryId"] as const;

  objId = _LONG_NULL_ as InstrumentId;
  categoryId = _LONG_NULL_;

  empty(): void {
    Object.assign(this, new TCatInstrLink());
  }

  set(record: TrRec_CatInstrLink): void {
    this.objId = record.ObjId;
    this.categoryId = record.CategoryId;
  }

  save(): string {
    return writeLine(this, TCatInstrLink.CACHED);
  }

  load(line: string): boolean {
    return readLine(this, TCatInstrLink.CACHED, line);
  }
}

/** What an entry of the account history can be, named in one language. */
export class TAHType {
  private static readonly CACHED = ["id", "filterMask", "attributes", "iconNum", "strName"] as const;

  /**
   * Starts at 0, not at the null marker, and there is no `valid`: a failed lookup shows id 0 and
   * an empty name.
   */
  id = 0;
  /** Its bit in the type filter of a history request. */
  filterMask = 0;
  /** `TAccHistAttr`. */
  attributes = 0;
  iconNum = 0;
  strName = "";

  /**
   * The argument must stay optional: the storage's cache loader takes the class as a constructor
   * without arguments.
   */
  constructor(type?: TranTTAnswer.TAHType) {
    if (type) this.set(type);
  }

  set(type: TranTTAnswer.TAHType): void {
    this.id = type.Id;
    this.filterMask = type.FilterMask;
    this.attributes = type.Attributes;
    this.iconNum = type.IconNum;
    this.strName = type.strName;
  }

  save(): string {
    return writeLine(this, TAHType.CACHED);
  }

  load(line: string): boolean {
    return readLine(this, TAHType.CACHED, line);
  }
}

/** What an entry of the order history can be; also names order states. */
export class TOHTypeEx {
  private static readonly CACHED = ["id", "attributes", "strName"] as const;

  id = 0;
  attributes = 0;
  strName = "";

  constructor(type?: TranTTAnswer.TOHTypeEx) {
    if (type) this.set(type);
  }

  set(type: TranTTAnswer.TOHTypeEx): void {
    this.id = type.Id;
    this.attributes = type.Attributes;
    this.strName = type.strName;
  }

  save(): string {
    return writeLine(this, TOHTypeEx.CACHED);
  }

  load(line: string): boolean {
    return readLine(this, TOHTypeEx.CACHED, line);
  }
}
