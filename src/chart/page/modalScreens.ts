/*
 * Maps each screen name to the component that renders it, so that a screen can be opened by its
 * key. The map holds no state; its interface ties each key to the props that its component gets.
 */
import type { FunctionComponent } from "react";
import { GObjectListView } from "#/chart/dialogs/GObjectListView";
import { ObjectDialogView } from "#/chart/dialogs/ObjectDialogView";
import { AddIndicatorView } from "#/chart/indicatorDialogs/AddIndicatorView";
import { IndicatorsView } from "#/chart/indicatorDialogs/IndicatorsView";
import { IndicatorSettingsView } from "#/chart/indicatorDialogs/settings/IndicatorSettingsView";
import type { ChartListProps, GObjectDialogProps, IndicatorDialogProps } from "./ChartHost";

/**
 * A key without a component in the map below does not compile.
 */
interface ModalScreens {
  gobjects: FunctionComponent<ChartListProps>;
  gobject: FunctionComponent<GObjectDialogProps>;
  add_indicators: FunctionComponent<ChartListProps>;
  edit_indicators: FunctionComponent<ChartListProps>;
  indicator: FunctionComponent<IndicatorDialogProps>;
}

/** What the chart page shows over itself. */
export const modalScreens: ModalScreens = {
  gobjects: GObjectListView,
  gobject: ObjectDialogView,
  add_indicators: AddIndicatorView,
  edit_indicators: IndicatorsView,
  indicator: IndicatorSettingsView,
};
