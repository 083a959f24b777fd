import type { Root } from "#/app/kit/root";
import type { TChartType } from "#/chart/enums";
import type { IChart } from "#/chart/indicators/IChart";
import type { IGraphObject } from "#/chart/objects/IGraphObject";

export const MOST_INDICATORS = 15;

/** A pane as the lists see it. */
interface ChartPane {
  readonly isChartFrame: boolean;
  readonly gobject_list: readonly IGraphObject[];
  /** Without the price series. A pane below the prices has exactly one. */
  readonly indicators: readonly IChart[];
  getCaption(): string;
}

/**
 * What the chart page does for its lists and dialogs. Every change reaches the view and the store and redraws the
 * page with its open screen. The page closes a list when the line is lost and any screen when another chart is
 * loaded; until then objects and models stay the same ones, also when their order changes.
 */
export interface ChartHost {
  readonly root: Root;
  /** From top to bottom, the price pane first. */
  readonly draw_frames: readonly ChartPane[];
  getCurrencyFullName(): string;

  changeSelectedGObject(gobject: IGraphObject, selected: boolean): void;
  /** Opens its dialog, which changes the object and ends with the object's `applyChanges`. */
  editGObject(gobject: IGraphObject): void;
  deleteGObject(gobject: IGraphObject): void;

  /** Opens the dialog of that model, or of a new one of the kind unless the chart is full. */
  addIndicator(kind: TChartType, indicator?: IChart): void;
  /** `apply` sets the dialog's values. Without a model it gets a new one, with the next id and in the right pane. */
  commitIndicator(kind: TChartType, indicator: IChart | undefined, apply: (model: IChart) => void): void;
  deleteIndicator(indicator: IChart): void;
  /** The order of the indicators over the prices, by their ids. */
  sortIndicators(ids: readonly number[]): void;
  /** The order of the panes below the prices, by the ids of their indicators. */
  sortIndicatorsFrames(ids: readonly number[]): void;
}

// The page draws its screens inside one full-screen `Modal`, whose back key calls `cancel` without an argument.

/** `GObjectListView`, `IndicatorsView` and `AddIndicatorView`. */
export interface ChartListProps {
  readonly chartView: ChartHost;
  cancel(): void;
}

/** An object's dialog. Committed, it leaves to the chart; otherwise to the list of objects. */
export interface GObjectDialogProps {
  readonly gobject: IGraphObject;
  cancel(committed?: boolean): void;
}

/** An indicator's dialog; it leaves to the list of indicators. */
export interface IndicatorDialogProps extends ChartListProps {
  readonly kind: TChartType;
  /** None for a new one. */
  readonly indicator: IChart | undefined;
}
