import { type COLOR_INDEX, get_default_color } from "#/chart/colors";
import { defaultSlots } from "#/chart/page/model/slots";
import type { ObjectEntry } from "#/chart/view/inputs";
import type { ObjectCommand } from "./kinds";
import type { ObjectPage, ObjectPane, StyleSlot } from "./providers";

/** As much of a chart page as the models need, for tests and benchmarks. It notes what it is asked to do. */
export class TestPage implements ObjectPage {
  readonly decDigCount = 5;
  readonly sent: [ObjectCommand, ObjectEntry][] = [];
  saves = 0;
  private readonly slots: StyleSlot[];

  constructor(public scheme = 5) {
    this.slots = defaultSlots(this);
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
