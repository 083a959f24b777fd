import { type ChartCommands, chartCommands } from "../commands";
import { ChartHands } from "../gestures/ChartHands";
import { Fingers } from "../gestures/Fingers";
import type { ChartEvent, ChartInputs } from "../inputs";
import { ChartState } from "../model/ChartState";
import type { Motion } from "../paint/Stage";
import { Reports } from "../reports";

/** A chart without a page: everything but the drawing. */
export class TestChart {
  readonly events: ChartEvent[] = [];
  readonly state: ChartState;
  readonly fingers: Fingers;
  readonly commands: ChartCommands;
  private readonly reports: Reports;
  private motion: Motion | undefined;

  constructor(inputs: ChartInputs, width = 360, height = 600, hear?: (event: ChartEvent) => void) {
    this.state = new ChartState(inputs);
    this.reports = new Reports(this.state, hear ?? ((event) => this.events.push(event)));
    const move = (motion: Motion | undefined) => {
      this.motion = motion;
    };
    this.fingers = new Fingers(new ChartHands(this.state, this.reports, move));
    this.commands = chartCommands(this.state, this.reports, move, () => this.fingers.drop());
    this.state.resize(width, height);
    this.rest();
  }

  /** Lets pass what moves by itself and shows every scale as it wants to be. */
  rest(): void {
    for (let k = 0; this.motion?.(16) && k < 1000; k++);
    this.motion = undefined;
    const { axis, bars, panes } = this.state;
    for (const pane of panes) pane.follow(bars, axis.from, axis.to, 10_000);
    this.reports.settle();
  }

  /** What the page was told since the last time. */
  told(): ChartEvent[] {
    return this.events.splice(0);
  }
}
