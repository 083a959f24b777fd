import { Screen } from "#/app/kit/Screen";
import { loadString } from "#/core/strings";
import { type FormDescription, isTyped, type Row, type TypedRow, type Value, type Values } from "./rows";
import { checkedNumber, cutDecimals, filterTyped, numberText } from "./typedNumbers";

export interface FormOwner {
  readonly description: FormDescription;
  /** What the rows start with. */
  readonly values: Values;
  /** What else changes when something was typed. */
  derive?(values: Values): Values;
  /** Called once at most. In `checked` the typed rows are numbers, in `shown` their texts. */
  commit(checked: Values, shown: Values): void;
}

/** The values of a dialog, from its opening until they are approved. */
export class Form extends Screen<FormOwner> {
  values = this.owner.values;
  /** The row whose menu, wheel, calendar or levels are open. */
  editing: Row | undefined;
  private readonly touched = new Set<string>();
  private committed = false;

  set(field: string, value: Value): void {
    this.touched.add(field);
    this.values = { ...this.values, [field]: value };
    this.redraw();
  }

  /** Values that come after the opening: what the user has touched stays. */
  offer(values: Values): void {
    const untouched = Object.entries(values).filter(([field]) => !this.touched.has(field));
    this.values = { ...this.values, ...Object.fromEntries(untouched) };
    this.redraw();
  }

  /** What an input method still works on may hold anything. */
  type(row: TypedRow, typed: string, composing = false): void {
    const text = composing ? numberText(typed) : filterTyped(row.kind, typed);
    if (text === undefined) return;
    this.set(row.field, text);
    for (const [field, value] of Object.entries(this.owner.derive?.(this.values) ?? {}))
      this.set(field, value);
  }

  edit(row: Row): void {
    this.editing = row;
    this.redraw();
  }

  /** Without a value the row keeps its own. */
  endEdit(value?: Value): void {
    if (this.editing && value !== undefined) this.set(this.editing.field, value);
    this.editing = undefined;
    this.redraw();
  }

  /** The first text that is no fit number gives one message, and nothing is committed. */
  approve(): void {
    if (this.committed) return;
    const checked = { ...this.values };
    const shown = { ...this.values };
    for (const { kind, field, label, refusedAs = label, decimals } of this.rowsToCheck()) {
      const text = cutDecimals(this.values[field] as string, decimals);
      const value = checkedNumber(kind, text, loadString(refusedAs));
      if (value === undefined) return;
      checked[field] = value;
      shown[field] = text;
    }
    this.committed = true;
    this.owner.commit(checked, shown);
  }

  private rowsToCheck(): Set<TypedRow> {
    const { data, view, checkedFirst = [] } = this.owner.description;
    const typed = [...data, ...view].filter(isTyped);
    return new Set([
      ...checkedFirst.flatMap((first) => typed.filter(({ field }) => field === first)),
      ...typed,
    ]);
  }
}
