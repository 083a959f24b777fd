import { ChartHands } from "./ChartHands";
import { Change, ChartState } from "./ChartState";
import { type ChartCommands, chartCommands } from "./commands";
import { Fingers, listen } from "./Fingers";
import type { ChartEvent, ChartInputs, FrameLook } from "./inputs";
import { Reports } from "./reports";
import { Stage } from "./Stage";

export interface OpenChart extends ChartCommands {
  /** Colours and widths that may change at any time. */
  setLook(look: FrameLook): void;
  close(): void;
}

/** Puts a chart into the element. It reads the inputs once; afterwards it changes by commands. */
export function openChart(
  host: HTMLElement,
  inputs: ChartInputs,
  send: (event: ChartEvent) => void,
): OpenChart {
  const state = new ChartState(inputs);
  const reports = new Reports(state, send);
  const stage = new Stage(host, state, () => reports.settle());
  const move = stage.move.bind(stage);
  const stopListening = listen(host, new Fingers(new ChartHands(state, reports, move)));
  return {
    ...chartCommands(state, reports, move),
    setLook(look) {
      state.colors = {
        ...state.colors,
        backGroundColor: look.chartBackgroundColor,
        borderColor: look.borderColor,
        activeBorderColor: look.activeBorderColor,
        scaleSliderColor: look.sliderColor,
      };
      state.borderWidth = look.borderWidth;
      state.activeBorderWidth = look.activeBorderWidth;
      state.changed(Change.all);
    },
    close() {
      stopListening();
      stage.destroy();
    },
  };
}
