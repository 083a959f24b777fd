/*
 * Keeps the settings of one indicator as values under field names and turns them into JSON for the
 * view, texts for the store and a display name. The field tables of the kind drive all of this, so
 * no indicator has code of its own here. A constructed model is complete with defaults; load then
 * replaces them by what is stored, each default serving as the fallback. Setting a value changes
 * memory alone, and the caller sees to drawing and saving.
 */
import { colorValue } from "#/chart/colors";
import type { TChartType } from "#/chart/enums";
import { generateUuid } from "#/chart/generateUuid";
import { type StoredValues, storedColor, storedFloat, storedInt } from "#/chart/stored";
import { hasOwnPane } from "#/chart/view/indicators/kinds";
import { sprintf } from "#/core/format";
import { getSettingValue } from "#/core/settings";
import { loadString } from "#/core/strings";
import type { Field, Fields } from "./fields";
import { type FieldName, type FieldValue, type IndicatorKind, indicatorKindOf } from "./kinds";

/** The chart page or the connection. */
export interface ColorScheme {
  getDefaultColor(id: number): string;
}

/** One indicator of a chart: its parameters and its look. The view computes and draws it from `getParams`. */
export class IChart {
  /** Lists are ordered by it. */
  id = 1;
  /** The view knows the indicator by it, and a pane of its own carries it. */
  tag = generateUuid();
  readonly fields: Fields;
  private readonly values: Record<string, number | string> = {};

  constructor(
    readonly kind: IndicatorKind,
    private readonly scheme: ColorScheme,
  ) {
    // The three records become one, so a field name may occur in just one of them: a repeated name
    // would take its definition from the last.
    this.fields = { ...kind.data, ...kind.view, ...kind.unsent };
    for (const [name, field] of Object.entries(this.fields)) {
      // Colours start empty and resetColors below fills those that have an id in the scheme; the
      // others stay empty.
      this.values[name] = field.type === "color" ? "" : field.initial;
    }
    this.resetColors();
  }

  /** The indicator stored in that section; none where the section names no kind that has a model. */
  static async load(section: string, scheme: ColorScheme): Promise<IChart | undefined> {
    const kind = indicatorKindOf(await storedInt(section, "chart_type", 0));
    if (!kind) return undefined;
    const model = new IChart(kind, scheme);
    await model.loadStates(section);
    return model;
  }

  getChartType(): TChartType {
    return this.kind.type;
  }

  isHasWindow(): boolean {
    return hasOwnPane(this.kind.type);
  }

  get<Name extends FieldName>(name: Name): FieldValue<Name> {
    return this.values[name] as FieldValue<Name>;
  }

  /** Neither tells the view nor saves. */
  set<Name extends FieldName>(name: Name, value: FieldValue<Name>): void {
    this.values[name] = value;
  }

  getChartName(): string {
    const [format, ...parts] = this.kind.name;
    const shown = (name: string) => {
      const field = this.fields[name];
      const value = Number(this.values[name]);
      // A real with fixed decimals becomes text, 2 with three decimals giving "2.000"; the
      // deviation 0.3 has none set and stays as it is.
      return field.type === "real" && field.decimals ? value.toFixed(field.decimals) : value;
    };
    return sprintf(
      loadString(format),
      ...parts.map((part) => (typeof part === "string" ? shown(part) : part)),
    );
  }

  getParams(): string {
    const members = (fields: Fields) =>
      Object.fromEntries(
        Object.entries(fields).map(([name, { type, member = name }]) => {
          const value = this.values[name];
          return [member, type === "color" ? colorValue(String(value)) : value];
        }),
      );
    return JSON.stringify({
      view: { ...members(this.kind.view), chartName: this.getChartName() },
      data: { id: this.id, tag: this.tag, ...members(this.kind.data) },
    });
  }

  resetColors(): void {
    for (const [name, field] of Object.entries(this.fields)) {
      if (field.type === "color" && field.id) this.values[name] = this.scheme.getDefaultColor(field.id);
    }
  }

  /** What its section is to hold; the page writes it. */
  saveStates(): StoredValues {
    const stored: Record<string, string> = {
      chart_type: String(this.kind.type),
      id: String(this.id),
      tag: this.tag,
    };
    // The stored key is independent of the member in the parameter text: "fluct" is stored,
    // "fluctuation" is sent. Changing a key would leave values stored earlier unread, and the
    // default would take their place.
    for (const name in this.fields) stored[this.fields[name].key ?? name] = String(this.values[name]);
    return stored;
  }

  private async loadStates(section: string): Promise<void> {
    this.id = await storedInt(section, "id", this.id);
    // An empty tag counts as none, so the one generated at construction stays.
    this.tag = (await getSettingValue(section, "tag", "")) || this.tag;
    for (const [name, field] of Object.entries(this.fields)) {
      // The present value, still the default at this point, is what a missing or damaged text
      // falls back to.
      this.values[name] = await storedField(section, field.key ?? name, field, this.values[name]);
    }
  }
}

function storedField(section: string, key: string, { type }: Field, otherwise: number | string) {
  if (type === "color") return storedColor(section, key, String(otherwise));
  return (type === "real" ? storedFloat : storedInt)(section, key, Number(otherwise));
}
