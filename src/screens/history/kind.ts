import type { ReactNode } from "react";
import type { HistoryName, Root } from "#/app/kit/root";
import type { Kernel } from "#/connection/Kernel";
import type { ClOperType } from "#/core/enums";
import type { InstrumentId, OperId } from "#/core/ids";
import type { Filter, FilterFields } from "./filter";

/** A record as it is shown. It needs the model no more, which the next load or connection empties. */
export interface Row {
  /** Its place in the server's answer. */
  readonly index: number;
  /** What its menu acts on. */
  readonly currency: InstrumentId | undefined;
  readonly instrument: string;
}

export interface Sort {
  /** Into the history's `sorts`. */
  readonly index: number;
  readonly direct: boolean;
}

/** All in which the two histories differ. Titles and labels are keys of texts. */
export interface HistoryKind<R extends Row> {
  readonly name: HistoryName;
  readonly titles: Readonly<Record<"notLoaded" | "loading" | "complete" | "interrupted", string>>;
  readonly filter: FilterFields;
  /** Set by every logon of the user: the history then opens on its filter. */
  readonly firstConnection: "first_ac_connection" | "first_oh_connection";
  /** A filter that a lost line has closed comes back with the line. Otherwise the history is loaded then. */
  readonly resumesFilter: boolean;

  request(root: Root, filter: Filter, lastCount: number): OperId;
  readonly stop: "stopLoadingAHistory" | "stopLoadingOHistory";
  /** Ends a load. */
  readonly event: ClOperType;
  /** A stopped or refused load shows what has come. Otherwise the rows of the load before stay. */
  readonly showsPart: boolean;
  buildData(kernel: Kernel): { rows: R[]; total?: number };
  drawCard(row: R, select: () => void): ReactNode;

  /** In direct order the least key comes first. */
  readonly sorts: readonly (readonly [label: string, key: (row: R) => number | string])[];
  loadSort(section: string): Promise<Sort>;
  saveSort(section: string, sort: Sort): Promise<unknown>;
}
