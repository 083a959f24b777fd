import { ColorId, colorValue } from "#/chart/colors";
import { Operation, TObjType_type } from "#/chart/enums";
import { generateUuid } from "#/chart/generateUuid";
import { objectKinds as shapes } from "#/chart/view/objects/kinds";
import { fromRate, toDateTime } from "#/core/format";
import { decimalsNeeded } from "#/core/numbers";
import { loadString } from "#/core/strings";
import type { CTTime } from "#/core/time";
import { type ObjectKind, objectKindOf, objectKinds } from "./kinds";
import { composeLevels, type Levels, parseLevels } from "./levels";
import type { ObjectPage, ObjectPane } from "./providers";
import { SPoint } from "./SPoint";

/** A line or figure that the user has put on a pane. The view draws it from `getParams` and reports where it is moved. */
export class IGraphObject {
  readonly type: TObjType_type;
  id = generateUuid();
  selected = true;
  /** The ray flag. */
  endless: boolean;
  show_value: boolean;
  color = "";
  /** The colour of label or fill; empty in the kinds that have neither. */
  text_color = "";
  style: number;
  width: number;
  levels: Levels;
  /** Always four; those that the kind does not use stay empty. */
  readonly points = [new SPoint(), new SPoint(), new SPoint(), new SPoint()];
  readonly decDigCount: number;
  private pointColor = "";

  constructor(
    readonly kind: ObjectKind,
    private readonly xProvider: ObjectPage,
    public yProvider: ObjectPane,
  ) {
    const slot = xProvider.slot(kind.slot);
    this.type = kind.type;
    this.endless = kind.type !== kind.variants?.[0];
    this.style = slot.style;
    this.width = slot.width;
    this.show_value = !this.isChannel && slot.showValues;
    this.levels = parseLevels(slot.levels);
    this.decDigCount = xProvider.decDigCount;
    this.resetColors();
  }

  get frameTag(): string {
    return this.yProvider.getTag();
  }

  getName(): string {
    const [{ tm, value }] = this.points;
    const place =
      this.type === TObjType_type.eHorizontalLevel
        ? fromRate(value, this.yProvider.isChartFrame ? this.decDigCount : 0)
        : toDateTime(tm);
    return `${loadString(this.variant.label)} (${place})`;
  }

  /** Gives a new object its anchors, at parts of the pane's width from the left and of its height from the bottom. */
  place(anchorAt: (across: number, up: number) => SPoint): void {
    for (const [k, place] of shapes[this.type].places.entries()) this.points[k] = anchorAt(...place);
  }

  /** Sets an anchor, only its time or only its price; false where that changes nothing. */
  setPointValue(index: number, to: SPoint | CTTime | number): boolean {
    const before = this.points[index];
    if (to instanceof SPoint) this.points[index] = to;
    else
      this.points[index] = typeof to === "number" ? new SPoint(before.tm, to) : new SPoint(to, before.value);
    return !before.isEqual(this.points[index]);
  }

  /** The instrument's decimals; an indicator's values can be finer, so in its pane as many more as the price needs. */
  decimalsOf(price: number): number {
    return this.yProvider.isChartFrame ? this.decDigCount : decimalsNeeded(price, this.decDigCount);
  }

  getParams(): string {
    const levels = composeLevels(this.levels);
    const view = {
      bcolor: colorValue(this.color),
      fcolor: colorValue(this.kind.textSlot ? this.text_color : this.color),
      pcolor: colorValue(this.pointColor),
      style: this.style,
      bwidth: this.width,
      selected: this.selected,
      levels: this.isChannel ? levels : undefined,
    };
    const own = { type: this.sentAs.type, ray: this.endless, showValue: this.showsValues, levels };
    const grouped = this.type === TObjType_type.eVerticalLevel;
    const data = Object.fromEntries([
      ...this.anchors.map(({ tm }, k) => [`time${k}`, tm.get()]),
      ...this.anchors.map(({ value }, k) => [`rate${k}`, fromRate(value, this.decimalsOf(value), grouped)]),
      ["id", this.id],
      ["frameTag", this.frameTag],
      ...this.kind.members.map((member) => [member, own[member]]),
    ]);
    return JSON.stringify({ view, data });
  }

  /** Takes a report of the view. A member that it lacks keeps its value. */
  setParams(id: string, report: Readonly<Record<string, unknown>>): void {
    if (id !== this.id) return;
    if (typeof report.selected === "boolean") this.selected = report.selected;
    const { priceKeys } = shapes[this.type];
    this.anchors.forEach((anchor, k) => {
      this.points[k] = anchor.with(report[`time${k}`], report[priceKeys?.[k] ?? `rate${k}`]);
    });
    this.xProvider.saveStates();
  }

  /** The view has selected it already. */
  onLongPress(): void {
    this.selected = true;
    this.xProvider.saveStates();
  }

  setSelected(selected: boolean): void {
    if (selected === this.selected) return;
    this.selected = selected;
    this.updateData();
  }

  /** After an edit: the next object of the kind will look the same. */
  applyChanges(): void {
    const { slot, textSlot } = this.variant;
    Object.assign(this.xProvider.slot(slot), {
      color: this.color,
      width: this.width,
      style: this.style,
      levels: composeLevels(this.levels),
      showValues: this.showsValues,
    });
    if (textSlot) this.xProvider.slot(textSlot).color = this.text_color;
    this.updateData();
  }

  resetColors(): void {
    this.pointColor = this.xProvider.getDefaultColor(ColorId.color_chart_go_1);
    const { slot, textSlot } = this.variant;
    this.color = this.xProvider.slot(slot).color;
    if (textSlot) this.text_color = this.xProvider.slot(textSlot).color;
  }

  /** Tells the view of the object, without a save. */
  send(operation: Operation): void {
    const { command } = operation === Operation.update ? this.sentAs : this.kind;
    this.xProvider.sendObject(command, { operation, params: this.getParams() });
  }

  private updateData(): void {
    this.send(Operation.update);
    this.xProvider.saveStates();
  }

  private get anchors(): SPoint[] {
    return this.points.slice(0, shapes[this.type].places.length);
  }

  /** The kind that it looks like: the ray flag can be switched, while the kind stays what it was made as. */
  private get variant(): ObjectKind {
    return objectKindOf(this.kind.variants?.[this.endless ? 1 : 0] ?? this.type) ?? this.kind;
  }

  /** Only a channel also tells the view of that. */
  private get sentAs(): ObjectKind {
    return this.isChannel ? this.variant : this.kind;
  }

  private get showsValues(): boolean {
    return this.isChannel || this.show_value;
  }

  private get isChannel(): boolean {
    return this.kind === objectKinds.ChannelObject || this.kind === objectKinds.ChannelRayObject;
  }
}
