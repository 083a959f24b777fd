import type { FunctionComponent } from "react";
import type { ChartListProps, GObjectDialogProps, IndicatorDialogProps } from "./ChartHost";

interface ModalScreens {
  gobjects?: FunctionComponent<ChartListProps>;
  gobject?: FunctionComponent<GObjectDialogProps>;
  add_indicators?: FunctionComponent<ChartListProps>;
  edit_indicators?: FunctionComponent<ChartListProps>;
  indicator?: FunctionComponent<IndicatorDialogProps>;
}

/** What the chart page shows over itself. */
export const modalScreens: ModalScreens = {
  // gobjects: GObjectListView,
  // gobject: the dialog of any object,
  //
  // add_indicators: AddIndicatorView,
  // edit_indicators: IndicatorsView,
  // indicator: the dialog of any indicator,
};
