import type { Bars } from "../model/bars";
import type { Kind } from "./Kind";
import { kindOf } from "./kinds";
import type { Plot } from "./plot";
import { Settings } from "./Settings";
import { Sheet } from "./sheet";

export class Indicator {
  private readonly sheet: Sheet;
  readonly kind: Kind;
  readonly plots: readonly Plot[];
  /** How many bars back from the newest a new price can change what is drawn. */
  readonly reach: number;
  /** How many slots after its bar a value may stand. */
  private readonly ahead: number;
  /** The values are there from this bar on. */
  private known = Number.POSITIVE_INFINITY;

  constructor(
    readonly type: number,
    readonly settings: Settings,
    private readonly bars: Bars,
  ) {
    this.sheet = new Sheet(bars);
    this.kind = kindOf(type) ?? { build: () => [] };
    this.plots = this.kind.build(this.sheet, settings);
    this.ahead = Math.max(0, ...this.plots.map(({ shift }) => shift));
    this.reach = Math.max(
      1,
      ...this.plots.map((plot) => (plot.kind === "marks" ? plot.reach : 0) - Math.min(plot.shift, 0)),
    );
  }

  /** Makes sure of the values that stand in that slot and after it. Older ones can wait until they are seen. */
  reveal(slot: number): void {
    const first = Math.max(slot - this.ahead, 0);
    if (first >= this.known) return;
    const { memory } = this.sheet;
    const isPart = first > memory;
    this.sheet.fill(isPart ? Math.floor(first - memory) : 0, Math.min(this.known - 1, this.bars.last));
    this.known = isPart ? first : 0;
  }

  get isComplete(): boolean {
    return this.known === 0;
  }

  /** The same with other settings; a member that is missing there keeps its value. */
  with(next: Settings, bars: Bars): Indicator {
    const { view, data } = this.settings;
    return new Indicator(this.type, new Settings({ ...view, ...next.view }, { ...data, ...next.data }), bars);
  }

  get tag(): string {
    return String(this.settings.data.tag ?? "");
  }

  get id(): number {
    return this.settings.whole("id");
  }

  get name(): string {
    return String(this.settings.view.chartName ?? "");
  }

  /** The newest bar has changed or opened. */
  update(i: number): void {
    if (i >= this.known) this.sheet.fill(i, i);
  }
}
