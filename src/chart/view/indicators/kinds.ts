import { oscillators } from "./oscillators";
import { overlays } from "./overlays";
import type { Plot, Settings } from "./plot";
import type { Sheet } from "./sheet";

export interface Kind {
  /** The values that it can take at all: its pane then always shows these. */
  readonly range?: readonly [low: number, high: number];
  /** Thin lines that help to read it. */
  readonly levels?: readonly number[];
  build(sheet: Sheet, set: Settings): readonly Plot[];
}

export const hasOwnPane = (type: number): boolean => type in oscillators;
export const kindOf = (type: number): Kind | undefined => overlays[type] ?? oscillators[type];
