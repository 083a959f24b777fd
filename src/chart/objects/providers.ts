import type { COLOR_INDEX } from "#/chart/colors";
import type { ObjectEntry } from "#/chart/view/inputs";
import type { ObjectCommand } from "./kinds";

/** The look that the next object of a kind starts with. */
export interface StyleSlot {
  color: string;
  width: number;
  style: number;
  levels: string;
  showValues: boolean;
}

/** What an object needs of the chart page. */
export interface ObjectPage {
  /** The decimals of the chart's instrument. */
  readonly decDigCount: number;
  /** The slot itself: an object writes its look into it. */
  slot(index: COLOR_INDEX): StyleSlot;
  getDefaultColor(id: number): string;
  /** Does nothing while no view is shown. */
  sendObject(command: ObjectCommand, entry: ObjectEntry): void;
  /** Asks for a save of the chart. */
  saveStates(): void;
}

/** What an object needs of the pane that holds it. */
export interface ObjectPane {
  /** True for the price pane. */
  readonly isChartFrame: boolean;
  getTag(): string;
}
