/*
 * Builds the catalogue of indicators as labelled groups. GROUPS fixes which kinds appear and in
 * what order; a kind in no group cannot be picked. Strings and platform are read at each call, so
 * a change of either shows in the next result.
 */
import { TChartType } from "#/chart/enums";
import { loadString } from "#/core/strings";
import { searchText } from "#/core/typedText";
import { platform } from "#/platform";
import { settingsDialogOf } from "./settings/descriptions";

// biome-ignore format: a table
const GROUPS: Readonly<Record<string, readonly TChartType[]>> = {
  IDS_INDICATORS_WILLIAMS: [
    TChartType.eAccelerator, TChartType.eAlligator, TChartType.eAwesome, TChartType.eFractals, TChartType.eGator,
    TChartType.eBW_MFI,
  ],
  IDS_INDICATORS_OSCILLATORS: [
    TChartType.eATR, TChartType.eBollinger, TChartType.eCCI, TChartType.eDeMarker, TChartType.eEnvelopes,
    TChartType.eFRC, TChartType.eIchimoku, TChartType.eMACD, TChartType.eMomentum, TChartType.eParabolic,
    TChartType.eRVI, TChartType.eRSI, TChartType.eStochastic, TChartType.ePercentRange,
  ],
  IDS_INDICATORS_TRENDS: [TChartType.eADX, TChartType.eMovingAverage, TChartType.eOsMA],
  IDS_INDICATORS_VOLUME: [TChartType.eAccumulation, TChartType.eMFI, TChartType.eOBV, TChartType.eVolumes],
};

export interface CatalogueGroup {
  readonly label: string;
  readonly members: readonly { readonly id: TChartType; readonly label: string }[];
}

/** The title of its dialog; that of the volumes is their group's name. */
const labelOf = (kind: TChartType): string =>
  loadString(kind === TChartType.eVolumes ? "IDS_INDICATORS_VOLUMES" : settingsDialogOf(kind).title);

/**
 * An exception for one kind: it is hidden on anything but Android, not just on iOS.
 */
const isOffered = (kind: TChartType): boolean =>
  kind !== TChartType.eAccelerator || platform.device.os === "android";

/** The kinds whose names hold the text, in the groups that have any. */
export function buildItems(filter: string): CatalogueGroup[] {
  // Label and filter both pass through searchText, so "vOl" finds "Volumes". An empty filter is
  // part of every label and keeps them all.
  const wanted = searchText(filter);
  // Only member labels are matched, so "Trends" finds nothing although a group is called that.
  // Groups are dropped last, once their members have been filtered.
  return Object.entries(GROUPS)
    .map(([key, kinds]) => ({
      label: loadString(key),
      members: kinds
        .filter(isOffered)
        .map((id) => ({ id, label: labelOf(id) }))
        .filter(({ label }) => searchText(label).includes(wanted)),
    }))
    .filter(({ members }) => members.length > 0);
}
