import type { Plot } from "./plot";
import type { Settings } from "./Settings";
import type { Sheet } from "./sheet";

/** How an indicator is made from the bars. */
export interface Kind {
  /** The values that it can take at all: its pane then always shows these. */
  readonly range?: readonly [low: number, high: number];
  /** Thin lines that help to read it. */
  readonly levels?: readonly number[];
  build(sheet: Sheet, set: Settings): readonly Plot[];
}
