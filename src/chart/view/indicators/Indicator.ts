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

  constructor(
    readonly type: number,
    readonly settings: Settings,
    bars: Bars,
  ) {
    this.sheet = new Sheet(bars);
    this.kind = kindOf(type) ?? { build: () => [] };
    this.plots = this.kind.build(this.sheet, settings);
    this.sheet.fill();
    this.reach = Math.max(
      1,
      ...this.plots.map((plot) => (plot.kind === "marks" ? plot.reach : 0) - Math.min(plot.shift, 0)),
    );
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
    this.sheet.at(i);
  }
}
