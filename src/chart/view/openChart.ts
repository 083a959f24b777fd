/*
 * Wires the parts of a chart together and returns the handle to it. Touches go from listen through
 * Fingers to ChartHands, which is given the state, the reports and the stage's move; events leave
 * through reports and send. The stage calls settle when a motion ends or the size changes.
 */
import { type ChartCommands, chartCommands } from "./commands";
import { ChartHands } from "./gestures/ChartHands";
import { Fingers, listen } from "./gestures/Fingers";
import type { ChartEvent, ChartInputs } from "./inputs";
import { ChartState } from "./model/ChartState";
import { Stage } from "./paint/Stage";
import { Reports } from "./reports";

export interface OpenChart extends ChartCommands {
  openInstrument(): void;
  close(): void;
}

/** Puts a chart into the element. It reads the inputs once; afterwards it changes by commands. */
export function openChart(
  host: HTMLElement,
  inputs: ChartInputs,
  send: (event: ChartEvent) => void,
): OpenChart {
  const state = new ChartState(inputs);
  let isOpen = true;
  // The flag is read at each event, so nothing is sent after close.
  const reports = new Reports(state, (event) => isOpen && send(event));
  const stage = new Stage(host, state, () => reports.settle());
  const move = stage.move.bind(stage);
  const fingers = new Fingers(new ChartHands(state, reports, move));
  const stopListening = listen(host, fingers);
  return {
    ...chartCommands(state, reports, move, () => fingers.drop()),
    openInstrument: () => reports.openInstrument(),
    close() {
      isOpen = false;
      stopListening();
      // Empties the whole host, not just the chart's own layers.
      stage.destroy();
    },
  };
}
