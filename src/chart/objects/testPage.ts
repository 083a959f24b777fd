import { COLOR_INDEX, get_default_color, slotColors } from "#/chart/colors";
import { PS_SOLID } from "#/chart/enums";
import type { ObjectEntry } from "#/chart/view/inputs";
import type { ObjectCommand } from "./kinds";
import type { ObjectPage, ObjectPane, StyleSlot } from "./providers";

const FIBONACCI = "0.000:1;0.236:1;0.382:1;0.500:1;0.618:1;0.764:1;1.000:1;1.382:1;1.618:0;2.618:0;4.236:0";

/** As much of a chart page as the models need, for tests and benchmarks. It notes what it is asked to do. */
export class TestPage implements ObjectPage {
  readonly decDigCount = 5;
  readonly sent: [ObjectCommand, ObjectEntry][] = [];
  saves = 0;
  private readonly slots: StyleSlot[];

  constructor(public scheme = 5) {
    this.slots = slotColors.map((id, slot) => ({
      color: this.getDefaultColor(id),
      width: 1.3,
      style: PS_SOLID,
      levels: slot === COLOR_INDEX.CI_FIBONACCI || slot === COLOR_INDEX.CI_FIBONACCIEXT ? FIBONACCI : "",
      showValues: false,
    }));
  }

  slot(index: COLOR_INDEX): StyleSlot {
    return this.slots[index];
  }

  getDefaultColor(id: number): string {
    return get_default_color(this.scheme, id);
  }

  sendObject(command: ObjectCommand, entry: ObjectEntry): void {
    this.sent.push([command, entry]);
  }

  saveStates(): void {
    this.saves++;
  }
}

export const testPane = (tag: string): ObjectPane => ({
  isChartFrame: tag === "chartFrame",
  getTag: () => tag,
});
